#pragma once

#include "spells/MeleeSpellBook.h"

class EnemyController;

// Spell books of bosses that hit a single target.

/// A strike at a single target. Fires OnCastingSpell only if the strike hits.
class BossStrikeSpellBook : public MeleeSpellBook {
public:
    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossStrikeSpellBook, (MeleeSpellBook))

protected:
    virtual void OnHitFrame() {}                            // called when the clip reaches the frame of the hit
    virtual void AdjustEffectInfo(CastSpellInfo&) {}        // called before the effect starts; can change its record
    virtual float MinSecondsAfterHit() const { return 0; }  // the book waits at least so long after the hit
};

/// A shout that shakes the camera.
class MorgukShoutBuffSpellBook : public BossStrikeSpellBook {
public:
    float shoutDuration = 3;

    DESCRIBE(MorgukShoutBuffSpellBook, (BossStrikeSpellBook), shoutDuration)

protected:
    void OnHitFrame() override;
    float MinSecondsAfterHit() const override { return shoutDuration; }
};

/// Hits the area in front of the boss.
class NovakMeleeSpellBook : public BossStrikeSpellBook {
public:
    Ref<EnemyController> enemyController;  // the boss; null means the caster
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

/// The boss cannot be attacked during this strike.
class TrollWarlordSlashSpellBook : public MeleeSpellBook {
public:
    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(TrollWarlordSlashSpellBook, (MeleeSpellBook))
};

/// Hits the Summoner if there is no other target.
class TrollWarlordPreEmptiveSpellbook : public MeleeSpellBook {
public:
    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(TrollWarlordPreEmptiveSpellbook, (MeleeSpellBook))

private:
    static Object* GetTarget(const CastSpellInfo& info);
};

/// The boss shields himself. If the player taps him often enough in time, the chained spell book is not cast.
class BossTapSpellBook : public BaseSpellBook {
public:
    int numOfTapToCancel = 5;  // one more tap than this is needed
    float channelingTime = 5;
    std::string channelingAnimation = "Shield";

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossTapSpellBook, (BaseSpellBook), numOfTapToCancel, channelingTime, channelingAnimation)

private:
    /// Returns whether the player has tapped the boss often enough.
    Answering<bool> WaitForCancellingTaps(CastSpellInfo info);
};

/// The boss places totems for the other enemies. He then watches until these enemies are defeated, a trigger fires, or
/// the time is up.
class BossRandomBuffSpellBook : public MeleeSpellBook {
public:
    Ref<BaseSpellBook> totemSpellBookPrefab, powerfulTotemSpellBookPrefab;  // area spell books; the second is optional
    vec3 spawnTotemLocation{0}, spawnPowerfulTotemLocation{0};

    void OnEnabled() override;
    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossRandomBuffSpellBook, (MeleeSpellBook), totemSpellBookPrefab, powerfulTotemSpellBookPrefab,
             spawnTotemLocation, spawnPowerfulTotemLocation)

private:
    /// Places the totems, waits until the fight around the boss is over, and removes them.
    Sequence PlaceTotemsAndWait(CastSpellInfo info, Ref<EnemyController> boss, SpellErrorHandler onError);
    /// Returns the totem that the book has created, or null.
    Answering<Ref<BaseSpell>> PlaceTotem(CastSpellInfo info, Ref<BaseSpellBook> prefab, vec3 position,
                                         SpellErrorHandler onError);
    void OnWaveTriggeredEvent(EnemyController* enemy, const std::string& triggerName);

    bool forceBreak = false;  // set when a trigger of the stage ends the wait
};
