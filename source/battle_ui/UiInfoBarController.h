#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/CharacterDetail.h"
#include "units/SummonerController.h"

class BoxCollider;
class EnemyController;
class UILabel;
class UISprite;

/// The bar at the lower edge of the screen that shows the stats of the selected character. The player can also dismiss
/// a unit here with two taps, and buy its next level by dragging a card up.
class UiInfoBarController final : public CachedTransformObject {
public:
    struct UpgradeButton {
        Ref<Object> body;
        Ref<UISprite> bgSprite;
        Ref<UILabel> priceLabel;
        Ref<UISprite> glowSprite;
        DESCRIBE(UpgradeButton, (), body, bgSprite, priceLabel, glowSprite)

        Ref<BoxCollider> boxCollider;
        vec3 oriPos{0};
    };
    NESTED_ENUM(InfoBarSlide_State, None, SlideUp, SlideDown)
    /// What the player has done with the button that dismisses a unit:
    /// - Activate: he has tapped the button once, and the bar asks him to confirm.
    /// - Dismiss: he has confirmed with a second tap, and the unit leaves.
    /// - Disable: he has not tapped the button, or has not confirmed in time.
    NESTED_ENUM(dismissButtonState, Activate, Dismiss, Disable)

    inline static Ref<UiInfoBarController> uiInfoBar;

    /// Whether the bar is visible, also while it slides in or out.
    static bool InfoBarIsEnabled();
    /// Starts to slide the bar in or out.
    static void InfoBarIsEnabled(bool isEnabled);
    /// Shows the stats of a unit or of the summoner. Does nothing if `player` is null or the bar is hidden.
    static void ChangeStatsLabel(PlayerController* player);
    /// Shows the stats of an enemy. Does nothing if `enemy` is null or the bar is hidden.
    static void ChangeStatsLabel(EnemyController* enemy);
    /// Called in every frame. Updates the stats of the selected unit or enemy.
    static void ChangeUiStats();
    /// Called when the player leaves a battle. Hides the bar at once, without sliding.
    static void ForgetBattle();

    // ---- the summoner
    static void ChangeManaValue(int mana);
    void UpdateSummonerHealth();

    // ---- buying a unit's next level; the player drags its card, which this class calls a button
    static bool IsUpgradeBtn(const Object* button);
    /// Returns the card for a unit's next level while the player's finger is on it, otherwise null.
    static Object* ActiveUpgradeButton();
    static void ActiveUpgradeButton(Object* heldButton);
    static bool UpgradeIsSelected() { return ActiveUpgradeButton(); }
    static bool CanApplyUpgrade();
    static void GlowSelectedUpgradeBtn(bool shouldGlow);
    static void ApplySelectedUpgrade(Object* button);
    static void CloseUpgradeButtons();
    /// Moves the card with which the player buys a unit's next level back to its place above the bar.
    static void ResetUpgradeButtons();
    static void EnableUpgradeButtonsCollider(bool isEnabled);
    static float upgradeBtnPosX();
    static float upgradeBtnPosY();

    // ---- dismissing a unit
    /// Returns the dismiss button, or null while it is hidden.
    static Object* GetDismissButton();
    /// Shows the question whether to dismiss the selected unit. Called while a finger presses the dismiss button.
    /// `fingerOffsetX` has no effect.
    static void ReposDismissButton(float fingerOffsetX);
    /// Called when the player has tapped the dismiss button. After the first tap, the bar asks him to confirm. A second
    /// tap within two seconds dismisses the unit.
    static void ResetDismissButton();

    // ---- after a unit has gained a level
    /// Shows a mark beside each stat that the new level has raised.
    static void IsUpgraded(bool isHealthRaised, bool isAttackRaised, bool isDefenseRaised, bool isAttackSpeedRaised);
    static void CloseAllHints();
    /// Shows sparkles in front of the unit's portrait. Returns their duration in seconds.
    static float EmitLevelUpEffect();
    static void ForceLevelRankChange(int level);

    void OnCreated() override;
    void OnFrame() override;

private:
    /// Which character the bar shows. Its portrait and name are updated only when this changes.
    struct ShownCharacter {
        bool isEnemy = false;
        int classType = 0;  // a PlayerClassType, or an EnemyClassType if `isEnemy`
        int rank = 0;       // the level of a unit; 1 for a boss, 0 for other enemies
        bool operator==(const ShownCharacter&) const = default;
    };
    /// The stats that the bar shows. Its texts and icons are updated only when this changes.
    struct Stats {
        bool isHealthUnknown = false;
        int health = 0, maxHealth = 0;
        ValueRange attack;
        float defense = 0, magDefense = 0, speed = 0;
        CombatType combatType{};
        AttackType attackType{};
        bool operator==(const Stats&) const = default;
    };

