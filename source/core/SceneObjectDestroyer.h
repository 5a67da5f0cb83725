#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "core/Singleton.h"

/// Takes a stage away one object a frame, so that no frame stalls.
class SceneObjectDestroyer : public Singleton<SceneObjectDestroyer> {
public:
    using Objects = std::shared_ptr<std::vector<Ref<Object>>>;

    /// What is added to the list meanwhile goes, too. Calls back a frame after the last one.
    void DestroyGOS(Objects gos, std::function<void()> OnComplete = {});

private:
    Sequence CoDestroyGOS(Objects gos, std::function<void()> OnComplete);
    DESCRIBE(SceneObjectDestroyer, (CachedTransformObject))
};
