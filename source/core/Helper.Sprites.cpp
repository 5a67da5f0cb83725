#include "core/Helper.h"
#include "engine/draw/Animator.h"

namespace Helper {

namespace {
constexpr float STOPPED = 0.01f;  // used instead of 0, since a clip cannot play infinitely fast
}

void SetActive(Drawable* value, bool isActive) {
    if (!value) return;
    if (isActive && !value->Visible()) value->Visible(true);
    SetActive(value->object, isActive);
}
void SetActive(AnimatedSprite* value, bool isActive) {
    if (!value) return;
    value->playAtStart = false;
    SetActive(static_cast<Drawable*>(value), isActive);
}
void SetActive(Object* value, bool isActive) {
    if (value && value->Active() != isActive) value->Active(isActive);
}
bool IsActive(const Drawable* value) { return value && value->object->Active(); }

void SetInitialSortingOrder(Sprite* value, int order) {
    if (!value) return;
    reposY(value->object, 0);
    value->SortingOrder(order);
    value->inheritedSortingOrder = order;
    value->followsParentOrder = false;
}
void SetInheritSortingOrder(Sprite* value, int order) {
    if (!value) return;
    reposY(value->object, 0);
    value->inheritedSortingOrder = order;
    value->followsParentOrder = true;
}

// ---- clips

bool ContainsAnim(const AnimatedSprite* value, std::string_view animName) { return value->HasClip(animName); }
float ClipLength(const AnimatedSprite* value, std::string_view animName) { return value->ClipLength(animName); }
float Length(const Clip& value) { return value.Length(); }

void PlayOnce(AnimatedSprite* value, std::string_view animName, bool useRandomFrame) {
    const Clip* clip = value->FindClip(animName);
    if (!clip || value->IsPlaying(animName)) return;
    const int last = static_cast<int>(clip->frames.size()) - 1;
    if (useRandomFrame)
        value->PlayFromFrame(animName, last > 0 ? Chance::IntBelow(0, last) : 0);
    else
        value->Play(animName);
}
void PlayOnce(AnimatedSprite* value, std::string_view animName, float speedMultiplier) {
    const Clip* clip = value->FindClip(animName);
    if (clip)
        value->PlayFromTime(animName, 0, clip->framesPerSecond / (speedMultiplier == 0 ? STOPPED : speedMultiplier));
}
void Play(AnimatedSprite* value, std::string_view animName) {
    reposY(value->object, 0);
    value->Play(animName);
}

// ---- sizes

vec2 SpriteSize(const Sprite* value) { return value->PixelSize(); }
float SpriteSizeMultiplier(vec2 spriteSize, float cameraOrthoSize, float screenHeight) {
    return cameraOrthoSize / (spriteSize.y / screenHeight * cameraOrthoSize);
}

void rescale(Sprite* value, vec3 scale) { value->Scale(scale); }
void rescaleX(Sprite* value, float x) { value->Scale({x, value->Scale().y, value->Scale().z}); }
void rescaleY(Sprite* value, float y) { value->Scale({value->Scale().x, y, value->Scale().z}); }

}  // namespace Helper
