#include "battlefield/Character.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "battlefield/BattlePoint.h"
#include "battlefield/FigureSpacing.h"
#include "battlefield/GroupSpriteController.h"
#include "battlefield/SliderController.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "engine/draw/Animator.h"
#include "records/DamageInfo.h"

DESCRIBED_BEHAVIOUR(Character);

namespace {
constexpr float SECONDS_UNTIL_STANDING = 3;
constexpr std::string_view WALK_CLIP = "Walk", BATTLE_WALK_CLIP = "Battle Walk";
constexpr float MIN_WALK_CLIP_SPEED = 0.4f, MAX_WALK_CLIP_SPEED = 1.8f;  // factors of the clip's own speed

bool IsWalkClip(std::string_view clip) { return clip == WALK_CLIP || clip == BATTLE_WALK_CLIP; }
}  // namespace

// ---- figure and its parts

/// Finds the character's sprites and health bar.
void Character::FindFigureParts(std::string_view hitEffectName) {
    figure = Animator();
    walkClipSpeed = speed;  // the initial speed, for which the walk clip is drawn
    hitEffect = FindAndGetSprite(hitEffectName);
    ailmentSprite = FindAndGetSprite("Ailment Sprite");
    if (const Object* bar = object->Child("Health Bar - " + object->tag)) healthBar = bar->Get<SliderController>();
    if (healthBar) healthBar->onSlided.Add(healthBar.Get(), &SliderController::HideIfFullOrEmpty);
    if (hitEffect) hitEffect->onCompleted.Add(this, &Character::HideCompletedEffect);

    // Remembers where the parts are while the figure faces left. The art of all figures faces left. A missing part gets
    // the position 0.
    const auto positionOf = [](const Object* part) { return part ? part->LocalPosition() : vec3(0); };
    const auto spritePositionOf = [positionOf](const AnimatedSprite* part) {
        return positionOf(part ? part->object : nullptr);
    };
    partsFacingLeft = {spritePositionOf(figure), spritePositionOf(hitEffect), spritePositionOf(ailmentSprite),
                       positionOf(shootPos), positionOf(castSpellPos)};
    if (!figure) return;
    figure->MakePixelPerfect();  // gives the picture its original size
    figure->onScaleChanged.Add(this, &Character::OnSpriteChanged);
}

AnimatedSprite* Character::FindAndGetSprite(std::string_view path) const {
    const Object* child = object->Child(path);
    return child ? child->Get<AnimatedSprite>() : nullptr;
}

vec3 Character::HealthBarSliderPos() const {
    return (healthBar ? healthBar->object : object)->Position() + FigureSpacing::DrawOffset(object);
}

// ---- fight

bool Character::HasSurroundPoint(const BattlePoint* point) const {
    return point &&
           std::ranges::any_of(SurroundPoints(), [point](const auto& surroundPoint) { return surroundPoint == point; });
}

/// Returns true with this probability, from 0 to 1.
bool Character::RollChance(float probability) { return Chance::Between(0, 1) <= probability; }

// ---- facing

/// Turns the figure to the right (1) or to the left (-1). The art faces left, so a negative width turns it to the
/// right.
void Character::SetFacingScale(int direction) {
    if (direction == 0 || !figure) return;
    const float width = std::abs(figure->Scale().x);
    Helper::setScaleX(figure, direction > 0 ? -width : width);
}

/// Called when the scale of the figure has changed, for example because it has turned round. Moves the figure, and the
/// points where its shots and spells begin, to the side that fits its direction.
void Character::OnSpriteChanged(::Sprite* sprite) {
    const float scaleX = sprite->Scale().x;
    Helper::reposLocalX(sprite->object, scaleX < 0 ? -partsFacingLeft.figure.x : partsFacingLeft.figure.x);
    UpdateShootCastPos(scaleX);
}

void Character::UpdateShootCastPos(float scaleX) {
    const float side = scaleX < 0 ? -1 : 1;
    if (shootPos) Helper::reposLocalX(shootPos, partsFacingLeft.shootPos.x * side);
    if (castSpellPos) Helper::reposLocalX(castSpellPos, partsFacingLeft.castSpellPos.x * side);
}

// ---- reset between two lives

void Character::ResetFigure() {
    if (!figure) return;
    Tween::CancelAll(figure->object);
    figure->MakePixelPerfect();
    figure->Color({});
    Helper::reposLocalZ(figure->object, partsFacingLeft.figure.z);
}

/// Hides the figure and its effects, and resets them for the next character that uses this object.
void Character::HideFigure() {
    ResetFigure();                       // its size, colour and height
    clipAfterStepAside.clear();          // the figure no longer steps aside
    const int sideWithoutMirroring = 1;  // the hit effect is mirrored only for attackers on side -1
    TurnHitEffectAwayFrom(sideWithoutMirroring);
    for (AnimatedSprite* sprite : {figure.Get(), hitEffect.Get(), ailmentSprite.Get()}) {
        if (!sprite) continue;
        sprite->Resume();  // otherwise it would still be paused in the next life
        sprite->Stop();    // otherwise the next life would begin in the middle of this clip
    }
    Helper::SetActive(figure, false);
    Helper::SetActive(hitEffect, false);  // the derived classes hide the ailment sprite themselves
}

// ---- short effects on the figure

void Character::PlaceEffect(AnimatedSprite* effect, vec3 bodyPosition, bool isOnGround) {
    effect->object->LocalPosition({bodyPosition.x, 0, isOnGround ? 0 : bodyPosition.z});
}

void Character::TurnHitEffectAwayFrom(int attackerSide) {
    if (attackerSide != 0 && hitEffect)
        Helper::setScaleX(hitEffect, std::abs(hitEffect->Scale().x) * static_cast<float>(attackerSide));
}

