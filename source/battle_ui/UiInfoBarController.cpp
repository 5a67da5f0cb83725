#include "battle_ui/UiInfoBarController.h"

#include <algorithm>

#include "battle_ui/UiGameController.h"
#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/StatWords.h"
#include "enemies/EnemyController.h"
#include "engine/device/Device.h"
#include "engine/draw/Screen.h"
#include "engine/input/Collider.h"
#include "engine/interface/Interface.h"
#include "records/GameData.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"

DESCRIBED_BEHAVIOUR(UiInfoBarController);

namespace {
constexpr float HIDDEN_BAR_Y = -250, BAR_SLIDE_SPEED = 1000;
constexpr float SAFE_AREA_MARGIN = 25;               // if the device reserves the lower edge of the screen
constexpr float HEIGHT_ABOVE_CONTINUE_BUTTON = 110;  // during the deck selection
constexpr int LABEL_DEPTH = 100;
constexpr float LABEL_Z = -5;

std::string AvatarSprite(const std::string& className) {
    return "avatar_" + Helper::SplitAndStitchString(className, /*withSpaces=*/false);
}
}  // namespace

/// Connects the bar to the events that change it, and hides it until the player selects a character.
void UiInfoBarController::OnCreated() {
    uiInfoBar = this;
    GameController::onPlayerSelected.Add(this, &UiInfoBarController::OnPlayerSelected);
    GameController::onEnemySelected.Add(this, &UiInfoBarController::OnEnemySelected);
    GameController::onNobodySelected.Add(this, &UiInfoBarController::OnNobodySelected);
    PlayerController::onUpgradesApplied.Add(this, &UiInfoBarController::OnUpgraded);
    PlayerController::onLevelUpStep.Add(this, &UiInfoBarController::OnLevelUp);
    SummonerController::onManaChanged.Add(&UiInfoBarController::ChangeManaValue);
    // Some phones hide the edge of the screen, for example with rounded corners. The bar stands higher there.
    const bool isEdgeReserved = Device::SafeArea().height < static_cast<float>(Screen::Height());
    if (isEdgeReserved) bottomMargin = SAFE_AREA_MARGIN;
    infoBarBody->LocalPosition({0, HIDDEN_BAR_Y, 0});
    // The texts must not disappear behind the pictures of the bar.
    for (UILabel* label : {nameLabel.Get(), healthLabel.Get(), manaLabel.Get(), attackLabel.Get(), defenseLabel.Get(),
                           attackSpeedLabel.Get(), dismissInfo.Get()}) {
        label->Depth(LABEL_DEPTH);
        Helper::reposLocalZ(label->object, LABEL_Z);
    }
    for (UpgradeButton& button : upgradeBtns) {
        button.boxCollider = button.body->Get<BoxCollider>();
        button.glowSprite->Alpha(0);
        button.glowSprite->Enabled(false);
    }
    // All marks for raised stats have the same height and scale.
    oriHintPosY = uiUpgradedHint_health->object->LocalPosition().y;
    oriHintScale = uiUpgradedHint_health->object->LocalScale();
    CloseAllHints();  // hides the marks
    dismissBtn->Active(false);
    SetDismissQuestionVisible(false);
}

void UiInfoBarController::OnFrame() {
    UpdateSummonerHealth();
    ChangeUiStats();
    UpdateSlide();
    MoveUpgradeCardsWithBar();
    HandleDismissTap();
}

// ---- battle events

void UiInfoBarController::OnPlayerSelected(PlayerController* player) {
    if (UiGameController::PanelIsOpen(Panel::PanelType::Upgrade)) {
        CloseUpgradeButtons();
        UiGameController::OpenPanelOverlay(Panel::PanelType::Upgrade, /*isOpen=*/false, /*resetPosition=*/true);
    }
    if (player) ShowSelected();
}
void UiInfoBarController::OnEnemySelected(EnemyController* enemy) {
    if (enemy) ShowSelected();
}
void UiInfoBarController::ShowSelected() {
    CloseAllHints();
    InfoBarIsEnabled(true);
    ChangeUiStats();
}

/// Marks the stats that have just been raised, if the bar shows this unit.
void UiInfoBarController::OnUpgraded(PlayerController* player) {
    if (player != GameController::HitObj_Player()) return;
    const auto& life = player->life;
    IsUpgraded(life.healthIsUpgraded, life.attackIsUpgraded, life.defenseIsUpgraded, life.attackSpeedIsUpgraded);
}

void UiInfoBarController::OnLevelUp(PlayerController* player, PlayerController::LevelUpStep step) {
    if (step != PlayerController::LevelUpStep::Settled || player != GameController::HitObj_Player()) return;
    EmitLevelUpEffect();
    ForceLevelRankChange(player->Level());
}

// ---- sliding

bool UiInfoBarController::InfoBarIsEnabled() { return uiInfoBar && uiInfoBar->infoBarBody->Active(); }

