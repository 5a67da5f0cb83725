#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/ClassAndSkill.h"
#include "records/SceneInfoData.h"

class AnimatedSprite;
class GameController;
class UIGrid;
class UILabel;
class UISprite;
class UiAnimateController;
class UiButtonController;
class UiButtonCustomController;

/// A card that stands for a class of units, such as Knight. Before a battle, the player taps these cards to choose
/// which classes he can summon.
struct UnitSelectionCard {
    Ref<Object> card;
    PlayerClassType classType{};
    Ref<UiButtonController> button;
    Ref<UISprite> main;  // picture of the unit class
    Ref<UISprite> buy;   // shown if the player has to recruit this class of units first
    Ref<UISprite> seal;  // shown if this class of units cannot be used in the stage
};

/// The deck selection: before a battle, the player chooses which classes he can summon in it. A board shows the cards
/// of the classes, and can slide aside so that the player sees the stage. Cards that he taps go into the deck. When he
/// taps Continue, the units of the deck are created and the battle continues.
class UiUnitSelectionController final : public CachedTransformObject {
public:
    using ClassTypes = std::vector<PlayerClassType>;
    /// Where the board with the unit cards is.
    /// - Unseen: beyond the left edge of the screen, before and after the deck selection.
    /// - Show: on the screen.
    /// - Hide: moved aside by the player, who wants to see the stage.
    NESTED_ENUM(State, Unseen, Show, Hide)

    inline static Ref<UiUnitSelectionController> unitSelectUi;

    static void Open();
    static void Close();
    /// Returns the deck: the classes that the player can summon in this battle, in the order of their cards.
    static const ClassTypes& AllowedFollowers();
    /// Replaces the deck: the classes of units that the player can summon in this battle.
    static void AllowedFollowers(ClassTypes deckClasses);
    /// Whether the player has moved the board with the unit cards aside to see the stage.
    static bool PanelIsHidden();
    /// Returns true while the units that the player has chosen are being created. Do not open the pause panel then: all
    /// touches are blocked, so the player could not close the panel.
    static bool IsCreatingUnits() { return unitSelectUi && unitSelectUi->isContinue; }
    /// Loads the animated preview of units in advance, while the stage loads. The deck selection then opens faster.
    static void CachedUnitSelectSprite();

    State CurState() const { return _curState; }
    void CurState(State state);
    /// Sets how many slots for cards the deck has, and shows the new ones. With 0, hides all slots.
    void UnitSelectAmtTotal(int slotCount);
    /// Ends the deck selection: taps have no effect any more, and the animations stop. The board stays where it is.
    void ActualClose();
    /// Hides all cards on the board.
    void DisableAllSelectionCards();

    // ---- the board (UiUnitSelectionController.Cards.cpp)
    /// Puts the tapped card into the deck. If that is not possible, explains why or offers to recruit the unit.
    /// `sender` is the card on the board.
    void CardSelectionBtnClick(Object* sender);
    /// Takes the tapped card out of the deck. `sender` is the slot of the deck that shows the card.
    void CardCancelBtnClick(Object* sender);
    /// Not used yet. Tints a card and everything on it.
    static void TintCard(Object* card, Color color);
    /// Whether the player has unlocked this class and the stage allows it. He may still have to recruit the class.
    static bool CanSelectUnit(PlayerClassType classType);
    /// Recruits the selected class if the player has confirmed that.
    void OnConfirm(bool isConfirmed);
    /// Whether the player has chosen enough cards to continue to the battle.
    bool HasEnoughFollowers() const;

    /// Moves the board aside so that the player sees the stage, or moves it back.
    void MapToggleBtnClick();
    void ContinueBtnClick();

    // ---- loading after the deck has been chosen (UiUnitSelectionController.Loading.cpp)
    /// Closes the deck selection, and creates the units that the player has chosen. Then continues with
    /// BattleOpening::InitializeGame, which prepares their cards for the battle.
    Sequence CloseAndInitGame();
    /// Destroys the animated preview of a unit. After the delay, frees the textures of the interface, except those that
    /// every battle needs.
    Sequence DestroyAndUnloadObjects(float delaySeconds);
    /// Called when the battle is destroyed. Destroys the animated preview of a unit if it still exists, and frees the
    /// textures of the interface, except those that every battle needs.
    void OnDestroyEventHandler(GameController* battle);

