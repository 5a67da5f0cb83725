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
constexpr float HIDDEN_Y = -250, SLIDE_SPEED = 1000;
constexpr float ABOVE_THE_EDGE = 25;   // used where the device reserves the lower edge of the screen
constexpr float ABOVE_CONTINUE = 110;  // above the Continue button of the deck selection
constexpr int LABEL_DEPTH = 100;
constexpr float LABEL_Z = -5;

std::string AvatarOf(const std::string& className) {
    return "avatar_" + Helper::SplitAndStitchString(className, false);
}
}  // namespace

void UiInfoBarController::OnCreated() {
    uiInfoBar = this;
    GameController::onPlayerSelected.Add(this, &UiInfoBarController::OnPlayerSelected);
    GameController::onEnemySelected.Add(this, &UiInfoBarController::OnEnemySelected);
    GameController::onNobodySelected.Add(this, &UiInfoBarController::OnNobodySelected);
    PlayerController::onUpgradesApplied.Add(this, &UiInfoBarController::OnUpgraded);
    PlayerController::onLevelUpStep.Add(this, &UiInfoBarController::OnLevelUp);
    SummonerController::onManaChanged.Add(&UiInfoBarController::ChangeManaValue);
    if (Device::SafeArea().height < static_cast<float>(Screen::Height())) restY = ABOVE_THE_EDGE;
    infoBarBody->LocalPosition({0, HIDDEN_Y, 0});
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
    oriHintPosY = uiUpgradedHint_health->object->LocalPosition().y;
    oriHintScale = uiUpgradedHint_health->object->LocalScale();
    CloseAllHints();
    dismissBtn->Active(false);
    ShowDismissInfo(false);
}

void UiInfoBarController::OnFrame() {
    UpdateSummonerHealth();
    ChangeUiStats();
    Slide();
    CarryCards();
    CheckDismissTap();
}

// ---- battle events

