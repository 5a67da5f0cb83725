#include "spells/CasterFragments.h"

#include "battlefield/GameController.h"
#include "enemies/EnemyController.h"
#include "engine/scene/Pool.h"
#include "spells/BaseSpellBook.h"
#include "spells/BossCast.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(ChangeAttackAnimation);
DESCRIBED_BEHAVIOUR(ModifySpellBookCoolDown);
DESCRIBED_BEHAVIOUR(CallTrigger);

Sequence ChangeAttackAnimation::Activate(CastSpellInfo info) {
    enemyController = info.caster ? info.caster->Get<EnemyController>() : nullptr;
    if (!enemyController) co_return;
    oriAttackAnim = std::exchange(enemyController->attackAnimName, newAttackAnim);
    oriAttackSound = std::exchange(enemyController->attackSoundName, newAttackSound);
    enemyController->AttackOpponentEventHandler.Add(this, &ChangeAttackAnimation::OnAttack);
}

void ChangeAttackAnimation::OnAttack(Object*, Object*) { BossCasts::ShakeCamera(); }

void ChangeAttackAnimation::OnDisabled() {
    if (!enemyController) return;
    enemyController->attackAnimName = oriAttackAnim;
    enemyController->attackSoundName = oriAttackSound;
    enemyController->AttackOpponentEventHandler.Remove(this, &ChangeAttackAnimation::OnAttack);
    enemyController = nullptr;
}

Sequence ModifySpellBookCoolDown::Activate(CastSpellInfo info) {
    if (!info.caster) co_return;
    for (BaseSpellBook* book : info.caster->AllBelow<BaseSpellBook>(Inactive::Include)) {
        if (book->object->name != spellBookName) continue;
        affectedSpellBook = book;
        book->isCoolDowning = false;
        book->coolDownMtp = newCoolDownMtp;
        co_return;
    }
}

void ModifySpellBookCoolDown::OnDisabled() {
    if (!affectedSpellBook) return;
    affectedSpellBook->isCoolDowning = true;
    affectedSpellBook->coolDownMtp = 1;
    affectedSpellBook = nullptr;
}

Sequence CallTrigger::Activate(CastSpellInfo info) {
    auto* boss = info.caster ? info.caster->Get<EnemyController>() : nullptr;
    if (!boss || count == endCount || !GameController::gameController) co_return;
    if (SummonerController::summoner) boss->SetFacingScale(SummonerController::summoner->object->Position());
    const auto call = [fragment = Ref(this), boss = Lease<EnemyController>(boss)] {
        if (fragment && boss) boss->CallBossTrigger(++fragment->count);
    };
    GameController::gameController->CallLater(call, delayToCallTrigger);
}
