#pragma once

#include <string>
#include <vector>

#include "spells/AreaSpellBook.h"

class ElderTrollMultiRangeAreaSpellBook;
class EnemyController;
class MeleeSpellBook;
class RangeAreaSpellBook;

/// The boss digs in, crawls under the ground to the other side of the Summoner, and digs out again. He cannot be killed
/// while he is under the ground.
class BossTunnelSpellBook : public AreaSpellBook {
public:
    std::string digInAnim, digOutAnim, runningAnim, channellingAnim;
    float travelDist = 50;  // distance from the Summoner to where the boss digs out
    float crawlingDuration = 3;
    float areaDamageInterval = 1.5f;
    float channellingTime = 5;
    /// Replaces `chainSpellBook` if the boss is a Stinger with little health.
    Ref<BaseSpellBook> powerfulVersionChainSpell;
    std::string channelingSound, digInSound, digOutSound;
    /// Directions from the Summoner in which the boss can dig out.
    std::vector<vec3> dirs{{1, 0, 1}, {-1, 0, 1}, {1, 0, -1}, {-1, 0, -1}};

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossTunnelSpellBook, (AreaSpellBook), digInAnim, digOutAnim, runningAnim, channellingAnim, travelDist,
             crawlingDuration, areaDamageInterval, channellingTime, powerfulVersionChainSpell, channelingSound,
             digInSound, digOutSound, dirs)

protected:
    /// The main part of the cast, which subclasses replace. Here the boss tunnels once.
    virtual Sequence Perform(CastSpellInfo info, Ref<EnemyController> boss);
    /// Returns where the boss digs out: the position around the Summoner that is farthest from him.
    virtual vec3 GetTargetLocation(vec3 casterPos);
    /// Returns the position in this direction from the Summoner, at the distance `travelDist`.
    vec3 PositionAroundSummoner(vec3 direction) const;
    /// The boss digs in, crawls to the other side of the Summoner and digs out.
    Sequence DoTunnelSpell(CastSpellInfo info, Ref<EnemyController> boss);
    /// Tunnels, then clears the boss's target and turns him to the Summoner.
    Sequence CoWorzulDoTunnelSpell(CastSpellInfo info, Ref<EnemyController> boss);
    /// Casts a copy of the book and waits for it. Errors are ignored.
    Sequence CastCopyOf(Ref<BaseSpellBook> spellBookPrefab, CastSpellInfo info);

private:
    /// Casts the chained book, or the powerful one if a Stinger is weak.
    Sequence CastNextBook(CastSpellInfo info, Ref<EnemyController> boss, SpellErrorHandler onError);
};

/// The boss tunnels around the Summoner several times and throws projectiles after each run.
class WorzulChargeBombardSpellbook : public BossTunnelSpellBook {
public:
    Ref<ElderTrollMultiRangeAreaSpellBook> multiRangeAreaSpellbook;
    int chargeCount = 4;
    Ref<AnimatedSprite> spriteAnimator;  // a sprite that is visible only during the cast, and plays the clip "Panic"

    DESCRIBE(WorzulChargeBombardSpellbook, (BossTunnelSpellBook), multiRangeAreaSpellbook, chargeCount, spriteAnimator)

protected:
    Sequence Perform(CastSpellInfo info, Ref<EnemyController> boss) override;
    vec3 GetTargetLocation(vec3 casterPos) override;

private:
    std::vector<vec3> targetLocations;  // places around the Summoner that the boss has not visited yet
};

/// The boss tunnels and summons helpers. He heals himself as long as there are enough of them.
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

/// The boss tunnels, summons helpers and hides. He throws bombs until the helpers are defeated.
class WorzulHideSummonThrowBombSpellbook : public BossTunnelSpellBook {
public:
    Ref<RangeAreaSpellBook> summonUnitsSpellbookPrefab;
    std::vector<Ref<ElderTrollMultiRangeAreaSpellBook>> throwBombsSpellbookPrefabs;  // chosen at random for each throw
    std::string hideAnim;
    int waveOfSummonedUnits = 0;

    DESCRIBE(WorzulHideSummonThrowBombSpellbook, (BossTunnelSpellBook), summonUnitsSpellbookPrefab,
             throwBombsSpellbookPrefabs, hideAnim, waveOfSummonedUnits)

protected:
    Sequence Perform(CastSpellInfo info, Ref<EnemyController> boss) override;
};
