#pragma once

#include <functional>
#include <optional>
#include <string>

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"
#include "records/ClassAndSkill.h"

class BaseCastSpellCond;
class BorrowedSpellBook;
class GameController;

/// Told why a book has refused.
using SpellErrorHandler = std::function<void(const StaffErrorInfo&)>;

/// One ability of one caster. It hangs below the caster's staff, which runs `Activate`; each kind of book delivers in
/// its own way, and nearly all of them in this row of steps:
///
///     if (!Accepts(info, onError)) co_return;
///     const Hold casting(this, &BaseSpellBook::isCoolDowning);
///     const float waited = co_await BeginCast(info);  // the delay, the sound, the clip up to its moment
///     ...                                             // what this book does
///     co_await EndCast(info, waited);                 // the rest of the clip, idle, the cool-down, a short rest
///     co_await CastChainSpellBook(info, onError);     // what follows
class BaseSpellBook : public CachedTransformObject {
public:
    static constexpr float COOL_DOWN_REDUCE_RATE = 0.8f;
    static constexpr const char* IDLE_ANIMATION = "Idle";
    static constexpr const char* BATTLE_IDLE_ANIMATION = "Battle Idle";
    static constexpr const char* INFLICT_DMG_TRIGGER_NAME = "effect_on";  // the frame of a clip on which things land

    // ---- what the template says
    SpellType spellType = SpellType::SingleTarget;
    LayerMask spellRespondLayer;  // on whom it acts; the caster's own layer: a help, which reaches everywhere
    float areaOfEffect = 400;
    float preBattleCastingRange = 40;  // to cast before the fight has begun; never below the other
    int hitProbability = 100;          // in percent
    float castingRange = 500;
    Ref<BaseSpellEffect> spellEffectPrefab;
    Ref<BaseSpellEffect> alterSpellEffectPrefab;  // for the other side
    float alterAreaOfEffect = 0;
    float coolDown = 2.5f, coolDownMod = 0, coolDownMtp = 1;
    float manaCost = 0;
    float delay = 0;            // before the cast begins to show
    std::string animationName;  // of the caster
    float spellSwingBackTime = 0.5f;
    std::string spellSound;
    float splashMultiplier = 1;
    float waitForAnimationTimeout = 1.5f;  // for a clip that never says when things land
    Ref<BaseSpellBook> chainSpellBook;     // cast right after this one
    bool selfCast = false;
    bool playIdleAnimation = true;
    bool castWhenDead = false;                     // a SelfBind book that comes when its caster falls
    bool spellBookInitIsCoolingDownValue = false;  // waits until somebody frees it

    // ---- what it is doing
    /// From the moment a cast is accepted until the cool-down is over. One that is cut off leaves the book ready.
    Flag isCoolDowning;
    float sqrCastingRange() const { return castingRange * castingRange; }
    float CoolDown() const { return (coolDown + coolDownMod) * coolDownMtp; }
    virtual ::UnitSkill UnitSkill() const { return _unitSkill; }
    /// Its effect belongs to that skill, too.
    virtual void UnitSkill(::UnitSkill skill);
    /// Decides whether it is worth casting now; none: always.
    BaseCastSpellCond* CastSpellCond();

    Event<BaseSpellBook*> OnCastingSpell;      // it begins to show
    Event<BaseSpellBook*> OnCastingSpellDone;  // its work is done
    Event<BaseSpellBook*> OnSpellCoolDownDone;

    // ---- a cast
    /// The base delivers nothing.
    virtual Sequence Activate(CastSpellInfo info, SpellErrorHandler onError);
    /// Writes what the book says into the record.
    virtual void GenerateCastSpellInfo(CastSpellInfo& info) const;
    /// A refused cast changes nothing.
    virtual bool AbleToCastSpell(CastSpellInfo& info, const SpellErrorHandler& onError);
    /// How much one hit of it may do; below 0 it heals.
    virtual float GetPredictDamage();
    void SetSwingBackTimeToZero() { spellSwingBackTime = 0; }
    /// Drops everything that it was doing, and is ready again.
    void BreakOff();
    /// As if it had just been taken, with all that lies beside it.
    void BeginAnew();
    /// For later: the seconds that something needs which goes the straight way.
    static float GetDuration(float speed, const Object& caster, const Object& target);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    // ---- the steps of a cast
    /// Completes the record, and answers whether it can be cast.
    bool Accepts(CastSpellInfo& info, const SpellErrorHandler& onError);
    /// Keeps the book busy while `casting` lives. What needs no rest may be cast again while it is still being cast.
    void Occupy(std::optional<Hold>& casting);
    /// Answers the seconds that the clip has taken up to the moment when things land.
    Answering<float> BeginCast(CastSpellInfo info);
    /// Plays a clip of the caster to that moment. A clip that never tells keeps everybody waiting only so long.
    Answering<float> CoWaitAnimationTriggered(Ref<AnimatedSprite> animator, std::string clip);
    virtual Sequence EndCast(CastSpellInfo info, float waited);
    /// The common end: back to idle, the cool-down begins, and a short rest.
    Sequence ActivateBaseSpellBook(CastSpellInfo info, bool playIdleAnim = true);
    Sequence CastChainSpellBook(CastSpellInfo info, SpellErrorHandler onError);
    void CoolDowning(const Object* caster);
    void OnCastingSpellHandler() const;  // its sound
    void OnCastingSpellEvent();
    bool Refuse(const SpellErrorHandler& onError, ErrorMessage reason);
    /// Has an effect act, and waits until it has begun to, or is gone. It goes on whatever becomes of this cast.
    static Sequence Land(Ref<BaseSpellEffect> effect, CastSpellInfo info);

    /// Puts an effect on somebody in the place of those that cannot stay beside it. The caller activates it.
    BaseSpellEffect* InstantiateAndInit(const Ref<BaseSpellEffect>& effectPrefab, Object* target);
    /// The caster's clip for this cast, if he has one. A name that he does not know is forgotten.
    bool HasCastClip(const AnimatedSprite* animator);
    /// For one cast. None if there is nothing to copy.
    static BorrowedSpellBook CreateNewSpellBook(const Ref<BaseSpellBook>& spellBookPrefab);

private:
    void OnDestroyEventHandler(GameController*);
    void OnSpellCoolDownDoneEvent();

    ::UnitSkill _unitSkill{};
    std::optional<Ref<BaseCastSpellCond>> _castSpellCond;

    DESCRIBE(BaseSpellBook, (CachedTransformObject), spellType, isCoolDowning, spellRespondLayer, areaOfEffect,
             preBattleCastingRange, hitProbability, castingRange, spellEffectPrefab, alterSpellEffectPrefab,
             alterAreaOfEffect, coolDown, coolDownMod, coolDownMtp, manaCost, delay, animationName, spellSwingBackTime,
             spellSound, splashMultiplier, waitForAnimationTimeout, chainSpellBook, selfCast, playIdleAnimation,
             castWhenDead, spellBookInitIsCoolingDownValue, _unitSkill)
};

/// A copy of a book that is taken for one cast of another. When that cast has ended, in whatever way, it stays for a
/// while for what is still on its way, and goes.
class BorrowedSpellBook {
public:
    explicit BorrowedSpellBook(BaseSpellBook* copy) : book(copy) {}
    BorrowedSpellBook(const BorrowedSpellBook&) = delete;
    BorrowedSpellBook& operator=(const BorrowedSpellBook&) = delete;
    ~BorrowedSpellBook();
    BaseSpellBook* operator->() const { return &*book; }
    explicit operator bool() const { return bool(book); }

private:
    Ref<BaseSpellBook> book;
};
