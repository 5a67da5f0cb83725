#include "things/ItemController.h"

#include <array>

#include "battlefield/FingerHit.h"
#include "battlefield/GameController.h"
#include "battlefield/GroupSpriteController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.Choice.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "things/ItemDropController.h"
#include "things/ParticleController.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(ItemController);

namespace {
constexpr int ITEM_SORTING_ORDER = 12;
constexpr float SECONDS_BETWEEN_SHINES = 1;
constexpr float BLINK_SHORTENING_SECONDS = 0.1f;  // from one blink to the next
constexpr float SHRINK_SECONDS = 0.2f;
constexpr float BLINK_ALPHA = 0.5f;  // opacity of the white sprite when a blink is brightest

/// What happens when the player picks up an item.
struct Gift {
    ItemType item;
    ParticleController::Type particles;
    void (*give)(int effect);
    bool shrinksAway = false;  // if false, the item disappears at once
};
using Particles = ParticleController::Type;
void GiveExperience(int points) { SummonerController::EXP(SummonerController::EXP() + points); }
void GiveNothing(int) {}  // the interface reveals the card
/// The gift in each type of item. The functions get the amount of health, mana or experience.
constexpr auto GIFTS =
    std::to_array<Gift>({{ItemType::Potion, Particles::Potion, &PlayerController::IncrementHealthForAll},
                         {ItemType::Ether, Particles::Ether, &SummonerController::IncrementMana},
                         {ItemType::Super_Ether, Particles::Ether, &SummonerController::IncrementMana},
                         {ItemType::StarExp, Particles::Stars, &GiveExperience, /*shrinksAway=*/true},
                         {ItemType::CardUnlock, Particles::UnlockCard, &GiveNothing,
                          /*shrinksAway=*/true}});

/// Shows or hides a sprite. Only a sprite that is shown gets the sorting order.
void SetVisible(Sprite* sprite, bool isVisible, int sortingOrder = 0) {
    if (!sprite) return;
    sprite->object->Active(isVisible);
    sprite->Visible(isVisible);
    if (isVisible) sprite->SortingOrder(sortingOrder);
}
}  // namespace

/// Sets up how the item jumps when it is dropped, and hides it until then.
void ItemController::OnCreated() {
    items.Add(this);
    itemDropComp = object->Get<ItemDropController>();
    if (!itemDropComp) {  // default values for templates that do not say how far and how high their items jump
        itemDropComp = object->Add<ItemDropController>();
        itemDropComp->startHeight = 20;  // world units
        itemDropComp->dropDirection = ItemDropDirection::Right;
        itemDropComp->distance = SummonerController::MoveRangeRadius() / 2;
        itemDropComp->time = 0.75f;  // seconds
    }
    initialScale = object->LocalScale();
    Enabled(false);  // the item waits in the pool until it is dropped
    Hide();
}

/// Takes an item of this type from the pool and drops it. Returns null if all are in use.
ItemController* ItemController::Spawn(vec3 position, ItemType type, ItemDropDirection direction) {
    ItemController* item = Helper::FirstFree(items, &ItemController::itemType, type);
    if (!item) return nullptr;
    item->object->Position(Helper::yZeroed(position));
    item->object->LocalScale(item->initialScale);  // the item may have shrunk when it was last picked up
    item->canPickUp = false;                       // until it has landed
    item->Enabled(true);
    SetVisible(item->itemSprite, true, ITEM_SORTING_ORDER);
    GameController::AddCharacter(item->object);  // sorts it by depth among the characters
    enabledItems.Add(item);
    item->itemDropComp->dropDirection = direction;
    item->itemDropComp->Drop();
    // If the item has a limited time, the player gets it at the end of this time, even without a tap.
    const float dropDuration = item->itemDropComp->time;
    if (item->aliveDuration > 0) item->Start(item->CollectAfterTimeout(dropDuration));
    return item;
}

void ItemController::OnEnabled() {
    GameController::AddToMovingSprites(object->GetOrAdd<GroupSpriteController>());
    Helper::AddOnce(itemDropComp->onItemDrop, this, &ItemController::OnItemDrop);
    OnEnableScript(this);
}

/// Stops and hides the item, which can then be used again.
void ItemController::OnDisabled() {
    StopAll();
    itemDropComp->StopAll();
    CancelCalls();
    Tween::CancelAllBelow(object);
    // Tell the depth sorting, which decides what is drawn in front, that the item has gone.
    GameController::RemoveFromMovingSprite(object->Get<GroupSpriteController>());
    GameController::RemoveCharacter(object);
    Hide();
    OnDisableScript(this);
}

void ItemController::Hide() {
    SetVisible(itemSprite, false);
    SetVisible(whiteSprite, false);
    SetVisible(shineAnimator, false);
    object->Position(Instant::AssetHidePos);
}

// ---- on the ground

void ItemController::OnItemDrop() {
    canPickUp = true;
    onDropped(this);
    Start(Shine());
}

