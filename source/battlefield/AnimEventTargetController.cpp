#include "battlefield/AnimEventTargetController.h"

#include <algorithm>

#include "battlefield/GameController.h"
#include "battlefield/GroupSpriteController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "battlefield/Values.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "things/ItemController.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"

DESCRIBED_BEHAVIOUR(AnimEventTargetController);

namespace {

/// The height of props on the ground, below all characters.
constexpr float GROUND_PROP_Y = -5;
/// Seconds after a move for which the depth sorting still checks the target.
constexpr float SORTING_SECONDS_AFTER_MOVE = 10;

/// Converts a position of an event to the scene's coordinates. Events always use the units of a battlefield. On the
/// world map these are converted to design coordinates (1024 x 768).
vec3 ToScenePosition(vec3 position) {
    return GameController::IsActive() ? position : vec3(position.x * 4 + 512, position.z * 4 - 384, -2);
}

/// Returns the scale that the target has when the event begins.
vec3 InitialScale(const AnimEventData::AnimEvent& event) {
    return event.initSpriteState && event.initSpriteState->scale ? event.initSpriteState->scale->pos : vec3(1);
}

/// Empties a list of targets, and returns these targets sorted by depth: the rearmost first, or the foremost first. The
/// caller then sets the order in which they are drawn.
template <class T>
std::vector<T*> TakeSortedByDepth(Registry<T>& targets, bool rearmostFirst) {
    std::vector<T*> sortedTargets = targets.List();
    targets.Clear();
    std::ranges::stable_sort(sortedTargets, {}, [rearmostFirst](const T* target) {
        const float z = target->object->LocalPosition().z;  // a larger z is further back
        return rearmostFirst ? -z : z;
    });
    return sortedTargets;
}

}  // namespace

// ---- life cycle

/// Finds the figure that will play the events. A prop is hidden until its first event begins.
void AnimEventTargetController::OnCreated() {
    animEventTargets.Add(this);
    unitComp = object->Get<UnitController>();
    enemyComp = object->Get<EnemyController>();
    animator = unitComp    ? unitComp->GetMainSprite()
               : enemyComp ? enemyComp->GetMainSprite()
                           : object->GetBelow<AnimatedSprite>(Inactive::Include);
    sprite = animator ? animator.Get() : object->GetBelow<Sprite>(Inactive::Include);
    if (IsProp()) Helper::SetActive(sprite.Get(), false);
    Enabled(false);  // until an event begins
}

void AnimEventTargetController::OnEnabled() {
    if (IsProp()) Helper::SetActive(sprite.Get(), true);
}

void AnimEventTargetController::OnDisabled() {
    ResetAnimEventTarget();
    if (!IsProp()) return;
    Helper::SetActive(sprite.Get(), false);
    if (GameController::IsActive()) GameController::RemoveCharacter(object);
}

void AnimEventTargetController::OnDestroyed() {
    // Without an event, a unit or enemy plays its own clip, which must not stop.
    if (currentAnimEvent) ResetAnimEventTarget();
    animEventTargets.Remove(this);
}

// ---- choosing a target

/// Returns the prop named `targetName` that is still visible after playing the event `eventName`, or null.
AnimEventTargetController* AnimEventTargetController::GetActiveStaticTarget(const std::string& targetName,
                                                                            const std::string& eventName) {
    for (AnimEventTargetController* target : animEventTargets.All()) {
        if (!target->IsProp() || target->object->name != targetName) continue;
        const bool hasPlayedEvent = Helper::Equals(target->prevAnimEventName, eventName);
        const bool isVisible = target->Enabled();  // a prop is hidden while this component is disabled
        const bool hasEventEnded = !target->currentAnimEvent;
        if (hasPlayedEvent && isVisible && hasEventEnded) return target;
    }
    return nullptr;
}

/// Returns the prop named `targetName` whose latest event was `continueFromEvent`. If `continueFromEvent` is empty,
/// returns a hidden prop. Returns null if there is none.
AnimEventTargetController* AnimEventTargetController::GetStaticAnimEventTarget(const std::string& targetName,
                                                                               const std::string& continueFromEvent) {
    for (AnimEventTargetController* target : animEventTargets.All()) {
        if (!target->IsProp() || target->object->name != targetName) continue;
        const bool isFree = !target->Enabled();
        const bool isWanted = continueFromEvent.empty() ? isFree : target->prevAnimEventName == continueFromEvent;
        if (isWanted) return target;
    }
    return nullptr;
}

