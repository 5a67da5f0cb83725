#pragma once

#include "spells/MeleeSpellBook.h"

class EnemyController;

// Spell books of bosses that hit a single target.

/// A boss's spell that strikes a single target. If the strike misses, the spell has no effect and no sound, and does
/// not fire the event OnCastingSpell.
class BossStrikeSpellBook : public MeleeSpellBook {
public:
    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossStrikeSpellBook, (MeleeSpellBook))

protected:
    /// Called when the boss's clip reaches the frame of the hit.
    virtual void OnHitFrame() {}
    /// Called just before the effect starts. Can change the data of the cast, for example the area that is hit.
    virtual void AdjustEffectInfo(CastSpellInfo&) {}
    /// Returns the minimum number of seconds between the hit and the end of the cast.
    virtual float MinSecondsAfterHit() const { return 0; }
};

/// The boss shouts. This shakes the camera and starts the effect of the spell, such as a buff for his comrades.
class MorgukShoutBuffSpellBook : public BossStrikeSpellBook {
public:
    float shoutDuration = 3;

    DESCRIBE(MorgukShoutBuffSpellBook, (BossStrikeSpellBook), shoutDuration)

protected:
    void OnHitFrame() override;
    float MinSecondsAfterHit() const override { return shoutDuration; }
};

/// A boss's strike that hits the area in front of him.
class NovakMeleeSpellBook : public BossStrikeSpellBook {
public:
    /// The boss who strikes. If null, the caster is the boss.
    Ref<EnemyController> enemyController;
    vec3 leftSpellOffset{-13, 0, 0}, rightSpellOffset{13, 0, 0};

    DESCRIBE(NovakMeleeSpellBook, (BossStrikeSpellBook), enemyController, leftSpellOffset, rightSpellOffset)

protected:
    void AdjustEffectInfo(CastSpellInfo& info) override;

private:
    vec3 GetSpellOffset(const EnemyController& enemy) const;
};

class RingMasterChangeFormSpellBook : public BossStrikeSpellBook {
    DESCRIBE(RingMasterChangeFormSpellBook, (BossStrikeSpellBook))
};

class RingMasterCloneSpellBook : public BossStrikeSpellBook {
    DESCRIBE(RingMasterCloneSpellBook, (BossStrikeSpellBook))
};

/// A boss's strike at a target. Nobody can attack the boss meanwhile.
class TrollWarlordSlashSpellBook : public MeleeSpellBook {
public:
    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(TrollWarlordSlashSpellBook, (MeleeSpellBook))
};

/// A boss's strike that hits the Summoner if there is no other target.
class TrollWarlordPreEmptiveSpellbook : public MeleeSpellBook {
public:
    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(TrollWarlordPreEmptiveSpellbook, (MeleeSpellBook))

private:
    static Object* GetTarget(const CastSpellInfo& info);
};

/// The boss applies an effect to his target. Then he prepares a second spell, `chainSpellBook`, for `channelingTime`
/// seconds, and casts it. The player can prevent the second spell by tapping the boss often enough meanwhile.
class BossTapSpellBook : public BaseSpellBook {
public:
    int numOfTapToCancel = 5;  // more taps than this prevent the second spell
    float channelingTime = 5;
    std::string channelingAnimation = "Shield";

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossTapSpellBook, (BaseSpellBook), numOfTapToCancel, channelingTime, channelingAnimation)

private:
    /// Waits until the player has tapped the boss often enough, or until the time is up. Returns true if the taps came
    /// in time.
    Answering<bool> WaitForCancellingTaps(CastSpellInfo info);
};

/// The boss places totems, which support the other enemies, and waits. He removes the totems when these enemies are
/// defeated, or after a minute. The events of the stage in `BossState::triggerCalls` let him remove the totems earlier.
class BossRandomBuffSpellBook : public MeleeSpellBook {
public:
    /// The spell that places the first totem, an object that supports the other enemies.
    Ref<BaseSpellBook> totemSpellBookPrefab;
    /// The spell that places the second totem, which also supports the other enemies. If null, there is only one totem.
    Ref<BaseSpellBook> powerfulTotemSpellBookPrefab;
    vec3 spawnTotemLocation{0}, spawnPowerfulTotemLocation{0};

    void OnEnabled() override;
    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossRandomBuffSpellBook, (MeleeSpellBook), totemSpellBookPrefab, powerfulTotemSpellBookPrefab,
             spawnTotemLocation, spawnPowerfulTotemLocation)

private:
    /// Places the totems, waits, and removes the totems. The wait ends when all other enemies in the fight are
    /// defeated, after a minute, or when an event of the stage sets `forceBreak` to true.
    Sequence PlaceTotemsAndWait(CastSpellInfo info, Ref<EnemyController> boss, SpellErrorHandler onError);
    /// Casts a copy of the spell `prefab` at this position. Returns the totem that the spell has created, or null.
    Answering<Ref<BaseSpell>> PlaceTotem(CastSpellInfo info, Ref<BaseSpellBook> prefab, vec3 position,
                                         SpellErrorHandler onError);
    void OnWaveTriggeredEvent(EnemyController* enemy, const std::string& triggerName);

    /// If true, the boss removes his totems early. Set when one of the stage's events in `BossState::triggerCalls`
    /// happens.
    bool forceBreak = false;
};
