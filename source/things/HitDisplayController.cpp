#include "things/HitDisplayController.h"

#include <algorithm>

#include "battlefield/Character.h"
#include "battlefield/GameController.h"
#include "core/Helper.Choice.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(HitDisplayController);

namespace {
constexpr int OF_EACH_WORD = 6;
}

void HitDisplayController::AddAssets() { GameController::AddAsset(OF_EACH_WORD, "Hit Display/", TypeOf<HitMessage>()); }

void HitDisplayController::DisplayHitMessage(const Character* over, HitMessage message, vec3 above) {
    if (over->Sprite()) DisplayHitMessage(over->HealthBarSliderPos() + above, over->Sprite()->SortingOrder(), message);
}

void HitDisplayController::DisplayHitMessage(vec3 place, int sortingOrder, HitMessage message, Object* parent) {
    HitDisplayController* display = Helper::FirstFree(hitDisplays, &HitDisplayController::messageType, message);
    if (!display || !display->sprite) return;
    display->Enabled(true);
    display->sprite->SortingOrder(sortingOrder + 1);
    display->Start(display->Display(place));
    if (parent && display->Enabled()) display->object->Parent(parent);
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

Sequence HitDisplayController::Display(vec3 place) {
    sprite->Visible(true);
    object->Position(place);
    const int last = tweenInfos.empty() ? -1 : tweenInfos.back().id;
    for (int id = 0; id <= last; ++id) {
        const std::vector<const TweenInfo*> steps = GetTweenInfosById(id);
        if (steps.empty()) continue;
        const float seconds = LengthOf(steps);
        for (const TweenInfo* step : steps) Begin(*step, place, seconds);
        co_await Seconds(seconds);
    }
    Enabled(false);
}

std::vector<const TweenInfo*> HitDisplayController::GetTweenInfosById(int id) const {
    std::vector<const TweenInfo*> found;
    for (const TweenInfo& step : tweenInfos)
        if (step.id == id) found.push_back(&step);
    return found;
}

float HitDisplayController::LengthOf(const std::vector<const TweenInfo*>& steps) const {
    float longest = 0;
    for (const TweenInfo* step : steps) {
        longest = std::max(longest, step->duration);
        if (step->tweenType == TweenInfo::Type::Animate)
            longest = std::max(longest, sprite->ClipLength(step->animName));
    }
    return longest;
}

void HitDisplayController::Begin(const TweenInfo& step, vec3 place, float seconds) {
    const TweenOptions onRealTime{.useEstimatedTime = true};
    const auto at = [place](vec3 offset) { return vec3(place.x + offset.x, 0, place.z + offset.z); };
    switch (step.tweenType) {
        case TweenInfo::Type::Move:
            object->Position(at(step.tweenVectorFrom));
            Tween::Move(object, at(step.tweenVectorTo), seconds, onRealTime);
            break;
        case TweenInfo::Type::Rotate:
            object->EulerAngles(step.tweenVectorFrom);
            Tween::Turn(object, step.tweenVectorTo, seconds, onRealTime);
            break;
        case TweenInfo::Type::Scale:
            object->LocalScale(vec3(step.tweenValueFrom));
            Tween::Scale(object, vec3(step.tweenValueTo), seconds, onRealTime);
            break;
        case TweenInfo::Type::FadeIn:
            Tween::CancelAll(object);
            break;
        case TweenInfo::Type::FadeOut:
            Tween::CancelAll(object);
            Tween::Value(this, 1.0f, 0.0f, seconds, [this](float alpha) { sprite->Alpha(alpha); });
            break;
        case TweenInfo::Type::Stay:
            break;
        case TweenInfo::Type::Animate:
            sprite->Play(step.animName);
            break;
    }
}
