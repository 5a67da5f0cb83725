#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"

class AnimatedSprite;
class Sprite;

/// A sprite over a character, such as a marker or an icon, that hides until it is wanted.
class ExtraSpriteController : public Behaviour {
public:
    NESTED_ENUM(Type, MoveTarget_Arrow, MoveTarget_Circle, Heal_Effect, Hit_Effect, Disguise, Ailment_Icon, Upgradable,
                Summon_Slots, Poison_Sting, ChosenUI)
    NESTED_ENUM(SpriteType, Static, Animated)

    /// On the floor it lies in its object's plane, otherwise where its author has put it.
    void Play(const std::string& animName, bool isFloor, bool disableOnAnimEnd);
    bool IsPlaying() const;
    void Stop();
    /// With all that belong to it.
    void EnableSprites(bool isEnable);
    void SetInheritSortingOrder(int order);
    void SetInitialSortingOrder(int order);

    Sprite* GetSprite() const { return sprite; }
    AnimatedSprite* GetAnimatedSprite() const { return animatedSprite; }
    const std::vector<Ref<AnimatedSprite>>& GetAnimatedSprites() const { return animatedSprites; }

    void OnCreated() override;

private:
    void Show(bool shows);
    Sequence PlayThrough(std::string animName, bool disableOnAnimEnd);

    Type type = Type::MoveTarget_Arrow;
    SpriteType spriteType = SpriteType::Static;
    std::vector<Ref<AnimatedSprite>> animatedSprites;
    vec3 placementPos{0};
    Ref<Sprite> sprite;
    Ref<AnimatedSprite> animatedSprite;
    vec3 oriSpritePos{0};
    DESCRIBE(ExtraSpriteController, (), type, spriteType, animatedSprites, placementPos, (void())Stop)
};

// Marks that a scene may leave on an object. They do nothing themselves.
class TemplateController : public Behaviour {
    DESCRIBE(TemplateController, ())
};
class MessageController : public Behaviour {
    DESCRIBE(MessageController, ())
};
class WaypointController : public Behaviour {
    DESCRIBE(WaypointController, ())
};

/// A place, and how long to stay there.
struct Waypoint {
    Ref<Object> transform;
    float waitTime = 0;
    DESCRIBE(Waypoint, (), transform, waitTime)
};

/// A board at the side of the way: what stands on it, and from how near it is read, and how large.
struct Signboard {
    float detectRadius = 0, enlargeRate = 0;
    std::string message;
    Ref<Object> placingPosition;
    float signDisplayHeight = 0;
    DESCRIBE(Signboard, (), detectRadius, enlargeRate, message, placingPosition, signDisplayHeight)
};

/// A place where a scene is played.
struct CutsceneTrigger {
    std::string cutsceneName;
    DESCRIBE(CutsceneTrigger, (), cutsceneName)
};
