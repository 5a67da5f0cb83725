#pragma once

#include "core/CachedTransformObject.h"

/// What a unit can feel.
ENUM(Emotion, None, Panic)

/// The little picture beside a unit's head that shows what it feels.
class EmotionController : public CachedTransformObject {
public:
    void OnEmotion(Emotion emotion);

    void OnCreated() override;
    void OnFrame() override;
    DESCRIBE(EmotionController, (CachedTransformObject), curEmotion)

private:
    void KeepBesideHead();

    Ref<AnimatedSprite> icon;
    Ref<AnimatedSprite> figure;
    Emotion curEmotion = Emotion::None;
};
