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

/// Ground props lie below all characters.
constexpr float GROUND_Y = -5;
/// Seconds after a move for which the depth sorting still checks the target.
constexpr float SETTLE_TIME = 10;

/// Converts a position of an event to the scene's coordinates. Events are written in the battlefield's units, which the
/// world map translates to its picture.
vec3 InScene(vec3 position) {
    return GameController::IsActive() ? position : vec3(position.x * 4 + 512, position.z * 4 - 384, -2);
}

vec3 FirstScale(const AnimEventData::AnimEvent& event) {
    return event.initSpriteState && event.initSpriteState->scale ? event.initSpriteState->scale->pos : vec3(1);
}

template <class T>
std::vector<T*> InOrder(Registry<T>& targets, bool fromBack) {
    std::vector<T*> found = targets.List();
    targets.Clear();
    std::ranges::stable_sort(found, {}, [fromBack](const T* target) {
        const float z = target->object->LocalPosition().z;
        return fromBack ? -z : z;
    });
    return found;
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
    if (IsStatic()) Helper::SetActive(sprite.Get(), false);
    Enabled(false);
}

void AnimEventTargetController::OnEnabled() {
    if (IsStatic()) Helper::SetActive(sprite.Get(), true);
}

void AnimEventTargetController::OnDisabled() {
    ResetAnimEventTarget();
    if (!IsStatic()) return;
    Helper::SetActive(sprite.Get(), false);
    if (GameController::IsActive()) GameController::RemoveCharacter(object);
}

void AnimEventTargetController::OnDestroyed() {
    if (currentAnimEvent) ResetAnimEventTarget();  // without an event an actor plays its own clips
    animEventTargets.Remove(this);
}

// ---- choosing a target

AnimEventTargetController* AnimEventTargetController::GetActiveStaticTarget(const std::string& targetName,
                                                                            const std::string& eventName) {
    for (AnimEventTargetController* target : animEventTargets.All())
        if (target->IsStatic() && target->Enabled() && !target->currentAnimEvent &&
            target->object->name == targetName && Helper::Equals(target->prevAnimEventName, eventName))
            return target;
    return nullptr;
}

AnimEventTargetController* AnimEventTargetController::GetStaticAnimEventTarget(const std::string& targetName,
                                                                               const std::string& continueFromEvent) {
    for (AnimEventTargetController* target : animEventTargets.All())
        if (target->IsStatic() && target->object->name == targetName &&
            (continueFromEvent.empty() ? !target->Enabled() : target->prevAnimEventName == continueFromEvent))
            return target;
    return nullptr;
}

void AnimEventTargetController::DisableAnimEventTargets() {
    for (AnimEventTargetController* target : animEventTargets.All()) target->Enabled(false);
}

void AnimEventTargetController::ArrangeGroundTargets(int groundLayer) {
    for (AnimEventTargetController* target : InOrder(groundTargets, false)) {
        Helper::SetInitialSortingOrder(target->sprite, groundLayer--);
        Helper::reposY(target->object, GROUND_Y);
    }
}

void AnimEventTargetController::ArrangeTopTargets(int topLayer) {
    for (AnimEventTargetController* target : InOrder(topTargets, true))
        Helper::SetInitialSortingOrder(target->sprite, topLayer++);
}

void AnimEventTargetController::AssignAnimEvent(const AnimEvent& animEvent) {
    ResetAnimEventTarget();
    currentAnimEvent = animEvent;
    AnimEvent& event = *currentAnimEvent;
    prevAnimEventName = event.name;
    animEventLoopCount = event.eventLoopCount;
    event.staticPos.y = 0;

    Helper::SetActive(sprite.Get(), true);
    if (event.initSpriteState) {
        JoinLayer(event.initSpriteState->layer);
        object->LocalScale(FirstScale(event));
    }
    OnAlphaUpdate(event.initSpriteState ? event.initSpriteState->alpha : 1);
    if (IsStatic()) ReposLocal(event.staticPos);
    started = {std::vector<bool>(event.animData.size()), std::vector<bool>(event.posData.size()),
               std::vector<bool>(event.scaleData.size()), std::vector<bool>(event.triggers.size()),
               std::vector<bool>(event.alphaData.size())};
    if (unitComp) unitComp->SetNPCIsActivated(false);
    if (enemyComp) enemyComp->CurrentState(EnemyController::State::Idle);
    Enabled(true);
    // While the stage is set up, GameController arranges all targets together. Only the first clip is needed now,
    // because it is visible while the stage fades in.
    if (!GameController::AfterState(GameController::State::Fade)) return StepClips();
    ArrangeGroundTargets();
    ArrangeTopTargets();
}

