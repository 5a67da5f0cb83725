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
constexpr float SHINE_DELAY_SECONDS = 0.4f;  // from the appearance of a star to its first shine
/// From the appearance of the third star until all stars begin to shine in turn. The duration of one shine is added.
constexpr float SHINE_LOOP_DELAY_SECONDS = 2.4f;
constexpr float SECONDS_BETWEEN_STARS_IN_TURN = 0.4f;

constexpr float RIBBON_GROW_SECONDS = 0.3f, SECONDS_BETWEEN_RIBBON_SHINES = 1.5f, SECONDS_BETWEEN_STAR_SHINES = 2;
constexpr float PORTRAIT_GROW_SECONDS = 0.2f;
constexpr float GLOW_FADE_SECONDS = 2;
constexpr float FOLDED_WING_ANGLE = -60, RAISED_WING_ANGLE = 20;  // degrees
constexpr float WING_RAISE_SECONDS = 0.2f, WING_RETURN_SECONDS = 0.3f;
constexpr float STAR_GROW_SECONDS = 0.1f, STAR_SHRINK_SECONDS = 0.2f;
}  // namespace

/// Collects the parts of each star, and stores the final sizes of the pictures that will pop up.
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

/// Starts the animations with which the result appears, and saves the result.
void UiVictoryController::ActualInit() {
    ActualClose();  // stops the animations of the last victory
    HideAll();
    PopRibbon();
    CallLater(&UiVictoryController::PopPortrait, PORTRAIT_DELAY_SECONDS);
    CallLater(&UiVictoryController::PopWings, WINGS_DELAY_SECONDS);
    CallLater(&UiVictoryController::PopScrolls, VICTORY_SCROLLS_DELAY_SECONDS);
    if (SceneInfoController::isEndless())
        ShowEndlessScore();
    else
        ShowStars();
    GameController::SaveResult();
}

/// Hides everything that will appear in the animations.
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
    // Has an effect only at the first victory: pressed buttons then keep their colour until the panel has unrolled.
    restartBtnColor->Enabled(false);
    quitBtnColor->Enabled(false);
}

