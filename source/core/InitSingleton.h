#pragma once

#include "engine/Engine.h"

/// Creates a T if there is none yet. This T is not destroyed when another scene is loaded.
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
