#pragma once

#include <string>
#include <vector>

#include "core/Singleton.h"

class LinkedUIButton;
class ParticleSystem;
class UILabel;
class UISprite;
class UpgradeFacilityLevelButton;

/// The marker behind the selected unit upgrade.
class Selector : public Singleton<Selector> {
public:
    void AttachTo(Object* parent);
    /// Called when the player selects an upgrade. This marker is only for unit upgrades, so it is hidden if
    /// `selectedButton` belongs to a skill.
    void OnSelectedButton(Object* selectedButton);

private:
    vec3 offset{0};
    DESCRIBE(Selector, (CachedTransformObject), offset, OnSelectedButton)
};

/// The marker behind the selected skill.
class SkillSelector : public CachedTransformObject {
public:
    void AttachTo(Object* parent);
    /// Called when the player selects an upgrade. Hides the marker if `selectedButton` belongs to a unit upgrade.
    void OnSelectedButton(Object* selectedButton);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnSelected(UpgradeFacilityLevelButton* button);

    std::vector<Ref<UpgradeFacilityLevelButton>> buttons;
    vec3 offset{0};
    DESCRIBE(SkillSelector, (CachedTransformObject), buttons, offset, OnSelectedButton)
};

/// Shows a skill's level as a row of gems. The list `stars` contains their sprites.
class StarsIndicator : public Behaviour {
public:
    int Level() const { return _level; }
    void Level(int level);

    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnUpgrade(UpgradeFacilityLevelButton* button);

    std::vector<Ref<UISprite>> stars;
    std::string activated, deactivated;
    Ref<UpgradeFacilityLevelButton> upgradeButton;
    int _level = 0;
    DESCRIBE(StarsIndicator, (), stars, activated, deactivated, upgradeButton)
};

/// Shows a skill's level as a number.
class UpgradeLevelListener : public Behaviour {
public:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnUpgrade(UpgradeFacilityLevelButton* button);

    Ref<UpgradeFacilityLevelButton> levelButton;
    DESCRIBE(UpgradeLevelListener, (), levelButton)
};

/// Base class for the sparks that appear at a button when its upgrade is bought. All buttons share the same sparks.
class PurchaseSparks : public CachedTransformObject {
protected:
    void ShowSparks();

private:
    Ref<ParticleSystem> particleObject;
    vec3 offset{40, -40, -10};
    DESCRIBE(PurchaseSparks, (CachedTransformObject), particleObject, offset)
};

class LinkedUIButtonParticleListener : public PurchaseSparks {
public:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnUpgrade(LinkedUIButton*) { ShowSparks(); }
    DESCRIBE(LinkedUIButtonParticleListener, (PurchaseSparks))
};

class LevelButtonParticleListener : public PurchaseSparks {
public:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnUpgrade(UpgradeFacilityLevelButton*) { ShowSparks(); }
    DESCRIBE(LevelButtonParticleListener, (PurchaseSparks))
};
