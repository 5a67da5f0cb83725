#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "battlefield/UnitInterfaces.h"
#include "core/CachedTransformObject.h"
#include "records/CharacterDetail.h"
#include "records/ProjectileInfo.h"

struct BattlePoint;
struct Clip;

/// A character in a battle, on either side: its figure, its health bar and the effects on both. The derived classes
/// decide what the character does.
class Character : public CachedTransformObject,
                  public IUnitWithHealth,
                  public IUnitWithStats,
                  public IUnitWithMainSprite,
                  public IUnitWithWeapon {
public:
    static constexpr std::string_view PLAYER_TAG = "Player", ENEMY_TAG = "Enemy";
    static constexpr const char* IN_GAME_UI = "InGameUI";  // the sorting layer above all characters
    static constexpr float waistHeight = 5;                // height at which hits are shown

    // ---- values from the template
    AttackType attackType = AttackType::Melee;
    CombatType combatType = CombatType::Physical;
    float attackRadius = 0, splashDamageRadius = 0;
    float meleeRadius = 0;   // distance at which a ranged character attacks in melee; 0: never
    float visionRadius = 0;  // distance at which it notices opponents
    float speed = 0;
    std::vector<std::string> hurtAnims;
    ProjectileInfo projectileInfo;
    Ref<Object> shootPos, castSpellPos;

    // ---- visible parts; null if the template does not have them
    AnimatedSprite* Sprite() const { return figure; }
    AnimatedSprite* GetMainSprite() override { return figure; }
    SliderController* HealthBarSlider() const { return healthBar; }
    SliderController* GetHpBar() override { return healthBar; }
    /// Returns where the health bar is drawn, or where the feet are drawn if there is no bar.
    vec3 HealthBarSliderPos() const;
    GroupSpriteController* CachedGroupSpriteController();
    void UpdateSortingOrder() override;
    /// Turns the figure to the right (1) or to the left (-1). The art of all figures faces left.
    void SetFacingScale(int direction);
    /// How easily a figure can be drawn beside its real position, to make room for another figure. Fixed: not now, for
    /// example during an attack. Idle: it stands. SteppingAside: it stands, and is already making room. Walking: it
    /// walks by itself. Free: nobody sees the change, because the figure is hidden or jumps out of something. Of two
    /// overlapping figures, the one whose value comes later in this list makes room. If both values are equal, both do.
    enum class Mobility { Fixed, Idle, SteppingAside, Walking, Free };
    Mobility CurrentMobility() const;
    /// Called when a standing figure begins to make room for another one (true) and when it has arrived (false). Plays
    /// the walk clip in between, and then the former clip again.
    void SetSteppingAside(bool isSteppingAside);

    // ---- battle points where opponents stand
    virtual const std::vector<Ref<BattlePoint>>& SurroundPoints() const = 0;
    bool HasSurroundPoint(const BattlePoint* point) const;

    /// Reports to abilities that this character has struck or healed another one.
    void OnAttackOpponent(Object* opponent) { AttackOpponentEventHandler(object, opponent); }

protected:
    /// Returns true with this probability, from 0 to 1.
    static bool RollChance(float probability);

    /// Finds the figure and its parts. The name of the hit effect differs between the two sides.
    void FindFigureParts(std::string_view hitEffectName);
    AnimatedSprite* FindAndGetSprite(std::string_view path) const;
    void CheckIsMoving();
    /// Called in every frame. Adapts the speed of the walk clip to the speed at which the figure moves.
    void MatchWalkClipToSpeed();
    /// Called before a clip is played. Returns true if the caller must not play it now: the figure is stepping aside,
    /// and will play this clip by itself when it has arrived. For any other clip, the figure stops stepping aside.
    bool DelayClipWhileSteppingAside(std::string_view clip);
    /// Places an effect over the body, or on the ground at the feet.
    static void PlaceEffect(AnimatedSprite* effect, vec3 bodyPosition, bool isOnGround);
    /// Resets the size, colour and height of the figure, which effects may have changed.
    void ResetFigure();
    /// Hides the figure and its effects, and resets them for the next life.
    void HideFigure();
    /// Turns the hit effect away from the attacker. `attackerSide` is 1 if the attacker is on the right, -1 if on the
    /// left; 0 changes nothing.
    void TurnHitEffectAwayFrom(int attackerSide);
    /// Plays a hit effect. Returns its length in seconds, or 0 if there is no such clip.
    float ShowHitEffect(std::string_view clip, bool isOnGround);
    void HideCompletedEffect(AnimatedSprite* effect, const Clip* clip);
    /// Reports to abilities that this character has taken damage.
    void ReportReceivedDamage(int amount, const Character* attacker, bool isRangeAttack);

    Ref<AnimatedSprite> figure, hitEffect, ailmentSprite;
    Ref<SliderController> healthBar;
    /// The positions of the parts while the figure faces left.
    struct PartPositions {
        vec3 figure{0}, hitEffect{0}, ailment{0}, shootPos{0}, castSpellPos{0};
    };
    PartPositions partsFacingLeft;

private:
    void OnSpriteChanged(::Sprite* sprite);
    void UpdateShootCastPos(float scaleX);

    Ref<GroupSpriteController> group;
    float lastMoveTime = 0;                 // infinity once the figure has been reported as standing still
    float walkClipSpeed = 0;                // the walking speed at which the steps of the walk clip look right
    std::optional<vec3> lastDrawnPosition;  // of the previous frame, while the figure walks
    std::string clipAfterStepAside;         // empty while the figure is not stepping aside
    DESCRIBE(Character, (CachedTransformObject), attackType, combatType, attackRadius, splashDamageRadius, meleeRadius,
             visionRadius, speed, hurtAnims, projectileInfo, shootPos, castSpellPos)
};
