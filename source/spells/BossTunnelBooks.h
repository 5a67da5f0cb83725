#pragma once

#include <string>
#include <vector>

#include "spells/AreaSpellBook.h"

class ElderTrollMultiRangeAreaSpellBook;
class EnemyController;
class MeleeSpellBook;
class RangeAreaSpellBook;

/// A boss digs himself in, crawls under everybody to the other side of the Summoner, and comes out again. Below ground
/// he cannot be killed.
class BossTunnelSpellBook : public AreaSpellBook {
public:
    std::string digInAnim, digOutAnim, runningAnim, channellingAnim;
    float travelDist = 50;  // from the Summoner
    float crawlingDuration = 3;
    float areaDamageInterval = 1.5f;
    float channellingTime = 5;
    Ref<BaseSpellBook> powerfulVersionChainSpell;  // follows when a Stinger is weak
    std::string channelingSound, digInSound, digOutSound;
    std::vector<vec3> dirs{{1, 0, 1}, {-1, 0, 1}, {1, 0, -1}, {-1, 0, -1}};  // from the Summoner

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossTunnelSpellBook, (AreaSpellBook), digInAnim, digOutAnim, runningAnim, channellingAnim, travelDist,
             crawlingDuration, areaDamageInterval, channellingTime, powerfulVersionChainSpell, channelingSound,
             digInSound, digOutSound, dirs)

protected:
    /// All that he does before the common end.
    virtual Sequence Perform(CastSpellInfo info, Ref<EnemyController> boss);
    /// Where he comes out: as far from here as can be.
    virtual vec3 GetTargetLocation(vec3 casterPos);
    vec3 Around(vec3 dir) const;
    Sequence DoTunnelSpell(CastSpellInfo info, Ref<EnemyController> boss);
    /// He goes on with something else, and looks at the Summoner.
    Sequence CoWorzulDoTunnelSpell(CastSpellInfo info, Ref<EnemyController> boss);
    Sequence CastCopy(Ref<BaseSpellBook> spellBookPrefab, CastSpellInfo info);

private:
    Sequence CastFollowUp(CastSpellInfo info, Ref<EnemyController> boss, SpellErrorHandler onError);
};

/// Runs about round the Summoner, and throws things after every run.
class WorzulChargeBombardSpellbook : public BossTunnelSpellBook {
public:
    Ref<ElderTrollMultiRangeAreaSpellBook> multiRangeAreaSpellbook;
    int chargeCount = 4;
    Ref<AnimatedSprite> spriteAnimator;  // shows how he feels

    DESCRIBE(WorzulChargeBombardSpellbook, (BossTunnelSpellBook), multiRangeAreaSpellbook, chargeCount, spriteAnimator)

protected:
    Sequence Perform(CastSpellInfo info, Ref<EnemyController> boss) override;
    vec3 GetTargetLocation(vec3 casterPos) override;

private:
    std::vector<vec3> targetLocations;  // that are still to come
};

/// Comes up with helpers, who feed him as long as there are enough of them.
class WorzulHideSummonHealSpellbook : public BossTunnelSpellBook {
public:
    Ref<RangeAreaSpellBook> summonUnitsSpellbookPrefab;
    Ref<MeleeSpellBook> healSelfSpellBookPrefab;
    int waveOfSummonedUnits = 0;

    DESCRIBE(WorzulHideSummonHealSpellbook, (BossTunnelSpellBook), summonUnitsSpellbookPrefab, healSelfSpellBookPrefab,
             waveOfSummonedUnits)

protected:
    Sequence Perform(CastSpellInfo info, Ref<EnemyController> boss) override;
};

/// Comes up with helpers, and throws bombs from where he hides until they have fallen.
class WorzulHideSummonThrowBombSpellbook : public BossTunnelSpellBook {
public:
    Ref<RangeAreaSpellBook> summonUnitsSpellbookPrefab;
    std::vector<Ref<ElderTrollMultiRangeAreaSpellBook>> throwBombsSpellbookPrefabs;  // one of them each time
    std::string hideAnim;
    int waveOfSummonedUnits = 0;

    DESCRIBE(WorzulHideSummonThrowBombSpellbook, (BossTunnelSpellBook), summonUnitsSpellbookPrefab,
             throwBombsSpellbookPrefabs, hideAnim, waveOfSummonedUnits)

protected:
    Sequence Perform(CastSpellInfo info, Ref<EnemyController> boss) override;
};