void AnimEventTargetController::DisableAnimEventTargets() {
    for (AnimEventTargetController* target : animEventTargets.All()) target->Enabled(false);
}

void AnimEventTargetController::ArrangeGroundTargets(int groundLayer) {
    for (AnimEventTargetController* target : TakeSortedByDepth(groundTargets, /*rearmostFirst=*/false)) {
        Helper::SetInitialSortingOrder(target->sprite, groundLayer--);
        Helper::reposY(target->object, GROUND_PROP_Y);
    }
}

void AnimEventTargetController::ArrangeTopTargets(int topLayer) {
    for (AnimEventTargetController* target : TakeSortedByDepth(topTargets, /*rearmostFirst=*/true))
        Helper::SetInitialSortingOrder(target->sprite, topLayer++);
}

/// Starts an event on this prop, unit or enemy: gives the target its initial look, and enables this component, which
/// then plays the steps of the event.
void AnimEventTargetController::AssignAnimEvent(const AnimEvent& animEvent) {
    ResetAnimEventTarget();
    currentAnimEvent = animEvent;
    AnimEvent& event = *currentAnimEvent;
    prevAnimEventName = event.name;
    animEventLoopCount = event.eventLoopCount;
    event.staticPos.y = 0;  // ApplyLayer may change this height

    // Gives the target its initial look and position.
    Helper::SetActive(sprite.Get(), true);
    if (event.initSpriteState) {
        ApplyLayer(event.initSpriteState->layer);
        object->LocalScale(InitialScale(event));
    }
    OnAlphaUpdate(event.initSpriteState ? event.initSpriteState->alpha : 1);
    if (IsProp()) ReposLocal(event.staticPos);

    // Marks all steps as not started.
    startedSteps = {std::vector<bool>(event.animData.size()), std::vector<bool>(event.posData.size()),
                    std::vector<bool>(event.scaleData.size()), std::vector<bool>(event.triggers.size()),
                    std::vector<bool>(event.alphaData.size())};
    // A unit or enemy must not act on its own during the event.
    if (unitComp) unitComp->SetNPCIsActivated(false);
    if (enemyComp) enemyComp->CurrentState(EnemyController::State::Idle);
    Enabled(true);

    const bool hasStageFadedIn = GameController::AfterState(GameController::State::Fade);
    if (hasStageFadedIn) {
        // Sets the drawing order of the target if the event draws it below or above all characters.
        ArrangeGroundTargets();
        ArrangeTopTargets();
    } else {
        // GameController::GameSetup sets the drawing order of all targets together. OnFrame does nothing until the
        // stage has faded in, so the first clip starts here.
        UpdateClips();
    }
}

/// Decides where the target is drawn: above all characters, on the ground below them, or among them. In the first two
/// cases, the target's sprite gets a fixed place in the drawing order, and its `followsParentOrder` is false from then
/// on. Among the characters, the place changes when the target or a character moves.
void AnimEventTargetController::ApplyLayer(LayerType layer) {
    if (layer == LayerType::Top) {
        topTargets.Add(this);  // ArrangeTopTargets sets the fixed place later
        return;
    }

    if (layer == LayerType::Ground) {
        currentAnimEvent->staticPos.y = GROUND_PROP_Y;
        const bool needsFixedPlace = sprite && sprite->followsParentOrder;
        if (needsFixedPlace) groundTargets.Add(this);  // ArrangeGroundTargets sets the fixed place later
        return;
    }

    if (sprite) sprite->followsParentOrder = true;            // the place can change from now on
    const bool hasDepthSorting = GameController::IsActive();  // in a battle, but not on the world map
    if (hasDepthSorting) GameController::AddCharacter(object);
}

// ---- the timeline

/// Advances the event and starts the steps whose time has come. While the stage fades in, everything stands still.
void AnimEventTargetController::OnFrame() {
    const bool isFadingIn = GameController::IsActive() && GameController::GameState() == GameController::State::Fade;
    TweenPaused(isFadingIn);  // pauses the target's movements and its clip, or lets them continue
    if (isFadingIn || !currentAnimEvent) return;
    animEventTimer += Time::Delta();
    // While a unit gains a level or a card is revealed, all characters stand still. So the target's clip pauses, but
    // the event goes on.
    SetClipPaused(GameController::SkipCharAction());

    // At most one step of each kind starts in a frame.
    UpdateClips();
    StartDueMove();
    StartDueScaling();
    FireDueTrigger();
    StartDueFade();
    CheckEventEnd();
}

