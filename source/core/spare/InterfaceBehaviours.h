#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class Collider;
class Drawable;
class UILabel;
class UISprite;

// More small behaviours that layouts can put on single objects.

/// Keeps its object where it was on the screen when it was enabled, wherever its parents go.
class FixLocation : public Behaviour {
public:
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    Sequence Fix();
    Ref<Drawable> thisRenderer;  // hidden until the place is known
    vec3 initPos{0};
    DESCRIBE(FixLocation, (), thisRenderer)
};

/// Brings its object back to a place again and again, whoever moves it.
class LockLocalPosition : public CachedTransformObject {
public:
    void LockPos() { object->LocalPosition(lockPos); }
    void OnEnabled() override;
    void OnDisabled() override;

private:
    vec3 lockPos{0};
    DESCRIBE(LockLocalPosition, (CachedTransformObject), lockPos, LockPos)
};

/// Puts its object somewhere when it starts, so that it may lie elsewhere while the layout is drawn up.
class InitPosition : public Behaviour {
public:
    void OnStarted() override { object->LocalPosition(initPos); }

private:
    vec3 initPos{0};
    DESCRIBE(InitPosition, (), initPos)
};

/// Makes a picture as high as the design, whatever its own size.
class UIRescale : public CachedTransformObject {
public:
    void OnCreated() override;
    DESCRIBE(UIRescale, (CachedTransformObject))
};

/// Knows all labels below it.
class UiFontController : public Behaviour {
public:
    void GatherFont();
    /// Letters are drawn for every size anew, so there is no font to exchange.
    void ResetFont() {}

private:
    std::vector<Ref<UILabel>> labels;
    DESCRIBE(UiFontController, (), labels, GatherFont, ResetFont)
};

/// Shows another picture from the start on.
class ChangeSpriteOnPlatform : public Behaviour {
public:
    void OnStarted() override;

private:
    std::string spriteName = "button_gamecentre_play";
    DESCRIBE(ChangeSpriteOnPlatform, (), spriteName)
};

/// Takes away what Android has no use for.
class DisabledOnAndroid : public Behaviour {
public:
    void OnStarted() override;

private:
    std::vector<Ref<UISprite>> sprites;
    Ref<Collider> cachedCollider;
    DESCRIBE(DisabledOnAndroid, (), sprites, cachedCollider)
};

/// A panel that is closed when the game starts.
class ZemPanel : public Behaviour {
public:
    void OnStarted() override { object->Active(false); }
    DESCRIBE(ZemPanel, ())
};
