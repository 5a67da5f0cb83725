#include <algorithm>

#include "battlefield/ElbowRoom.h"
#include "battlefield/GameController.h"
#include "battlefield/SwingTimes.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "records/CastSpellInfo.h"
#include "spells/BaseSpellBook.h"
#include "spells/BaseStaff.h"
#include "things/ObstacleController.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"

namespace {
constexpr float BEFORE_SWORD_PLAY = 0.2f;
constexpr float CHEERS_WITHIN = 0.6f;
/// Ranged units switch to melee attacks at this multiple of their melee radius.
constexpr float DRAWS_ITS_BLADE = 1.5f;

int Roll(ValueRange range) { return range.max > 0 ? Chance::IntBelow(range.min, range.max + 1) : 0; }
int RollBelow(ValueRange range) { return range.max > range.min ? Chance::IntBelow(range.min, range.max) : range.min; }

/// Returns a random clip, or the first one if `first` is set. Returns `otherwise` if there are no clips.
std::string Any(const std::vector<std::string>& clips, const std::string& otherwise, bool first = false) {
    if (clips.empty()) return otherwise;
    return first ? clips.front() : Chance::OneOf(clips);
}
}  // namespace

// ---- starting and stopping

void PlayerController::StartBattleSequence() {
    if (!CanBattle()) return;
    StopBattleSequence();
    life.battle = Start(Battle());
}

void PlayerController::StartBattleObstacleSequence() {
    if (!CanBattle()) return;
    StopBattleSequence();
    life.battle = Start(Battle_Obstacle());
}

void PlayerController::StopBattleSequence() {
    life.battle.Stop();
    life.isBattling = false;
}

void PlayerController::LeaveBattleState() {
    life.isBattling = false;
    if (life.state == State::None) CurrentState(State::Idle);
}

void PlayerController::AfterBattleAnim(bool isRanged) {
    for (const std::string& clip : {isRanged ? battleIdleAnimRanged : std::string(), battleIdleAnim})
        if (Helper::ContainsAnim(figure, clip)) return Helper::PlayOnce(figure, clip);
    Helper::PlayOnce(figure, STR_IDLE);
}

// ---- against an enemy

Sequence PlayerController::Battle() {
    Hold battling(this, life.isBattling);
    life.engaging = life.isRangeAttacking = false;
    if (!IsSummoner() && !IsNPC() && life.state == State::None && life.surroundPoints.empty()) ArrangeSurroundPoints();
    if (const EnemyController* enemy = CurEnemy(); enemy && !IsWorthFighting(enemy)) CurTarget(nullptr);

    while (const Ref<EnemyController> enemy = ChooseOpponent()) {
        CastSpellInfo info;
        if (const Ref<BaseSpellBook> book = ReadiedSpellBook(info)) {
            co_await DoCastSpellSimple(book, info);
            co_await NextFrame();
            if (CheckCanCoolDown(enemy)) co_await Seconds(characterDetail.CoolDownSpeedRange());
            continue;
        }

        const Blow blow = PrepareBlow(enemy.Get());
        const SwingTimes swing = BeginSwing(blow);
        for (const float wait : swing.secondsBeforeHits) {
            co_await Seconds(wait);
            Land(blow);
        }
        co_await Seconds(swing.secondsAfterLastHit);

        life.engaging = false;
        if (blow.isRanged || life.state == State::None) AfterBattleAnim(blow.isRanged);
        if (!blow.strikesTwice && CheckCanCoolDown(enemy)) {
            co_await NextFrame();
            co_await Seconds(blow.coolDown);
        }
        if (blow.isRanged && DrawsItsBlade(enemy)) break;
    }

    if (const EnemyController* next = GetNearestEnemy(HandledEnemies(), ActiveAttackRadius())) CurTarget(next->object);
    LeaveBattleState();
}

bool PlayerController::IsWorthFighting(const EnemyController* enemy) {
    return !enemy->IsDead() && !enemy->IsInvisible() && enemy->IsAttackable();
}

