#include "battle_ui/ComicPanel.h"

#include <map>

#include "engine/data/TypeOf.h"
#include "engine/interface/UISprite.h"

void ComicPanel::AcquireElements() {
    std::map<int, Element> found;
    for (UISprite* picture : object->AllBelow<UISprite>())
        if (const auto number = FromText<int>(picture->object->name)) found.try_emplace(*number, Element{picture});
    if (found.empty()) return;
    elements.clear();
    for (const auto& [number, element] : found) elements.push_back(element);
}
