#pragma once

#include "core/ChoicePanel.h"

/// Says that there are too few coins for a recruit.
class NotEnoughResourcePanel : public ChoicePanel {
public:
    NotEnoughResourcePanel() : ChoicePanel(MenuPanel::Type::NotEnoughResource) {}

    inline static Ref<NotEnoughResourcePanel> panel;

    static void Open() {
        if (panel) panel->Show();
    }

    void OnCreated() override {
        ChoicePanel::OnCreated();
        panel = this;
    }

private:
    DESCRIBE(NotEnoughResourcePanel, (ChoicePanel))
};
