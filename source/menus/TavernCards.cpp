/*
 * Reuses card objects instead of destroying them: a caller gets each card through `CardObject`,
 * then calls `ShowFirstCards` to hide leftovers from a longer row.
 */
#include "menus/TavernCards.h"

#include "core/Helper.h"
#include "engine/interface/Interface.h"

DESCRIBED_BEHAVIOUR(TavernCards);

Object* TavernCards::CardObject(int index) {
    while (static_cast<int>(cards.size()) <= index) cards.emplace_back(cardTemplate->Copy(uiGrid->object));
    cards[index]->Active(true);
    return cards[index];
}

void TavernCards::ShowFirstCards(int count) {
    for (int i = count; i < static_cast<int>(cards.size()); ++i) cards[i]->Active(false);
    uiGrid->Reposition();
    ResetMarginRight(count);
    uiGrid->object->Parent()->Get<UIDraggablePanel>()->ResetPosition();
}

void TavernCards::ResetMarginRight(int count) {
    // With the grid at x = 10 and cells 200 wide, three cards put this object at 610.
    Helper::reposLocalX(uiGrid->object->Parent()->Child("Margin Right Code"),
                        uiGrid->object->LocalPosition().x + uiGrid->cellWidth * static_cast<float>(count));
}
