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
constexpr float PORTRAIT_AT = 0.1f, WINGS_AT = 0.15f, SCROLLS_AT = 0.35f, GLOW_AT = 0.5f, FIRST_STAR_AT = 1;
constexpr float STARS_AT[] = {FIRST_STAR_AT, 1.4f, 2.2f};
// Seconds after a star has appeared.
constexpr float SHINE_AFTER = 0.4f;
constexpr float SHINES_AGAIN_AFTER = 2.4f;

constexpr float RIBBON_TIME = 0.3f, RIBBON_SHINE_PAUSE = 1.5f, STAR_SHINE_PAUSE = 2;
constexpr float PORTRAIT_TIME = 0.2f;
constexpr float STARS_GLOW_TIME = 2;
}  // namespace

void UiVictoryController::OnCreated() {
    uiVictory = this;
    stars = {Star{star1, star1Shadow, star1Shine, starParticle1, star1->object->LocalScale(), "SFX_WinStar1"},
             Star{star2, star2Shadow, star2Shine, starParticle2, star2->object->LocalScale(), "SFX_WinStar2"},
             Star{star3, star3Shadow, star3Shine, starParticle3, star3->object->LocalScale(), "SFX_WinStar3"}};
    starCSize = starC->object->LocalScale();
    portraitSize = portrait->object->LocalScale();
}

void UiVictoryController::Init() {
    if (uiVictory) uiVictory->ActualInit();
}
void UiVictoryController::Close() {
    if (uiVictory) uiVictory->ActualClose();
}

void UiVictoryController::ActualInit() {
    ActualClose();
    HideAll();
    PopRibbon();
    CallLater(&UiVictoryController::PopPortrait, PORTRAIT_AT);
    CallLater(&UiVictoryController::PopWings, WINGS_AT);
    CallLater(&UiVictoryController::PopScrolls, SCROLLS_AT);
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
    for (UISprite* part : {portrait.Get(), leftWing.Get(), rightWing.Get(), starC.Get(), glow.Get(), glow2.Get()})
        part->Alpha(0);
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

void UiVictoryController::ActualClose() {
    CancelCalls();
    Tween::CancelAll(object);
    Tween::CancelAll(ribbon);
    Tween::CancelAll(scrolls);
    for (const UISprite* part : {portrait.Get(), leftWing.Get(), rightWing.Get(), starC.Get(), glow.Get(), glow2.Get()})
        Tween::CancelAll(part->object);
    for (const Star& star : stars) {
        Tween::CancelAll(star.star->object);
        star.particles->Enabled(false);
    }
}

// ---- the panel

void UiVictoryController::PopRibbon() {
    ribbon->Active(true);
    victoryShine->Sprite()->Alpha(0);
    PopUp::Grow(ribbon, vec3{1}, 0.5f, RIBBON_TIME);
    CallLater(&UiVictoryController::PlayVictoryShine, RIBBON_TIME);
}
void UiVictoryController::PlayVictoryShine() {
    victoryShine->Sprite()->Alpha(1);
    victoryShine->Play(false);
    CallLater(&UiVictoryController::PlayVictoryShine, victoryShine->time() + RIBBON_SHINE_PAUSE);
}

void UiVictoryController::PopPortrait() {
    portrait->Alpha(1);
    PopUp::Grow(portrait->object, portraitSize, 0.5f, PORTRAIT_TIME);
}

void UiVictoryController::PopWings() {
    for (UISprite* wing : {leftWing.Get(), rightWing.Get()}) {
        wing->Alpha(1);
        Helper::rerotateZ(wing->object, -60);
        Tween::TurnZ(wing->object, 20, 0.2f, Instant::Hash(TweenType::easeInOutQuad));
        Tween::TurnZ(wing->object, 0, 0.3f, Instant::Hash(TweenType::easeOutBack, 0.2f));
    }
}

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
    const int score = endless ? endless->TotalScore() : 0, best = SaveDataController::EndlessHighscore();
    const bool isBeaten = score >= best;
    endlessHighscore->text = Localized(isBeaten ? STR_NEW_HIGH_SCORE : STR_HIGH_SCORE);
    if (!isBeaten) endlessHighscore->text += std::to_string(best);
    endlessScore->text = std::to_string(score);
}

void UiVictoryController::ShowStars() {
    for (const Star& star : stars) star.particles->Enabled(true);
    CallLater(&UiVictoryController::GlowLoop, GLOW_AT);
    CallLater(&UiVictoryController::GlowLoop2, GLOW_AT);
    if (MainController::Mode() == SceneInfoData::Mode::Challenge) {
        CallLater(&UiVictoryController::PopStarC, FIRST_STAR_AT);
        return;
    }
    const int won = GameController::StarScores();
    for (int i = 0; i < won; ++i) CallLater(&UiVictoryController::PopStar, STARS_AT[i], i);
}

void UiVictoryController::PopStarC() {
    MainController::PlayAudio_SoundEffect_UI(stars[0].sound);
    starC->Alpha(1);
    starParticle2->Emit(false);
    Pop(starC, starCSize);
    CallLater(&UiVictoryController::PlayShine, SHINE_AFTER, 1, true);
}

void UiVictoryController::PopStar(int index) {
    const Star& star = stars[index];
    MainController::PlayAudio_SoundEffect_UI(star.sound);
    star.star->Alpha(1);
    star.particles->Emit(false);
    Pop(star.star, star.size);
    CallLater(&UiVictoryController::PlayShine, SHINE_AFTER, index, false);
    if (index != 2) return;
    // All three stars were won, so they shine in turn from now on.
    const float first = stars[0].shine->time() + SHINES_AGAIN_AFTER;
    for (int i = 0; i < 3; ++i)
        CallLater(&UiVictoryController::PlayShine, first + SHINE_AFTER * static_cast<float>(i), i, true);
}

void UiVictoryController::Pop(UISprite* star, vec3 size) {
    Tween::CancelAll(star->object);
    star->object->LocalScale(size * 0.7f);
    Tween::Scale(star->object, size * 1.3f, 0.1f, Instant::Hash(TweenType::easeOutQuad));
    Tween::Scale(star->object, size, 0.2f, Instant::Hash(TweenType::easeOutBack, 0.1f));
}

void UiVictoryController::PlayShine(int index, bool loop) {
    UiAnimateController* shine = stars[index].shine;
    shine->Sprite()->Alpha(1);
    shine->Play(false);
    if (loop) CallLater(&UiVictoryController::PlayShine, shine->time() + STAR_SHINE_PAUSE, index, true);
}

void UiVictoryController::GlowLoop() { Glow(glow, 0.5f, &UiVictoryController::GlowLoop); }
void UiVictoryController::GlowLoop2() { Glow(glow2, 0, &UiVictoryController::GlowLoop2); }
void UiVictoryController::Glow(UISprite* light, float dimmest, void (UiVictoryController::*again)()) {
    Helper::AlphaTween(light, light->Alpha(), 1, STARS_GLOW_TIME);
    TweenOptions options = Instant::Hash(TweenType::easeInOutQuad, STARS_GLOW_TIME);
    options.then = WhileAlive(this, again);
    Helper::AlphaTween(light, 1, dimmest, STARS_GLOW_TIME, options);
}
