#pragma once

#include "engine/Engine.h"

/// Makes sure that a T exists for the whole run: when this behaviour is created, it creates a T if there is none yet.
template <class T>
class InitSingleton : public Behaviour {
public:
    inline static Ref<Object> createdObject;

    void OnCreated() override {
        if (Scene::First<T>()) return;
        createdObject = Object::Create("");
        createdObject->KeepOverScenes();
        createdObject->template Add<T>();
    }
};
