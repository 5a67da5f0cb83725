#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "engine/data/LayerMask.h"
#include "records/Skill.h"

class Camera;
class GameController;
class ParticleController;
class PlayerController;
class UILabel;
class UIPanel;
class UISprite;
class UiGameComponentController;
enum class ComponentType;
struct Intent;
struct LevelUp;
struct LvlUpSkillsInfo;

/// An overlay of the battle interface, such as the pause panel.
struct Panel {
    NESTED_ENUM(PanelType, Main, Upgrade, UpgradeInfo, GameStart, GameOver, CardSelection, CardSelectionInactive,
                BlackScreen, Tutorial, LevelUpCard, Tut0, Setting, CardUnlock, Tut1, None)

    PanelType type = PanelType::Main;
    Ref<UIPanel> panel;
    DESCRIBE(Panel, (), type, panel)

    vec3 panelOriPos{0};  // where the layout has placed the panel; closed panels are moved above the screen
};

/// A button for one of the summoner's skills, with the images that show its state.
struct SkillBtn {
    /// The state of the skill. Selected: the player is aiming it. Disabled: it is locked, for example before the fight.
    NESTED_ENUM(State, Ready, Selected, CoolDown, Disabled)
    /// The approximate center of the button, relative to its upper left corner. The screen is 768 units high.
    static constexpr vec3 CENTER_OFFSET{26, -32, 0};

    Ref<Object> container;
    State state = State::Disabled;
    bool isPayable = true;
    DESCRIBE(SkillBtn, (), container, state, isPayable)

    Ref<UiGameComponentController> component;
    Ref<UISprite> card, activeCrystal, activeLight, activeRibbon, coolDown, tint, frame;
    Ref<UILabel> price, secondsLeft;
    Ref<ParticleController> particles;  // the sparkles on the button while its skill is selected, otherwise null
};

/// The root of the battle interface. It opens, closes and stacks the overlays, and darkens the battle behind those that
/// need the player's full attention. It also has the skill buttons and the preview of a unit's next level. All battles
/// use the same UiGameController.
///
/// The battle does not depend on the interface. The interface reads the battle's state and listens to its events.
class UiGameController final : public CachedTransformObject {
public:
    using PanelType = Panel::PanelType;

    inline static Ref<UiGameController> uiGame;
    static UiGameController* GetController() { return uiGame; }

    // ---- overlays; a closed one is moved above the screen
    /// Opens or closes an overlay. A newly opened overlay lies in front of the others. If `resetPosition` is true, it
    /// moves to its position in the layout. Otherwise the caller positions it.
    static void OpenPanelOverlay(PanelType type, bool isOpen, bool resetPosition = false);
    static bool PanelIsOpen(PanelType type);
    /// Whether the overlay lies in front of all others.
    static bool IsTopPanel(PanelType type);
    /// Returns the overlay of this type, or null if there is none.
    static Panel* GetPanel(PanelType type);
    /// Closes all overlays, and resets the battle interface for the next battle. Called when the scene changes.
    static void CloseAllPanels();

    // ---- which overlays can open now (UiGameController.Turns.cpp)
    /// Whether this panel can open now. These rules apply:
    /// - While the pause panel, a tutorial popup, the card of a new unit or the result of the battle is open, no panel
    ///   can open.
    /// - While the player holds the card for a unit's next level, only the pause panel can open.
    /// - While the selected character gains a level, only the pause panel can open.
    /// - After the battle, only the panels that show its result can open.
    static bool CanOpenPanel(PanelType type);

    // ---- dark background of overlays; it also fades while the battle is paused
    static UISprite* BlackScreen();
    static void BlackScreenFadeIn();
    static void BlackScreenFadeOut();
    /// Sets whether the battle interface is drawn in front of the menus or behind them. The pause panel, for example,
    /// must cover the menu in which the player chooses his units.
    static void DrawInFrontOfMenus(bool shouldBeInFront);

    // ---- camera and touches
    static Camera* UiCamera();
    static LayerMask Mask2dGUI();
    /// Returns the factor that converts a length in the world to a length in the layout of the interface.
    static float ScaleRatio();

    // ---- notification buttons
    static std::vector<Object*> GetNotificationButtons();
    static void SetNotificationButtonActive(int index, bool isActive);
    static void SetAllNotificationButtonsInactive();

    // ---- messages of a stage (spare/UiGameController.Messages.cpp)
    static void DeactivateAllMessageListItemSets();
    /// Returns the object with this name, which contains the texts, images and buttons for messages to the player. If
    /// no object has this name, returns the first such object. Returns null if the layout has none.
    static Object* GetMessageListItemSet(const std::string& name);
    static void ChangeMessageContent(const std::string& content);
    /// Shows as many notification buttons as there are messages to read.
    static void ArrangeNotificationButtons(int messageCount);
    /// Not used yet. Sets the text of `gameOverLabel`, if the layout has this label. Defined in UiGameController.cpp.
    static void ChangeGameOverLabelContent(const std::string& content);

