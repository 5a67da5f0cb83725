#include "battle_ui/UiInfoBarController.h"
#include "battle_ui/Lessons.h"
#include "battle_ui/SpellBookPage.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiHintController.h"
#include "battle_ui/UiMainController.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/UiMenuController.h"
#include "engine/input/Collider.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
#include "things/ParticleController.h"
#include "units/SummonerController.h"

using PanelType = Panel::PanelType;

namespace {
constexpr const char *UPGRADE_CARD_SPRITE = "upgrade_card", *LOCKED_UPGRADE_CARD_SPRITE = "upgrade_card_locked";
constexpr float OPAQUE_ALPHA = 1, TOO_EXPENSIVE_CARD_ALPHA = 0.2f, LOCKED_CARD_ALPHA = 0.5f;
constexpr Color GOLD{1, 0.8f, 0, 1}, RED{1, 0, 0, 1};
constexpr float UPGRADE_CARD_FADE_SECONDS = 0.5f, UPGRADE_CARD_GLOW_SECONDS = 0.3f;
constexpr float UPGRADE_CARD_HEIGHT_ABOVE_EDGE = 152;
constexpr vec3 PREVIEW_OFFSET_FROM_CARD{0, 40, 0};
constexpr int MAX_LEVEL_WITH_CARD = 4;

constexpr float STAT_MARK_START_SCALE = 0.2f, STAT_MARK_GROW_SECONDS = 0.3f, STAT_MARK_BOB_HEIGHT = 5,
                STAT_MARK_BOB_SECONDS = 0.4f;
constexpr float STAT_MARK_VISIBLE_SECONDS = 3.2f, STAT_MARK_FADE_SECONDS = 0.3f;
constexpr vec3 SPARKLES_OFFSET_FROM_RANK{0, 4, -20};

using Button = UiInfoBarController::UpgradeButton;
bool IsLocked(const Button& button) { return button.bgSprite->spriteName == LOCKED_UPGRADE_CARD_SPRITE; }
void FadeTo(UIWidget* widget, float alpha) {
    Tween::CancelAll(widget->object);
    Helper::AlphaTween(widget, widget->Alpha(), alpha, UPGRADE_CARD_FADE_SECONDS);
}
/// Makes a locked card opaque while the player holds it, and pale again afterwards.
void HighlightIfLocked(const Button& button, bool isHeld) {
    if (!IsLocked(button)) return;
    Tween::CancelAll(button.bgSprite->object);
    button.bgSprite->Alpha(isHeld ? OPAQUE_ALPHA : LOCKED_CARD_ALPHA);
}
}  // namespace

Button* UiInfoBarController::FindUpgradeButton(const Object* body) {
    return uiInfoBar && body ? Helper::FindByMember(uiInfoBar->upgradeBtns, &Button::body, body) : nullptr;
}
bool UiInfoBarController::IsUpgradeBtn(const Object* button) { return FindUpgradeButton(button); }

float UiInfoBarController::upgradeBtnPosX() { return uiInfoBar->upgradeBtnPosX_single; }
float UiInfoBarController::upgradeBtnPosY() {
    const float screenHeight = static_cast<float>(UiMenuController::ManualHeight());
    return UPGRADE_CARD_HEIGHT_ABOVE_EDGE - UiMenuController::heightOffset() - screenHeight;
}

// ---- the card of the next level

/// Called in every frame while a unit or the summoner is selected. Shows the card with which the player can buy the
/// unit's next level. The card lies on a panel of its own (PanelType::Upgrade).
void UiInfoBarController::ShowUpgradeButton(PlayerController* player) {
    const bool canHaveCard = !player->IsDead() && !player->IsNPC() && !player->IsSummoner();
    if (!canHaveCard) return CloseUpgradePanels();

    // The card waits until the info bar has slid in and all popups are closed.
    const bool hasBarSlidIn = infoBarBody->LocalPosition().y >= 0;  // a hidden bar has a negative y
    if (!hasBarSlidIn || upgradeBtns.empty() || GameController::HasEnded()) return;
    if (UiGameController::PanelIsOpen(PanelType::Tutorial)) return;

    // While a unit gains a level, for example, all characters stand still. No new card appears during that time.
    const bool isCardVisible = shownNextLevel.has_value();
    if (!isCardVisible && GameController::SkipCharAction()) return;

    if (!UiGameController::PanelIsOpen(PanelType::Upgrade))
        UiGameController::OpenPanelOverlay(PanelType::Upgrade, /*isOpen=*/true);
    const std::optional<NextLevel> nextLevel = NextLevelOf(player);
    if (!nextLevel) return CloseUpgradeButtons();  // hides the card
    Button& card = upgradeBtns.front();
    const bool hasChanged = nextLevel != shownNextLevel;
    if (hasChanged) ShowNextLevel(card, *nextLevel);

    // Keeps the card in its place, unless the player is dragging the card.
    const bool isDragging = selectedUpgradeButton;
    if (isDragging) return;
    card.oriPos = {upgradeBtnPosX(), upgradeBtnPosY(), 0};
    card.body->LocalPosition(card.oriPos);
}