/// Plays a hit effect on the body or on the ground. Returns its length in seconds, or 0 if there is no such clip.
float Character::ShowHitEffect(std::string_view clip, bool isOnGround) {
    if (!hitEffect || !hitEffect->HasClip(clip)) return 0;
    hitEffect->MakePixelPerfect();
    PlaceEffect(hitEffect, partsFacingLeft.hitEffect, isOnGround);
    Helper::SetActive(hitEffect, true);
    hitEffect->Play(clip);
    return hitEffect->ClipLength(clip);
}

void Character::HideCompletedEffect(AnimatedSprite* effect, const Clip*) { Helper::SetActive(effect, false); }

// ---- events

/// Returns the component with which the figure takes part in the depth sorting.
GroupSpriteController* Character::CachedGroupSpriteController() {
    if (!group) group = object->Get<GroupSpriteController>();
    return group;
}

void Character::UpdateSortingOrder() {
    lastMoveTime = Time::Now();
    OnSpriteMoved(CachedGroupSpriteController());
}

void Character::CheckIsMoving() {
    if (Time::Now() <= lastMoveTime + SECONDS_UNTIL_STANDING) return;
    lastMoveTime = std::numeric_limits<float>::infinity();
    OnSpriteStay(CachedGroupSpriteController());
}

// ---- steps

/// Called in every frame. Plays the walk clip as fast as the figure really moves, so that its feet do not slide.
void Character::MatchWalkClipToSpeed() {
    const bool canWalk = figure && walkClipSpeed > 0;
    const bool isWalking = canWalk && figure->IsPlaying() && IsWalkClip(figure->CurrentClip()->name);
    if (!isWalking) return lastDrawnPosition.reset();
    const vec3 drawnPosition = object->Position() + figure->DrawOffset();
    if (lastDrawnPosition && Time::Delta() > 0) {
        const float drawnSpeed = AddMaths::GroundDistance(drawnPosition, *lastDrawnPosition) / Time::Delta();
        figure->SetSpeedFactor(std::clamp(drawnSpeed / walkClipSpeed, MIN_WALK_CLIP_SPEED, MAX_WALK_CLIP_SPEED));
    }
    lastDrawnPosition = drawnPosition;
}

/// Returns how easily the figure can make room for another one that is drawn too near. This depends on what the figure
/// does now:
///
/// - Free: is hidden or just appears, so the player does not notice when its place changes
/// - Walking: walks somewhere
/// - SteppingAside: has stood, and now walks a little to make room
/// - Idle: stands
/// - Fixed: cannot walk, or does something else, such as an attack
Character::Mobility Character::CurrentMobility() const {
    const bool isHidden = !figure || !figure->IsOn();
    if (isHidden) return Mobility::Free;

    const bool canWalk = walkClipSpeed > 0;
    const bool isAnimated = figure->IsPlaying() && !figure->IsPaused();
    if (!canWalk || !isAnimated) return Mobility::Fixed;

    // The clip tells what the figure does. While the figure steps aside, `clipAfterStepAside` is the clip that follows;
    // otherwise the name is empty.
    const std::string_view clip = figure->CurrentClip()->name;
    const bool isSteppingAside = !clipAfterStepAside.empty();
    if (IsWalkClip(clip)) return isSteppingAside ? Mobility::SteppingAside : Mobility::Walking;

    const bool isAppearing = clip == "Spawn" || clip == "Reveal";
    if (isAppearing) return Mobility::Free;

    // Ghosts and swimming enemies play the same clip when they walk and when they stand. They always count as walking.
    const bool isGhostOrSwimmer = clip == "Ghost" || clip == "Walk Water";
    if (isGhostOrSwimmer) return Mobility::Walking;

    const bool isSittingOrHiding = clip == "Inactive Idle";  // an enemy that has not been activated yet
    const bool isStanding = clip.ends_with("Idle") && !isSittingOrHiding;
    return isStanding ? Mobility::Idle : Mobility::Fixed;
}

/// Called with true when a standing figure begins to make room for another one. The figure then plays its walk clip.
/// Called with false when the figure has made room. The figure then plays its former clip again.
void Character::SetSteppingAside(bool isSteppingAside) {
    if (!isSteppingAside) {
        figure->Play(std::exchange(clipAfterStepAside, {}));
        return;
    }

    const std::string formerClip = figure->CurrentClip()->name;
    const std::string_view walkClip = figure->HasClip(BATTLE_WALK_CLIP) ? BATTLE_WALK_CLIP : WALK_CLIP;
    // A figure without a walk clip slides aside in its former clip. For such a figure, there is no call with false.
    const bool hasWalkClip = figure->Play(walkClip);
    if (hasWalkClip) clipAfterStepAside = formerClip;
}

/// Called before `clip` is played. Returns true if the caller must not play it now: the figure is stepping aside for
/// another one, and then plays this clip by itself. A different clip, such as an attack, ends the stepping aside.
bool Character::DelayClipWhileSteppingAside(std::string_view clip) {
    const bool mustWait = clip == clipAfterStepAside && CurrentMobility() == Mobility::SteppingAside;
    if (!mustWait) clipAfterStepAside.clear();
    return mustWait;
}

/// Fires an event that tells the character's abilities that the character has taken damage.
void Character::ReportReceivedDamage(int amount, const Character* attacker, bool isRangeAttack) {
    if (!ReceivedDamageEventHandler.HasHandlers()) return;
    DamageInfo damageInfo;
    damageInfo.attacker = attacker ? attacker->object : nullptr;
    damageInfo.target = object;
    damageInfo.damage = static_cast<float>(amount);
    damageInfo.isRangeAttack = isRangeAttack;
    ReceivedDamageEventHandler(damageInfo);
}
