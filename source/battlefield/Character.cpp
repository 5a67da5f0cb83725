#include "battlefield/Character.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "battlefield/BattlePoint.h"
#include "battlefield/ElbowRoom.h"
#include "battlefield/GroupSpriteController.h"
#include "battlefield/SliderController.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "engine/draw/Animator.h"
#include "records/DamageInfo.h"

DESCRIBED_BEHAVIOUR(Character);

namespace {
constexpr float STANDS_AFTER_SECONDS = 3;
constexpr std::string_view WALK = "Walk", BATTLE_WALK = "Battle Walk";
constexpr float SLOWEST = 0.4f, FASTEST = 1.8f;  // factors of the speed at which the clip is drawn

bool IsWalk(std::string_view clip) { return clip == WALK || clip == BATTLE_WALK; }
}  // namespace

// ---- figure and its parts

void Character::GatherFigure(std::string_view hitEffectName) {
    figure = Animator();
    walksAt = speed;
    hitEffect = FindAndGetSprite(hitEffectName);
    ailmentSprite = FindAndGetSprite("Ailment Sprite");
    if (const Object* bar = object->Child("Health Bar - " + object->tag)) healthBar = bar->Get<SliderController>();
    if (healthBar) healthBar->onSlided.Add(healthBar.Get(), &SliderController::HideIfFullOrEmpty);
    if (hitEffect) hitEffect->onCompleted.Add(this, &Character::OnShowCompleted);

    const auto place = [](const Object* it) { return it ? it->LocalPosition() : vec3(0); };
    const auto placeOf = [place](const AnimatedSprite* it) { return place(it ? it->object : nullptr); };
    left = {placeOf(figure), placeOf(hitEffect), placeOf(ailmentSprite), place(shootPos), place(castSpellPos)};
    if (!figure) return;
    figure->MakePixelPerfect();
    figure->onScaleChanged.Add(this, &Character::OnSpriteChanged);
}

AnimatedSprite* Character::FindAndGetSprite(std::string_view path) const {
    const Object* child = object->Child(path);
    return child ? child->Get<AnimatedSprite>() : nullptr;
}

vec3 Character::HealthBarSliderPos() const {
    return (healthBar ? healthBar->object : object)->Position() + ElbowRoom::Aside(object);
}

// ---- fight

bool Character::HasSurroundPoint(const BattlePoint* point) const {
    return point && std::ranges::any_of(SurroundPoints(), [point](const auto& it) { return it == point; });
}

bool Character::Passes(float rate) { return Chance::Between(0, 1) <= rate; }

// ---- facing

void Character::SetFacingScale(int direction) {
    if (direction == 0 || !figure) return;
    const float width = std::abs(figure->Scale().x);
    Helper::setScaleX(figure, direction > 0 ? -width : width);
}

/// Moves the parts to the other side when the figure is turned round.
void Character::OnSpriteChanged(::Sprite* sprite) {
    const float scaleX = sprite->Scale().x;
    Helper::reposLocalX(sprite->object, scaleX < 0 ? -left.figure.x : left.figure.x);
    UpdateShootCastPos(scaleX);
}

void Character::UpdateShootCastPos(float scaleX) {
    const float side = scaleX < 0 ? -1 : 1;
    if (shootPos) Helper::reposLocalX(shootPos, left.shootPos.x * side);
    if (castSpellPos) Helper::reposLocalX(castSpellPos, left.castSpellPos.x * side);
}

// ---- reset between two lives

void Character::ResetFigure() {
    if (!figure) return;
    Tween::CancelAll(figure->object);
    figure->MakePixelPerfect();
    figure->Color({});
    Helper::reposLocalZ(figure->object, left.figure.z);
}

