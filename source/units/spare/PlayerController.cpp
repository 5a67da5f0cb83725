// Functions of PlayerController that no code uses yet.
#include "units/PlayerController.h"

#include <algorithm>

#include "core/Helper.Choice.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "records/CastSpellInfo.h"
#include "spells/BaseSpellBook.h"
#include "units/SummonerController.h"

namespace {
constexpr float NEAR_FOLLOWER_RADIUS = 15;
constexpr float MAX_VIEW_DIRECTION_UP = 0.5f;

/// Returns the followers that fulfil the condition, without `unit`.
template <class Condition>
std::vector<PlayerController*> OtherFollowersWhere(const PlayerController* unit, Condition matches) {
    // This is a copy, so the erasing below leaves the registry of enabled followers unchanged.
    std::vector<PlayerController*> otherFollowers = PlayerController::enabledFollowers.List();
    std::erase_if(otherFollowers, [&](const PlayerController* other) { return other == unit || !matches(other); });
    return otherFollowers;
}

// Either condition is enough. An Idle unit that is battling counts, and so does a unit that is not
// battling but is in a state other than Idle and walking with the summoner.
bool IsFightingOrOnItsWay(const PlayerController* unit) {
    const bool isResting = unit->IsWalkingWithSummoner() || unit->CurrentState() == PlayerController::State::Idle;
    return !isResting || unit->IsBattling();
}
// An enemy on the unit's list counts even while the unit's current target is a different one.
bool IsAttackingOrTakesOn(const PlayerController* unit, const EnemyController* enemy) {
    return unit->CurTarget() == enemy->object || unit->IsHandlingEnemy(enemy);
}
}  // namespace

// ---- lists of units

int PlayerController::ClassTypeCount() {
    // Counts the names in the enum's type description, so the result depends on what is described
    // there.
    return static_cast<int>(static_cast<const EnumType&>(TypeOf<ClassType>()).names.size());
}
int PlayerController::FollowerAmount(ClassType type) {
    return static_cast<int>(std::ranges::count(enabledFollowers.List(), type, &PlayerController::classType));
}
int PlayerController::FollowerAmount(AttackType type) {
    return static_cast<int>(std::ranges::count(enabledFollowers.List(), type, &PlayerController::attackType));
}

// Searches `followers`, whereas FollowerAmount counts `enabledFollowers`, so a unit found here
// need not be part of that count. If several units have the type, the first in the registry's
// order is returned.
PlayerController* PlayerController::GetFollower(ClassType type) {
    for (PlayerController* unit : followers.All())
        if (unit->classType == type) return unit;
    return nullptr;
}
std::vector<PlayerController*> PlayerController::GetFollowers(ClassType type) const {
    return OtherFollowersWhere(this, [type](const PlayerController* other) { return other->classType == type; });
}

// This unit is left out of the check. If it is the only one fighting, the result is false.
bool PlayerController::FollowersAreEngaged() const { return !OtherFollowersWhere(this, &IsFightingOrOnItsWay).empty(); }
bool PlayerController::FollowersAreEngaged(AttackType type) const {
    const auto isFightingWithType = [type](const PlayerController* other) {
        return other->attackType == type && IsFightingOrOnItsWay(other);
    };
    return !OtherFollowersWhere(this, isFightingWithType).empty();
}

bool PlayerController::IsNearFollower(const PlayerController* unit) const {
    // The limit is inclusive, so a distance of exactly 15 is still near. Height counts too, since
    // the distance is taken over all three axes.
    return glm::distance(object->Position(), unit->object->Position()) <= NEAR_FOLLOWER_RADIUS;
}

bool PlayerController::IsMoving() const {
    return IsMovingAway() || life.state == State::MoveToEnemy || life.state == State::MoveToBattlePoint;
}

bool PlayerController::ComradeIsAttacking(const EnemyController* enemy) const {
    const auto isAttackingEnemy = [enemy](const PlayerController* other) { return IsAttackingOrTakesOn(other, enemy); };
    return !OtherFollowersWhere(this, isAttackingEnemy).empty();
}
bool PlayerController::ComradeIsAttacking(const EnemyController* enemy, AttackType type) const {
    const auto isAttackingEnemyWithType = [&](const PlayerController* other) {
        return other->attackType == type && IsAttackingOrTakesOn(other, enemy);
    };
    return !OtherFollowersWhere(this, isAttackingEnemyWithType).empty();
}

// ---- targeting

PlayerController::Enemies PlayerController::AddEnemyInEnemies(Enemies list, EnemyController* enemy,
                                                              float radius) const {
    // `list` is the function's own copy, so the enemy is added only to the returned list. The
    // caller has to use the result.
    if (enemy->IsAttackable() && EnemyIsInRange(enemy, radius)) list.push_back(enemy);
    return list;
}

EnemyController* PlayerController::GetNearestEnemyBasedDist(const Enemies& list) const {
    // Applies no radius and no check for attackability. The caller must have filtered the list,
    // for example with AddEnemyInEnemies.
    return Helper::Nearest<EnemyController>(list, object->Position());
}

EnemyController* PlayerController::GetNearestEnemyTrap(Enemies list, float radius) const {
    std::erase_if(list, [](const EnemyController* enemy) { return enemy->combatType != CombatType::Trap; });
    return GetNearestEnemy(list, radius);
}

