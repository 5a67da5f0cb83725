#pragma once

#include <vector>

#include "menus/MapScreen.h"

class AchievementCard;
class ParticleHandler;
class UILabel;
class UISprite;
class UiButtonController;
struct AchievementModel;

/// The screen with a card for each achievement. The selected achievement is shown large, with its progress. If an
/// achievement has been achieved, a tap on its card claims it.
class AchievementPanel : public MapScreen {
public:
    AchievementPanel();

    inline static Ref<AchievementPanel> panel;

    static void Open();
    static const std::vector<Ref<AchievementCard>>& Cards();
    /// Returns the number of achievements that the player has achieved, but not claimed yet.
    static int CompletedAchievementCount();

    AchievementCard* ActiveCard() const { return activeCard; }
    /// Selects a card and shows its achievement large. Null only deselects the current card.
    void ActiveCard(AchievementCard* card);
    void RefreshProgress(const AchievementModel& model);
    /// Shows whether the player has claimed the selected achievement.
    void CheckActiveCardState();

    void OnCreated() override;
    void OnDisabled() override;

private:
    void OnShown() override;
    void OnLeaving() override;
    void OnCardSelected(Object* cardObject);
    void PlayClaimEffects(AchievementCard& card);
    void OnCloseBtnClick() { Leave(); }
    void ChangeProgressValue(float current, float max);
    void Whitten();
    void Darken();
    void DisableDarkenSpriteMain();

    Ref<UILabel> title, description, progress;
    Ref<UISprite> progressDeco, progressFill, sealedIcon, achievementIcon, completedIcon, darkenSprite;
    Ref<ParticleHandler> unlockParticle;
    Ref<UiButtonController> closeBtn;
    Ref<Object> cardList;

    vec3 particleOffsetPos{0};  // position of `unlockParticle` relative to the claimed card
    vec3 fullProgressSize{0};   // size of `progressFill` when the progress bar is full
    std::vector<Ref<AchievementCard>> cards;
    Ref<AchievementCard> activeCard;

    DESCRIBE(AchievementPanel, (MapScreen), title, description, progress, progressDeco, progressFill, sealedIcon,
             achievementIcon, completedIcon, darkenSprite, unlockParticle, closeBtn, cardList, activeCard,
             CompletedAchievementCount, DisableDarkenSpriteMain)
};
