#include "battle_ui/UiInfoBarController.h"
#include "battle_ui/Lessons.h"
#include "battle_ui/SpellBookPage.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiHintController.h"
#include "battle_ui/UiMainController.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/UiMenuController.h"
#include "engine/input/Collider.h"
#include "engine/interface/Interface.h"
#include "things/ParticleController.h"
#include "units/SummonerController.h"

using PanelType = Panel::PanelType;

namespace {
constexpr const char *CARD = "upgrade_card", *LOCKED_CARD = "upgrade_card_locked";
constexpr float FULL = 1, PALE_TOO_DEAR = 0.2f, PALE_LOCKED = 0.5f;  // alpha
constexpr Color GOLD{1, 0.8f, 0, 1}, RED{1, 0, 0, 1};
constexpr float CARD_FADE_TIME = 0.5f, CARD_GLOW_TIME = 0.3f;
constexpr float CARD_ABOVE_EDGE = 152;
constexpr vec3 PREVIEW_ABOVE_CARD{0, 40, 0};
constexpr int HIGHEST_WITH_CARD = 4;

constexpr float HINT_GROWS_FROM = 0.2f, HINT_GROW_TIME = 0.3f, HINT_BOB = 5, HINT_BOB_TIME = 0.4f;
constexpr float HINT_STAYS = 3.2f, HINT_FADE_TIME = 0.3f;
constexpr vec3 SPARKLES_ABOVE_RANK{0, 4, -20};

using Button = UiInfoBarController::UpgradeButton;
bool IsLocked(const Button& button) { return button.bgSprite->spriteName == LOCKED_CARD; }
void FadeTo(UIWidget* widget, float alpha) {
    Tween::CancelAll(widget->object);
    Helper::AlphaTween(widget, widget->Alpha(), alpha, CARD_FADE_TIME);
}
/// Makes a locked card opaque while the player holds it.
void LightUp(const Button& button, bool isHeld) {
    if (!IsLocked(button)) return;
    Tween::CancelAll(button.bgSprite->object);
    button.bgSprite->Alpha(isHeld ? FULL : PALE_LOCKED);
}
}  // namespace

Button* UiInfoBarController::FindButton(const Object* body) {
    return uiInfoBar && body ? Helper::FindByMember(uiInfoBar->upgradeBtns, &Button::body, body) : nullptr;
}
bool UiInfoBarController::IsUpgradeBtn(const Object* button) { return FindButton(button); }

float UiInfoBarController::upgradeBtnPosX() { return uiInfoBar->upgradeBtnPosX_single; }
float UiInfoBarController::upgradeBtnPosY() {
    const float screenHeight = static_cast<float>(UiMenuController::ManualHeight());
    return CARD_ABOVE_EDGE - UiMenuController::heightOffset() - screenHeight;
}

// ---- the card of the next level

void UiInfoBarController::ShowUpgradeButton(PlayerController* player) {
    if (player->IsDead() || player->IsNPC() || player->IsSummoner()) return CloseUpgradePanels();
    const bool isUp = infoBarBody->LocalPosition().y >= 0;
    // A popup closes the card and opens it again. A new card does not appear while a unit gains a level, either.
    const bool hasToWait =
        UiGameController::PanelIsOpen(PanelType::Tutorial) || (!shownNext && GameController::SkipCharAction());
    if (!isUp || hasToWait || upgradeBtns.empty() || GameController::HasEnded()) return;
    // The panel was closed if the unit has been a ghost.
    if (!UiGameController::PanelIsOpen(PanelType::Upgrade))
        UiGameController::OpenPanelOverlay(PanelType::Upgrade, true);

    const std::optional<NextLevel> next = NextLevelOf(player);
    if (!next) return CloseUpgradeButtons();
    Button& button = upgradeBtns.front();
    if (next != shownNext) ShowNextLevel(button, *next);
    if (selectedUpgradeButton) return;
    button.oriPos = {upgradeBtnPosX(), upgradeBtnPosY(), 0};
    button.body->LocalPosition(button.oriPos);
}