/// Returns the enemy to fight now, or null if the fight is over.
EnemyController* PlayerController::ChooseOpponent() {
    EnemyController* enemy = CurEnemy();
    if (!enemy || !enemy->Enabled() || enemy->enemyDetail.health <= 0 || !IsHandlingEnemy(enemy) || IsDead() ||
        HasChosenToMoveQueue())
        return nullptr;

    enemy = ThisOrBetter(enemy);
    CurTarget(enemy->object);

    const bool belongsHere =
        SummonerController::IsEngaged() || SummonerController::IsSummoning() || IsWalkingWithSummoner() || IsTowerNPC();
    if (!belongsHere || SkipEnabled() || BreakOutOfBattle(enemy->object, enemy)) return nullptr;

    if (!IsSummoner() && !IsTowerNPC()) {
        if (!enemy->CurTarget() || enemy->CurTarget() == SummonerController::summoner->object)
            enemy->ChangeTarget(this);
        if (CannotStrikeBack(enemy)) return nullptr;
    }
    if (!IsWalkingWithSummoner()) Face(FigureSpacing::PointToFace(object, enemy->object));
    return enemy;
}

/// Returns the enemy to fight next. Warriors keep the present one. Other units change to a better one if they can take
/// it on.
EnemyController* PlayerController::ThisOrBetter(EnemyController* enemy) {
    if (unitCategory == UnitCategory::Warrior) return enemy;
    EnemyController* better =
        unitCategory == UnitCategory::Stealth ? FindEnemyAlgorithm_Stealth() : FindEnemyAlgorithm_Ranged();
    if (!better || better == enemy) return enemy;
    if (!EnemyIsInRange(better, ActiveAttackRadius()) && enemy->combatType != CombatType::Trap) return enemy;
    AddToHandlingEnemiesForce(better);
    return IsHandlingEnemy(better) ? better : enemy;
}

/// Whether the enemy attacks this unit from a place that the unit cannot reach.
bool PlayerController::CannotStrikeBack(const EnemyController* enemy) const {
    const bool isAtHand = attackType == AttackType::Melee || IsInMeleeRange(enemy);
    return isAtHand && enemy->IsBattling() && enemy->CurTarget() == object && !life.surroundPoints.empty() &&
           enemy->TargetSurroundPos() && !HasSurroundPoint(enemy->TargetSurroundPos());
}

/// Whether a ranged unit is near enough to attack the enemy in melee.
bool PlayerController::IsInMeleeRange(const EnemyController* enemy) const {
    const float reach = IsSummoner() || IsTowerNPC() ? meleeRadius : meleeRadius * DRAWS_ITS_BLADE;
    return attackType == AttackType::Range && EnemyIsInRange(enemy, reach);
}

bool PlayerController::BreakOutOfBattle(const Object* target, const EnemyController* enemy) {
    if (!IsBattling() || !CanAttackWithAilment()) return true;
    const ObstacleController* obstacle = SummonerController::ActiveObstacle();
    const bool isObstacle = obstacle && target && obstacle->IsObstacle(target);
    if (IsNPC() && CheckCurBattlePoint()) return true;
    if (!IsSummoner() && !IsNPC() && life.state == State::None && HasLostItsPlace(isObstacle)) return true;
    return target && enemy && !isObstacle && !CurBattlePointInRangeWithTarget(enemy);
}

/// Whether another character has taken the unit's place, or the unit no longer stands there.
bool PlayerController::HasLostItsPlace(bool fightsObstacle) const {
    if (!life.battlePoint || (life.battlePoint->occupier && life.battlePoint->occupier != object)) return true;
    const vec3 place = life.battlePoint->globalPos, here = object->Position();
    if (CanMoveWithAilment() && !TargetIsInRange(place, here, 2 * Const::ColRadius)) return true;
    return fightsObstacle && attackType == AttackType::Range && !TargetIsInRange(place, here, ActiveAttackRadius());
}

/// Whether the unit can hit the enemy from its place.
bool PlayerController::CurBattlePointInRangeWithTarget(const EnemyController* enemy) const {
    const vec3 there = life.curTarget ? life.curTarget->Position() : enemy->object->Position();
    if (!life.battlePoint) return TargetIsInRange(there, object->Position(), ActiveAttackRadius());

    const vec3 here = life.battlePoint->globalPos;
    const bool isAtHand = attackType == AttackType::Melee || TargetIsInRange(there, here, meleeRadius);
    if (enemy->HasSurroundPoint(life.battlePoint)) return true;
    if (enemy->InRangeWithCurBattlePoint() && HasSurroundPoint(enemy->CurBattlePoint())) return true;
    const bool hasPlaceElsewhere = enemy->IsBattling() || enemy->TargetSurroundPos();
    if (isAtHand && !IsSummoner() && hasPlaceElsewhere) return false;
    return TargetIsInRange(there, here, ActiveAttackRadius());
}