/// Starts to slide the bar in or out.
void UiInfoBarController::InfoBarIsEnabled(bool isEnabled) {
    if (!uiInfoBar) return;
    uiInfoBar->infoBarSlide_state = isEnabled ? InfoBarSlide_State::SlideUp : InfoBarSlide_State::SlideDown;
    if (!isEnabled) return;  // UpdateSlide hides the bar when it has slid out
    uiInfoBar->infoBarBody->Active(true);
    uiInfoBar->statsUiBody->Active(true);
    // The card of the next level appears on this panel when the bar has slid in.
    UiGameController::OpenPanelOverlay(Panel::PanelType::Upgrade, /*isOpen=*/true);
    CloseUpgradeButtons();  // hides the card of the unit that was selected before
}

/// Called in every frame. Moves the info bar, if necessary:
/// - The bar slides in when the player selects a character, and out when no character is selected any more.
/// - While the player chooses his units for the battle, the bar is higher than usual. Afterwards it sinks.
void UiInfoBarController::UpdateSlide() {
    const bool isChoosingUnits = GameController::GameState() == GameController::State::Prepare;
    const float shownY = bottomMargin + (isChoosingUnits ? HEIGHT_ABOVE_CONTINUE_BUTTON : 0);
    const float y = infoBarBody->LocalPosition().y;
    const bool mustSink = y > shownY;
    if (infoBarSlide_state == InfoBarSlide_State::None && !mustSink) return;

    // Each movement of the bar closes the question whether to dismiss a unit. If the bar slides out, HideBar does that
    // at the end.
    const bool isSlidingOut = infoBarSlide_state == InfoBarSlide_State::SlideDown;
    if (!isSlidingOut) CancelDismissal();

    const float targetY = isSlidingOut ? HIDDEN_BAR_Y : shownY;
    const float distance = BAR_SLIDE_SPEED * Time::Delta();
    const float nextY = y < targetY ? std::min(y + distance, targetY) : std::max(y - distance, targetY);
    infoBarBody->LocalPosition({0, nextY, 0});

    const bool hasArrived = nextY == targetY;
    if (!hasArrived) return;
    infoBarSlide_state = InfoBarSlide_State::None;
    if (isSlidingOut) HideBar();
}

void UiInfoBarController::HideBar() {
    infoBarBody->Active(false);
    dismissBtn->Active(false);
    SetDismissQuestionVisible(false);
    CloseUpgradePanels();
}

void UiInfoBarController::ForgetBattle() {
    if (!uiInfoBar) return;
    uiInfoBar->infoBarSlide_state = InfoBarSlide_State::None;
    uiInfoBar->infoBarBody->LocalPosition({0, HIDDEN_BAR_Y, 0});
    uiInfoBar->HideBar();
    CloseAllHints();
}

// ---- the summoner

void UiInfoBarController::ChangeManaValue(int mana) {
    if (uiInfoBar) uiInfoBar->manaLabel->text = std::to_string(mana);
}

/// Called in every frame. Shows the summoner's present health.
void UiInfoBarController::UpdateSummonerHealth() {
    SummonerController* summoner = SummonerController::summoner;
    if (!summoner || summoner->OriginalHealth() == 0) return;
    // The health bar is a half circle that turns as health is lost.
    const float angle = (1 - summoner->HealthRatio()) * 180;
    if (angle == summonerHealthAngle) return;
    summonerHealthAngle = angle;
    Helper::rerotateZ(summonerHealthBar->object, angle);
}

// ---- selected character

void UiInfoBarController::ChangeUiStats() {
    if (!UiGameController::PanelIsOpen(Panel::PanelType::Main)) return;
    ChangeStatsLabel(GameController::HitObj_Player());
    ChangeStatsLabel(GameController::HitObj_Enemy());
}

/// Shows the stats of a unit, and the card with which the player can buy its next level.
void UiInfoBarController::ChangeStatsLabel(PlayerController* player) {
    if (!player || !InfoBarIsEnabled()) return;
    uiInfoBar->ShowUpgradeButton(player);
    uiInfoBar->ShowPlayer(player);
    const bool isHealthUnknown = player->UnitComp() && player->UnitComp()->IsActor();
    uiInfoBar->DisplayStats(player->characterDetail, player->combatType, player->attackType, isHealthUnknown);
}

void UiInfoBarController::ChangeStatsLabel(EnemyController* enemy) {
    if (!enemy || !InfoBarIsEnabled()) return;
    uiInfoBar->CloseUpgradePanels();
    uiInfoBar->ShowEnemy(enemy);
    uiInfoBar->DisplayStats(enemy->enemyDetail, enemy->combatType, enemy->attackType, enemy->ActorIsActing());
}

