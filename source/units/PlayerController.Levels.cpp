#include <variant>

#include "battlefield/CategoryUpgrades.h"
#include "battlefield/GameController.h"
#include "battlefield/RangeLineController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "engine/draw/Animator.h"
#include "units/LevelUpStarController.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"
#include "units/UpgradeController.h"

namespace {
using Life = PlayerController::Life;
using Detail = CharacterDetail;

/// What an upgrade changes: the base value of a stat. On a level-up, the result is multiplied by the factor in the
/// unit's `life` to which `unitMultiplier` points. At present, all these factors are 1. The info bar marks a stat as
/// raised if its `raisedFlag` is set.
struct StatUpgrade {
    UpgradeType type;
    std::variant<int Detail::*, float Detail::*, ValueRange Detail::*> baseStat;
    float Life::*unitMultiplier = nullptr;
    bool Life::*raisedFlag = nullptr;
};
const std::vector<StatUpgrade> STAT_UPGRADES = {
    {UpgradeType::Health, &Detail::baseHealth, nullptr, &Life::healthIsUpgraded},
    {UpgradeType::Mana, &Detail::baseMana},
    {UpgradeType::Attack, &Detail::baseAttack, &Life::attackMultiplier, &Life::attackIsUpgraded},
    {UpgradeType::AttackValueRange, &Detail::baseAttackValueRange, &Life::attackMultiplier, &Life::attackIsUpgraded},
    {UpgradeType::Melee, &Detail::baseMelee, &Life::attackMultiplier},
    {UpgradeType::MeleeValueRange, &Detail::baseMeleeValueRange, &Life::attackMultiplier},
    {UpgradeType::Exp, &Detail::baseExp},
    {UpgradeType::Accuracy, &Detail::baseAccuracy},
    {UpgradeType::DoubleAccuracy, &Detail::baseDoubleAccuracy},
    {UpgradeType::Luck, &Detail::baseLuck},
    {UpgradeType::EvadeRate, &Detail::baseEvadeRate},
    {UpgradeType::EvadeRateRanged, &Detail::baseEvadeRate_range},
    {UpgradeType::Defense, &Detail::baseDefense, &Life::defenseMultiplier, &Life::defenseIsUpgraded},
    {UpgradeType::RangedDefense, &Detail::baseRangeDefense, &Life::defenseMultiplier, &Life::defenseIsUpgraded},
    {UpgradeType::MagicDefense, &Detail::baseMagDefense, &Life::defenseMultiplier, &Life::defenseIsUpgraded},
    {UpgradeType::AttackSpeed, &Detail::baseAttackSpeed, nullptr, &Life::attackSpeedIsUpgraded},
    {UpgradeType::CoolDownSpeed, &Detail::baseCoolDownSpeed, &Life::coolDownSpeedMultiplier},
    {UpgradeType::CoolDownSpeedRanged, &Detail::baseCoolDownSpeed_range, &Life::coolDownSpeedMultiplier},
    {UpgradeType::SplashDamage, &Detail::baseSplashDamagePercentage, &Life::splashDamageMultiplier},
    {UpgradeType::HealthRegen, &Detail::baseHealthRegenPercentage},
    {UpgradeType::CriticalRate, &Detail::baseCriticalRate},
    {UpgradeType::CriticalTrueDamageRate, &Detail::baseCriticalTrueDamageRate},
    {UpgradeType::CriticalDamageRate, &Detail::baseCriticalDamageRate},
    {UpgradeType::ReviveRequirement, &Detail::baseReviveRequirement},
    {UpgradeType::AilmentResistance, &Detail::baseAilmentResistance},
};

/// Applies an upgrade to the stat that it changes, such as the attack. Returns the entry of this stat in STAT_UPGRADES.
/// If there is no such entry, changes nothing and returns null.
///
/// For some stats, a unit's `life` contains a factor, such as `attackMultiplier`. The new value of the stat is
/// multiplied by this factor. If `life` is null, there are no factors.
const StatUpgrade* UpgradeBaseStat(Detail& detail, const LevelUp::UpgradeSetting& setting, const Life* life) {
    const StatUpgrade* entry = Helper::FindByMember(STAT_UPGRADES, &StatUpgrade::type, setting.type);
    if (!entry) return nullptr;

    float factor = 1;
    if (life && entry->unitMultiplier) factor = life->*entry->unitMultiplier;  // for example life->attackMultiplier

    const auto upgradeStat = [&](auto stat) {  // for example, detail.*stat is detail.baseAttack
        detail.*stat = UpgradeController::UpgradeChangeValue(detail.*stat, setting, factor);
    };
    std::visit(upgradeStat, entry->baseStat);
    return entry;
}

constexpr int FRAMES_BETWEEN_UPGRADE_CHECKS = 5;
constexpr float PAUSE_BEFORE_LEVEL_UP_SECONDS = 0.2f;
constexpr float RANGE_GROWTH_SECONDS = 0.2f, PAUSE_AFTER_RANGE_GROWTH_SECONDS = 0.05f;
}  // namespace

