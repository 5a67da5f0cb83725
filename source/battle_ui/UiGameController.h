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

/// An overlay of the battle interface.
struct Panel {
    NESTED_ENUM(PanelType, Main, Upgrade, UpgradeInfo, GameStart, GameOver, CardSelection, CardSelectionInactive,
                BlackScreen, Tutorial, LevelUpCard, Tut0, Setting, CardUnlock, Tut1, None)

    PanelType type = PanelType::Main;
    Ref<UIPanel> panel;
    DESCRIBE(Panel, (), type, panel)

    vec3 panelOriPos{0};  // where the layout has it
};

/// A button of the summoner's skills, and all that moves and glows round it.
struct SkillBtn {
    /// Selected: the player aims. Disabled: the stage, or a tutorial, holds it back.
    NESTED_ENUM(State, Ready, Selected, CoolDown, Disabled)
    static constexpr vec3 MIDDLE{26, -32, 0};  // of its disc, from the upper left corner

    Ref<Object> container;
    State state = State::Disabled;
    bool isPayable = true;
    DESCRIBE(SkillBtn, (), container, state, isPayable)

    Ref<UiGameComponentController> component;
    Ref<UISprite> card, activeCrystal, activeLight, activeRibbon, coolDown, tint, frame;
    Ref<UILabel> price, secondsLeft;
    Ref<ParticleController> particles;  // while it is selected; they fly on, and end by themselves
};

/// The root of the battle interface. It opens and closes the overlays, stacks the open ones, and darkens the battle
/// behind those that want all attention. It also has the skill buttons, and the box that tells what a unit's next level
/// brings. There is one, and it outlives battles.
///
/// The battle knows nothing of it, and can do without: what is shown here is read there, or heard from its events.
class UiGameController final : public CachedTransformObject {
public:
    using PanelType = Panel::PanelType;

    inline static Ref<UiGameController> uiGame;
    static UiGameController* GetController() { return uiGame; }

    // ---- overlays. Closed ones wait above the screen.
    /// One that opens lies in front; one that is open keeps its place. With `reposToInitPos` it goes to where the
    /// layout has it, else its owner moves it.
    static void OpenPanelOverlay(PanelType type, bool isOpen, bool reposToInitPos = false);
    static bool PanelIsOpen(PanelType type);
    /// Does it lie in front of all open ones?
    static bool IsTopPanel(PanelType type);
    /// None if there is no such overlay.
    static Panel* GetPanel(PanelType type);
    /// The scene changes: nothing of this battle may show in the next.
    static void CloseAllPanels();

    // ---- who may open now (UiGameController.Turns.cpp)
    /// Windows that want the player alone never lie over each other, and once the battle is over only its result opens.
    /// A card or a popup that may not open yet waits, and comes as soon as it may.
    static bool MayOpen(PanelType window);

    // ---- the dark behind overlays; it comes and goes in a paused battle, too
    static UISprite* BlackScreen();
    static void BlackScreenFadeIn();
    static void BlackScreenFadeOut();
    /// The menus lie in front of a battle, and one of them, the deck, is open in it: a pause has to come before that.
    static void InFrontOfMenus(bool isInFront);

    // ---- what touches it
    static Camera* UiCamera();
    static LayerMask Mask2dGUI();
    /// Units of the world for one of the interface.
    static float ScaleRatio();

    // ---- signs that something can be read
    static std::vector<Object*> GetNotificationButtons();
    static void SetNotificationButtonActive(int index, bool isActive);
    static void SetAllNotificationButtonsInactive();

    // ---- messages of a stage (spare/UiGameController.Messages.cpp)
    static void DeactivateAllMessageListItemSets();
    /// The first one if none has that name.
    static Object* GetMessageListItemSet(const std::string& name);
    static void ChangeMessageContent(const std::string& content);
    /// One sign for each message that waits.
    static void ArrangeNotificationButtons(int messages);
    static void ChangeGameOverLabelContent(const std::string& content);

