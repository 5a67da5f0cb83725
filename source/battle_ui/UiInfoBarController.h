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

/// The bar at the lower edge of the screen that describes the selected character. The player can also dismiss a unit
/// here with two taps, and give it a level by dragging its card up.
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
    /// Disable: the bar does not ask whether to dismiss the unit. Activate: it asks, and waits for a second tap.
    /// Dismiss: the unit leaves.
    NESTED_ENUM(dismissButtonState, Activate, Dismiss, Disable)
    NESTED_ENUM(InfoBarSlide_State, None, SlideUp, SlideDown)

    inline static Ref<UiInfoBarController> uiInfoBar;

    /// Whether the bar is on the screen or sliding. The setter slides it in or out.
    static bool InfoBarIsEnabled();
    static void InfoBarIsEnabled(bool isEnabled);
    /// Updates the bar. Called in every frame while a character is selected.
    static void ChangeStatsLabel(PlayerController* player);
    static void ChangeStatsLabel(EnemyController* enemy);
    /// Updates the bar for the selected character.
    static void ChangeUiStats();
    /// Hides the bar at once, without sliding.
    static void ForgetBattle();

    // ---- the summoner
    static void ChangeManaValue(int mana);
    void UpdateSummonerHealth();

    // ---- a unit's next level: its card follows the finger
    static bool IsUpgradeBtn(const Object* button);
    /// Returns the card of a unit's next level that the finger holds, or null.
    static Object* ActiveUpgradeButton();
    static void ActiveUpgradeButton(Object* heldButton);
    static bool UpgradeIsSelected() { return ActiveUpgradeButton(); }
    static bool CanApplyUpgrade();
    static void GlowSelectedUpgradeBtn(bool shouldGlow);
    static void ApplySelectedUpgrade(Object* button);
    static void CloseUpgradeButtons();
    /// Moves the cards of the next levels back to their places.
    static void ResetUpgradeButtons();
    static void EnableUpgradeButtonsCollider(bool isEnabled);
    static float upgradeBtnPosX();
    static float upgradeBtnPosY();

    // ---- dismissing a unit
    /// Returns null while the button is hidden.
    static Object* GetDismissButton();
    /// Asks whether to dismiss the unit. Called when a finger that has pressed the button moves.
    static void ReposDismissButton(float fingerOffsetX);
    /// Counts as a tap on the button. Called when the finger that has pressed the button is lifted.
    static void ResetDismissButton();

    // ---- after a unit has gained a level
    /// Marks the values that the new level has raised.
    static void IsUpgraded(bool isHealthRaised, bool isAttackRaised, bool isDefenseRaised, bool isAttackSpeedRaised);
    static void CloseAllHints();
    /// Shows sparkles. Returns their duration in seconds.
    static float EmitLevelUpEffect();
    static void ForceLevelRankChange(int level);

    void OnCreated() override;
    void OnFrame() override;

private:
    /// The character that the bar shows at present. `Stats` has its values. Both are kept so that the texts are only
    /// written again when something has changed.
    struct ShownCharacter {
        bool isEnemy = false;
        int classType = 0, rank = 0;
        bool operator==(const ShownCharacter&) const = default;
    };
    struct Stats {
        bool isHealthUnknown = false;
        int health = 0, maxHealth = 0;
        ValueRange attack;
        float defense = 0, magDefense = 0, speed = 0;
        CombatType combatType{};
        AttackType attackType{};
        bool operator==(const Stats&) const = default;
    };

    /// What the card of the next level shows.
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
    void ShowDismissButton(bool isVisible);
    void HandleDismissTap();
    Sequence HideDismissQuestionLater();
    void CancelDismissal();
    void ShowDismissQuestion(bool isVisible);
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
    bool slideDismissBtnBackToStart = false;  // the dismiss button was tapped
    Ref<UILabel> refundLabel;                 // the end of the question: how much mana the player gets back
    DESCRIBE(UiInfoBarController, (CachedTransformObject), infoBarBody, statsUiBody, avatarFrameMain, avatarIcon,
             levelRank, nameLabel, healthLabel, manaLabel, attackIcon, defenseIcon, attackSpeedIcon, attackLabel,
             defenseLabel, attackSpeedLabel, dismissBtn, dismissInfo, summonerHealthBar, upgradeBtns,
             upgradeBtnPosX_single, uiUpgradedHint_health, uiUpgradedHint_attack, uiUpgradedHint_defense,
             uiUpgradedHint_attackSpeed, _dismissButtonState, infoBarSlide_state)
};
