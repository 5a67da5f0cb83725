#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

class BaseSpellBook;
class EnemyController;

/// Frees a boss's abilities one after the other as his health falls.
class BossPhaseController : public CachedTransformObject {
public:
    struct BossPhaseInfo {
        std::string phaseName;  // for whoever reads the template
        Ref<BaseSpellBook> spellBook;
        float bossHealths = 0;     // it begins below that, and after the one before it
        bool callTrigger = false;  // its first cast fires the next trigger of the boss
        bool isDones = false;
        DESCRIBE(BossPhaseInfo, (), phaseName, spellBook, bossHealths, callTrigger)
    };

    bool debug = false;  // no phase ever begins
    Ref<EnemyController> boss;
    std::vector<BossPhaseInfo> bossPhaseInfos;
    float scanInterval = 0.02f;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Init();
    void OnBossComes(Object*) { Init(); }
    Sequence CoUpdate();
    void Scan();
    void Begin(BossPhaseInfo& phase);
    void SpellBook_OnCastingSpell(BaseSpellBook* currentSpellBook);

    int callTriggerCount = 0;
    DESCRIBE(BossPhaseController, (CachedTransformObject), debug, boss, bossPhaseInfos, scanInterval)
};
