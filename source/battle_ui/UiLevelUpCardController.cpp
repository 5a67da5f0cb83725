#include "battle_ui/UiLevelUpCardController.h"

#include "battle_ui/UiGameController.h"
#include "battle_ui/UnitCard.h"
#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"

DESCRIBED_BEHAVIOUR(UiLevelUpCardController);
DESCRIBED_BEHAVIOUR(UiLevelUpCardHandler);

using PanelType = Panel::PanelType;

namespace {
constexpr vec3 initCardWhiteScale{190, 280, 0};
constexpr vec3 LEVEL_UP_CARD_POSITION{512, -384, 0};
constexpr float CARD_VISIBLE_SECONDS = 1.2f, CARD_FLY_SECONDS = 0.25f, CARD_NARROW_SECONDS = 0.2f,
                LIGHT_FADE_IN_SECONDS = 0.1f;
constexpr float NARROW_CARD_FACTOR = 0.7f;
constexpr vec3 GLINT_START_SCALE{2764.8f, 1228.8f, 0};

// How long the quick part of ScaleFastThenSlow takes to begin, and to end.
constexpr float FAST_SCALING_START_SECONDS = 0.05f, FAST_SCALING_END_SECONDS = 0.2f;

/// Brings a part quickly to 1.1 times its final size, and then slowly to its final size.
void ScaleFastThenSlow(Object* part, vec3 finalScale, TweenType ease = TweenType::notUsed) {
    Tween::Scale(part, finalScale * 1.1f, 0.15f,
                 {.ease = ease, .delay = FAST_SCALING_START_SECONDS, .isRealTime = true});
    Tween::Scale(part, finalScale, 1, {.delay = FAST_SCALING_END_SECONDS, .isRealTime = true});
}
}  // namespace

void UiLevelUpCardController::OnCreated() {
    uiLevelupCard = this;
    PlayerController::onLevelUpStep.Add(this, &UiLevelUpCardController::OnLevelUp);
    initCardSpriteScale = cardSprite->object->LocalScale();
    HideAndReset();
}

/// Called at each step of a unit's level-up. Shows the card of the new level on a dark background, and later removes
/// the background.
void UiLevelUpCardController::OnLevelUp(PlayerController* unit, PlayerController::LevelUpStep step) {
    using Step = PlayerController::LevelUpStep;
    if (unit->IsSummoner()) return;  // she gains her levels without this card

    // `Bought`: the player has paid. This object is still inactive and cannot run a sequence, so another object does.
    if (step == Step::Bought) UiGameController::GetController()->Start(DarkenAndShowCard(unit));

    // `Shows`: the card has gone, and an animation of the unit begins. The dark background disappears, unless the pause
    // menu is open and needs it.
    if (step == Step::Shows && !UiGameController::PanelIsOpen(PanelType::Setting))
        UiGameController::BlackScreenFadeOut();
}

/// Darkens the battle, and then shows the card of the unit whose next level has been bought.
Sequence UiLevelUpCardController::DarkenAndShowCard(Ref<PlayerController> unit) {
    co_await NextFrame();
    UiGameController::BlackScreenFadeIn();
    co_await Seconds(0.2f);
    LevelUp(unit, unit->Level());
}

/// Shows the card for the unit's next level. While another card is visible, the unit waits.
void UiLevelUpCardController::LevelUp(PlayerController* unit, int currentLevel) {
    UiLevelUpCardController* card = uiLevelupCard;
    if (!card || GameController::HasEnded()) {  // nothing to show, but the level is paid for
        unit->LevelUpPlayer();
        return;
    }
    const bool isAnotherCardVisible = card->isLevellingUp;
    if (isAnotherCardVisible) return card->waitingUnits.Add(unit);

    UiGameController::OpenPanelOverlay(PanelType::LevelUpCard, /*isOpen=*/true, /*resetPosition=*/true);
    card->HideAndReset();
    const int nextLevelCard = currentLevel;  // the cards are numbered from 0, but the levels from 1
    card->cardSprite->texture = UnitCard::LoadTexture(unit->classType, nextLevelCard);
    card->chosenPlayer = unit;
    card->DrawStart();
}

/// Pauses the battle and starts the animation of the card.
void UiLevelUpCardController::DrawStart() {
    isLevellingUp = true;
    GameController::PauseGame(/*pauseAudio=*/true);
    MainController::PlayAudio_SoundEffect_UI("SFX_LevelUp_Card_" + ToText(chosenPlayer->unitCategory));
    FadeLight(0, 1, LIGHT_FADE_IN_SECONDS);  // the light behind the card
    AnimateStreak();
    AnimateGlint();
    AnimateCard();
    CallLater(&UiLevelUpCardController::DrawEnd, RealSeconds(CARD_VISIBLE_SECONDS));
}

void UiLevelUpCardController::FadeLight(float fromAlpha, float toAlpha, float seconds) const {
    Tween::Value(light->object, fromAlpha, toAlpha, seconds, [light = light](float alpha) { light->alpha = alpha; },
                 {.isRealTime = true});
}

