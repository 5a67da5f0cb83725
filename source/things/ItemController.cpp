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
constexpr int ITEM_ORDER = 12;     // sorting order
constexpr float SHINES_EVERY = 1;  // seconds after the last shine
constexpr float FASTER_BY = 0.1f;  // seconds by which each blink is shorter than the one before
constexpr float SHRINK_TIME = 0.2f;

/// What the player gets from an item.
struct Gift {
    ItemType item;
    ParticleController::Type burst;
    void (*give)(int effect);
    bool shrinks = false;  // otherwise the item disappears at once
};
using Burst = ParticleController::Type;
void GiveExperience(int points) { SummonerController::EXP(SummonerController::EXP() + points); }
void GiveNothing(int) {}  // the interface reveals the card
constexpr auto GIFTS = std::to_array<Gift>({{ItemType::Potion, Burst::Potion, &PlayerController::IncrementHealthForAll},
                                            {ItemType::Ether, Burst::Ether, &SummonerController::IncrementMana},
                                            {ItemType::Super_Ether, Burst::Ether, &SummonerController::IncrementMana},
                                            {ItemType::StarExp, Burst::Stars, &GiveExperience, true},
                                            {ItemType::CardUnlock, Burst::UnlockCard, &GiveNothing, true}});

void Show(Sprite* sprite, bool shows, int order = 0) {
    if (!sprite) return;
    sprite->object->Active(shows);
    sprite->Visible(shows);
    if (shows) sprite->SortingOrder(order);
}
}  // namespace

void ItemController::OnCreated() {
    items.Add(this);
    itemDropComp = object->Get<ItemDropController>();
    if (!itemDropComp) {
        itemDropComp = object->Add<ItemDropController>();
        itemDropComp->startHeight = 20;
        itemDropComp->dropDirection = ItemDropDirection::Right;
        itemDropComp->distance = SummonerController::MoveRangeRadius() / 2;
        itemDropComp->time = 0.75f;
    }
    ownScale = object->LocalScale();
    Enabled(false);
    Hide();
}

ItemController* ItemController::Spawn(vec3 place, ItemType type, ItemDropDirection direction) {
    ItemController* item = Helper::FirstFree(items, &ItemController::itemType, type);
    if (!item) return nullptr;
    item->object->Position(Helper::yZeroed(place));
    item->object->LocalScale(item->ownScale);
    item->canPickUp = false;
    item->Enabled(true);
    Show(item->itemSprite, true, ITEM_ORDER);
    GameController::AddCharacter(item->object);
    enabledItems.Add(item);
    item->itemDropComp->dropDirection = direction;
    item->itemDropComp->Drop();
    if (item->aliveDuration > 0) item->Start(item->LiveAndVanish(item->itemDropComp->time));
    return item;
}

void ItemController::OnEnabled() {
    GameController::AddToMovingSprites(object->GetOrAdd<GroupSpriteController>());
    Helper::AddOnce(itemDropComp->onItemDrop, this, &ItemController::OnItemDrop);
    OnEnableScript(this);
}

void ItemController::OnDisabled() {
    StopAll();
    itemDropComp->StopAll();
    CancelCalls();
    Tween::CancelAllBelow(object);
    GameController::RemoveFromMovingSprite(object->Get<GroupSpriteController>());
    GameController::RemoveCharacter(object);
    Hide();
    OnDisableScript(this);
}

void ItemController::Hide() {
    Show(itemSprite, false);
    Show(whiteSprite, false);
    Show(shineAnimator, false);
    object->Position(Instant::AssetHidePos);
}

// ---- on the ground

void ItemController::OnItemDrop() {
    canPickUp = true;
    onDropped(this);
    Start(Shine());
}

Sequence ItemController::Shine() {
    if (!shineAnimator || !shineAnimator->HasClip(shineAnim)) co_return;
    while (true) {
        Show(shineAnimator, true, itemSprite->SortingOrder() + 1);
        shineAnimator->Play(shineAnim);
        co_await Seconds(shineAnimator->ClipLength(shineAnim) + SHINES_EVERY);
    }
}

/// Waits until the item's time is over, lets it blink faster and faster, and gives it to the player. If the fight has
/// ended by then, the item stays where it is.
Sequence ItemController::LiveAndVanish(float extraDelay) {
    co_await Seconds(aliveDuration + extraDelay);
    CancelShine();
    if (whiteSprite) {
        Show(whiteSprite, true, itemSprite->SortingOrder() + 1);
        for (float blink = 1; blink > FASTER_BY / 2; blink -= FASTER_BY) {
            if (GameController::GameState() != GameController::State::Start) co_return;
            Disappear(blink);
            co_await Seconds(blink / 2);  // at its brightest
            co_await Seconds(blink / 2);
        }
    }
    Disable();
}

/// Shows one blink.
void ItemController::Disappear(float disappearCountDown) {
    const auto shine = [this](float alpha) { whiteSprite->Alpha(alpha); };
    const float half = disappearCountDown / 2;
    TweenOptions back;
    back.delay = half;
    Tween::Value(this, 0.0f, 0.5f, half, shine);
    Tween::Value(this, 0.5f, 0.0f, half, shine, back);
}

void ItemController::CancelShine() {
    Stop(&ItemController::Shine);
    Show(shineAnimator, false);
}

void ItemController::Disable() {
    if (!UseItem()) PickedUp();
}

void ItemController::UseForTutorial() { Stop(&ItemController::LiveAndVanish); }

ItemController* ItemController::GetEnabledItem(ItemType type) {
    for (ItemController* item : enabledItems.All())
        if (item->itemType == type) return item;
    return nullptr;
}

// ---- picking up

bool ItemController::CheckHit(vec3 hitPoint, float detectRadius) {
    auto* nearest = Helper::Nearest<ItemController>(enabledItems.All(), hitPoint);
    if (!nearest) return false;
    if (!PlayerController::TargetIsInRange(nearest->object->Position(), hitPoint, detectRadius) &&
        !FingerHit(nearest->object, {nearest->itemSprite}, hitPoint).IsDirect())
        return false;
    // A touch on a unit in front of the item means the unit, provided that the player will get the item later anyway.
    const PlayerController* unit = PlayerController::SelectPlayer(hitPoint);
    const bool isBehind =
        unit && unit->HitBy(hitPoint).IsDirect() && unit->object->Position().z < nearest->object->Position().z;
    if (isBehind && nearest->IsRunning(&ItemController::LiveAndVanish)) return false;
    nearest->UseItem();
    return true;
}

bool ItemController::UseItem() {
    if (!Enabled() || !canPickUp || isShrinking) return false;
    MainController::PlayAudio_SoundEffect("SFX_Item_Collect_" + ToText(itemType));
    Give();
    return true;
}

void ItemController::Give() {
    const vec3 place = object->Position();
    onTaken(this);
    const Gift* gift = Helper::FindByMember(GIFTS, &Gift::item, itemType);
    if (!gift) return PickedUp();
    ParticleController::Emit(gift->burst, place);
    gift->give(effect);
    if (!gift->shrinks) return PickedUp();
    Start(Shrink());
}

void ItemController::PickedUp() {
    enabledItems.Remove(this);
    Enabled(false);
}

Sequence ItemController::Shrink() {
    Hold shrinking(this, &ItemController::isShrinking);
    Tween::Scale(object, vec3(0.1f), SHRINK_TIME, {.ease = TweenType::easeInBack});
    co_await Seconds(SHRINK_TIME);
    PickedUp();
}
