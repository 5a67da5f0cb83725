#include "battle_ui/UiHintController.h"

#include "battle_ui/Tut0Controller.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/UiGameController.h"
#include "core/LocalizationManager.h"
#include "engine/interface/UILabel.h"

DESCRIBED_BEHAVIOUR(UiHintController);

using PanelType = Panel::PanelType;

namespace {
constexpr float TIME_TO_READ = 6;

bool LessonSpeaks() {
    return UiGameController::PanelIsOpen(PanelType::Tut0) || UiGameController::PanelIsOpen(PanelType::Tut1);
}
}  // namespace

Ref<UiHintController> UiHintController::hint;

void UiHintController::OnCreated() {
    hint = this;
    label->object->Active(false);
}

void UiHintController::Tell(const std::string& words) {
    const bool isNew = Tut0Controller::CanOpen() || Tut1Controller::CanOpen();
    if (!hint || !isNew || hint->label->object->Active() || LessonSpeaks()) return;
    if (hint->told.insert(words).second) hint->Start(hint->Show(words));
}

void UiHintController::Answer(const std::string& words) {
    if (!hint || LessonSpeaks()) return;
    hint->StopAll();
    hint->Start(hint->Show(words));
}

Sequence UiHintController::Show(std::string words) {
    label->text = Localized(words);
    label->object->Active(true);
    co_await Seconds(TIME_TO_READ);
    label->object->Active(false);
}

void UiHintController::ForgetBattle() {
    if (!hint) return;
    hint->StopAll();
    hint->label->object->Active(false);
    hint->told.clear();
}
