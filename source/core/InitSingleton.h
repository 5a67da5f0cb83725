#pragma once

#include "engine/Engine.h"

/// Makes sure that there is a behaviour of the class T: if none exists when an InitSingleton is created, creates an
/// object with a T. This object is not destroyed when another scene is loaded.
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
