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

/// Casts the spell: plays the first part of the caster's clip, creates the area spell, and plays the rest of the clip.
Sequence AreaSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    const Hold recastLock(this, &BaseSpellBook::isCoolDowning);  // this book cannot be cast again meanwhile
    const float playedSeconds = co_await BeginCast(info);        // until the frame at which the spell appears

    // In a crowd, characters are drawn a little beside their real positions. A wave must start where the player sees
    // the caster. For spells on the ground, `InstantiateAreaSpell` can set this offset.
    const bool isWaveFromCaster = spellType == SpellType::Wave && info.caster;
    if (isWaveFromCaster) info.drawnOffset = FigureSpacing::DrawOffset(info.caster);
    InstantiateAreaSpell(info, areaSpellPrefab);

    co_await EndCast(info, playedSeconds);     // waits for the rest of the clip, and starts the cool-down
    co_await CastFollowUpBook(info, onError);  // does nothing if no other spell follows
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

    // In a crowd, characters are drawn a little beside their real positions. Draw the spell with the same offset, which
    // is in `info`.
    Sides::MoveImagesToFigure(spell->object, info);
    spell->Start(spell->Activate(info));
}

/// Places a spell that stays on the ground. Can also set `info.drawnOffset`: in a crowd, a character is drawn a little
/// beside its real position, and the images of the spell must appear where the player sees the character.
void AreaSpellBook::SetDefaultSpellLocation(CastSpellInfo& info, BaseSpell& spell) {
    // At the fixed position of this book, if there is one.
    if (IsSet(customAreaSpellPos)) return spell.object->Position(customAreaSpellPos);

    // At the caster. If `info` already contains a position, `info.drawnOffset` is not changed.
    const bool hasPosition = IsSet(info.spellTargetLocation);
    if (selfCast) {
        const Object& caster = *info.caster;
        if (!hasPosition) info.drawnOffset = FigureSpacing::DrawOffset(&caster);
        return spell.object->Position(caster.Position());
    }

    // At the position in `info`, or at the target if there is no position yet.
    if (!hasPosition && info.target) {
        info.drawnOffset = FigureSpacing::DrawOffset(info.target);
        info.spellTargetLocation = Sides::TargetPosition(info);
    }
    spell.object->Position(info.spellTargetLocation);
}

void AreaSpellBook::OnDeadEventHandler() {
    casterDeathSubscription.Unsubscribe();
    if (currentAreaSpell) currentAreaSpell->DestroySpell();
}
