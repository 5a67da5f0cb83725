#pragma once

#include <array>

#include "core/CachedTransformObject.h"

class BatchUIButtonColor;
class ParticleHandler;
class UILabel;
class UISprite;
class UiAnimateController;

/// The panel after a victory. It shows the stars one by one, or the score of the endless level. The result is saved as
/// soon as the panel opens.
class UiVictoryController final : public CachedTransformObject {
public:
    static constexpr const char* STR_HIGH_SCORE = "HIGH SCORE: ";
    static constexpr const char* STR_NEW_HIGH_SCORE = "NEW HIGH SCORE!";

    inline static Ref<UiVictoryController> uiVictory;

    /// Saves the result of the battle and starts to show it.
    static void Init();
    /// Stops the animations of the panel. Does not close the panel itself.
    static void Close();

    void OnCreated() override;

private:
    /// One of the three stars of a story level, with its effects.
    struct Star {
        Ref<UISprite> star;
        Ref<UISprite> shadow;  // an empty outline, where the star appears if the player has won it
        Ref<UiAnimateController> shine;
        Ref<ParticleHandler> particles;
        vec3 scale{1};                // full size of the star
        const char* sound = nullptr;  // played when the star appears
    };

    void ActualInit();
    void ActualClose();
    void HideAll();

    void PopRibbon();
    void PlayVictoryShine();
    void PopPortrait();
    void PopWings();
    void PopScrolls();
    void DoneScrolls();

    void ShowEndlessScore();
    void ShowStars();
    /// Shows the only star of a challenge.
    void PopStarC();
    /// Shows one of the stars of a story level.
    void PopStoryStar(int index);
    static void AnimateStarPop(UISprite* star, vec3 finalScale);
    enum class Repeat { No, Yes };
    void PlayShine(int index, Repeat repeat);
    void GlowLoop();
    void GlowLoop2();
    void FadeInAndOut(UISprite* glowSprite, float minAlpha, void (UiVictoryController::*repeat)());

    Ref<UILabel> endlessScore, endlessHighscore;
    Ref<Object> ribbon, scrolls;
    Ref<UISprite> portrait, leftWing, rightWing, glow, glow2;
    Ref<UiAnimateController> victoryShine;
    Ref<BatchUIButtonColor> restartBtnColor, quitBtnColor;
    Ref<UISprite> star1, star2, star3;  // the stars of a story level
    Ref<UISprite> starC;                // the only star of a challenge
    Ref<UISprite> star1Shadow, star2Shadow, star3Shadow;
    Ref<UiAnimateController> star1Shine, star2Shine, star3Shine;
    Ref<ParticleHandler> starParticle1, starParticle2, starParticle3;

    std::array<Star, 3> stars;
    vec3 challengeStarScale{1}, portraitScale{1};
    DESCRIBE(UiVictoryController, (CachedTransformObject), endlessScore, endlessHighscore, ribbon, scrolls, portrait,
             leftWing, rightWing, glow, glow2, victoryShine, restartBtnColor, quitBtnColor, star1, star2, star3, starC,
             star1Shadow, star2Shadow, star3Shadow, star1Shine, star2Shine, star3Shine, starParticle1, starParticle2,
             starParticle3)
};
