#include "enemies/EnemyController.h"

#include <algorithm>
#include <functional>

#include "battlefield/FigureSpacing.h"
#include "enemies/ActiveSkill_Reinforcement.h"
#include "enemies/PassiveSkill_Invisibility.h"
#include "enemies/PassiveSkill_Retreat.h"
#include "engine/draw/Animator.h"
#include "records/CastSpellInfo.h"
#include "spells/BaseSpellBook.h"
#include "spells/BaseStaff.h"
#include "units/ActiveSkill_Heal.h"

// The abilities of an enemy, and the spell books of its staff.

// ---- abilities

/// Finds the abilities of the enemy. Active skills are sorted so that the most important one comes first.
void EnemyController::GatherActiveAndPassiveSkills() {
    components.abilities.CollectFrom(*object);
    auto skills = object->AllBelow<BaseActiveSkill>(Inactive::Include);
    std::ranges::stable_sort(skills, std::greater(), &BaseActiveSkill::Kind);
    components.activeSkills.assign(skills.begin(), skills.end());
}

/// The cooldowns of active skills only run while the enemy fights.
void EnemyController::EnableActiveSkills(bool isFighting) {
    for (BaseActiveSkill* skill : components.activeSkills)
        if (skill) skill->CanRunSkillTimer(isFighting);
}

/// Special attacks do not count, because they only change a plain attack.
bool EnemyController::HasSkill(ActiveSkill activeSkill) const {
    return activeSkill != ActiveSkill::SpecialAttack &&
           std::ranges::any_of(components.activeSkills, [activeSkill](const BaseActiveSkill* skill) {
               return skill && skill->Kind() == activeSkill;
           });
}

ActiveSkill_Reinforcement* EnemyController::GetActiveSkill_Reinforcement() const {
    return components.abilities.Get<ActiveSkill_Reinforcement>();
}
PassiveSkill_Invisibility* EnemyController::InvisibilitySkill() const {
    return components.abilities.Get<PassiveSkill_Invisibility>();
}
PassiveSkill_Retreat* EnemyController::RetreatSkill() const { return components.abilities.Get<PassiveSkill_Retreat>(); }
ActiveSkill_Heal* EnemyController::HealSkill() const { return components.abilities.Get<ActiveSkill_Heal>(); }

// ---- spells

/// Finds the spell books that can be cast now, and describes the cast in `info`. Returns false if there are none.
bool EnemyController::ReadyToUseNewSkill(Object* target, SpellBooks& readySpellBooks, CastSpellInfo& info) {
    if (!components.spellStaff) return false;
    info.target = target;
    info.caster = object;
    info.animator = figure;
    const auto readyBooks = components.spellStaff->GetReadiedSpellBooks(info, /*isTargetOptional=*/false);
    readySpellBooks.assign(readyBooks.begin(), readyBooks.end());
    return !readyBooks.empty();
}

/// Casts a random one of these spell books.
Sequence EnemyController::DoNewSkill(SpellBooks readySpellBooks, CastSpellInfo info) {
    if (IsCastingSpell() || readySpellBooks.empty()) co_return;
    Hold casting(this, life.isCastingSpell);
    const Ref<BaseSpellBook> book = Chance::OneOf(readySpellBooks);
    if (!book) co_return;
    if (!book->selfCast && info.target) SetFacingScale(FigureSpacing::PointToFace(object, info.target));
    if (book->delay > 0)
        PlayAnim(IdleAnim(),
                 /*startsAtRandomFrame=*/false);  // otherwise it would walk on the spot until the cast starts
    co_await components.spellStaff->Start(components.spellStaff->CastSpell(book, info));
    if (HasSpawnMode(EnemySpawnMode::Chaser)) life.isPlayingCustomAnimation = false;  // true since its activation
}
