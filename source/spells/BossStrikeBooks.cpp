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
constexpr float SHOUT_SHAKE = 1, SHOUT_SWING = 0.3f;
constexpr float BETWEEN_STEPS = 0.02f;
constexpr float PATIENCE = 60;
constexpr float FIRST_TOTEM_AFTER = 2, SECOND_TOTEM_AFTER = 4, SECOND_FALLS_AFTER = 0.5f;

/// Whether other enemies are fighting beside the boss.
bool HasGuard() { return EnemyController::activeEnemies.Count() > 1; }
}  // namespace

// ---- single targets

Sequence BossStrikeSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (selfCast) info.target = info.caster;
    if (!Accepts(info, onError)) co_return;
    std::optional<Hold> casting;
    Occupy(casting);
    if (delay > 0) co_await Seconds(delay);

    float rest = 0;
    if (HasCastClip(info.animator)) {
        const float waited = co_await CoWaitAnimationTriggered(info.animator, animationName);
        rest = info.animator->ClipLength(animationName) - waited;
        OnMoment();
    }
    if (ZemHelper::TrueOrFalse(hitProbability)) {
        const Ref<BaseSpellEffect> effect = InstantiateAndInit(spellEffectPrefab, info.target);
        OnCastingSpellEvent();
        CompleteEffectInfo(info);
        co_await Land(effect, info);
    }
    co_await Seconds(std::max(rest, LastsAtLeast()));
    co_await ActivateBaseSpellBook(info);
    co_await CastChainSpellBook(info, onError);
}

void MorgukShoutBuffSpellBook::OnMoment() {
    if (CameraShake* camera = CameraShake::Instance())
        Start(camera->ShakeTheCamera(SHOUT_SHAKE, shoutDuration, SHOUT_SWING));
}

void NovakMeleeSpellBook::CompleteEffectInfo(CastSpellInfo& info) {
    const EnemyController* enemy = enemyController ? enemyController.Get() : info.caster->Get<EnemyController>();
    info.spellOffset = GetSpellOffset(*enemy);
}

vec3 NovakMeleeSpellBook::GetSpellOffset(const EnemyController& enemy) const {
    return enemy.Sprite()->Scale().x < 0 ? rightSpellOffset : leftSpellOffset;
}

Sequence TrollWarlordSlashSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (selfCast) info.target = info.caster;
    if (!Accepts(info, onError)) co_return;
    const BossCast boss(info);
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

Sequence BossTapSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!Accepts(info, onError)) co_return;
    std::optional<Hold> casting;
    Occupy(casting);
    if (delay > 0) co_await Seconds(delay);

    bool isSpared = true;
    if (ZemHelper::TrueOrFalse(hitProbability)) {
        float waited = 0;
        if (HasCastClip(info.animator)) waited = co_await CoWaitAnimationTriggered(info.animator, animationName);
        const Ref<BaseSpellEffect> effect = InstantiateAndInit(spellEffectPrefab, info.target);
        OnCastingSpellEvent();
        co_await Land(effect, info);
        if (HasCastClip(info.animator)) co_await Seconds(info.animator->ClipLength(animationName) - waited);
        isSpared = co_await Channel(info);
    }
    co_await ActivateBaseSpellBook(info);
    if (!isSpared) co_await CastChainSpellBook(info, onError);
}

Answering<bool> BossTapSpellBook::Channel(CastSpellInfo info) {
    int taps = 0;
    const Subscription tapping =
        info.caster->Get<EnemyController>()->OnTapCollider.Listen([&taps](EnemyController*) { ++taps; });
    info.animator->Play(channelingAnimation);
    const EndsWithCast hint(ZemHelper::ShowFingerTap(info.caster.Get()));
    const float last = Time::Now() + channelingTime;
    do co_await Seconds(BETWEEN_STEPS);
    while (taps <= numOfTapToCancel && Time::Now() <= last);
    co_return taps > numOfTapToCancel;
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

Sequence BossRandomBuffSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (selfCast) info.target = info.caster;
    if (!Accepts(info, onError)) co_return;
    const BossCast boss(info);
    Helper::AddOnce(boss->OnWaveTriggeredEvent, this, &BossRandomBuffSpellBook::OnWaveTriggeredEvent);
    boss->ModIsUnitAttackAble(false);
    std::optional<Hold> casting;
    Occupy(casting);
    if (delay > 0) co_await Seconds(delay);
    co_await Watch(info, boss, onError);
    co_await ActivateBaseSpellBook(info);
    co_await CastChainSpellBook(info, onError);
}

Sequence BossRandomBuffSpellBook::Watch(CastSpellInfo info, Ref<EnemyController> boss, SpellErrorHandler onError) {
    // The boss cannot be attacked meanwhile, so this must end in any case: when no other enemies are left, or after
    // PATIENCE seconds. If he is alone, he places no totems.
    const float last = Time::Now() + PATIENCE;
    EndsWithCast totem, powerfulTotem;
    boss->SetFacingScale(BossCasts::SummonerPlace());
    if (HasGuard()) {
        co_await Seconds(FIRST_TOTEM_AFTER);
        const Ref<BaseSpell> first = co_await PlaceTotem(info, totemSpellBookPrefab, spawnTotemLocation, onError);
        totem.Keep(first);
        if (powerfulTotemSpellBookPrefab) {
            co_await Seconds(SECOND_TOTEM_AFTER);
            const Ref<BaseSpell> second =
                co_await PlaceTotem(info, powerfulTotemSpellBookPrefab, spawnPowerfulTotemLocation, onError);
            powerfulTotem.Keep(second);
        }
    }
    for (; HasGuard() && !forceBreak && Time::Now() <= last; co_await NextFrame())
        boss->SetFacingScale(BossCasts::SummonerPlace());
    if (!totem.spell) powerfulTotem.Keep(nullptr);  // if the first totem has ended by itself, the second one stays
    totem.End();
    co_await Seconds(SECOND_FALLS_AFTER);
}

Answering<Ref<BaseSpell>> BossRandomBuffSpellBook::PlaceTotem(CastSpellInfo info, Ref<BaseSpellBook> prefab, vec3 place,
                                                              SpellErrorHandler onError) {
    info.selfCast = false;
    info.spellTargetLocation = place;
    const BorrowedSpellBook book = CreateNewSpellBook(prefab);
    if (!book) co_return nullptr;
    co_await book->Activate(info, onError);
    const auto* placing = book->object->Get<AreaSpellBook>();
    co_return placing ? placing->CurrentAreaSpell() : nullptr;
}
