#include "units/SummonerController.h"
#include <algorithm>
#include <array>

#include "battlefield/Intent.h"
#include "core/Helper.h"
#include "units/HealController.h"
#include "units/StarfallController.h"
#include "units/TrapController.h"

// The summoner's own skills. The player selects a skill with its button, aims with a finger, and uses the skill by
// lifting the finger.

namespace {
struct SkillFunctions {
    Skill::Type type;
    void (*aim)(vec3 point);
    void (*stopAim)();
    void (*use)(vec3 point);
};
constexpr auto SKILL_FUNCTIONS = std::to_array<SkillFunctions>({
    {Skill::Type::Heal, &HealController::StartAim, &HealController::StopAim, &HealController::Heal},
    {Skill::Type::AoE,
     [](vec3) {
         if (!StarfallController::IsStarfalling()) StarfallController::StartAim();
     },
     &StarfallController::StopAim, &StarfallController::Attack},
    {Skill::Type::Trap, [](vec3) { TrapController::StartAim(); }, &TrapController::StopAim, &TrapController::Spawn},
});
const SkillFunctions* FindSkillFunctions(Skill::Type type) {
    return Helper::FindByMember(SKILL_FUNCTIONS, &SkillFunctions::type, type);
}

bool CanPay(const Skill& skill) { return SummonerController::Mana() >= skill.manaCost; }
}  // namespace

Skill* SummonerController::GetSkillByType(Skill::Type type) {
    return summoner ? Helper::FindByMember(summoner->skills, &Skill::type, type) : nullptr;
}

// ---- choosing

bool SummonerController::CanUseSkill(Skill::Type type) {
    const Skill* skill = GetSkillByType(type);
    return skill && skill->coolDownTimer <= 0 && skill->activeTimer <= 0 && CanPay(*skill);
}

Skill::Type SummonerController::CurrentActiveSkill() { return Intent::Current().skill; }

void SummonerController::CurrentActiveSkill(Skill::Type type) {
    if (type == CurrentActiveSkill()) return DeselectCurrentSkill();
    if (CanUseSkill(type)) Intent::Current({.kind = Intent::Kind::Aim, .skill = type});
}

bool SummonerController::IsSelectingTargetForSkill() { return CurrentActiveSkill() != Skill::Type::None; }

void SummonerController::DeselectCurrentSkill() {
    if (IsSelectingTargetForSkill()) Intent::CancelAction();
}

// ---- aiming and using

void SummonerController::SetupActiveSkill(vec3 hitPoint) {
    if (const SkillFunctions* functions = FindSkillFunctions(CurrentActiveSkill())) functions->aim(hitPoint);
}
void SummonerController::UnsetActiveSkill() {
    if (const SkillFunctions* functions = FindSkillFunctions(CurrentActiveSkill())) functions->stopAim();
}

/// Uses the selected skill at this position, starts its cooldown and deselects it.
void SummonerController::SetTargetForSkill(vec3 position) {
    const SkillFunctions* functions = FindSkillFunctions(CurrentActiveSkill());
    Skill* skill = GetSkillByType(CurrentActiveSkill());
    if (!functions || !skill) return;

    // The player can only place a trap that he is aiming. If all traps are in use, there is none to aim.
    const bool canBeUsed = functions->type != Skill::Type::Trap || TrapController::IsAiming();
    if (canBeUsed) {
        skill->skillActivePos = Helper::yZeroed(position);
        skill->coolDownTimer = skill->timeToCoolDown;
        if (functions->type == Skill::Type::Heal) skill->activeTimer = skill->stayActiveTime;
        functions->use(skill->skillActivePos);
        // Only a skill that strikes an area is paid for here. `use` has already paid for a trap, and healing is free.
        if (functions->type == Skill::Type::AoE) DecrementMana(skill->manaCost);
        onSkillUsed(functions->type);
    }
    DeselectCurrentSkill();
}

/// Called in each frame. Counts down the time for which each skill takes effect, and after that its cooldown.
void SummonerController::CheckSkillStatus() {
    for (Skill& skill : skills) {
        skill.activeTimer -= Time::Delta();
        if (skill.activeTimer <= 0) {
            skill.activeTimer = 0;
            skill.coolDownTimer = std::max(skill.coolDownTimer - Time::Delta(), 0.0f);
        }
    }
}
