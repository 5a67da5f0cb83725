#pragma once

#include <array>
#include <optional>
#include <vector>

#include "core/CachedTransformObject.h"

class UIPanel;
class UISprite;

/// The bar that shows the summoner's experience, with the three stars that she earns with it. When the experience
/// changes, a colored mark first shows how far the bar will move. The bar itself moves a moment later.
class UiGame_ExpBarController final : public CachedTransformObject {
public:
    struct StarSprite {
        Ref<Object> holder;         // contains all parts of the star; moving it moves the star along the bar
        Ref<Object> starContainer;  // contains the star's images, and wobbles when the bar has grown to the star
        Ref<UISprite> starSprite, glowSprite;
        DESCRIBE(StarSprite, (), holder, starContainer, starSprite, glowSprite)
    };

    inline static Ref<UiGame_ExpBarController> uiExpBar;

    static void Show(bool isVisible);
    /// Places the three stars on the bar. Each value is a position from 0, the start of the bar, to 1, its end. A star
    /// with the value 0 is not moved.
    static void SetStarValues(float value0, float value1, float value2);
    /// Sets the value of the bar, from 0 (empty) to 1 (full). While the bar is moving, the new value has to wait.
    static void UpdateExpBar(float value);
    /// Shows a star that rises from a group of enemies. Called when the player gets extra experience, because he has
    /// made the group attack early. `enemyPosition` is a position in the world.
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
        /// Place of the star on the bar, from 0 (start) to 1 (end). The player has earned the star when the bar reaches
        /// this place.
        float score = 0;
        bool activated = false;
    };
    struct ActiveAddExpStar {
        Ref<UISprite> star;
        vec3 pivot{0};
        float startTime = 0;
    };

    void CheckExpValueAddQueue();
    /// Shows a mark between the end of the bar and its new value, from 0 (empty) to 1 (full). The bar itself moves a
    /// moment later, when TempExpValue is called.
    void MainExpValue(float value);
    /// Moves the bar to this value, from 0 (empty) to 1 (full). Then removes the mark that showed the change.
    void TempExpValue(float value);
    /// Draws the bar with this value, and updates the stars. Called in each frame while the bar moves.
    void DrawBarAt(float value);
    void StarActivate(std::size_t index, bool isReached);
    void ResetTempBarScale();
    static void ReposStar(const ActiveAddExpStar& star);
    void DisableAddExpStar(Ref<UISprite> star);

    std::vector<StarSprite> starSprites;
    Ref<UISprite> mainBar, background;
    Ref<UISprite> tempBar;                   // a mark at the end of `mainBar` that shows how much the value has changed
    std::vector<Ref<UISprite>> addExpStars;  // stars that rise from enemies; hidden until they are needed

    Ref<UIPanel> _panelComp;
    float initBarLength = 0;
    vec3 initBarScale{0}, initBarPos{0}, addExpStarScale{1};
    std::array<StarScore, 3> starScores;
    std::vector<ActiveAddExpStar> activeAddExpStars;
    float mainBuffer = 0;  // seconds until the bar begins to move; 0 or less if no movement is planned
    /// The last value that the mark has shown, from 0 (empty) to 1 (full). The bar moves to this value a moment later.
    float _mainExpValue = 0;
    /// The value to which the bar has moved or is moving now, from 0 (empty) to 1 (full).
    float _tempExpValue = 0;
    /// The next value of the bar, from 0 (empty) to 1 (full). It waits until the bar has stopped moving.
    std::optional<float> nextExpValue;
    DESCRIBE(UiGame_ExpBarController, (CachedTransformObject), starSprites, mainBar, tempBar, background, addExpStars,
             _mainExpValue, _tempExpValue)
};
