#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

class BaseSpellBook;
class EnemyController;

/// Unlocks the spell books of a boss one after the other, as he loses health.
class BossPhaseController : public CachedTransformObject {
public:
    struct BossPhaseInfo {
        std::string phaseName;  // a note for those who edit the boss's data; the game does not use it
        Ref<BaseSpellBook> spellBook;
        float bossHealths = 0;  // the phase begins when the boss has fewer health points than this
        /// If true, the first cast of `spellBook` fires the next trigger in the list `BossState::triggers`. A trigger
        /// is a named event that can start something in the stage, such as the attack of an enemy group. This only
        /// works if the spell book fires the event OnCastingSpell.
        bool callTrigger = false;
        bool isDones = false;  // whether the phase has begun
        DESCRIBE(BossPhaseInfo, (), phaseName, spellBook, bossHealths, callTrigger)
    };

    bool debug = false;  // for tests: if true, no phase begins
    Ref<EnemyController> boss;
    std::vector<BossPhaseInfo> bossPhaseInfos;
    float scanInterval = 0.02f;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    /// Locks the spell books of all phases again, because a new fight starts.
    void Init();
    void OnBossEnabled(Object*) { Init(); }
    Sequence CoUpdate();
    void BeginDuePhase();
    /// Unlocks the spell book of the phase.
    void BeginPhase(BossPhaseInfo& phase);
    void SpellBook_OnCastingSpell(BaseSpellBook* currentSpellBook);

    int callTriggerCount = 0;  // number of triggers (named events of the stage) that the boss has fired in this fight
    DESCRIBE(BossPhaseController, (CachedTransformObject), debug, boss, bossPhaseInfos, scanInterval)
};
