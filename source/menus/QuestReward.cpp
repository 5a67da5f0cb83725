#include "menus/QuestReward.h"

#include "core/BlackScreenLoan.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "core/ParticleHandler.h"
#include "core/UiButtonController.h"
#include "core/UiMenuController.h"
#include "engine/input/Input.h"
#include "engine/interface/UIPanel.h"
#include "engine/time/Tween.h"
#include "menus/QuestCard.h"
#include "menus/UiLevelSelectController.h"

DESCRIBED_BEHAVIOUR(QuestReward);

namespace {
constexpr auto REWARD_PANEL = MenuPanel::Type::Tavern_Quest_Reward;
constexpr float HIDDEN_PURSE_Y = 768, PURSE_SLIDE_SECONDS = 0.4f;
constexpr float SHINE_TURN_SECONDS = 8;
constexpr vec3 STARS_POSITION{512, -384, -60};
}  // namespace

void QuestReward::OnCreated() {
    questReward = this;
    uiButton->onButtonClick.Add(this, &QuestReward::OnRewardClick);
}

void QuestReward::OnEnabled() {
    spinningShine->LocalEulerAngles(vec3(0));
    // Turns for ever: `clamp` starts the tween again and again.
    Tween::TurnZ(spinningShine, 360, SHINE_TURN_SECONDS, {.ease = TweenType::linear, .loopType = TweenType::clamp});
}

void QuestReward::OnDisabled() {
    Tween::CancelAll(spinningShine);
    Tween::CancelAll(object);
    isSliding = false;
}

void QuestReward::OnFrame() {
    if (Input::BackDown() && UiMenuController::IsBottomPanel(REWARD_PANEL)) OnRewardClick();
}

void QuestReward::Show(QuestCard* card) {
    if (!questReward || questReward->isSliding) return;
    questReward->questCard = card;
    questReward->ShowReward();
}

/// Slides the landlord's purse with the coins down over the tavern, then calls `StopSlide`.
void QuestReward::ShowReward() {
    const int reward = questCard->RewardCoins();
    coinReward1->Enabled(reward == 1);
    coinReward2->Enabled(reward == 2);
    coinReward3->Enabled(reward == 3);
    MainController::PlayAudio_SoundEffect_UI("SFX_Reward_Quest");
    // Open the panel, and dim the tavern behind it.
    UiMenuController::OpenPanel(REWARD_PANEL, /*shouldOpen=*/true, /*fadeDimScreen=*/false, /*moveDimScreen=*/false);
    BlackScreenLoan::ShowBlackScreenBehind(object, true);

    isSliding = true;
    Helper::reposLocalY(object, HIDDEN_PURSE_Y);
    const TweenOptions thenStopSlide{
        .ease = TweenType::easeOutBack, .isRealTime = true, .onComplete = "StopSlide", .onCompleteTarget = object};
    Tween::MoveLocalY(object, 0, PURSE_SLIDE_SECONDS, thenStopSlide);
}

void QuestReward::StopSlide() {
    isSliding = false;
    ParticleHandler* stars = UiLevelSelectController::StarParticle();
    if (!stars) return;
    stars->object->LocalPosition(STARS_POSITION);
    stars->Emit(/*disableAfterwards=*/true);
}

/// Pays the coins, and slides the purse away. Then `StopSlideAndClose` closes the panel.
///
/// If the player taps while the purse is still sliding down, he only gets the coins. The purse then stays until he taps
/// again after the slide.
void QuestReward::OnRewardClick() {
    if (questCard) questCard->Claim();
    questCard = nullptr;  // the coins are paid only once
    if (isSliding) return;

    isSliding = true;
    MainController::PlayAudio_SoundEffect_UI("SFX_Reward_QuestCoin");
    if (ParticleHandler* stars = UiLevelSelectController::StarParticle()) stars->Enabled(false);
    BlackScreenLoan::ShowBlackScreenBehind(object, false);
    const TweenOptions thenClose{.ease = TweenType::easeInBack,
                                 .isRealTime = true,
                                 .onComplete = "StopSlideAndClose",
                                 .onCompleteTarget = object};
    Tween::MoveLocalY(object, HIDDEN_PURSE_Y, PURSE_SLIDE_SECONDS, thenClose);
}

void QuestReward::StopSlideAndClose() {
    UiMenuController::OpenPanel(REWARD_PANEL, /*shouldOpen=*/false, /*fadeDimScreen=*/false, /*moveDimScreen=*/false);
}
