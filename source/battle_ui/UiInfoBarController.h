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

/// Tells about the character that is selected, from the middle of the screen's lower edge. A unit of ours can also be
/// sent away here, with two taps, and gains a level when its card is dragged up.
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
    /// Disable: not asked. Activate: asks for a second tap. Dismiss: the unit leaves.
    NESTED_ENUM(dismissButtonState, Activate, Dismiss, Disable)
    NESTED_ENUM(InfoBarSlide_State, None, SlideUp, SlideDown)

    inline static Ref<UiInfoBarController> uiInfoBar;

    /// It is on the screen, or on its way. Slides in or out.
    static bool InfoBarIsEnabled();
    static void InfoBarIsEnabled(bool isEnabled);
    /// Brings it up to date; called in every frame while somebody is selected.
    static void ChangeStatsLabel(PlayerController* player);
    static void ChangeStatsLabel(EnemyController* enemy);
    /// Whoever is selected.
    static void ChangeUiStats();
    /// Gone at once.
    static void ForgetBattle();

    // ---- the summoner
    static void ChangeManaValue(int mana);
    void UpdateSummonerHealth();

    // ---- a unit's next level: its card follows the finger
    static bool IsUpgradeBtn(const Object* button);
    /// The one that is held, or none.
    static Object* ActiveUpgradeButton();
    static void ActiveUpgradeButton(Object* button);
    static bool UpgradeIsSelected() { return ActiveUpgradeButton(); }
    static bool CanApplyUpgrade();
    static void GlowSelectedUpgradeBtn(bool glow);
    static void ApplySelectedUpgrade(Object* button);
    static void CloseUpgradeButtons();
    /// Back to where they lay.
    static void ResetUpgradeButtons();
    static void EnableUpgradeButtonsCollider(bool isEnabled);
    static float upgradeBtnPosX();
    static float upgradeBtnPosY();

    // ---- a unit is sent away
    /// None while it cannot be tapped.
    static Object* GetDismissButton();
    /// A finger that began on the button moves.
    static void ReposDismissButton(float offsetX);
    /// That finger was lifted.
    static void ResetDismissButton();

    // ---- a unit has gained a level
    /// Marks what has grown.
    static void IsUpgraded(bool health, bool attack, bool defense, bool attackSpeed);
    static void CloseAllHints();
    /// Answers how long it sparkles.
    static float EmitLevelUpEffect();
    static void ForceLevelRankChange(int level);

    void OnCreated() override;
    void OnFrame() override;

private:
    /// What it tells now, so that nothing is written anew in every frame.
    struct Shown {
        bool isEnemy = false;
        int classType = 0, rank = 0;
        bool operator==(const Shown&) const = default;
    };
    struct Stats {
        bool isActor = false;
        int health = 0, maxHealth = 0;
        ValueRange attack;
        float defense = 0, magDefense = 0, speed = 0;
        CombatType combatType{};
        AttackType attackType{};
        bool operator==(const Stats&) const = default;
    };

    /// What the card of the next level says.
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
    void Slide();
    void PutAway();
    void ShowPlayer(PlayerController* player);
    void ShowEnemy(EnemyController* enemy);
    void DisplayStats(CharacterDetail& detail, CombatType combat, AttackType attack, bool isActor);
    // UiInfoBarController.Upgrades.cpp
    void ShowUpgradeButton(PlayerController* player);
    static std::optional<NextLevel> NextLevelOf(const PlayerController* player);
    void ShowNextLevel(const UpgradeButton& button, const NextLevel& next);
    void CarryCards() const;
    static void CloseUpgradePanels();
    static UpgradeButton* FindButton(const Object* body);
    std::array<UISprite*, 4> Hints() const;
    void Hint(UISprite* hint) const;
    void ResetHintItem(Ref<UISprite> hint) const;
    // UiInfoBarController.Dismissal.cpp
    static bool CanBeDismissed(const PlayerController* player);
    void ShowDismissButton(bool isShow);
    void CheckDismissTap();
    Sequence DismissDelay();
    void ForgetDismissal();
    void ShowDismissInfo(bool isShow);
    void WriteDismissInfo(int mana);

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
    float restY = 0;
    std::optional<Shown> shown;
    std::optional<Stats> shownStats;
    std::optional<NextLevel> shownNext;  // none while no card lies there
    float summonerHealthAngle = 0;
    Ref<Object> selectedUpgradeButton;
    float oriHintPosY = 0;
    vec3 oriHintScale{1};
    dismissButtonState _dismissButtonState = dismissButtonState::Disable;
    bool slideDismissBtnBackToStart = false;  // it was tapped
    Ref<UILabel> dismissMana;                 // the other half of the question
    DESCRIBE(UiInfoBarController, (CachedTransformObject), infoBarBody, statsUiBody, avatarFrameMain, avatarIcon,
             levelRank, nameLabel, healthLabel, manaLabel, attackIcon, defenseIcon, attackSpeedIcon, attackLabel,
             defenseLabel, attackSpeedLabel, dismissBtn, dismissInfo, summonerHealthBar, upgradeBtns,
             upgradeBtnPosX_single, uiUpgradedHint_health, uiUpgradedHint_attack, uiUpgradedHint_defense,
             uiUpgradedHint_attackSpeed, _dismissButtonState, infoBarSlide_state)
};
