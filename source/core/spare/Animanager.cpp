#include "core/spare/Animanager.h"

#include "engine/draw/Animator.h"
#include "engine/draw/Overlay.h"

DESCRIBED_BEHAVIOUR(Animanager);

void Animanager::OnStarted() {
    if (testAnimation) Overlay::onDraw.Add(this, &Animanager::OnOverlay);
}

/// Shows a button for each clip, which plays the clip.
void Animanager::OnOverlay() {
    auto* figure = object->Get<AnimatedSprite>();
    Rect buttonArea{0, 0, 200, 30};
    for (const Anim& anim : anims) {
        const Clip* clip = figure->FindClip(anim.Name);
        if (Overlay::Button(buttonArea, "Play: " + anim.Name) && clip)
            figure->PlayFromTime(anim.Name, 0, clip->framesPerSecond * (anim.speed == 0 ? 1 : anim.speed));
        buttonArea.y += 35;
    }
}
