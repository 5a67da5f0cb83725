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

/// Shows a word such as "Miss" at this position, in front of everything that has this sorting order. The word becomes
/// a child of `parent`, if there is one. Does nothing if all copies of the word are in use.
void HitDisplayController::DisplayHitMessage(vec3 position, int sortingOrder, HitMessage message, Object* parent) {
    HitDisplayController* display = Helper::FirstFree(hitDisplays, &HitDisplayController::messageType, message);
    if (!display || !display->sprite) return;
    display->Enabled(true);
    display->sprite->SortingOrder(sortingOrder + 1);
    display->Start(display->PlaySteps(position));

    // A word without animation steps has ended already, and is free for its next use.
    const bool isStillShown = display->Enabled();
    if (parent && isStillShown) display->object->Parent(parent);
}

void HitDisplayController::OnCreated() {
    hitDisplays.Add(this);
    sprite = object->GetBelow<AnimatedSprite>(Inactive::Include);
    oriParent = object->Parent();
    Enabled(false);
    OnDisabled();
}

/// Hides the word that has popped up above a character, such as "Miss". This object can then show the word again. While
/// the word was visible, the object may have had another parent, so it returns to its original one.
void HitDisplayController::OnDisabled() {
    StopAll();
    if (sprite) {
        sprite->Visible(false);
        sprite->Alpha(1);
    }
    if (oriParent && object->Parent() != oriParent) object->Parent(oriParent);
}

/// Shows the word, and plays its animation steps in the order of their ids. Steps with the same id run together.
Sequence HitDisplayController::PlaySteps(vec3 position) {
    sprite->Visible(true);
    object->Position(position);
    const int lastId = tweenInfos.empty() ? -1 : tweenInfos.back().id;  // the list is sorted by id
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

/// Returns the seconds until all of these steps have ended. An Animate step lasts at least as long as its clip.
float HitDisplayController::LongestDuration(const std::vector<const TweenInfo*>& steps) const {
    float longestDuration = 0;
    for (const TweenInfo* step : steps) {
        longestDuration = std::max(longestDuration, step->duration);
        if (step->tweenType == TweenInfo::Type::Animate)
            longestDuration = std::max(longestDuration, sprite->ClipLength(step->animName));
    }
    return longestDuration;
}

/// Starts one step of the word's animation. The step's positions are relative to `position`, where the word appeared.
void HitDisplayController::StartStep(const TweenInfo& step, vec3 position, float duration) {
    const TweenOptions alsoDuringPause{.isRealTime = true};
    const auto positionWithOffset = [position](vec3 offset) {
        return vec3(position.x + offset.x, 0, position.z + offset.z);
    };
    switch (step.tweenType) {
        case TweenInfo::Type::Move:
            object->Position(positionWithOffset(step.tweenVectorFrom));
            Tween::Move(object, positionWithOffset(step.tweenVectorTo), duration, alsoDuringPause);
            break;
        case TweenInfo::Type::Rotate:
            object->EulerAngles(step.tweenVectorFrom);
            Tween::Turn(object, step.tweenVectorTo, duration, alsoDuringPause);
            break;
        case TweenInfo::Type::Scale:
            object->LocalScale(vec3(step.tweenValueFrom));
            Tween::Scale(object, vec3(step.tweenValueTo), duration, alsoDuringPause);
            break;

        // Both fades first end the movements that earlier steps have started, even if these have only just begun.
        case TweenInfo::Type::FadeIn:
            Tween::CancelAll(object);
            break;  // nothing to fade in: a new word is visible from the start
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