void UiInfoBarController::OnPlayerSelected(PlayerController* player) {
    if (UiGameController::PanelIsOpen(Panel::PanelType::Upgrade)) {
        CloseUpgradeButtons();
        UiGameController::OpenPanelOverlay(Panel::PanelType::Upgrade, false, true);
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

void UiInfoBarController::InfoBarIsEnabled(bool isEnabled) {
    if (!uiInfoBar) return;
    uiInfoBar->infoBarSlide_state = isEnabled ? InfoBarSlide_State::SlideUp : InfoBarSlide_State::SlideDown;
    if (!isEnabled) return;
    uiInfoBar->infoBarBody->Active(true);
    uiInfoBar->statsUiBody->Active(true);
    UiGameController::OpenPanelOverlay(Panel::PanelType::Upgrade, true);
    CloseUpgradeButtons();
}

void UiInfoBarController::Slide() {
    const bool isDeckChosen = GameController::GameState() == GameController::State::Prepare;
    const float rest = restY + (isDeckChosen ? ABOVE_CONTINUE : 0), y = infoBarBody->LocalPosition().y;
    if (infoBarSlide_state == InfoBarSlide_State::None && y <= rest) return;
    const bool up = infoBarSlide_state != InfoBarSlide_State::SlideDown;
    if (up) ForgetDismissal();
    const float way = SLIDE_SPEED * Time::Delta(), end = up ? rest : HIDDEN_Y;
    const float nextY = y < end ? std::min(y + way, end) : std::max(y - way, end);
    infoBarBody->LocalPosition({0, nextY, 0});
    if (nextY != end) return;
    infoBarSlide_state = InfoBarSlide_State::None;
    if (!up) PutAway();
}

void UiInfoBarController::PutAway() {
    infoBarBody->Active(false);
    dismissBtn->Active(false);
    ShowDismissInfo(false);
    CloseUpgradePanels();
}

void UiInfoBarController::ForgetBattle() {
    if (!uiInfoBar) return;
    uiInfoBar->infoBarSlide_state = InfoBarSlide_State::None;
    uiInfoBar->infoBarBody->LocalPosition({0, HIDDEN_Y, 0});
    uiInfoBar->PutAway();
    CloseAllHints();
}

// ---- the summoner

void UiInfoBarController::ChangeManaValue(int mana) {
    if (uiInfoBar) uiInfoBar->manaLabel->text = std::to_string(mana);
}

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

void UiInfoBarController::ChangeStatsLabel(PlayerController* player) {
    if (!player || !InfoBarIsEnabled()) return;
    uiInfoBar->ShowUpgradeButton(player);
    uiInfoBar->ShowPlayer(player);
    const bool isActor = player->UnitComp() && player->UnitComp()->IsActor();
    uiInfoBar->DisplayStats(player->characterDetail, player->combatType, player->attackType, isActor);
}

void UiInfoBarController::ChangeStatsLabel(EnemyController* enemy) {
    if (!enemy || !InfoBarIsEnabled()) return;
    uiInfoBar->CloseUpgradePanels();
    uiInfoBar->ShowEnemy(enemy);
    uiInfoBar->DisplayStats(enemy->enemyDetail, enemy->combatType, enemy->attackType, enemy->ActorIsActing());
}

void UiInfoBarController::ShowPlayer(PlayerController* player) {
    ShowDismissButton(CanBeDismissed(player));
    if (dismissInfo->object->Active()) WriteDismissInfo(player->DismissalRefund());  // the refund may have changed
    const Shown now{false, static_cast<int>(player->classType), player->Level()};
    if (now == shown) return;
    shown = now;

    const std::string className = player->ClassName();
    Helper::ChangeSprite(avatarIcon, AvatarOf(className));
    const UnitCollection* known = MainController::GetUnitCollection(player->classType);
    nameLabel->text = Localized(known && !known->name.empty() ? known->name : className);

    levelRank->object->Active(!player->IsSummoner());
    avatarFrameMain->object->Active(player->IsSummoner());
    if (player->IsSummoner())
        Helper::ChangeSprite(avatarFrameMain, "avatarframe_summoner");
    else
        ForceLevelRankChange(player->Level());
}

void UiInfoBarController::ShowEnemy(EnemyController* enemy) {
    ShowDismissButton(false);
    const Shown now{true, static_cast<int>(enemy->classType), enemy->isBoss};
    if (now == shown) return;
    shown = now;

    const std::string className = ToText(enemy->classType);
    Helper::ChangeSprite(avatarIcon, AvatarOf(className));
    const EnemyCollection* known = MainController::GetEnemyCollection(enemy->classType);
    const bool hasName = known && !known->name.empty();
    nameLabel->text = Localized(hasName ? known->name : Helper::SplitAndStitchString(className, true));

    levelRank->object->Active(false);
    avatarFrameMain->object->Active(true);
    Helper::ChangeSprite(avatarFrameMain, enemy->isBoss ? "avatarframe_boss" : "avatarframe_enemy");
}

void UiInfoBarController::ForceLevelRankChange(int level) {
    if (uiInfoBar && level >= 1 && level <= 5)
        Helper::ChangeSprite(uiInfoBar->levelRank, "avatarframe_level" + std::to_string(level));
}

void UiInfoBarController::DisplayStats(CharacterDetail& detail, CombatType combat, AttackType attack, bool isActor) {
    float speed = detail.CoolDownSpeed();
    if (attack == AttackType::Range) speed = std::min(speed, detail.CoolDownSpeedRange());
    const Stats now{
        isActor, detail.health, detail.Health(), detail.AttackValueRange(), detail.Defense(), detail.MagDefense(),
        speed,   combat,        attack};
    if (now == shownStats) return;
    shownStats = now;

    healthLabel->text = isActor ? "??\?/???" : fmt::format("{}/{}", now.health, now.maxHealth);
    attackLabel->text = fmt::format("{}-{}", now.attack.min, now.attack.max);
    defenseLabel->text = StatWords::Defense(now.defense, now.magDefense);
    if (speed >= 0) attackSpeedLabel->text = StatWords::Speed(speed);

    const bool isMagicOnly = now.magDefense > 0 && now.defense <= 0, isBoth = now.magDefense > 0 && now.defense > 0;
    Helper::ChangeSprite(defenseIcon, isBoth ? "info-def-both" : isMagicOnly ? "info-def-magic" : "info-def-physical");
    const std::string kind = combat == CombatType::Magic ? "magic" : attack == AttackType::Range ? "ranged" : "melee";
    Helper::ChangeSprite(attackIcon, "info-att-" + kind);
    Helper::ChangeSprite(attackSpeedIcon, "info-attspeed-" + kind);
}