/// Lets the item shine again and again, until this sequence is stopped.
Sequence ItemController::Shine() {
    if (!shineAnimator || !shineAnimator->HasClip(shineAnim)) co_return;
    while (true) {
        SetVisible(shineAnimator, true, itemSprite->SortingOrder() + 1);
        shineAnimator->Play(shineAnim);
        co_await Seconds(shineAnimator->ClipLength(shineAnim) + SECONDS_BETWEEN_SHINES);
    }
}

/// Waits until the item's time is over, lets the item blink faster and faster, and gives it to the player.
Sequence ItemController::CollectAfterTimeout(float dropSeconds) {
    co_await Seconds(aliveDuration + dropSeconds);
    CancelShine();

    if (whiteSprite) {
        SetVisible(whiteSprite, true, itemSprite->SortingOrder() + 1);
        // Ten blinks: the first takes 1 second, the last 0.1 seconds.
        const float almostZero = BLINK_SHORTENING_SECONDS / 2;  // not 0, because of rounding errors
        for (float blinkSeconds = 1; blinkSeconds > almostZero; blinkSeconds -= BLINK_SHORTENING_SECONDS) {
            const bool hasBattleEnded = GameController::GameState() != GameController::State::Start;
            if (hasBattleEnded) co_return;  // the player now only gets the item if he taps it

            Disappear(blinkSeconds);             // starts one blink
            co_await Seconds(blinkSeconds / 2);  // the item becomes white
            co_await Seconds(blinkSeconds / 2);  // the item becomes normal again
        }
    }

    Disable();  // gives the item to the player
}

/// Lets the item blink once: makes it white, and then normal again. Called several times before the item disappears.
void ItemController::Disappear(float blinkSeconds) {
    const auto setWhiteAlpha = [this](float alpha) { whiteSprite->Alpha(alpha); };
    const float halfDuration = blinkSeconds / 2;
    TweenOptions fadeBackOptions;
    fadeBackOptions.delay = halfDuration;
    Tween::Value(this, 0.0f, BLINK_ALPHA, halfDuration, setWhiteAlpha);
    Tween::Value(this, BLINK_ALPHA, 0.0f, halfDuration, setWhiteAlpha, fadeBackOptions);
}

void ItemController::CancelShine() {
    Stop(&ItemController::Shine);
    SetVisible(shineAnimator, false);
}

/// Gives the item to the player if possible, and removes it in any case.
void ItemController::Disable() {
    if (!UseItem()) RemoveFromBattlefield();
}

/// Prevents the player from getting the item without a tap.
void ItemController::UseForTutorial() { Stop(&ItemController::CollectAfterTimeout); }

ItemController* ItemController::GetEnabledItem(ItemType type) {
    for (ItemController* item : enabledItems.All())
        if (item->itemType == type) return item;
    return nullptr;
}

// ---- picking up

/// Picks up the touched item. Returns whether the touch was meant for an item, even one that cannot be picked up yet.
bool ItemController::CheckHit(vec3 touchPoint, float detectRadius) {
    auto* nearestItem = Helper::Nearest<ItemController>(enabledItems.All(), touchPoint);
    if (!nearestItem) return false;
    const bool isTouched =
        PlayerController::TargetIsInRange(nearestItem->object->Position(), touchPoint, detectRadius) ||
        FingerHit(nearestItem->object, {nearestItem->itemSprite}, touchPoint).IsDirect();
    if (!isTouched) return false;

    // The player may want to touch a unit in front of the item. Then the item can wait, if it needs no tap.
    const PlayerController* unit = PlayerController::SelectPlayer(touchPoint);
    const bool isUnitTouched = unit && unit->HitByTouch(touchPoint).IsDirect();
    const bool isBehindUnit = isUnitTouched && unit->object->Position().z < nearestItem->object->Position().z;
    const bool isCollectedLaterWithoutTap = nearestItem->IsRunning(&ItemController::CollectAfterTimeout);
    if (isBehindUnit && isCollectedLaterWithoutTap) return false;

    nearestItem->UseItem();
    return true;
}

bool ItemController::UseItem() {
    if (!Enabled() || !canPickUp || isShrinking) return false;
    MainController::PlayAudio_SoundEffect("SFX_Item_Collect_" + ToText(itemType));
    GiveToPlayer();
    return true;
}

/// Gives the item's effect to the player, and removes the item.
void ItemController::GiveToPlayer() {
    const vec3 position = object->Position();
    onTaken(this);  // tells the interface, which reveals the card if the item contains one
    const Gift* gift = Helper::FindByMember(GIFTS, &Gift::item, itemType);
    if (!gift) return RemoveFromBattlefield();
    ParticleController::Emit(gift->particles, position);
    gift->give(effect);  // `effect` is the amount of health, mana or experience
    if (!gift->shrinksAway) return RemoveFromBattlefield();
    Start(Shrink());
}

void ItemController::RemoveFromBattlefield() {
    enabledItems.Remove(this);
    Enabled(false);
}

Sequence ItemController::Shrink() {
    Hold shrinking(this, &ItemController::isShrinking);
    Tween::Scale(object, vec3(0.1f), SHRINK_SECONDS, {.ease = TweenType::easeInBack});
    co_await Seconds(SHRINK_SECONDS);
    RemoveFromBattlefield();
}
