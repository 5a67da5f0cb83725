#include "spells/spare/SpellBooks.h"

#include "core/MainController.h"
#include "core/ZemHelper.h"
#include "engine/draw/Animator.h"
#include "spells/BaseSpellEffect.h"

DESCRIBED_BEHAVIOUR(ChannelSpellBook);
DESCRIBED_BEHAVIOUR(MultiAniTriggersSpellBook);

/// The caster channels the spell for some time before it takes effect.
Sequence ChannelSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (selfCast) info.target = info.caster;
    if (!PrepareCast(info, onError)) co_return;
    std::optional<Hold> recastLock;
    PreventRecast(recastLock);
    if (delay > 0) co_await Seconds(delay);
    if (info.animator) info.animator->Play(channelAnim);
    co_await Seconds(channelTime);

    float playedSeconds = 0;
    if (HasCastClip(info.animator)) playedSeconds = co_await CoWaitAnimationTriggered(info.animator, animationName);
    if (ZemHelper::TrueOrFalse(hitProbability)) {
        const Ref<BaseSpellEffect> effect = InstantiateAndInit(spellEffectPrefab, info.target);
        OnCastingSpellEvent();
        co_await StartEffect(effect, info);
    }
    co_await EndCast(info, playedSeconds);
    co_await CastChainSpellBook(info, onError);
}

/// Applies several effects at the frame events of the clip, and one more during a second clip.
Sequence MultiAniTriggersSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    std::optional<Hold> recastLock;
    PreventRecast(recastLock);
    if (delay > 0) co_await Seconds(delay);
    MainController::PlayAudio_SoundEffect(multiAniSound);

    if (HasCastClip(info.animator)) {
        co_await ApplyAnimationTriggerSpellEffect(info, animationName, aniSpellEffects);
        std::vector<AniTriggerSpellEffects> endEffects(1);
        endEffects[0].triggerName = EFFECT_FRAME_EVENT;
        endEffects[0].spellEffect = unitEndAnimationSpellEffect;
        if (info.animator->HasClip(unitEndAnimationName))
            co_await ApplyAnimationTriggerSpellEffect(info, unitEndAnimationName, endEffects);
    }
    if (info.animator) info.animator->Play(IDLE_ANIMATION);
    co_await ActivateBaseSpellBook(info);  // finishes the cast
}

/// Plays a clip to its end and applies the effects at their frame events, strictly in order.
Sequence MultiAniTriggersSpellBook::ApplyAnimationTriggerSpellEffect(CastSpellInfo info, std::string clip,
                                                                     std::vector<AniTriggerSpellEffects> triggers) {
    const float startTime = Time::Now();
    std::size_t nextEffect = 0;
    bool isEventReached = false;
    const Subscription subscription = info.animator->onFrameEvent.Listen(
        [&isEventReached, &nextEffect, &triggers, &clip](AnimatedSprite*, const Clip* playedClip, int frame) {
            isEventReached |= playedClip->name == clip && nextEffect < triggers.size() &&
                              *playedClip->EventText(frame) == triggers[nextEffect].triggerName;
        });
    info.animator->Play(clip);
    // The timeout is for all events together. The time that the effects take is not counted.
    float remainingTimeout = waitForAnimationTimeout;
    while (nextEffect < triggers.size()) {
        const float waitStart = Time::Now();
        const float waitEnd = waitStart + remainingTimeout;
        co_await Until([&isEventReached, waitEnd] { return isEventReached || Time::Now() > waitEnd; });
        if (!std::exchange(isEventReached, false)) break;
        remainingTimeout -= Time::Now() - waitStart;
        co_await ApplySpellEffectOnTarget(info, triggers[nextEffect].spellEffect);
        ++nextEffect;
    }
    co_await Seconds(info.animator->ClipLength(clip) - (Time::Now() - startTime));
}

Sequence MultiAniTriggersSpellBook::ApplySpellEffectOnTarget(CastSpellInfo info, Ref<BaseSpellEffect> effectPrefab) {
    if (!ZemHelper::TrueOrFalse(hitProbability)) co_return;
    const Ref<BaseSpellEffect> effect = InstantiateAndInit(effectPrefab, info.target);
    co_await StartEffect(effect, info);
    OnCastingSpellEvent();
}
