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

/// Prepares a new fight, in which no phase has begun yet.
void BossPhaseController::Init() {
    callTriggerCount = 0;
    for (BossPhaseInfo& phase : bossPhaseInfos) {
        const bool hadBegun = std::exchange(phase.isDones, false);
        if (!hadBegun) continue;
        // Most books are locked again until their phase begins. The template decides this.
        phase.spellBook->isCoolDowning = phase.spellBook->spellBookInitIsCoolingDownValue;
        phase.spellBook->OnCastingSpell.Remove(this, &BossPhaseController::SpellBook_OnCastingSpell);
    }
}

Sequence BossPhaseController::CoUpdate() {
    for (;; co_await Seconds(scanInterval)) BeginDuePhase();
}

/// Begins the next phase if the boss has lost enough health.
void BossPhaseController::BeginDuePhase() {
    if (!boss->Enabled()) return;
    // The loop runs backwards. Otherwise a phase that begins now would let the next one begin in the same call.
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
