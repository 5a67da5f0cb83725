#include "core/CachedTransformObject.h"

#include "core/Helper.h"
#include "engine/draw/Animator.h"
#include "engine/input/Collider.h"

DESCRIBED_BEHAVIOUR(CachedTransformObject);

BoxCollider* CachedTransformObject::CachedBoxCollider() {
    if (!_cachedBoxCollider) _cachedBoxCollider = object->Get<BoxCollider>();
    return *_cachedBoxCollider;
}

/// Returns the object's physics body, or null. Only the first call searches for it, and adds a body if the object has
/// only a box collider.
Body* CachedTransformObject::CachedRigidbody() {
    const bool isFirstCall = !_cachedRigidbody;
    if (isFirstCall) {
        Body* body = object->Get<Body>();
        if (!body && CachedBoxCollider()) body = object->Add<Body>();
        _cachedRigidbody = body;
    }
    return *_cachedRigidbody;
}

/// Returns the animated sprite of this character, or null. Only the first call searches for it.
AnimatedSprite* CachedTransformObject::Animator() {
    if (tryGetAnimator) return _cachedAnimator;  // this is not the first call
    tryGetAnimator = true;
    if (_cachedAnimator) return _cachedAnimator;  // set by the template

    if (Object* child = object->Child("Sprite")) {
        _cachedAnimator = child->Get<AnimatedSprite>();
        Helper::reposLocalY(child, 0);  // the sprite is as high above the ground as the character
    }
    return _cachedAnimator;
}

/// Returns the marker that is shown while this character is selected, or null. Only the first call searches for it.
Sprite* CachedTransformObject::ChosenUiSprite() {
    if (tryGetChosenUi) return _chosenUiSprite;  // this is not the first call
    tryGetChosenUi = true;
    if (_chosenUiSprite) return _chosenUiSprite;  // set by the template

    if (Object* child = object->Child("ChosenUI-" + object->tag)) _chosenUiSprite = child->Get<Sprite>();
    return _chosenUiSprite;
}
