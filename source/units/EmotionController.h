#pragma once

#include "core/CachedTransformObject.h"

ENUM(Emotion, None, Panic)

/// The icon at a unit's head that shows its emotion.
class EmotionController : public CachedTransformObject {
public:
    /// Shows the icon of this emotion. Emotion::None hides the icon.
    void OnEmotion(Emotion emotion);

    void OnCreated() override;
    void OnFrame() override;
    DESCRIBE(EmotionController, (CachedTransformObject), curEmotion)

private:
    void MirrorIconWithFigure();

    Ref<AnimatedSprite> icon;
    Ref<AnimatedSprite> figure;  // the unit's own sprite
    Emotion curEmotion = Emotion::None;
};
