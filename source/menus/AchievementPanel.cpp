#include "menus/AchievementPanel.h"

#include <algorithm>

#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/ParticleHandler.h"
#include "core/UiButtonController.h"
#include "engine/interface/UILabel.h"
#include "engine/interface/UISprite.h"
#include "engine/time/Tween.h"
#include "menus/AchievementCard.h"
#include "menus/AchievementHandler.h"
#include "menus/MenuController.h"
#include "menus/UiLevelSelectController.h"
#include "persistence/SaveDataController.h"
#include "services/AchievementManager.h"

DESCRIBED_BEHAVIOUR(AchievementPanel);

namespace {
constexpr AtlasPath ACHIEVEMENT_ATLASES[] = {UiAtlasManager::SHARED_BG, UiAtlasManager::ACH_UI_PATH,
                                             UiAtlasManager::UI_INFO_PATH};

AchievementModel* ModelOf(const AchievementCard& card) {
    return AchievementManager::Instance()->GetAchievementModel(card.id);
}
}  // namespace

AchievementPanel::AchievementPanel() : MapScreen(MenuPanel::Type::Achievement, ACHIEVEMENT_ATLASES) {}

/// Prepares the panel, and hides it until the player opens it.
void AchievementPanel::OnCreated() {
    panel = this;
    fullProgressSize = progressFill->object->LocalScale();  // the size of the full progress bar
    unlockParticle->DisableLoop();                          // the particles are a single burst
    closeBtn->onButtonClick.Add(this, &AchievementPanel::OnCloseBtnClick);
    object->Active(false);
}

// ---- opening

void AchievementPanel::Open() {
    if (panel) panel->Show();
}

/// Updates all cards, and selects the first one.
void AchievementPanel::OnShown() {
    if (!MenuController::IsLoaded()) return;  // the player has chosen no saved game

    for (const auto& card : Cards()) {
        card->assignedAchievement = AchievementManager::GetGameDataAchievement(card->id);

        const AchievementModel* model = ModelOf(*card);
        using State = AchievementCard::State;
        card->CurrentState(!model || !model->isAchieved ? State::NotAvailable
                           : model->isClaimed           ? State::Claimed
                                                        : State::Available);
        Helper::SetActive(card->highlight, false);

        // Select only the first card. No card is selected before, because closing the panel deselects its card.
        const bool shouldSelect = model && !activeCard;
        if (!shouldSelect) continue;
        ActiveCard(card);        // selects the card
        CheckActiveCardState();  // shows whether its achievement has been claimed
    }
}

/// Returns all cards. The first call finds them and subscribes to their buttons.
const std::vector<Ref<AchievementCard>>& AchievementPanel::Cards() {
    static const std::vector<Ref<AchievementCard>> noCards;
    if (!panel) return noCards;
    auto& cards = panel->cards;
    if (cards.empty() && panel->cardList) {
        for (AchievementCard* card : panel->cardList->AllBelow<AchievementCard>(Inactive::Include)) {
            card->buttonCtrl->onButtonClick2.Add(panel.Get(), &AchievementPanel::OnCardSelected);  // passes the card
            cards.push_back(card);
        }
        // The layout places the particles for the first card. Each other card needs them at the same offset.
        if (!cards.empty())
            panel->particleOffsetPos =
                panel->unlockParticle->object->LocalPosition() - cards.front()->object->LocalPosition();
    }
    return cards;
}

int AchievementPanel::CompletedAchievementCount() {
    return static_cast<int>(std::count_if(Cards().begin(), Cards().end(), [](const auto& card) {
        const AchievementModel* model = ModelOf(*card);
        return model && model->isAchieved && !model->isClaimed;
    }));
}

// ---- the selected achievement

/// Selects a card and shows its achievement large. Null only deselects the current card.
void AchievementPanel::ActiveCard(AchievementCard* card) {
    if (activeCard.Get() == card) return;
    if (activeCard) Helper::SetActive(activeCard->highlight, false);
    activeCard = card;
    if (!card) return;

    if (const AchievementModel* model = ModelOf(*card)) {
        title->text = Localized(model->achievementDisplayName);
        description->text = Localized(model->achievementDescription);
        RefreshProgress(*model);
        // The large icon has the same two digits at its end as the card's icon: "ac_big_07" for "ac_small_07".
        const std::string& smallIcon = card->Icon()->spriteName;
        const std::string lastTwoDigits = smallIcon.substr(std::max<std::size_t>(smallIcon.size(), 2) - 2);
        Helper::ChangeSprite(achievementIcon, "ac_big_" + lastTwoDigits);
    }
    Helper::SetActive(card->highlight, true);
}

/// Shows the progress of the selected achievement.
void AchievementPanel::RefreshProgress(const AchievementModel& model) {
    ChangeProgressValue(model.achievementCount, model.achievementGoalCount);
    if (model.type == AchievementType::Accumulative) return;

    // Achievements for traps and stars have a single condition, and show another number than the count.
    const GameData::Achievement* achievement = activeCard->assignedAchievement;
    const SaveSlot* slot = SaveDataController::ActiveSaveSlot();
    if (!slot || !achievement || achievement->conditions.size() != 1) return;
    using Type = GameData::Achievement::Condition::Type;
    const GameData::Achievement::Condition& condition = achievement->conditions.front();
    const SaveSlot::AchievementProgress* savedProgress = AchievementHandler::AchProgress();
    if (condition.type == Type::SkillUse_Trap && savedProgress) {
        const auto killsOfLastTrap = static_cast<float>(savedProgress->trapKillCount);
        ChangeProgressValue(killsOfLastTrap, model.achievementGoalCount);
    } else if (condition.type == Type::Star_Total) {
        const int stars = std::clamp(slot->AccumulatedStars(), 0, condition.valueInt);
        ChangeProgressValue(static_cast<float>(stars), static_cast<float>(condition.valueInt));
    }
}

