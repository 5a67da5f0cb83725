#pragma once

#include <optional>

#include "core/CachedTransformObject.h"

class ParticleHandler;
class UISprite;
class UiButtonController;

/// The button that starts the fight. It slides in from below and hovers, and slides away while a character is selected.
class StartGamePanel final : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, Show, Hide)

    inline static Ref<StartGamePanel> panel;

    /// Places the button below the screen, where it stays until it is shown.
    static void Init();
    static State CurState();
    static void CurState(State state);
    /// Whether hiding the button also hides the arrow with which a lesson points at it.
    static bool CheckTut();
    static void CheckTut(bool hidesLessonArrow);
    /// Slides the button away and closes the panel.
    static void Close();
    /// Returns the button's position in design coordinates.
    static vec3 StartBtnPos();

    void OnStartBtnClick();

    void OnCreated() override;
    void OnDisabled() override;

private:
    struct RestPositions {
        vec3 button{0}, crystal{0};
    };
    void Show(bool isShown);
    static float HiddenY();
    void Float();
    void CancelTweens();
    static void ShowPointArrow(bool isShown);

    Ref<UiButtonController> startButton;
    Ref<UISprite> crystalSprite;

    Ref<ParticleHandler> particles;
    std::optional<RestPositions> restPositions;  // positions of the button and the crystal while they do not hover
    bool _checkTut = false;
    State _curState = State::None;
    DESCRIBE(StartGamePanel, (CachedTransformObject), startButton, crystalSprite, _curState)
};
