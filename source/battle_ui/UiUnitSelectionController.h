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

/// A card on the board, for a class that the player can choose.
struct UnitSelectionCard {
    Ref<Object> card;
    PlayerClassType classType{};
    Ref<UiButtonController> button;
    Ref<UISprite> main, buy, seal;  // the image of the class, and the signs "can be bought" and "sealed" on top of it
};

/// The deck selection before a battle. A board shows the cards of all tiers that the stage allows, and can slide aside
/// to show the stage. Cards that the player taps go into the deck. When the deck has been chosen, its units are created
/// and the battle continues.
class UiUnitSelectionController final : public CachedTransformObject {
public:
    using ClassTypes = std::vector<PlayerClassType>;
    /// States of the board. Unseen: beyond the left edge of the screen. Hide: moved aside, so that the player sees the
    /// stage.
    NESTED_ENUM(State, Unseen, Show, Hide)

    inline static Ref<UiUnitSelectionController> unitSelectUi;

    static void Open();
    static void Close();
    /// The deck, in the order of its cards.
    static const ClassTypes& AllowedFollowers();
    static void AllowedFollowers(ClassTypes deckClasses);
    static bool PanelIsHidden();
    /// Whether the deck has been chosen and its units are being created behind a dark screen. The player must not pause
    /// then, because nothing could end the pause.
    static bool IsCreatingUnits() { return unitSelectUi && unitSelectUi->isContinue; }
    /// Creates a hidden copy of the preview while the stage loads, so that opening the board takes less time.
    static void CachedUnitSelectSprite();

    State CurState() const { return _curState; }
    void CurState(State state);
    /// Sets how many slots the deck has, and shows them. With 0, hides all slots.
    void UnitSelectAmtTotal(int slotCount);
    /// Stops the animations and frees the atlas of the background. Unlike Close, does not slide the board away.
    void ActualClose();
    void DisableAllSelectionCards();

    // ---- the board (UiUnitSelectionController.Cards.cpp)
    void CardSelectionBtnClick(Object* sender);
    void CardCancelBtnClick(Object* sender);
    /// Tints a card and everything on it.
    static void TintCard(Object* card, Color color);
    /// Whether the player has this class and the stage allows it.
    static bool CanSelectUnit(PlayerClassType classType);
    /// Called with the answer to the question whether to recruit the selected class.
    void OnConfirm(bool isConfirmed);
    /// Whether the deck is complete.
    bool HasEnoughFollowers() const;

    void MapToggleBtnClick();
    void ContinueBtnClick();

    // ---- loading after the deck has been chosen (UiUnitSelectionController.Loading.cpp)
    Sequence CloseAndInitGame();
    Sequence DestroyAndUnloadObjects(float delaySeconds);
    void OnDestroyEventHandler(GameController* battle);

    void OnCreated() override;

private:
    /// The sequence that `Open` starts.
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
    /// Disabled slots ignore touches.
    static void EnableSlot(UiButtonCustomController* slot, bool isEnabled);
    void UpdateSlot(int slotIndex);
    void FlashSlot(int slotIndex);
    void SelectClassType(PlayerClassType classType);
    void PlayPreviewAnimation();
    void CreatePreview();
    Sequence PlaySelectClassSprite();

    /// Returns the units and projectiles that still have to be created for the deck. Also adds the units to the assets
    /// of the stage.
    std::vector<SceneInfoData::GameAsset> CollectMissingAssets() const;

    Ref<UiButtonController> toggleMapBtn, continueBtn;
    Ref<UiAnimateController> toggleMapBtnAnim;
    Ref<UISprite> continueBtnWhite;
    Ref<Object> cardHighlight, cardSelectionArea;
    Ref<UILabel> className, classDescription, classHealth, classAttack;
    Ref<UISprite> classAttackSign;
    Ref<UIGrid> cardGrid;
    bool _reverseSelectionCards = true;
    bool autoClosePanel = true;

    inline static ClassTypes _allowedFollowers;
    ClassTypes manuallyUnlockFollowers;  // classes whose cards the player can win during the battle
    State _curState = State::Unseen;
    std::vector<UnitSelectionCard> selectionCards;
    std::vector<Ref<UiButtonCustomController>> deckCards;
    std::vector<Ref<UISprite>> cardFlashes;  // one for each slot of the deck
    int neededSlotCount = 0;                 // one for each card that can be chosen, up to the stage's deck size
    int _unitSelectAmtTotal = 0;
    bool canSelectUnit = false;           // the board accepts taps; false while it opens or closes
    PlayerClassType selectedClassType{};  // the class in the preview; NO_CLASS if none
    Ref<AnimatedSprite> _selectedClassSprite;
    Ref<Object> unitSpriteTransform, cachedUnitSprite;  // the animated preview, and a hidden copy made in advance
    Flag isContinue;                                    // the units of the chosen deck are being created
    DESCRIBE(UiUnitSelectionController, (CachedTransformObject), toggleMapBtn, toggleMapBtnAnim, continueBtn,
             continueBtnWhite, cardHighlight, cardSelectionArea, className, classDescription, classHealth, classAttack,
             classAttackSign, cardGrid, _reverseSelectionCards, autoClosePanel, _curState, canSelectUnit,
             _unitSelectAmtTotal)
};
