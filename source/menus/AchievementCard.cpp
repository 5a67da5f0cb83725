#include "menus/AchievementCard.h"

#include "core/Helper.h"
#include "core/UiButtonController.h"
#include "engine/interface/UISprite.h"
#include "engine/time/Tween.h"

DESCRIBED_BEHAVIOUR(AchievementCard);

namespace {
constexpr float GLOW_SECONDS = 0.5f;

TweenOptions BackAndForth() { return {.ease = TweenType::linear, .loopType = TweenType::pingPong}; }
}  // namespace

/// Updates the card's look. Until its achievement is claimed, the card is dark, with a band across it.
void AchievementCard::CurrentState(State state) {
    currentState = state;
    switch (state) {
        case State::None:
            return;
        case State::Claimed:
            StopClaim();  // ends the glow
            Helper::SetActive(sealedLabel, false);
            DisableDarkenSprite();
            break;
        case State::Available:
            CanClaim();                         // starts the glow
            ShowSealed("label_sealed_small2");  // a band with a bow, like a gift
            break;
        case State::NotAvailable:
            StopClaim();                       // ends the glow
            ShowSealed("label_sealed_small");  // a band with a wax seal
            break;
    }
    Helper::SetActive(icon, true);
    Helper::SetActive(background, true);
}

void AchievementCard::ShowSealed(const std::string& labelSprite) {
    Helper::SetActive(sealedLabel, true);
    Helper::ChangeSprite(sealedLabel, labelSprite);
    Darken();
}

/// Makes the card glow, because its achievement can be claimed.
void AchievementCard::CanClaim() {
    StopClaim();  // ends an earlier glow, so that there are never two
    Helper::SetActive(sealedGlow, true);
    sealedGlow->MakePixelPerfect();
    // The card darkens while the glow fades out, and brightens again with it.
    Helper::AlphaTween(sealedGlow, 1, 0, GLOW_SECONDS, BackAndForth());
    Helper::AlphaTween(darkenSprite, 0, 1, GLOW_SECONDS, BackAndForth());
}

/// Ends the glow of `CanClaim`.
void AchievementCard::StopClaim() {
    Helper::SetActive(sealedGlow, false);
    Tween::CancelAll(sealedGlow->object);
    Tween::CancelAll(darkenSprite->object);
}

void AchievementCard::Darken() {
    Helper::SetActive(darkenSprite, true);
    Helper::ChangeSprite(darkenSprite, "ac_bg_small_dark");
    darkenSprite->Alpha(1);
}

/// Flashes white, because the achievement has just been claimed. The sprite that darkens sealed cards shows the flash.
void AchievementCard::Whitten() {
    Helper::SetActive(darkenSprite, true);
    Helper::ChangeSprite(darkenSprite, "ac_bg_small_white");
    const TweenOptions thenHideSprite{.onComplete = "DisableDarkenSprite", .onCompleteTarget = object};
    Helper::AlphaTween(object, darkenSprite, FLASH_ALPHA, 0, FLASH_SECONDS, thenHideSprite);
}

void AchievementCard::DisableDarkenSprite() {
    Helper::SetActive(darkenSprite, false);
    Tween::CancelAll(object);
}

void AchievementCard::CancelTweens() {
    Tween::CancelAll(sealedGlow->object);
    Tween::CancelAll(darkenSprite->object);
    Tween::CancelAll(object);
}
