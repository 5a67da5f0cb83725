#include "menus/UiRatingPanel.h"

#include "core/UiButtonController.h"
#include "engine/input/Collider.h"
#include "engine/interface/UIPanel.h"
#include "engine/interface/UISprite.h"

/// Finds the pages and their buttons by the names of their objects, such as "P2 Ask/Button Rate". Only used to make a
/// new layout of the panel.
void UiRatingPanel::GatherRatingPanelComponents() {
    // In the same order as `Pages()`.
    const char* names[] = {"P1 Ask", "P2 Ask", "P2 Thanks", "P3 Ask", "P3 Thanks", "P4 Ask", "P4 Thanks"};
    for (int i = 0; RatingPanel * page : Pages()) {
        const Object* pageObject = object->Child(names[i++]);
        if (!pageObject) continue;
        const auto findButton = [pageObject](const char* name) {
            const Object* child = pageObject->Child(name);
            return child ? child->Get<UiButtonController>() : nullptr;
        };
        *page = {pageObject->Get<UIPanel>(), findButton("Button Rate"),  findButton("Button Close"),
                 findButton("Button FB"),    findButton("Button GPlus"), findButton("Button TW")};
    }
}

void UiRatingPanel::ResetAtlas() {
    if (!atlasRef) return Log::Warning("Variable 'atlasRef' is empty.");
    for (UISprite* sprite : object->AllBelow<UISprite>(Inactive::Include)) sprite->atlas = atlasRef;
}

void UiRatingPanel::ResetColSetting() {
    for (const RatingPanel* page : Pages())
        for (UiButtonController* button :
             {page->rateBtn.Get(), page->fbBtn.Get(), page->gPlusBtn.Get(), page->twBtn.Get()})
            if (auto* collider = button ? button->object->Get<BoxCollider>() : nullptr) collider->center = vec3(0);
}
