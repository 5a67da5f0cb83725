/*
 * Starts a coroutine that destroys one list entry per frame and then calls the callback. A null
 * entry is skipped but still takes a frame.
 */
#include "core/SceneObjectDestroyer.h"

DESCRIBED_BEHAVIOUR(SceneObjectDestroyer);

void SceneObjectDestroyer::DestroyGOS(Objects objects, std::function<void()> OnComplete) {
    Start(CoDestroyGOS(std::move(objects), std::move(OnComplete)));
}

Sequence SceneObjectDestroyer::CoDestroyGOS(Objects objects, std::function<void()> OnComplete) {
    for (std::size_t i = 0; i < objects->size(); ++i) {
        if (Object* target = (*objects)[i]) target->Destroy();
        co_await NextFrame();
    }
    if (OnComplete) OnComplete();
}
