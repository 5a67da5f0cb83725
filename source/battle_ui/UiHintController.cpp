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
constexpr float TIME_TO_READ = 6;

constexpr PanelType LESSONS[] = {PanelType::Tut0, PanelType::Tut1};

bool LessonIsOpen() { return std::ranges::any_of(LESSONS, &UiGameController::PanelIsOpen); }
/// Whether a lesson shows a text in the same place. Some steps only point at something.
bool LessonSpeaks() {
    return std::ranges::any_of(LESSONS, [](PanelType lesson) {
        const Panel* panel = UiGameController::PanelIsOpen(lesson) ? UiGameController::GetPanel(lesson) : nullptr;
        const Object* words = panel ? panel->panel->object->Child("Words") : nullptr;
        return words && words->Active();
    });
}
}  // namespace

void UiHintController::OnCreated() {
    hint = this;
    label->object->Active(false);
}

void UiHintController::OnFrame() {
    if (isStillSo && !isStillSo()) GiveWay();
}

void UiHintController::Remind(const std::string& words) {
    if (!hint || hint->label->object->Active() || LessonIsOpen()) return;
    if (hint->told.insert(words).second) hint->Start(hint->Show(words));
}
void UiHintController::Tell(const std::string& words) {
    if (Tut0Controller::CanOpen() || Tut1Controller::CanOpen()) Remind(words);
}

void UiHintController::Answer(const std::string& words, std::function<bool()> isSo) {
    if (!hint || LessonSpeaks()) return;
    GiveWay();
    hint->isStillSo = std::move(isSo);
    hint->Start(hint->Show(words));
}

void UiHintController::Done(const std::string& words) {
    if (hint && hint->label->text == Localized(words)) GiveWay();
}
void UiHintController::GiveWay() {
    if (!hint) return;
    hint->StopAll();
    hint->isStillSo = nullptr;
    hint->label->object->Active(false);
}

Sequence UiHintController::Show(std::string words) {
    label->text = Localized(words);
    label->object->Active(true);
    co_await Seconds(TIME_TO_READ);
    GiveWay();
}

void UiHintController::ForgetBattle() {
    GiveWay();
    if (hint) hint->told.clear();
}
