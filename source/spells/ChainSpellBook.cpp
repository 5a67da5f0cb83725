#include "spells/ChainSpellBook.h"

#include "battlefield/ElbowRoom.h"
#include "core/ZemHelper.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Pool.h"

DESCRIBED_BEHAVIOUR(ChainSprite);
DESCRIBED_BEHAVIOUR(ChainSpellBook);

// ---- ChainSprite

AnimatedSprite* ChainSprite::ChainSpriteAnimator() const { return object->GetBelow<AnimatedSprite>(Inactive::Include); }

void ChainSprite::OnCreated() { ChainSpriteAnimator()->Scale(vec3(0)); }

void ChainSprite::Target(const Object* target) {
    object->Position(object->Position() + offset);
    vec3 way = FigureSpacing::DrawnPosition(target) + targetOffset - object->Position();
    way.y = 0;
    object->Rotation(LookAlong(way));
    AnimatedSprite* link = ChainSpriteAnimator();
    link->Scale({2 * length(way), Sprite::PIXEL_PERFECT, Sprite::PIXEL_PERFECT});
    link->PlayDefault();
    CallLater([this] { Pool::Return(object); }, chainDuration);
}

// ---- chain. Its progress is stored in the record, so that several chains can run at the same time.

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

void ChainSpellBook::ApplyChainSpell(const CastSpellInfo& info) {
    CastSpellInfo next = info;
    next.initPos = info.target->Position();
    next.chainTargets->push_back(info.target);
    ++next.bounceCount;
    const std::vector<Object*> nearest = GetNearestTargets(1, chainRange, next);
    if (nearest.empty()) return;
    next.target = nearest.front();
    Later(bounceDelay, next.target, [book = Ref(this), next](Object* target) {
        if (book && ZemHelper::TrueOrFalse(book->hitProbability)) book->ApplySpellEffect(target, next);
    });
}

void ChainSpellBook::ApplyChainVisual(const CastSpellInfo& info) {
    if (!chainSprite) return;
    const Object* giver = info.bounceCount == 0 ? info.caster : info.chainTargets->back();
    vec3 from = info.bounceCount == 0 ? GetInitPos(info) : GetInitPosElseCasterPos(info);
    if (giver) from += FigureSpacing::DrawOffset(giver);
    Pool::Take(chainSprite->object, &from)->Get<ChainSprite>()->Target(info.target);
}
