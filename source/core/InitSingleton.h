#pragma once

#include "engine/Engine.h"

/// Makes sure that there is a T, for the whole run.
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
