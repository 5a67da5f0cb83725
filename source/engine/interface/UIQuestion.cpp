#include "engine/interface/UIQuestion.h"

#include "engine/data/DescribedBehaviour.h"
#include "engine/scene/Object.h"
#include "engine/time/Time.h"

DESCRIBED_BEHAVIOUR(UIQuestion);

bool UIQuestion::Listens(const Object& pressed) {
    const UIQuestion* question = pressed.GetAbove<UIQuestion>();
    return !question || Time::RealNow() - question->askedAt_ >= MOMENT;
}

void UIQuestion::Ask() { askedAt_ = Time::RealNow(); }
