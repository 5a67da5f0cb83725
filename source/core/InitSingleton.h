#pragma once

#include "engine/Engine.h"

/// Creates a T that exists for the whole run, unless there is one already.
template <class T>
class InitSingleton : public Behaviour {
public:
    inline static Ref<Object> go;

    void OnCreated() override {
        if (Scene::First<T>()) return;
        go = Object::Create("");
        go->KeepOverScenes();
        go->template Add<T>();
    }
};
