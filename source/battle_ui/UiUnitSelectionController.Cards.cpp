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
constexpr const char* CARD_BACK = "unitCard_Back";
constexpr const char *CARD_LAYOUT = "Interface/UnitSelectionCard", *PREVIEW = "UI/Unit Sprite";
const std::string PREVIEW_COLLECTION = "Unit Select Collection ";
constexpr vec3 PREVIEW_PLACE{176, -287, -10}, PREVIEW_SIZE{96};
constexpr vec3 HIGHLIGHT_OFFSET{-4.5f, 3.5f, 0};
constexpr int LARGEST_DECK = 5;
constexpr float NEW_CARD_FLASH_TIME = 0.5f;
constexpr float REFUSAL_STAYS = 3;

/// Shows what a class costs in mana, or hides the price if there is no class.
void ShowPrice(const Object* card, PlayerClassType classType) {
    Object* price = card->Child("Price");
    const PlayerClassDetail* known = EncyclopediaController::GetPlayerClassDetail(classType);
    const bool hasPrice = classType != NO_CLASS && known && known->characterDetail;
    price->Active(hasPrice);
    if (hasPrice) price->GetBelow<UILabel>(Inactive::Include)->text = std::to_string(known->characterDetail->Mana());
}

/// Returns how many rows a tier needs. Each tier begins in a new row.
int RowsOf(const MainController::Tier& tier, const UIGrid* grid) {
    return (static_cast<int>(tier.size()) + grid->maxPerLine - 1) / grid->maxPerLine;
}

/// Returns all tiers from which the stage allows at least one class. The board shows these tiers completely.
std::vector<const MainController::Tier*> AllowedTiers() {
    std::vector<const MainController::Tier*> tiers;
    for (const SceneInfoData::AllowedUnit& unit : SceneInfoController::AllowedUnits()) {
        int index = 0;
        const MainController::Tier* tier = MainController::GetTier(unit.classType, index);
        if (!tier || std::ranges::count(tiers, tier)) continue;
        tiers.insert(tiers.begin() + std::min<std::ptrdiff_t>(index, std::ssize(tiers)), tier);
    }
    return tiers;
}

/// Marks a card that is in the deck.
void Tick(const UnitSelectionCard& card, bool isChosen) { card.card->Child("Tick")->Active(isChosen); }
}  // namespace

