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

/// A strike at a single target. Subclasses can replace OnHitFrame, AdjustEffectInfo and MinSecondsAfterHit.
Sequence BossStrikeSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (selfCast) info.target = info.caster;
    if (!PrepareCast(info, onError)) co_return;
    std::optional<Hold> recastLock;
    PreventRecast(recastLock);  // no second cast meanwhile
    if (delay > 0) co_await Seconds(delay);

    float remainingClipSeconds = 0;
    if (HasCastClip(info.animator)) {
        const float playedSeconds = co_await CoWaitAnimationTriggered(info.animator, animationName);
        remainingClipSeconds = info.animator->ClipLength(animationName) - playedSeconds;
        OnHitFrame();
    }
    const bool isHit = ZemHelper::TrueOrFalse(hitProbability);
    if (isHit) {
        const Ref<BaseSpellEffect> effect = InstantiateAndInit(spellEffectPrefab, info.target);
        OnCastingSpellEvent();  // plays the sound and tells the listeners
        AdjustEffectInfo(info);
        co_await StartEffect(effect, info);  // waits for the delay of the effect, but not for its end
    }
    co_await Seconds(std::max(remainingClipSeconds, MinSecondsAfterHit()));
    co_await ActivateBaseSpellBook(info);  // ends the cast, despite its name
    co_await CastFollowUpBook(info, onError);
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
    boss->ModIsUnitAttackAble(false);  // nobody can attack him now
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

/// The boss applies an effect to his target. Then he prepares the follow-up book for some time, and casts it. The
/// player can prevent this by tapping him often enough meanwhile.
Sequence BossTapSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    std::optional<Hold> recastLock;
    PreventRecast(recastLock);  // no second cast meanwhile
    if (delay > 0) co_await Seconds(delay);

    bool castsFollowUp = false;  // stays false if the effect misses
    const bool isSuccessful = ZemHelper::TrueOrFalse(hitProbability);
    if (isSuccessful) {
        float playedSeconds = 0;
        if (HasCastClip(info.animator)) playedSeconds = co_await CoWaitAnimationTriggered(info.animator, animationName);
        const Ref<BaseSpellEffect> effect = InstantiateAndInit(spellEffectPrefab, info.target);
        OnCastingSpellEvent();  // plays the sound and tells the listeners
        co_await StartEffect(effect, info);
        if (HasCastClip(info.animator)) co_await Seconds(info.animator->ClipLength(animationName) - playedSeconds);
        const bool hasPlayerPreventedIt = co_await WaitForCancellingTaps(info);
        castsFollowUp = !hasPlayerPreventedIt;
    }
    co_await ActivateBaseSpellBook(info);  // ends the cast, despite its name
    if (castsFollowUp) co_await CastFollowUpBook(info, onError);
}

/// Shows the player that he must tap the boss. Returns true as soon as he has tapped more than `numOfTapToCancel`
/// times, or false when the time is up.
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

/// The boss places totems, which support the other enemies, and waits.
Sequence BossRandomBuffSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (selfCast) info.target = info.caster;
    if (!PrepareCast(info, onError)) co_return;
    const CastingBoss boss(info);
    // A trigger, a named event of the stage, can end the wait early.
    Helper::AddOnce(boss->OnWaveTriggeredEvent, this, &BossRandomBuffSpellBook::OnWaveTriggeredEvent);

    // Nobody can attack the boss during this cast. At the end, the destructor of `boss` makes him attackable again. If
    // the spell has a cool-down, he cannot cast it a second time meanwhile.
    boss->ModIsUnitAttackAble(false);
    std::optional<Hold> recastLock;
    PreventRecast(recastLock);

    if (delay > 0) co_await Seconds(delay);
    co_await PlaceTotemsAndWait(info, boss, onError);
    co_await ActivateBaseSpellBook(info);  // ends the cast, despite its name
    co_await CastFollowUpBook(info, onError);
}

/// Places one or two totems, which support the other enemies. Removes the totems when these enemies are defeated, when
/// an event of the stage sets `forceBreak`, or when the time is up.
Sequence BossRandomBuffSpellBook::PlaceTotemsAndWait(CastSpellInfo info, Ref<EnemyController> boss,
                                                     SpellErrorHandler onError) {
    const float endTime = Time::Now() + MAX_TOTEM_SECONDS;
    OwnedByCast firstTotem, secondTotem;  // remove their totems at the end, even if this cast is cancelled
    boss->SetFacingScale(BossCasts::SummonerPosition());
    if (HasOtherEnemies()) {
        co_await Seconds(FIRST_TOTEM_DELAY_SECONDS);
        const Ref<BaseSpell> firstSpell = co_await PlaceTotem(info, totemSpellBookPrefab, spawnTotemLocation, onError);
        firstTotem.Own(firstSpell);
        if (powerfulTotemSpellBookPrefab) {
            co_await Seconds(SECOND_TOTEM_DELAY_SECONDS);
            const Ref<BaseSpell> secondSpell =
                co_await PlaceTotem(info, powerfulTotemSpellBookPrefab, spawnPowerfulTotemLocation, onError);
            secondTotem.Own(secondSpell);
        }
    }

    // The boss waits, and watches the Summoner.
    for (; HasOtherEnemies() && !forceBreak && Time::Now() <= endTime; co_await NextFrame())
        boss->SetFacingScale(BossCasts::SummonerPosition());

    // Some totems end by themselves. If the first one has done so, the second one is left to do the same.
    const bool hasFirstTotemEnded = !firstTotem.spell;
    if (hasFirstTotemEnded) secondTotem.spell = {};  // so this cast does not remove it

    firstTotem.Remove();
    co_await Seconds(SECOND_TOTEM_EXTRA_SECONDS);  // the second totem is removed when this function ends
}

/// Casts the totem's spell book at this position. Returns the spell that stays there, or null.
Answering<Ref<BaseSpell>> BossRandomBuffSpellBook::PlaceTotem(CastSpellInfo info, Ref<BaseSpellBook> prefab,
                                                              vec3 position, SpellErrorHandler onError) {
    info.selfCast = false;                // the book replaces this with its own setting
    info.spellTargetLocation = position;  // where the totem appears
    const BorrowedSpellBook book = CreateNewSpellBook(prefab);
    if (!book) co_return nullptr;
    co_await book->Activate(info, onError);
    const auto* areaBook = book->object->Get<AreaSpellBook>();
    co_return areaBook ? areaBook->CurrentAreaSpell() : nullptr;
}
