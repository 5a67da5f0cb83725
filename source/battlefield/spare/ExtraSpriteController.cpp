#include "battlefield/spare/ExtraSpriteController.h"

#include "core/Helper.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(ExtraSpriteController);
DESCRIBED_BEHAVIOUR(TemplateController);
DESCRIBED_BEHAVIOUR(MessageController);
DESCRIBED_BEHAVIOUR(WaypointController);

/// Finds the sprite, and hides it until it is needed.
void ExtraSpriteController::OnCreated() {
    if (spriteType == SpriteType::Static)
        sprite = object->Get<Sprite>();
    else
        animatedSprite = object->Get<AnimatedSprite>();
    oriSpritePos = object->LocalPosition();
    Show(false);
}

void ExtraSpriteController::Show(bool isVisible) {
    Helper::SetActive(sprite.Get(), isVisible);
    Helper::SetActive(animatedSprite.Get(), isVisible);
}

/// Plays a clip on the ground below the character, or at the sprite's usual position if `isOnGround` is false.
void ExtraSpriteController::Play(const std::string& animName, bool isOnGround, bool hideAtEnd) {
    if (!animatedSprite) return;
    const vec3 position = object->LocalPosition();
    const vec3 groundPosition(position.x, position.y, 0);  // z is the height above the character's feet
    object->LocalPosition(isOnGround ? groundPosition : oriSpritePos);
    if (animatedSprite->HasClip(animName)) {
        Show(true);
        Behaviour::Stop(&ExtraSpriteController::PlayThrough);
        Start(PlayThrough(animName, hideAtEnd));
    } else if (hideAtEnd) {
        Show(false);  // there is no such clip, so the end has come already
    }
}

Sequence ExtraSpriteController::PlayThrough(std::string animName, bool hideAtEnd) {
    Helper::PlayOnce(animatedSprite, animName);
    const float length = Helper::ClipLength(animatedSprite, animName);
    co_await Seconds(length);
    if (hideAtEnd) Stop();
}

bool ExtraSpriteController::IsPlaying() const { return animatedSprite && Helper::IsActive(animatedSprite.Get()); }

void ExtraSpriteController::Stop() {
    if (IsPlaying()) Show(false);
}

/// Shows or hides this sprite and the further ones in `animatedSprites`. The further ones get their original size
/// again.
void ExtraSpriteController::EnableSprites(bool isVisible) {
    Show(isVisible);
    for (AnimatedSprite* furtherSprite : animatedSprites) {
        if (!furtherSprite) continue;
        furtherSprite->MakePixelPerfect();  // restores the original size
        Helper::SetActive(furtherSprite, isVisible);
    }
}

void ExtraSpriteController::SetInheritSortingOrder(int order) {
    Helper::SetInheritSortingOrder(object->Get<Sprite>(), order);
}
void ExtraSpriteController::SetInitialSortingOrder(int order) {
    Helper::SetInitialSortingOrder(object->Get<Sprite>(), order);
}
