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
    /// Disable: the dismiss button has not been tapped. Activate: the bar asks whether to dismiss the unit, and waits
    /// for a second tap. Dismiss: the unit leaves.
    NESTED_ENUM(dismissButtonState, Activate, Dismiss, Disable)
    NESTED_ENUM(InfoBarSlide_State, None, SlideUp, SlideDown)

    inline static Ref<UiInfoBarController> uiInfoBar;

    /// Whether the bar is on the screen or sliding. The setter slides it in or out.
    static bool InfoBarIsEnabled();
    static void InfoBarIsEnabled(bool isEnabled);
    // Both show the stats of this character. They do nothing if the character is null or the bar is hidden.
    static void ChangeStatsLabel(PlayerController* player);
    static void ChangeStatsLabel(EnemyController* enemy);
    /// Calls ChangeStatsLabel for the selected unit or enemy. Called in every frame.
    static void ChangeUiStats();
    /// Hides the bar at once, without sliding.
    static void ForgetBattle();

    // ---- the summoner
    static void ChangeManaValue(int mana);
    void UpdateSummonerHealth();

    // ---- buying a unit's next level; the player drags its card, which this class calls a button
    static bool IsUpgradeBtn(const Object* button);
    /// Returns the card of a unit's next level that the finger holds, or null.
    static Object* ActiveUpgradeButton();
    static void ActiveUpgradeButton(Object* heldButton);
    static bool UpgradeIsSelected() { return ActiveUpgradeButton(); }
    static bool CanApplyUpgrade();
    static void GlowSelectedUpgradeBtn(bool shouldGlow);
    static void ApplySelectedUpgrade(Object* button);
    static void CloseUpgradeButtons();
    /// Moves the card of the next level back to its original position.
    static void ResetUpgradeButtons();
    static void EnableUpgradeButtonsCollider(bool isEnabled);
    static float upgradeBtnPosX();
    static float upgradeBtnPosY();

    // ---- dismissing a unit
    /// Returns null while the button is hidden.
    static Object* GetDismissButton();
    /// Shows the question whether to dismiss the unit. Called when a finger that has pressed the button moves.
    static void ReposDismissButton(float fingerOffsetX);
    /// Reports a tap on the button. Called when the finger that has pressed the button is lifted.
    static void ResetDismissButton();

    // ---- after a unit has gained a level
    /// Shows a mark beside each stat that the new level has raised.
    static void IsUpgraded(bool isHealthRaised, bool isAttackRaised, bool isDefenseRaised, bool isAttackSpeedRaised);
    static void CloseAllHints();
    /// Shows sparkles above the unit's rank. Returns their duration in seconds.
    static float EmitLevelUpEffect();
    static void ForceLevelRankChange(int level);

    void OnCreated() override;
    void OnFrame() override;

private:
    /// The character that the bar shows at present, and its stats. Both are kept so that the widgets are updated only
    /// when something has changed.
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
    bool slideDismissBtnBackToStart = false;  // the dismiss button has just been tapped
    Ref<UILabel> refundLabel;                 // shows the mana that the player gets back for the unit
    DESCRIBE(UiInfoBarController, (CachedTransformObject), infoBarBody, statsUiBody, avatarFrameMain, avatarIcon,
             levelRank, nameLabel, healthLabel, manaLabel, attackIcon, defenseIcon, attackSpeedIcon, attackLabel,
             defenseLabel, attackSpeedLabel, dismissBtn, dismissInfo, summonerHealthBar, upgradeBtns,
             upgradeBtnPosX_single, uiUpgradedHint_health, uiUpgradedHint_attack, uiUpgradedHint_defense,
             uiUpgradedHint_attackSpeed, _dismissButtonState, infoBarSlide_state)
};
