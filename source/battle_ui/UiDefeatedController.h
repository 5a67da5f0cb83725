#pragma once

#include "core/CachedTransformObject.h"

class UISprite;

/// The panel after a lost battle, with a tip.
class UiDefeatedController final : public CachedTransformObject {
public:
    inline static Ref<UiDefeatedController> uiDefeated;

    static void Init();
    static void Close();

    void OnCreated() override;

private:
    void PopScrolls();

    Ref<UISprite> portrait, frame;
    Ref<Object> ribbon, scrolls;

    vec3 portraitScale{1}, frameScale{1};
    DESCRIBE(UiDefeatedController, (CachedTransformObject), ribbon, portrait, frame, scrolls)
};
