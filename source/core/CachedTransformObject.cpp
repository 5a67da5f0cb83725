#include "core/CachedTransformObject.h"

#include "core/Helper.h"
#include "engine/draw/Animator.h"
#include "engine/input/Collider.h"

DESCRIBED_BEHAVIOUR(CachedTransformObject);

BoxCollider* CachedTransformObject::CachedBoxCollider() {
    if (!_cachedBoxCollider) _cachedBoxCollider = object->Get<BoxCollider>();
    return *_cachedBoxCollider;
}

Body* CachedTransformObject::CachedRigidbody() {
    if (!_cachedRigidbody) {
        Body* body = object->Get<Body>();
        if (!body && CachedBoxCollider()) body = object->Add<Body>();
        _cachedRigidbody = body;
    }
    return *_cachedRigidbody;
}

AnimatedSprite* CachedTransformObject::Animator() {
    if (tryGetAnimator) return _cachedAnimator;  // has been searched for already
    tryGetAnimator = true;
    if (_cachedAnimator) return _cachedAnimator;

    if (Object* child = object->Child("Sprite")) {
        _cachedAnimator = child->Get<AnimatedSprite>();
        Helper::reposLocalY(child, 0);  // y is the height above the ground
    }
    return _cachedAnimator;
}

/// Returns the marker that is shown while this character is selected.
Sprite* CachedTransformObject::ChosenUiSprite() {
    if (tryGetChosenUi) return _chosenUiSprite;  // has been searched for already
    tryGetChosenUi = true;
    if (_chosenUiSprite) return _chosenUiSprite;

    if (Object* child = object->Child("ChosenUI-" + object->tag)) _chosenUiSprite = child->Get<Sprite>();
    return _chosenUiSprite;
}
