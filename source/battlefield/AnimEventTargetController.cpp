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

/// Converts a position of an event to the scene's coordinates. Events are written in the battlefield's units, which the
/// world map translates to its picture.
vec3 ToScenePosition(vec3 position) {
    return GameController::IsActive() ? position : vec3(position.x * 4 + 512, position.z * 4 - 384, -2);
}

/// Returns the scale that the target has when the event begins.
vec3 InitialScale(const AnimEventData::AnimEvent& event) {
    return event.initSpriteState && event.initSpriteState->scale ? event.initSpriteState->scale->pos : vec3(1);
}

/// Empties the list of targets that wait for a sorting order, and returns them sorted by depth.
template <class T>
std::vector<T*> TakeSortedByDepth(Registry<T>& waitingTargets, bool rearmostFirst) {
    std::vector<T*> sortedTargets = waitingTargets.List();
    waitingTargets.Clear();
    std::ranges::stable_sort(sortedTargets, {}, [rearmostFirst](const T* target) {
        const float z = target->object->LocalPosition().z;
        return rearmostFirst ? -z : z;
    });
    return sortedTargets;
}

}  // namespace

// ---- life cycle

void AnimEventTargetController::OnCreated() {
    animEventTargets.Add(this);
    unitComp = object->Get<UnitController>();
    enemyComp = object->Get<EnemyController>();
    animator = unitComp    ? unitComp->GetMainSprite()
               : enemyComp ? enemyComp->GetMainSprite()
                           : object->GetBelow<AnimatedSprite>(Inactive::Include);
    sprite = animator ? animator.Get() : object->GetBelow<Sprite>(Inactive::Include);
    if (IsProp()) Helper::SetActive(sprite.Get(), false);
    Enabled(false);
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
    if (currentAnimEvent) ResetAnimEventTarget();  // without an event an actor plays its own clips
    animEventTargets.Remove(this);
}

// ---- choosing a target

/// Returns a prop of that name that has played this event and waits to play it again, or null.
AnimEventTargetController* AnimEventTargetController::GetActiveStaticTarget(const std::string& targetName,
                                                                            const std::string& eventName) {
    for (AnimEventTargetController* target : animEventTargets.All())
        if (target->IsProp() && target->Enabled() && !target->currentAnimEvent && target->object->name == targetName &&
            Helper::Equals(target->prevAnimEventName, eventName))
            return target;
    return nullptr;
}

