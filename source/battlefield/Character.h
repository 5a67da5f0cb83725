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

/// The base class of all characters in a battle, on the player's side and on the enemies' side. Manages what is visible
/// of a character, such as the figure and the health bar. The derived classes decide what the character does.
class Character : public CachedTransformObject,
                  public IUnitWithHealth,
                  public IUnitWithStats,
                  public IUnitWithMainSprite,
                  public IUnitWithWeapon {
public:
    static constexpr std::string_view PLAYER_TAG = "Player", ENEMY_TAG = "Enemy";
    static constexpr const char* IN_GAME_UI = "InGameUI";  // the sorting layer that is drawn above all characters
    static constexpr float waistHeight = 5;                // height above the ground at which hits are shown, in units

    // ---- values from the template
    AttackType attackType = AttackType::Melee;
    CombatType combatType = CombatType::Physical;
    float attackRadius = 0, splashDamageRadius = 0;
    float meleeRadius = 0;   // in units; a ranged character strikes targets within this distance instead of shooting
    float visionRadius = 0;  // in units; the character notices opponents within this distance
    float speed = 0;
    std::vector<std::string> hurtAnims;
    ProjectileInfo projectileInfo;
    Ref<Object> shootPos, castSpellPos;

    // ---- visible parts; null if the template does not have them
    AnimatedSprite* Sprite() const { return figure; }
    AnimatedSprite* GetMainSprite() override { return figure; }
    SliderController* HealthBarSlider() const { return healthBar; }
    SliderController* GetHpBar() override { return healthBar; }
    /// Returns where the health bar is drawn. Without a health bar, returns where the feet are drawn.
    vec3 HealthBarSliderPos() const;
    GroupSpriteController* CachedGroupSpriteController();
    void UpdateSortingOrder() override;
    /// Turns the figure to the right (1) or to the left (-1). The art of all figures faces left.
    void SetFacingScale(int direction);
    /// How easily a figure makes room for another one. The values are listed from the least mobile to the most mobile.
    /// When two figures overlap, the more mobile one is drawn a little to the side.
    enum class Mobility {
        Fixed,          // cannot make room now, for example during an attack
        Idle,           // stands
        SteppingAside,  // stands, too, but is already making room
        Walking,        // walks by itself
        Free,           // nobody sees the change: the figure is hidden or jumps out of something
    };
    Mobility CurrentMobility() const;
    /// Called when a standing figure begins to step aside for another one (true), and when it has finished (false). The
    /// figure plays its walk clip while it steps aside. Afterwards it plays its earlier clip again.
    void SetSteppingAside(bool isSteppingAside);

    // ---- battle points where opponents stand
    virtual const std::vector<Ref<BattlePoint>>& SurroundPoints() const = 0;
    bool HasSurroundPoint(const BattlePoint* point) const;

    /// Called when the character has struck or healed `opponent`. Fires an event to which the character's abilities can
    /// react.
    void OnAttackOpponent(Object* opponent) { AttackOpponentEventHandler(object, opponent); }

protected:
    /// Returns true with this probability, from 0 to 1.
    static bool RollChance(float probability);

    /// Finds the sprites and the health bar among the character's children. `hitEffectName` is the name of the sprite
    /// that shows hits; units and enemies have different ones.
    void FindFigureParts(std::string_view hitEffectName);
    AnimatedSprite* FindAndGetSprite(std::string_view path) const;
    void CheckIsMoving();
    /// Called in every frame. Adapts the speed of the walk clip to the speed at which the figure moves.
    void MatchWalkClipToSpeed();
    /// Called before `clip` is played. Returns true if the caller must not play the clip now. This is so if the figure
    /// is making room for another one, and will play the same clip by itself afterwards.
    bool DelayClipWhileSteppingAside(std::string_view clip);
    /// Places an effect over the body, or on the ground at the feet.
    static void PlaceEffect(AnimatedSprite* effect, vec3 bodyPosition, bool isOnGround);
    /// Resets the size, colour and height of the figure, which effects may have changed.
    void ResetFigure();
    /// Hides the figure and its effects, and resets them for the next character that uses this object.
    void HideFigure();
    /// Turns the hit effect away from the attacker, who is on the right (1) or on the left (-1). 0 changes nothing.
    void TurnHitEffectAwayFrom(int attackerSide);
    /// Plays a hit effect. Returns its length in seconds, or 0 if there is no such clip.
    float ShowHitEffect(std::string_view clip, bool isOnGround);
    void HideCompletedEffect(AnimatedSprite* effect, const Clip* clip);
    /// Called when the character has taken damage. Fires an event to which the character's abilities can react.
    void ReportReceivedDamage(int amount, const Character* attacker, bool isRangeAttack);

    Ref<AnimatedSprite> figure, hitEffect, ailmentSprite;
    Ref<SliderController> healthBar;
    /// The local positions of the character's sprites, and of the points where its shots and spells begin, while the
    /// figure faces left.
    struct PartPositions {
        vec3 figure{0}, hitEffect{0}, ailment{0}, shootPos{0}, castSpellPos{0};
    };
    PartPositions partsFacingLeft;

private:
    void OnSpriteChanged(::Sprite* sprite);
    void UpdateShootCastPos(float scaleX);

    Ref<GroupSpriteController> group;
    /// The game time at which the figure last moved, in seconds. Infinity if the event OnSpriteStay has already
    /// reported that the figure stands still.
    float lastMoveTime = 0;
    float walkClipSpeed = 0;                // walking speed for which the walk clip is drawn, in units per second
    std::optional<vec3> lastDrawnPosition;  // where a walking figure was drawn in the previous frame
    std::string clipAfterStepAside;         // the clip to play after stepping aside; empty when not stepping aside
    DESCRIBE(Character, (CachedTransformObject), attackType, combatType, attackRadius, splashDamageRadius, meleeRadius,
             visionRadius, speed, hurtAnims, projectileInfo, shootPos, castSpellPos)
};
