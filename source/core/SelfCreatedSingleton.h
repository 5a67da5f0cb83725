#pragma once

#include "core/Singleton.h"
#include "engine/data/TypeOf.h"

/// A manager that is created on first use and exists for the whole run.
template <class T>
class SelfCreatedSingleton : public Singleton<T> {
public:
    static T* Instance() {
        if (T* instance = Singleton<T>::Instance()) return instance;
        Object* home = Object::Create(PlainName(typeid(T)));
        home->KeepOverScenes();
        Singleton<T>::_instance = home->Add<T>();
        return Singleton<T>::_instance;
    }
};
