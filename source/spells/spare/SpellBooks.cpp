#include "spells/spare/SpellBooks.h"

#include "core/MainController.h"
#include "core/ZemHelper.h"
#include "engine/draw/Animator.h"
#include "spells/BaseSpellEffect.h"

DESCRIBED_BEHAVIOUR(ChannelSpellBook);
DESCRIBED_BEHAVIOUR(MultiAniTriggersSpellBook);

Sequence ChannelSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (selfCast) info.target = info.caster;
    if (!Accepts(info, onError)) co_return;
    std::optional<Hold> casting;
    Occupy(casting);
    if (delay > 0) co_await Seconds(delay);
    if (info.animator) info.animator->Play(channelAnim);
    co_await Seconds(channelTime);

    float waited = 0;
    if (HasCastClip(info.animator)) waited = co_await CoWaitAnimationTriggered(info.animator, animationName);
    if (ZemHelper::TrueOrFalse(hitProbability)) {
        const Ref<BaseSpellEffect> effect = InstantiateAndInit(spellEffectPrefab, info.target);
        OnCastingSpellEvent();
        co_await Land(effect, info);
    }
    co_await EndCast(info, waited);
    co_await CastChainSpellBook(info, onError);
}

Sequence MultiAniTriggersSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!Accepts(info, onError)) co_return;
    std::optional<Hold> casting;
    Occupy(casting);
    if (delay > 0) co_await Seconds(delay);
    MainController::PlayAudio_SoundEffect(multiAniSound);

    if (HasCastClip(info.animator)) {
        co_await ApplyAnimationTriggerSpellEffect(info, animationName, aniSpellEffects);
        std::vector<AniTriggerSpellEffects> last(1);
        last[0].triggerName = INFLICT_DMG_TRIGGER_NAME;
        last[0].spellEffect = unitEndAnimationSpellEffect;
        if (info.animator->HasClip(unitEndAnimationName))
            co_await ApplyAnimationTriggerSpellEffect(info, unitEndAnimationName, last);
    }
    if (info.animator) info.animator->Play(IDLE_ANIMATION);
    co_await ActivateBaseSpellBook(info);
}

Sequence MultiAniTriggersSpellBook::ApplyAnimationTriggerSpellEffect(CastSpellInfo info, std::string clip,
                                                                     std::vector<AniTriggerSpellEffects> triggers) {
    const float begun = Time::Now();
    std::size_t next = 0;
    bool triggered = false;
    const Subscription listening = info.animator->onFrameEvent.Listen(
        [&triggered, &next, &triggers, &clip](AnimatedSprite*, const Clip* played, int frame) {
            triggered |= played->name == clip && next < triggers.size() &&
                         *played->EventText(frame) == triggers[next].triggerName;
        });
    info.animator->Play(clip);
    float patience = waitForAnimationTimeout;  // for all events together; the time that the effects take is not counted
    while (next < triggers.size()) {
        const float since = Time::Now();
        const float last = since + patience;
        co_await Until([&triggered, last] { return triggered || Time::Now() > last; });
        if (!std::exchange(triggered, false)) break;
        patience -= Time::Now() - since;
        co_await ApplySpellEffectOnTarget(info, triggers[next].spellEffect);
        ++next;
    }
    co_await Seconds(info.animator->ClipLength(clip) - (Time::Now() - begun));
}

Sequence MultiAniTriggersSpellBook::ApplySpellEffectOnTarget(CastSpellInfo info, Ref<BaseSpellEffect> effectPrefab) {
    if (!ZemHelper::TrueOrFalse(hitProbability)) co_return;
    const Ref<BaseSpellEffect> effect = InstantiateAndInit(effectPrefab, info.target);
    co_await Land(effect, info);
    OnCastingSpellEvent();
}
