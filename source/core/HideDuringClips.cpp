/*
 * Checks the playing clip against `clips` in every frame and sets the visibility of `hiddenSprite`
 * accordingly.
 */
#include "core/HideDuringClips.h"

#include "core/Helper.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(HideDuringClips);

void HideDuringClips::OnCreated() { hiddenSprite = object->Get<Sprite>(); }

void HideDuringClips::OnFrame() {
    const Clip* clip = sprite->CurrentClip();
    const bool shouldHide = clip && Helper::Contains(clips, clip->name);
    // Without a current clip, `shouldHide` is false, so the sprite is shown.
    if (hiddenSprite->Visible() == shouldHide) hiddenSprite->Visible(!shouldHide);
}
