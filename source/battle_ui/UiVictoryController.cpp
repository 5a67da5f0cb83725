#include "battle_ui/UiVictoryController.h"

#include "battle_ui/PopUp.h"
#include "battle_ui/UiGameOverController.h"
#include "battlefield/EndlessModeHandler.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/BatchUIButtonColor.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/ParticleHandler.h"
#include "core/UiAnimateController.h"
#include "engine/interface/Interface.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(UiVictoryController);

namespace {
// Seconds after the panel has opened.
constexpr float PORTRAIT_DELAY_SECONDS = 0.1f, WINGS_DELAY_SECONDS = 0.15f, VICTORY_SCROLLS_DELAY_SECONDS = 0.35f,
                GLOW_DELAY_SECONDS = 0.5f, FIRST_STAR_DELAY_SECONDS = 1;
constexpr float STAR_DELAYS[] = {FIRST_STAR_DELAY_SECONDS, 1.4f, 2.2f};
// Seconds after a star has appeared.
constexpr float SHINE_DELAY_SECONDS = 0.4f;
constexpr float SECOND_SHINE_DELAY_SECONDS = 2.4f;

constexpr float RIBBON_GROW_SECONDS = 0.3f, SECONDS_BETWEEN_RIBBON_SHINES = 1.5f, SECONDS_BETWEEN_STAR_SHINES = 2;
constexpr float PORTRAIT_GROW_SECONDS = 0.2f;
constexpr float GLOW_FADE_SECONDS = 2;
}  // namespace

void UiVictoryController::OnCreated() {
    uiVictory = this;
    stars = {Star{star1, star1Shadow, star1Shine, starParticle1, star1->object->LocalScale(), "SFX_WinStar1"},
             Star{star2, star2Shadow, star2Shine, starParticle2, star2->object->LocalScale(), "SFX_WinStar2"},
             Star{star3, star3Shadow, star3Shine, starParticle3, star3->object->LocalScale(), "SFX_WinStar3"}};
    challengeStarScale = starC->object->LocalScale();
    portraitScale = portrait->object->LocalScale();
}

void UiVictoryController::Init() {
    if (uiVictory) uiVictory->ActualInit();
}
void UiVictoryController::Close() {
    if (uiVictory) uiVictory->ActualClose();
}

/// Starts the animations with which the result appears.
void UiVictoryController::ActualInit() {
    ActualClose();
    HideAll();
    PopRibbon();
    CallLater(&UiVictoryController::PopPortrait, PORTRAIT_DELAY_SECONDS);
    CallLater(&UiVictoryController::PopWings, WINGS_DELAY_SECONDS);
    CallLater(&UiVictoryController::PopScrolls, VICTORY_SCROLLS_DELAY_SECONDS);
    if (SceneInfoController::isEndless())
        ShowEndlessScore();
    else
        ShowStars();
    // Saves the result now, because the player can leave while it is still being shown.
    GameController::SaveResult();
}

void UiVictoryController::HideAll() {
    ribbon->Active(false);
    scrolls->Active(false);
    for (UISprite* sprite : {portrait.Get(), leftWing.Get(), rightWing.Get(), starC.Get(), glow.Get(), glow2.Get()})
        sprite->Alpha(0);
    for (const Star& star : stars) {
        star.star->Alpha(0);
        star.shadow->Alpha(0);
        star.shine->Sprite()->Alpha(0);
    }
    endlessScore->Alpha(0);
    endlessHighscore->Alpha(0);
    restartBtnColor->Enabled(false);
    quitBtnColor->Enabled(false);
}

/// Stops the animations of the panel, also those that have not started yet. The panel itself stays open.
void UiVictoryController::ActualClose() {
    CancelCalls();
    Tween::CancelAll(object);
    Tween::CancelAll(ribbon);
    Tween::CancelAll(scrolls);
    for (const UISprite* sprite :
         {portrait.Get(), leftWing.Get(), rightWing.Get(), starC.Get(), glow.Get(), glow2.Get()})
        Tween::CancelAll(sprite->object);
    for (const Star& star : stars) {
        Tween::CancelAll(star.star->object);
        star.particles->Enabled(false);
    }
}

// ---- the panel

void UiVictoryController::PopRibbon() {
    ribbon->Active(true);
    victoryShine->Sprite()->Alpha(0);
    PopUp::Grow(ribbon, vec3{1}, 0.5f, RIBBON_GROW_SECONDS);
    CallLater(&UiVictoryController::PlayVictoryShine, RIBBON_GROW_SECONDS);
}
void UiVictoryController::PlayVictoryShine() {
    victoryShine->Sprite()->Alpha(1);
    victoryShine->Play(/*shouldLoop=*/false);
    CallLater(&UiVictoryController::PlayVictoryShine, victoryShine->time() + SECONDS_BETWEEN_RIBBON_SHINES);
}

void UiVictoryController::PopPortrait() {
    portrait->Alpha(1);
    PopUp::Grow(portrait->object, portraitScale, 0.5f, PORTRAIT_GROW_SECONDS);
}

void UiVictoryController::PopWings() {
    for (UISprite* wing : {leftWing.Get(), rightWing.Get()}) {
        wing->Alpha(1);
        Helper::rerotateZ(wing->object, -60);
        Tween::TurnZ(wing->object, 20, 0.2f, Instant::Hash(TweenType::easeInOutQuad));
        Tween::TurnZ(wing->object, 0, 0.3f, Instant::Hash(TweenType::easeOutBack, 0.2f));
    }
}

