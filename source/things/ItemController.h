#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "records/ItemType.h"

class ItemDropController;
class Sprite;

/// An item to pick up. It jumps out of its source, then lies and shines until the player taps it. When its time is
/// over, the player gets it without a tap. A disabled item can be used again.
class ItemController : public CachedTransformObject {
public:
    using ItemType = ::ItemType;

    /// Drops an item. Returns null if all items of this type are in use.
    static ItemController* Spawn(vec3 position, ItemType type, ItemDropDirection direction);
    /// Picks up the item nearest to a touch. Returns true if an item is there, even if it cannot be taken yet.
    static bool CheckHit(vec3 touchPoint, float detectRadius);
    /// Returns the first item of this type on the battlefield, or null.
    static ItemController* GetEnabledItem(ItemType type);

    /// Gives the item to the player. Returns false if it is still falling or has already been taken.
    bool UseItem();
    /// Like UseItem, but also removes the item if the player cannot get it.
    void Disable();
    /// Lets the item lie until the player taps it.
    void UseForTutorial();

    // ---- values from the template
    ItemType itemType = ItemType::Empty;
    int effect = 0;           // health, mana or experience; for a CardUnlock its class, set after `Spawn`
    float aliveDuration = 0;  // seconds until the player gets it without a tap; 0: never
    Ref<Sprite> itemSprite, whiteSprite;
    Ref<AnimatedSprite> shineAnimator;
    std::string shineAnim;

    bool canPickUp = false;  // true from the moment when the item has landed
    Flag isShrinking;

    Event<ItemController*> OnEnableScript, OnDisableScript;
    /// `onDropped` fires when an item has landed, `onTaken` just before the player gets it.
    inline static Event<ItemController*> onDropped, onTaken;

    inline static Registry<ItemController> items;         // all items, in use or not
    inline static Registry<ItemController> enabledItems;  // the items on the battlefield

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnItemDrop();
    Sequence Shine();
    void CancelShine();
    Sequence CollectAfterTimeout(float extraDelay);
    void Disappear(float blinkSeconds);
    void GiveToPlayer();
    void RemoveFromBattlefield();
    Sequence Shrink();
    void Hide();

    Ref<ItemDropController> itemDropComp;
    vec3 initialScale{1};
    DESCRIBE(ItemController, (CachedTransformObject), itemType, effect, aliveDuration, itemSprite, whiteSprite,
             shineAnimator, shineAnim, canPickUp)
};
