#pragma once

#include <optional>

#include "core/CachedTransformObject.h"

class ParticleHandler;
class UISprite;
class UiButtonController;

/// The button that starts the fight. It slides in from below and then hovers. While a character is selected, it is
/// hidden below the screen.
class StartGamePanel final : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, Show, Hide)

    inline static Ref<StartGamePanel> panel;

    /// Places the button below the screen, where it stays until it is shown.
    static void Init();
    static State CurState();
    /// Slides the start button into the screen (`Show`) or out of the screen (`Hide`). `None` does not move the button,
    /// and only ends its particle effect.
    static void CurState(State state);
    /// A tutorial can show an arrow above the start button. Returns whether this arrow is hidden together with the
    /// button.
    static bool CheckTut();
    /// Sets whether the arrow that a tutorial shows above the start button disappears together with the button.
    static void CheckTut(bool hidesLessonArrow);
    /// Slides the start button away and closes the panel.
    static void Close();
    /// Returns the position of the visible start button in design coordinates (1024 x 768).
    static vec3 StartBtnPos();

    void OnStartBtnClick();

    void OnCreated() override;
    void OnDisabled() override;

private:
    struct RestPositions {
        vec3 button{0}, crystal{0};
    };
    void Show(bool isShown);
    /// Returns the panel's y position while the start button is hidden below the screen, in units of the interface.
    static float HiddenY();
    /// Lets the start button and its crystal hover up and down.
    void Float();
    void CancelTweens();
    /// Shows or hides the arrow with which a lesson points at the start button.
    static void ShowPointArrow(bool isShown);

    Ref<UiButtonController> startButton;
    Ref<UISprite> crystalSprite;

    Ref<ParticleHandler> particles;
    std::optional<RestPositions> restPositions;  // where the button and the crystal are when they do not hover
    bool _checkTut = false;
    State _curState = State::None;
    DESCRIBE(StartGamePanel, (CachedTransformObject), startButton, crystalSprite, _curState)
};
