#pragma once

#include "core/Singleton.h"
#include "engine/data/TypeOf.h"

/// A manager that is created on first use and exists for the whole run.
template <class T>
class SelfCreatedSingleton : public Singleton<T> {
public:
    static T* Instance() {
        if (T* instance = Singleton<T>::Instance()) return instance;
        Object* owner = Object::Create(PlainName(typeid(T)));
        owner->KeepOverScenes();
        Singleton<T>::_instance = owner->Add<T>();
        return Singleton<T>::_instance;
    }
};