/// Lets a white streak flash across the screen. Its tweens run in real time, because the battle is paused.
void UiLevelUpCardController::AnimateStreak() {
    Object* streak = whiteFlash->object;
    streak->Active(true);
    streak->LocalScale({100, 0, 0});
    Tween::Scale(streak, {2000, 60, 0}, 0.1f, {.delay = 0.1f, .isRealTime = true});
    Tween::ScaleY(streak, 0, 0.2f, {.delay = 0.2f, .isRealTime = true});
}

/// Shows a white flash (cardWhite2). At first, the flash is larger than the screen. It quickly shrinks to the size of
/// the card.
void UiLevelUpCardController::AnimateGlint() {
    Object* flash = cardWhite2->object;
    flash->Active(true);
    flash->LocalScale(GLINT_START_SCALE);
    ScaleFastThenSlow(flash, initCardWhiteScale, TweenType::easeOutQuad);

    // The flash is only visible while it shrinks fast.
    cardWhite2->Alpha(0);
    CallLater([this] { cardWhite2->Alpha(1); }, RealSeconds(FAST_SCALING_START_SECONDS));
    CallLater([this] { cardWhite2->Alpha(0); }, RealSeconds(FAST_SCALING_END_SECONDS));
}

/// Shows the card behind a white copy that fades out. The tweens run in real time, because the battle is paused.
void UiLevelUpCardController::AnimateCard() {
    for (Object* part : {cardWhite->object, cardSprite->object}) {
        const vec3 finalScale = part == cardSprite->object ? initCardSpriteScale : initCardWhiteScale;
        part->Active(true);
        part->LocalScale(finalScale * 0.9f);
        ScaleFastThenSlow(part, finalScale);  // grows a little too large, and then shrinks to its final size
    }
    cardWhite->Alpha(1);
    Helper::AlphaTween(cardWhite, 1, 0, 0.5f, {.ease = TweenType::easeInOutQuint, .delay = 0.1f, .isRealTime = true});
}

/// Lets the card fly up off the screen, while it becomes narrower and white. The tweens run in real time, because the
/// battle is paused.
void UiLevelUpCardController::DrawEnd() {
    FadeLight(1, 0, CARD_FLY_SECONDS);  // the light behind the card

    // Moves the card together with `cardWhite`, the white picture in front of it.
    const float yAboveScreen = cardSprite->object->LocalScale().y;  // one card height above the screen's upper edge
    TweenOptions realTimeOptions{.ease = TweenType::easeInQuint, .isRealTime = true};
    Tween::MoveLocalY(cardWhite->object, yAboveScreen, CARD_FLY_SECONDS, realTimeOptions);
    realTimeOptions.then = WhileAlive(this, &UiLevelUpCardController::PostLevelUp);
    Tween::MoveLocalY(cardSprite->object, yAboveScreen, CARD_FLY_SECONDS, realTimeOptions);

    realTimeOptions = {.ease = TweenType::easeInQuad, .isRealTime = true};
    Tween::ScaleX(cardSprite->object, NARROW_CARD_FACTOR * initCardSpriteScale.x, CARD_NARROW_SECONDS, realTimeOptions);
    Tween::ScaleX(cardWhite->object, NARROW_CARD_FACTOR * initCardWhiteScale.x, CARD_NARROW_SECONDS, realTimeOptions);
    Helper::AlphaTween(cardWhite, 0, 1, CARD_NARROW_SECONDS, realTimeOptions);
}

/// Called when the card has gone. Continues the battle and gives the unit its level. Then shows the next card, if
/// another unit is waiting. The pause menu, if open, keeps the battle paused.
void UiLevelUpCardController::PostLevelUp() {
    cardSprite->texture = nullptr;
    HideAndReset();
    UiGameController::OpenPanelOverlay(PanelType::LevelUpCard, /*isOpen=*/false);
    if (!UiGameController::PanelIsOpen(PanelType::Setting)) GameController::UnpauseGame(/*resumeAudio=*/true);
    isLevellingUp = false;
    // The player may have left the battle in the meantime.
    if (chosenPlayer) chosenPlayer->LevelUpPlayer();
    chosenPlayer = nullptr;

    PlayerController* next = waitingUnits.First();
    waitingUnits.Remove(next);               // does nothing if no unit is waiting
    if (next) LevelUp(next, next->Level());  // shows the card of this unit
}

/// Hides the card, its white copy (cardWhite), the glint (cardWhite2) and the streak of light (whiteFlash), and moves
/// them back to the middle of the screen.
void UiLevelUpCardController::HideAndReset() {
    for (Object* part : {cardSprite->object, cardWhite->object, cardWhite2->object, whiteFlash->object}) {
        Tween::CancelAll(part);
        part->LocalPosition(LEVEL_UP_CARD_POSITION);
        part->Active(false);
    }
    cardSprite->object->LocalScale(initCardSpriteScale);  // the other parts get their scale when they appear again
}
