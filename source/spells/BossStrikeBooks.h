#pragma once

#include "spells/MeleeSpellBook.h"

class EnemyController;

// Abilities of bosses that strike one target by hand, each in a manner of its own.

/// Tells that it is cast only when it hits.
class BossStrikeSpellBook : public MeleeSpellBook {
public:
    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossStrikeSpellBook, (MeleeSpellBook))

protected:
    virtual void OnMoment() {}  // of the clip
    virtual void CompleteEffectInfo(CastSpellInfo&) {}
    virtual float LastsAtLeast() const { return 0; }  // once it has landed
};

/// The ground trembles.
class MorgukShoutBuffSpellBook : public BossStrikeSpellBook {
public:
    float shoutDuration = 3;

    DESCRIBE(MorgukShoutBuffSpellBook, (BossStrikeSpellBook), shoutDuration)

protected:
    void OnMoment() override;
    float LastsAtLeast() const override { return shoutDuration; }
};

/// Reaches whoever stands before his face.
class NovakMeleeSpellBook : public BossStrikeSpellBook {
public:
    Ref<EnemyController> enemyController;  // none: whoever casts it
    vec3 leftSpellOffset{-13, 0, 0}, rightSpellOffset{13, 0, 0};

    DESCRIBE(NovakMeleeSpellBook, (BossStrikeSpellBook), enemyController, leftSpellOffset, rightSpellOffset)

protected:
    void CompleteEffectInfo(CastSpellInfo& info) override;

private:
    vec3 GetSpellOffset(const EnemyController& enemy) const;
};

class RingMasterChangeFormSpellBook : public BossStrikeSpellBook {
    DESCRIBE(RingMasterChangeFormSpellBook, (BossStrikeSpellBook))
};

class RingMasterCloneSpellBook : public BossStrikeSpellBook {
    DESCRIBE(RingMasterCloneSpellBook, (BossStrikeSpellBook))
};

/// Nobody can strike him while he swings.
class TrollWarlordSlashSpellBook : public MeleeSpellBook {
public:
    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(TrollWarlordSlashSpellBook, (MeleeSpellBook))
};

/// Strikes the Summoner if there is nobody else.
class TrollWarlordPreEmptiveSpellbook : public MeleeSpellBook {
public:
    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(TrollWarlordPreEmptiveSpellbook, (MeleeSpellBook))

private:
    static Object* GetTarget(const CastSpellInfo& info);
};

/// He hides. Whoever taps him often enough in time is spared the book that follows.
class BossTapSpellBook : public BaseSpellBook {
public:
    int numOfTapToCancel = 5;  // one more is needed
    float channelingTime = 5;
    std::string channelingAnimation = "Shield";

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossTapSpellBook, (BaseSpellBook), numOfTapToCancel, channelingTime, channelingAnimation)

private:
    /// Is he tapped out of it?
    Answering<bool> Channel(CastSpellInfo info);
};

/// Raises totems for his troops and watches the Summoner, until they have fallen, or a trigger or his patience ends it.
class BossRandomBuffSpellBook : public MeleeSpellBook {
public:
    Ref<BaseSpellBook> totemSpellBookPrefab, powerfulTotemSpellBookPrefab;  // area books; the second may be none
    vec3 spawnTotemLocation{0}, spawnPowerfulTotemLocation{0};

    void OnEnabled() override;
    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossRandomBuffSpellBook, (MeleeSpellBook), totemSpellBookPrefab, powerfulTotemSpellBookPrefab,
             spawnTotemLocation, spawnPowerfulTotemLocation)

private:
    Sequence Watch(CastSpellInfo info, Ref<EnemyController> boss, SpellErrorHandler onError);
    Answering<Ref<BaseSpell>> PlaceTotem(CastSpellInfo info, Ref<BaseSpellBook> prefab, vec3 place,
                                         SpellErrorHandler onError);
    void OnWaveTriggeredEvent(EnemyController* enemy, const std::string& triggerName);

    bool forceBreak = false;
};
