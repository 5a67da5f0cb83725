#include "core/Helper.h"
#include "engine/draw/Animator.h"

namespace Helper {

namespace {
constexpr float MIN_SLOWDOWN = 0.01f;  // used instead of 0, by which a speed cannot be divided
}

void SetActive(Drawable* target, bool shouldBeActive) {
    if (!target) return;
    if (shouldBeActive && !target->Visible()) target->Visible(true);
    SetActive(target->object, shouldBeActive);
}
void SetActive(AnimatedSprite* target, bool shouldBeActive) {
    if (!target) return;
    target->playAtStart = false;
    SetActive(static_cast<Drawable*>(target), shouldBeActive);
}
void SetActive(Object* target, bool shouldBeActive) {
    if (target && target->Active() != shouldBeActive) target->Active(shouldBeActive);
}
bool IsActive(const Drawable* drawable) { return drawable && drawable->object->Active(); }

/// Puts the sprite on the ground, and gives it a fixed sorting order. From now on, the order no longer changes with
/// that of the sprite's parent.
void SetInitialSortingOrder(Sprite* sprite, int order) {
    if (!sprite) return;
    reposY(sprite->object, 0);
    sprite->SortingOrder(order);
    sprite->followsParentOrder = false;
    sprite->inheritedSortingOrder = order;  // for later, in case the sprite follows its parent again
}
/// Sorts the sprite together with the character that it belongs to.
void SetInheritSortingOrder(Sprite* sprite, int orderOffset) {
    if (!sprite) return;
    reposY(sprite->object, 0);
    sprite->inheritedSortingOrder = orderOffset;
    sprite->followsParentOrder = true;
}

// ---- clips

bool ContainsAnim(const AnimatedSprite* sprite, std::string_view animName) { return sprite->HasClip(animName); }
float ClipLength(const AnimatedSprite* sprite, std::string_view animName) { return sprite->ClipLength(animName); }
float Length(const Clip& clip) { return clip.Length(); }

/// Starts a clip, unless the sprite is playing it already.
void PlayOnce(AnimatedSprite* sprite, std::string_view animName, bool startAtRandomFrame) {
    const Clip* clip = sprite->FindClip(animName);
    if (!clip || sprite->IsPlaying(animName)) return;
    const int lastFrame = static_cast<int>(clip->frames.size()) - 1;
    if (startAtRandomFrame) {  // so that several figures do not move in step
        const int startFrame = lastFrame > 0 ? Chance::IntBelow(0, lastFrame) : 0;  // any frame before the last one
        sprite->PlayFromFrame(animName, startFrame);
    } else {
        sprite->Play(animName);
    }
}
/// Despite its name, starts the clip again even if the sprite is playing it already.
void PlayOnce(AnimatedSprite* sprite, std::string_view animName, float slowdown) {
    const Clip* clip = sprite->FindClip(animName);
    if (clip) sprite->PlayFromTime(animName, 0, clip->framesPerSecond / (slowdown == 0 ? MIN_SLOWDOWN : slowdown));
}
void Play(AnimatedSprite* sprite, std::string_view animName) {
    reposY(sprite->object, 0);
    sprite->Play(animName);
}

// ---- sizes

vec2 SpriteSize(const Sprite* sprite) { return sprite->PixelSize(); }
/// Returns the factor by which a sprite of this size has to be enlarged to be as high as the screen.
float SpriteSizeMultiplier(vec2 spriteSize, float cameraHalfHeight, float screenHeight) {
    return cameraHalfHeight / (spriteSize.y / screenHeight * cameraHalfHeight);
}

void rescale(Sprite* target, vec3 scale) { target->Scale(scale); }
void rescaleX(Sprite* target, float x) { target->Scale({x, target->Scale().y, target->Scale().z}); }
void rescaleY(Sprite* target, float y) { target->Scale({target->Scale().x, y, target->Scale().z}); }

}  // namespace Helper
