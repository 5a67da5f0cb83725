#include "core/SceneObjectDestroyer.h"

DESCRIBED_BEHAVIOUR(SceneObjectDestroyer);

void SceneObjectDestroyer::DestroyGOS(Objects gos, std::function<void()> OnComplete) {
    Start(CoDestroyGOS(std::move(gos), std::move(OnComplete)));
}

Sequence SceneObjectDestroyer::CoDestroyGOS(Objects gos, std::function<void()> OnComplete) {
    for (std::size_t i = 0; i < gos->size(); ++i) {
        if (Object* next = (*gos)[i]) next->Destroy();
        co_await NextFrame();
    }
    if (OnComplete) OnComplete();
}
