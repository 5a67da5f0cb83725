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

/// Ends the cool-down of the caster's spell `spellBookName`, so that he can cast it at once. Until this effect ends,
/// the later cool-downs of the spell are shorter.
Sequence ModifySpellBookCoolDown::Activate(CastSpellInfo info) {
    if (!info.caster) co_return;
    for (BaseSpellBook* book : info.caster->AllBelow<BaseSpellBook>(Inactive::Include)) {
        if (book->object->name != spellBookName) continue;
        affectedSpellBook = book;  // OnDisabled needs the book when this effect ends
        book->isCoolDowning = false;
        book->coolDownMtp = newCoolDownMtp;  // a cool-down now lasts this many times as long
        co_return;
    }
}

void ModifySpellBookCoolDown::OnDisabled() {
    if (!affectedSpellBook) return;
    affectedSpellBook->isCoolDowning = true;
    affectedSpellBook->coolDownMtp = 1;
    affectedSpellBook = nullptr;
}

/// Fires the boss's next trigger after a delay. A trigger is a named event that can start something in the stage, such
/// as the attack of an enemy group.
Sequence CallTrigger::Activate(CastSpellInfo info) {
    auto* boss = info.caster ? info.caster->Get<EnemyController>() : nullptr;
    const bool areAllFired = count == endCount;  // `count` is the index of the trigger that was fired last
    if (!boss || areAllFired || !GameController::gameController) co_return;
    if (SummonerController::summoner) boss->SetFacingScale(SummonerController::summoner->object->Position());

    const auto fireNextTrigger = [fragment = Ref(this), boss = Lease<EnemyController>(boss)] {
        // If the spell effect ends during the delay, its objects still exist, because they are kept for reuse.
        const bool doBothExist = fragment && boss;
        if (doBothExist) boss->CallBossTrigger(++fragment->count);
    };
    // The battle waits for the delay. If this object did, the call would be cancelled when the spell effect ends.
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