void UiUnitSelectionController::GetAllCards() {
    int rows = 0;
    if (const GameData* data = MainController::GameData())
        for (const GameData::Tier& tier : data->collection.tiers) rows += RowsOf(tier.units, cardGrid);
    for (int row = 1; row <= rows; ++row)
        for (int column = 1; column <= cardGrid->maxPerLine; ++column) {
            Object* card = Templates::Load(CARD_LAYOUT)->Copy(cardGrid->object);
            card->name = fmt::format("Tier {}-{}", row, column);
            const auto picture = [&](const char* name) { return card->Child(name)->Get<UISprite>(); };
            selectionCards.push_back(
                {card, NO_CLASS, card->Get<UiButtonController>(), picture("Sprite"), picture("Buy"), picture("Seal")});
        }
    const Object* holder = object->Child("anchor_card_holder/offset/group/Right - Card Holder");
    for (const Object* part : holder->Children()) {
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

void UiUnitSelectionController::LayOutCards() {
    selectable = 0;
    DisableAllSelectionCards();
    auto row = selectionCards.begin();
    for (const MainController::Tier* tier : AllowedTiers()) {
        for (int i = 0; i < std::ssize(*tier); ++i) {
            row[i].classType = (*tier)[i];
            LayOut(row[i]);
        }
        row += RowsOf(*tier, cardGrid) * cardGrid->maxPerLine;
    }
}

void UiUnitSelectionController::LayOut(UnitSelectionCard& card) {
    const PlayerClassType unit = card.classType;
    card.card->Active(true);
    card.buy->object->Active(false);
    card.seal->object->Active(false);
    Tick(card, false);
    Helper::ChangeSprite(card.main, classCardPrefix + ToText(unit));
    ShowPrice(card.card, unit);

    if (CanSelectUnit(unit)) {
        const int wanted = SceneInfoController::SummonCardsAmt();
        if (!SaveDataController::UnitIsSummonable(unit))
            card.buy->object->Active(true);
        else if (wanted <= 0 || selectable < wanted)
            ++selectable;
        return;
    }
    if (SceneInfoController::CanManuallyUnlocked(unit)) Helper::AddOnce(manuallyUnlockFollowers, unit);
    const bool isKnown = SaveDataController::UnitIsUnlocked(unit) && SceneInfoController::ClassUnlocked(unit);
    if (isKnown && SceneInfoController::UnitIsSealed(unit)) {
        card.seal->object->Active(true);
        return;
    }
    Helper::ChangeSprite(card.main, CARD_BACK);
    ShowPrice(card.card, NO_CLASS);
}

/// Lets the list end below its last row.
void UiUnitSelectionController::ResetMarginBottom() {
    float lowest = 0;
    for (const UnitSelectionCard& card : selectionCards)
        if (card.card->Active()) lowest = std::min(lowest, card.card->LocalPosition().y);
    const Object* list = object->Child("Left - Card Selection/Card DragPanel");
    Helper::reposLocalY(list->Child("Margin Bottom (Code)"),
                        lowest - cardGrid->cellHeight - cardGrid->object->LocalPosition().y);
}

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
    const Object* stage = object->Child("Left - Card Selection/2 Side Bar");
    stage->Child("Hint")->Active(reason.empty());
    Object* refusal = stage->Child("Refusal");
    refusal->Active(!reason.empty());
    refusal->Get<UILabel>()->text = reason;
    CancelCalls(&UiUnitSelectionController::ShowRefusal);
    if (!reason.empty()) CallLater(&UiUnitSelectionController::ShowRefusal, REFUSAL_STAYS, "");
}

void UiUnitSelectionController::CardSelectionBtnClick(Object* sender) {
    const bool isClosed = GameController::GameState() == GameController::State::Closed;
    const bool slidesAway = _curState != State::Show && Tween::IsTweening(cardSelectionArea);
    if (isClosed || slidesAway || !canSelectUnit) return;
    const UnitSelectionCard* card = Helper::FindByMember(selectionCards, &UnitSelectionCard::card, sender);
    if (!card) return;
    if (SceneInfoController::IsAllowed(card->classType)) SelectClassType(card->classType);
    if (!CanSelectUnit(card->classType)) {
        UiMainController::Refuse(sender);
        return ShowRefusal(Localized("That card stays shut this time."));
    }
    if (!SaveDataController::UnitIsSummonable(card->classType)) {
        MainController::GenericTapSFX(0);
        ConfirmationPanel::Open(card->classType, SwitchAtlasPanel::AtlasType::UnitSelect);
        ChoicePanel::onConfirm.Add(this, &UiUnitSelectionController::OnConfirm);
        return;
    }
    if (HasEnoughFollowers()) {
        UiMainController::Refuse(sender);
        return ShowRefusal(Localized("The book is full. Tap a card in it to take it out."));
    }
    MainController::GenericTapSFX(0);
    AddToAllowedFollowers(card->classType);
    Tick(*card, true);
}

void UiUnitSelectionController::OnConfirm(bool confirm) {
    if (!confirm || !ConfirmationPanel::RecruitUnit(selectedClassType)) return;
    LayOut(*GetSelectionCard(selectedClassType));
    UnitSelectAmtTotal(selectable);
    ShowCanContinue();
}

// ---- the deck

bool UiUnitSelectionController::HasEnoughFollowers() const {
    const int wanted = SceneInfoController::SummonCardsAmt();
    const int enough = wanted > 0 ? wanted : std::min(_unitSelectAmtTotal, LARGEST_DECK);
    return static_cast<int>(_allowedFollowers.size()) >= enough;
}

void UiUnitSelectionController::AddToAllowedFollowers(PlayerClassType classType) {
    if (Helper::Contains(_allowedFollowers, classType)) return;
    _allowedFollowers.push_back(classType);
    const int slot = static_cast<int>(_allowedFollowers.size()) - 1;
    if (slot < static_cast<int>(deckCards.size()) && deckCards[slot]->Enabled()) {
        ShowSlot(slot);
        FlashSlot(slot);
    }
    ShowCanContinue();
}

void UiUnitSelectionController::CardCancelBtnClick(Object* sender) {
    if (GameController::GameState() == GameController::State::Closed) return;
    const auto slot =
        std::ranges::find_if(deckCards, [&](const auto& card) { return card->Enabled() && card->object == sender; });
    if (slot == deckCards.end()) return;
    MainController::GenericTapSFX(0);
    RemoveFromAllowedFollowers(static_cast<int>(slot - deckCards.begin()));
}

void UiUnitSelectionController::RemoveFromAllowedFollowers(int slotIndex) {
    if (!canSelectUnit || slotIndex >= static_cast<int>(_allowedFollowers.size())) return;
    FlashSlot(slotIndex);
    if (const UnitSelectionCard* card = GetSelectionCard(_allowedFollowers[slotIndex])) Tick(*card, false);
    _allowedFollowers.erase(_allowedFollowers.begin() + slotIndex);
    for (int i = 0; i < static_cast<int>(deckCards.size()); ++i) ShowSlot(i);
    ShowCanContinue();
}

void UiUnitSelectionController::EnableSlot(UiButtonCustomController* slot, bool isEnabled) {
    slot->Enabled(isEnabled);
    slot->object->Get<BoxCollider>()->Enabled(isEnabled);
}

void UiUnitSelectionController::ShowSlot(int slotIndex) {
    const UiButtonCustomController* slot = deckCards[slotIndex];
    const bool isFilled = slotIndex < static_cast<int>(_allowedFollowers.size());
    const PlayerClassType unit = isFilled ? _allowedFollowers[slotIndex] : NO_CLASS;
    Helper::ChangeSprite(slot->display, isFilled ? classCardPrefix + ToText(unit) : emptySlotSpriteName);
    ShowPrice(slot->object, unit);
}

void UiUnitSelectionController::FlashSlot(int slotIndex) {
    Tween::CancelAll(cardFlashes[slotIndex]->object);
    Helper::AlphaTween(cardFlashes[slotIndex], 1, 0, NEW_CARD_FLASH_TIME, Instant::HashEST());
}

// ---- preview of a class

void UiUnitSelectionController::SelectClassType(PlayerClassType classType) {
    const UnitSelectionCard* card = GetSelectionCard(classType);
    if (!card || classType == selectedClassType) return;
    selectedClassType = classType;
    Greet();
    className->text = Localized(PlayerController::ClassNameFix(classType), Helper::Style::Upper);
    if (const PlayerClassDetail* detail = EncyclopediaController::GetPlayerClassDetail(classType))
        classDescription->text = Localized(detail->description);
    const UnitCollection* known = MainController::GetUnitCollection(classType);
    if (known && !known->upgradeStats.empty()) {
        const BasicStats& first = known->upgradeStats.front();
        classHealth->text = std::to_string(first.health);
        classAttack->text = fmt::format("{}-{}", first.attackValueRange.min, first.attackValueRange.max);
        classAttackSign->spriteName = "upgradelist_att_" + StatWords::AttackKind(known->attackType, known->combatType);
    }
    cardHighlight->Active(true);
    cardHighlight->LocalPosition(card->card->LocalPosition() + HIGHLIGHT_OFFSET);
}

void UiUnitSelectionController::CachedUnitSelectSprite() {
    if (!unitSelectUi || unitSelectUi->cachedUnitSprite || unitSelectUi->unitSpriteTransform) return;
    const Object* model = Templates::Load(PREVIEW);
    if (!model) return;
    unitSelectUi->cachedUnitSprite = model->Copy();
    unitSelectUi->cachedUnitSprite->name = "cached unit sprite";
    unitSelectUi->cachedUnitSprite->Active(false);
}

void UiUnitSelectionController::CreatePreview() {
    if (GameController::gameController)
        Helper::AddOnce(GameController::gameController->OnDestroyEventHandler, this,
                        &UiUnitSelectionController::OnDestroyEventHandler);
    if (unitSpriteTransform) return;
    const Object* model = Templates::Load(PREVIEW);
    if (!model) return;
    unitSpriteTransform = model->Copy(object->Child("Left - Card Selection/2 Side Bar"));
    unitSpriteTransform->LocalPosition(PREVIEW_PLACE);
    _selectedClassSprite = unitSpriteTransform->Get<AnimatedSprite>();
    Helper::rescale(_selectedClassSprite, PREVIEW_SIZE);
}

void UiUnitSelectionController::Greet() {
    Stop(&UiUnitSelectionController::PlaySelectClassSprite);
    Start(PlaySelectClassSprite());
}

Sequence UiUnitSelectionController::PlaySelectClassSprite() {
    const Ref<AnimatedSprite> preview = _selectedClassSprite;
    if (!preview) co_return;
    const std::string unit = ToText(selectedClassType);
    const std::string collection = PREVIEW_COLLECTION + unit;
    if (preview->CollectionName() != collection) {
        if (auto* before = preview->Collection()) before->UnloadTextures();
        preview->CollectionName(collection);
    }
    preview->Play(unit + " 1");
    const float entrance = preview->ClipLength(unit + " 1");
    co_await Seconds(entrance);
    if (preview) preview->Play(unit + " 2");  // the panel may have closed meanwhile
}

void UiUnitSelectionController::TintCard(Object* card, Color colour) {
    for (UIWidget* widget : card->AllBelow<UIWidget>(Inactive::Include)) widget->color = colour;
}
