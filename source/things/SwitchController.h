#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "records/StageSpawns.h"

/// A switch on the battlefield that the player taps, or that units step on. After enough taps or steps, the switch
/// fires a trigger, a named event of the stage. The switch can only be used after another trigger has activated it.
class SwitchController : public CachedTransformObject {
public:
    NESTED_ENUM(State, None, Inactive, Activating, Active, Triggering, Triggered)

    std::string type;  // the name by which the stage's data choose the switch
    Ref<AnimatedSprite> animator;
    Ref<AnimatedSprite> effect;  // shown when the switch fires
    std::string inactiveAnim, activeAnim, triggerAnim;
    /// Half the width and half the depth, in world units, of an ellipse on the ground around the switch. Taps and steps
    /// in this ellipse count.
    float detectBoxWidth = 0, detectBoxHeight = 0;
    std::string tapAudio, tapDoneAudio;

    /// Places a switch on the battlefield. `record` describes the switch and its position. Does nothing if all switches
    /// of this type are in use.
    static void Spawn(const SwitchSpawn& record);
    /// Called when a trigger, a named event of the stage, has fired. Activates all switches that wait for this trigger.
    static void Activate(const std::string& triggerName);
    /// Returns the first active switch that accepts a tap, or a step, at this position, or null.
    static SwitchController* CheckInteraction(vec3 position, SwitchSpawn::TapType tapType);
    /// Whether a position is near enough to use the switch.
    bool CanInteract(vec3 point) const;
    /// Returns the switch under a touch, or null. Includes switches that do not react to taps.
    static SwitchController* FindAtTouch(vec3 touchPoint);
    /// Whether the switch has fired and its animation has ended. A switch fires only once.
    bool HasFired() const { return _currentState == State::Triggered && !isTriggered; }
    /// Returns how often the switch must still be tapped, or stepped on by a character, until it fires.
    int TapCount() const { return _tapCount; }
    /// Sets how often the switch must still be tapped, or stepped on by a character, until it fires. At 0, the switch
    /// fires.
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
    Flag isTriggered;  // true while the switch is firing
    inline static Registry<SwitchController> switches;
    DESCRIBE(SwitchController, (CachedTransformObject), type, animator, effect, inactiveAnim, activeAnim, triggerAnim,
             detectBoxWidth, detectBoxHeight, tapAudio, tapDoneAudio, _currentState, _tapCount)
};
