#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "records/StageSpawns.h"

/// A switch that fires a trigger after it has been tapped or stepped on often enough. It only works after its own
/// activation trigger has fired. A disabled switch can be placed again.
class SwitchController : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, Inactive, Activating, Active, Triggering, Triggered)

    std::string type;  // the name by which a record finds it
    Ref<AnimatedSprite> animator;
    Ref<AnimatedSprite> effect;  // shown when the switch fires
    std::string inactiveAnim, activeAnim, triggerAnim;
    float detectBoxWidth = 0, detectBoxHeight = 0;  // half axes of the ellipse in which taps and steps count
    std::string tapAudio, tapDoneAudio;

    static void Spawn(const SwitchSpawn& record);
    static void Activate(const std::string& triggerName);
    /// Returns the first switch that can be used in this way at this position, or null.
    static SwitchController* CheckInteraction(vec3 position, SwitchSpawn::TapType tapType);
    bool CanInteract(vec3 point) const;
    /// Returns the switch under a touch, or null. Includes switches that do not react to taps.
    static SwitchController* FindAtTouch(vec3 touchPoint);
    /// Whether the switch has fired. It never fires again.
    bool HasFired() const { return _currentState == State::Triggered && !isTriggered; }
    /// The number of taps or steps that are still needed until the switch fires. The caller subtracts one each time.
    int TapCount() const { return _tapCount; }
    void TapCount(int remainingTaps);

    State CurrentState() const { return _currentState; }
    void CurrentState(State state);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void AssignSwitch(const SwitchSpawn& record);
    Sequence Activate();
    Sequence Triggered();
    void Show(bool isVisible);
    void FadeSprite(float from, float to, float duration);

    SwitchSpawn curSwitchSpawn;
    State _currentState = State::None;
    int _tapCount = 0;
    Flag isTriggered;
    inline static Registry<SwitchController> switches;
    DESCRIBE(SwitchController, (CachedTransformObject), type, animator, effect, inactiveAnim, activeAnim, triggerAnim,
             detectBoxWidth, detectBoxHeight, tapAudio, tapDoneAudio, _currentState, _tapCount)
};
