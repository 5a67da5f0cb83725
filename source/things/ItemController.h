#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "records/ItemType.h"

class ItemDropController;
class Sprite;

/// Something to pick up: it jumps out of whoever drops it, lies and shines until it is tapped, and gives itself at the
/// end of its time. It is free while it is disabled.
class ItemController : public CachedTransformObject {
public:
    using ItemType = ::ItemType;

    /// None when all of the type are out.
    static ItemController* Spawn(vec3 place, ItemType type, ItemDropDirection direction);
    /// Picks up the item nearest to a touch. True if one lies there, also when it cannot be taken yet.
    static bool CheckHit(vec3 hitPoint, float detectRadius);
    /// The first that lies, or none.
    static ItemController* GetEnabledItem(ItemType type);

    /// False if it still falls, goes already or has gone.
    bool UseItem();
    /// Gives itself if it can, and goes.
    void Disable();
    /// Lies until it is tapped.
    void UseForTutorial();

    // ---- what a template says
    ItemType itemType = ItemType::Empty;
    int effect = 0;           // health, mana or experience; the class of a CardUnlock, written after `Spawn`
    float aliveDuration = 0;  // 0: until it is picked up
    Ref<Sprite> itemSprite, whiteSprite;
    Ref<AnimatedSprite> shineAnimator;
    std::string shineAnim;

    bool canPickUp = false;  // it has landed
    Flag isShrinking;

    Event<ItemController*> OnEnableScript, OnDisableScript;
    /// It has landed; it is about to give itself.
    inline static Event<ItemController*> onDropped, onTaken;

    inline static Registry<ItemController> items;         // all there are
    inline static Registry<ItemController> enabledItems;  // those that lie on the field

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnItemDrop();
    Sequence Shine();
    void CancelShine();
    Sequence LiveAndVanish(float extraDelay);
    void Disappear(float disappearCountDown);
    void Give();
    void PickedUp();
    Sequence Shrink();
    void Hide();

    Ref<ItemDropController> itemDropComp;
    vec3 ownScale{1};
    DESCRIBE(ItemController, (CachedTransformObject), itemType, effect, aliveDuration, itemSprite, whiteSprite,
             shineAnimator, shineAnim, canPickUp)
};
