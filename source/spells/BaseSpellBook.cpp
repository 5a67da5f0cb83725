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
constexpr float STAYS_AFTER_BORROWED_CAST = 30;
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

float BaseSpellBook::GetPredictDamage() {
    if (!spellEffectPrefab) return 0;
    const Object* effect = spellEffectPrefab->object;
    if (const auto* once = effect->GetBelow<OneTimeDamage>(Inactive::Include))
        return Chance::Between(once->GetDamageInfo().minDamage, once->GetDamageInfo().maxDamage);
    auto* percent = effect->GetBelow<OneTimeDamageWeaponPercent>(Inactive::Include);
    const Object* staff = object->Parent();
    auto* owner = percent && staff && staff->Parent() ? staff->Parent()->Get<IUnitWithWeapon>() : nullptr;
    return owner ? WeaponDamage(owner) * percent->DamageMultiplier() : 0;
}

float BaseSpellBook::GetDuration(float speed, const Object& caster, const Object& target) {
    return distance(caster.Position(), target.Position()) / speed;
}

// ---- before a cast

void BaseSpellBook::GenerateCastSpellInfo(CastSpellInfo& info) const {
    info.spellType = spellType;
    info.splashMultiplier = splashMultiplier;
    info.spellEffectPrefab = spellEffectPrefab;
    info.alterSpellEffectPrefab = alterSpellEffectPrefab;
    info.respondingLayer = spellRespondLayer;
    info.areaOfEffect = areaOfEffect;
    info.alterAreaOfArea = alterAreaOfEffect;
    info.selfCast = selfCast;
}

bool BaseSpellBook::AbleToCastSpell(CastSpellInfo& info, const SpellErrorHandler& onError) {
    info.respondingLayer = spellRespondLayer;
    const bool anybody = spellType == SpellType::Area || spellType == SpellType::SelfBind ||
                         spellType == SpellType::Shield || selfCast || info.isWorldStaff;
    if (!anybody && !(info.target && spellRespondLayer.Has(info.target->layer)))
        return Refuse(onError, ErrorMessage::UnableToTargetDiffLayer);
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

bool BaseSpellBook::Accepts(CastSpellInfo& info, const SpellErrorHandler& onError) {
    GenerateCastSpellInfo(info);
    return AbleToCastSpell(info, onError);
}

Sequence BaseSpellBook::Activate(CastSpellInfo info, SpellErrorHandler) { co_await ActivateBaseSpellBook(info); }

void BaseSpellBook::Occupy(std::optional<Hold>& casting) {
    if (coolDown > 0) casting.emplace(this, &BaseSpellBook::isCoolDowning);
}

Answering<float> BaseSpellBook::BeginCast(CastSpellInfo info) {
    if (delay > 0) co_await Seconds(delay);
    LastingSound sound(spellSound);
    OnCastingSpell(this);
    float waited = 0;
    if (HasCastClip(info.animator)) waited = co_await CoWaitAnimationTriggered(info.animator, animationName);
    sound.KeepPlaying();  // the spell has taken effect, so the sound may play to its end
    co_return waited;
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

Answering<float> BaseSpellBook::CoWaitAnimationTriggered(Ref<AnimatedSprite> animator, std::string clip) {
    const float begun = Time::Now();
    const float timeout = waitForAnimationTimeout < 0 ? std::numeric_limits<float>::max() : waitForAnimationTimeout;
    bool landed = false;
    const Subscription listening =
        animator->onFrameEvent.Listen([&landed, &clip](AnimatedSprite*, const Clip* played, int frame) {
            landed |= played->name == clip && *played->EventText(frame) == INFLICT_DMG_TRIGGER_NAME;
        });
    animator->Play(clip);
    co_await Until([&landed, begun, timeout] { return landed || Time::Now() - begun > timeout; });
    co_return Time::Now() - begun;
}

Sequence BaseSpellBook::EndCast(CastSpellInfo info, float waited) {
    if (HasCastClip(info.animator)) co_await Seconds(info.animator->ClipLength(animationName) - waited);
    co_await ActivateBaseSpellBook(info);
}

Sequence BaseSpellBook::ActivateBaseSpellBook(CastSpellInfo info, bool playIdleAnim) {
    if (playIdleAnimation && playIdleAnim && info.animator)
        info.animator->Play(BATTLE_IDLE_ANIMATION) || info.animator->Play(IDLE_ANIMATION);
    OnCastingSpellDone(this);
    if (manaCost > 0 && info.caster)
        if (IUnitWithMana* payer = info.caster->Get<IUnitWithMana>()) payer->AddMana(-manaCost);
    CoolDowning(info.caster);
    if (spellSwingBackTime > 0) co_await Seconds(spellSwingBackTime);
}

void BaseSpellBook::CoolDowning(const Object* caster) {
    isCoolDowning = true;
    if (coolDown <= 0) return OnSpellCoolDownDoneEvent();
    if (caster && caster->Get<PlayerController>() && CategoryUpgrades::IsBoughtForAny(UpgradeType::SkillCoolDown))
        coolDownMtp = COOL_DOWN_REDUCE_RATE;
    CallLater(&BaseSpellBook::OnSpellCoolDownDoneEvent, CoolDown());
}

void BaseSpellBook::OnSpellCoolDownDoneEvent() {
    isCoolDowning = false;
    OnSpellCoolDownDone(this);
}

void BaseSpellBook::BreakOff() {
    StopAll();
    CancelCalls();
    isCoolDowning = false;
}

void BaseSpellBook::BeginAnew() {
    BreakOff();
    object->Active(false);
    const SkipDuplicateHandlers again;
    for (Behaviour* part : object->AllBelow<Behaviour>(Inactive::Include)) part->OnCreated();
    object->Active(true);
}

Sequence BaseSpellBook::CastChainSpellBook(CastSpellInfo info, SpellErrorHandler onError) {
    const BorrowedSpellBook next = CreateNewSpellBook(chainSpellBook);
    if (next) co_await next->Activate(info, onError);
}

BorrowedSpellBook BaseSpellBook::CreateNewSpellBook(const Ref<BaseSpellBook>& spellBookPrefab) {
    return BorrowedSpellBook(spellBookPrefab ? Pool::Take(spellBookPrefab->object)->Get<BaseSpellBook>() : nullptr);
}

BorrowedSpellBook::~BorrowedSpellBook() {
    if (BaseSpellBook* it = book) it->CallLater([it] { Pool::Return(it->object); }, STAYS_AFTER_BORROWED_CAST);
}

// ---- effects

BaseSpellEffect* BaseSpellBook::InstantiateAndInit(const Ref<BaseSpellEffect>& effectPrefab, Object* target) {
    BaseSpellEffect* effect = BaseSpellEffect::InstantiateAndInit(effectPrefab, target);
    // Effects of area spells stay at the target's position and do not follow the target.
    if (effect && spellType == SpellType::Area) effect->object->Parent(nullptr);
    return effect;
}

Sequence BaseSpellBook::Land(Ref<BaseSpellEffect> effect, CastSpellInfo info) {
    if (!effect) co_return;
    const SequenceHandle landing = effect->Start(effect->Activate(info));
    if (landing.IsRunning()) co_await Until([landing] { return !landing.IsRunning(); });
}
