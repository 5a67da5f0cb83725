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

/// A class that may come along.
struct UnitSelectionCard {
    Ref<Object> card;
    PlayerClassType classType{};
    Ref<UiButtonController> button;
    Ref<UISprite> main, buy, seal;  // its face, and what lies over it
};

/// Before a battle: who comes along. Cards of all tiers that the stage allows lie on a board that slides aside to show
/// the stage; those that are tapped go into the deck. When that is chosen the units are made, and the battle takes
/// over.
class UiUnitSelectionController final : public CachedTransformObject {
public:
    using ClassTypes = std::vector<PlayerClassType>;
    /// Unseen: slid off to the left. Hide: aside, so that the stage shows.
    NESTED_ENUM(State, Unseen, Show, Hide)

    inline static Ref<UiUnitSelectionController> unitSelectUi;

    static void Open();
    static void Close();
    /// The deck, in the order of its cards.
    static const ClassTypes& AllowedFollowers();
    static void AllowedFollowers(ClassTypes deck);
    static bool PanelIsHidden();
    /// The deck is chosen, and its units come into being behind a dark screen. Nobody could end a pause there.
    static bool IsMakingUnits() { return unitSelectUi && unitSelectUi->isContinue; }
    /// While the stage loads: has the picture of a class ready.
    static void CachedUnitSelectSprite();

    State CurState() const { return _curState; }
    void CurState(State state);
    /// How many places the deck has.
    void UnitSelectAmtTotal(int amount);
    void ActualClose();
    void DisableAllSelectionCards();

    // ---- the board (UiUnitSelectionController.Cards.cpp)
    void CardSelectionBtnClick(Object* sender);
    void CardCancelBtnClick(Object* sender);
    /// The card with all that lies on it.
    static void TintCard(Object* card, Color colour);
    static bool CanSelectUnit(PlayerClassType classType);
    /// The answer to whether the selected class shall be recruited.
    void OnConfirm(bool confirm);
    bool HasEnoughFollowers() const;

    void MapToggleBtnClick();
    void ContinueBtnClick();

    // ---- the deck is chosen (UiUnitSelectionController.Loading.cpp)
    Sequence CloseAndInitGame();
    Sequence DestroyAndUnloadObjects(float delay);
    void OnDestroyEventHandler(GameController* battle);

    void OnCreated() override;

private:
    Sequence Open_c();
    void Init();
    void ClosePanel();
    void PlayToggleMapBtnAnim();
    void ShineContinueBtnWhite();
    void UnshineContinueBtnWhite();
    void ShowCanContinue();
    void ShowWaysOn(bool isShown);

    // UiUnitSelectionController.Cards.cpp
    void GetAllCards();
    void LayOutCards();
    void LayOut(UnitSelectionCard& card);
    void ResetMarginBottom();
    void ShowRefusal(const std::string& reason);
    UnitSelectionCard* GetSelectionCard(PlayerClassType classType);
    void AddToAllowedFollowers(PlayerClassType classType);
    void RemoveFromAllowedFollowers(int slotIndex);
    /// One that is not seen takes no touches.
    static void EnableSlot(UiButtonCustomController* slot, bool isEnabled);
    void ShowSlot(int slotIndex);
    void FlashSlot(int slotIndex);
    void SelectClassType(PlayerClassType classType);
    void Greet();
    void CreatePreview();
    Sequence PlaySelectClassSprite();

    /// Copies of the deck's units and of what they shoot, as far as there are none that wait.
    std::vector<SceneInfoData::GameAsset> MissingAssets() const;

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
    ClassTypes manuallyUnlockFollowers;  // they may come during the battle
    State _curState = State::Unseen;
    std::vector<UnitSelectionCard> selectionCards;
    std::vector<Ref<UiButtonCustomController>> deckCards;
    std::vector<Ref<UISprite>> cardFlashes;  // one for each place of the deck
    int selectable = 0;                      // cards that may come along
    int _unitSelectAmtTotal = 0;
    bool canSelectUnit = false;
    PlayerClassType selectedClassType{};  // that shows itself; NO_CLASS if none
    Ref<AnimatedSprite> _selectedClassSprite;
    Ref<Object> unitSpriteTransform, cachedUnitSprite;  // the picture of a class, and one that is ready
    Flag isContinue;
    DESCRIBE(UiUnitSelectionController, (CachedTransformObject), toggleMapBtn, toggleMapBtnAnim, continueBtn,
             continueBtnWhite, cardHighlight, cardSelectionArea, className, classDescription, classHealth, classAttack,
             classAttackSign, cardGrid, _reverseSelectionCards, autoClosePanel, _curState, canSelectUnit,
             _unitSelectAmtTotal)
};
