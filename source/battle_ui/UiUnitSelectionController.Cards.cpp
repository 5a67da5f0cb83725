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
#include "core/Instant.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/StatWords.h"
#include "core/UiButtonCustomController.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Collection.h"
#include "engine/interface/Interface.h"
#include "engine/scene/Templates.h"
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

/// Returns how many rows the cards of a tier need. Each tier begins in a new row.
int RowCount(const MainController::Tier& tier, const UIGrid* grid) {
    return (static_cast<int>(tier.size()) + grid->maxPerLine - 1) / grid->maxPerLine;
}

/// Returns the tiers from which the stage allows at least one class. The board shows all cards of these tiers. They are
/// in ascending order if the stage lists its units in that order.
std::vector<const MainController::Tier*> AllowedTiers() {
    std::vector<const MainController::Tier*> tiers;
    for (const SceneInfoData::AllowedUnit& unit : SceneInfoController::AllowedUnits()) {
        int tierIndex = 0;
        const MainController::Tier* tier = MainController::GetTier(unit.classType, tierIndex);
        if (!tier || std::ranges::count(tiers, tier)) continue;
        const auto position = tiers.begin() + std::min<std::ptrdiff_t>(tierIndex, std::ssize(tiers));
        tiers.insert(position, tier);
    }
    return tiers;
}

/// Shows or hides the tick on a card, which means that the card is in the deck.
void ShowTick(const UnitSelectionCard& card, bool isInDeck) { card.card->Child("Tick")->Active(isInDeck); }
}  // namespace

/// Creates the cards on the board, and finds the slots of the deck in the layout.
void UiUnitSelectionController::GetAllCards() {
    int rows = 0;
    if (const GameData* data = MainController::GameData())
        for (const GameData::Tier& tier : data->collection.tiers) rows += RowCount(tier.units, cardGrid);
    for (int row = 1; row <= rows; ++row)
        for (int column = 1; column <= cardGrid->maxPerLine; ++column) {
            Object* card = Templates::Load(UNIT_CARD_TEMPLATE)->Copy(cardGrid->object);
            card->name = fmt::format("Tier {}-{}", row, column);
            const auto findSprite = [&](const char* name) { return card->Child(name)->Get<UISprite>(); };
            selectionCards.push_back({card, NO_CLASS, card->Get<UiButtonController>(), findSprite("Sprite"),
                                      findSprite("Buy"), findSprite("Seal")});
        }
    const Object* deckHolder = object->Child("anchor_card_holder/offset/group/Right - Card Holder");
    for (const Object* part : deckHolder->Children()) {
        if (auto* slot = part->GetBelow<UiButtonCustomController>(Inactive::Include)) {
            EnableSlot(slot, false);
            slot->display->Alpha(0);
            deckCards.emplace_back(slot);
        } else if (part->name.ends_with(" Flash")) {
            cardFlashes.emplace_back(part->GetBelow<UISprite>(Inactive::Include));
        }
    }
    if (!_reverseSelectionCards) return;
    std::ranges::reverse(deckCards);
    std::ranges::reverse(cardFlashes);
}

// ---- the board