// ---- upgrades by levels and purchases

/// Applies one upgrade of a level, or one that the player has bought, to the unit's stats. With `replacementsOnly`,
/// ignores upgrades that multiply a value or add to it.
void PlayerController::UpgradePlayerStats(const LevelUp::UpgradeSetting& setting, bool useUnitMultiplier,
                                          bool replacementsOnly) {
    using ValueType = LevelUp::UpgradeSetting::ValueType;
    // Bought upgrades are applied again only to the stats that the last level-up has changed.
    if (Level() >= 2 && !Helper::Contains(life.upgradedTypes, setting.type)) return;
    const bool isReplacement = setting.valueType != ValueType::Multi && setting.valueType != ValueType::Add;
    if (replacementsOnly && !isReplacement) return;

    if (const StatUpgrade* upgrade = UpgradeBaseStat(characterDetail, setting, useUnitMultiplier ? &life : nullptr)) {
        if (upgrade->raisedFlag) life.*upgrade->raisedFlag = true;
        return;
    }
    switch (setting.type) {
        case UpgradeType::AttackRadius:
            attackRadius = UpgradeController::UpgradeChangeValue(attackRadius, setting);
            break;
        case UpgradeType::Tankability:
            tankability = UpgradeController::UpgradeChangeValue(tankability, setting);
            break;
        case UpgradeType::MoveSpeed:
            life.moveSpeedMultiplier = setting.value;
            RecalculateSpeed();
            break;
        case UpgradeType::LevelUpCostMultiplier:
            life.levelUpCostMultiplier = setting.value;
            break;
        case UpgradeType::CriticalAttackMultiplier:
            life.criticalAttackMultiplier = setting.value;
            break;
        case UpgradeType::AttackType:  // a melee unit becomes a ranged one, or the other way round
            attackType = attackType == AttackType::Melee ? AttackType::Range : AttackType::Melee;
            life.initAttackType = attackType;
            break;
        default:
            break;
    }
}

/// Applies the upgrades that the player has bought for this unit's category. An upgrade replaces a stat, adds to it or
/// multiplies it. With `replacementsOnly`, only upgrades that replace a stat are applied.
void PlayerController::UpgradePlayer(bool replacementsOnly) {
    if (!IsSummoner()) {  // only her units have such upgrades
        for (const LevelUp::UpgradeSetting& setting : CategoryUpgrades::BoughtSettings(unitCategory))
            UpgradePlayerStats(setting, /*useUnitMultiplier=*/false, replacementsOnly);
        characterDetail.ResetCurrentState();  // recalculates all stats, and restores full health
    }
    // During this event the interface reads which stats have been raised, and marks them.
    onUpgradesApplied(this);
    life.healthIsUpgraded = life.attackIsUpgraded = life.defenseIsUpgraded = life.attackSpeedIsUpgraded = false;
}

