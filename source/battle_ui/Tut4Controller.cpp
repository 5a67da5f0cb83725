/*
 * Turns static requests about the Trap lesson into calls on the object that OnCreated registers in
 * `tut4`, and ignores them while there is none.
 */
#include "battle_ui/Tut4Controller.h"

#include "core/MainController.h"
#include "records/ComponentType.h"
#include "records/GameData.h"

DESCRIBED_BEHAVIOUR(Tut4Controller);

void Tut4Controller::OnCreated() {
    SkillTutorial::OnCreated();
    tut4 = this;
}

// Without game data or settings the answer is false, so InitTut opens nothing then, even if `tut4`
// exists.
bool Tut4Controller::CanOpen() {
    const GameData* data = MainController::GameData();
    return data && data->gameSettings && IsLessonActive("Level 4", data->gameSettings->enableTut4);
}
Tut4Type Tut4Controller::ActiveTut() { return tut4 && tut4->IsOpen() ? Tut4Type::PointAtTrapSpell : Tut4Type::None; }
void Tut4Controller::InitTut(Tut4Type type) {
    if (tut4 && type != Tut4Type::None && CanOpen()) tut4->Open(ComponentType::Trap);
}
void Tut4Controller::UsedTut(Tut4Type) {
    if (tut4) tut4->EndForGood();
}
void Tut4Controller::CloseTut() {
    if (tut4) tut4->Close();
}
