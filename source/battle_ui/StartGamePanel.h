#pragma once

#include <optional>

#include "core/CachedTransformObject.h"

class ParticleHandler;
class UISprite;
class UiButtonController;

/// The button that begins the fight. It slides in from below and hovers, and makes room while somebody is selected.
class StartGamePanel final : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, Show, Hide)

    inline static Ref<StartGamePanel> panel;

    /// Out of sight, until it is shown.
    static void Init();
    static State CurState();
    static void CurState(State state);
    /// Whether the arrows that point at it go with it.
    static bool CheckTut();
    static void CheckTut(bool check);
    /// Slides away for good.
    static void Close();
    /// Its place in the design.
    static vec3 StartBtnPos();

    void OnStartBtnClick();

    void OnCreated() override;
    void OnDisabled() override;

private:
    struct Rest {
        vec3 button{0}, crystal{0};
    };
    void Show(bool isShow);
    static float OutOfSight();
    void Float();
    void CancelTweens();
    static void ShowPointArrow(bool isShow);

    Ref<UiButtonController> startButton;
    Ref<UISprite> crystalSprite;

    Ref<ParticleHandler> particles;
    std::optional<Rest> rest;  // where the two are when they do not hover
    bool _checkTut = false;
    State _curState = State::None;
    DESCRIBE(StartGamePanel, (CachedTransformObject), startButton, crystalSprite, _curState)
};