void AnimEventTargetController::JoinLayer(LayerType layer) {
    if (layer == LayerType::Top) {
        topTargets.Add(this);
    } else if (layer == LayerType::Ground) {
        currentAnimEvent->staticPos.y = GROUND_Y;
        if (sprite && sprite->followsParentOrder) groundTargets.Add(this);
    } else {
        if (sprite) sprite->followsParentOrder = true;
        if (GameController::IsActive()) GameController::AddCharacter(object);
    }
}

// ---- the timeline

void AnimEventTargetController::OnFrame() {
    const bool waits = GameController::IsActive() && GameController::GameState() == GameController::State::Fade;
    TweenPaused(waits);
    if (waits || !currentAnimEvent) return;
    animEventTimer += Time::Delta();
    PauseClip(GameController::SkipCharAction());

    // At most one step of each kind starts in a frame.
    StepClips();
    StepMoves();
    StepScales();
    StepTriggers();
    StepAlphas();
    CheckEnd();
}

template <class T>
const T* AnimEventTargetController::Due(Step kind, const std::vector<T>& steps) {
    std::vector<bool>& begun = started[static_cast<std::size_t>(kind)];
    for (std::size_t i = 0; i < steps.size(); ++i) {
        if (begun[i] || steps[i].time0 > animEventTimer) continue;
        begun[i] = true;
        PlayAudio(steps[i].audio);
        return &steps[i];
    }
    return nullptr;
}

void AnimEventTargetController::StepClips() {
    if (!animator) return;
    const std::vector<AnimEvent::AnimData>& clips = currentAnimEvent->animData;
    if (std::ranges::count(started[static_cast<std::size_t>(Step::Anim)], false) > 0) {
        BeginClip();
        if (lastAnimData >= 0 && animator->IsPlaying(clips[lastAnimData].animName) &&
            animEventTimer >= clips[lastAnimData].time1)
            animator->Stop();
    }
    // Other code may have started a different clip.
    if (curAnimData >= 0 && (!animator->CurrentClip() || animator->CurrentClip()->name != clips[curAnimData].animName))
        Helper::PlayOnce(animator, clips[curAnimData].animName);
}

/// Plays the next clip whose time has come. A clip that repeats stays the next one until it has been played that often.
void AnimEventTargetController::BeginClip() {
    const std::vector<AnimEvent::AnimData>& clips = currentAnimEvent->animData;
    std::vector<bool>& through = started[static_cast<std::size_t>(Step::Anim)];
    for (int i = 0; i < static_cast<int>(clips.size()); ++i) {
        const AnimEvent::AnimData& clip = clips[i];
        if (through[i] || clip.time0 > animEventTimer) continue;
        curAnimData = i;
        if (animRepeatCount < clip.repeat) {
            const float every = (clip.time1 - clip.time0) / static_cast<float>(clip.repeat);
            if (animEventTimer - clip.time0 < every * static_cast<float>(animRepeatCount)) continue;
            ++animRepeatCount;
            return PlayClip(clip);
        }
        through[i] = true;
        lastAnimData = i;
        animRepeatCount = 0;
        if (clip.repeat < 1) PlayClip(clip);
        return;
    }
}

void AnimEventTargetController::PlayClip(const AnimEvent::AnimData& clip) {
    PlayAudio(clip.audio);
    animator->Play(clip.animName);
}

void AnimEventTargetController::StepMoves() {
    const auto* move = Due(Step::Pos, currentAnimEvent->posData);
    if (!move) return;
    const vec3 place = object->LocalPosition();
    if (!move->dontChangeDir) {
        Face(Helper::ViewDirectionXZ(place, move->pos));
        if (enemyComp) {
            if (EnemySpawn* spawn = enemyComp->AssignedEnemySpawn()) spawn->assignedSpawnPos = move->pos;
            enemyComp->MoveTarget(move->pos);
        }
    }
    vec3 target = InScene(move->pos);
    const float seconds = move->time1 - move->time0;
    if (GameController::IsActive()) {
        target.y = place.y;
        GameController::AddToMovingSprites(object->GetOrAdd<GroupSpriteController>());
        CancelCalls(&AnimEventTargetController::RemoveFromMovingSprites);
        CallLater(&AnimEventTargetController::RemoveFromMovingSprites, seconds + SETTLE_TIME);
    }
    tweenIds.push_back(Tween::MoveLocal(object, target, seconds));
}

void AnimEventTargetController::StepScales() {
    const auto* step = Due(Step::Scale, currentAnimEvent->scaleData);
    if (!step) return;
    Face(step->scale.x < 0 ? 1 : -1);
    // The sign of x is the facing direction, which Face has already set.
    const vec3 scale(std::abs(step->scale.x), step->scale.y, step->scale.z);
    tweenIds.push_back(Tween::Scale(object, scale, step->time1 - step->time0));
}

