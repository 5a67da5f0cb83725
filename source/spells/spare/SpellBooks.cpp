#include "spells/spare/SpellBooks.h"

#include "core/MainController.h"
#include "core/ZemHelper.h"
#include "engine/draw/Animator.h"
#include "spells/BaseSpellEffect.h"

DESCRIBED_BEHAVIOUR(ChannelSpellBook);
DESCRIBED_BEHAVIOUR(MultiAniTriggersSpellBook);

/// The caster prepares the spell for `channelTime` seconds, with the clip `channelAnim`. Then it plays the clip of the
/// cast itself, in which the spell takes effect unless it misses.
Sequence ChannelSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (selfCast) info.target = info.caster;
    if (!PrepareCast(info, onError)) co_return;
    std::optional<Hold> recastLock;
    PreventRecast(recastLock);  // no second cast meanwhile
    if (delay > 0) co_await Seconds(delay);
    if (info.animator) info.animator->Play(channelAnim);
    co_await Seconds(channelTime);

    // Plays the clip of the cast until the frame at which the spell takes effect.
    float playedSeconds = 0;
    if (HasCastClip(info.animator)) playedSeconds = co_await CoWaitAnimationTriggered(info.animator, animationName);
    const bool isHit = ZemHelper::TrueOrFalse(hitProbability);
    if (isHit) {
        const Ref<BaseSpellEffect> effect = InstantiateAndInit(spellEffectPrefab, info.target);
        OnCastingSpellEvent();  // plays the sound and tells the listeners
        co_await StartEffect(effect, info);
    }
    co_await EndCast(info, playedSeconds);  // waits for the end of the clip, and starts the cool-down
    co_await CastFollowUpBook(info, onError);
}

/// Plays a clip and applies several effects at its frame events. Then plays a second clip, if there is one, with one
/// more effect.
Sequence MultiAniTriggersSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    std::optional<Hold> recastLock;
    PreventRecast(recastLock);  // no second cast meanwhile
    if (delay > 0) co_await Seconds(delay);
    MainController::PlayAudio_SoundEffect(multiAniSound);

    if (HasCastClip(info.animator)) {
        co_await ApplyAnimationTriggerSpellEffect(info, animationName, aniSpellEffects);
        if (info.animator->HasClip(unitEndAnimationName)) {
            // The second clip has only one effect, at the frame event "effect_on".
            std::vector<AniTriggerSpellEffects> endEffects(1);
            endEffects[0].triggerName = EFFECT_FRAME_EVENT;
            endEffects[0].spellEffect = unitEndAnimationSpellEffect;
            co_await ApplyAnimationTriggerSpellEffect(info, unitEndAnimationName, endEffects);
        }
    }
    if (info.animator) info.animator->Play(IDLE_ANIMATION);
    co_await ActivateBaseSpellBook(info);  // takes the mana and starts the cool-down
}

/// Plays a clip to its end. Meanwhile applies each effect when the clip reaches the frame event of this effect.
Sequence MultiAniTriggersSpellBook::ApplyAnimationTriggerSpellEffect(CastSpellInfo info, std::string clip,
                                                                     std::vector<AniTriggerSpellEffects> triggers) {
    // Play the clip, and notice when the next effect is due.
    const float startTime = Time::Now();
    std::size_t nextIndex = 0;  // index of the next effect in `triggers`
    bool isNextEffectDue = false;
    const Subscription subscription = info.animator->onFrameEvent.Listen(
        [&isNextEffectDue, &nextIndex, &triggers, &clip](AnimatedSprite*, const Clip* playedClip, int frame) {
            const bool hasAppliedAllEffects = nextIndex >= triggers.size();
            if (playedClip->name != clip || hasAppliedAllEffects) return;
            if (*playedClip->EventText(frame) == triggers[nextIndex].triggerName) isNextEffectDue = true;
        });
    info.animator->Play(clip);

    // Apply the effects one after the other. Leave out the rest if their frame events take too long.
    float remainingWaitSeconds = waitForAnimationTimeout;
    while (nextIndex < triggers.size()) {
        const float waitStart = Time::Now();
        const float waitEnd = waitStart + remainingWaitSeconds;
        co_await Until([&isNextEffectDue, waitEnd] { return isNextEffectDue || Time::Now() > waitEnd; });
        const bool isTimeUp = !isNextEffectDue;
        if (isTimeUp) break;
        isNextEffectDue = false;
        remainingWaitSeconds -= Time::Now() - waitStart;
        co_await ApplySpellEffectOnTarget(info, triggers[nextIndex].spellEffect);
        ++nextIndex;
    }

    // Wait for the end of the clip.
    const float elapsedSeconds = Time::Now() - startTime;
    co_await Seconds(info.animator->ClipLength(clip) - elapsedSeconds);
}

Sequence MultiAniTriggersSpellBook::ApplySpellEffectOnTarget(CastSpellInfo info, Ref<BaseSpellEffect> effectPrefab) {
    if (!ZemHelper::TrueOrFalse(hitProbability)) co_return;
    const Ref<BaseSpellEffect> effect = InstantiateAndInit(effectPrefab, info.target);
    co_await StartEffect(effect, info);
    OnCastingSpellEvent();  // plays the sound and tells the listeners
}
