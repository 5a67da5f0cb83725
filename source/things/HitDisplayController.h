#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

class Character;

/// One step in the animation of a message such as "Miss". Steps with the same id start together. When all of them have
/// ended, the steps with the next id start.
struct TweenInfo {
    NESTED_ENUM(Type, Move, Rotate, Scale, FadeIn, FadeOut, Stay, Animate)

    std::string name;
    int id = 0;
    Type tweenType = Type::Move;
    /// The start and the end of a step that moves or rotates the message. If the type is Move, they are distances from
    /// the place where the message has appeared, in world units. If it is Rotate, they are angles in degrees.
    vec3 tweenVectorFrom{0}, tweenVectorTo{0};
    float tweenValueFrom = 0, tweenValueTo = 0;
    std::string animName;
    float duration = 0;
    DESCRIBE(TweenInfo, (), name, id, tweenType, tweenVectorFrom, tweenVectorTo, tweenValueFrom, tweenValueTo, animName,
             duration)
};

/// A word that pops up above a character, such as "Miss" or "Critical". A disabled word can be used again.
class HitDisplayController : public CachedTransformObject {
public:
    NESTED_ENUM(HitMessage, Miss, Critical, Detected, Dodge)

    /// Makes the stage load several copies of each message, so that a message can be shown several times at once.
    static void AddAssets();
    /// Shows a message near the character's health bar. `offset` is the distance from the bar, in world units.
    static void DisplayHitMessage(const Character* character, HitMessage message, vec3 offset = {0, 0, 2});
    /// Shows a message at this position. The message is drawn in front of sprites with this sorting order, and becomes
    /// a child of `parent`, if there is one. Does nothing if all copies of the message are in use.
    static void DisplayHitMessage(vec3 position, int sortingOrder, HitMessage message, Object* parent = nullptr);

    HitMessage messageType = HitMessage::Miss;
    std::vector<TweenInfo> tweenInfos;
    std::vector<const TweenInfo*> GetTweenInfosById(int id) const;

    inline static Registry<HitDisplayController> hitDisplays;

    void OnCreated() override;
    void OnDisabled() override;

private:
    Sequence PlaySteps(vec3 position);
    float LongestDuration(const std::vector<const TweenInfo*>& steps) const;
    void StartStep(const TweenInfo& step, vec3 position, float duration);

    Ref<AnimatedSprite> sprite;
    Ref<Object> oriParent;
    DESCRIBE(HitDisplayController, (CachedTransformObject), messageType, tweenInfos)
};
