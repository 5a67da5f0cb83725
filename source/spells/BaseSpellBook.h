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

/// Called with the reason when a spell cannot be cast.
using SpellErrorHandler = std::function<void(const StaffErrorInfo&)>;

/// A spell book, the object that casts one skill of a character. The spell books of a character are child objects of
/// his staff, which calls `Activate` to cast a spell. Subclasses override `Activate`, usually with these steps:
///
///     if (!PrepareCast(info, onError)) co_return;
///     const Hold recastLock(this, &BaseSpellBook::isCoolDowning);
///     const float playedSeconds = co_await BeginCast(info);  // the delay, the sound, and the clip up to the hit
///     ...                                                    // the work of this kind of book
///     co_await EndCast(info, playedSeconds);                 // the rest of the clip, the cool-down, a short pause
///     co_await CastFollowUpBook(info, onError);              // the next book
class BaseSpellBook : public CachedTransformObject {
public:
    static constexpr float COOL_DOWN_REDUCE_RATE = 0.8f;
    static constexpr const char* IDLE_ANIMATION = "Idle";
    static constexpr const char* BATTLE_IDLE_ANIMATION = "Battle Idle";
    static constexpr const char* EFFECT_FRAME_EVENT = "effect_on";  // marks the frame of a clip at which a spell hits

    // ---- settings in the template
    SpellType spellType = SpellType::SingleTarget;
    /// The side of the battle that the spell affects: the player's side or the enemies. Spells that affect the caster's
    /// own side have no maximum distance.
    LayerMask spellRespondLayer;
    float areaOfEffect = 400;
    /// The maximum distance to the enemy, in world units, when a unit casts the spell outside a fight. If castingRange
    /// is greater, castingRange is used instead.
    float preBattleCastingRange = 40;
    int hitProbability = 100;  // in percent
    float castingRange = 500;
    Ref<BaseSpellEffect> spellEffectPrefab;
    /// A second effect, for the other side. For example, a spell that harms enemies can also help the player's units
    /// near them. Null if there is none.
    Ref<BaseSpellEffect> alterSpellEffectPrefab;
    /// The radius around the target, in world units, in which a spell of the type Splash applies its second effect,
    /// alterSpellEffectPrefab. Other spells ignore this radius.
    float alterAreaOfEffect = 0;
    /// The cool-down, the time until the spell can be cast again, lasts (coolDown + coolDownMod) * coolDownMtp seconds.
    float coolDown = 2.5f, coolDownMod = 0, coolDownMtp = 1;
    float manaCost = 0;
    float delay = 0;                  // seconds from the start of the cast until the caster's clip begins
    std::string animationName;        // clip that the caster plays
    float spellSwingBackTime = 0.5f;  // seconds that the caster rests after the cast
    std::string spellSound;
    float splashMultiplier = 1;
    /// The spell takes effect at the clip's frame event "effect_on". If the event has not come after this many seconds,
    /// the spell takes effect without it. A negative value waits forever.
    float waitForAnimationTimeout = 1.5f;
    Ref<BaseSpellBook> chainSpellBook;  // another book that is cast right after this one; null for none
    bool selfCast = false;              // whether the spell is cast at the caster instead of the target
    bool playIdleAnimation = true;
    /// Only for books of the type SelfBind, which are cast automatically. If true, the book is cast when its owner
    /// dies. If false, the book is cast when its owner is hit.
    bool castWhenDead = false;
    /// If true, the spell cannot be cast at first. Other code, such as a BossPhaseController, allows it later by
    /// setting isCoolDowning to false.
    bool spellBookInitIsCoolingDownValue = false;

    // ---- state
    /// True while the book cannot be cast: during a cast and the cool-down after it.
    Flag isCoolDowning;
    float sqrCastingRange() const { return castingRange * castingRange; }
    /// Returns the duration of the cool-down in seconds.
    float CoolDown() const { return (coolDown + coolDownMod) * coolDownMtp; }
    virtual ::UnitSkill UnitSkill() const { return _unitSkill; }
    /// Sets the skill of this book and of its spell effect.
    virtual void UnitSkill(::UnitSkill skill);
    /// Returns the condition that decides whether to cast the book now, or null if there is none.
    BaseCastSpellCond* CastSpellCond();