    // ---- what a unit's next level brings (UiGameController.Preview.cpp)
    static constexpr const char* HIGHEST_LEVEL = "This unit has reached the maximum level on this map.";
    static void PositionUpgradeInfoPanel(vec3 position);
    static void ChangeUpgradeInfo(PlayerController* player);

    // ---- the summoner's skills (UiGameController.Skills.cpp)
    static std::vector<SkillBtn>& SkillBtns();
    static SkillBtn* GetSkillBtn(ComponentType type);
    /// The battle begins: each button gets a skill of the stage.
    static void EnableAllowableSkillBtns();
    /// Unlocks or locks one. Answers where it is, for who wants to point at it.
    static vec3 EnableSkillBtn(ComponentType type, bool isEnable);
    static void DisableSkills();
    static void SkillBtnSelected(ComponentType type);
    static void SkillBtnDeselected(ComponentType type);
    static void SkillBtnUsed(ComponentType type);
    /// In every frame; 0 when it is ready again.
    static void SkillBtnCoolDown(ComponentType type, float current, float max);
    /// In every frame; dark while there is too little mana.
    static void SkillBtnPayable(ComponentType type, bool isPayable);
    static void DisableSkillLights();
    /// The mark under a finger that aims too far.
    static UISprite* SkillSelectFlash();
    static void EnableSkillFlash(vec2 fingerPos);

    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

private:
    /// A battle begins: it gets what the player needs for it.
    void JoinBattle(GameController* battle);
    void OnIntent(const Intent& before, const Intent& after);
    void OnSkillUsed(Skill::Type skill);
    static bool ComesTooLate(PanelType type);
    static void LetNextIn();
    void ShowSkills();
    void Restack(const Panel* reposToInitPos);
    /// The interface outlives battles; whatever belongs to one goes here.
    void ForgetBattle();
    void FadeBlackScreen(float from, float to, std::function<void()> then = {});

    // What a level changes, as the preview shows it.
    struct Preview {
        Ref<UILabel> health, skillTitle, skillDescription;
        Ref<UISprite> healthDash, attackDash, attackRank, defense, attackSpeed, skillLevel;
        Ref<UISprite> attackIcon, defenseIcon, attackSpeedIcon;

        /// Without a next level nothing grows.
        void ShowStats(PlayerController* player, const LevelUp* levelUp) const;
        void ShowSkill(const LvlUpSkillsInfo& skills, bool isMaxed) const;
        void ShowIcons(const PlayerController* player) const;
    };
    Preview FindPreview() const;

    void SetupSkillBtn(SkillBtn& button) const;
    void TweenActiveLight();
    void UnlockSkillBtn(SkillBtn& button) const;
    static void LockSkillBtn(SkillBtn& button);
    void ShowSkillBtnReady(SkillBtn& button) const;
    void EnableIdleSkillBtns(const SkillBtn& except) const;

    std::vector<Panel> uiGamePanels;
    Ref<UISprite> blackScreen;
    LayerMask mask2dGUI;
    std::vector<Ref<Object>> notificationButtons, messageListItemSets;
    Ref<UILabel> messageLabel, gameOverLabel;
    Ref<Object> upgradeInfo_content;
    std::vector<SkillBtn> skillBtns;
    float normalHeight = 0, selectedHeight = 0, coolDownHeight = 0;  // a button's y is minus its height
    Ref<UISprite> _skillSelectFlash;

    std::vector<Panel*> openedPanels;  // the last one lies in front
    int blackScreenFade = Tween::NONE;
    Ref<Camera> uiCamera;
    float _scaleRatio = 1;
    std::optional<Preview> preview;
    vec3 flashOriScale{1};

    DESCRIBE(UiGameController, (CachedTransformObject), uiGamePanels, blackScreen, mask2dGUI, notificationButtons,
             messageListItemSets, messageLabel, gameOverLabel, upgradeInfo_content, skillBtns, normalHeight,
             selectedHeight, coolDownHeight, _skillSelectFlash, CloseAllPanels)
};
