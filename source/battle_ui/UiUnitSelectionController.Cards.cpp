// The board with the cards, the deck, and the preview of a class.
#include <algorithm>

#include "battle_ui/ConfirmationPanel.h"
#include "battle_ui/UiMainController.h"
#include "battle_ui/UiUnitSelectionController.h"
#include "battlefield/GameController.h"
#include "battlefield/Intent.h"
#include "battlefield/SceneInfoController.h"
#include "core/EncyclopediaController.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/StatWords.h"
#include "core/UiButtonCustomController.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Collection.h"
#include "engine/interface/Interface.h"
#include "engine/scene/Templates.h"
#include "engine/time/Tween.h"
#include "persistence/SaveDataController.h"
#include "records/PlayerClassType.h"
#include "units/PlayerController.h"

namespace {
constexpr const char *classCardPrefix = "unitCard_", *emptySlotSpriteName = "summonslot_empty";
constexpr const char* CARD_BACK_SPRITE = "unitCard_Back";
constexpr const char *UNIT_CARD_TEMPLATE = "Interface/UnitSelectionCard", *PREVIEW_TEMPLATE = "UI/Unit Sprite";
const std::string PREVIEW_COLLECTION_PREFIX = "Unit Select Collection ";
constexpr vec3 PREVIEW_POSITION{176, -287, -10}, PREVIEW_SCALE{96};
constexpr vec3 HIGHLIGHT_OFFSET{-4.5f, 3.5f, 0};
constexpr int MAX_DECK_SIZE = 5;
constexpr float SLOT_FLASH_SECONDS = 0.5f;
constexpr float REFUSAL_SECONDS = 3;

/// Shows what a class costs in mana, or hides the price if there is no class.
void ShowPrice(const Object* card, PlayerClassType classType) {
    Object* price = card->Child("Price");
    const PlayerClassDetail* classInfo = EncyclopediaController::GetPlayerClassDetail(classType);
    const bool hasPrice = classType != NO_CLASS && classInfo && classInfo->characterDetail;
    price->Active(hasPrice);
    if (hasPrice)
        price->GetBelow<UILabel>(Inactive::Include)->text = std::to_string(classInfo->characterDetail->Mana());
}

/// Returns how many rows of the board the cards of a tier fill. Each tier begins in a new row.
int RowCount(const MainController::Tier& tier, const UIGrid* grid) {
    return (static_cast<int>(tier.size()) + grid->maxPerLine - 1) / grid->maxPerLine;
}

/// Returns the tiers that the board shows. A tier is a group of unit classes whose cards lie side by side. The board
/// shows each tier from which the stage allows at least one class.
std::vector<const MainController::Tier*> AllowedTiers() {
    std::vector<const MainController::Tier*> allowedTiers;
    for (const SceneInfoData::AllowedUnit& unit : SceneInfoController::AllowedUnits()) {
        int tierIndex = 0;  // the index of the unit's tier in the list of all tiers
        const MainController::Tier* tier = MainController::GetTier(unit.classType, tierIndex);
        const bool isAlreadyListed = Helper::Contains(allowedTiers, tier);
        if (!tier || isAlreadyListed) continue;

        // The tier goes to the place `tierIndex` of the new list, or to the end if the new list is still too short.
        const bool goesToEnd = tierIndex >= std::ssize(allowedTiers);
        if (goesToEnd)
            allowedTiers.push_back(tier);
        else
            allowedTiers.insert(allowedTiers.begin() + tierIndex, tier);
    }
    return allowedTiers;
}

/// Shows or hides the tick on a card, which means that the card is in the deck.
void ShowTick(const UnitSelectionCard& card, bool isInDeck) { card.card->Child("Tick")->Active(isInDeck); }
}  // namespace

