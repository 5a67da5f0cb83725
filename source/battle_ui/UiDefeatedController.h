#pragma once

#include "core/CachedTransformObject.h"

class UISprite;

/// Animates the panel that appears after a lost battle.
class UiDefeatedController final : public CachedTransformObject {
public:
    inline static Ref<UiDefeatedController> uiDefeated;

    /// Starts the animations with which the parts of the panel appear.
    static void Init();
    /// Stops the animations of the panel. The panel itself stays open.
    static void Close();

    void OnCreated() override;

private:
    void PopScrolls();

    Ref<UISprite> portrait, frame;
    Ref<Object> ribbon, scrolls;

    vec3 portraitScale{1}, frameScale{1};
    DESCRIBE(UiDefeatedController, (CachedTransformObject), ribbon, portrait, frame, scrolls)
};
