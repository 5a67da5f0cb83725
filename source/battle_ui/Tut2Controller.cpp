/*
 * Passes static calls to the one lesson object that OnCreated stores in `tut2`; until then,
 * requests to open, close or end the lesson do nothing.
 */
#include "battle_ui/Tut2Controller.h"

#include "core/MainController.h"
#include "records/ComponentType.h"
#include "records/GameData.h"

DESCRIBED_BEHAVIOUR(Tut2Controller);

void Tut2Controller::OnCreated() {
    SkillTutorial::OnCreated();
    tut2 = this;
}

bool Tut2Controller::CanOpen() {
    const GameData* data = MainController::GameData();
    return data && data->gameSettings && IsLessonActive("Level 2", data->gameSettings->enableTut2);
}
Tut2Type Tut2Controller::ActiveTut() {
    return tut2 && tut2->IsOpen() ? Tut2Type::PointAtStarfallSpell : Tut2Type::None;
}
// Each step except None leads to the same lesson, so ActiveTut reports PointAtStarfallSpell
// whichever `type` opened it.
void Tut2Controller::InitTut(Tut2Type type) {
    if (tut2 && type != Tut2Type::None && CanOpen()) tut2->Open(ComponentType::Starfall);
}
void Tut2Controller::UsedTut(Tut2Type) {
    if (tut2) tut2->EndForGood();
}
void Tut2Controller::CloseTut() {
    if (tut2) tut2->Close();
}
