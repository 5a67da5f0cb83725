#pragma once

#include "core/Singleton.h"

/// Creates the cloud save manager when the scene starts.
class BaseCloudSaveSpawner : public Singleton<BaseCloudSaveSpawner> {
public:
    void Init();
    template <class T>
    static T* CustomGetComponent(Object* object) {
        return object->GetOrAdd<T>();
    }

    void OnStarted() override { Init(); }

    DESCRIBE(BaseCloudSaveSpawner, (CachedTransformObject))
};
