#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/AnimEventData.h"

class EnemyController;
class UnitController;

/// Plays scripted events on its object: on a prop, or on a unit or enemy that acts. While this is enabled, an actor
/// does nothing of its own accord.
class AnimEventTargetController : public CachedTransformObject {
public:
    using AnimEvent = AnimEventData::AnimEvent;

    /// Begins an event; it plays a copy.
    void AssignAnimEvent(const AnimEvent& animEvent);
    /// A prop of that name that has played the event before and waits for it again.
    static AnimEventTargetController* GetActiveStaticTarget(const std::string& targetName,
                                                            const std::string& eventName);
    /// One that is free; or the one that has played another event, if this one goes on from there.
    static AnimEventTargetController* GetStaticAnimEventTarget(const std::string& targetName,
                                                               const std::string& continueFromEvent);
    static void DisableAnimEventTargets();
    /// Gives those on the ground, and those above everybody, their places from this order on.
    static void ArrangeGroundTargets(int groundLayer = 19);  // below the summoner's ranges
    static void ArrangeTopTargets(int topLayer = 20000);     // above any crowd

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    using Step = AnimEvent::Type;

    void JoinLayer(LayerType layer);
    /// The next step of a kind whose time has come. It counts as begun from now on. None if there is none.
    template <class T>
    const T* Due(Step kind, const std::vector<T>& steps);
    void StepClips();
    void BeginClip();
    void PlayClip(const AnimEvent::AnimData& clip);
    void StepMoves();
    void StepScales();
    void StepTriggers();
    void StepAlphas();
    void CheckEnd();
    void ResetAnimEventTarget_LoopEvent();
    void EndEvent();

    void Face(int direction);
    void OnAlphaUpdate(float alpha);
    void ReposLocal(vec3 position);
    void ResetAnimEventTarget();
    void TweenPaused(bool paused);
    void PauseClip(bool paused);
    void RemoveFromMovingSprites();
    void SpawnItem(const AnimEvent::Trigger& trigger) const;
    void PlayAudio(const std::optional<AnimEventData::Audio>& audio) const;
    bool IsStatic() const { return !unitComp && !enemyComp; }

    inline static Registry<AnimEventTargetController> animEventTargets;
    inline static Registry<AnimEventTargetController> groundTargets, topTargets;  // that wait for their places

    std::optional<AnimEvent> currentAnimEvent;
    std::string prevAnimEventName;
    float animEventTimer = 0;
    int animEventLoopCount = 0;                // rounds still to play
    std::array<std::vector<bool>, 5> started;  // which steps of each kind have begun in this round
    int curAnimData = -1;                      // the step whose clip must show
    int lastAnimData = -1;                     // the one that was through last
    int animRepeatCount = 0;
    std::vector<int> tweenIds;
    bool _tweenPaused = false;

    Ref<AnimatedSprite> animator;
    Ref<Sprite> sprite;
    Ref<UnitController> unitComp;
    Ref<EnemyController> enemyComp;
    DESCRIBE(AnimEventTargetController, (CachedTransformObject), prevAnimEventName, animEventTimer)
};
