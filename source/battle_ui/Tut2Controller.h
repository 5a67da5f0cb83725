#pragma once

#include "battle_ui/SkillTutorial.h"
#include "records/TutorialTypes.h"

/// The tutorial for the Starfall spell.
class Tut2Controller final : public SkillTutorial {
public:
    static bool CanOpen();
    static Tut2Type ActiveTut();
    static void InitTut(Tut2Type type);
    /// Called when the player has used the Starfall spell. Ends the lesson. `type` has no effect.
    static void UsedTut(Tut2Type type);
    static void CloseTut();

    void OnCreated() override;

private:
    inline static Ref<Tut2Controller> tut2;
    DESCRIBE(Tut2Controller, (SkillTutorial))
};
