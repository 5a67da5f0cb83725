#include "core/HideDuringClips.h"

#include "core/Helper.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(HideDuringClips);

void HideDuringClips::OnCreated() { own = object->Get<Sprite>(); }

void HideDuringClips::OnFrame() {
    const Clip* clip = sprite->CurrentClip();
    const bool hides = clip && Helper::Contains(clips, clip->name);
    if (own->Visible() == hides) own->Visible(!hides);
}
