#include "spells/BossStrikeBooks.h"

#include <algorithm>

#include "battlefield/BattleQueries.h"
#include "battlefield/CameraShake.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Registry.h"
#include "spells/AreaSpellBook.h"
#include "spells/BaseSpell.h"
#include "spells/BaseSpellEffect.h"
#include "spells/BossCast.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(BossStrikeSpellBook);
DESCRIBED_BEHAVIOUR(MorgukShoutBuffSpellBook);
DESCRIBED_BEHAVIOUR(NovakMeleeSpellBook);
DESCRIBED_BEHAVIOUR(RingMasterChangeFormSpellBook);
DESCRIBED_BEHAVIOUR(RingMasterCloneSpellBook);
DESCRIBED_BEHAVIOUR(TrollWarlordSlashSpellBook);
DESCRIBED_BEHAVIOUR(TrollWarlordPreEmptiveSpellbook);
DESCRIBED_BEHAVIOUR(BossTapSpellBook);
DESCRIBED_BEHAVIOUR(BossRandomBuffSpellBook);

namespace {
constexpr float SHOUT_SHAKE_INTENSITY = 1, SHOUT_SHAKE_SWING_SECONDS = 0.3f;
constexpr float SECONDS_BETWEEN_TAP_CHECKS = 0.02f;
constexpr float MAX_TOTEM_SECONDS = 60;
constexpr float FIRST_TOTEM_DELAY_SECONDS = 2, SECOND_TOTEM_DELAY_SECONDS = 4, SECOND_TOTEM_EXTRA_SECONDS = 0.5f;

/// Whether the boss is not the only enemy in the fight.
bool HasOtherEnemies() { return EnemyController::activeEnemies.Count() > 1; }
}  // namespace

// ---- single targets

/// A strike at a single target. Subclasses can add something at the hit, change the effect's record, and prolong the
/// pause after the hit.
Sequence BossStrikeSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (selfCast) info.target = info.caster;
    if (!PrepareCast(info, onError)) co_return;
    std::optional<Hold> recastLock;
    PreventRecast(recastLock);
    if (delay > 0) co_await Seconds(delay);

    float remainingClipSeconds = 0;
    if (HasCastClip(info.animator)) {
        const float playedSeconds = co_await CoWaitAnimationTriggered(info.animator, animationName);
        remainingClipSeconds = info.animator->ClipLength(animationName) - playedSeconds;
        OnHitFrame();
    }
    if (ZemHelper::TrueOrFalse(hitProbability)) {
        const Ref<BaseSpellEffect> effect = InstantiateAndInit(spellEffectPrefab, info.target);
        OnCastingSpellEvent();
        AdjustEffectInfo(info);
        co_await StartEffect(effect, info);
    }
    co_await Seconds(std::max(remainingClipSeconds, MinSecondsAfterHit()));
    co_await ActivateBaseSpellBook(info);  // finishes the cast
    co_await CastChainSpellBook(info, onError);
}

void MorgukShoutBuffSpellBook::OnHitFrame() {
    if (CameraShake* cameraShake = CameraShake::Instance())
        Start(cameraShake->ShakeTheCamera(SHOUT_SHAKE_INTENSITY, shoutDuration, SHOUT_SHAKE_SWING_SECONDS));
}

void NovakMeleeSpellBook::AdjustEffectInfo(CastSpellInfo& info) {
    const EnemyController* enemy = enemyController ? enemyController.Get() : info.caster->Get<EnemyController>();
    info.spellOffset = GetSpellOffset(*enemy);
}

vec3 NovakMeleeSpellBook::GetSpellOffset(const EnemyController& enemy) const {
    return enemy.Sprite()->Scale().x < 0 ? rightSpellOffset : leftSpellOffset;
}

/// An ordinary melee spell, but the boss cannot be attacked meanwhile.
Sequence TrollWarlordSlashSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (selfCast) info.target = info.caster;
    if (!PrepareCast(info, onError)) co_return;
    const CastingBoss boss(info);
    boss->ModIsUnitAttackAble(false);
    co_await MeleeSpellBook::Activate(info, onError);
}

Sequence TrollWarlordPreEmptiveSpellbook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    info.target = GetTarget(info);
    co_await MeleeSpellBook::Activate(info, onError);
}

Object* TrollWarlordPreEmptiveSpellbook::GetTarget(const CastSpellInfo& info) {
    if (info.target) return info.target;
    return SummonerController::summoner ? SummonerController::summoner->object : nullptr;
}

// ---- cancelled by tapping