    Event<BaseSpellBook*> OnCastingSpell;  // fires when the spell's sound starts; some books of bosses do not fire it
    Event<BaseSpellBook*> OnCastingSpellDone;  // fires at the end of a cast, when the cool-down starts
    Event<BaseSpellBook*> OnSpellCoolDownDone;

    // ---- casting
    /// Casts the spell. Subclasses override this function to define what their spell does. The base class affects no
    /// target: it only takes the mana, starts the cool-down and lets the caster rest.
    virtual Sequence Activate(CastSpellInfo info, SpellErrorHandler onError);
    /// Copies the book's settings into `info`.
    virtual void GenerateCastSpellInfo(CastSpellInfo& info) const;
    /// Whether the book can be cast now. If not, calls onError with the reason.
    virtual bool AbleToCastSpell(CastSpellInfo& info, const SpellErrorHandler& onError);
    /// Returns a random value from the range of damage that one hit can do. The value is negative if the spell heals.
    virtual float GetPredictDamage();
    void SetSwingBackTimeToZero() { spellSwingBackTime = 0; }
    /// Ends the cool-down, so that the book can be cast again. Despite its name, does not stop a cast that the
    /// character's staff has started. To stop such a cast, call `StopAll` on the staff.
    void CancelCast();
    /// Resets the book and its parts, such as the cast condition, as if they had just been created.
    void Reinitialize();
    /// Returns the seconds that a projectile needs from the caster to the target in a straight line. Not used yet.
    static float GetDuration(float speed, const Object& caster, const Object& target);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    // ---- the steps of a cast
    /// Copies the book's settings into `info`. Returns whether the book can be cast now. If not, calls onError with the
    /// reason.
    bool PrepareCast(CastSpellInfo& info, const SpellErrorHandler& onError);
    /// Prevents a second cast of this book until the caller's variable `recastLock` is destroyed. Does nothing if the
    /// spell has no cool-down.
    void PreventRecast(std::optional<Hold>& recastLock);
    /// Waits for the delay, then plays the sound and the clip until the spell takes effect. Returns the seconds that
    /// the clip has played.
    Answering<float> BeginCast(CastSpellInfo info);
    /// Plays a clip of the caster until its event "effect_on", or until waitForAnimationTimeout has passed. Returns the
    /// seconds that this took.
    Answering<float> CoWaitAnimationTriggered(Ref<AnimatedSprite> animator, std::string clip);
    /// Waits for the rest of the caster's clip and finishes the cast. `playedSeconds` is the part of the clip that has
    /// been played already, as returned by `BeginCast`.
    virtual Sequence EndCast(CastSpellInfo info, float playedSeconds);
    /// Despite its name, ends a cast: takes the mana, starts the cool-down and lets the caster rest for
    /// spellSwingBackTime seconds. If `allowIdleClip` is false, the caster's idle clip is not played.
    Sequence ActivateBaseSpellBook(CastSpellInfo info, bool allowIdleClip = true);
    /// Casts the book that follows this one, `chainSpellBook`. Does nothing if there is none.
    Sequence CastFollowUpBook(CastSpellInfo info, SpellErrorHandler onError);
    /// Starts the cool-down. An upgrade shortens it if the caster is one of the player's units.
    void CoolDowning(const Object* caster);
    /// Plays the spell's sound, without firing the event OnCastingSpell.
    void OnCastingSpellHandler() const;
    /// Plays the spell's sound and fires the event OnCastingSpell.
    void OnCastingSpellEvent();
    /// Calls onError with the reason why the book cannot be cast. Always returns false.
    bool Refuse(const SpellErrorHandler& onError, ErrorMessage reason);
    /// Starts the effect and waits for the effect's own delay. The effect continues even if this cast is cancelled.
    static Sequence StartEffect(Ref<BaseSpellEffect> effect, CastSpellInfo info);

    /// Adds a copy of the effect to the target, and removes the effects that the copy replaces. The copy does nothing
    /// until its `Activate` is started.
    BaseSpellEffect* InstantiateAndInit(const Ref<BaseSpellEffect>& effectPrefab, Object* target);
    /// Whether the caster has the clip `animationName`. If not, clears this name, so that it is not looked up again.
    bool HasCastClip(const AnimatedSprite* animator);
    /// Returns a copy of the book for a single cast. The result is empty if `spellBookPrefab` is null.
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

/// Holds a copy of a spell book for a single cast. When this object is destroyed, the copy returns to its pool after a
/// delay, because projectiles that are still in the air need the copy when they land.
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