/// Returns what the card for the unit's next level shows, or nothing if there is no card.
std::optional<UiInfoBarController::NextLevel> UiInfoBarController::NextLevelOf(const PlayerController* player) {
    if (const LevelUp* levelUp = player->GetLevelUpSetting(player->Level() + 1))
        return NextLevel{.isAffordable = player->CanUpgrade(),
                         .price = PlayerController::ManaRequiredForLevelUp(*levelUp, player)};

    // There is no next level, or the stage does not allow it.
    const bool isFirstStage = SceneInfoController::ActiveSceneInfo().sceneName == "Level 0";
    const bool showsLockedCard = player->Level() <= MAX_LEVEL_WITH_CARD && !isFirstStage;
    return showsLockedCard ? std::optional(NextLevel{.isLocked = true}) : std::nullopt;
}

/// Updates the card for a unit's next level, and lets it fade in if it was hidden. A card that the player cannot buy is
/// pale.
void UiInfoBarController::ShowNextLevel(const Button& button, const NextLevel& nextLevel) {
    button.body->Active(true);
    Helper::ChangeSprite(button.bgSprite, nextLevel.isLocked ? LOCKED_UPGRADE_CARD_SPRITE : UPGRADE_CARD_SPRITE);
    button.priceLabel->text = std::to_string(nextLevel.price);
    button.priceLabel->color = nextLevel.isAffordable ? GOLD : RED;
    const bool wasHidden = !shownNextLevel;
    if (wasHidden)
        for (UIWidget* widget : std::initializer_list<UIWidget*>{button.bgSprite, button.priceLabel}) widget->Alpha(0);
    shownNextLevel = nextLevel;
    FadeTo(button.bgSprite, nextLevel.isLocked       ? LOCKED_CARD_ALPHA
                            : nextLevel.isAffordable ? OPAQUE_ALPHA
                                                     : TOO_EXPENSIVE_CARD_ALPHA);
    FadeTo(button.priceLabel, nextLevel.isLocked ? 0 : OPAQUE_ALPHA);
}

/// Keeps the card above the bar while the bar slides in or out.
void UiInfoBarController::MoveUpgradeCardsWithBar() const {
    if (!UiGameController::PanelIsOpen(PanelType::Upgrade)) return;
    Object* cards = UiGameController::GetPanel(PanelType::Upgrade)->panel->object;
    cards->LocalPosition({0, infoBarBody->LocalPosition().y, cards->LocalPosition().z});
}

