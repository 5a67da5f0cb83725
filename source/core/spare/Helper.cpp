#include "core/spare/Helper.h"

#include <cmath>

#include "engine/draw/Animator.h"
#include "engine/interface/UIWidget.h"
#include "engine/sound/Sound.h"

namespace Helper {

// ---- sprites and widgets

void SpriteBatchSet(Sprite* sprite, bool shouldShow) {
    if (sprite->Visible() != shouldShow) sprite->Visible(shouldShow);
    sprite->Enabled(shouldShow);
}
float CurrentClipLength(const AnimatedSprite* sprite) {
    const Clip* clip = sprite->CurrentClip();
    return clip ? Length(*clip) : -1;
}
const Clip* GetClipByName(const AnimatedSprite* sprite, std::string_view animName) {
    return sprite->FindClip(animName);
}
void rescaleZ(Sprite* target, float z) { target->Scale({target->Scale().x, target->Scale().y, z}); }
void setColorR(UIWidget* widget, float red) { widget->Red(red); }
void setColorG(UIWidget* widget, float green) { widget->Green(green); }
void setColorB(UIWidget* widget, float blue) { widget->Blue(blue); }

// ---- places

/// Changes only the z of the scale. Uses 0 if `z` is no number, which is the result of dividing 0 by 0.
void rescaleZ(Object* target, float z) {
    target->LocalScale({target->LocalScale().x, target->LocalScale().y, std::isnan(z) ? 0 : z});
}
float ViewDirectionXZ_Right(vec3 from, vec3 to) { return ViewDirectionXZ(from, to); }
int ViewDirectionXZ_Forward(vec3 from, vec3 to) {
    const float z = DirectionXZ(from, to).z;
    return (z > 0) - (z < 0);
}

// ---- numbers, words and sounds

int Int10(float value) { return round(value * 10); }  // in tenths
/// Replaces each of the separators by a new one: "Dire_Wolf" becomes "Dire-Wolf" for "_" and "-".
std::string SplitAndStitch(std::string_view text, std::string_view separators, std::string_view newSeparator) {
    std::string joined;
    for (const std::string& part : SplitBy(text, separators)) {
        if (!joined.empty()) joined += newSeparator;
        joined += part;
    }
    return joined;
}
void SetVolume(std::string_view name, float volume) { Sound::Volume(name, volume); }

}  // namespace Helper