std::optional<UiInfoBarController::NextLevel> UiInfoBarController::NextLevelOf(const PlayerController* player) {
    if (const LevelUp* levelUp = player->GetLevelUpSetting(player->Level() + 1))
        return NextLevel{.isAffordable = player->CanUpgrade(),
                         .price = PlayerController::ManaRequiredForLevelUp(*levelUp, player)};
    const bool canEverGrow =
        player->Level() <= HIGHEST_WITH_CARD && SceneInfoController::ActiveSceneInfo().sceneName != "Level 0";
    return canEverGrow ? std::optional(NextLevel{.isLocked = true}) : std::nullopt;
}

void UiInfoBarController::ShowNextLevel(const Button& button, const NextLevel& next) {
    button.body->Active(true);
    Helper::ChangeSprite(button.bgSprite, next.isLocked ? LOCKED_CARD : CARD);
    button.priceLabel->text = std::to_string(next.price);
    button.priceLabel->color = next.isAffordable ? GOLD : RED;
    if (!shownNext)
        for (UIWidget* part : std::initializer_list<UIWidget*>{button.bgSprite, button.priceLabel}) part->Alpha(0);
    shownNext = next;
    FadeTo(button.bgSprite, next.isLocked ? PALE_LOCKED : next.isAffordable ? FULL : PALE_TOO_DEAR);
    FadeTo(button.priceLabel, next.isLocked ? 0 : FULL);
}

/// Moves the cards together with the bar.
void UiInfoBarController::CarryCards() const {
    if (!UiGameController::PanelIsOpen(PanelType::Upgrade)) return;
    Object* cards = UiGameController::GetPanel(PanelType::Upgrade)->panel->object;
    cards->LocalPosition({0, infoBarBody->LocalPosition().y, cards->LocalPosition().z});
}

void UiInfoBarController::CloseUpgradeButtons() {
    if (!uiInfoBar) return;
    if (uiInfoBar->selectedUpgradeButton) UiGameController::OpenPanelOverlay(PanelType::UpgradeInfo, false);
    uiInfoBar->selectedUpgradeButton = nullptr;
    uiInfoBar->shownNext.reset();
    for (const Button& button : uiInfoBar->upgradeBtns) {
        Helper::reposLocalY(button.body, upgradeBtnPosY());
        button.body->Active(false);
        Tween::CancelAll(button.glowSprite->object);
        button.glowSprite->Enabled(false);
    }
}
void UiInfoBarController::CloseUpgradePanels() {
    if (!UiGameController::PanelIsOpen(PanelType::Upgrade)) return;
    CloseUpgradeButtons();
    UiGameController::OpenPanelOverlay(PanelType::Upgrade, false);
}
void UiInfoBarController::ResetUpgradeButtons() {
    for (const Button& button : uiInfoBar->upgradeBtns) button.body->LocalPosition(button.oriPos);
}
void UiInfoBarController::EnableUpgradeButtonsCollider(bool isEnabled) {
    if (!uiInfoBar) return;
    for (const Button& button : uiInfoBar->upgradeBtns) button.boxCollider->Enabled(isEnabled);
}

// ---- dragging the card

Object* UiInfoBarController::ActiveUpgradeButton() {
    return uiInfoBar ? uiInfoBar->selectedUpgradeButton.Get() : nullptr;
}

void UiInfoBarController::ActiveUpgradeButton(Object* held) {
    if (!uiInfoBar || held == uiInfoBar->selectedUpgradeButton) return;
    if (const Button* before = FindButton(uiInfoBar->selectedUpgradeButton)) {
        LightUp(*before, false);
        // The preview showed the same text, but only while the player held the card.
        if (IsLocked(*before))
            UiHintController::Answer(UiGameController::HIGHEST_LEVEL);
        else if (!CanApplyUpgrade())
            UiHintController::Answer(UiHintController::TOO_DEAR, [] { return !CanApplyUpgrade(); });
    }
    uiInfoBar->selectedUpgradeButton = held;

    if (const Button* button = FindButton(held)) {
        LightUp(*button, true);
        if (!CanApplyUpgrade()) UiMainController::Refuse(held);
        if (UiGameController::PanelIsOpen(PanelType::UpgradeInfo)) return;
        UiGameController::OpenPanelOverlay(PanelType::UpgradeInfo, true, true);
        UiGameController::PositionUpgradeInfoPanel(held->LocalPosition() + PREVIEW_ABOVE_CARD);
        if (PlayerController* unit = GameController::HitObj_Player()) UiGameController::ChangeUpgradeInfo(unit);
    } else {
        UiGameController::OpenPanelOverlay(PanelType::UpgradeInfo, false);
    }
}

