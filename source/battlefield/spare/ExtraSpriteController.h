#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"

class AnimatedSprite;
class Sprite;

/// A sprite above a character, such as a marker or an icon. It is hidden until it is needed.
class ExtraSpriteController : public Behaviour {
public:
    NESTED_ENUM(Type, MoveTarget_Arrow, MoveTarget_Circle, Heal_Effect, Hit_Effect, Disguise, Ailment_Icon, Upgradable,
                Summon_Slots, Poison_Sting, ChosenUI)
    NESTED_ENUM(SpriteType, Static, Animated)

    /// Plays a clip on the ground below the character, or at the sprite's usual position if `isOnGround` is false.
    void Play(const std::string& animName, bool isOnGround, bool hideAtEnd);
    bool IsPlaying() const;
    void Stop();
    /// Shows or hides the sprite of this object and all sprites in `animatedSprites`.
    void EnableSprites(bool isVisible);
    void SetInheritSortingOrder(int order);
    void SetInitialSortingOrder(int order);

    Sprite* GetSprite() const { return sprite; }
    AnimatedSprite* GetAnimatedSprite() const { return animatedSprite; }
    const std::vector<Ref<AnimatedSprite>>& GetAnimatedSprites() const { return animatedSprites; }

    void OnCreated() override;

private:
    void Show(bool isVisible);
    Sequence PlayThrough(std::string animName, bool hideAtEnd);

    Type type = Type::MoveTarget_Arrow;
    SpriteType spriteType = SpriteType::Static;
    std::vector<Ref<AnimatedSprite>> animatedSprites;
    vec3 placementPos{0};
    Ref<Sprite> sprite;
    Ref<AnimatedSprite> animatedSprite;
    vec3 oriSpritePos{0};
    DESCRIBE(ExtraSpriteController, (), type, spriteType, animatedSprites, placementPos, (void())Stop)
};

// Markers for objects in a scene. They do nothing themselves.
class TemplateController : public Behaviour {
    DESCRIBE(TemplateController, ())
};
class MessageController : public Behaviour {
    DESCRIBE(MessageController, ())
};
class WaypointController : public Behaviour {
    DESCRIBE(WaypointController, ())
};

/// A point of a route, and the seconds to wait there.
struct Waypoint {
    Ref<Object> transform;
    float waitTime = 0;
    DESCRIBE(Waypoint, (), transform, waitTime)
};

/// The data of a signboard with a text beside the path. `detectRadius` is the distance at which the signboard grows and
/// its text can be read.
struct Signboard {
    float detectRadius = 0, enlargeRate = 0;
    std::string message;
    Ref<Object> placingPosition;
    float signDisplayHeight = 0;
    DESCRIBE(Signboard, (), detectRadius, enlargeRate, message, placingPosition, signDisplayHeight)
};

/// The name of the cutscene that starts at a certain place.
struct CutsceneTrigger {
    std::string cutsceneName;
    DESCRIBE(CutsceneTrigger, (), cutsceneName)
};
