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

/// A character of a battle, of either side: its figure, the bar above it, and what is seen on both. What it does is for
/// its side to say.
class Character : public CachedTransformObject,
                  public IUnitWithHealth,
                  public IUnitWithStats,
                  public IUnitWithMainSprite,
                  public IUnitWithWeapon {
public:
    static constexpr std::string_view PLAYER_TAG = "Player", ENEMY_TAG = "Enemy";
    static constexpr const char* IN_GAME_UI = "InGameUI";  // the sorting layer above all of them
    static constexpr float waistHeight = 5;                // what hits one of them is seen there

    // ---- what the template says
    AttackType attackType = AttackType::Melee;
    CombatType combatType = CombatType::Physical;
    float attackRadius = 0, splashDamageRadius = 0;
    float meleeRadius = 0;   // of one that shoots; 0: it never strikes
    float visionRadius = 0;  // how far it notices somebody
    float speed = 0;
    std::vector<std::string> hurtAnims;
    ProjectileInfo projectileInfo;
    Ref<Object> shootPos, castSpellPos;

    // ---- what can be seen of it; none if the template has no such thing
    AnimatedSprite* Sprite() const { return figure; }
    AnimatedSprite* GetMainSprite() override { return figure; }
    SliderController* HealthBarSlider() const { return healthBar; }
    SliderController* GetHpBar() override { return healthBar; }
    /// Where one sees it, or its feet if it has none.
    vec3 HealthBarSliderPos() const;
    GroupSpriteController* CachedGroupSpriteController();
    void UpdateSortingOrder() override;
    /// 1 to the right, -1 to the left; art looks to the left.
    void SetFacingScale(int direction);
    /// What one sees its feet do. The further behind in this list, the more readily it makes room for others.
    enum class Feet { Stay, Stand, StepAside, Walk, Unseen };
    Feet ItsFeet() const;
    /// Whoever stands takes steps while he is drawn elsewhere.
    void StepsAside(bool steps);

    // ---- where the other side stands to fight it
    virtual const std::vector<Ref<BattlePoint>>& SurroundPoints() const = 0;
    bool HasSurroundPoint(const BattlePoint* point) const;

    /// Tells abilities whom it has struck or healed.
    void OnAttackOpponent(Object* opponent) { AttackOpponentEventHandler(object, opponent); }

protected:
    /// Draws by lot, at a rate from 0 to 1.
    static bool Passes(float rate);

    /// Finds all this. What a hit shows has a name of its own on either side.
    void GatherFigure(std::string_view hitEffectName);
    AnimatedSprite* FindAndGetSprite(std::string_view path) const;
    void CheckIsMoving();
    /// In every frame: its feet go with the ground, however fast it is.
    void KeepStep();
    /// It steps aside, and will show this clip again. Any other ends that.
    bool StepsInsteadOf(std::string_view clip);
    /// Over its body, or on the ground at its feet.
    static void PutOnBody(AnimatedSprite* effect, vec3 place, bool isFloor);
    /// Undoes what tints and shows have made of its figure.
    void ResetFigure();
    /// Out of sight, with all that shows on it. The next life sees nothing of where this one's shows ended.
    void HideFigure();
    /// Claws tear away from whoever strikes, at this side of it; 0 leaves them as they are.
    void TurnHitEffect(int side);
    /// Answers how long it shows; 0 if there is no such clip.
    float ShowHitEffect(std::string_view clip, bool isFloor);
    /// What shows only one clip goes by itself, whatever becomes of whom it was seen on.
    void OnShowCompleted(AnimatedSprite* show, const Clip* clip);
    /// Tells abilities what it has borne.
    void OnReceivedDamage(int amount, const Character* attacker, bool isRangeAttack);

    Ref<AnimatedSprite> figure, hitEffect, ailmentSprite;
    Ref<SliderController> healthBar;
    /// Where everything lies while the figure looks to the left.
    struct Places {
        vec3 figure{0}, hitEffect{0}, ailment{0}, shootPos{0}, castSpellPos{0};
    };
    Places left;

private:
    void OnSpriteChanged(::Sprite* sprite);
    void UpdateShootCastPos(float scaleX);

    Ref<GroupSpriteController> group;
    float movedAt = 0;
    float walksAt = 0;           // the speed for which its walk is drawn
    std::optional<vec3> seenAt;  // in the frame before, while it walks
    std::string standsAs;        // what it shows again when it has stepped aside
    DESCRIBE(Character, (CachedTransformObject), attackType, combatType, attackRadius, splashDamageRadius, meleeRadius,
             visionRadius, speed, hurtAnims, projectileInfo, shootPos, castSpellPos)
};