bool UiInfoBarController::CanApplyUpgrade() {
    const PlayerController* unit = GameController::HitObj_Player();
    return unit && unit->CanUpgrade();
}

void UiInfoBarController::GlowSelectedUpgradeBtn(bool glow) {
    const Button* button = FindButton(ActiveUpgradeButton());
    if (!button || button->glowSprite->Enabled() == glow) return;
    button->glowSprite->Enabled(glow);
    Tween::CancelAll(button->glowSprite->object);
    if (glow) Helper::AlphaTween(button->glowSprite, 0, 1, CARD_GLOW_TIME);
}

void UiInfoBarController::ApplySelectedUpgrade(Object*) {
    PlayerController::ChosenUnit(GameController::HitObj_Player());
    PlayerController::LevelUp_Player();
    CloseUpgradeButtons();
    if (Lessons::Did(Deed::UnitLevelBought)) SpellBookPage::AutoOpenSpellBook();
}

// ---- after a unit has gained a level

std::array<UISprite*, 4> UiInfoBarController::Hints() const {
    return {uiUpgradedHint_health, uiUpgradedHint_attack, uiUpgradedHint_defense, uiUpgradedHint_attackSpeed};
}

void UiInfoBarController::IsUpgraded(bool health, bool attack, bool defense, bool attackSpeed) {
    CloseAllHints();
    if (!InfoBarIsEnabled()) return;
    const bool isRaised[] = {health, attack, defense, attackSpeed};
    const auto hints = uiInfoBar->Hints();
    for (std::size_t i = 0; i < hints.size(); ++i)
        if (isRaised[i]) uiInfoBar->Hint(hints[i]);
}

void UiInfoBarController::Hint(UISprite* hint) const {
    Object* mark = hint->object;
    hint->Alpha(1);
    mark->LocalScale(oriHintScale * HINT_GROWS_FROM);
    Tween::Scale(mark, oriHintScale, HINT_GROW_TIME, Instant::Hash(TweenType::easeInOutBack));
    Tween::MoveLocalY(mark, oriHintPosY + HINT_BOB, HINT_BOB_TIME,
                      Instant::HashLoop(TweenType::linear, TweenType::pingPong));
    TweenOptions options = Instant::Hash(HINT_STAYS);
    options.then = WhileAlive(this, &UiInfoBarController::ResetHintItem, Ref(hint));
    Helper::AlphaTween(hint, 1, 0, HINT_FADE_TIME, options);
}
void UiInfoBarController::ResetHintItem(Ref<UISprite> hint) const {
    Tween::CancelAll(hint->object);
    hint->Alpha(0);
    Helper::reposLocalY(hint->object, oriHintPosY);
    hint->object->LocalScale(oriHintScale);
}
void UiInfoBarController::CloseAllHints() {
    if (!uiInfoBar) return;
    for (UISprite* hint : uiInfoBar->Hints()) uiInfoBar->ResetHintItem(hint);
}

float UiInfoBarController::EmitLevelUpEffect() {
    if (!uiInfoBar) return 0;
    const vec3 rank = uiInfoBar->levelRank->object->Position() + SPARKLES_ABOVE_RANK / UiGameController::ScaleRatio();
    const ParticleController* sparkles = ParticleController::Emit(ParticleController::Type::Sparkling, rank);
    return sparkles ? sparkles->ParticleEmitTime() : 0;
}
