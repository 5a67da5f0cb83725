#pragma once

#include <string>
#include <vector>

#include "spells/AreaSpellBook.h"

class ElderTrollMultiRangeAreaSpellBook;
class EnemyController;
class MeleeSpellBook;
class RangeAreaSpellBook;

/// The boss digs in, crawls under the ground to the other side of the Summoner, and digs out again. While he crawls,
/// the spell hits the player's characters near him. From digging in to digging out, he cannot be killed.
class BossTunnelSpellBook : public AreaSpellBook {
public:
    std::string digInAnim, digOutAnim, runningAnim, channellingAnim;
    float travelDist = 50;  // distance from the Summoner to the place where the boss digs out, in world units
    float crawlingDuration = 3;
    float areaDamageInterval = 1.5f;
    float channellingTime = 5;
    /// Only for the boss Stinger: the spell that he casts after the tunnel if he has little health. Otherwise he casts
    /// `chainSpellBook`, as all other bosses do.
    Ref<BaseSpellBook> powerfulVersionChainSpell;
    std::string channelingSound, digInSound, digOutSound;
    /// The directions in which the boss can dig out, as seen from the Summoner.
    std::vector<vec3> dirs{{1, 0, 1}, {-1, 0, 1}, {1, 0, -1}, {-1, 0, -1}};

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossTunnelSpellBook, (AreaSpellBook), digInAnim, digOutAnim, runningAnim, channellingAnim, travelDist,
             crawlingDuration, areaDamageInterval, channellingTime, powerfulVersionChainSpell, channelingSound,
             digInSound, digOutSound, dirs)

protected:
    /// What the boss does during the cast. Here he tunnels once; subclasses replace this.
    virtual Sequence Perform(CastSpellInfo info, Ref<EnemyController> boss);
    /// Returns where the boss digs out: the position around the Summoner that is farthest away from `casterPos`.
    virtual vec3 GetTargetLocation(vec3 casterPos);
    /// Returns the position that is `travelDist` away from the Summoner in this direction.
    vec3 PositionAroundSummoner(vec3 direction) const;
    /// The boss digs in, crawls to the place that `GetTargetLocation` returns, and digs out.
    Sequence DoTunnelSpell(CastSpellInfo info, Ref<EnemyController> boss);
    /// Does the same as `DoTunnelSpell`. Afterwards the boss gives up his target and turns to the Summoner.
    Sequence CoWorzulDoTunnelSpell(CastSpellInfo info, Ref<EnemyController> boss);
    /// Casts a copy of `spellBookPrefab` and waits until the cast has ended.
    Sequence CastCopyOf(Ref<BaseSpellBook> spellBookPrefab, CastSpellInfo info);

private:
    /// Casts the spell that follows the tunnel. This is `chainSpellBook`, or `powerfulVersionChainSpell` if the boss is
    /// Stinger and has little health.
    Sequence CastFollowUpOfTunnel(CastSpellInfo info, Ref<EnemyController> boss, SpellErrorHandler onError);
};

/// The boss tunnels `chargeCount` times. Each time he has dug out, he throws projectiles.
class WorzulChargeBombardSpellbook : public BossTunnelSpellBook {
public:
    Ref<ElderTrollMultiRangeAreaSpellBook> multiRangeAreaSpellbook;
    int chargeCount = 4;
    Ref<AnimatedSprite> spriteAnimator;  // a sprite that shows the boss's panic while he casts this spell; can be null

    DESCRIBE(WorzulChargeBombardSpellbook, (BossTunnelSpellBook), multiRangeAreaSpellbook, chargeCount, spriteAnimator)

protected:
    Sequence Perform(CastSpellInfo info, Ref<EnemyController> boss) override;
    vec3 GetTargetLocation(vec3 casterPos) override;

private:
    std::vector<vec3> targetLocations;  // places around the Summoner where the boss can still dig out in this cast
};

/// The boss tunnels and summons minions. He heals himself again and again as long as enough minions live.
class WorzulHideSummonHealSpellbook : public BossTunnelSpellBook {
public:
    Ref<RangeAreaSpellBook> summonUnitsSpellbookPrefab;
    Ref<MeleeSpellBook> healSelfSpellBookPrefab;
    int waveOfSummonedUnits = 0;  // how often the boss summons minions

    DESCRIBE(WorzulHideSummonHealSpellbook, (BossTunnelSpellBook), summonUnitsSpellbookPrefab, healSelfSpellBookPrefab,
             waveOfSummonedUnits)

protected:
    Sequence Perform(CastSpellInfo info, Ref<EnemyController> boss) override;
};

/// The boss tunnels, summons minions and hides. He throws bombs until the minions are defeated.
class WorzulHideSummonThrowBombSpellbook : public BossTunnelSpellBook {
public:
    Ref<RangeAreaSpellBook> summonUnitsSpellbookPrefab;
    /// Each time the boss throws bombs, he casts a random one of these spells.
    std::vector<Ref<ElderTrollMultiRangeAreaSpellBook>> throwBombsSpellbookPrefabs;
    std::string hideAnim;
    int waveOfSummonedUnits = 0;  // how often the boss summons minions

    DESCRIBE(WorzulHideSummonThrowBombSpellbook, (BossTunnelSpellBook), summonUnitsSpellbookPrefab,
             throwBombsSpellbookPrefabs, hideAnim, waveOfSummonedUnits)

protected:
    Sequence Perform(CastSpellInfo info, Ref<EnemyController> boss) override;
};
