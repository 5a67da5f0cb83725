#include "units/PlayerController.h"
#include "battlefield/GameController.h"
#include "battlefield/SliderController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "records/PlayerClassType.h"
#include "units/LevelUpStarController.h"
#include "units/SummonerController.h"

namespace {
constexpr float MIN_IDLE_AFTER_SUMMON_SECONDS = 1, EXTRA_IDLE_AFTER_SUMMON_SECONDS = 0.1f;  // during the summoning clip
constexpr float KEEP_STATE_AFTER_SUMMON_SECONDS = 0.5f;
constexpr float NO_AGGRO_AFTER_SUMMON_SECONDS = 2;
constexpr float FIGURE_FADE_SECONDS = 0.5f;
constexpr float DISMISSAL_REFUND_RATIO = 0.5f;
}  // namespace

// ---- summoning

/// Summons the first unused unit of this class that the summoner can pay for. The unit appears at `battlePoint`, or in
/// its slot beside her if `battlePoint` is null.
void PlayerController::SummonFollower(ClassType type, SummonSlot* slot, BattlePoint* battlePoint) {
    if (!slot) return;
    for (PlayerController* unit : GetDisabledFollowers(type)) {
        const int cost = unit->characterDetail.Mana();
        if (cost > SummonerController::Mana()) continue;

        unit->life.isSummonedUnit = true;
        unit->PrepareSummon(slot);
        if (battlePoint) {
            unit->CurBattlePoint(battlePoint);
            unit->life.summonPos = battlePoint->globalPos;
        }

        SummonerController::summoner->StopBattleSequence();
        MainController::PlayAudio_SoundEffect("SFX_Unit_Summoned");
        SummonerController::SummonUnit(unit);  // she casts, and then the unit appears
        SummonerController::DecrementMana(cost);
        return;
    }
}

/// Places a unit in a slot, a place beside the summoner, before the battle starts. This costs no mana.
void PlayerController::ManualSummonFollower(ClassType type, SummonSlot* slot) {
    const std::vector<PlayerController*> units = GetDisabledFollowers(type);
    if (type == ClassType::Summoner || !slot || units.empty()) return;

    PlayerController* unit = units.front();
    unit->life.isSummonedUnit = true;
    unit->PrepareSummon(slot);
    unit->EnableWithUpgrades();
    unit->CurrentState(State::WalkWithSummoner);
    enabledFollowers.Add(unit);
}

/// Gives the unit its slot, the place beside the summoner where it will walk, and sets the position where it appears.
void PlayerController::PrepareSummon(SummonSlot* slot) {
    unitType = UnitType::Follower;
    AssignedSummonSlot(slot);
    CurTarget(slot->transform);                             // where the unit walks after it has appeared
    life.summonPos = Helper::yZeroed(FormationPosition());  // in its slot, or in front of an obstacle that blocks it
    life.readyTimer = NO_AGGRO_AFTER_SUMMON_SECONDS;        // meanwhile enemies prefer other targets
    SetMoveToPoint(slot->transform->Position(), slot->transform);  // the destination moves with the slot
}

/// Enables the unit and applies the upgrades that the player has bought. Those that replace a value are applied again
/// at the end, so that the value does not contain other upgrades.
void PlayerController::EnableWithUpgrades() {
    Enabled(true);
    UpgradePlayer(/*replacementsOnly=*/false);
    UpgradePlayer(/*replacementsOnly=*/true);
}

/// Makes a summoned unit appear. After `joinDelay` seconds the unit joins the summoner's followers.
Sequence PlayerController::Summoned(float joinDelay) {
    if (life.summonSlot) Helper::SetActive(life.summonSlot->effectSprite, false);  // the mark on the slot
    SummonerController::AddSummonedCategory(unitCategory);                         // for achievements
    // Until this timer has run out, the unit can do nothing but walk to its place beside the summoner.
    life.idleTimer = std::max(MIN_IDLE_AFTER_SUMMON_SECONDS, joinDelay + EXTRA_IDLE_AFTER_SUMMON_SECONDS);
    EnableWithUpgrades();
    Helper::PlayOnce(figure, STR_SUMMON);
    co_await Seconds(joinDelay);

    enabledFollowers.Add(this);
    onFollowerJoined(this);
    // The unit now walks with the summoner, and does not change to another state until this timer has run out.
    life.justSummonedTimer = KEEP_STATE_AFTER_SUMMON_SECONDS;
    CurrentState(State::WalkWithSummoner);
}

