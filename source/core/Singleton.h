#pragma once

#include "core/CachedTransformObject.h"

/// The base class of managers that exist only once in the scene. A manager lists its members with `DESCRIBE`. As the
/// base class, this list must name CachedTransformObject, not Singleton:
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