/// Called when the unit has reached a new level. Changes its stats as this level says, and restores its full health.
/// Does nothing if the stage does not allow the level, unless `ignoreStageLimit` is true.
void PlayerController::StatUp(bool ignoreStageLimit) {
    life.upgradedTypes.clear();
    const LevelUp* level = GetLevelUpSetting(Level(), ignoreStageLimit);
    if (!level) return;

    // The level gives new values to some stats. For example, the unit now has 121 health. `replacementsOnly` is false,
    // so a level could also add something to a stat, or multiply it.
    for (const LevelUp::UpgradeSetting& upgrade : level->upgrades) {
        life.upgradedTypes.push_back(upgrade.type);
        UpgradePlayerStats(upgrade, /*useUnitMultiplier=*/true, /*replacementsOnly=*/false);
    }
    characterDetail.ResetCurrentState();  // calculates the stats from these values, and restores full health

    // The new values do not contain the upgrades that the player has bought, such as 10% more health. So UpgradePlayer
    // applies these again, but only to the stats in `upgradedTypes`.
    UpgradePlayer(/*replacementsOnly=*/false);
}

/// Returns the stats that the unit will have after a level, including the upgrades that the player has bought.
CharacterDetail PlayerController::StatsAfterLevelUp(const LevelUp& level) const {
    CharacterDetail detail = characterDetail;
    for (const LevelUp::UpgradeSetting& upgrade : level.upgrades) UpgradeBaseStat(detail, upgrade, &life);
    for (const LevelUp::UpgradeSetting& bought : CategoryUpgrades::BoughtSettings(unitCategory))
        if (level.GetUpgrade(bought.type)) UpgradeBaseStat(detail, bought, /*life=*/nullptr);
    return detail;
}

// ---- cost of a level

const LevelUp* PlayerController::GetLevelUpSetting(int level, bool ignoreStageLimit) const {
    if (!parts.upgrades) return nullptr;
    if (!ignoreStageLimit && level > SceneInfoController::GetMaxUpgradeLevel(classType)) return nullptr;
    return parts.upgrades->GetUpgradeByLevel(level);
}

int PlayerController::ManaRequiredForLevelUp(const LevelUp& levelUp, const PlayerController* unit) {
    return Helper::round(static_cast<float>(levelUp.manaRequired) * unit->life.levelUpCostMultiplier);
}

bool PlayerController::CanUpgrade() const {
    const LevelUp* next = GetLevelUpSetting(Level() + 1);
    return next && SummonerController::Mana() >= ManaRequiredForLevelUp(*next, this);
}

/// Shows an arrow beside the health bar while the player can buy the next level for this unit.
void PlayerController::CheckUpgradable() {
    if (!parts.upgradableSign || !Instant::FrameCountReached(FRAMES_BETWEEN_UPGRADE_CHECKS)) return;
    const bool isInBattle = !GameController::HasEnded() && !life.isDisablingUnit && !IsDead();
    const bool isUpgradable = isInBattle && !IsNPC() && CanUpgrade();
    const bool isShown = Helper::IsActive(parts.upgradableSign);
    if (isUpgradable == isShown) return;
    Helper::SetActive(parts.upgradableSign, isUpgradable);
    if (isUpgradable) parts.upgradableSign->Play("Upgradable");
}

// ---- gaining a level

/// Buys the next level for the selected unit. The level-up card is shown next, then the level-up itself.
void PlayerController::LevelUp_Player() {
    PlayerController* unit = ChosenUnit();
    if (!unit || unit->life.isLevelUp || !unit->CanUpgrade()) return;
    SummonerController::DecrementMana(ManaRequiredForLevelUp(*unit->GetLevelUpSetting(unit->Level() + 1), unit),
                                      /*mayCloseSpellBook=*/false);
    unit->Start(unit->PreLevelUp());
}

/// First part of a level-up: the interface shows the unit's card for the new level. When the card has gone, the
/// interface calls LevelUpPlayer, which starts the second part, LevelUp_c.
Sequence PlayerController::PreLevelUp() {
    Hold levellingUp(this, life.isLevelUp);  // true until this sequence ends
    const bool hasInterface = onLevelUpStep.HasHandlers();
    onLevelUpStep(this, LevelUpStep::Bought);
    if (!hasInterface) LevelUpPlayer();  // there is no card to wait for
    // Wait until the second part has begun. `isLevelUp` then stays true until the second part ends.
    co_await Until([this] { return static_cast<bool>(life.isShowingLevelUp); });
}