/// Returns an enemy in attack range that the unit has not taken on yet and that does not fight another unit, or null.
EnemyController* PlayerController::CheckForNearbyAvailableEnemy() const {
    // Compares only the counts, which saves the search. With 3 active enemies and 3 taken on, no
    // enemy is examined.
    const bool hasTakenOnAllEnemies = life.handlingEnemies.Count() >= EnemyController::activeEnemies.Count();
    if (hasTakenOnAllEnemies) return nullptr;
    const PlayerController* summoner = SummonerController::summoner;
    for (EnemyController* enemy : EnemyController::activeEnemies.All()) {
        const PlayerController* attackedUnit = enemy->Target();  // null if the enemy attacks an obstacle or nothing
        // The null check comes first because `summoner` could be null as well. Without it, an
        // enemy that attacks an obstacle would then seem to attack the summoner.
        const bool attacksThisUnitOrSummoner = attackedUnit && (attackedUnit == this || attackedUnit == summoner);
        // An enemy without a target is free. One that attacks an obstacle is not: CurTarget() is
        // set, but Target() is null, so both parts are false. One that attacks this unit or the
        // summoner may still be taken on.
        const bool isAvailable = !enemy->CurTarget() || attacksThisUnitOrSummoner;
        // The first match in the registry's order wins, which need not be the nearest enemy.
        if (isAvailable && !IsHandlingEnemy(enemy) && EnemyIsInRange(enemy, ActiveAttackRadius())) return enemy;
    }
    return nullptr;
}

// ---- move orders and fights

std::vector<PlayerController::ChosenToMoveQueue> PlayerController::chosenToMoveQueues() {
    std::vector<ChosenToMoveQueue> queues;
    // Units without a queue are left out, so each entry has a queue that is not null.
    for (PlayerController* unit : followers.All())
        if (unit->GetQueue()) queues.push_back({unit, unit->GetQueue()});
    return queues;
}

Sequence PlayerController::DoCastSpell(Ref<EnemyController> /*enemy*/, std::vector<Ref<BaseSpellBook>> books,
                                       CastSpellInfo castSpellInfo) {
    // Casts one spell at most, from the book that is first in the list at this point.
    if (hasReadiedSpells(books)) co_await DoCastSpellSimple(books.front(), castSpellInfo);
    // Runs after the cast has ended, and also if no spell was ready, so the unit does not stay
    // engaged when nothing is cast.
    life.engaging = false;
}

Sequence PlayerController::WaitForCoolDownSpeed(Ref<EnemyController> enemy) {
    // Asked once, before the wait. A change of the answer during the cooldown does not end it
    // early.
    if (!CheckCanCoolDown(enemy)) co_return;
    co_await NextFrame();
    // The duration is read after the extra frame, so the total wait is one frame longer than the
    // value from the unit's data.
    co_await Seconds(characterDetail.CoolDownSpeedRange());
}

// ---- figure and effects

vec3 PlayerController::CurrentShootPos() const { return GetShootPosDir(CurrentDirection()); }

/// Puts the figure, its effects and its marks on the ground (y is the height above it). Hides the arrow that offers the
/// next level.
void PlayerController::ResetSpritesPos() {
    // Any of these sprites can be null, and such entries are skipped.
    for (::Sprite* sprite : std::initializer_list<::Sprite*>{figure, ChosenUiSprite(), parts.healAffected,
                                                             ailmentSprite, parts.moveTargetArrow,
                                                             parts.moveTargetCircle, hitEffect, parts.upgradableSign})
        if (sprite) Helper::reposLocalY(sprite->object, 0);
    Helper::SetActive(parts.upgradableSign, false);
}

namespace {
// `channel` selects the member of Color to change. The whole colour is read and written back, so
// the other three channels keep their values: setting `a` to 0.5 leaves `r`, `g` and `b` as they
// were.
void ChangeChannel(::Sprite* sprite, float Color::*channel, float value) {
    if (!sprite) return;
    Color color = sprite->Color();
    color.*channel = value;
    sprite->Color(color);
}
}  // namespace
void PlayerController::ChangeSpriteColor_r(float value) { ChangeChannel(figure, &Color::r, value); }
void PlayerController::ChangeSpriteColor_g(float value) { ChangeChannel(figure, &Color::g, value); }
void PlayerController::ChangeSpriteColor_b(float value) { ChangeChannel(figure, &Color::b, value); }
void PlayerController::ChangeSpriteColor_a(float value) { ChangeChannel(figure, &Color::a, value); }

/// Returns the horizontal part of the direction to a point, from -1 (left) to 1 (right).
float PlayerController::ViewDirectionSoft(vec3 point) const { return Helper::DirectionXZ(object->Position(), point).x; }
/// Returns the vertical part of the direction to a point, from -1 (down) to 1 (up).
float PlayerController::ViewDirectionUpSoft(vec3 point) const {
    return Helper::DirectionXZ(object->Position(), point).z;
}
bool PlayerController::InViewDirection(const Object* target) const {
    // Left and right both pass, but a target with no horizontal offset does not. Only the upward
    // part is limited: a direction with x 0.8 and z 0.6 fails, because 0.6 is not below 0.5, while
    // x 0.8 and z -0.6 passes.
    return ViewDirectionSoft(target->Position()) != 0 &&
           ViewDirectionUpSoft(target->Position()) < MAX_VIEW_DIRECTION_UP;
}

bool PlayerController::MoveTargetSpriteIsActive() const {
    // Both marks have to be active. If just one of them is shown, the result is false.
    return Helper::IsActive(parts.moveTargetArrow) && Helper::IsActive(parts.moveTargetCircle);
}

void PlayerController::ResetMultipliers() {
    // A factor of 1 leaves a stat unchanged. A multiplier that is missing from this chain keeps
    // its old value through a reset, so a new one has to be added here.
    life.attackMultiplier = life.coolDownSpeedMultiplier = life.criticalAttackMultiplier = life.defenseMultiplier =
        life.levelUpCostMultiplier = life.moveSpeedMultiplier = life.splashDamageMultiplier = 1;
}
