#include "menus/UpgradeMarkers.h"

#include "core/Helper.h"
#include "engine/draw/Particles.h"
#include "engine/interface/Interface.h"
#include "menus/LinkedUIButton.h"
#include "menus/UiUpgradeController.h"
#include "menus/UpgradeFacilityLevelButton.h"

DESCRIBED_BEHAVIOUR(Selector);
DESCRIBED_BEHAVIOUR(SkillSelector);
DESCRIBED_BEHAVIOUR(StarsIndicator);
DESCRIBED_BEHAVIOUR(UpgradeLevelListener);
DESCRIBED_BEHAVIOUR(PurchaseSparks);
DESCRIBED_BEHAVIOUR(LinkedUIButtonParticleListener);
DESCRIBED_BEHAVIOUR(LevelButtonParticleListener);

// ---- selection

void Selector::AttachTo(Object* parent) {
    object->Get<UISprite>()->Enabled(true);
    // Keeps the local size: the screen may still be growing, so the marker's present size in the world is not the final
    // one.
    object->Parent(parent, Transform::KeepLocal);
    object->LocalPosition(offset);
}

void Selector::OnSelectedButton(Object* selectedButton) {
    if (!selectedButton->Get<LinkedUIButton>()) object->Get<UISprite>()->Enabled(false);
}

void SkillSelector::OnCreated() { object->Get<UISprite>()->Enabled(false); }

void SkillSelector::OnEnabled() {
    for (UpgradeFacilityLevelButton* button : buttons) button->OnSelected.Add(this, &SkillSelector::OnSelected);
}

void SkillSelector::OnDisabled() {
    for (UpgradeFacilityLevelButton* button : buttons) button->OnSelected.Remove(this, &SkillSelector::OnSelected);
}

void SkillSelector::OnSelected(UpgradeFacilityLevelButton* button) { AttachTo(button->buttonSprite->object); }

void SkillSelector::AttachTo(Object* parent) {
    object->Get<UISprite>()->Enabled(true);
    object->Position(parent->Position());
    object->LocalPosition(object->LocalPosition() + offset);
}

void SkillSelector::OnSelectedButton(Object* selectedButton) {
    if (!selectedButton->Get<UpgradeFacilityLevelButton>()) object->Get<UISprite>()->Enabled(false);
}

// ---- levels; a reset lowers them, which only `OnStateChanged` reports

void StarsIndicator::OnEnabled() {
    upgradeButton->OnStateChanged.Add(this, &StarsIndicator::OnUpgrade);
    OnUpgrade(upgradeButton);
}

void StarsIndicator::OnDisabled() { upgradeButton->OnStateChanged.Remove(this, &StarsIndicator::OnUpgrade); }

void StarsIndicator::OnUpgrade(UpgradeFacilityLevelButton* button) { Level(button->CurrentLevel()); }

/// Shows the level of a skill: lights one sprite of the row for each level.
void StarsIndicator::Level(int level) {
    _level = level;
    for (int star = 0; UISprite * sprite : stars)
        Helper::ChangeSprite(sprite, star++ < level ? activated : deactivated);
}

void UpgradeLevelListener::OnEnabled() {
    levelButton->OnStateChanged.Add(this, &UpgradeLevelListener::OnUpgrade);
    OnUpgrade(levelButton);
}

void UpgradeLevelListener::OnDisabled() { levelButton->OnStateChanged.Remove(this, &UpgradeLevelListener::OnUpgrade); }

void UpgradeLevelListener::OnUpgrade(UpgradeFacilityLevelButton* button) {
    object->Get<UILabel>()->text = std::to_string(button->CurrentLevel());
}

// ---- sparks

/// Plays the sparks at this button, because its upgrade has been bought.
void PurchaseSparks::ShowSparks() {
    UiUpgradeController::ShowToolTips(/*shouldShow=*/false);  // the hints that explain to a new player how to buy
    particleObject->Clear();
    Object* sparks = particleObject->object;
    sparks->Position(object->Position());
    sparks->LocalPosition(sparks->LocalPosition() + offset);
    particleObject->Play();
}

void LinkedUIButtonParticleListener::OnEnabled() {
    object->Get<LinkedUIButton>()->OnUpgrade.Add(this, &LinkedUIButtonParticleListener::OnUpgrade);
}

void LinkedUIButtonParticleListener::OnDisabled() {
    object->Get<LinkedUIButton>()->OnUpgrade.Remove(this, &LinkedUIButtonParticleListener::OnUpgrade);
}

void LevelButtonParticleListener::OnEnabled() {
    object->Get<UpgradeFacilityLevelButton>()->OnUpgrade.Add(this, &LevelButtonParticleListener::OnUpgrade);
}

void LevelButtonParticleListener::OnDisabled() {
    object->Get<UpgradeFacilityLevelButton>()->OnUpgrade.Remove(this, &LevelButtonParticleListener::OnUpgrade);
}
