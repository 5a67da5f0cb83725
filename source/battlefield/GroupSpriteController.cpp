#include "battlefield/GroupSpriteController.h"

#include "battlefield/Character.h"
#include "battlefield/GameController.h"
#include "battlefield/SortingOrderController.h"
#include "battlefield/UnitInterfaces.h"
#include "core/Helper.h"
#include "engine/input/Collider.h"
#include "things/BulletController.h"
#include "things/ItemController.h"

DESCRIBED_BEHAVIOUR(GroupSpriteController);
DESCRIBED_BEHAVIOUR(ZemMovingSprites);

namespace {

/// The sorting order of a figure that no longer touches any other. It is below those of all sorted figures.
constexpr int LONE_FIGURE_ORDER = 40;
constexpr int FRONTMOST_FIGURE_ORDER = 15000;

bool IsSortedByDepth(const Object* object) {
    return object->tag == Character::ENEMY_TAG || object->tag == Character::PLAYER_TAG || object->tag == "Obstacle" ||
           object->tag == "Item";
}

}  // namespace

SortingOrderController* GroupSpriteController::CachedSortingOrderController() {
    if (!_cachedSortingOrderController) _cachedSortingOrderController = object->GetOrAdd<SortingOrderController>();
    return _cachedSortingOrderController;
}

Character* GroupSpriteController::CachedCharacter() {
    if (!cachedCharacter) cachedCharacter = object->Get<Character>();
    return cachedCharacter;
}

/// Called when the figure is created. Begins to listen to the events that matter for the depth sorting, which decides
/// which figures are drawn in front.
void GroupSpriteController::OnCreated() {
    // Another figure begins or ceases to touch this one.
    if (BoxCollider* collider = CachedBoxCollider()) {
        // The figure must also learn which others it already touches. A collider reports these when it is switched on.
        // So the collider is switched off here, and on again in OnEnabled.
        collider->Enabled(false);
        Helper::AddOnce(collider->onContact, this, &GroupSpriteController::OnContact);
        Helper::AddOnce(collider->onContactEnded, this, &GroupSpriteController::OnContactEnded);
    }

    // The figure's character moves, or stands still again.
    if (auto* character = object->Get<IUnitWithHealth>()) {
        character->OnSpriteMoved.Add(&GameController::AddToMovingSprites);
        character->OnSpriteStay.Add(&GameController::RemoveFromMovingSprite);
    }

    // The figure's character enters the battle, leaves the battle, or is defeated.
    if (auto* character = object->Get<IUnitWithWeapon>()) {
        Helper::AddOnce(character->EnabledEventHandler, this, &GroupSpriteController::OnOwnerEnabled<Object>);
        Helper::AddOnce(character->DisabledEventHandler, this, &GroupSpriteController::OnOwnerDisabled<Object>);
        Helper::AddOnce(character->OnPlayDefeatedAnimEventHandler, this, &GroupSpriteController::OnDefeated);
    }
}

/// Projectiles take part in the depth sorting while they fly, and items while they are enabled.
void GroupSpriteController::OnStarted() {
    if (auto* bullet = object->Get<BulletController>()) {
        bullet->OnEnableEventHandler.Add(this, &GroupSpriteController::OnOwnerEnabled<BulletController>);
        bullet->OnDisableEventHandler.Add(this, &GroupSpriteController::OnOwnerDisabled<BulletController>);
        IncludeInSorting(bullet->Enabled());
    } else if (auto* item = object->Get<ItemController>()) {
        item->OnEnableScript.Add(this, &GroupSpriteController::OnOwnerEnabled<ItemController>);
        item->OnDisableScript.Add(this, &GroupSpriteController::OnOwnerDisabled<ItemController>);
        IncludeInSorting(item->Enabled());
    }
}

/// Includes the figure in the depth sorting, or excludes it. A figure that is excluded forgets its neighbours.
void GroupSpriteController::IncludeInSorting(bool isIncluded) {
    isScriptEnabled = isIncluded;
    if (BoxCollider* collider = CachedBoxCollider()) collider->Enabled(isIncluded);
    if (isIncluded) return groupSpriteControllers.Add(this);
    groupSpriteControllers.Remove(this);
    // In a crowd, the figure may have been drawn beside its real position.
    if (_cachedSortingOrderController) _cachedSortingOrderController->DrawOffset(vec3(0));
    nearbySpriteList.clear();
    GameController::RemoveFromMovingSprite(this);
}

/// Draws the figure in front of all others until its character leaves the battle.
void GroupSpriteController::DrawInFrontOfAll() {
    OnDefeated(object);  // removes an enemy from the neighbours of all other figures
    CachedSortingOrderController()->MoveToDrawnPosition();
    IncludeInSorting(/*isIncluded=*/false);
    CachedSortingOrderController()->SortingOrder(FRONTMOST_FIGURE_ORDER);
}

void GroupSpriteController::OnContact(Collider* otherCollider) {
    if (!isScriptEnabled || !IsSortedByDepth(otherCollider->object)) return;
    if (auto* group = otherCollider->object->Get<GroupSpriteController>()) Helper::AddOnce(nearbySpriteList, group);
}

void GroupSpriteController::OnContactEnded(Collider* otherCollider) {
    if (isScriptEnabled) RemoveNeighbour(otherCollider->object->Get<GroupSpriteController>());
}

/// Called when another figure no longer touches this one. Removes the other figure from the neighbours.
void GroupSpriteController::RemoveNeighbour(const GroupSpriteController* neighbour) {
    const bool hasRemoved = std::erase_if(
        nearbySpriteList, [&](const Ref<GroupSpriteController>& touched) { return !touched || touched == neighbour; });
    if (hasRemoved && nearbySpriteList.empty() && !GameController::IsCrowded())
        CachedSortingOrderController()->SortingOrder(LONE_FIGURE_ORDER);
}

void GroupSpriteController::OnDefeated(Object* unit) {
    if (unit->tag == Character::PLAYER_TAG) return;
    // Removes the defeated enemy from the neighbours of the other figures, so that they are no longer sorted against
    // it. In a fight, all figures are sorted anyway.
    for (GroupSpriteController* group : groupSpriteControllers.All())
        if (group != this) std::erase(group->nearbySpriteList, this);
}

void ZemMovingSprites::OnEnabled() { GameController::AddToMovingSprites(object->Get<GroupSpriteController>()); }
void ZemMovingSprites::OnDisabled() { GameController::RemoveFromMovingSprite(object->Get<GroupSpriteController>()); }