/// Stops the animations and particles of the panel. The function does not hide the panel.
void UiVictoryController::ActualClose() {
    CancelCalls();  // animations that would start later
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

/// Lets the ribbon with the word "Victory" appear. Afterwards a light runs over the ribbon again and again.
void UiVictoryController::PopRibbon() {
    ribbon->Active(true);
    victoryShine->Sprite()->Alpha(0);
    PopUp::Grow(ribbon, /*size=*/vec3{1}, /*startShare=*/0.5f, RIBBON_GROW_SECONDS);
    CallLater(&UiVictoryController::PlayVictoryShine, RIBBON_GROW_SECONDS);
}
void UiVictoryController::PlayVictoryShine() {
    victoryShine->Sprite()->Alpha(1);
    victoryShine->Play(/*shouldLoop=*/false);
    CallLater(&UiVictoryController::PlayVictoryShine, victoryShine->time() + SECONDS_BETWEEN_RIBBON_SHINES);
}

void UiVictoryController::PopPortrait() {
    portrait->Alpha(1);
    PopUp::Grow(portrait->object, portraitScale, /*startShare=*/0.5f, PORTRAIT_GROW_SECONDS);
}

/// Unfolds the wings beside the portrait. They swing a little too far, and then back.
void UiVictoryController::PopWings() {
    // The second tween waits until the first one has ended.
    const TweenOptions raiseOptions{.ease = TweenType::easeInOutQuad};
    const TweenOptions returnOptions{.ease = TweenType::easeOutBack, .delay = WING_RAISE_SECONDS};
    for (UISprite* wing : {leftWing.Get(), rightWing.Get()}) {
        wing->Alpha(1);
        Helper::rerotateZ(wing->object, FOLDED_WING_ANGLE);
        Tween::TurnZ(wing->object, RAISED_WING_ANGLE, WING_RAISE_SECONDS, raiseOptions);
        Tween::TurnZ(wing->object, 0, WING_RETURN_SECONDS, returnOptions);
    }
}

/// Unrolls the paper with the buttons, and shows the score or the empty outlines of the stars on it.
void UiVictoryController::PopScrolls() {
    scrolls->Active(true);
    UiGameOverController::SetVictoryModeLabel();  // writes the difficulty on the paper
    if (SceneInfoController::isEndless()) {
        endlessScore->Alpha(1);
        endlessHighscore->Alpha(1);
    } else {
        const bool isChallenge = MainController::Mode() == SceneInfoData::Mode::Challenge;
        for (const Star& star : stars) {
            const bool isMiddleStar = star.shadow == star2Shadow;
            const bool hasOutline = isMiddleStar || !isChallenge;  // the only star of a challenge is in the middle
            star.shadow->Alpha(hasOutline ? 1 : 0);
        }
    }
    PopUp::Unroll(scrolls, TweenType::easeOutQuad, WhileAlive(this, &UiVictoryController::DoneScrolls));
}
void UiVictoryController::DoneScrolls() {
    restartBtnColor->Enabled(true);
    quitBtnColor->Enabled(true);
}

// ---- stars and score

/// Writes the score of an endless battle. Below it stands the high score, or that this score is a new one.
void UiVictoryController::ShowEndlessScore() {
    const EndlessModeHandler* endless = EndlessModeHandler::Instance();
    const int score = endless ? endless->TotalScore() : 0, highScore = SaveDataController::EndlessHighscore();
    // A new high score has already been recorded during the battle, so both numbers are equal then.
    const bool isNewHighScore = score >= highScore;
    endlessHighscore->text = Localized(isNewHighScore ? STR_NEW_HIGH_SCORE : STR_HIGH_SCORE);
    if (!isNewHighScore) endlessHighscore->text += std::to_string(highScore);
    endlessScore->text = std::to_string(score);
}

/// Shows the stars that the player has won, one after another.
void UiVictoryController::ShowStars() {
    for (const Star& star : stars) star.particles->Enabled(true);
    // Two lights behind the portrait fade in and out, again and again.
    CallLater(&UiVictoryController::GlowLoop, GLOW_DELAY_SECONDS);
    CallLater(&UiVictoryController::GlowLoop2, GLOW_DELAY_SECONDS);
    if (MainController::Mode() == SceneInfoData::Mode::Challenge) {
        CallLater(&UiVictoryController::PopStarC, FIRST_STAR_DELAY_SECONDS);  // a challenge has only one star
        return;
    }
    const int wonStarCount = GameController::StarScores();
    for (int i = 0; i < wonStarCount; ++i) CallLater(&UiVictoryController::PopStoryStar, STAR_DELAYS[i], i);
}

/// Shows the only star of a challenge. It sounds like the first star of a story level. But it lies in the middle, so it
/// uses the particles and the shine of the second one.
void UiVictoryController::PopStarC() {
    constexpr int middleStarIndex = 1;
    MainController::PlayAudio_SoundEffect_UI(stars.front().sound);
    starC->Alpha(1);
    stars[middleStarIndex].particles->Emit(/*disableAfterwards=*/false);
    AnimateStarPop(starC, challengeStarScale);
    CallLater(&UiVictoryController::PlayShine, SHINE_DELAY_SECONDS, middleStarIndex, Repeat::Yes);
}

/// Shows one of the stars that the player has won in a story level.
void UiVictoryController::PopStoryStar(int index) {
    const Star& star = stars[index];
    MainController::PlayAudio_SoundEffect_UI(star.sound);
    star.star->Alpha(1);
    star.particles->Emit(/*disableAfterwards=*/false);
    AnimateStarPop(star.star, star.scale);
    CallLater(&UiVictoryController::PlayShine, SHINE_DELAY_SECONDS, index, Repeat::No);  // the star shines once

    // After the third star, all stars begin to shine in turn. PlayShine then repeats the shine of each star.
    const bool isThirdStar = index == 2;
    if (!isThirdStar) return;
    const float shineSeconds = stars.front().shine->time();
    const float shineLoopDelay = shineSeconds + SHINE_LOOP_DELAY_SECONDS;
    for (int i = 0; i < std::ssize(stars); ++i) {
        const float delay = shineLoopDelay + SECONDS_BETWEEN_STARS_IN_TURN * static_cast<float>(i);
        CallLater(&UiVictoryController::PlayShine, delay, i, Repeat::Yes);
    }
}

/// Lets a star grow beyond its final size, and then shrink to this size.
void UiVictoryController::AnimateStarPop(UISprite* star, vec3 finalScale) {
    Tween::CancelAll(star->object);
    star->object->LocalScale(finalScale * 0.7f);
    // The second tween waits until the first one has ended.
    const TweenOptions growOptions{.ease = TweenType::easeOutQuad};
    const TweenOptions shrinkOptions{.ease = TweenType::easeOutBack, .delay = STAR_GROW_SECONDS};
    Tween::Scale(star->object, finalScale * 1.3f, STAR_GROW_SECONDS, growOptions);
    Tween::Scale(star->object, finalScale, STAR_SHRINK_SECONDS, shrinkOptions);
}

/// Lets a glint move across a star, once or again and again.
void UiVictoryController::PlayShine(int index, Repeat repeat) {
    UiAnimateController* shine = stars[index].shine;
    shine->Sprite()->Alpha(1);
    shine->Play(/*shouldLoop=*/false);
    if (repeat == Repeat::No) return;
    CallLater(&UiVictoryController::PlayShine, shine->time() + SECONDS_BETWEEN_STAR_SHINES, index, Repeat::Yes);
}

// The first light only fades to half its brightness, the second one fades out entirely.
void UiVictoryController::GlowLoop() { FadeInAndOut(glow, 0.5f, &UiVictoryController::GlowLoop); }
void UiVictoryController::GlowLoop2() { FadeInAndOut(glow2, 0, &UiVictoryController::GlowLoop2); }

/// Fades a light in, and then out to `minAlpha`. Calls `repeat` at the end.
void UiVictoryController::FadeInAndOut(UISprite* glowSprite, float minAlpha, void (UiVictoryController::*repeat)()) {
    Helper::AlphaTween(glowSprite, glowSprite->Alpha(), 1, GLOW_FADE_SECONDS);
    TweenOptions fadeOutOptions{.ease = TweenType::easeInOutQuad, .delay = GLOW_FADE_SECONDS};
    fadeOutOptions.then = WhileAlive(this, repeat);
    Helper::AlphaTween(glowSprite, 1, minAlpha, GLOW_FADE_SECONDS, fadeOutOptions);
}
