#pragma once

#include "battle_ui/SkillTutorial.h"
#include "records/TutorialTypes.h"

/// Introduces the Trap spell.
class Tut4Controller final : public SkillTutorial {
public:
    static bool CanOpen();
    static Tut4Type ActiveTut();
    static void InitTut(Tut4Type type);
    /// Called when the player has used the Trap spell. Ends the lesson. `type` has no effect.
    static void UsedTut(Tut4Type type);
    static void CloseTut();

    void OnCreated() override;

private:
    inline static Ref<Tut4Controller> tut4;
    DESCRIBE(Tut4Controller, (SkillTutorial))
};
