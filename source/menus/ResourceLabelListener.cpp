/*
 * Keeps a label equal to the player's star count, which arrives through the purse's change event
 * or is read once the upgrades report `OnInit`.
 */
#include "menus/ResourceLabelListener.h"

#include "core/Helper.h"
#include "engine/interface/UILabel.h"
#include "menus/UpgradeFacilityManager.h"
#include "persistence/BaseResourceManager.h"

DESCRIBED_BEHAVIOUR(ResourceLabelListener);

void ResourceLabelListener::OnCreated() {
    label = object->Get<UILabel>();
    if (auto* purse = BaseResourceManager::Instance())
        purse->StarsChangedEventHandler.Add(this, &ResourceLabelListener::OnStarsChanged);
    if (auto* upgrades = UpgradeFacilityManager::Instance()) upgrades->OnInit.Add(this, &ResourceLabelListener::OnInit);
}

void ResourceLabelListener::OnInit(Object*) {
    // The event brings no star count, so it is read from the purse; without a purse the label
    // keeps its text.
    if (auto* purse = BaseResourceManager::Instance()) OnStarsChanged(purse->Stars());
}

void ResourceLabelListener::OnStarsChanged(int stars) { Helper::ChangeText(label, std::to_string(stars)); }
