#pragma once

#include "core/CachedTransformObject.h"

class QuestCard;
class UIPanel;
class UiButtonController;

/// The panel that pays the reward of a quest. A purse slides down over the tavern, and a tap anywhere pays the coins.
class QuestReward : public CachedTransformObject {
public:
    inline static Ref<QuestReward> questReward;

    static void Show(QuestCard* card);
    void OnRewardClick();

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void ShowReward();
    void StopSlide();
    void StopSlideAndClose();

    Ref<UIPanel> coinReward1, coinReward2, coinReward3;
    Ref<Object> spinningShine;
    Ref<UiButtonController> uiButton;  // a button over the whole screen; a tap pays the reward

    Ref<QuestCard> questCard;  // the card of the quest; null after the reward has been paid
    bool isSliding = false;
    DESCRIBE(QuestReward, (CachedTransformObject), coinReward1, coinReward2, coinReward3, spinningShine, uiButton,
             questCard, isSliding, StopSlide, StopSlideAndClose)
};