void AnimEventTargetController::StepTriggers() {
    const auto* step = Due(Step::Trigger, currentAnimEvent->triggers);
    if (!step) return;
    const AnimEvent::Trigger trigger = *step;  // a copy, because it may start another event on this target
    if (trigger.dropItem) SpawnItem(trigger);
    PathPointController::InitiateTriggerEvent(trigger.id);
}

void AnimEventTargetController::StepAlphas() {
    const auto* step = currentAnimEvent ? Due(Step::Alpha, currentAnimEvent->alphaData) : nullptr;
    if (!step || !sprite) return;
    tweenIds.push_back(Tween::Value(object, sprite->Alpha(), step->targetAlpha, step->time1 - step->time0,
                                    WhileAlive(this, &AnimEventTargetController::OnAlphaUpdate)));
}

void AnimEventTargetController::ReposLocal(vec3 position) { object->LocalPosition(InScene(position)); }

void AnimEventTargetController::CheckEnd() {
    if (!currentAnimEvent || animEventTimer <= currentAnimEvent->length) return;
    if (currentAnimEvent->eventLoopCount < 0) return ResetAnimEventTarget_LoopEvent();
    if (animEventLoopCount-- > 0) return ResetAnimEventTarget_LoopEvent();
    EndEvent();
}

void AnimEventTargetController::ResetAnimEventTarget_LoopEvent() {
    const AnimEvent& event = *currentAnimEvent;
    ResetAnimEventTarget();
    for (const Step kind : event.allowedLoopType) {
        std::vector<bool>& steps = started[static_cast<std::size_t>(kind)];
        steps.assign(steps.size(), false);
        if (kind == Step::Pos && IsStatic()) ReposLocal(event.staticPos);
        if (kind == Step::Scale) object->LocalScale(FirstScale(event));
        if (kind == Step::Alpha) OnAlphaUpdate(event.initSpriteState ? event.initSpriteState->alpha : 1);
    }
}

void AnimEventTargetController::EndEvent() {
    const bool disables = currentAnimEvent->disableTargetOnEventEnd;
    const bool activates = currentAnimEvent->activateActorOnEventEnd;
    ResetAnimEventTarget();
    currentAnimEvent.reset();
    if (disables || !IsStatic()) Enabled(false);
    if (unitComp) {
        if (disables) unitComp->Enabled(false);
        if (activates) unitComp->SetNPCIsActivated(true);
    } else if (enemyComp) {
        enemyComp->ForceClearAnimName();  // so that the enemy starts its own clip again
        if (disables) enemyComp->Enabled(false);
        if (activates) enemyComp->FindTarget();
    }
}

// ---- actions of the steps

void AnimEventTargetController::Face(int direction) {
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

void AnimEventTargetController::ResetAnimEventTarget() {
    for (const int tween : std::exchange(tweenIds, {})) Tween::Cancel(tween);
    if (animator) animator->Stop();
    animEventTimer = 0;
    curAnimData = lastAnimData = -1;
    animRepeatCount = 0;
}

void AnimEventTargetController::TweenPaused(bool paused) {
    if (std::exchange(_tweenPaused, paused) == paused) return;
    if (paused)
        Tween::Pause(object);
    else
        Tween::Resume(object);
    PauseClip(paused);
}

void AnimEventTargetController::PauseClip(bool paused) {
    if (!animator || animator->IsPaused() == paused) return;
    if (paused)
        animator->Pause();
    else
        animator->Resume();
}

void AnimEventTargetController::RemoveFromMovingSprites() {
    GameController::RemoveFromMovingSprite(object->Get<GroupSpriteController>());
}

void AnimEventTargetController::SpawnItem(const AnimEvent::Trigger& trigger) const {
    if (trigger.item == ItemType::Empty) return;
    const vec3 place = object->LocalPosition();
    if (trigger.item != ItemType::CardUnlock) {
        ItemController::Spawn(place, trigger.item, trigger.itemDir);
        return;
    }
    using SpawnType = SceneInfoData::CardUnlock::SpawnType;
    const SceneInfoData::CardUnlock* card = SceneInfoController::GetCardUnlock(SpawnType::AnimItem);
    if (!card) return;
    if (ItemController* item = ItemController::Spawn(place, trigger.item, trigger.itemDir))
        item->effect = static_cast<int>(card->classType);
}

void AnimEventTargetController::PlayAudio(const std::optional<AnimEventData::Audio>& audio) const {
    if (!audio || audio->name.empty()) return;
    if (GameController::HasEnded()) return;  // no other sounds while the result is shown
    float volume = audio->volume;
    if (audio->volIsDistDependent && SummonerController::summoner) {
        const vec3 listener = SummonerController::summoner->object->LocalPosition();
        volume *= 1 - std::min(glm::distance(object->LocalPosition(), listener) / Values::SfxMaxDistToSummoner(), 1.0f);
    }
    MainController::PlayAudio_SoundEffect(audio->name, audio->delay, volume);
}
