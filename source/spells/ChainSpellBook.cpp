#include "spells/ChainSpellBook.h"

#include "battlefield/FigureSpacing.h"
#include "core/ZemHelper.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Pool.h"

DESCRIBED_BEHAVIOUR(ChainSprite);
DESCRIBED_BEHAVIOUR(ChainSpellBook);

namespace {
// The image of a link is 192 pixels long. This scale stretches it over the whole distance.
constexpr float LINK_SCALE_PER_DISTANCE = 2;
}  // namespace

// ---- ChainSprite

AnimatedSprite* ChainSprite::ChainSpriteAnimator() const { return object->GetBelow<AnimatedSprite>(Inactive::Include); }

/// Hides the link until it has a target.
void ChainSprite::OnCreated() { ChainSpriteAnimator()->Scale(vec3(0)); }

/// Stretches the link from its own position to the target. The link disappears after `chainDuration` seconds.
void ChainSprite::Target(const Object* target) {
    object->Position(object->Position() + offset);
    vec3 toTarget = FigureSpacing::DrawnPosition(target) + targetOffset - object->Position();
    toTarget.y = 0;  // along the ground
    object->Rotation(LookAlong(toTarget));
    AnimatedSprite* linkSprite = ChainSpriteAnimator();
    const float lengthScale = LINK_SCALE_PER_DISTANCE * length(toTarget);
    // Only the length changes. PIXEL_PERFECT is the normal size of a sprite.
    linkSprite->Scale({lengthScale, Sprite::PIXEL_PERFECT, Sprite::PIXEL_PERFECT});
    linkSprite->PlayDefault();
    CallLater([this] { Pool::Return(object); }, chainDuration);
}

// ---- chain. CastSpellInfo stores how far a chain has come, so that several chains can run at the same time.

Sequence ChainSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (selfCast) info.target = info.caster;
    info.bounceCount = 0;
    info.chainTargets = std::make_shared<std::vector<Ref<Object>>>();
    co_await RangeSpellBook::Activate(info, onError);
}

void ChainSpellBook::ShootProjectiles(CastSpellInfo& info) {
    if (info.target && ZemHelper::TrueOrFalse(hitProbability)) ApplySpellEffect(info.target, info);
}

void ChainSpellBook::ApplySpellEffect(Object* target, CastSpellInfo info) {
    RangeSpellBook::ApplySpellEffect(target, info);
    ApplyChainVisual(info);
    if (info.bounceCount < maxBounce) ApplyChainSpell(info);
}

/// Lets the spell jump from the current target to the nearest character that it has not hit yet.
void ChainSpellBook::ApplyChainSpell(const CastSpellInfo& info) {
    CastSpellInfo nextInfo = info;
    nextInfo.initPos = info.target->Position();
    nextInfo.chainTargets->push_back(info.target);  // has been hit
    ++nextInfo.bounceCount;
    const std::vector<Object*> nextTargets = GetNearestTargets(/*count=*/1, chainRange, nextInfo);
    if (nextTargets.empty()) return;
    nextInfo.target = nextTargets.front();
    // If the next target is gone after the delay, the chain ends.
    CallLaterOnTarget(bounceDelay, nextInfo.target, [book = Ref(this), nextInfo](Object* target) {
        const bool isHit = book && ZemHelper::TrueOrFalse(book->hitProbability);
        if (isHit) book->ApplySpellEffect(target, nextInfo);  // and jumps on; a miss ends the chain
    });
}

/// Shows the link of the chain that ends at the current target. The first link starts at the caster, each other link at
/// the previous target.
void ChainSpellBook::ApplyChainVisual(const CastSpellInfo& info) {
    if (!chainSprite) return;
    const bool isFirstLink = info.bounceCount == 0;
    const Object* startCharacter = isFirstLink ? info.caster : info.chainTargets->back();
    // Each link after the first starts at `info.initPos`, where the previous target was hit.
    vec3 startPosition = isFirstLink ? GetInitPos(info) : GetInitPosElseCasterPos(info);

    // In a crowd, characters are drawn a little beside their real positions.
    if (startCharacter) startPosition += FigureSpacing::DrawOffset(startCharacter);
    Pool::Take(chainSprite->object, &startPosition)->Get<ChainSprite>()->Target(info.target);
}
