#pragma once

#include "engine/Engine.h"

/// Creates a T that exists for the whole run, unless there is one already.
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
