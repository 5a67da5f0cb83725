#pragma once

#include "core/CachedTransformObject.h"

/// The base class of a manager that exists once in the scene. DESCRIBE lists the members of a class and names its base
/// class. Singleton has no DESCRIBE, so managers name CachedTransformObject, the base class of Singleton:
///
///     class ColorManager : public Singleton<ColorManager> {
///         DESCRIBE(ColorManager, (CachedTransformObject), colorPairs)
///     };
template <class T>
class Singleton : public CachedTransformObject {
public:
    /// Returns null if no active object in the scene has this behaviour.
    static T* Instance() {
        if (!_instance) _instance = Scene::First<T>();
        return _instance;
    }
    /// Overrides must call this first.
    void OnDestroyed() override { _instance = nullptr; }

protected:
    inline static Ref<T> _instance;
};