    void OnCreated() override;

private:
    /// Opens the deck selection step by step. `Open` starts this sequence.
    Sequence Open_c();
    void Init();
    void ClosePanel();
    void PlayToggleMapBtnAnim();
    void ShineContinueBtnWhite();
    void UnshineContinueBtnWhite();
    void UpdateContinueButton();
    void ShowNavigationButtons(bool isVisible);

    // UiUnitSelectionController.Cards.cpp
    void GetAllCards();
    void SetUpCards();
    void SetUpCard(UnitSelectionCard& card);
    void ResetMarginBottom();
    void ShowRefusal(const std::string& reason);
    UnitSelectionCard* GetSelectionCard(PlayerClassType classType);
    void AddToAllowedFollowers(PlayerClassType classType);
    void RemoveFromAllowedFollowers(int slotIndex);
    /// Sets whether a slot of the deck reacts to touches.
    static void EnableSlot(UiButtonCustomController* slot, bool isEnabled);
    void UpdateSlot(int slotIndex);
    void FlashSlot(int slotIndex);
    void SelectClassType(PlayerClassType classType);
    void PlayPreviewAnimation();
    void CreatePreview();
    Sequence PlaySelectClassSprite();

    /// Returns the units that the battle still needs, and their projectiles. The battle needs units of each class that
    /// the player has chosen, and of each class that he can win during the battle. Also adds these units to the stage's
    /// list of assets (SceneInfoController::GetGameAssets).
    std::vector<SceneInfoData::GameAsset> CollectMissingAssets() const;

    Ref<UiButtonController> toggleMapBtn, continueBtn;
    Ref<UiAnimateController> toggleMapBtnAnim;
    Ref<UISprite> continueBtnWhite;
    Ref<Object> cardHighlight, cardSelectionArea;
    Ref<UILabel> className, classDescription, classHealth, classAttack;
    Ref<UISprite> classAttackSign;
    Ref<UIGrid> cardGrid;
    bool _reverseSelectionCards = true;  // whether the layout lists the slots of the deck from last to first
    /// Whether the panel closes automatically when the board with the cards has slid off the screen. CloseAndInitGame
    /// sets this to false, because it closes the panel later.
    bool autoClosePanel = true;

    inline static ClassTypes _allowedFollowers;  // the classes that the player can summon in this battle
    ClassTypes manuallyUnlockFollowers;          // classes whose cards the player can win during the battle
    State _curState = State::Unseen;
    std::vector<UnitSelectionCard> selectionCards;         // the cards on the board
    std::vector<Ref<UiButtonCustomController>> deckCards;  // the slots of the deck
    std::vector<Ref<UISprite>> cardFlashes;                // a white flash for each slot of the deck
    /// How many slots the deck needs: one for each class that can be chosen, up to the deck size of the stage.
    int neededSlotCount = 0;
    int _unitSelectAmtTotal = 0;          // how many slots the deck has now
    bool canSelectUnit = false;           // the board accepts taps; false while it opens or closes
    PlayerClassType selectedClassType{};  // the class in the preview; NO_CLASS if none
    Ref<AnimatedSprite> _selectedClassSprite;
    Ref<Object> unitSpriteTransform;  // the animated preview of a class
    /// A hidden copy of the animated unit preview. It is created in advance, so that the preview is already loaded when
    /// the player opens it.
    Ref<Object> cachedUnitSprite;
    Flag isContinue;  // the units of the chosen deck are being created
    DESCRIBE(UiUnitSelectionController, (CachedTransformObject), toggleMapBtn, toggleMapBtnAnim, continueBtn,
             continueBtnWhite, cardHighlight, cardSelectionArea, className, classDescription, classHealth, classAttack,
             classAttackSign, cardGrid, _reverseSelectionCards, autoClosePanel, _curState, canSelectUnit,
             _unitSelectAmtTotal)
};
