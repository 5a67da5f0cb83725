#include "spells/BaseSpellBook.h"

#include "battlefield/CategoryUpgrades.h"
#include "battlefield/GameController.h"
#include "battlefield/UnitInterfaces.h"
#include "core/LastingSound.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Pool.h"
#include "spells/BaseCastSpellCond.h"
#include "spells/BaseSpellEffect.h"
#include "spells/DamageFragments.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(BaseSpellBook);

namespace {
constexpr float BORROWED_BOOK_SECONDS_AFTER_CAST = 30;
}

// ---- state

void BaseSpellBook::OnCreated() {
    isCoolDowning = spellBookInitIsCoolingDownValue;
    preBattleCastingRange = std::max(preBattleCastingRange, castingRange);
}

void BaseSpellBook::OnEnabled() {
    if (GameController* battle = GameController::gameController)
        battle->OnDestroyEventHandler.Add(this, &BaseSpellBook::OnDestroyEventHandler);
}

void BaseSpellBook::OnDisabled() {
    if (GameController* battle = GameController::gameController)
        battle->OnDestroyEventHandler.Remove(this, &BaseSpellBook::OnDestroyEventHandler);
}

void BaseSpellBook::OnDestroyEventHandler(GameController*) { Pool::Return(object); }

void BaseSpellBook::UnitSkill(::UnitSkill skill) {
    _unitSkill = skill;
    if (spellEffectPrefab) spellEffectPrefab->unitSkill = skill;
}

BaseCastSpellCond* BaseSpellBook::CastSpellCond() {
    if (!_castSpellCond) _castSpellCond = object->Get<BaseCastSpellCond>();
    return *_castSpellCond;
}

/// Estimates the damage of one hit. If the effect has a fixed range of damage, this is a random value from the range.
/// Otherwise the damage depends on the weapon of the book's owner.
float BaseSpellBook::GetPredictDamage() {
    if (!spellEffectPrefab) return 0;
    const Object* effectObject = spellEffectPrefab->object;
    if (const auto* fixedDamage = effectObject->GetBelow<OneTimeDamage>(Inactive::Include))
        return Chance::Between(fixedDamage->GetDamageInfo().minDamage, fixedDamage->GetDamageInfo().maxDamage);
    auto* weaponBasedDamage = effectObject->GetBelow<OneTimeDamageWeaponPercent>(Inactive::Include);
    const Object* staff = object->Parent();  // the book belongs to a staff, and the staff to the owner
    const Object* ownerObject = staff ? staff->Parent() : nullptr;
    auto* owner = weaponBasedDamage && ownerObject ? ownerObject->Get<IUnitWithWeapon>() : nullptr;
    return owner ? StrongerWeaponDamage(owner) * weaponBasedDamage->DamageMultiplier() : 0;
}

float BaseSpellBook::GetDuration(float speed, const Object& caster, const Object& target) {
    return distance(caster.Position(), target.Position()) / speed;
}

// ---- before a cast

/// Copies the settings of the book into the record of the cast. A spell affects one side of the battle, and can have
/// another effect (`alter..`) on the other side.
void BaseSpellBook::GenerateCastSpellInfo(CastSpellInfo& info) const {
    info.spellType = spellType;
    info.splashMultiplier = splashMultiplier;
    info.spellEffectPrefab = spellEffectPrefab;
    info.alterSpellEffectPrefab = alterSpellEffectPrefab;  // the effect on the other side
    info.respondingLayer = spellRespondLayer;              // the side that the spell affects
    info.areaOfEffect = areaOfEffect;
    info.alterAreaOfArea = alterAreaOfEffect;  // the radius for the effect on the other side
    info.selfCast = selfCast;
}