/// Returns the next of these steps whose time has come, marks it as started and plays its sound. Returns null if there
/// is none.
template <class T>
const T* AnimEventTargetController::TakeDueStep(Step stepKind, const std::vector<T>& steps) {
    std::vector<bool>& isStarted = startedSteps[static_cast<std::size_t>(stepKind)];
    for (std::size_t i = 0; i < steps.size(); ++i) {
        const bool isTooEarly = steps[i].time0 > animEventTimer;  // `time0`: when the step starts, in seconds
        if (isStarted[i] || isTooEarly) continue;
        isStarted[i] = true;
        PlayAudio(steps[i].audio);
        return &steps[i];
    }
    return nullptr;
}

/// Starts the clips of the event at their times, and stops them at their end times. Only the last clip is not stopped.
void AnimEventTargetController::UpdateClips() {
    if (!animator) return;
    const std::vector<AnimEvent::AnimData>& clips = currentAnimEvent->animData;

    // When the last clip has started, no clip is started or stopped here any more.
    const bool haveAllStarted = std::ranges::count(startedSteps[static_cast<std::size_t>(Step::Anim)], false) == 0;
    if (!haveAllStarted) {
        StartDueClip();

        // Stops the latest clip at its end time.
        const AnimEvent::AnimData* clipToStop = clipIndexToStop >= 0 ? &clips[clipIndexToStop] : nullptr;
        const bool mustStopNow =
            clipToStop && animator->IsPlaying(clipToStop->animName) && animEventTimer >= clipToStop->time1;
        if (mustStopNow) animator->Stop();
    }

    // Other code may have started a different clip on this figure. Then the clip of the event starts again.
    const bool hasClip = curAnimData >= 0;  // false until the first clip starts
    if (!hasClip) return;
    const std::string& clipOfEvent = clips[curAnimData].animName;
    const Clip* latestClip = animator->CurrentClip();  // the clip that was started last, even if it has been stopped
    const bool showsOtherClip = !latestClip || latestClip->name != clipOfEvent;
    if (showsOtherClip) Helper::PlayOnce(animator, clipOfEvent);
}

/// Starts the next clip whose time has come, if there is one. Most clips start once, at `time0`. A clip with a `repeat`
/// of 3 starts three times: if `time0` is 1 and `time1` is 7, the clip starts after 1, 3 and 5 seconds.
void AnimEventTargetController::StartDueClip() {
    const std::vector<AnimEvent::AnimData>& clips = currentAnimEvent->animData;
    std::vector<bool>& isDone = startedSteps[static_cast<std::size_t>(Step::Anim)];  // true after the last start
    for (int i = 0; i < static_cast<int>(clips.size()); ++i) {
        const AnimEvent::AnimData& clip = clips[i];
        const bool isBeforeFirstStart = clip.time0 > animEventTimer;
        if (isDone[i] || isBeforeFirstStart) continue;
        curAnimData = i;  // from now on, UpdateClips makes sure that the figure shows this clip

        // A clip that starts several times: `animRepeatCount` is the number of its starts so far.
        const bool isRepeated = clip.repeat > 0;
        const bool mustStartAgain = isRepeated && animRepeatCount < clip.repeat;
        if (mustStartAgain) {
            const float secondsBetweenStarts = (clip.time1 - clip.time0) / static_cast<float>(clip.repeat);
            const float nextStart = secondsBetweenStarts * static_cast<float>(animRepeatCount);  // counted from `time0`
            const bool isBeforeNextStart = animEventTimer - clip.time0 < nextStart;
            if (isBeforeNextStart) continue;
            ++animRepeatCount;
            return PlayClip(clip);
        }

        // A clip that starts only once, or a repeated clip that has already had all its starts.
        isDone[i] = true;
        clipIndexToStop = i;  // UpdateClips stops the clip at `time1`
        animRepeatCount = 0;  // for the next repeated clip
        if (!isRepeated) PlayClip(clip);
        return;
    }
}

void AnimEventTargetController::PlayClip(const AnimEvent::AnimData& clip) {
    PlayAudio(clip.audio);
    animator->Play(clip.animName);
}

