/*
 * Shows a skill's effect as two sprites that are hidden except while their clips play. UseSkill
 * starts one ShowLayer sequence for each sprite, and that sequence hides its sprite again at the
 * end.
 */
#include "units/spare/ActiveSkillComponent_Magician.h"

#include "core/Helper.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(ActiveSkillComponent_Magician);

namespace {
constexpr int TOP_SPRITE_ORDER = -1, BOTTOM_SPRITE_ORDER = 13;
}

void ActiveSkillComponent_Magician::OnCreated() {
    Helper::SetInheritSortingOrder(topSprite, TOP_SPRITE_ORDER);
    Helper::SetInitialSortingOrder(bottomSprite, BOTTOM_SPRITE_ORDER);
    Helper::SetActive(topSprite, false);
    Helper::SetActive(bottomSprite, false);
}

void ActiveSkillComponent_Magician::UseSkill(float playBottomAnimDelay) {
    // Neither sequence waits for the other. With a delay of 0.5, the bottom layer appears half a
    // second after the top one, even if the top clip is still playing.
    Start(ShowLayer(topSprite, skillAnimTop, 0));
    Start(ShowLayer(bottomSprite, skillAnimBottom, playBottomAnimDelay));
}

/// Waits, then shows one layer of the effect until its clip has ended.
Sequence ActiveSkillComponent_Magician::ShowLayer(Ref<AnimatedSprite> sprite, std::string clip, float delay) {
    if (delay > 0) co_await Seconds(delay);
    Helper::SetActive(sprite, true);
    Helper::PlayOnce(sprite, clip);
    co_await Seconds(sprite->ClipLength(clip));
    Helper::SetActive(sprite, false);
}
