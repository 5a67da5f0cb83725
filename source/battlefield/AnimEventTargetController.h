#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/AnimEventData.h"

class EnemyController;
class UnitController;

/// Plays scripted events on its object, which is a prop, a unit or an enemy. While this is enabled, the unit or enemy
/// does not act on its own.
class AnimEventTargetController : public CachedTransformObject {
public:
    using AnimEvent = AnimEventData::AnimEvent;

    /// Starts the event. The object keeps a copy of it.
    void AssignAnimEvent(const AnimEvent& animEvent);
    /// Returns a prop of that name that has played this event and waits to play it again, or null.
    static AnimEventTargetController* GetActiveStaticTarget(const std::string& targetName,
                                                            const std::string& eventName);
    /// Returns a free prop of that name, or null. If `continueFromEvent` is not empty, returns the prop that has played
    /// that event last, free or not.
    static AnimEventTargetController* GetStaticAnimEventTarget(const std::string& targetName,
                                                               const std::string& continueFromEvent);
    static void DisableAnimEventTargets();
    /// Sets the sorting orders of the props on the ground, counting down from `groundLayer`. The default is below the
    /// summoner's ranges.
    static void ArrangeGroundTargets(int groundLayer = 19);
    /// Sets the sorting orders of the props above all characters, counting up from `topLayer`.
    static void ArrangeTopTargets(int topLayer = 20000);

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    using Step = AnimEvent::Type;

    void ApplyLayer(LayerType layer);
    /// Returns the next step of this kind whose time has come, and marks it as started. Returns null if there is none.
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
    inline static Registry<AnimEventTargetController> groundTargets, topTargets;  // props that need a sorting order

    std::optional<AnimEvent> currentAnimEvent;
    std::string prevAnimEventName;
    float animEventTimer = 0;
    int animEventLoopCount = 0;  // repetitions that are left
    /// For each kind of step, which steps have started in this repetition.
    std::array<std::vector<bool>, 5> startedSteps;
    int curAnimData = -1;       // index of the clip that must be playing
    int lastFinishedClip = -1;  // index of the latest clip that has no repetitions left
    int animRepeatCount = 0;
    std::vector<int> tweenIds;
    bool _tweenPaused = false;

    Ref<AnimatedSprite> animator;
    Ref<Sprite> sprite;
    Ref<UnitController> unitComp;
    Ref<EnemyController> enemyComp;
    DESCRIBE(AnimEventTargetController, (CachedTransformObject), prevAnimEventName, animEventTimer)
};
