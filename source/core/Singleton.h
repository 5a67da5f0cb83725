#pragma once

#include "core/CachedTransformObject.h"

/// The base of a manager of which the scene holds one: `class ColorManager : public Singleton<ColorManager>`.
/// In its DESCRIBE such a class names `CachedTransformObject` as its base.
template <class T>
class Singleton : public CachedTransformObject {
public:
    /// None if the scene has no active object with it.
    static T* Instance() {
        if (!_instance) _instance = Scene::First<T>();
        return _instance;
    }
    /// Call this first if you have something to tidy up yourself.
    void OnDestroyed() override { _instance = nullptr; }

protected:
    inline static Ref<T> _instance;
};
