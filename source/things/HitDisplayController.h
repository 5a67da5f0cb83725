#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

class Character;

/// One step of what a message does. Steps with the same id begin together; the next id waits for the longest of them.
struct TweenInfo {
    NESTED_ENUM(Type, Move, Rotate, Scale, FadeIn, FadeOut, Stay, Animate)

    std::string name;
    int id = 0;
    Type tweenType = Type::Move;
    vec3 tweenVectorFrom{0}, tweenVectorTo{0};  // places for Move, angles for Rotate
    float tweenValueFrom = 0, tweenValueTo = 0;
    std::string animName;
    float duration = 0;
    DESCRIBE(TweenInfo, (), name, id, tweenType, tweenVectorFrom, tweenVectorTo, tweenValueFrom, tweenValueTo, animName,
             duration)
};

/// A word that pops up over somebody: a hit was special, or none. It is free while it is disabled.
class HitDisplayController : public CachedTransformObject {
public:
    NESTED_ENUM(HitMessage, Miss, Critical, Detected, Dodge)

    /// Before the stage loads: has some of every word made ready.
    static void AddAssets();
    /// So far above somebody's health bar.
    static void DisplayHitMessage(const Character* over, HitMessage message, vec3 above = {0, 0, 2});
    /// In front of whoever has that sorting order. Nothing is shown when all words of a kind are out.
    static void DisplayHitMessage(vec3 place, int sortingOrder, HitMessage message, Object* parent = nullptr);

    HitMessage messageType = HitMessage::Miss;
    std::vector<TweenInfo> tweenInfos;
    /// In their order.
    std::vector<const TweenInfo*> GetTweenInfosById(int id) const;

    inline static Registry<HitDisplayController> hitDisplays;

    void OnCreated() override;
    void OnDisabled() override;

private:
    Sequence Display(vec3 place);
    float LengthOf(const std::vector<const TweenInfo*>& steps) const;
    void Begin(const TweenInfo& step, vec3 place, float seconds);

    Ref<AnimatedSprite> sprite;
    Ref<Object> oriParent;
    DESCRIBE(HitDisplayController, (CachedTransformObject), messageType, tweenInfos)
};
