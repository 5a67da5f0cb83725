/*
 * Puts one short text at a time on a label. The static functions reach the label through `hint`,
 * which OnCreated sets; before that they do nothing. A visible hint ends when its Show sequence
 * runs out or when OnFrame finds that its condition no longer holds. Both ways lead through
 * HideCurrent.
 */
#include "battle_ui/UiHintController.h"

#include <algorithm>

#include "battle_ui/Tut0Controller.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/UiGameController.h"
#include "core/LocalizationManager.h"
#include "engine/interface/UILabel.h"

DESCRIBED_BEHAVIOUR(UiHintController);

using PanelType = Panel::PanelType;

namespace {
constexpr float HINT_SECONDS = 6;

constexpr PanelType LESSON_PANELS[] = {PanelType::Tut0, PanelType::Tut1};

/// Whether one of the two lessons for beginners is on the screen.
bool LessonIsOpen() { return std::ranges::any_of(LESSON_PANELS, &UiGameController::PanelIsOpen); }
/// Whether a lesson shows a text where the hints appear. Some steps of a lesson only point at something.
bool LessonShowsText() {
    return std::ranges::any_of(LESSON_PANELS, [](PanelType lesson) {
        const Panel* panel = UiGameController::PanelIsOpen(lesson) ? UiGameController::GetPanel(lesson) : nullptr;
        const Object* textBox = panel ? panel->panel->object->Child("Words") : nullptr;
        return textBox && textBox->Active();
    });
}
}  // namespace

void UiHintController::OnCreated() {
    hint = this;
    label->object->Active(false);
}

void UiHintController::OnFrame() {
    // The first test is needed because calling an empty std::function throws.
    if (currentHintStillApplies && !currentHintStillApplies()) HideCurrent();
}

void UiHintController::ShowOnce(const std::string& hintText) {
    if (!hint || hint->label->object->Active() || LessonIsOpen()) return;
    // The text is recorded only after the checks above, so a hint that was held back can still
    // appear later in the battle.
    if (hint->shownTexts.insert(hintText).second) hint->Start(hint->Show(hintText));
}
void UiHintController::ShowOnceToBeginners(const std::string& hintText) {
    if (Tut0Controller::CanOpen() || Tut1Controller::CanOpen()) ShowOnce(hintText);
}

void UiHintController::ShowNow(const std::string& hintText, std::function<bool()> stillApplies) {
    // Less strict than ShowOnce: an open lesson blocks this hint only while its own text is
    // visible.
    if (!hint || LessonShowsText()) return;
    // Must come before the new condition is stored, because it clears the condition. It also stops
    // the old timer: a hint shown 4 seconds ago would otherwise hide the new one after 2.
    HideCurrent();
    hint->currentHintStillApplies = std::move(stillApplies);
    hint->Start(hint->Show(hintText));
}

void UiHintController::HideIfShown(const std::string& hintText) {
    // The label holds the translated text, so the key is translated before comparing.
    if (hint && hint->label->text == Localized(hintText)) HideCurrent();
}
void UiHintController::HideCurrent() {
    if (!hint) return;
    hint->StopAll();
    hint->currentHintStillApplies = nullptr;
    hint->label->object->Active(false);
}

Sequence UiHintController::Show(std::string hintText) {
    label->text = Localized(hintText);
    label->object->Active(true);
    co_await Seconds(HINT_SECONDS);
    HideCurrent();
}

void UiHintController::ForgetBattle() {
    HideCurrent();
    if (hint) hint->shownTexts.clear();
}