/// Prepares the cards of the board and the slots of the deck. SetUpCards later gives the cards their classes.
void UiUnitSelectionController::GetAllCards() {
    // Creates enough cards to fill all rows of the board.
    int rowCount = 0;
    if (const GameData* data = MainController::GameData())
        for (const GameData::Tier& tier : data->collection.tiers) rowCount += RowCount(tier.units, cardGrid);
    for (int row = 1; row <= rowCount; ++row)
        for (int column = 1; column <= cardGrid->maxPerLine; ++column) {
            Object* card = Templates::Load(UNIT_CARD_TEMPLATE)->Copy(cardGrid->object);
            card->name = fmt::format("Tier {}-{}", row, column);  // only for developers
            const auto findSprite = [&](const char* name) { return card->Child(name)->Get<UISprite>(); };
            selectionCards.push_back({card, NO_CLASS, card->Get<UiButtonController>(), findSprite("Sprite"),
                                      findSprite("Buy"), findSprite("Seal")});
        }
    // Finds the slots of the deck in the layout. Until the deck selection opens, the slots ignore taps and are
    // invisible. Each slot has a white flash, which is shown when its card changes.
    const Object* deckHolder = object->Child("anchor_card_holder/offset/group/Right - Card Holder");
    for (const Object* part : deckHolder->Children()) {
        if (auto* slot = part->GetBelow<UiButtonCustomController>(Inactive::Include)) {
            EnableSlot(slot, /*isEnabled=*/false);
            slot->display->Alpha(0);
            deckCards.emplace_back(slot);
        } else if (part->name.ends_with(" Flash")) {
            cardFlashes.emplace_back(part->GetBelow<UISprite>(Inactive::Include));
        }
    }
    // The layout lists the slots from "Card 5" to "Card 1". Here the first slot has to come first.
    const bool isLastSlotListedFirst = _reverseSelectionCards;
    if (!isLastSlotListedFirst) return;
    std::ranges::reverse(deckCards);
    std::ranges::reverse(cardFlashes);
}

// ---- the board

/// Shows the cards of all tiers that the stage allows.
void UiUnitSelectionController::SetUpCards() {
    neededSlotCount = 0;  // SetUpCard adds one for each class that the player can choose
    DisableAllSelectionCards();
    auto firstCardOfTier = selectionCards.begin();
    for (const MainController::Tier* tier : AllowedTiers()) {
        for (int i = 0; i < std::ssize(*tier); ++i) {
            firstCardOfTier[i].classType = (*tier)[i];
            SetUpCard(firstCardOfTier[i]);
        }
        firstCardOfTier += RowCount(*tier, cardGrid) * cardGrid->maxPerLine;
    }
}

/// Shows a card in one of four ways: the player can choose its class, he has to recruit it first, the class is sealed
/// in this stage, or the card lies face down.
void UiUnitSelectionController::SetUpCard(UnitSelectionCard& card) {
    const PlayerClassType classType = card.classType;
    card.card->Active(true);
    card.buy->object->Active(false);
    card.seal->object->Active(false);
    ShowTick(card, /*isInDeck=*/false);
    Helper::ChangeSprite(card.main, classCardPrefix + ToText(classType));
    ShowPrice(card.card, classType);

    // The player has unlocked the class and the stage allows it, but he may have to recruit the class first.
    if (CanSelectUnit(classType)) {
        const bool mustRecruitFirst = !SaveDataController::UnitIsSummonable(classType);
        const int stageDeckSize = SceneInfoController::SummonCardsAmt();  // 0 if the stage does not set one
        const bool isDeckSizeReached = stageDeckSize > 0 && neededSlotCount >= stageDeckSize;
        if (mustRecruitFirst)
            card.buy->object->Active(true);
        else if (!isDeckSizeReached)
            ++neededSlotCount;  // one slot for each class that the player can choose
        return;
    }
    // The player can win the cards of some classes during the battle. Their units are loaded together with the deck.
    const bool canBeWonInBattle = SceneInfoController::CanManuallyUnlocked(classType);
    if (canBeWonInBattle) Helper::AddOnce(manuallyUnlockFollowers, classType);

    // Some stages forbid classes that the player has unlocked. The cards of these classes show a seal. ClassUnlocked
    // returns false if the player still has to win the card in this battle.
    const bool isUnlocked =
        SaveDataController::UnitIsUnlocked(classType) && SceneInfoController::ClassUnlocked(classType);
    if (isUnlocked && SceneInfoController::UnitIsSealed(classType)) {
        card.seal->object->Active(true);
        return;
    }
    // In all other cases the card lies face down.
    Helper::ChangeSprite(card.main, CARD_BACK_SPRITE);
    ShowPrice(card.card, NO_CLASS);  // hides the price
}

