#include "battle_ui/ComicPanel.h"

#include <map>

#include "engine/data/TypeOf.h"
#include "engine/interface/UISprite.h"

/// Fills `elements` with the active sprites of this page whose names are numbers, sorted by number. If there are no
/// such sprites, `elements` stays as it is.
void ComicPanel::AcquireElements() {
    std::map<int, Element> picturesByNumber;
    for (UISprite* sprite : object->AllBelow<UISprite>())
        if (const auto number = FromText<int>(sprite->object->name))
            picturesByNumber.try_emplace(*number, Element{sprite});
    if (picturesByNumber.empty()) return;
    elements.clear();
    for (const auto& [number, element] : picturesByNumber) elements.push_back(element);
}
