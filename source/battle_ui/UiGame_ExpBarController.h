#pragma once

#include <array>
#include <optional>
#include <vector>

#include "core/CachedTransformObject.h"

class UIPanel;
class UISprite;

/// The summoner's experience, and the three stars that it brings. A change shows at the bar's end first; then the bar
/// catches up. Hidden where a battle has no experience.
class UiGame_ExpBarController final : public CachedTransformObject {
public:
    struct StarSprite {
        Ref<Object> holder, starContainer;  // the one is moved along the bar, the other wobbles
        Ref<UISprite> starSprite, glowSprite;
        DESCRIBE(StarSprite, (), holder, starContainer, starSprite, glowSprite)
    };

    inline static Ref<UiGame_ExpBarController> uiExpBar;

    static void Show(bool isShow);
    /// Where the stars lie, as parts of the bar. One at 0 stays where it is.
    static void SetStarValues(float value0, float value1, float value2);
    /// A part of the whole bar. While the bar moves only the last one counts.
    static void UpdateExpBar(float value);
    /// A star rises from somebody who brought more than usual.
    static void ShowAddExpStar(vec3 pivot);
    static UIPanel* PanelComp();
    /// The next battle begins with nothing.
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
        float since = 0;
    };

    void CheckExpValueAddQueue();
    void MainExpValue(float value);
    void TempExpValue(float value);
    void ShowExp(float value);
    void StarActivate(std::size_t index, bool isOn);
    void ResetTempBarScale();
    static void ReposStar(const ActiveAddExpStar& star);
    void DisableAddExpStar(Ref<UISprite> star);

    std::vector<StarSprite> starSprites;
    Ref<UISprite> mainBar, tempBar, background;
    std::vector<Ref<UISprite>> addExpStars;

    Ref<UIPanel> _panelComp;
    float initBarLength = 0;
    vec3 initBarScale{0}, initBarPos{0}, addExpStarScale{1};
    std::array<StarScore, 3> starScores;
    std::vector<ActiveAddExpStar> activeAddExpStars;
    float mainBuffer = 0;  // seconds until the bar catches up; 0: it need not
    float _mainExpValue = 0, _tempExpValue = 0;
    std::optional<float> nextExpValue;  // came while the bar moved
    DESCRIBE(UiGame_ExpBarController, (CachedTransformObject), starSprites, mainBar, tempBar, background, addExpStars,
             _mainExpValue, _tempExpValue)
};
