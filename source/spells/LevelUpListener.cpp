/*
 * Hands a unit's staff the spell books for its new level when its controller reports a level-up.
 * The handler is attached while the component is enabled and removed when it is disabled.
 * Separately, one listener per class enters a shared registry, so that the static GetSkillInfo can
 * answer for a class without being given a unit.
 */
#include "spells/LevelUpListener.h"

#include "spells/BaseStaff.h"
#include "spells/SpellBooksLibrary.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(LevelUpListener);

namespace {
constexpr int FIRST_LEVEL_WITH_SKILLS = 2;
}

void LevelUpListener::OnCreated() {
    if (Controller() && !HasListenerOfClass(Controller()->classType)) listeners.Add(this);
}

void LevelUpListener::OnEnabled() {
    if (Controller()) Controller()->LevelUpEventHandler.Add(this, &LevelUpListener::LevelUpEventHandler);
}

void LevelUpListener::OnDisabled() {
    if (Controller()) Controller()->LevelUpEventHandler.Remove(this, &LevelUpListener::LevelUpEventHandler);
}

PlayerController* LevelUpListener::Controller() {
    // The optional records that the search was made, so a null result is also kept and a
    // controller added later is not found.
    if (!_controller) _controller = object->GetBelow<PlayerController>(Inactive::Include);
    return *_controller;
}

BaseStaff* LevelUpListener::Staff() {
    if (!_staff) _staff = object->GetBelow<BaseStaff>(Inactive::Include);
    return *_staff;
}

const LvlUpSkillsInfo* LevelUpListener::SkillsAtLevel(int level) const {
    // Level 2 gives index 0. Level 1 would wrap round to a huge index, but the level check rejects
    // it first.
    const auto index = static_cast<std::size_t>(level - FIRST_LEVEL_WITH_SKILLS);
    return level >= FIRST_LEVEL_WITH_SKILLS && index < levelUpPathInfos.size() ? &levelUpPathInfos[index] : nullptr;
}

/// Gives the unit the spell books of its new level.
void LevelUpListener::LevelUpEventHandler(PlayerController* controller) {
    const LvlUpSkillsInfo* newSkills = SkillsAtLevel(controller->Level());
    SpellBooksLibrary* library = SpellBooksLibrary::Instance();
    // Only the entry for the current level is read, so a level skipped between two events teaches
    // nothing.
    if (!newSkills || newSkills->skillsInfos.empty() || !library || !Staff()) return;
    Staff()->AddSpells(library->GetSpellBooks(newSkills->skillsInfos.front().skills));
}

/// Returns what units of this class learn at a level. Returns null if there is nothing to learn, or if no unit of this
/// class exists yet.
const LvlUpSkillsInfo* LevelUpListener::GetSkillInfo(PlayerClassType classType, int level) {
    if (level < FIRST_LEVEL_WITH_SKILLS) {
        Log::Error("Level given: '{}' is lesser than 2.", level);
        return nullptr;
    }
    for (LevelUpListener* listener : listeners.All()) {
        const bool isOfClass = listener->Controller()->classType == classType;
        const LvlUpSkillsInfo* newSkills = isOfClass ? listener->SkillsAtLevel(level) : nullptr;
        if (newSkills) return newSkills;
    }
    return nullptr;
}

bool LevelUpListener::HasListenerOfClass(PlayerClassType classType) {
    for (LevelUpListener* listener : listeners.All())
        if (listener->Controller()->classType == classType) return true;
    return false;
}
