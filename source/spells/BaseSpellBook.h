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

/// Called with the reason when a spell book cannot be cast.
using SpellErrorHandler = std::function<void(const StaffErrorInfo&)>;

/// A spell book: one ability of one caster. It is a child object of the caster's staff, which calls `Activate`. Each
/// kind of book has its own `Activate`, and nearly all of them follow these steps:
///
///     if (!PrepareCast(info, onError)) co_return;
///     const Hold recastLock(this, &BaseSpellBook::isCoolDowning);
///     const float playedSeconds = co_await BeginCast(info);  // the delay, the sound, and the clip up to the hit
///     ...                                                    // the work of this kind of book
///     co_await EndCast(info, playedSeconds);                 // the rest of the clip, the cool-down, a short pause
///     co_await CastChainSpellBook(info, onError);            // the next book
class BaseSpellBook : public CachedTransformObject {
public:
    static constexpr float COOL_DOWN_REDUCE_RATE = 0.8f;
    static constexpr const char* IDLE_ANIMATION = "Idle";
    static constexpr const char* BATTLE_IDLE_ANIMATION = "Battle Idle";
    static constexpr const char* EFFECT_FRAME_EVENT = "effect_on";  // frame event at which a spell takes effect

    // ---- settings in the template
    SpellType spellType = SpellType::SingleTarget;
    LayerMask spellRespondLayer;  // the side that is affected; spells for the caster's own side ignore castingRange
    float areaOfEffect = 400;
    float preBattleCastingRange = 40;  // casting range before the fight begins; at least castingRange
    int hitProbability = 100;          // in percent
    float castingRange = 500;
    Ref<BaseSpellEffect> spellEffectPrefab;
    Ref<BaseSpellEffect> alterSpellEffectPrefab;  // effect on the side that is not in spellRespondLayer; null for none
    float alterAreaOfEffect = 0;                  // radius of this second effect
    float coolDown = 2.5f, coolDownMod = 0, coolDownMtp = 1;  // in seconds: (coolDown + coolDownMod) * coolDownMtp
    float manaCost = 0;
    float delay = 0;                  // seconds before the sound and the clip
    std::string animationName;        // clip of the caster
    float spellSwingBackTime = 0.5f;  // seconds that the caster rests after the cast
    std::string spellSound;
    float splashMultiplier = 1;
    float waitForAnimationTimeout = 1.5f;  // maximum seconds to wait for "effect_on"; a negative value waits forever
    Ref<BaseSpellBook> chainSpellBook;     // cast right after this one
    bool selfCast = false;
    bool playIdleAnimation = true;
    /// For SelfBind books, which are cast automatically when their owner is hit. If true, the book is cast when he dies
    /// instead.
    bool castWhenDead = false;
    /// The first value of isCoolDowning. If true, the book cannot be cast until other code, such as a
    /// BossPhaseController, clears isCoolDowning.
    bool spellBookInitIsCoolingDownValue = false;

    // ---- state
    /// Set from the moment a cast is accepted until the cool-down has ended. If the cast is cancelled, the book is
    /// ready again.
    Flag isCoolDowning;
    float sqrCastingRange() const { return castingRange * castingRange; }
    /// Returns the duration of the cool-down in seconds.
    float CoolDown() const { return (coolDown + coolDownMod) * coolDownMtp; }
    virtual ::UnitSkill UnitSkill() const { return _unitSkill; }
    /// Also sets the skill of the book's spell effect.
    virtual void UnitSkill(::UnitSkill skill);
    /// Returns the condition that decides whether to cast the book now, or null if there is none.
    BaseCastSpellCond* CastSpellCond();

    Event<BaseSpellBook*> OnCastingSpell;      // fires when the caster's clip starts, or when the spell hits
    Event<BaseSpellBook*> OnCastingSpellDone;  // fires when the spell has been cast, before the cool-down
    Event<BaseSpellBook*> OnSpellCoolDownDone;

    // ---- casting
    /// Casts the spell. The base class has no effect of its own.
    virtual Sequence Activate(CastSpellInfo info, SpellErrorHandler onError);
    /// Copies the book's settings into the record.
    virtual void GenerateCastSpellInfo(CastSpellInfo& info) const;
    /// Returns false, and calls onError with the reason, if the book cannot be cast now.
    virtual bool AbleToCastSpell(CastSpellInfo& info, const SpellErrorHandler& onError);
    /// Estimates the damage of one hit: a random value between the smallest and the largest damage. Negative damage
    /// heals.
    virtual float GetPredictDamage();
    void SetSwingBackTimeToZero() { spellSwingBackTime = 0; }
    /// Cancels the cast and the cool-down. The book is ready again afterwards.
    void CancelCast();
    /// Resets the book and its parts, such as the cast condition, as if they had just been created.
    void Reinitialize();
    /// Returns the seconds that a movement in a straight line takes. Not used yet.
    static float GetDuration(float speed, const Object& caster, const Object& target);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    // ---- the steps of a cast
    /// Copies the settings into `info`. Returns false, and calls onError with the reason, if the book cannot be cast
    /// now.
    bool PrepareCast(CastSpellInfo& info, const SpellErrorHandler& onError);
    /// Prevents another cast of the book until `recastLock` is destroyed. Does nothing for books without a cool-down:
    /// these can be cast again while they are being cast.
    void PreventRecast(std::optional<Hold>& recastLock);
    /// Waits for the delay, then plays the sound and the clip until the spell takes effect. Returns the seconds that
    /// the clip has played.
    Answering<float> BeginCast(CastSpellInfo info);
    /// Plays a clip of the caster until its event "effect_on", or until waitForAnimationTimeout has passed. Returns the
    /// seconds that this took.
    Answering<float> CoWaitAnimationTriggered(Ref<AnimatedSprite> animator, std::string clip);
    /// Waits for the rest of the clip, then calls `ActivateBaseSpellBook`. `playedSeconds` is what `BeginCast`
    /// returned.
    virtual Sequence EndCast(CastSpellInfo info, float playedSeconds);
    /// Finishes the cast, in spite of its name: plays the idle clip, takes the mana, starts the cool-down and waits for
    /// spellSwingBackTime.
    Sequence ActivateBaseSpellBook(CastSpellInfo info, bool allowIdleClip = true);
    /// Casts `chainSpellBook`, if the book has one.
    Sequence CastChainSpellBook(CastSpellInfo info, SpellErrorHandler onError);
    /// Starts the cool-down.
    void CoolDowning(const Object* caster);
    void OnCastingSpellHandler() const;  // plays the spell's sound
    void OnCastingSpellEvent();          // plays the spell's sound and fires OnCastingSpell
    /// Calls onError with the reason. Always returns false.
    bool Refuse(const SpellErrorHandler& onError, ErrorMessage reason);
    /// Starts the effect, and waits until its fragments have started or until it is destroyed. The effect continues
    /// even if this cast is cancelled.
    static Sequence StartEffect(Ref<BaseSpellEffect> effect, CastSpellInfo info);

    /// Adds a copy of the effect to the target and removes the effects that it replaces. The caller must start its
    /// `Activate`.
    BaseSpellEffect* InstantiateAndInit(const Ref<BaseSpellEffect>& effectPrefab, Object* target);
    /// Whether the caster has the clip of this cast. An unknown clip name is cleared.
    bool HasCastClip(const AnimatedSprite* animator);
    /// Returns a copy of the book for a single cast. The result is empty if there is no template.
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

/// A copy of a spell book for a single cast. When this object is destroyed, the copy returns to the pool after a delay,
/// so that projectiles on their way still take effect.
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