/// Whether the unit waits for its cooldown. It does not if no enemy is left.
bool PlayerController::CheckCanCoolDown(const EnemyController* enemy) const {
    if (enemy && enemy->enemyDetail.health > 0 && !enemy->IsDead()) return true;
    return CanCoolDownAfterBattle(ActiveAttackRadius());
}

bool PlayerController::CanCoolDownAfterBattle(float radius) const {
    Enemies enemies = HandledEnemies();
    if (enemies.empty()) enemies = EnemyController::GetActiveEnemies(object->Position(), radius);
    return GetNearestEnemy(enemies, radius);
}

/// Switches a stealth unit to melee if it fights a ranged enemy. Returns whether it has switched.
bool PlayerController::DrawsItsBlade(const EnemyController* enemy) {
    if (!enemy || unitCategory != UnitCategory::Stealth || attackType != AttackType::Range ||
        enemy->attackType != AttackType::Range || enemy->GetIsBoss() ||
        !SummonerController::InMoveRange(enemy->object->Position()))
        return false;
    attackType = AttackType::Melee;
    return true;
}

// ---- attacks, from the calculation to the hit

PlayerController::Blow PlayerController::PrepareBlow(EnemyController* enemy) {
    const bool isNear = IsInMeleeRange(enemy);
    Blow blow;
    blow.enemy = enemy;
    blow.aim = enemy->object->Position();
    blow.isRanged = attackType == AttackType::Range && !isNear;
    blow.coolDown = blow.isRanged ? characterDetail.CoolDownSpeedRange() : characterDetail.CoolDownSpeed();
    blow.amount = Roll(isNear ? characterDetail.MeleeValueRange() : characterDetail.AttackValueRange());
    blow.isAccurate = RollChance(GameController::AccuracyFilter(attackType, characterDetail, enemy->enemyDetail));
    blow.isCritical = RollChance(characterDetail.CriticalRate());
    blow.strikesTwice = RollChance(characterDetail.DoubleAccuracy());
    const bool isTrueDamage = blow.isCritical && RollChance(characterDetail.CriticalTrueDamageRate());
    const float evadeValue = Chance::Between(0, 1);

    blow.clip = AttackClip(enemy, blow.isRanged);
    const bool isWorthAShow = blow.isCritical && life.state == State::None && CanMoveWithAilment();
    // Melee units use these sounds, too: the sounds of their leaps are named like those of ranged attacks.
    const bool soundsRanged = blow.isRanged || life.initAttackType == AttackType::Melee;
    blow.sound = GameController::AudioMaker_Battle(ClassName(), soundsRanged, isWorthAShow);
    if (isWorthAShow) {
        if (const std::string show = Battle_SelectCriticalAttackAnim(isNear); !show.empty()) blow.clip = show;
        // Critical damage is only used for ranged attacks, and not if it would defeat an enemy that attacks this unit.
        const int amount =
            Helper::round(std::max(characterDetail.CriticalDamageRate(), 1.0f) * static_cast<float>(blow.amount));
        const bool wouldFall = Battle_CanCriticalAttack(enemy, amount, evadeValue, blow.isRanged);
        if (!isNear && !wouldFall) blow.amount = amount;
    }
    if (!blow.isAccurate)
        blow.amount = 0;
    else if (!isTrueDamage)
        blow.amount = enemy->AttackModifier(blow.amount, combatType, evadeValue, blow.isRanged, true);
    if (blow.isCritical) blow.amount = Helper::round(static_cast<float>(blow.amount) * life.criticalAttackMultiplier);
    return blow;
}

/// Whether this damage would defeat an enemy that attacks this unit.
bool PlayerController::Battle_CanCriticalAttack(EnemyController* enemy, int amount, float randEvadeValue,
                                                bool isRangeAttack) const {
    return enemy->CurTarget() == object &&
           enemy->AttackModifier(amount, combatType, randEvadeValue, isRangeAttack, true) >= enemy->enemyDetail.health;
}

std::string PlayerController::Battle_SelectAttackAnim() const {
    return Any(attackAnims, "Attack", !CanMoveWithAilment());
}
std::string PlayerController::Battle_SelectAttackAnim_Ranged() const {
    return Any(rangeAttackAnims, "Attack", !CanMoveWithAilment());
}
std::string PlayerController::Battle_SelectCriticalAttackAnim(bool inMeleeRange) const {
    const bool shoots = attackType == AttackType::Range && !inMeleeRange && !rangeCriticalAnims.empty();
    return Any(shoots ? rangeCriticalAnims : criticalAnims, "");
}

