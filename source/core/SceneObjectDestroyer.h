#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "core/Singleton.h"

/// Destroys many objects, but only one per frame, so that no frame stalls. Not used yet.
class SceneObjectDestroyer : public Singleton<SceneObjectDestroyer> {
public:
    using Objects = std::shared_ptr<std::vector<Ref<Object>>>;

    /// Destroys the objects in the list. Other code may add more objects to the list meanwhile. Calls `OnComplete` one
    /// frame after the last object has been destroyed.
    void DestroyGOS(Objects objects, std::function<void()> OnComplete = {});

private:
    Sequence CoDestroyGOS(Objects objects, std::function<void()> OnComplete);
    DESCRIBE(SceneObjectDestroyer, (CachedTransformObject))
};