/// Returns whether the spell can be cast now: the target must be valid, the cool-down must be over, and the caster must
/// have enough mana. Also stores in `info` which side of the battle the spell affects.
bool BaseSpellBook::AbleToCastSpell(CastSpellInfo& info, const SpellErrorHandler& onError) {
    info.respondingLayer = spellRespondLayer;

    // The target must be on the side that the spell affects. There are three exceptions.
    const bool needsNoTarget =
        spellType == SpellType::Area || spellType == SpellType::SelfBind || spellType == SpellType::Shield;
    const bool isCastAtCaster = selfCast;
    const bool isCastWithoutCharacter = info.isWorldStaff;  // for example by a trap
    const bool isTargetOnAffectedSide = info.target && spellRespondLayer.Has(info.target->layer);
    const bool isTargetValid = needsNoTarget || isCastAtCaster || isCastWithoutCharacter || isTargetOnAffectedSide;
    if (!isTargetValid) return Refuse(onError, ErrorMessage::UnableToTargetDiffLayer);

    if (isCoolDowning) return Refuse(onError, ErrorMessage::SpellCoolDowning);

    if (manaCost == 0) return true;
    IUnitWithMana* payer = info.caster ? info.caster->Get<IUnitWithMana>() : nullptr;
    if (!payer || manaCost > static_cast<float>(payer->GetCurrentMana()))
        return Refuse(onError, ErrorMessage::NotEnoughManaToCast);
    return true;
}

bool BaseSpellBook::Refuse(const SpellErrorHandler& onError, ErrorMessage reason) {
    if (onError) onError({this, reason});
    return false;
}

// ---- the steps of a cast

bool BaseSpellBook::PrepareCast(CastSpellInfo& info, const SpellErrorHandler& onError) {
    GenerateCastSpellInfo(info);
    return AbleToCastSpell(info, onError);
}

Sequence BaseSpellBook::Activate(CastSpellInfo info, SpellErrorHandler) { co_await ActivateBaseSpellBook(info); }

void BaseSpellBook::PreventRecast(std::optional<Hold>& recastLock) {
    if (coolDown > 0) recastLock.emplace(this, &BaseSpellBook::isCoolDowning);
}

/// Waits for the delay, then plays the sound and the clip until the spell takes effect. Returns the seconds that the
/// clip has played.
Answering<float> BaseSpellBook::BeginCast(CastSpellInfo info) {
    if (delay > 0) co_await Seconds(delay);
    LastingSound sound(spellSound);  // fades out if the cast is cancelled
    OnCastingSpell(this);            // tells the listeners
    float playedSeconds = 0;
    if (HasCastClip(info.animator)) playedSeconds = co_await CoWaitAnimationTriggered(info.animator, animationName);
    sound.KeepPlaying();  // the spell has taken effect, so the sound may play to its end
    co_return playedSeconds;
}

void BaseSpellBook::OnCastingSpellHandler() const { MainController::PlayAudio_SoundEffect(spellSound); }

void BaseSpellBook::OnCastingSpellEvent() {
    OnCastingSpellHandler();
    OnCastingSpell(this);
}

bool BaseSpellBook::HasCastClip(const AnimatedSprite* animator) {
    if (!animator || animationName.empty()) return false;
    if (!animator->HasClip(animationName)) animationName.clear();
    return !animationName.empty();
}

/// Plays the caster's clip until the frame at which the spell takes effect, or until the timeout. Returns the seconds
/// that this took.
Answering<float> BaseSpellBook::CoWaitAnimationTriggered(Ref<AnimatedSprite> animator, std::string clip) {
    const float startTime = Time::Now();
    const bool waitsForever = waitForAnimationTimeout < 0;
    const float timeout = waitsForever ? std::numeric_limits<float>::max() : waitForAnimationTimeout;
    bool hasTakenEffect = false;
    // onFrameEvent only fires for frames with an event, so EventText is not null.
    const Subscription subscription =
        animator->onFrameEvent.Listen([&hasTakenEffect, &clip](AnimatedSprite*, const Clip* playedClip, int frame) {
            hasTakenEffect |= playedClip->name == clip && *playedClip->EventText(frame) == EFFECT_FRAME_EVENT;
        });
    animator->Play(clip);
    co_await Until(
        [&hasTakenEffect, startTime, timeout] { return hasTakenEffect || Time::Now() - startTime > timeout; });
    co_return Time::Now() - startTime;
}

