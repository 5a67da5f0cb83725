#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/AnimEventData.h"

class EnemyController;
class UnitController;

/// Plays scripted events, such as movements and clips, on its object: a piece of scenery, a unit or an enemy. While
/// this component is enabled, the unit or enemy does not act on its own.
class AnimEventTargetController : public CachedTransformObject {
public:
    using AnimEvent = AnimEventData::AnimEvent;

    /// Starts an event on this object. Keeps a copy of `animEvent`.
    void AssignAnimEvent(const AnimEvent& animEvent);
    /// Returns the piece of scenery named `targetName` if it has finished the event `eventName` and is still visible.
    /// Otherwise returns null.
    static AnimEventTargetController* GetActiveStaticTarget(const std::string& targetName,
                                                            const std::string& eventName);
    /// Finds a piece of scenery named `targetName` for a new event. Returns the piece whose latest event was
    /// `continueFromEvent`. If `continueFromEvent` is empty, returns a hidden piece. Returns null if there is none.
    static AnimEventTargetController* GetStaticAnimEventTarget(const std::string& targetName,
                                                               const std::string& continueFromEvent);
    static void DisableAnimEventTargets();
    /// Sets the order in which the scenery on the ground is drawn. The foremost piece gets the sorting order
    /// `groundLayer`, and those behind it get lower numbers.
    static void ArrangeGroundTargets(int groundLayer = 19);
    /// Sets the order in which the scenery above all characters is drawn. The rearmost piece gets the sorting order
    /// `topLayer`, and those in front of it get higher numbers.
    static void ArrangeTopTargets(int topLayer = 20000);

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    using Step = AnimEvent::Type;

    void ApplyLayer(LayerType layer);
    /// Returns the next step of the event that must start now, and marks it as started. Returns null if there is none.
    template <class T>
    const T* TakeDueStep(Step stepKind, const std::vector<T>& steps);
    void UpdateClips();
    void StartDueClip();
    void PlayClip(const AnimEvent::AnimData& clip);
    void StartDueMove();
    void StartDueScaling();
    void FireDueTrigger();
    void StartDueFade();
    void CheckEventEnd();
    void ResetAnimEventTarget_LoopEvent();
    void EndEvent();

    void FaceDirection(int direction);
    void OnAlphaUpdate(float alpha);
    void ReposLocal(vec3 position);
    void ResetAnimEventTarget();
    void TweenPaused(bool shouldPause);
    void SetClipPaused(bool shouldPause);
    void RemoveFromMovingSprites();
    void SpawnItem(const AnimEvent::Trigger& trigger) const;
    void PlayAudio(const std::optional<AnimEventData::Audio>& audio) const;
    bool IsProp() const { return !unitComp && !enemyComp; }

    inline static Registry<AnimEventTargetController> animEventTargets;
    /// The scenery on the ground whose drawing order has not been set yet.
    inline static Registry<AnimEventTargetController> groundTargets;
    /// The scenery above all characters whose drawing order has not been set yet.
    inline static Registry<AnimEventTargetController> topTargets;

    std::optional<AnimEvent> currentAnimEvent;
    std::string prevAnimEventName;
    float animEventTimer = 0;
    int animEventLoopCount = 0;  // how often the event will still be repeated
    /// One list for each kind of step, such as clips or movements. Each list tells which steps have started.
    std::array<std::vector<bool>, 5> startedSteps;
    int curAnimData = -1;      // index of the event's current clip; -1: none
    int clipIndexToStop = -1;  // index of the clip that must be stopped at its end time; -1: none
    int animRepeatCount = 0;   // how often the current clip has been started, if it must play several times
    std::vector<int> tweenIds;
    bool _tweenPaused = false;

    Ref<AnimatedSprite> animator;
    Ref<Sprite> sprite;
    Ref<UnitController> unitComp;
    Ref<EnemyController> enemyComp;
    DESCRIBE(AnimEventTargetController, (CachedTransformObject), prevAnimEventName, animEventTimer)
};
