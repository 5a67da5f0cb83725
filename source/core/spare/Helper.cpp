#include "core/spare/Helper.h"

#include <cmath>

#include "engine/draw/Animator.h"
#include "engine/interface/UIWidget.h"
#include "engine/sound/Sound.h"

namespace Helper {

// ---- sprites and widgets

void SpriteBatchSet(Sprite* value, bool isTrue) {
    if (value->Visible() != isTrue) value->Visible(isTrue);
    value->Enabled(isTrue);
}
float CurrentClipLength(const AnimatedSprite* value) {
    const Clip* clip = value->CurrentClip();
    return clip ? Length(*clip) : -1;
}
const Clip* GetClipByName(const AnimatedSprite* value, std::string_view animName) { return value->FindClip(animName); }
void rescaleZ(Sprite* value, float z) { value->Scale({value->Scale().x, value->Scale().y, z}); }
void setColorR(UIWidget* value, float red) { value->Red(red); }
void setColorG(UIWidget* value, float green) { value->Green(green); }
void setColorB(UIWidget* value, float blue) { value->Blue(blue); }

// ---- places

void rescaleZ(Object* value, float z) {
    value->LocalScale({value->LocalScale().x, value->LocalScale().y, std::isnan(z) ? 0 : z});
}
float ViewDirectionXZ_Right(vec3 callerPos, vec3 targetPos) { return ViewDirectionXZ(callerPos, targetPos); }
int ViewDirectionXZ_Forward(vec3 callerPos, vec3 targetPos) {
    const float z = DirectionXZ(callerPos, targetPos).z;
    return (z > 0) - (z < 0);
}

// ---- numbers, words and sounds

int Int10(float value) { return round(value * 10); }
std::string SplitAndStitch(std::string_view value, std::string_view seperators, std::string_view stitchLinkage) {
    std::string stitched;
    for (const std::string& part : SplitBy(value, seperators)) {
        if (!stitched.empty()) stitched += stitchLinkage;
        stitched += part;
    }
    return stitched;
}
void SetVolume(std::string_view name, float volume) { Sound::Volume(name, volume); }

}  // namespace Helper
