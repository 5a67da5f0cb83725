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

/// Finds the abilities of the enemy. The enemy uses the first active skill that is ready, so they are sorted by kind.
void EnemyController::GatherActiveAndPassiveSkills() {
    components.abilities.CollectFrom(*object);
    auto skills = object->AllBelow<BaseActiveSkill>(Inactive::Include);
    std::ranges::stable_sort(skills, std::greater(), &BaseActiveSkill::Kind);
    components.activeSkills.assign(skills.begin(), skills.end());
}

/// Lets the cooldowns of the active skills run while the enemy fights, and pauses them at other times.
void EnemyController::EnableActiveSkills(bool isFighting) {
    for (BaseActiveSkill* skill : components.activeSkills)
        if (skill) skill->CanRunSkillTimer(isFighting);
}

/// Whether the enemy has an active skill of this kind. Special attacks do not count, because they only change a plain
/// attack.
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

/// Whether the enemy can cast a spell at this target now. If so, `readySpellBooks` returns the possible spells, and
/// `info` the caster and the target for `DoNewSkill`, which casts one of them.
bool EnemyController::ReadyToUseNewSkill(Object* target, SpellBooks& readySpellBooks, CastSpellInfo& info) {
    if (!components.spellStaff) return false;
    info.target = target;
    info.caster = object;
    info.animator = figure;
    const auto castableBooks = components.spellStaff->GetReadiedSpellBooks(info, /*isTargetOptional=*/false);
    readySpellBooks.assign(castableBooks.begin(), castableBooks.end());
    return !castableBooks.empty();
}

/// Casts one of these spells, chosen at random. Ends when the enemy has finished the cast.
Sequence EnemyController::DoNewSkill(SpellBooks readySpellBooks, CastSpellInfo info) {
    if (IsCastingSpell() || readySpellBooks.empty()) co_return;
    Hold casting(this, life.isCastingSpell);  // isCastingSpell is true until this sequence ends
    const Ref<BaseSpellBook> book = Chance::OneOf(readySpellBooks);
    if (!book) co_return;

    const bool turnsToTarget = !book->selfCast && info.target;
    if (turnsToTarget) SetFacingScale(FigureSpacing::PointToFace(object, info.target));
    if (book->delay > 0) PlayAnim(IdleAnim(), /*startsAtRandomFrame=*/false);  // until the cast starts
    co_await components.spellStaff->Start(components.spellStaff->CastSpell(book, info));

    // When a Chaser (an enemy that runs after the summoner) is activated, it becomes protected: hits do not interrupt
    // its clips. This protection ends with its first spell.
    const bool isChaser = HasSpawnMode(EnemySpawnMode::Chaser);
    if (isChaser) life.isPlayingCustomAnimation = false;
}
