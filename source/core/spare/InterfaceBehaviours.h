#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class Collider;
class Drawable;
class UILabel;
class UISprite;

// More small behaviours that layouts can put on single objects.

/// Moves its object to the position of the parent when this behaviour is enabled. After that, the object stays there
/// and does not move along with the parent.
class FixLocation : public Behaviour {
public:
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    Sequence MoveToParent();

    Ref<Drawable> thisRenderer;  // only visible while this behaviour is enabled; may be null
    vec3 initPos{0};
    DESCRIBE(FixLocation, (), thisRenderer)
};

/// Keeps its object at the position `lockPos`. If other code moves the object, it is soon moved back.
class LockLocalPosition : public CachedTransformObject {
public:
    void LockPos() { object->LocalPosition(lockPos); }
    void OnEnabled() override;
    void OnDisabled() override;

private:
    vec3 lockPos{0};
    DESCRIBE(LockLocalPosition, (CachedTransformObject), lockPos, LockPos)
};

/// Moves its object from its position in the layout to the position `initPos` when this behaviour starts.
class InitPosition : public Behaviour {
public:
    void OnStarted() override { object->LocalPosition(initPos); }

private:
    vec3 initPos{0};
    DESCRIBE(InitPosition, (), initPos)
};

/// Scales a picture to the full height of the interface. Its proportions stay the same.
class UIRescale : public CachedTransformObject {
public:
    void OnCreated() override;
    DESCRIBE(UIRescale, (CachedTransformObject))
};

/// Makes a list of the labels on its object and on all active objects below it. The list is not used yet.
class UiFontController : public Behaviour {
public:
    void GatherFont();
    /// Does nothing, because labels need no other font when their size changes.
    void ResetFont() {}

private:
    std::vector<Ref<UILabel>> labels;
    DESCRIBE(UiFontController, (), labels, GatherFont, ResetFont)
};

/// Gives its sprite another image when it starts. Despite its name, it does so on every platform.
class ChangeSpriteOnPlatform : public Behaviour {
public:
    void OnStarted() override;

private:
    std::string spriteName = "button_gamecentre_play";
    DESCRIBE(ChangeSpriteOnPlatform, (), spriteName)
};

/// Disables sprites and a collider on Android.
class DisabledOnAndroid : public Behaviour {
public:
    void OnStarted() override;

private:
    std::vector<Ref<UISprite>> sprites;
    Ref<Collider> cachedCollider;
    DESCRIBE(DisabledOnAndroid, (), sprites, cachedCollider)
};

/// Keeps a panel closed until other code opens it: deactivates its object at the start.
class ZemPanel : public Behaviour {
public:
    void OnStarted() override { object->Active(false); }
    DESCRIBE(ZemPanel, ())
};