std::string PlayerController::AttackClip(const EnemyController* enemy, bool isRanged) {
    const bool isOnTheWay = IsWalkingWithSummoner() && MobileAttack();
    if (isRanged && isOnTheWay && SummonerController::summoner->CanMove()) {
        if (CanMoveWithAilment())
            return ViewDirection(enemy->object) == CurrentDirection() ? "Travel Attack Front" : "Travel Attack Back";
    } else if (isRanged && (isOnTheWay || life.state == State::None)) {
        Face(FigureSpacing::PointToFace(object, enemy->object));
        return Battle_SelectAttackAnim_Ranged();
    }
    return Battle_SelectAttackAnim();
}

/// Starts the clip of an attack. If the cooldown is shorter than the clip, the clip is played faster.
SwingTimes PlayerController::BeginSwing(const Blow& blow) {
    life.engaging = true;
    life.isRangeAttacking = blow.isRanged;
    const float length = Helper::ClipLength(figure, blow.clip);
    const float factor = blow.coolDown < length ? blow.coolDown / length : 1;
    Helper::PlayOnce(figure, blow.clip, factor);

    const std::vector<float> hits = CalculateDamageTimes(blow.clip, factor);
    // The sound matches the clip at normal speed. For a faster clip the beginning of the sound is skipped.
    const float sooner = hits.empty() ? 0 : CalculateDamageTimes(blow.clip, 1 - factor).front();
    if (!HealSkill()) MainController::PlayAudio_SoundEffect(blow.sound, -sooner);
    if (hits.empty()) Log::Warning("{} has no damageTime in its attack animation", object->name);
    return {hits, length * factor};
}

std::vector<float> PlayerController::CalculateDamageTimes(const std::string& clip, float factor) const {
    return SwingTimes::SecondsBeforeHits(figure, GetAttackAnimFramePreset(clip), factor);
}

const AnimFramePreset* PlayerController::GetAttackAnimFramePreset(const std::string& clip) const {
    return Helper::FindByMember(attackAnimFramePresets, &AnimFramePreset::animName, clip);
}

// ---- against the obstacle in the way

Sequence PlayerController::Battle_Obstacle() {
    Hold battling(this, life.isBattling);
    CurrentState(State::None);
    const Ref<ObstacleController> obstacle = SummonerController::ActiveObstacle();
    CurTarget(obstacle ? obstacle->object : nullptr);

    while (KeepsAtObstacle(obstacle)) {
        Face(obstacle->object->Position());
        const Blow blow = PrepareBlow(obstacle.Get());
        const SwingTimes swing = BeginSwing(blow);
        for (const float wait : swing.secondsBeforeHits) {
            co_await Seconds(wait);
            Land(blow);
        }
        co_await Seconds(swing.secondsAfterLastHit);
        life.engaging = false;
        AfterBattleAnim(attackType == AttackType::Range);
        co_await Seconds(blow.coolDown);
    }
    if (!CurEnemy()) CurTarget(nullptr);
    LeaveBattleState();
}

bool PlayerController::KeepsAtObstacle(const ObstacleController* obstacle) {
    if (!obstacle || !obstacle->HasToBeBroken() || !IsBattling()) return false;
    if (!IsSummoner() && BreakOutOfBattle(obstacle->object, nullptr)) return false;

    // Enemies have priority over the obstacle.
    if (unitCategory == UnitCategory::Ranged || unitCategory == UnitCategory::Magic)
        if (EnemyController* enemy = FindEnemyAlgorithm_Ranged()) AddToHandlingEnemies(enemy);
    const EnemyController* enemy = GetNearestEnemy(HandledEnemies());
    if (!enemy || EnemyIsUnreachable(enemy)) return true;
    const vec3 there = enemy->object->Position();
    if (!IsSummoner() && attackType == AttackType::Melee && AtObstacleDirection(there)) return true;
    const PlayerController* summoner = SummonerController::summoner;
    return !TargetIsInRange(there, summoner->object->Position(),
                            IsSummoner() ? ActiveAttackRadius() : summoner->visionRadius);
}

