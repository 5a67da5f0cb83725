#include "things/HitDisplayController.h"

#include <algorithm>

#include "battlefield/Character.h"
#include "battlefield/GameController.h"
#include "core/Helper.Choice.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(HitDisplayController);

namespace {
constexpr int COPIES_PER_MESSAGE = 6;
}

/// Registers several copies of every word, which are loaded with the stage.
void HitDisplayController::AddAssets() {
    GameController::AddAsset(COPIES_PER_MESSAGE, "Hit Display/", TypeOf<HitMessage>());
}

void HitDisplayController::DisplayHitMessage(const Character* character, HitMessage message, vec3 offset) {
    if (character->Sprite())
        DisplayHitMessage(character->HealthBarSliderPos() + offset, character->Sprite()->SortingOrder(), message);
}

void HitDisplayController::DisplayHitMessage(vec3 position, int sortingOrder, HitMessage message, Object* parent) {
    HitDisplayController* display = Helper::FirstFree(hitDisplays, &HitDisplayController::messageType, message);
    if (!display || !display->sprite) return;
    display->Enabled(true);
    display->sprite->SortingOrder(sortingOrder + 1);
    display->Start(display->PlaySteps(position));
    if (parent && display->Enabled()) display->object->Parent(parent);  // the word moves with the parent
}

void HitDisplayController::OnCreated() {
    hitDisplays.Add(this);
    sprite = object->GetBelow<AnimatedSprite>(Inactive::Include);
    oriParent = object->Parent();
    Enabled(false);
    OnDisabled();
}

void HitDisplayController::OnDisabled() {
    StopAll();
    if (sprite) {
        sprite->Visible(false);
        sprite->Alpha(1);
    }
    if (oriParent && object->Parent() != oriParent) object->Parent(oriParent);
}

/// Shows the word, and plays its animation steps. Steps with the same id run together.
Sequence HitDisplayController::PlaySteps(vec3 position) {
    sprite->Visible(true);
    object->Position(position);
    const int lastId = tweenInfos.empty() ? -1 : tweenInfos.back().id;
    for (int id = 0; id <= lastId; ++id) {
        const std::vector<const TweenInfo*> steps = GetTweenInfosById(id);
        if (steps.empty()) continue;
        const float duration = LongestDuration(steps);
        for (const TweenInfo* step : steps) StartStep(*step, position, duration);
        co_await Seconds(duration);
    }
    Enabled(false);
}

std::vector<const TweenInfo*> HitDisplayController::GetTweenInfosById(int id) const {
    std::vector<const TweenInfo*> steps;
    for (const TweenInfo& step : tweenInfos)
        if (step.id == id) steps.push_back(&step);
    return steps;
}

/// Returns the seconds until all of these steps have ended.
float HitDisplayController::LongestDuration(const std::vector<const TweenInfo*>& steps) const {
    float longestDuration = 0;
    for (const TweenInfo* step : steps) {
        longestDuration = std::max(longestDuration, step->duration);
        if (step->tweenType == TweenInfo::Type::Animate)
            longestDuration = std::max(longestDuration, sprite->ClipLength(step->animName));
    }
    return longestDuration;
}

/// Starts one step of the animation. Positions are relative to the place where the word has appeared.
void HitDisplayController::StartStep(const TweenInfo& step, vec3 position, float duration) {
    const TweenOptions inRealTime{.useEstimatedTime = true};
    const auto positionWithOffset = [position](vec3 offset) {
        return vec3(position.x + offset.x, 0, position.z + offset.z);
    };
    switch (step.tweenType) {
        case TweenInfo::Type::Move:
            object->Position(positionWithOffset(step.tweenVectorFrom));
            Tween::Move(object, positionWithOffset(step.tweenVectorTo), duration, inRealTime);
            break;
        case TweenInfo::Type::Rotate:
            object->EulerAngles(step.tweenVectorFrom);
            Tween::Turn(object, step.tweenVectorTo, duration, inRealTime);
            break;
        case TweenInfo::Type::Scale:
            object->LocalScale(vec3(step.tweenValueFrom));
            Tween::Scale(object, vec3(step.tweenValueTo), duration, inRealTime);
            break;
        case TweenInfo::Type::FadeIn:  // the word is opaque already, so only the last steps are ended
            Tween::CancelAll(object);
            break;
        case TweenInfo::Type::FadeOut:
            Tween::CancelAll(object);
            Tween::Value(this, 1.0f, 0.0f, duration, [this](float alpha) { sprite->Alpha(alpha); });
            break;
        case TweenInfo::Type::Stay:
            break;
        case TweenInfo::Type::Animate:
            sprite->Play(step.animName);
            break;
    }
}
