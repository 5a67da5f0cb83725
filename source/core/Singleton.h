#pragma once

#include "core/CachedTransformObject.h"

/// The base class of a manager that exists once in the scene. In DESCRIBE, the list of its members, such a manager does
/// not name Singleton as its base class, but CachedTransformObject:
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
