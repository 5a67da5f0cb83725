#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "records/ItemType.h"

class ItemDropController;
class Sprite;

/// An item on the battlefield, such as a potion, that the player picks up with a tap. Some items only lie there for a
/// limited time. Then the player gets the item without a tap. A disabled item can be used again.
class ItemController : public CachedTransformObject {
public:
    using ItemType = ::ItemType;

    /// Drops an item. Returns null if all items of this type are in use.
    static ItemController* Spawn(vec3 position, ItemType type, ItemDropDirection direction);
    /// Picks up the touched item. Returns whether an item was touched, even if it cannot be picked up yet.
    static bool CheckHit(vec3 touchPoint, float detectRadius);
    /// Returns the first item of this type on the battlefield, or null.
    static ItemController* GetEnabledItem(ItemType type);

    /// Gives the item to the player. Returns false if it is still falling or has already been taken.
    bool UseItem();
    /// Removes the item from the battlefield. If the item has already landed, the player gets it.
    void Disable();
    /// Lets the item lie until the player taps it. A tutorial needs this to explain how items are picked up.
    void UseForTutorial();

    // ---- values from the template
    ItemType itemType = ItemType::Empty;
    /// How much health, mana or experience the item gives. An item of the type CardUnlock unlocks the card of a unit
    /// instead. After `Spawn`, set `effect` to the class of this unit.
    int effect = 0;
    /// The seconds that the item lies on the ground before it blinks. After the blinking, the player gets the item
    /// without a tap. With 0, the item lies there until the player taps it.
    float aliveDuration = 0;
    Ref<Sprite> itemSprite, whiteSprite;
    Ref<AnimatedSprite> shineAnimator;
    std::string shineAnim;

    bool canPickUp = false;  // true once the item has landed
    Flag isShrinking;

    Event<ItemController*> OnEnableScript, OnDisableScript;
    inline static Event<ItemController*> onDropped;  // fires when an item has landed
    inline static Event<ItemController*> onTaken;    // fires just before the player gets the effect of an item

    inline static Registry<ItemController> items;         // all items, in use or not
    inline static Registry<ItemController> enabledItems;  // the items on the battlefield

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnItemDrop();
    Sequence Shine();
    void CancelShine();
    Sequence CollectAfterTimeout(float dropSeconds);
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