void PlayerController::LevelUpPlayer() { Start(LevelUp_c()); }

/// Second part of a level-up, after the level-up card: plays the effects, and raises the unit's level and stats.
Sequence PlayerController::LevelUp_c() {
    // These two flags are true during the level-up.
    Hold showing(this, life.isShowingLevelUp);
    Hold levellingUp(this, life.isLevelUp);

    // The effects.
    if (!IsBattling()) {
        Helper::PlayOnce(figure, STR_IDLE);
        figure->Stop();
    }
    onLevelUpStep(this, LevelUpStep::Shows);
    co_await Seconds(PAUSE_BEFORE_LEVEL_UP_SECONDS);
    co_await PlayLevelUpEffects();

    // The new level.
    const float oldRadius = ActiveAttackRadius();
    Level(Level() + 1);
    StatUp(/*ignoreStageLimit=*/false);
    onLevelUpStep(this, LevelUpStep::Grown);
    co_await NextFrame();
    if (ActiveAttackRadius() > oldRadius) co_await AnimateRangeGrowth(oldRadius);

    // The end.
    onLevelUpStep(this, LevelUpStep::Settled);
    SummonerController::summoner->HideSummonEffects();
    life.isLevelUp = false;  // before OnLevelUp reports that the unit is free again
    OnLevelUp();
}

/// Plays the effects of a level-up: the summoner casts, light falls on the unit, and its stars appear.
Sequence PlayerController::PlayLevelUpEffects() {
    HitEffect("Summon Light", /*isOnGround=*/true);
    SummonerController* summoner = SummonerController::summoner;
    summoner->ShowLevelUpEffects(object->Position(), figure->SortingOrder() + 1);
    float unitClipSeconds = 1;  // if the unit plays no clip, the level-up still takes a second
    if (!IsBattling() && Helper::ContainsAnim(figure, STR_LEVEL_UP)) {
        Helper::PlayOnce(figure, STR_LEVEL_UP);
        unitClipSeconds = Helper::ClipLength(figure, STR_LEVEL_UP);
    }
    if (parts.levelUpStars) parts.levelUpStars->PlayAnimation(Level());
    const float summonerClipSeconds = Helper::ClipLength(summoner->Sprite(), STR_SUMMON);
    co_await Seconds(summonerClipSeconds);

    // The summoner has finished. If the unit's clip is longer, she waits for its end.
    if (summonerClipSeconds >= unitClipSeconds) co_return;
    Helper::PlayOnce(SummonerController::summoner->Sprite(), STR_IDLE);
    co_await Seconds(unitClipSeconds - summonerClipSeconds);
}

/// Draws the ellipse of the unit's attack range, and lets it grow from the old radius to the new one.
Sequence PlayerController::AnimateRangeGrowth(float oldRadius) {
    RangeLine()->CloseLine();  // otherwise DrawEllipse would keep an ellipse that exists already
    RangeLine()->DrawEllipse(oldRadius);
    co_await NextFrame();
    const float growth = ActiveAttackRadius() / oldRadius;
    const auto setEllipseScale = [this](float scale) { RangeLine()->UpdateValue(scale); };
    Tween::Value(this, 1.0f, growth, RANGE_GROWTH_SECONDS, setEllipseScale);
    co_await Seconds(RANGE_GROWTH_SECONDS + PAUSE_AFTER_RANGE_GROWTH_SECONDS);
}

void PlayerController::OnLevelUp() {
    LevelUpEventHandler(this);
    HasChosenToMoveQueue();  // starts a move order that was given during the level-up
    onLevelUpStep(this, LevelUpStep::Over);
}

/// Raises an NPC to a level at once, without cost or animation.
void PlayerController::LevelUpStatic(int level) {
    while (Level() < level) {
        const int starNumber = Level();  // star 1 appears at level 2
        if (parts.levelUpStars) parts.levelUpStars->SetSpriteToLevelUpLastFrame(starNumber);
        Level(Level() + 1);
        StatUp(/*ignoreStageLimit=*/true);
        LevelUpEventHandler(this);
    }
}