/// Returns a free prop of that name, or null. If `continueFromEvent` is not empty, returns the prop that has played
/// that event last, free or not.
AnimEventTargetController* AnimEventTargetController::GetStaticAnimEventTarget(const std::string& targetName,
                                                                               const std::string& continueFromEvent) {
    for (AnimEventTargetController* target : animEventTargets.All())
        if (target->IsProp() && target->object->name == targetName &&
            (continueFromEvent.empty() ? !target->Enabled() : target->prevAnimEventName == continueFromEvent))
            return target;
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

/// Starts an event on this prop, unit or enemy.
void AnimEventTargetController::AssignAnimEvent(const AnimEvent& animEvent) {
    ResetAnimEventTarget();
    currentAnimEvent = animEvent;
    AnimEvent& event = *currentAnimEvent;
    prevAnimEventName = event.name;
    animEventLoopCount = event.eventLoopCount;
    event.staticPos.y = 0;

    Helper::SetActive(sprite.Get(), true);
    if (event.initSpriteState) {
        ApplyLayer(event.initSpriteState->layer);
        object->LocalScale(InitialScale(event));
    }
    OnAlphaUpdate(event.initSpriteState ? event.initSpriteState->alpha : 1);
    if (IsProp()) ReposLocal(event.staticPos);
    startedSteps = {std::vector<bool>(event.animData.size()), std::vector<bool>(event.posData.size()),
                    std::vector<bool>(event.scaleData.size()), std::vector<bool>(event.triggers.size()),
                    std::vector<bool>(event.alphaData.size())};
    if (unitComp) unitComp->SetNPCIsActivated(false);
    if (enemyComp) enemyComp->CurrentState(EnemyController::State::Idle);
    Enabled(true);
    // While the stage is set up, GameController arranges all targets together. Only the first clip is needed now,
    // because it is visible while the stage fades in.
    if (!GameController::AfterState(GameController::State::Fade)) return UpdateClips();
    ArrangeGroundTargets();
    ArrangeTopTargets();
}

/// Puts the target above all characters, on the ground, or among the characters, which are sorted by depth.
void AnimEventTargetController::ApplyLayer(LayerType layer) {
    if (layer == LayerType::Top) {
        topTargets.Add(this);
    } else if (layer == LayerType::Ground) {
        currentAnimEvent->staticPos.y = GROUND_PROP_Y;
        if (sprite && sprite->followsParentOrder) groundTargets.Add(this);
    } else {
        if (sprite) sprite->followsParentOrder = true;
        if (GameController::IsActive()) GameController::AddCharacter(object);
    }
}

// ---- the timeline

void AnimEventTargetController::OnFrame() {
    const bool isFadingIn = GameController::IsActive() && GameController::GameState() == GameController::State::Fade;
    TweenPaused(isFadingIn);
    if (isFadingIn || !currentAnimEvent) return;
    animEventTimer += Time::Delta();
    SetClipPaused(GameController::SkipCharAction());  // pauses while a unit is levelled up or a card is being revealed

    // At most one step of each kind starts in a frame.
    UpdateClips();
    StartDueMove();
    StartDueScaling();
    FireDueTrigger();
    StartDueFade();
    CheckEventEnd();
}

/// Returns the next step of this kind whose time has come, marks it as started and plays its sound. Returns null if
/// there is none.
template <class T>
const T* AnimEventTargetController::TakeDueStep(Step stepKind, const std::vector<T>& steps) {
    std::vector<bool>& isStarted = startedSteps[static_cast<std::size_t>(stepKind)];
    for (std::size_t i = 0; i < steps.size(); ++i) {
        if (isStarted[i] || steps[i].time0 > animEventTimer) continue;
        isStarted[i] = true;
        PlayAudio(steps[i].audio);
        return &steps[i];
    }
    return nullptr;
}

/// Starts the next clip when its time has come, and stops a finished clip at its end time.
void AnimEventTargetController::UpdateClips() {
    if (!animator) return;
    const std::vector<AnimEvent::AnimData>& clips = currentAnimEvent->animData;
    const bool hasClipsLeft = std::ranges::count(startedSteps[static_cast<std::size_t>(Step::Anim)], false) > 0;
    if (hasClipsLeft) {
        StartDueClip();
        if (lastFinishedClip >= 0 && animator->IsPlaying(clips[lastFinishedClip].animName) &&
            animEventTimer >= clips[lastFinishedClip].time1)
            animator->Stop();
    }
    // `curAnimData` is the index of the clip that must be playing. Other code may have started a different one.
    if (curAnimData >= 0 && (!animator->CurrentClip() || animator->CurrentClip()->name != clips[curAnimData].animName))
        Helper::PlayOnce(animator, clips[curAnimData].animName);
}

/// Plays the next clip whose time has come. A clip with repetitions is played that often, at equal intervals.
void AnimEventTargetController::StartDueClip() {
    const std::vector<AnimEvent::AnimData>& clips = currentAnimEvent->animData;
    std::vector<bool>& isFinished = startedSteps[static_cast<std::size_t>(Step::Anim)];
    for (int i = 0; i < static_cast<int>(clips.size()); ++i) {
        const AnimEvent::AnimData& clip = clips[i];
        if (isFinished[i] || clip.time0 > animEventTimer) continue;
        curAnimData = i;
        if (animRepeatCount < clip.repeat) {
            const float secondsPerRepetition = (clip.time1 - clip.time0) / static_cast<float>(clip.repeat);
            if (animEventTimer - clip.time0 < secondsPerRepetition * static_cast<float>(animRepeatCount)) continue;
            ++animRepeatCount;
            return PlayClip(clip);
        }
        isFinished[i] = true;
        lastFinishedClip = i;
        animRepeatCount = 0;
        if (clip.repeat < 1) PlayClip(clip);
        return;
    }
}

void AnimEventTargetController::PlayClip(const AnimEvent::AnimData& clip) {
    PlayAudio(clip.audio);
    animator->Play(clip.animName);
}

/// Starts the next movement whose time has come, and turns the target to where it goes.
void AnimEventTargetController::StartDueMove() {
    const auto* move = TakeDueStep(Step::Pos, currentAnimEvent->posData);
    if (!move) return;
    const vec3 startPosition = object->LocalPosition();
    if (!move->dontChangeDir) {
        FaceDirection(Helper::ViewDirectionXZ(startPosition, move->pos));
        if (enemyComp) {  // the enemy must not walk back after the event
            if (EnemySpawn* spawn = enemyComp->AssignedEnemySpawn()) spawn->assignedSpawnPos = move->pos;
            enemyComp->MoveTarget(move->pos);
        }
    }
    vec3 targetPosition = ToScenePosition(move->pos);
    const float seconds = move->time1 - move->time0;
    if (GameController::IsActive()) {
        targetPosition.y = startPosition.y;
        GameController::AddToMovingSprites(object->GetOrAdd<GroupSpriteController>());
        CancelCalls(&AnimEventTargetController::RemoveFromMovingSprites);
        CallLater(&AnimEventTargetController::RemoveFromMovingSprites, seconds + SORTING_SECONDS_AFTER_MOVE);
    }
    tweenIds.push_back(Tween::MoveLocal(object, targetPosition, seconds));
}

void AnimEventTargetController::StartDueScaling() {
    const auto* step = TakeDueStep(Step::Scale, currentAnimEvent->scaleData);
    if (!step) return;
    FaceDirection(step->scale.x < 0 ? 1 : -1);
    // The sign of x is the facing direction, which FaceDirection has already set.
    const vec3 scale(std::abs(step->scale.x), step->scale.y, step->scale.z);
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

void AnimEventTargetController::ReposLocal(vec3 position) { object->LocalPosition(ToScenePosition(position)); }

void AnimEventTargetController::CheckEventEnd() {
    if (!currentAnimEvent || animEventTimer <= currentAnimEvent->length) return;
    if (currentAnimEvent->eventLoopCount < 0) return ResetAnimEventTarget_LoopEvent();
    if (animEventLoopCount-- > 0) return ResetAnimEventTarget_LoopEvent();
    EndEvent();
}

/// Starts the next repetition of the event. Only steps of the kinds that may be repeated are played again.
void AnimEventTargetController::ResetAnimEventTarget_LoopEvent() {
    const AnimEvent& event = *currentAnimEvent;
    ResetAnimEventTarget();
    for (const Step stepKind : event.allowedLoopType) {
        std::vector<bool>& isStarted = startedSteps[static_cast<std::size_t>(stepKind)];
        isStarted.assign(isStarted.size(), false);
        if (stepKind == Step::Pos && IsProp()) ReposLocal(event.staticPos);
        if (stepKind == Step::Scale) object->LocalScale(InitialScale(event));
        if (stepKind == Step::Alpha) OnAlphaUpdate(event.initSpriteState ? event.initSpriteState->alpha : 1);
    }
}

/// Ends the event. A unit or enemy then acts on its own again or is disabled, as the event demands.
void AnimEventTargetController::EndEvent() {
    const bool disablesTarget = currentAnimEvent->disableTargetOnEventEnd;
    const bool activatesActor = currentAnimEvent->activateActorOnEventEnd;
    ResetAnimEventTarget();
    currentAnimEvent.reset();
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
    curAnimData = lastFinishedClip = -1;
    animRepeatCount = 0;
}

void AnimEventTargetController::TweenPaused(bool shouldPause) {
    if (std::exchange(_tweenPaused, shouldPause) == shouldPause) return;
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
    const SceneInfoData::CardUnlock* card = SceneInfoController::GetCardUnlock(SpawnType::AnimItem);
    if (!card) return;
    if (ItemController* item = ItemController::Spawn(position, trigger.item, trigger.itemDir))
        item->effect = static_cast<int>(card->classType);
}

void AnimEventTargetController::PlayAudio(const std::optional<AnimEventData::Audio>& audio) const {
    if (!audio || audio->name.empty()) return;
    if (GameController::HasEnded()) return;  // while the result is shown, no other sounds are played
    float volume = audio->volume;
    if (audio->volIsDistDependent && SummonerController::summoner) {
        const vec3 summonerPosition = SummonerController::summoner->object->LocalPosition();
        volume *=
            1 -
            std::min(glm::distance(object->LocalPosition(), summonerPosition) / Values::SfxMaxDistToSummoner(), 1.0f);
    }
    MainController::PlayAudio_SoundEffect(audio->name, audio->delay, volume);
}
