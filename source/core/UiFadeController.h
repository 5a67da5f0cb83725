#pragma once

#include <vector>

#include "engine/Engine.h"

class UIWidget;

/// Fades the widgets on its object and below it: in when it is enabled, and out when it is disabled. There is no
/// fade-out if the whole object is deactivated.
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
