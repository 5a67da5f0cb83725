#pragma once

#include "engine/Engine.h"

class UILabel;

/// A label that shows how many stars the player can spend on upgrades.
class ResourceLabelListener : public Behaviour {
public:
    /// Updates the label. Called when the player's upgrades have been loaded. `sender` is not used.
    void OnInit(Object* sender);
    void OnStarsChanged(int stars);

    void OnCreated() override;

private:
    Ref<UILabel> label;
    DESCRIBE(ResourceLabelListener, (), label)
};
