#include "spells/MeleeSpellBook.h"

#include "core/ZemHelper.h"
#include "engine/draw/Animator.h"
#include "spells/BaseSpellEffect.h"

DESCRIBED_BEHAVIOUR(MeleeSpellBook);

/// Applies the effect to the target when the caster's clip reaches the hit.
Sequence MeleeSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (selfCast) info.target = info.caster;
    if (!PrepareCast(info, onError)) co_return;
    std::optional<Hold> recastLock;
    PreventRecast(recastLock);  // no second cast meanwhile

    const float playedSeconds = co_await BeginCast(info);  // until the clip reaches the hit
    const bool isHit = ZemHelper::TrueOrFalse(hitProbability);
    if (isHit) {
        const Ref<BaseSpellEffect> effect = InstantiateAndInit(spellEffectPrefab, info.target);
        co_await StartEffect(effect, info);
        if (effect) info.target = effect->CastSpellInfo().target;  // the effect can have chosen another target
    }
    if (HasCastClip(info.animator)) {
        co_await Seconds(info.animator->ClipLength(animationName) - playedSeconds);
        if (!extraAnim.empty()) co_await info.animator->PlayToEnd(extraAnim);  // the caster's second clip
    }
    co_await ActivateBaseSpellBook(info);  // finishes the cast
    co_await CastFollowUpBook(info, onError);
}