/// Hides the card of the next level. If the player is dragging the card, also closes the preview of that level.
void UiInfoBarController::CloseUpgradeButtons() {
    if (!uiInfoBar) return;
    const bool isDragging = uiInfoBar->selectedUpgradeButton;
    if (isDragging) UiGameController::OpenPanelOverlay(PanelType::UpgradeInfo, /*isOpen=*/false);
    uiInfoBar->selectedUpgradeButton = nullptr;
    uiInfoBar->shownNextLevel.reset();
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
    UiGameController::OpenPanelOverlay(PanelType::Upgrade, /*isOpen=*/false);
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

/// The player buys a unit's next level by dragging a card to the battlefield. This function is called when he takes the
/// card (`held`), and when he puts the card back without buying the level (null). If he cannot buy the level, the card
/// shakes when he takes it, and a hint explains the reason when he puts it back.
void UiInfoBarController::ActiveUpgradeButton(Object* held) {
    if (!uiInfoBar || held == uiInfoBar->selectedUpgradeButton) return;

    // He puts a card back.
    const Button* releasedCard = FindUpgradeButton(uiInfoBar->selectedUpgradeButton);
    if (releasedCard) {
        HighlightIfLocked(*releasedCard, /*isHeld=*/false);
        if (IsLocked(*releasedCard))
            UiHintController::ShowNow(UiGameController::MAX_LEVEL_REACHED_TEXT);
        else if (!CanApplyUpgrade())
            UiHintController::ShowNow(UiHintController::NOT_ENOUGH_MANA,
                                      /*stillApplies=*/[] { return !CanApplyUpgrade(); });
    }
    uiInfoBar->selectedUpgradeButton = held;

    // He takes a card. While he holds the card, a preview (UpgradeInfo) shows what the unit gains with the level.
    const Button* heldCard = FindUpgradeButton(held);
    if (!heldCard) return UiGameController::OpenPanelOverlay(PanelType::UpgradeInfo, /*isOpen=*/false);
    HighlightIfLocked(*heldCard, /*isHeld=*/true);
    if (!CanApplyUpgrade()) UiMainController::ShakeButton(held);
    const bool isPreviewOpen = UiGameController::PanelIsOpen(PanelType::UpgradeInfo);
    if (isPreviewOpen) return;
    UiGameController::OpenPanelOverlay(PanelType::UpgradeInfo, /*isOpen=*/true, /*resetPosition=*/true);
    UiGameController::PositionUpgradeInfoPanel(held->LocalPosition() + PREVIEW_OFFSET_FROM_CARD);
    if (PlayerController* selectedUnit = GameController::HitObj_Player())
        UiGameController::ChangeUpgradeInfo(selectedUnit);
}

bool UiInfoBarController::CanApplyUpgrade() {
    const PlayerController* unit = GameController::HitObj_Player();
    return unit && unit->CanUpgrade();
}

void UiInfoBarController::GlowSelectedUpgradeBtn(bool shouldGlow) {
    const Button* button = FindUpgradeButton(ActiveUpgradeButton());
    if (!button || button->glowSprite->Enabled() == shouldGlow) return;
    button->glowSprite->Enabled(shouldGlow);
    Tween::CancelAll(button->glowSprite->object);
    if (shouldGlow) Helper::AlphaTween(button->glowSprite, 0, 1, UPGRADE_CARD_GLOW_SECONDS);
}

/// Buys the next level for the selected unit.
void UiInfoBarController::ApplySelectedUpgrade(Object*) {
    PlayerController::ChosenUnit(GameController::HitObj_Player());
    PlayerController::LevelUp_Player();
    CloseUpgradeButtons();
    if (Lessons::Report(LessonEvent::UnitLevelBought)) SpellBookPage::AutoOpenSpellBook();
}

// ---- after a unit has gained a level

std::array<UISprite*, 4> UiInfoBarController::StatMarks() const {
    return {uiUpgradedHint_health, uiUpgradedHint_attack, uiUpgradedHint_defense, uiUpgradedHint_attackSpeed};
}

/// Shows a mark beside each stat that a new level has raised.
void UiInfoBarController::IsUpgraded(bool isHealthRaised, bool isAttackRaised, bool isDefenseRaised,
                                     bool isAttackSpeedRaised) {
    CloseAllHints();  // hides the marks of the previous level
    if (!InfoBarIsEnabled()) return;
    const bool isRaised[] = {isHealthRaised, isAttackRaised, isDefenseRaised, isAttackSpeedRaised};
    const auto marks = uiInfoBar->StatMarks();
    for (std::size_t i = 0; i < marks.size(); ++i)
        if (isRaised[i]) uiInfoBar->ShowStatMark(marks[i]);
}

/// Shows a mark beside a stat that has been raised. The mark moves up and down for a few seconds, and then fades out.
void UiInfoBarController::ShowStatMark(UISprite* markSprite) const {
    Object* markObject = markSprite->object;
    markSprite->Alpha(1);
    markObject->LocalScale(oriHintScale * STAT_MARK_START_SCALE);
    Tween::Scale(markObject, oriHintScale, STAT_MARK_GROW_SECONDS, {.ease = TweenType::easeInOutBack});
    Tween::MoveLocalY(markObject, oriHintPosY + STAT_MARK_BOB_HEIGHT, STAT_MARK_BOB_SECONDS,
                      {.ease = TweenType::linear, .loopType = TweenType::pingPong});
    TweenOptions options{.delay = STAT_MARK_VISIBLE_SECONDS};
    // At the end, stops the mark and moves it back to its place.
    options.then = WhileAlive(this, &UiInfoBarController::ResetHintItem, Ref(markSprite));
    Helper::AlphaTween(markSprite, 1, 0, STAT_MARK_FADE_SECONDS, options);
}
void UiInfoBarController::ResetHintItem(Ref<UISprite> markSprite) const {
    Tween::CancelAll(markSprite->object);
    markSprite->Alpha(0);
    Helper::reposLocalY(markSprite->object, oriHintPosY);
    markSprite->object->LocalScale(oriHintScale);
}
void UiInfoBarController::CloseAllHints() {
    if (!uiInfoBar) return;
    for (UISprite* markSprite : uiInfoBar->StatMarks()) uiInfoBar->ResetHintItem(markSprite);
}

float UiInfoBarController::EmitLevelUpEffect() {
    if (!uiInfoBar) return 0;
    const vec3 offset = SPARKLES_OFFSET_FROM_RANK / UiGameController::ScaleRatio();  // from interface to world units
    const vec3 sparklesPosition = uiInfoBar->levelRank->object->Position() + offset;
    const ParticleController* sparkles =
        ParticleController::Emit(ParticleController::Type::Sparkling, sparklesPosition);
    return sparkles ? sparkles->ParticleEmitTime() : 0;
}