/// Starts the next movement whose time has come.
void AnimEventTargetController::StartDueMove() {
    const auto* move = TakeDueStep(Step::Pos, currentAnimEvent->posData);
    if (!move) return;
    const vec3 startPosition = object->LocalPosition();

    if (!move->dontChangeDir) {
        FaceDirection(Helper::ViewDirectionXZ(startPosition, move->pos));
        if (enemyComp) {  // so that the enemy does not walk back after the event
            if (EnemySpawn* spawn = enemyComp->AssignedEnemySpawn()) spawn->assignedSpawnPos = move->pos;
            enemyComp->MoveTarget(move->pos);
        }
    }

    vec3 targetPosition = ToScenePosition(move->pos);
    const float seconds = move->time1 - move->time0;
    const bool isInBattle = GameController::IsActive();  // not on the world map
    if (isInBattle) {
        targetPosition.y = startPosition.y;
        // The depth sorting checks the target during the movement and for some time afterwards.
        GameController::AddToMovingSprites(object->GetOrAdd<GroupSpriteController>());
        CancelCalls(&AnimEventTargetController::RemoveFromMovingSprites);
        CallLater(&AnimEventTargetController::RemoveFromMovingSprites, seconds + SORTING_SECONDS_AFTER_MOVE);
    }
    tweenIds.push_back(Tween::MoveLocal(object, targetPosition, seconds));
}

/// Starts the next change of size whose time has come. Also turns the target: to the right if the x of the new scale is
/// negative, otherwise to the left.
void AnimEventTargetController::StartDueScaling() {
    const auto* step = TakeDueStep(Step::Scale, currentAnimEvent->scaleData);
    if (!step) return;
    FaceDirection(step->scale.x < 0 ? 1 : -1);
    const vec3 scale(std::abs(step->scale.x), step->scale.y, step->scale.z);  // without the facing direction
    tweenIds.push_back(Tween::Scale(object, scale, step->time1 - step->time0));
}

void AnimEventTargetController::FireDueTrigger() {
    const auto* step = TakeDueStep(Step::Trigger, currentAnimEvent->triggers);
    if (!step) return;
    const AnimEvent::Trigger trigger = *step;  // a copy, because it may start another event on this target
    if (trigger.dropItem) SpawnItem(trigger);
    PathPointController::InitiateTriggerEvent(trigger.id);
}

void AnimEventTargetController::StartDueFade() {
    const auto* step = currentAnimEvent ? TakeDueStep(Step::Alpha, currentAnimEvent->alphaData) : nullptr;
    if (!step || !sprite) return;
    tweenIds.push_back(Tween::Value(object, sprite->Alpha(), step->targetAlpha, step->time1 - step->time0,
                                    WhileAlive(this, &AnimEventTargetController::OnAlphaUpdate)));
}

/// Moves the target to a position from the event's data.
void AnimEventTargetController::ReposLocal(vec3 position) { object->LocalPosition(ToScenePosition(position)); }

/// When the time of the event is over, repeats or ends the event.
void AnimEventTargetController::CheckEventEnd() {
    if (!currentAnimEvent || animEventTimer <= currentAnimEvent->length) return;
    const bool repeatsForever = currentAnimEvent->eventLoopCount < 0;
    if (repeatsForever || animEventLoopCount-- > 0) return ResetAnimEventTarget_LoopEvent();
    EndEvent();
}

/// Starts the next repetition of the event. Only the kinds of steps in `allowedLoopType`, such as movements or fades,
/// are played again. For these, the target first returns to its initial state, but a unit or enemy stays where it is.
void AnimEventTargetController::ResetAnimEventTarget_LoopEvent() {
    const AnimEvent& event = *currentAnimEvent;
    ResetAnimEventTarget();  // stops the clip and all movements, and sets the event's time back to 0
    for (const Step stepKind : event.allowedLoopType) {
        std::vector<bool>& isStarted = startedSteps[static_cast<std::size_t>(stepKind)];
        isStarted.assign(isStarted.size(), false);
        if (stepKind == Step::Pos && IsProp()) ReposLocal(event.staticPos);
        if (stepKind == Step::Scale) object->LocalScale(InitialScale(event));
        if (stepKind == Step::Alpha) OnAlphaUpdate(event.initSpriteState ? event.initSpriteState->alpha : 1);
    }
}

