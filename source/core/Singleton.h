#pragma once

#include "core/CachedTransformObject.h"

/// The base class of a manager that exists once in the scene. A manager lists its members with `DESCRIBE`. There it
/// names CachedTransformObject as its base class, because Singleton has no such list:
///
///     class ColorManager : public Singleton<ColorManager> {
///         DESCRIBE(ColorManager, (CachedTransformObject), colorPairs)
///     };
template <class T>
class Singleton : public CachedTransformObject {
public:
    /// Returns null until an active object in the scene has this behaviour.
    static T* Instance() {
        if (!_instance) _instance = Scene::First<T>();
        return _instance;
    }
    /// Makes `Instance` forget this object, which is being destroyed. Overrides must call this.
    void OnDestroyed() override { _instance = nullptr; }

protected:
    inline static Ref<T> _instance;
};
