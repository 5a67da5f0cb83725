#pragma once

#include <optional>

#include "engine/Engine.h"

class AnimatedSprite;
class Body;
class BoxCollider;
class EndlessModeHandler;
class Sprite;
class UIRatingPanel2;
class UiEndlessMode;

/// The base class of many behaviours in battles and menus. Its functions return other parts of the same object, such
/// as the animated sprite. They search for each part only once.
class CachedTransformObject : public Behaviour {
public:
    Object* CachedTransform() const { return object; }
    Object* CachedSceneObject() const { return object; }
    BoxCollider* CachedBoxCollider();
    /// Returns the object's physics body. If the object has only a box collider, adds a body first. Returns null if the
    /// object has neither.
    Body* CachedRigidbody();
    /// Returns the character's animated sprite, or null if there is none. If the template of the object does not set
    /// this sprite, returns the one on the child object "Sprite".
    AnimatedSprite* Animator();
    /// Returns the marker that is shown while this character is selected, or null. The marker is on the child whose
    /// name is "ChosenUI-" followed by the object's tag.
    Sprite* ChosenUiSprite();

    // Each of these is defined in the source file of the class that it returns.
    static EndlessModeHandler* ENDLESS_MODE();
    static UiEndlessMode* UI_ENDLESS();
    static UIRatingPanel2* UI_RATING_2();

protected:
    Ref<AnimatedSprite> _cachedAnimator;
    Ref<Sprite> _chosenUiSprite;

private:
    std::optional<Ref<BoxCollider>> _cachedBoxCollider;
    std::optional<Ref<Body>> _cachedRigidbody;
    bool tryGetAnimator = false;  // whether `Animator` has been called before
    bool tryGetChosenUi = false;  // whether `ChosenUiSprite` has been called before
    DESCRIBE(CachedTransformObject, (), _cachedAnimator, _chosenUiSprite)
};