/// Ends the event. Its settings say whether the target is disabled, and whether a unit or enemy acts on its own again.
void AnimEventTargetController::EndEvent() {
    const bool disablesTarget = currentAnimEvent->disableTargetOnEventEnd;
    const bool activatesActor = currentAnimEvent->activateActorOnEventEnd;
    ResetAnimEventTarget();
    currentAnimEvent.reset();

    // On a unit or enemy, this component is always switched off after an event. On a prop (any other object), the
    // component is switched off only if the event says so. The prop then disappears.
    if (disablesTarget || !IsProp()) Enabled(false);

    if (unitComp) {
        if (disablesTarget) unitComp->Enabled(false);
        if (activatesActor) unitComp->SetNPCIsActivated(true);
    } else if (enemyComp) {
        enemyComp->ForceClearAnimName();  // so that the enemy starts its own clip again
        if (disablesTarget) enemyComp->Enabled(false);
        if (activatesActor) enemyComp->FindTarget();
    }
}

// ---- actions of the steps

/// Turns the target to the right (1) or to the left (-1). The art of all figures faces left.
void AnimEventTargetController::FaceDirection(int direction) {
    if (unitComp)
        unitComp->SetFacingScale(direction);
    else if (enemyComp)
        enemyComp->SetFacingScale(direction);
    else if (sprite)
        Helper::rescaleX(sprite, -std::abs(sprite->Scale().x) * static_cast<float>(direction));
}

void AnimEventTargetController::OnAlphaUpdate(float alpha) {
    if (sprite) sprite->Alpha(alpha);
}

/// Stops the clip and all movements, and sets the event's time back to 0.
void AnimEventTargetController::ResetAnimEventTarget() {
    for (const int tween : std::exchange(tweenIds, {})) Tween::Cancel(tween);
    if (animator) animator->Stop();
    animEventTimer = 0;
    curAnimData = clipIndexToStop = -1;
    animRepeatCount = 0;
}

/// Pauses the target's clip, movements and fades, or lets them continue.
void AnimEventTargetController::TweenPaused(bool shouldPause) {
    const bool wasPaused = std::exchange(_tweenPaused, shouldPause);
    if (wasPaused == shouldPause) return;
    if (shouldPause)
        Tween::Pause(object);
    else
        Tween::Resume(object);
    SetClipPaused(shouldPause);
}

void AnimEventTargetController::SetClipPaused(bool shouldPause) {
    if (!animator || animator->IsPaused() == shouldPause) return;
    if (shouldPause)
        animator->Pause();
    else
        animator->Resume();
}

void AnimEventTargetController::RemoveFromMovingSprites() {
    GameController::RemoveFromMovingSprite(object->Get<GroupSpriteController>());
}

/// Drops the trigger's item. A card is only dropped if the stage still has a card to win in this way.
void AnimEventTargetController::SpawnItem(const AnimEvent::Trigger& trigger) const {
    if (trigger.item == ItemType::Empty) return;
    const vec3 position = object->LocalPosition();
    if (trigger.item != ItemType::CardUnlock) {
        ItemController::Spawn(position, trigger.item, trigger.itemDir);
        return;
    }
    using SpawnType = SceneInfoData::CardUnlock::SpawnType;
    // Takes the next card of the stage that a scripted event can drop.
    const SceneInfoData::CardUnlock* card = SceneInfoController::GetCardUnlock(SpawnType::AnimItem);
    if (!card) return;
    if (ItemController* item = ItemController::Spawn(position, trigger.item, trigger.itemDir))
        item->effect = static_cast<int>(card->classType);  // for a card, this is the class of the unit that it unlocks
}

/// Plays the sound that belongs to a clip, a movement or another part of the event, if there is one. Some sounds become
/// quieter with the distance from the summoner.
void AnimEventTargetController::PlayAudio(const std::optional<AnimEventData::Audio>& audio) const {
    if (!audio || audio->name.empty()) return;
    if (GameController::HasEnded()) return;  // after the fight, the events go on without sounds
    float volume = audio->volume;
    if (audio->volIsDistDependent && SummonerController::summoner) {
        const vec3 summonerPosition = SummonerController::summoner->object->LocalPosition();
        const float distance = glm::distance(object->LocalPosition(), summonerPosition);
        volume *= 1 - std::min(distance / Values::SfxMaxDistToSummoner(), 1.0f);  // silent at this distance
    }
    MainController::PlayAudio_SoundEffect(audio->name, audio->delay, volume);
}