PlayerController::Blow PlayerController::PrepareBlow(ObstacleController* obstacle) {
    const bool shoots = attackType == AttackType::Range;
    Blow blow;
    blow.obstacle = obstacle;
    blow.aim =
        IsSummoner() ? obstacle->object->Position() : obstacle->NearestSurroundMark(object->Position())->Position();
    blow.isRanged = shoots && !TargetIsInRange(obstacle->object->Position(), object->Position(), meleeRadius);
    blow.coolDown = shoots ? characterDetail.CoolDownSpeedRange() : characterDetail.CoolDownSpeed();
    blow.clip = shoots ? Battle_SelectAttackAnim_Ranged() : Battle_SelectAttackAnim();
    blow.amount = RollChance(characterDetail.Accuracy()) ? RollBelow(characterDetail.AttackValueRange()) : 0;
    // The critical clip is only played for the attack that destroys the obstacle.
    const std::string finish = Battle_SelectCriticalAttackAnim(!blow.isRanged);
    blow.isCritical = RollChance(characterDetail.CriticalRate()) && blow.amount >= obstacle->Health() &&
                      Helper::ContainsAnim(figure, finish);
    if (blow.isCritical) blow.clip = finish;
    const bool soundsRanged = blow.isRanged || life.initAttackType == AttackType::Melee;
    blow.sound = GameController::AudioMaker_Battle(ClassName(), soundsRanged, blow.isCritical);
    return blow;
}

// ---- casting

/// Returns a spell book that can be cast at the present target, or null.
Ref<BaseSpellBook> PlayerController::ReadiedSpellBook(CastSpellInfo& info) {
    if (!parts.staff || life.state != State::None) return nullptr;
    info.caster = object;
    info.target = life.curTarget;
    info.animator = figure;
    const auto books = parts.staff->GetReadiedSpellBooks(info, false);
    return books.empty() ? nullptr : books.front();
}

Sequence PlayerController::DoCastSpellSimple(Ref<BaseSpellBook> book, CastSpellInfo castSpellInfo) {
    if (book->spellRespondLayer == Layer("Enemy") && !castSpellInfo.target) {
        HasChosenToMoveQueue();
        co_return;
    }
    {
        Hold casting(this, life.isCastingSpell);
        AfterBattleAnim(attackType == AttackType::Range);  // the staff may delay the cast
        Helper::AddOnce(parts.staff->OnStopAllSequencesEventHandler, this, &PlayerController::OnStaffStopAllSequences);
        if (castSpellInfo.target) Face(FigureSpacing::PointToFace(object, castSpellInfo.target));
        co_await parts.staff->CastSpell(book, castSpellInfo);
        parts.staff->OnStopAllSequencesEventHandler.Remove(this, &PlayerController::OnStaffStopAllSequences);
    }
    HasChosenToMoveQueue();
}

void PlayerController::OnStaffStopAllSequences(BaseStaff* staff) {
    staff->OnStopAllSequencesEventHandler.Remove(this, &PlayerController::OnStaffStopAllSequences);
    if (!Enabled() || IsDead() || life.isDisablingUnit || life.isReviving || life.isLevelUp) return;
    StopAll();
    if (life.state == State::None) CurrentState(State::Idle);
    HasChosenToMoveQueue();
}

// ---- clips before and after a fight

Sequence PlayerController::SwordPlay(std::string clip, State next) {
    Hold playing(this, life.isSwordPlaying);
    CurrentState(State::None);
    co_await Seconds(BEFORE_SWORD_PLAY);
    std::string cue = clip;
    std::erase(cue, ' ');
    MainController::PlayAudio_SoundEffect("SFX_" + ClassName() + "_" + cue);
    Helper::PlayOnce(figure, clip);
    co_await Seconds(Helper::ClipLength(figure, clip));
    CurrentState(next);
}

void PlayerController::Win() { Start(Win_c()); }

Sequence PlayerController::Win_c() {
    Helper::PlayOnce(figure, STR_IDLE);
    co_await Seconds(Chance::Between(0, CHEERS_WITHIN));
    Helper::PlayOnce(figure, STR_WIN);
}

float PlayerController::GetMeleeWeaponDamage() {
    return static_cast<float>(RollBelow(characterDetail.MeleeValueRange()));
}
float PlayerController::GetRangeWeaponDamage() {
    return static_cast<float>(RollBelow(characterDetail.AttackValueRange()));
}
