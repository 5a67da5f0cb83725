#include "engine/interface/UIQuestion.h"

#include "engine/data/DescribedBehaviour.h"
#include "engine/scene/Object.h"
#include "engine/time/Time.h"

DESCRIBED_BEHAVIOUR(UIQuestion);

/// False for a moment after a question has appeared, so that a hasty second tap does not answer it unread.
bool UIQuestion::AcceptsTouches(const Object& touchedObject) {
    const UIQuestion* question = touchedObject.GetAbove<UIQuestion>();
    return !question || Time::RealNow() - question->delayStartTime_ >= TOUCH_DELAY_SECONDS;
}

void UIQuestion::StartTouchDelay() { delayStartTime_ = Time::RealNow(); }
