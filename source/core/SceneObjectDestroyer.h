#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "core/Singleton.h"

/// Destroys many objects, but only one per frame, so that no frame stalls. Not used yet.
class SceneObjectDestroyer : public Singleton<SceneObjectDestroyer> {
public:
    using Objects = std::shared_ptr<std::vector<Ref<Object>>>;

    /// Destroys the objects in the list `objects`, one per frame, and then calls `OnComplete`. Objects that are added
    /// to this list in the meantime are destroyed, too.
    void DestroyGOS(Objects objects, std::function<void()> OnComplete = {});

private:
    Sequence CoDestroyGOS(Objects objects, std::function<void()> OnComplete);
    DESCRIBE(SceneObjectDestroyer, (CachedTransformObject))
};