/// The boss shields himself. If the player taps him often enough, the next spell book is not cast.
Sequence BossTapSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    std::optional<Hold> recastLock;
    PreventRecast(recastLock);
    if (delay > 0) co_await Seconds(delay);

    bool isNextBookCancelled = true;
    if (ZemHelper::TrueOrFalse(hitProbability)) {
        float playedSeconds = 0;
        if (HasCastClip(info.animator)) playedSeconds = co_await CoWaitAnimationTriggered(info.animator, animationName);
        const Ref<BaseSpellEffect> effect = InstantiateAndInit(spellEffectPrefab, info.target);
        OnCastingSpellEvent();
        co_await StartEffect(effect, info);
        if (HasCastClip(info.animator)) co_await Seconds(info.animator->ClipLength(animationName) - playedSeconds);
        isNextBookCancelled = co_await WaitForCancellingTaps(info);
    }
    co_await ActivateBaseSpellBook(info);  // finishes the cast
    if (!isNextBookCancelled) co_await CastChainSpellBook(info, onError);
}

/// Shows the player that he must tap the boss. Returns whether he has done so often enough in time.
Answering<bool> BossTapSpellBook::WaitForCancellingTaps(CastSpellInfo info) {
    int tapCount = 0;
    const Subscription tapSubscription =
        info.caster->Get<EnemyController>()->OnTapCollider.Listen([&tapCount](EnemyController*) { ++tapCount; });
    info.animator->Play(channelingAnimation);
    const OwnedByCast tapHint(ZemHelper::ShowFingerTap(info.caster.Get()));
    const float endTime = Time::Now() + channelingTime;
    do co_await Seconds(SECONDS_BETWEEN_TAP_CHECKS);
    while (tapCount <= numOfTapToCancel && Time::Now() <= endTime);
    co_return tapCount > numOfTapToCancel;
}

// ---- totems

void BossRandomBuffSpellBook::OnEnabled() {
    MeleeSpellBook::OnEnabled();
    forceBreak = false;
}

void BossRandomBuffSpellBook::OnWaveTriggeredEvent(EnemyController* enemy, const std::string&) {
    enemy->OnWaveTriggeredEvent.Remove(this, &BossRandomBuffSpellBook::OnWaveTriggeredEvent);
    forceBreak = true;
}

/// The boss places totems for the other enemies and waits. A trigger of the stage can end the wait.
Sequence BossRandomBuffSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (selfCast) info.target = info.caster;
    if (!PrepareCast(info, onError)) co_return;
    const CastingBoss boss(info);
    Helper::AddOnce(boss->OnWaveTriggeredEvent, this, &BossRandomBuffSpellBook::OnWaveTriggeredEvent);
    boss->ModIsUnitAttackAble(false);
    std::optional<Hold> recastLock;
    PreventRecast(recastLock);
    if (delay > 0) co_await Seconds(delay);
    co_await PlaceTotemsAndWait(info, boss, onError);
    co_await ActivateBaseSpellBook(info);  // finishes the cast
    co_await CastChainSpellBook(info, onError);
}

/// Places totems for the other enemies and waits until these are defeated, a trigger fires, or the time is up.
Sequence BossRandomBuffSpellBook::PlaceTotemsAndWait(CastSpellInfo info, Ref<EnemyController> boss,
                                                     SpellErrorHandler onError) {
    // The boss cannot be attacked meanwhile, so this must end in any case: when no other enemies are left, or after
    // MAX_TOTEM_SECONDS. If he is alone, he places no totems.
    const float endTime = Time::Now() + MAX_TOTEM_SECONDS;
    OwnedByCast totem, powerfulTotem;
    boss->SetFacingScale(BossCasts::SummonerPosition());
    if (HasOtherEnemies()) {
        co_await Seconds(FIRST_TOTEM_DELAY_SECONDS);
        const Ref<BaseSpell> totemSpell = co_await PlaceTotem(info, totemSpellBookPrefab, spawnTotemLocation, onError);
        totem.Own(totemSpell);
        if (powerfulTotemSpellBookPrefab) {
            co_await Seconds(SECOND_TOTEM_DELAY_SECONDS);
            const Ref<BaseSpell> powerfulTotemSpell =
                co_await PlaceTotem(info, powerfulTotemSpellBookPrefab, spawnPowerfulTotemLocation, onError);
            powerfulTotem.Own(powerfulTotemSpell);
        }
    }
    for (; HasOtherEnemies() && !forceBreak && Time::Now() <= endTime; co_await NextFrame())
        boss->SetFacingScale(BossCasts::SummonerPosition());
    if (!totem.spell) powerfulTotem.Own(nullptr);  // if the first totem has ended by itself, the second one stays
    totem.Remove();
    co_await Seconds(SECOND_TOTEM_EXTRA_SECONDS);  // then the second totem is removed, too
}

/// Casts the totem's spell book at this position. Returns the spell that stays there, or null.
Answering<Ref<BaseSpell>> BossRandomBuffSpellBook::PlaceTotem(CastSpellInfo info, Ref<BaseSpellBook> prefab,
                                                              vec3 position, SpellErrorHandler onError) {
    info.selfCast = false;
    info.spellTargetLocation = position;
    const BorrowedSpellBook book = CreateNewSpellBook(prefab);
    if (!book) co_return nullptr;
    co_await book->Activate(info, onError);
    const auto* areaBook = book->object->Get<AreaSpellBook>();
    co_return areaBook ? areaBook->CurrentAreaSpell() : nullptr;
}
