#include "spells/spare/Fragments.h"

#include "battlefield/GameController.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Pool.h"
#include "spells/BaseSpellBook.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(ModifySpellBookCoolDown);
DESCRIBED_BEHAVIOUR(CallTrigger);
DESCRIBED_BEHAVIOUR(TintColor);
DESCRIBED_BEHAVIOUR(ReturnDamage);

/// Makes the caster's spell book `spellBookName` ready at once, and changes the length of its cool-downs while this
/// effect lasts.
Sequence ModifySpellBookCoolDown::Activate(CastSpellInfo info) {
    if (!info.caster) co_return;
    for (BaseSpellBook* book : info.caster->AllBelow<BaseSpellBook>(Inactive::Include)) {
        if (book->object->name != spellBookName) continue;
        affectedSpellBook = book;            // OnDisabled locks this book when the effect ends
        book->isCoolDowning = false;         // ready to be cast
        book->coolDownMtp = newCoolDownMtp;  // factor for the cool-down
        co_return;
    }
}

void ModifySpellBookCoolDown::OnDisabled() {
    if (!affectedSpellBook) return;
    affectedSpellBook->isCoolDowning = true;
    affectedSpellBook->coolDownMtp = 1;
    affectedSpellBook = nullptr;
}

/// Fires the boss's next trigger, a named event of the stage, after a delay.
Sequence CallTrigger::Activate(CastSpellInfo info) {
    auto* boss = info.caster ? info.caster->Get<EnemyController>() : nullptr;
    const bool areAllFired = count == endCount;  // `count` is the index of the trigger that was fired last
    if (!boss || areAllFired || !GameController::gameController) co_return;
    if (SummonerController::summoner) boss->SetFacingScale(SummonerController::summoner->object->Position());

    const auto fireNextTrigger = [fragment = Ref(this), boss = Lease<EnemyController>(boss)] {
        if (fragment && boss) boss->CallBossTrigger(++fragment->count);
    };
    // The call runs on the battle, because this effect may end before the delay is over.
    GameController::gameController->CallLater(fireNextTrigger, delayToCallTrigger);
}

/// Tints the target for some time. Bosses and dead targets keep their colour.
Sequence TintColor::Activate(CastSpellInfo info) {
    IUnitWithMainSprite* unit = info.target ? info.target->Get<IUnitWithMainSprite>() : nullptr;
    if (!unit || unit->GetIsBoss() || unit->GetIsDead()) co_return;
    _sprite = unit->GetMainSprite();
    if (!_sprite) co_return;
    _sprite->Color(tintColor);
    co_await Seconds(duration);
    OnDisabled();  // restores the colour
}

void TintColor::OnDisabled() {
    if (_sprite) _sprite->Color({});
    _sprite = nullptr;
}

/// Hits the attacker with a part of the damage that the caster has just received. The record contains this damage as
/// `customValue`, and the attacker as the target.
Sequence ReturnDamage::Activate(CastSpellInfo info) {
    if (delay > 0) co_await Seconds(delay);
    damageInfo.attacker = info.caster;
    if (info.isRangeAttack ? returnRangedDamage : returnMeleeDamage)
        HitTarget(info, damageInfo, returnDamagePercent * info.customValue);
}
