#include "battlefield/spare/ExtraSpriteController.h"

#include "core/Helper.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(ExtraSpriteController);
DESCRIBED_BEHAVIOUR(TemplateController);
DESCRIBED_BEHAVIOUR(MessageController);
DESCRIBED_BEHAVIOUR(WaypointController);

void ExtraSpriteController::OnCreated() {
    if (spriteType == SpriteType::Static)
        sprite = object->Get<Sprite>();
    else
        animatedSprite = object->Get<AnimatedSprite>();
    oriSpritePos = object->LocalPosition();
    Show(false);
}

void ExtraSpriteController::Show(bool shows) {
    Helper::SetActive(sprite.Get(), shows);
    Helper::SetActive(animatedSprite.Get(), shows);
}

void ExtraSpriteController::Play(const std::string& animName, bool isFloor, bool disableOnAnimEnd) {
    if (!animatedSprite) return;
    const vec3 place = object->LocalPosition();
    object->LocalPosition(isFloor ? vec3(place.x, place.y, 0) : oriSpritePos);
    if (animatedSprite->HasClip(animName)) {
        Show(true);
        Behaviour::Stop(&ExtraSpriteController::PlayThrough);
        Start(PlayThrough(animName, disableOnAnimEnd));
    } else if (disableOnAnimEnd) {
        Show(false);
    }
}

Sequence ExtraSpriteController::PlayThrough(std::string animName, bool disableOnAnimEnd) {
    Helper::PlayOnce(animatedSprite, animName);
    const float length = Helper::ClipLength(animatedSprite, animName);
    co_await Seconds(length);
    if (disableOnAnimEnd) Stop();
}

bool ExtraSpriteController::IsPlaying() const { return animatedSprite && Helper::IsActive(animatedSprite.Get()); }

void ExtraSpriteController::Stop() {
    if (IsPlaying()) Show(false);
}

void ExtraSpriteController::EnableSprites(bool isEnable) {
    Show(isEnable);
    for (AnimatedSprite* each : animatedSprites) {
        if (!each) continue;
        each->MakePixelPerfect();
        Helper::SetActive(each, isEnable);
    }
}

void ExtraSpriteController::SetInheritSortingOrder(int order) {
    Helper::SetInheritSortingOrder(object->Get<Sprite>(), order);
}
void ExtraSpriteController::SetInitialSortingOrder(int order) {
    Helper::SetInitialSortingOrder(object->Get<Sprite>(), order);
}
