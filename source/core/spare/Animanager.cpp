#include "core/spare/Animanager.h"

#include "engine/draw/Animator.h"
#include "engine/draw/Overlay.h"

DESCRIBED_BEHAVIOUR(Animanager);

void Animanager::OnStarted() {
    if (testAnimation) Overlay::onDraw.Add(this, &Animanager::OnOverlay);
}

/// Shows a column of buttons, one for each clip. A button plays its clip.
void Animanager::OnOverlay() {
    auto* figure = object->Get<AnimatedSprite>();
    constexpr float BUTTON_SPACING = 35;
    Rect buttonArea{0, 0, /*width=*/200, /*height=*/30};
    for (const Anim& anim : anims) {
        const Clip* clip = figure->FindClip(anim.Name);
        const bool isPressed = Overlay::Button(buttonArea, "Play: " + anim.Name);  // also draws the button
        // A speed of 0 has not been set. Then the clip plays at its own speed.
        if (isPressed && clip)
            figure->PlayFromTime(anim.Name, 0, clip->framesPerSecond * (anim.speed == 0 ? 1 : anim.speed));
        buttonArea.y += BUTTON_SPACING;
    }
}
