#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "records/StageSpawns.h"

/// Something to tap, or to step on, until it fires a trigger of its own. It waits for a trigger itself, and is free
/// while it is disabled.
class SwitchController : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, Inactive, Activating, Active, Triggering, Triggered)

    std::string type;  // by which a record finds it
    Ref<AnimatedSprite> animator;
    Ref<AnimatedSprite> effect;  // when it fires
    std::string inactiveAnim, activeAnim, triggerAnim;
    float detectBoxWidth = 0, detectBoxHeight = 0;  // half of the oval that takes taps and steps
    std::string tapAudio, tapDoneAudio;

    static void Spawn(const SwitchSpawn& record);
    static void Activate(const std::string& triggerName);
    /// The first that can be used in this way at a place, or none.
    static SwitchController* CheckInteraction(vec3 hitPoint, SwitchSpawn::TapType tapType);
    bool CanInteract(vec3 point) const;
    /// The one that a finger lies on, whether or not it takes taps, or none.
    static SwitchController* Under(vec3 finger);
    /// It has fired, and will never do so again.
    bool IsDone() const { return _currentState == State::Triggered && !isTriggered; }
    /// What is left until it fires. Whoever uses it takes one away.
    int TapCount() const { return _tapCount; }
    void TapCount(int count);

    State CurrentState() const { return _currentState; }
    void CurrentState(State state);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void AssignSwitch(const SwitchSpawn& record);
    Sequence Activate();
    Sequence Triggered();
    void Show(bool shows);
    void FadePicture(float from, float to, float seconds);

    SwitchSpawn curSwitchSpawn;
    State _currentState = State::None;
    int _tapCount = 0;
    Flag isTriggered;
    inline static Registry<SwitchController> switches;
    DESCRIBE(SwitchController, (CachedTransformObject), type, animator, effect, inactiveAnim, activeAnim, triggerAnim,
             detectBoxWidth, detectBoxHeight, tapAudio, tapDoneAudio, _currentState, _tapCount)
};