/// Moves the end of the scrolling list below its last visible row.
void UiUnitSelectionController::ResetMarginBottom() {
    float lowestY = 0;
    for (const UnitSelectionCard& card : selectionCards)
        if (card.card->Active()) lowestY = std::min(lowestY, card.card->LocalPosition().y);
    const float lastRowBottomY = lowestY - cardGrid->cellHeight;
    const Object* scrollList = object->Child("Left - Card Selection/Card DragPanel");
    Object* endOfList = scrollList->Child("Margin Bottom (Code)");
    const float gridY = cardGrid->object->LocalPosition().y;  // 0 in the present layout
    Helper::reposLocalY(endOfList, lastRowBottomY - gridY);
}

/// Whether the player has unlocked this class and the stage allows it. He may still have to recruit the class.
bool UiUnitSelectionController::CanSelectUnit(PlayerClassType classType) {
    return SaveDataController::UnitIsUnlocked(classType) && SceneInfoController::ClassUnlocked(classType) &&
           SceneInfoController::IsAllowed(classType);
}

/// Returns the visible card of this class on the board, or null if there is none.
UnitSelectionCard* UiUnitSelectionController::GetSelectionCard(PlayerClassType classType) {
    const auto card = std::ranges::find_if(selectionCards, [&](const UnitSelectionCard& selectionCard) {
        return selectionCard.card->Active() && selectionCard.classType == classType;
    });
    return card == selectionCards.end() ? nullptr : &*card;
}

/// Shows for a few seconds why a card cannot be chosen. Meanwhile the text "Hint", which asks the player for cards, is
/// hidden. An empty reason shows that text again.
void UiUnitSelectionController::ShowRefusal(const std::string& reason) {
    const Object* sideBar = object->Child("Left - Card Selection/2 Side Bar");
    sideBar->Child("Hint")->Active(reason.empty());
    Object* refusal = sideBar->Child("Refusal");
    refusal->Active(!reason.empty());
    refusal->Get<UILabel>()->text = reason;
    CancelCalls(&UiUnitSelectionController::ShowRefusal);
    if (!reason.empty()) CallLater(&UiUnitSelectionController::ShowRefusal, REFUSAL_SECONDS, "");
}

/// Called when the player taps a card on the board. Puts the card into the deck. If that is not possible, tells the
/// player why, or asks him whether he wants to buy the unit.
void UiUnitSelectionController::CardSelectionBtnClick(Object* sender) {
    const bool isLeavingBattle = GameController::GameState() == GameController::State::Closed;
    const bool isBoardSlidingAway = _curState != State::Show && Tween::IsTweening(cardSelectionArea);
    const bool isDeckSelectionOpen = canSelectUnit;
    if (isLeavingBattle || isBoardSlidingAway || !isDeckSelectionOpen) return;

    const UnitSelectionCard* card = Helper::FindByMember(selectionCards, &UnitSelectionCard::card, sender);
    if (!card) return;
    const bool isAllowedInStage = SceneInfoController::IsAllowed(card->classType);
    if (isAllowedInStage) SelectClassType(card->classType);  // shows the unit in the preview

    // The player has not unlocked the unit yet, or the stage forbids it.
    const bool isUnitAvailable = CanSelectUnit(card->classType);
    if (!isUnitAvailable) {
        UiMainController::ShakeButton(sender);
        return ShowRefusal(Localized("That card stays shut this time."));
    }

    // The player has unlocked the unit, but still has to buy it for coins.
    const bool isUnitOwned = SaveDataController::UnitIsSummonable(card->classType);
    if (!isUnitOwned) {
        MainController::GenericTapSFX(/*soundIndex=*/0);
        // Asks whether to buy the unit. OnConfirm receives the answer.
        ConfirmationPanel::Open(card->classType, SwitchAtlasPanel::AtlasType::UnitSelect);
        ChoicePanel::onConfirm.Add(this, &UiUnitSelectionController::OnConfirm);
        return;
    }

    const bool isDeckFull = HasEnoughFollowers();
    if (isDeckFull) {
        UiMainController::ShakeButton(sender);
        return ShowRefusal(Localized("The book is full. Tap a card in it to take it out."));
    }

    MainController::GenericTapSFX(/*soundIndex=*/0);
    AddToAllowedFollowers(card->classType);  // puts the unit into the deck
    ShowTick(*card, /*isInDeck=*/true);
}

