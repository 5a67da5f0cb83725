#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

class BaseSpellBook;
class EnemyController;

/// Unlocks a boss's spell books one after the other as the boss loses health.
class BossPhaseController : public CachedTransformObject {
public:
    struct BossPhaseInfo {
        std::string phaseName;  // only a note for readers of the template
        Ref<BaseSpellBook> spellBook;
        float bossHealths = 0;     // the phase begins below this health, and only after the previous phase
        bool callTrigger = false;  // whether the first cast of the book fires the boss's next trigger (see BossState)
        bool isDones = false;      // whether the phase has begun
        DESCRIBE(BossPhaseInfo, (), phaseName, spellBook, bossHealths, callTrigger)
    };

    bool debug = false;  // if true, no phase begins
    Ref<EnemyController> boss;
    std::vector<BossPhaseInfo> bossPhaseInfos;
    float scanInterval = 0.02f;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    /// Takes back all phases that have begun.
    void Init();
    void OnBossEnabled(Object*) { Init(); }
    Sequence CoUpdate();
    void BeginDuePhase();
    /// Makes the spell book of the phase ready.
    void BeginPhase(BossPhaseInfo& phase);
    void SpellBook_OnCastingSpell(BaseSpellBook* currentSpellBook);

    int callTriggerCount = 0;
    DESCRIBE(BossPhaseController, (CachedTransformObject), debug, boss, bossPhaseInfos, scanInterval)
};
