#include "spells/AreaSpellBook.h"

#include "battlefield/FigureSpacing.h"
#include "battlefield/UnitInterfaces.h"
#include "core/ZemHelper.h"
#include "spells/BaseSpell.h"
#include "spells/BaseSpellEffect.h"
#include "spells/Sides.h"

DESCRIBED_BEHAVIOUR(AreaSpellBook);

void AreaSpellBook::UnitSkill(::UnitSkill skill) {
    BaseSpellBook::UnitSkill(skill);
    if (areaSpellPrefab) areaSpellPrefab->unitSkill = skill;
}

bool AreaSpellBook::AbleToCastSpell(CastSpellInfo& info, const SpellErrorHandler& onError) {
    if (!IsSet(info.spellTargetLocation) && !info.target)
        return Refuse(onError, ErrorMessage::NeedTargetLocationForGroundSpell);
    return BaseSpellBook::AbleToCastSpell(info, onError);
}

/// Plays the caster's clip until the spell takes effect, then creates the area spell.
Sequence AreaSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    const Hold recastLock(this, &BaseSpellBook::isCoolDowning);  // no second cast until the cool-down starts
    const float playedSeconds = co_await BeginCast(info);

    // A wave starts where the player sees the caster. In a crowd, this is beside his real position.
    const bool startsAtCaster = spellType == SpellType::Wave && info.caster;
    if (startsAtCaster) info.drawnOffset = FigureSpacing::DrawOffset(info.caster);
    InstantiateAreaSpell(info, areaSpellPrefab);

    co_await EndCast(info, playedSeconds);  // waits for the rest of the clip, and starts the cool-down
    co_await CastFollowUpBook(info, onError);
}

/// Creates the spell object at the place that its type requires, and starts it.
void AreaSpellBook::InstantiateAreaSpell(CastSpellInfo& info, const Ref<BaseSpell>& spellPrefab) {
    const bool surroundsCaster = info.spellType == SpellType::Aura || info.spellType == SpellType::Shield;
    const bool needsCaster = selfCast || surroundsCaster || info.spellType == SpellType::Wave;
    if (!spellPrefab || (needsCaster && !info.caster)) return;
    if (!ZemHelper::TrueOrFalse(hitProbability)) return;  // the spell misses

    BaseSpell* spell = Pool::Take(spellPrefab->object)->Get<BaseSpell>();
    currentAreaSpell = Lease(spell);  // becomes null when the spell has ended
    if (info.spellType == SpellType::Wave) {
        spell->object->Position(info.caster->Position() + areaSpellOffset);
        const bool isAimedAtCharacter = !IsSet(info.spellTargetLocation);
        if (isAimedAtCharacter && info.target) info.spellTargetLocation = Sides::TargetPosition(info);
    } else if (surroundsCaster) {
        spell->object->Parent(info.caster, Transform::KeepLocal);
        spell->object->LocalPosition(vec3(0));
    } else {
        SetDefaultSpellLocation(info, *spell);
    }

    IUnitWithWeapon* watchedCaster = goneWithCaster && info.caster ? info.caster->Get<IUnitWithWeapon>() : nullptr;
    if (watchedCaster)  // the spell ends when its caster dies
        casterDeathSubscription = watchedCaster->OnDeadEventHandler.Listen([this](Object*) { OnDeadEventHandler(); });

    Sides::MoveImagesToFigure(spell->object, info);  // in a crowd, figures are drawn beside their real positions
    spell->Start(spell->Activate(info));
}

/// Places a spell that stays on the ground: at the fixed position of the book, if there is one. Otherwise the spell
/// appears at the caster (`selfCast`), at the position at which it is aimed, or at the target.
void AreaSpellBook::SetDefaultSpellLocation(CastSpellInfo& info, BaseSpell& spell) {
    if (IsSet(customAreaSpellPos)) return spell.object->Position(customAreaSpellPos);

    // Draw the spell where the player sees the character. In a crowd, this is beside the character's real position.
    const bool isAimedAtCharacter = !IsSet(info.spellTargetLocation);
    const Object* character = selfCast ? info.caster.Get() : info.target.Get();
    if (isAimedAtCharacter && character) info.drawnOffset = FigureSpacing::DrawOffset(character);

    if (selfCast) return spell.object->Position(info.caster->Position());
    if (isAimedAtCharacter && info.target) info.spellTargetLocation = Sides::TargetPosition(info);
    spell.object->Position(info.spellTargetLocation);
}

void AreaSpellBook::OnDeadEventHandler() {
    casterDeathSubscription.Unsubscribe();
    if (currentAreaSpell) currentAreaSpell->DestroySpell();
}