/// Called with the player's answer to the question whether to recruit the selected class.
void UiUnitSelectionController::OnConfirm(bool isConfirmed) {
    const bool isRecruited = isConfirmed && ConfirmationPanel::RecruitUnit(selectedClassType);
    if (!isRecruited) return;
    SetUpCard(*GetSelectionCard(selectedClassType));  // the deck may need one more slot now
    UnitSelectAmtTotal(neededSlotCount);
    UpdateContinueButton();
}

// ---- the deck

/// Whether the deck is complete. If the stage sets no deck size, all visible slots must be filled, but at most five.
bool UiUnitSelectionController::HasEnoughFollowers() const {
    const int stageDeckSize = SceneInfoController::SummonCardsAmt(), slotCount = _unitSelectAmtTotal;
    const int requiredCount = stageDeckSize > 0 ? stageDeckSize : std::min(slotCount, MAX_DECK_SIZE);
    return static_cast<int>(_allowedFollowers.size()) >= requiredCount;
}

/// Puts a class into the deck.
void UiUnitSelectionController::AddToAllowedFollowers(PlayerClassType classType) {
    if (Helper::Contains(_allowedFollowers, classType)) return;
    _allowedFollowers.push_back(classType);
    const int slotIndex = static_cast<int>(_allowedFollowers.size()) - 1;
    // False if a stage allows more cards than the layout has slots.
    const bool hasSlot = slotIndex < std::ssize(deckCards) && deckCards[slotIndex]->Enabled();
    if (hasSlot) {
        UpdateSlot(slotIndex);
        FlashSlot(slotIndex);
    }
    UpdateContinueButton();
}

/// Takes the tapped card out of the deck.
void UiUnitSelectionController::CardCancelBtnClick(Object* sender) {
    const bool isLeavingBattle = GameController::GameState() == GameController::State::Closed;
    if (isLeavingBattle) return;
    const auto slot =
        std::ranges::find_if(deckCards, [&](const auto& card) { return card->Enabled() && card->object == sender; });
    if (slot == deckCards.end()) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    RemoveFromAllowedFollowers(static_cast<int>(slot - deckCards.begin()));
}

/// Takes a class out of the deck. The cards behind it move up.
void UiUnitSelectionController::RemoveFromAllowedFollowers(int slotIndex) {
    if (!canSelectUnit || slotIndex >= static_cast<int>(_allowedFollowers.size())) return;
    FlashSlot(slotIndex);
    if (const UnitSelectionCard* card = GetSelectionCard(_allowedFollowers[slotIndex]))
        ShowTick(*card, /*isInDeck=*/false);
    _allowedFollowers.erase(_allowedFollowers.begin() + slotIndex);
    for (int i = 0; i < std::ssize(deckCards); ++i) UpdateSlot(i);
    UpdateContinueButton();
}

void UiUnitSelectionController::EnableSlot(UiButtonCustomController* slot, bool isEnabled) {
    slot->Enabled(isEnabled);
    slot->object->Get<BoxCollider>()->Enabled(isEnabled);
}

/// Shows the class in this slot of the deck and its price, or an empty slot.
void UiUnitSelectionController::UpdateSlot(int slotIndex) {
    const UiButtonCustomController* slot = deckCards[slotIndex];
    const bool isFilled = slotIndex < static_cast<int>(_allowedFollowers.size());
    const PlayerClassType classType = isFilled ? _allowedFollowers[slotIndex] : NO_CLASS;
    Helper::ChangeSprite(slot->display, isFilled ? classCardPrefix + ToText(classType) : emptySlotSpriteName);
    ShowPrice(slot->object, classType);
}

void UiUnitSelectionController::FlashSlot(int slotIndex) {
    Tween::CancelAll(cardFlashes[slotIndex]->object);
    Helper::AlphaTween(cardFlashes[slotIndex], 1, 0, SLOT_FLASH_SECONDS, {.isRealTime = true});
}

// ---- preview of a class

