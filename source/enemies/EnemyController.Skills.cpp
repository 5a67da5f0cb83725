#include "enemies/EnemyController.h"
#include "enemies/ActiveSkill_AoE.h"
#include "enemies/ActiveSkill_Reinforcement.h"
#include "enemies/ActiveSkill_SpecialAttack.h"
#include "enemies/PassiveSkill_Explode.h"
#include "enemies/PassiveSkill_Invisibility.h"
#include "enemies/PassiveSkill_Kamikaze.h"
#include "engine/draw/Animator.h"
#include "records/CastSpellInfo.h"
#include "spells/BaseSpellBook.h"
#include "spells/BaseStaff.h"

// The skills that lie on an enemy, and the books of its staff.

// ---- switched on and off with its life

void EnemyController::EnableActiveSkills(bool isEnable) {
    const auto run = [isEnable](auto& skill) {
        if (!skill) return;
        skill->Enabled(true);
        skill->CanRunSkillTimer(isEnable);
    };
    run(parts.aoe);
    run(parts.reinforcement);
    if (parts.specialAttack) parts.specialAttack->Enabled(isEnable);
}

void EnemyController::EnablePassiveSkills(bool isEnable) {
    if (parts.invisibility) parts.invisibility->Enabled(isEnable);
    if (parts.kamikaze) parts.kamikaze->Enabled(isEnable);
    if (parts.explode) parts.explode->Enabled(isEnable);
}

void EnemyController::ResetSkills() {
    if (parts.reinforcement) parts.reinforcement->Reset();
    if (parts.specialAttack) parts.specialAttack->Reset();
    const auto end = [](auto& skill) {
        if (skill) skill->Enabled(false);
    };
    end(parts.aoe);
    end(parts.reinforcement);
    end(parts.specialAttack);
}

bool EnemyController::HasSkill(ActiveSkill activeSkill) const {
    return activeSkill == ActiveSkill::Reinforcement ? bool(parts.reinforcement)
                                                     : activeSkill == ActiveSkill::AoE && parts.aoe;
}

// ---- spells

bool EnemyController::ReadyToUseNewSkill(Object* target, SpellBooks& readiedSpellBooks, CastSpellInfo& info) {
    if (!parts.staff) return false;
    info.target = target;
    info.caster = object;
    info.animator = figure;
    const auto books = parts.staff->GetReadiedSpellBooks(info, false);
    readiedSpellBooks.assign(books.begin(), books.end());
    return !books.empty();
}

Sequence EnemyController::DoNewSkill(SpellBooks readiedSpellBooks, CastSpellInfo info) {
    if (IsCastingSpell() || readiedSpellBooks.empty()) co_return;
    Hold casting(this, life.isCastingSpell);
    const Ref<BaseSpellBook> book = Chance::OneOf(readiedSpellBooks);
    if (!book) co_return;
    if (!book->selfCast && info.target) SetFacingScale(info.target->Position());
    co_await parts.staff->Start(parts.staff->CastSpell(book, info));
    if (HasSpawnMode(EnemySpawnMode::Chaser)) life.isPlayingCustomAnimation = false;
}
