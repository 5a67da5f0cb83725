#pragma once

#include <array>
#include <optional>
#include <vector>

#include "core/CachedTransformObject.h"

class UIPanel;
class UISprite;

/// The bar that shows the summoner's experience, and the three stars that she earns with it. When the value changes, a
/// mark at the end of the bar shows the difference first, and then the bar moves. Hidden in battles without experience.
class UiGame_ExpBarController final : public CachedTransformObject {
public:
    struct StarSprite {
        Ref<Object> holder, starContainer;  // the holder is moved along the bar, the container wobbles
        Ref<UISprite> starSprite, glowSprite;
        DESCRIBE(StarSprite, (), holder, starContainer, starSprite, glowSprite)
    };

    inline static Ref<UiGame_ExpBarController> uiExpBar;

    static void Show(bool isVisible);
    /// Places the stars on the bar: 0 is its start, 1 its end. A star with the value 0 keeps its position.
    static void SetStarValues(float value0, float value1, float value2);
    /// Sets the value of the bar, from 0 to 1. If the bar is still moving, only the latest value is kept.
    static void UpdateExpBar(float value);
    /// Shows a star that rises from an enemy that has brought extra experience.
    static void ShowAddExpStar(vec3 enemyPosition);
    static UIPanel* PanelComp();
    /// Resets the bar for the next battle.
    static void ForgetBattle();

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void OnExpChanged();

    struct StarScore {
        float score = 0;
        bool activated = false;
    };
    struct ActiveAddExpStar {
        Ref<UISprite> star;
        vec3 pivot{0};
        float startTime = 0;
    };

    void CheckExpValueAddQueue();
    /// Sets a new value. Only marks the difference at the end of the bar; the bar moves later.
    void MainExpValue(float value);
    /// Moves the bar to this value, and removes the mark.
    void TempExpValue(float value);
    /// Draws the bar at this value. Called in each frame while the bar moves.
    void DrawBarAt(float value);
    void StarActivate(std::size_t index, bool isReached);
    void ResetTempBarScale();
    static void ReposStar(const ActiveAddExpStar& star);
    void DisableAddExpStar(Ref<UISprite> star);

    std::vector<StarSprite> starSprites;
    Ref<UISprite> mainBar, tempBar, background;  // `tempBar` marks the change at the end of `mainBar`
    std::vector<Ref<UISprite>> addExpStars;

    Ref<UIPanel> _panelComp;
    float initBarLength = 0;
    vec3 initBarScale{0}, initBarPos{0}, addExpStarScale{1};
    std::array<StarScore, 3> starScores;
    std::vector<ActiveAddExpStar> activeAddExpStars;
    float mainBuffer = 0;                        // seconds until the bar moves to the new value; 0 if there is none
    float _mainExpValue = 0, _tempExpValue = 0;  // the latest value, and the value to which the bar has moved
    std::optional<float> nextExpValue;           // waits until the bar has stopped
    DESCRIBE(UiGame_ExpBarController, (CachedTransformObject), starSprites, mainBar, tempBar, background, addExpStars,
             _mainExpValue, _tempExpValue)
};