    /// What the card for a unit's next level shows.
    struct NextLevel {
        bool isLocked = false, isAffordable = false;
        int price = 0;
        bool operator==(const NextLevel&) const = default;
    };

    void OnPlayerSelected(PlayerController* player);
    void OnEnemySelected(EnemyController* enemy);
    void OnNobodySelected() { InfoBarIsEnabled(false); }
    static void ShowSelected();
    void OnUpgraded(PlayerController* player);
    void OnLevelUp(PlayerController* player, PlayerController::LevelUpStep step);

    // UiInfoBarController.cpp
    void UpdateSlide();
    void HideBar();
    void ShowPlayer(PlayerController* player);
    void ShowEnemy(EnemyController* enemy);
    void DisplayStats(CharacterDetail& detail, CombatType combatType, AttackType attackType, bool isHealthUnknown);
    // UiInfoBarController.Upgrades.cpp
    void ShowUpgradeButton(PlayerController* player);
    static std::optional<NextLevel> NextLevelOf(const PlayerController* player);
    void ShowNextLevel(const UpgradeButton& button, const NextLevel& nextLevel);
    void MoveUpgradeCardsWithBar() const;
    static void CloseUpgradePanels();
    static UpgradeButton* FindUpgradeButton(const Object* body);
    std::array<UISprite*, 4> StatMarks() const;
    void ShowStatMark(UISprite* markSprite) const;
    void ResetHintItem(Ref<UISprite> markSprite) const;
    // UiInfoBarController.Dismissal.cpp
    static bool CanBeDismissed(const PlayerController* player);
    void SetDismissButtonVisible(bool isVisible);
    void HandleDismissTap();
    Sequence HideDismissQuestionLater();
    void CancelDismissal();
    void SetDismissQuestionVisible(bool isVisible);
    void WriteDismissQuestion(int manaRefund);

    Ref<Object> infoBarBody, statsUiBody;
    Ref<UISprite> avatarFrameMain, avatarIcon, levelRank;
    Ref<UILabel> nameLabel, healthLabel, manaLabel;
    Ref<UISprite> attackIcon, defenseIcon, attackSpeedIcon;
    Ref<UILabel> attackLabel, defenseLabel, attackSpeedLabel;
    Ref<Object> dismissBtn;
    Ref<UILabel> dismissInfo;
    Ref<UISprite> summonerHealthBar;
    std::vector<UpgradeButton> upgradeBtns;
    float upgradeBtnPosX_single = 0;
    Ref<UISprite> uiUpgradedHint_health, uiUpgradedHint_attack, uiUpgradedHint_defense, uiUpgradedHint_attackSpeed;

    InfoBarSlide_State infoBarSlide_state = InfoBarSlide_State::None;
    float bottomMargin = 0;
    std::optional<ShownCharacter> shownCharacter;
    std::optional<Stats> shownStats;
    std::optional<NextLevel> shownNextLevel;  // empty while no card is shown
    float summonerHealthAngle = 0;
    Ref<Object> selectedUpgradeButton;
    float oriHintPosY = 0;
    vec3 oriHintScale{1};
    dismissButtonState _dismissButtonState = dismissButtonState::Disable;
    /// Whether the player has tapped the dismiss button since the last frame.
    bool slideDismissBtnBackToStart = false;
    Ref<UILabel> refundLabel;  // shows how much mana the player gets if he dismisses the unit
    DESCRIBE(UiInfoBarController, (CachedTransformObject), infoBarBody, statsUiBody, avatarFrameMain, avatarIcon,
             levelRank, nameLabel, healthLabel, manaLabel, attackIcon, defenseIcon, attackSpeedIcon, attackLabel,
             defenseLabel, attackSpeedLabel, dismissBtn, dismissInfo, summonerHealthBar, upgradeBtns,
             upgradeBtnPosX_single, uiUpgradedHint_health, uiUpgradedHint_attack, uiUpgradedHint_defense,
             uiUpgradedHint_attackSpeed, _dismissButtonState, infoBarSlide_state)
};
