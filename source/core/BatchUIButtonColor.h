#pragma once

#include <vector>

#include "engine/Engine.h"

class UIButtonColor;

/// Tints a whole button while it is pressed: every white widget on it, whatever has a colour of its own stays.
class BatchUIButtonColor : public Behaviour {
public:
    /// Whose widgets are tinted; this object's if none is set.
    Ref<Object> tweenTarget;
    Color hover{0.6f, 1, 0.2f, 1};
    Color pressed{0.5f, 0.5f, 0.5f, 1};
    float duration = 0.2f;
    DESCRIBE(BatchUIButtonColor, (), tweenTarget, hover, pressed, duration)

    // ---- there is nothing to do for these before the start step
    /// What the widgets go back to.
    void SetDefaultColor(Color color);
    void SetDefaultColorAlpha(float alpha);
    void EnableAllBatches(bool isEnabled);

    void OnStarted() override;

private:
    std::vector<Ref<UIButtonColor>> batches;
};