/// Shows the preview and the stats of a class, and highlights its card. Does not put the card into the deck.
void UiUnitSelectionController::SelectClassType(PlayerClassType classType) {
    const UnitSelectionCard* card = GetSelectionCard(classType);
    if (!card || classType == selectedClassType) return;
    selectedClassType = classType;
    PlayPreviewAnimation();
    const std::string nameWithoutNumber = PlayerController::ClassNameFix(classType);  // "Knight" for Knight2
    className->text = Localized(nameWithoutNumber, Helper::Style::Upper);
    if (const PlayerClassDetail* classInfo = EncyclopediaController::GetPlayerClassDetail(classType))
        classDescription->text = Localized(classInfo->description);
    const UnitCollection* unitInfo = MainController::GetUnitCollection(classType);
    if (unitInfo && !unitInfo->upgradeStats.empty()) {
        const BasicStats& firstLevelStats = unitInfo->upgradeStats.front();
        classHealth->text = std::to_string(firstLevelStats.health);
        classAttack->text =
            fmt::format("{}-{}", firstLevelStats.attackValueRange.min, firstLevelStats.attackValueRange.max);
        // The sign shows the kind of attack: magic, at range or in melee.
        classAttackSign->spriteName =
            "upgradelist_att_" + StatWords::AttackKind(unitInfo->attackType, unitInfo->combatType);
    }
    cardHighlight->Active(true);
    cardHighlight->LocalPosition(card->card->LocalPosition() + HIGHLIGHT_OFFSET);
}

/// Loads the template of the animated preview while the stage loads, so that CreatePreview is faster later. The hidden
/// copy only marks that the template has been loaded.
void UiUnitSelectionController::CachedUnitSelectSprite() {
    if (!unitSelectUi) return;
    const bool isAlreadyLoaded = unitSelectUi->cachedUnitSprite || unitSelectUi->unitSpriteTransform;
    if (isAlreadyLoaded) return;
    const Object* previewTemplate = Templates::Load(PREVIEW_TEMPLATE);
    if (!previewTemplate) return;
    unitSelectUi->cachedUnitSprite = previewTemplate->Copy();
    unitSelectUi->cachedUnitSprite->name = "cached unit sprite";
    unitSelectUi->cachedUnitSprite->Active(false);
}

/// Creates the animated preview of the selected class, unless it exists already.
void UiUnitSelectionController::CreatePreview() {
    // When the battle is destroyed, it calls the method OnDestroyEventHandler of this panel, which destroys the
    // preview.
    if (GameController* battle = GameController::gameController) {
        auto& onBattleDestroyed = battle->OnDestroyEventHandler;
        const auto destroyPreview = &UiUnitSelectionController::OnDestroyEventHandler;
        Helper::AddOnce(onBattleDestroyed, this, destroyPreview);
    }

    if (unitSpriteTransform) return;
    const Object* previewTemplate = Templates::Load(PREVIEW_TEMPLATE);
    if (!previewTemplate) return;
    unitSpriteTransform = previewTemplate->Copy(object->Child("Left - Card Selection/2 Side Bar"));
    unitSpriteTransform->LocalPosition(PREVIEW_POSITION);
    _selectedClassSprite = unitSpriteTransform->Get<AnimatedSprite>();
    Helper::rescale(_selectedClassSprite, PREVIEW_SCALE);
}

/// Plays the animations of the selected class in the preview, from the start.
void UiUnitSelectionController::PlayPreviewAnimation() {
    Stop(&UiUnitSelectionController::PlaySelectClassSprite);
    Start(PlaySelectClassSprite());
}

/// Lets the selected unit make a proud gesture in the preview. Afterwards the unit stands there and waits.
Sequence UiUnitSelectionController::PlaySelectClassSprite() {
    const Ref<AnimatedSprite> preview = _selectedClassSprite;
    if (!preview) co_return;
    const std::string unitName = ToText(selectedClassType);
    const std::string gestureClip = unitName + " 1", waitingClip = unitName + " 2";
    const std::string collection = PREVIEW_COLLECTION_PREFIX + unitName;
    if (preview->CollectionName() != collection) {
        if (auto* previousCollection = preview->Collection()) previousCollection->UnloadTextures();
        preview->CollectionName(collection);
    }
    preview->Play(gestureClip);
    const float gestureSeconds = preview->ClipLength(gestureClip);
    co_await Seconds(gestureSeconds);
    if (preview) preview->Play(waitingClip);  // null if the deck selection has closed meanwhile
}

void UiUnitSelectionController::TintCard(Object* card, Color color) {
    for (UIWidget* widget : card->AllBelow<UIWidget>(Inactive::Include)) widget->color = color;
}