void Character::HideFigure() {
    ResetFigure();
    standsAs.clear();
    TurnHitEffect(1);
    for (AnimatedSprite* shown : {figure.Get(), hitEffect.Get(), ailmentSprite.Get()}) {
        if (!shown) continue;
        shown->Resume();
        shown->Stop();  // otherwise the same clip would continue in the middle
    }
    Helper::SetActive(figure, false);
    Helper::SetActive(hitEffect, false);
}

// ---- short effects on the figure

void Character::PutOnBody(AnimatedSprite* effect, vec3 place, bool isFloor) {
    effect->object->LocalPosition({place.x, 0, isFloor ? 0 : place.z});
}

void Character::TurnHitEffect(int side) {
    if (side != 0 && hitEffect) Helper::setScaleX(hitEffect, std::abs(hitEffect->Scale().x) * static_cast<float>(side));
}

float Character::ShowHitEffect(std::string_view clip, bool isFloor) {
    if (!hitEffect || !hitEffect->HasClip(clip)) return 0;
    hitEffect->MakePixelPerfect();
    PutOnBody(hitEffect, left.hitEffect, isFloor);
    Helper::SetActive(hitEffect, true);
    hitEffect->Play(clip);
    return hitEffect->ClipLength(clip);
}

void Character::OnShowCompleted(AnimatedSprite* show, const Clip*) { Helper::SetActive(show, false); }

// ---- events

GroupSpriteController* Character::CachedGroupSpriteController() {
    if (!group) group = object->Get<GroupSpriteController>();
    return group;
}

void Character::UpdateSortingOrder() {
    movedAt = Time::Now();
    OnSpriteMoved(CachedGroupSpriteController());
}

void Character::CheckIsMoving() {
    if (Time::Now() <= movedAt + STANDS_AFTER_SECONDS) return;
    movedAt = std::numeric_limits<float>::infinity();
    OnSpriteStay(CachedGroupSpriteController());
}

// ---- steps

void Character::KeepStep() {
    if (walksAt <= 0 || !figure || !figure->IsPlaying() || !IsWalk(figure->CurrentClip()->name)) return seenAt.reset();
    const vec3 here = object->Position() + figure->DrawOffset();
    if (seenAt && Time::Delta() > 0)
        figure->SetSpeedFactor(
            std::clamp(AddMaths::GroundDistance(here, *seenAt) / Time::Delta() / walksAt, SLOWEST, FASTEST));
    seenAt = here;
}

Character::Feet Character::ItsFeet() const {
    if (!figure || !figure->IsOn()) return Feet::Unseen;
    if (walksAt <= 0 || !figure->IsPlaying() || figure->IsPaused()) return Feet::Stay;
    const std::string_view clip = figure->CurrentClip()->name;
    if (IsWalk(clip)) return standsAs.empty() ? Feet::Walk : Feet::StepAside;
    if (clip == "Spawn" || clip == "Reveal") return Feet::Unseen;  // the character jumps out of something
    if (clip == "Ghost" || clip == "Walk Water") return Feet::Walk;
    return clip.ends_with("Idle") && clip != "Inactive Idle" ? Feet::Stand : Feet::Stay;
}

void Character::StepsAside(bool steps) {
    if (!steps) {
        figure->Play(std::exchange(standsAs, {}));
        return;
    }
    const std::string clip = figure->CurrentClip()->name;
    if (figure->Play(figure->HasClip(BATTLE_WALK) ? BATTLE_WALK : WALK)) standsAs = clip;
}

bool Character::StepsInsteadOf(std::string_view clip) {
    if (clip != standsAs || ItsFeet() != Feet::StepAside) standsAs.clear();
    return !standsAs.empty();
}

void Character::OnReceivedDamage(int amount, const Character* attacker, bool isRangeAttack) {
    if (!ReceivedDamageEventHandler.HasHandlers()) return;
    DamageInfo received;
    received.attacker = attacker ? attacker->object : nullptr;
    received.target = object;
    received.damage = static_cast<float>(amount);
    received.isRangeAttack = isRangeAttack;
    ReceivedDamageEventHandler(received);
}