/// Shows the cards of all tiers that the stage allows.
void UiUnitSelectionController::SetUpCards() {
    neededSlotCount = 0;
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

/// Shows a card as one that the player can choose, can buy, cannot use in this stage (sealed), or does not know yet.
void UiUnitSelectionController::SetUpCard(UnitSelectionCard& card) {
    const PlayerClassType classType = card.classType;
    card.card->Active(true);
    card.buy->object->Active(false);
    card.seal->object->Active(false);
    ShowTick(card, /*isInDeck=*/false);
    Helper::ChangeSprite(card.main, classCardPrefix + ToText(classType));
    ShowPrice(card.card, classType);

    if (CanSelectUnit(classType)) {
        const int requiredDeckSize = SceneInfoController::SummonCardsAmt();
        if (!SaveDataController::UnitIsSummonable(classType))
            card.buy->object->Active(true);
        else if (requiredDeckSize <= 0 || neededSlotCount < requiredDeckSize)
            ++neededSlotCount;
        return;
    }
    if (SceneInfoController::CanManuallyUnlocked(classType)) Helper::AddOnce(manuallyUnlockFollowers, classType);
    const bool isUnlocked =
        SaveDataController::UnitIsUnlocked(classType) && SceneInfoController::ClassUnlocked(classType);
    if (isUnlocked && SceneInfoController::UnitIsSealed(classType)) {
        card.seal->object->Active(true);
        return;
    }
    Helper::ChangeSprite(card.main, CARD_BACK_SPRITE);
    ShowPrice(card.card, NO_CLASS);
}

/// Moves the end of the scrolling list below its last visible row.
void UiUnitSelectionController::ResetMarginBottom() {
    float lowestY = 0;
    for (const UnitSelectionCard& card : selectionCards)
        if (card.card->Active()) lowestY = std::min(lowestY, card.card->LocalPosition().y);
    const Object* scrollList = object->Child("Left - Card Selection/Card DragPanel");
    Helper::reposLocalY(scrollList->Child("Margin Bottom (Code)"),
                        lowestY - cardGrid->cellHeight - cardGrid->object->LocalPosition().y);
}

/// Whether the player has this class and the stage allows it.
bool UiUnitSelectionController::CanSelectUnit(PlayerClassType classType) {
    return SaveDataController::UnitIsUnlocked(classType) && SceneInfoController::ClassUnlocked(classType) &&
           SceneInfoController::IsAllowed(classType);
}

UnitSelectionCard* UiUnitSelectionController::GetSelectionCard(PlayerClassType classType) {
    const auto card = std::ranges::find_if(selectionCards, [&](const UnitSelectionCard& selectionCard) {
        return selectionCard.card->Active() && selectionCard.classType == classType;
    });
    return card == selectionCards.end() ? nullptr : &*card;
}

/// Shows for a moment why a card cannot be chosen, in place of the request for cards. An empty reason restores the
/// request.
void UiUnitSelectionController::ShowRefusal(const std::string& reason) {
    const Object* sideBar = object->Child("Left - Card Selection/2 Side Bar");
    sideBar->Child("Hint")->Active(reason.empty());
    Object* refusal = sideBar->Child("Refusal");
    refusal->Active(!reason.empty());
    refusal->Get<UILabel>()->text = reason;
    CancelCalls(&UiUnitSelectionController::ShowRefusal);
    if (!reason.empty()) CallLater(&UiUnitSelectionController::ShowRefusal, REFUSAL_SECONDS, "");
}

/// Puts the tapped card into the deck. If that is not possible, explains why or offers to recruit the unit.
void UiUnitSelectionController::CardSelectionBtnClick(Object* sender) {
    const bool isClosed = GameController::GameState() == GameController::State::Closed;
    const bool isSlidingAway = _curState != State::Show && Tween::IsTweening(cardSelectionArea);
    const bool acceptsTaps = canSelectUnit;
    if (isClosed || isSlidingAway || !acceptsTaps) return;
    const UnitSelectionCard* card = Helper::FindByMember(selectionCards, &UnitSelectionCard::card, sender);
    if (!card) return;
    if (SceneInfoController::IsAllowed(card->classType)) SelectClassType(card->classType);
    if (!CanSelectUnit(card->classType)) {
        UiMainController::ShakeButton(sender);
        return ShowRefusal(Localized("That card stays shut this time."));
    }
    if (!SaveDataController::UnitIsSummonable(card->classType)) {
        MainController::GenericTapSFX(0);
        ConfirmationPanel::Open(card->classType, SwitchAtlasPanel::AtlasType::UnitSelect);
        ChoicePanel::onConfirm.Add(this, &UiUnitSelectionController::OnConfirm);
        return;
    }
    if (HasEnoughFollowers()) {
        UiMainController::ShakeButton(sender);
        return ShowRefusal(Localized("The book is full. Tap a card in it to take it out."));
    }
    MainController::GenericTapSFX(0);
    AddToAllowedFollowers(card->classType);
    ShowTick(*card, /*isInDeck=*/true);
}

/// Called with the player's answer to the question whether to recruit the selected class.
void UiUnitSelectionController::OnConfirm(bool isConfirmed) {
    if (!isConfirmed || !ConfirmationPanel::RecruitUnit(selectedClassType)) return;
    SetUpCard(*GetSelectionCard(selectedClassType));
    UnitSelectAmtTotal(neededSlotCount);
    UpdateContinueButton();
}

// ---- the deck

/// Whether the deck is complete. A stage without a fixed deck size only limits it.
bool UiUnitSelectionController::HasEnoughFollowers() const {
    const int stageDeckSize = SceneInfoController::SummonCardsAmt();
    const int requiredCount = stageDeckSize > 0 ? stageDeckSize : std::min(_unitSelectAmtTotal, MAX_DECK_SIZE);
    return static_cast<int>(_allowedFollowers.size()) >= requiredCount;
}

/// Puts a class into the deck.
void UiUnitSelectionController::AddToAllowedFollowers(PlayerClassType classType) {
    if (Helper::Contains(_allowedFollowers, classType)) return;
    _allowedFollowers.push_back(classType);
    const int slot = static_cast<int>(_allowedFollowers.size()) - 1;
    if (slot < static_cast<int>(deckCards.size()) && deckCards[slot]->Enabled()) {
        UpdateSlot(slot);
        FlashSlot(slot);
    }
    UpdateContinueButton();
}

/// Takes the tapped card out of the deck.
void UiUnitSelectionController::CardCancelBtnClick(Object* sender) {
    if (GameController::GameState() == GameController::State::Closed) return;
    const auto slot =
        std::ranges::find_if(deckCards, [&](const auto& card) { return card->Enabled() && card->object == sender; });
    if (slot == deckCards.end()) return;
    MainController::GenericTapSFX(0);
    RemoveFromAllowedFollowers(static_cast<int>(slot - deckCards.begin()));
}

/// Takes a class out of the deck. The cards behind it move up.
void UiUnitSelectionController::RemoveFromAllowedFollowers(int slotIndex) {
    if (!canSelectUnit || slotIndex >= static_cast<int>(_allowedFollowers.size())) return;
    FlashSlot(slotIndex);
    if (const UnitSelectionCard* card = GetSelectionCard(_allowedFollowers[slotIndex]))
        ShowTick(*card, /*isInDeck=*/false);
    _allowedFollowers.erase(_allowedFollowers.begin() + slotIndex);
    for (int i = 0; i < static_cast<int>(deckCards.size()); ++i) UpdateSlot(i);
    UpdateContinueButton();
}

void UiUnitSelectionController::EnableSlot(UiButtonCustomController* slot, bool isEnabled) {
    slot->Enabled(isEnabled);
    slot->object->Get<BoxCollider>()->Enabled(isEnabled);
}

void UiUnitSelectionController::UpdateSlot(int slotIndex) {
    const UiButtonCustomController* slot = deckCards[slotIndex];
    const bool isFilled = slotIndex < static_cast<int>(_allowedFollowers.size());
    const PlayerClassType classType = isFilled ? _allowedFollowers[slotIndex] : NO_CLASS;
    Helper::ChangeSprite(slot->display, isFilled ? classCardPrefix + ToText(classType) : emptySlotSpriteName);
    ShowPrice(slot->object, classType);
}

void UiUnitSelectionController::FlashSlot(int slotIndex) {
    Tween::CancelAll(cardFlashes[slotIndex]->object);
    Helper::AlphaTween(cardFlashes[slotIndex], 1, 0, SLOT_FLASH_SECONDS, Instant::HashEST());
}

// ---- preview of a class

/// Shows the preview and the stats of a class, and highlights its card.
void UiUnitSelectionController::SelectClassType(PlayerClassType classType) {
    const UnitSelectionCard* card = GetSelectionCard(classType);
    if (!card || classType == selectedClassType) return;
    selectedClassType = classType;
    PlayPreviewAnimation();
    className->text = Localized(PlayerController::ClassNameFix(classType), Helper::Style::Upper);
    if (const PlayerClassDetail* classInfo = EncyclopediaController::GetPlayerClassDetail(classType))
        classDescription->text = Localized(classInfo->description);
    const UnitCollection* unitInfo = MainController::GetUnitCollection(classType);
    if (unitInfo && !unitInfo->upgradeStats.empty()) {
        const BasicStats& firstLevelStats = unitInfo->upgradeStats.front();
        classHealth->text = std::to_string(firstLevelStats.health);
        classAttack->text =
            fmt::format("{}-{}", firstLevelStats.attackValueRange.min, firstLevelStats.attackValueRange.max);
        classAttackSign->spriteName =
            "upgradelist_att_" + StatWords::AttackKind(unitInfo->attackType, unitInfo->combatType);
    }
    cardHighlight->Active(true);
    cardHighlight->LocalPosition(card->card->LocalPosition() + HIGHLIGHT_OFFSET);
}

/// Creates a hidden copy of the preview while the stage loads, so that opening the board takes less time.
void UiUnitSelectionController::CachedUnitSelectSprite() {
    if (!unitSelectUi || unitSelectUi->cachedUnitSprite || unitSelectUi->unitSpriteTransform) return;
    const Object* previewTemplate = Templates::Load(PREVIEW_TEMPLATE);
    if (!previewTemplate) return;
    unitSelectUi->cachedUnitSprite = previewTemplate->Copy();
    unitSelectUi->cachedUnitSprite->name = "cached unit sprite";
    unitSelectUi->cachedUnitSprite->Active(false);
}

/// Creates the animated preview of a unit. The handler destroys the preview together with the battle.
void UiUnitSelectionController::CreatePreview() {
    if (GameController::gameController)
        Helper::AddOnce(GameController::gameController->OnDestroyEventHandler, this,
                        &UiUnitSelectionController::OnDestroyEventHandler);
    if (unitSpriteTransform) return;
    const Object* previewTemplate = Templates::Load(PREVIEW_TEMPLATE);
    if (!previewTemplate) return;
    unitSpriteTransform = previewTemplate->Copy(object->Child("Left - Card Selection/2 Side Bar"));
    unitSpriteTransform->LocalPosition(PREVIEW_POSITION);
    _selectedClassSprite = unitSpriteTransform->Get<AnimatedSprite>();
    Helper::rescale(_selectedClassSprite, PREVIEW_SCALE);
}

void UiUnitSelectionController::PlayPreviewAnimation() {
    Stop(&UiUnitSelectionController::PlaySelectClassSprite);
    Start(PlaySelectClassSprite());
}

/// Plays the entrance of the selected unit in the preview, and then its second animation.
Sequence UiUnitSelectionController::PlaySelectClassSprite() {
    const Ref<AnimatedSprite> preview = _selectedClassSprite;
    if (!preview) co_return;
    const std::string unitName = ToText(selectedClassType);
    const std::string collection = PREVIEW_COLLECTION_PREFIX + unitName;
    if (preview->CollectionName() != collection) {
        if (auto* previousCollection = preview->Collection()) previousCollection->UnloadTextures();
        preview->CollectionName(collection);
    }
    preview->Play(unitName + " 1");
    const float entranceSeconds = preview->ClipLength(unitName + " 1");
    co_await Seconds(entranceSeconds);
    if (preview) preview->Play(unitName + " 2");  // the panel may have closed meanwhile
}

void UiUnitSelectionController::TintCard(Object* card, Color color) {
    for (UIWidget* widget : card->AllBelow<UIWidget>(Inactive::Include)) widget->color = color;
}