/// Shows the portrait and name of a unit or the summoner. The frame around a unit's portrait shows the level
/// (levelRank). The summoner has a frame without a level (avatarFrameMain).
void UiInfoBarController::ShowPlayer(PlayerController* player) {
    SetDismissButtonVisible(CanBeDismissed(player));
    const bool isAskingToDismiss = dismissInfo->object->Active();
    if (isAskingToDismiss) WriteDismissQuestion(player->DismissalRefund());  // the refund may have changed
    const ShownCharacter character{
        .isEnemy = false, .classType = static_cast<int>(player->classType), .rank = player->Level()};
    if (character == shownCharacter) return;
    shownCharacter = character;

    const std::string className = player->ClassName();
    Helper::ChangeSprite(avatarIcon, AvatarSprite(className));
    const UnitCollection* unitInfo = MainController::GetUnitCollection(player->classType);
    nameLabel->text = Localized(unitInfo && !unitInfo->name.empty() ? unitInfo->name : className);

    levelRank->object->Active(!player->IsSummoner());
    avatarFrameMain->object->Active(player->IsSummoner());
    if (player->IsSummoner())
        Helper::ChangeSprite(avatarFrameMain, "avatarframe_summoner");
    else
        ForceLevelRankChange(player->Level());  // shows the frame for this level
}

/// Shows the portrait and name of an enemy. Bosses have a special frame around the portrait.
void UiInfoBarController::ShowEnemy(EnemyController* enemy) {
    SetDismissButtonVisible(false);
    // Enemies have no level: their `rank` only tells bosses (1) from others (0).
    const ShownCharacter character{
        .isEnemy = true, .classType = static_cast<int>(enemy->classType), .rank = enemy->isBoss ? 1 : 0};
    if (character == shownCharacter) return;
    shownCharacter = character;

    const std::string className = ToText(enemy->classType);
    Helper::ChangeSprite(avatarIcon, AvatarSprite(className));
    const EnemyCollection* enemyInfo = MainController::GetEnemyCollection(enemy->classType);
    const bool hasName = enemyInfo && !enemyInfo->name.empty();
    nameLabel->text =
        Localized(hasName ? enemyInfo->name : Helper::SplitAndStitchString(className, /*withSpaces=*/true));

    levelRank->object->Active(false);
    avatarFrameMain->object->Active(true);
    Helper::ChangeSprite(avatarFrameMain, enemy->isBoss ? "avatarframe_boss" : "avatarframe_enemy");
}

void UiInfoBarController::ForceLevelRankChange(int level) {
    if (uiInfoBar && level >= 1 && level <= 5)
        Helper::ChangeSprite(uiInfoBar->levelRank, "avatarframe_level" + std::to_string(level));
}

/// Writes the stats of a character, and shows with icons how it attacks and defends itself.
void UiInfoBarController::DisplayStats(CharacterDetail& detail, CombatType combatType, AttackType attackType,
                                       bool isHealthUnknown) {
    // A ranged character has a second time, for its shots. The shorter one is shown.
    float secondsBetweenAttacks = detail.CoolDownSpeed();
    if (attackType == AttackType::Range)
        secondsBetweenAttacks = std::min(secondsBetweenAttacks, detail.CoolDownSpeedRange());
    // `health` is what the character has left, Health() its full health.
    const Stats stats{.isHealthUnknown = isHealthUnknown,
                      .health = detail.health,
                      .maxHealth = detail.Health(),
                      .attack = detail.AttackValueRange(),  // lowest and highest damage
                      .defense = detail.Defense(),
                      .magDefense = detail.MagDefense(),
                      .speed = secondsBetweenAttacks,
                      .combatType = combatType,
                      .attackType = attackType};
    if (stats == shownStats) return;
    shownStats = stats;

    // The backslash only prevents a trigraph: the player sees ???/???.
    healthLabel->text = isHealthUnknown ? "??\?/???" : fmt::format("{}/{}", stats.health, stats.maxHealth);
    attackLabel->text = fmt::format("{}-{}", stats.attack.min, stats.attack.max);
    defenseLabel->text = StatWords::Defense(stats.defense, stats.magDefense);
    // Buffs that shorten the time could even make it negative. The old word stays then.
    if (secondsBetweenAttacks >= 0) attackSpeedLabel->text = StatWords::Speed(secondsBetweenAttacks);

    const bool resistsWeapons = stats.defense > 0, resistsMagic = stats.magDefense > 0;
    Helper::ChangeSprite(defenseIcon, resistsWeapons && resistsMagic ? "info-def-both"
                                      : resistsMagic                 ? "info-def-magic"
                                                                     : "info-def-physical");
    const std::string attackKind = combatType == CombatType::Magic   ? "magic"
                                   : attackType == AttackType::Range ? "ranged"
                                                                     : "melee";
    Helper::ChangeSprite(attackIcon, "info-att-" + attackKind);
    Helper::ChangeSprite(attackSpeedIcon, "info-attspeed-" + attackKind);
}