/// Unrolls the scroll with the score, or with the empty outlines of the stars.
void UiVictoryController::PopScrolls() {
    scrolls->Active(true);
    UiGameOverController::SetVictoryModeLabel();
    if (SceneInfoController::isEndless()) {
        endlessScore->Alpha(1);
        endlessHighscore->Alpha(1);
    } else {
        const bool isChallenge = MainController::Mode() == SceneInfoData::Mode::Challenge;
        for (const Star& star : stars) star.shadow->Alpha(!isChallenge || star.shadow == star2Shadow ? 1 : 0);
    }
    PopUp::Unroll(scrolls, TweenType::easeOutQuad, WhileAlive(this, &UiVictoryController::DoneScrolls));
}
void UiVictoryController::DoneScrolls() {
    restartBtnColor->Enabled(true);
    quitBtnColor->Enabled(true);
}

// ---- stars and score

void UiVictoryController::ShowEndlessScore() {
    const EndlessModeHandler* endless = EndlessModeHandler::Instance();
    const int score = endless ? endless->TotalScore() : 0, highScore = SaveDataController::EndlessHighscore();
    const bool isNewHighScore = score >= highScore;
    endlessHighscore->text = Localized(isNewHighScore ? STR_NEW_HIGH_SCORE : STR_HIGH_SCORE);
    if (!isNewHighScore) endlessHighscore->text += std::to_string(highScore);
    endlessScore->text = std::to_string(score);
}

/// Shows the stars that the player has won, one after another.
void UiVictoryController::ShowStars() {
    for (const Star& star : stars) star.particles->Enabled(true);
    CallLater(&UiVictoryController::GlowLoop, GLOW_DELAY_SECONDS);
    CallLater(&UiVictoryController::GlowLoop2, GLOW_DELAY_SECONDS);
    if (MainController::Mode() == SceneInfoData::Mode::Challenge) {
        CallLater(&UiVictoryController::PopStarC, FIRST_STAR_DELAY_SECONDS);
        return;
    }
    const int wonStarCount = GameController::StarScores();
    for (int i = 0; i < wonStarCount; ++i) CallLater(&UiVictoryController::PopStar, STAR_DELAYS[i], i);
}

/// Shows the star of a challenge. It is the only one and lies in the middle, so it uses the effects of the second star.
void UiVictoryController::PopStarC() {
    MainController::PlayAudio_SoundEffect_UI(stars[0].sound);
    starC->Alpha(1);
    starParticle2->Emit(/*disableAfterwards=*/false);
    AnimateStarPop(starC, challengeStarScale);
    CallLater(&UiVictoryController::PlayShine, SHINE_DELAY_SECONDS, 1, Repeat::Yes);
}

/// Shows one of the stars that the player has won.
void UiVictoryController::PopStar(int index) {
    const Star& star = stars[index];
    MainController::PlayAudio_SoundEffect_UI(star.sound);
    star.star->Alpha(1);
    star.particles->Emit(/*disableAfterwards=*/false);
    AnimateStarPop(star.star, star.scale);
    CallLater(&UiVictoryController::PlayShine, SHINE_DELAY_SECONDS, index, Repeat::No);
    if (index != 2) return;
    // The third star means that all were won, so from now on they shine in turn.
    const float firstShineDelay = stars[0].shine->time() + SECOND_SHINE_DELAY_SECONDS;
    for (int i = 0; i < 3; ++i)
        CallLater(&UiVictoryController::PlayShine, firstShineDelay + SHINE_DELAY_SECONDS * static_cast<float>(i), i,
                  Repeat::Yes);
}

void UiVictoryController::AnimateStarPop(UISprite* star, vec3 finalScale) {
    Tween::CancelAll(star->object);
    star->object->LocalScale(finalScale * 0.7f);
    Tween::Scale(star->object, finalScale * 1.3f, 0.1f, Instant::Hash(TweenType::easeOutQuad));
    Tween::Scale(star->object, finalScale, 0.2f, Instant::Hash(TweenType::easeOutBack, 0.1f));
}

/// Lets a glint move across a star, once or again and again.
void UiVictoryController::PlayShine(int index, Repeat repeat) {
    UiAnimateController* shine = stars[index].shine;
    shine->Sprite()->Alpha(1);
    shine->Play(/*shouldLoop=*/false);
    if (repeat == Repeat::No) return;
    CallLater(&UiVictoryController::PlayShine, shine->time() + SECONDS_BETWEEN_STAR_SHINES, index, Repeat::Yes);
}

void UiVictoryController::GlowLoop() { FadeInAndOut(glow, 0.5f, &UiVictoryController::GlowLoop); }
void UiVictoryController::GlowLoop2() { FadeInAndOut(glow2, 0, &UiVictoryController::GlowLoop2); }
/// Lets a sprite glow once, and then calls `repeat`.
void UiVictoryController::FadeInAndOut(UISprite* glowSprite, float minAlpha, void (UiVictoryController::*repeat)()) {
    Helper::AlphaTween(glowSprite, glowSprite->Alpha(), 1, GLOW_FADE_SECONDS);
    TweenOptions options = Instant::Hash(TweenType::easeInOutQuad, GLOW_FADE_SECONDS);
    options.then = WhileAlive(this, repeat);
    Helper::AlphaTween(glowSprite, 1, minAlpha, GLOW_FADE_SECONDS, options);
}