Sequence BaseSpellBook::EndCast(CastSpellInfo info, float playedSeconds) {
    if (HasCastClip(info.animator)) co_await Seconds(info.animator->ClipLength(animationName) - playedSeconds);
    co_await ActivateBaseSpellBook(info);
}

/// Finishes a cast: plays the idle clip, takes the mana, starts the cool-down and lets the caster rest.
Sequence BaseSpellBook::ActivateBaseSpellBook(CastSpellInfo info, bool allowIdleClip) {
    if (playIdleAnimation && allowIdleClip && info.animator)  // plays the second clip if the first one does not exist
        info.animator->Play(BATTLE_IDLE_ANIMATION) || info.animator->Play(IDLE_ANIMATION);
    OnCastingSpellDone(this);
    if (manaCost > 0 && info.caster)
        if (IUnitWithMana* payer = info.caster->Get<IUnitWithMana>()) payer->AddMana(-manaCost);
    CoolDowning(info.caster);
    if (spellSwingBackTime > 0) co_await Seconds(spellSwingBackTime);
}

/// Starts the cool-down. With an upgrade, it is shorter for the player's units.
void BaseSpellBook::CoolDowning(const Object* caster) {
    isCoolDowning = true;
    if (coolDown <= 0) return OnSpellCoolDownDoneEvent();  // the book is ready again at once
    if (caster && caster->Get<PlayerController>() && CategoryUpgrades::IsBoughtForAny(UpgradeType::SkillCoolDown))
        coolDownMtp = COOL_DOWN_REDUCE_RATE;
    CallLater(&BaseSpellBook::OnSpellCoolDownDoneEvent, CoolDown());
}

void BaseSpellBook::OnSpellCoolDownDoneEvent() {
    isCoolDowning = false;
    OnSpellCoolDownDone(this);
}

void BaseSpellBook::CancelCast() {
    StopAll();
    CancelCalls();
    isCoolDowning = false;
}

/// Brings the book and its parts into the state that they had when they were created.
void BaseSpellBook::Reinitialize() {
    CancelCast();
    object->Active(false);
    const SkipDuplicateHandlers skipDuplicates;  // OnCreated subscribes to events that the parts already listen to
    for (Behaviour* component : object->AllBelow<Behaviour>(Inactive::Include)) component->OnCreated();
    object->Active(true);
}

Sequence BaseSpellBook::CastFollowUpBook(CastSpellInfo info, SpellErrorHandler onError) {
    const BorrowedSpellBook nextBook = CreateNewSpellBook(chainSpellBook);
    if (nextBook) co_await nextBook->Activate(info, onError);
}

BorrowedSpellBook BaseSpellBook::CreateNewSpellBook(const Ref<BaseSpellBook>& spellBookPrefab) {
    return BorrowedSpellBook(spellBookPrefab ? Pool::Take(spellBookPrefab->object)->Get<BaseSpellBook>() : nullptr);
}

BorrowedSpellBook::~BorrowedSpellBook() {
    if (BaseSpellBook* copy = book)
        copy->CallLater([copy] { Pool::Return(copy->object); }, BORROWED_BOOK_SECONDS_AFTER_CAST);
}

// ---- effects

BaseSpellEffect* BaseSpellBook::InstantiateAndInit(const Ref<BaseSpellEffect>& effectPrefab, Object* target) {
    BaseSpellEffect* effect = BaseSpellEffect::InstantiateAndInit(effectPrefab, target);
    // Effects of area spells stay at the target's position and do not follow the target.
    if (effect && spellType == SpellType::Area) effect->object->Parent(/*parent=*/nullptr);
    return effect;
}

Sequence BaseSpellBook::StartEffect(Ref<BaseSpellEffect> effect, CastSpellInfo info) {
    if (!effect) co_return;
    const SequenceHandle activation = effect->Start(effect->Activate(info));
    if (activation.IsRunning()) co_await Until([activation] { return !activation.IsRunning(); });
}
