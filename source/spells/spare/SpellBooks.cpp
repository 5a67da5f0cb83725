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

/// Plays a clip of the caster to its end, and applies several effects meanwhile. Some frames of the clip are marked
/// with names. Each effect begins at the frame that is marked with its `triggerName`.
Sequence MultiAniTriggersSpellBook::ApplyAnimationTriggerSpellEffect(CastSpellInfo info, std::string clip,
                                                                     std::vector<AniTriggerSpellEffects> triggers) {
    const float clipStart = Time::Now();
    // The effects take turns, in the order of `triggers`. A marked frame only counts for the effect whose turn it is.
    std::size_t turn = 0;          // the index of this effect
    bool hasReachedFrame = false;  // whether the clip has reached the frame of this effect
    const Subscription subscription = info.animator->onFrameEvent.Listen(
        [&hasReachedFrame, &turn, &triggers, &clip](AnimatedSprite*, const Clip* playedClip, int frame) {
            const bool areAllEffectsDone = turn >= triggers.size();
            if (playedClip->name != clip || areAllEffectsDone) return;
            const std::string& frameName = *playedClip->EventText(frame);  // not null: only marked frames are reported
            if (frameName == triggers[turn].triggerName) hasReachedFrame = true;
        });
    info.animator->Play(clip);

    // All waits for marked frames together may take `waitForAnimationTimeout` seconds. After that, the remaining
    // effects are left out.
    float remainingWaitSeconds = waitForAnimationTimeout;
    for (; turn < triggers.size(); ++turn) {
        const float waitStart = Time::Now();
        const float waitEnd = waitStart + remainingWaitSeconds;
        co_await Until([&hasReachedFrame, waitEnd] { return hasReachedFrame || Time::Now() > waitEnd; });
        const bool isTimeUp = !hasReachedFrame;
        if (isTimeUp) break;
        remainingWaitSeconds -= Time::Now() - waitStart;
        hasReachedFrame = false;
        co_await ApplySpellEffectOnTarget(info, triggers[turn].spellEffect);
    }

    // Wait for the end of the clip.
    const float playedSeconds = Time::Now() - clipStart;
    co_await Seconds(info.animator->ClipLength(clip) - playedSeconds);
}

Sequence MultiAniTriggersSpellBook::ApplySpellEffectOnTarget(CastSpellInfo info, Ref<BaseSpellEffect> effectPrefab) {
    if (!ZemHelper::TrueOrFalse(hitProbability)) co_return;
    const Ref<BaseSpellEffect> effect = InstantiateAndInit(effectPrefab, info.target);
    co_await StartEffect(effect, info);
    OnCastingSpellEvent();  // plays the sound and tells the listeners
}