    // ---- preview of a unit's next level (UiGameController.Preview.cpp)
    static constexpr const char* MAX_LEVEL_REACHED_TEXT = "This unit has reached the maximum level on this map.";
    static void PositionUpgradeInfoPanel(vec3 position);
    static void ChangeUpgradeInfo(PlayerController* player);

    // ---- the summoner's skills (UiGameController.Skills.cpp)
    static std::vector<SkillBtn>& SkillBtns();
    static SkillBtn* GetSkillBtn(ComponentType type);
    /// Called when the fight begins. Gives each button one of the skills that the stage allows.
    static void EnableAllowableSkillBtns();
    /// Unlocks or locks the button for one of the summoner's skills. Returns the position of the button relative to its
    /// parent object, or zero if no button has this skill.
    static vec3 EnableSkillBtn(ComponentType type, bool isUnlocked);
    static void DisableSkills();
    static void SkillBtnSelected(ComponentType type);
    static void SkillBtnDeselected(ComponentType type);
    static void SkillBtnUsed(ComponentType type);
    /// Called in every frame of the fight. Shows how much of the cooldown is left: `secondsLeft` of `totalSeconds`.
    static void SkillBtnCoolDown(ComponentType type, float secondsLeft, float totalSeconds);
    /// Called in every frame of the fight. Darkens the button while the summoner has too little mana for the skill.
    static void UpdateSkillBtnPayable(ComponentType type, bool isPayable);
    /// Not used yet. Switches off the blinking lights of all skill buttons.
    static void DisableSkillLights();
    /// Returns the mark that appears under the finger while the player aims a skill at a point out of reach.
    static UISprite* SkillSelectFlash();
    static void EnableSkillFlash(vec2 fingerPos);

    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

private:
    /// Called before a stage is loaded. Adds the components of the interface that exist only during a battle, such as
    /// the one that handles touches.
    void AddBattleBehaviours(GameController* battle);
    void OnIntentChanged(const Intent& before, const Intent& after);
    void OnSkillUsed(Skill::Type skill);
    static bool IsBlockedByBattleEnd(PanelType type);
    static void OpenWaitingPanels();
    void UpdateSkillBtns();
    void UpdatePanelOrder(const Panel* panelToReset);
    /// Resets everything that belongs to one battle, because the next battle uses the same interface.
    void ForgetBattle();
    void FadeBlackScreen(float fromAlpha, float toAlpha, std::function<void()> onFaded = {});

    // The widgets that show what the next level changes.
    struct Preview {
        Ref<UILabel> health, skillTitle, skillDescription;
        Ref<UISprite> healthDash, attackDash, attackRank, defense, attackSpeed, skillLevel;
        Ref<UISprite> attackIcon, defenseIcon, attackSpeedIcon;

        /// Shows how much each stat of a unit grows with the next level, or a dash if it does not grow. `levelUp` is
        /// null if there is no next level.
        void ShowStats(PlayerController* player, const LevelUp* levelUp) const;
        void ShowSkill(const LvlUpSkillsInfo& skills, bool isMaxed) const;
        void ShowStatIcons(const PlayerController* player) const;
    };
    Preview FindPreviewWidgets() const;

    void SetupSkillBtn(SkillBtn& button) const;
    void TweenActiveLight();
    void UnlockSkillBtn(SkillBtn& button) const;
    static void LockSkillBtn(SkillBtn& button);
    void ShowSkillBtnReady(SkillBtn& button) const;
    void EnableOtherSkillBtns(const SkillBtn& ownButton) const;

    std::vector<Panel> uiGamePanels;
    Ref<UISprite> blackScreen;
    LayerMask mask2dGUI;
    std::vector<Ref<Object>> notificationButtons, messageListItemSets;
    Ref<UILabel> messageLabel, gameOverLabel;
    Ref<Object> upgradeInfo_content;
    std::vector<SkillBtn> skillBtns;
    /// Approximate distance from the top of the screen to an unselected skill button. The screen is 768 units high.
    float normalHeight = 0;
    /// Approximate distance from the top of the screen to the selected skill button. The screen is 768 units high.
    float selectedHeight = 0;
    /// Meant for the button of a skill that was just used. Has no visible effect, because the button moves to
    /// `normalHeight` at once.
    float coolDownHeight = 0;
    Ref<UISprite> _skillSelectFlash;

    std::vector<Panel*> openedPanels;  // the open panels; the last one in this list is drawn in front
    int blackScreenFade = Tween::NONE;
    Ref<Camera> uiCamera;
    float _scaleRatio = 1;
    std::optional<Preview> preview;
    vec3 flashOriScale{1};

    DESCRIBE(UiGameController, (CachedTransformObject), uiGamePanels, blackScreen, mask2dGUI, notificationButtons,
             messageListItemSets, messageLabel, gameOverLabel, upgradeInfo_content, skillBtns, normalHeight,
             selectedHeight, coolDownHeight, _skillSelectFlash, CloseAllPanels)
};
