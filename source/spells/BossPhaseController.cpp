#include "spells/BossPhaseController.h"

#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "spells/BaseSpellBook.h"

DESCRIBED_BEHAVIOUR(BossPhaseController);

void BossPhaseController::OnCreated() {
    if (!boss) boss = object->Get<EnemyController>();
    boss->EnabledEventHandler.Add(this, &BossPhaseController::OnBossEnabled);
}

void BossPhaseController::OnEnabled() {
    if (debug) return;
    Init();
    Stop(&BossPhaseController::CoUpdate);
    Start(CoUpdate());
}

void BossPhaseController::OnDisabled() { Stop(&BossPhaseController::CoUpdate); }

/// Prepares a new fight. No phase of the boss has begun yet, so the spells of his phases are locked again.
void BossPhaseController::Init() {
    callTriggerCount = 0;  // counts the events of the stage that he starts in this fight
    for (BossPhaseInfo& phase : bossPhaseInfos) {
        const bool hadBegun = phase.isDones;
        phase.isDones = false;
        if (!hadBegun) continue;

        // Undoes what BeginPhase did in the last fight. A spell that is cooling down cannot be cast.
        const bool isLockedAtFirst = phase.spellBook->spellBookInitIsCoolingDownValue;
        phase.spellBook->isCoolDowning = isLockedAtFirst;
        phase.spellBook->OnCastingSpell.Remove(this, &BossPhaseController::SpellBook_OnCastingSpell);
    }
}

Sequence BossPhaseController::CoUpdate() {
    for (;; co_await Seconds(scanInterval)) BeginDuePhase();
}

/// Begins the boss's next phase if he has lost enough health for it.
void BossPhaseController::BeginDuePhase() {
    if (!boss->Enabled()) return;
    // A phase can only begin if the previous one has begun. The loop runs backwards. Otherwise a phase that begins now
    // would let the next one begin in the same call.
    for (std::size_t i = bossPhaseInfos.size(); i-- > 0;) {
        BossPhaseInfo& phase = bossPhaseInfos[i];
        const bool hasBegun = phase.isDones;
        const bool hasPreviousBegun = i == 0 || bossPhaseInfos[i - 1].isDones;
        const bool isBossWeakEnough = boss->GetCurrentHp() < phase.bossHealths;
        if (!hasBegun && hasPreviousBegun && isBossWeakEnough) BeginPhase(phase);
    }
}

void BossPhaseController::BeginPhase(BossPhaseInfo& phase) {
    phase.isDones = true;
    phase.spellBook->isCoolDowning = false;
    if (phase.callTrigger)
        Helper::AddOnce(phase.spellBook->OnCastingSpell, this, &BossPhaseController::SpellBook_OnCastingSpell);
}

void BossPhaseController::SpellBook_OnCastingSpell(BaseSpellBook* currentSpellBook) {
    currentSpellBook->OnCastingSpell.Remove(this, &BossPhaseController::SpellBook_OnCastingSpell);
    boss->CallBossTrigger(callTriggerCount++);
}
