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

/// The base of nearly everything that lives in a stage or a menu. It looks for the other parts of its object once, when
/// they are first asked for, and remembers the answer, also when there is none.
class CachedTransformObject : public Behaviour {
public:
    Object* CachedTransform() const { return object; }
    Object* CachedSceneObject() const { return object; }
    BoxCollider* CachedBoxCollider();
    /// An object with a box collider gets a body if it has none.
    Body* CachedRigidbody();
    /// That of the child "Sprite", which is put on the ground; or the one that the template names.
    AnimatedSprite* Animator();
    /// The marker of somebody who is selected: on the child "ChosenUI-" with the object's tag.
    Sprite* ChosenUiSprite();

    // Each is written where the class is that it finds.
    static EndlessModeHandler* ENDLESS_MODE();
    static UiEndlessMode* UI_ENDLESS();
    static UIRatingPanel2* UI_RATING_2();

protected:
    Ref<AnimatedSprite> _cachedAnimator;
    Ref<Sprite> _chosenUiSprite;

private:
    std::optional<Ref<BoxCollider>> _cachedBoxCollider;
    std::optional<Ref<Body>> _cachedRigidbody;
    bool tryGetAnimator = false;
    bool tryGetChosenUi = false;
    DESCRIBE(CachedTransformObject, (), _cachedAnimator, _chosenUiSprite)
};