/// Gives the unit this slot and frees its former one. Null only frees the former one.
void PlayerController::AssignedSummonSlot(SummonSlot* slot) {
    if (life.summonSlot == slot) return;
    if (life.summonSlot) life.summonSlot->isTaken = false;
    life.summonSlot = slot;
    if (slot) slot->isTaken = true;
}

/// Moves the invisible object that marks the unit's destination. If `parent` is null, the object keeps its parent.
void PlayerController::SetMoveToPoint(vec3 position, Object* parent) {
    if (!moveToPointGo) moveToPointGo = Object::Create("MoveToPoint", parent);
    if (parent) moveToPointGo->Parent(parent);
    moveToPointGo->Position(position);
}

// ---- dismissal

void PlayerController::DisableSelectedFollower() {
    if (ChosenUnit()) ChosenUnit()->DisableFollower();
}

void PlayerController::DisableFollower() {
    if (!IsSummoner() && !life.isDisablingUnit) RemoveFromBattle(/*refundMana=*/true);
}

/// Stops all that the unit is doing, and lets it leave the battle.
void PlayerController::RemoveFromBattle(bool refundMana) {
    StopAll();
    ResetHandlingEnemiesTarget();  // its attackers choose new targets
    Start(Disable_c(refundMana));
    if (ChosenUnit() == this) ChosenUnit(nullptr);
}

/// Returns half of the price of the unit and its levels. Counts the full price of the levels, even if a bought upgrade
/// has made them cheaper.
int PlayerController::DismissalRefund() {
    int spent = characterDetail.Mana();  // the cost of the summon
    for (int level = 2; level <= Level(); ++level)
        if (const LevelUp* levelUp = GetLevelUpSetting(level, /*ignoreStageLimit=*/true))
            spent += levelUp->manaRequired;
    return Helper::round(static_cast<float>(spent) * DISMISSAL_REFUND_RATIO);
}

/// Lets the unit leave the battle: plays its last clip, then returns the unit to the pool. With `refundMana`, the
/// summoner gets back half of the unit's price.
Sequence PlayerController::Disable_c(bool refundMana) {
    Hold disabling(this, life.isDisablingUnit);  // true until this sequence ends
    if (GameController::HitObj_Player() == this) GameController::NullifiedHitObj_Player();  // deselects the unit
    CurrentState(State::None);
    if (healthBar) healthBar->ResetForegroundLength();  // fills the bar and hides it
    if (parts.levelUpStars) parts.levelUpStars->Hide();

    // The unit leaves because it has just fallen, or because the player dismisses it. He can also dismiss a ghost,
    // which is a unit that fell earlier.
    const bool hasNoHealth = CurrentHealth() <= 0;
    const bool hasJustFallen = hasNoHealth && !IsDead();  // IsDead is already true for a ghost
    MainController::PlayAudio_SoundEffect(hasJustFallen ? "SFX_Unit_Death" : "SFX_Unit_Dismiss");

    const std::string clip = IsNPC() ? "Defeated" : "Dismiss";
    RemoveThisNPC();  // only removes an NPC from the lists of NPCs
    Helper::PlayOnce(figure, clip);
    AssignedSummonSlot(nullptr);  // frees its place beside the summoner
    if (refundMana) SummonerController::IncrementMana(DismissalRefund());
    co_await Seconds(Helper::ClipLength(figure, clip));

    // After its clip, an NPC fades out.
    if (IsNPC()) {
        Tween::Value(figure->object, 1, 0, FIGURE_FADE_SECONDS, [this](float alpha) { figure->Alpha(alpha); });
        co_await Seconds(FIGURE_FADE_SECONDS);
    }
    Enabled(false);
}
