#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class AchievementCard;
class ParticleHandler;
class UILabel;
class UISprite;
class UiButtonController;
struct AchievementModel;

/// The menu screen with a card for each achievement. The selected one shows large, with its progress; one that is
/// achieved is claimed with a tap.
class AchievementPanel : public CachedTransformObject {
public:
    static Ref<AchievementPanel> panel;

    /// `map->Start(AchievementPanel::Open())`: the panel itself is still switched off.
    static Sequence Open();
    static const std::vector<Ref<AchievementCard>>& Cards();
    /// How many are achieved, but not claimed.
    static int CompletedAchievementCount();

    AchievementCard* ActiveCard() const { return activeCard; }
    void ActiveCard(AchievementCard* card);
    void RefreshProgress(const AchievementModel& model);
    void CheckActiveCardState();

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    void Wire();
    void OnCardSelected(Object* cardObject);
    void Celebrate(AchievementCard& card);
    void OnCloseBtnClick();
    void Exit();
    void ChangeProgressValue(float current, float max);
    void Whitten();
    void Darken();
    void DisableDarkenSpriteMain();

    Ref<UILabel> title, description, progress;
    Ref<UISprite> progressDeco, progressFill, sealedIcon, achievementIcon, completedIcon, darkenSprite;
    Ref<ParticleHandler> unlockParticle;
    Ref<UiButtonController> closeBtn;
    Ref<Object> uiContainer, cardList;

    vec3 particleOffsetPos{0};  // where the particles burst, seen from their card
    vec3 fullProgress{0};       // the size of the filled bar
    std::vector<Ref<AchievementCard>> cards;
    Ref<AchievementCard> activeCard;
    bool isExiting = false;

    DESCRIBE(AchievementPanel, (CachedTransformObject), title, description, progress, progressDeco, progressFill,
             sealedIcon, achievementIcon, completedIcon, darkenSprite, unlockParticle, closeBtn, uiContainer, cardList,
             activeCard, isExiting, CompletedAchievementCount, Exit, DisableDarkenSpriteMain)
};