/// Shows the progress as a text such as "3/10", and as a bar that has another colour when it is full.
void AchievementPanel::ChangeProgressValue(float current, float max) {
    progress->text = fmt::format("{}/{}", current, max);
    const float filledFraction = max > 0 ? std::clamp(current / max, 0.0f, 1.0f) : 1;
    progressFill->spriteName = filledFraction < 1 ? "ac_progress_honey" : "ac_progress_leaf";
    progressFill->Alpha(filledFraction > 0 ? 1 : 0);
    // The bar has round ends, so it is never shorter than its height. An empty bar is invisible instead.
    Helper::rescaleX(progressFill->object, std::max(fullProgressSize.x * filledFraction, fullProgressSize.y));
}

/// Shows whether the selected achievement is sealed, or has been claimed. Selecting a claimed one plays a sound.
void AchievementPanel::CheckActiveCardState() {
    using State = AchievementCard::State;
    const State state = activeCard->CurrentState();
    if (state == State::None) return;

    const bool isClaimed = state == State::Claimed;
    Helper::SetActive(progress, !isClaimed);
    Helper::SetActive(progressDeco, !isClaimed);
    Helper::SetActive(progressFill, !isClaimed);
    Helper::SetActive(sealedIcon, !isClaimed);
    Helper::SetActive(achievementIcon, true);
    Helper::SetActive(completedIcon, isClaimed);
    if (isClaimed) {
        DisableDarkenSpriteMain();  // removes the dark layer from the large picture
        MainController::PlayAudio_SoundEffect("Achievement_Achieved");
    } else {
        // A band with a bow if the achievement can be claimed, otherwise one with a wax seal.
        Helper::ChangeSprite(sealedIcon, state == State::Available ? "label_sealed_big2" : "label_sealed_big");
        Darken();  // puts a dark layer over the large picture
    }
}

void AchievementPanel::Darken() {
    Tween::CancelAll(object);  // ends the white flash of an achievement that was just claimed
    Helper::SetActive(darkenSprite, true);
    Helper::ChangeSprite(darkenSprite, "ac_bg_big_dark");
    darkenSprite->Alpha(1);
}

/// Makes the large picture flash white, because the achievement has just been claimed.
void AchievementPanel::Whitten() {
    Helper::SetActive(darkenSprite, true);
    Helper::ChangeSprite(darkenSprite, "ac_bg_big_white");
    const TweenOptions thenHideSprite{.onComplete = "DisableDarkenSpriteMain", .onCompleteTarget = object};
    Helper::AlphaTween(object, darkenSprite, AchievementCard::FLASH_ALPHA, 0, AchievementCard::FLASH_SECONDS,
                       thenHideSprite);
}

void AchievementPanel::DisableDarkenSpriteMain() {
    Helper::SetActive(darkenSprite, false);
    Tween::CancelAll(object);
}

// ---- touches

/// Selects the card that was tapped. If its achievement is achieved, the tap claims it.
void AchievementPanel::OnCardSelected(Object* cardObject) {
    const auto selectedCard =
        std::find_if(cards.begin(), cards.end(), [&](const auto& card) { return card->object == cardObject; });
    if (selectedCard == cards.end()) return;
    AchievementCard* card = *selectedCard;
    AchievementModel* model = ModelOf(*card);
    const bool shouldClaim = model && model->isAchieved && !model->isClaimed;
    if (shouldClaim) {
        model->isClaimed = true;
        card->CurrentState(AchievementCard::State::Claimed);
    } else {
        MainController::GenericTapSFX(/*soundIndex=*/0);
        if (activeCard == card) return;  // it is shown already
    }
    ActiveCard(card);        // selects the card
    CheckActiveCardState();  // shows whether its achievement has been claimed
    if (shouldClaim) PlayClaimEffects(*card);
}

/// Makes the claimed card and the large picture flash white, with particles and a sound.
void AchievementPanel::PlayClaimEffects(AchievementCard& card) {
    card.Whitten();
    Whitten();
    unlockParticle->object->LocalPosition(card.object->LocalPosition() + particleOffsetPos);
    unlockParticle->Emit(/*disableAfterwards=*/true);
    MainController::PlayAudio_SoundEffect("SFX_Reward_Achievement");
}

// ---- closing

/// Updates the badge of the button on the map, which is shown while there are achievements to claim.
void AchievementPanel::OnLeaving() { UiLevelSelectController::UpdateAchievementAlert(); }

void AchievementPanel::OnDisabled() {
    MapScreen::OnDisabled();
    for (const auto& card : cards) card->CancelTweens();
    ActiveCard(nullptr);  // deselects the card, so that `OnShown` selects the first one again
    unlockParticle->Enabled(false);
}
