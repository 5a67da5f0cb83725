#pragma once

#include <vector>

#include "engine/Engine.h"

class UIWidget;

/// Fades its widgets in when it is enabled, and out when it alone is disabled.
class UiFadeController : public Behaviour {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Sequence FadeIn(Ref<UIWidget> widget, float speed);
    Sequence FadeOut(Ref<UIWidget> widget, float speed);

    std::vector<Ref<UIWidget>> uiWidgets;
    DESCRIBE(UiFadeController, ())
};
