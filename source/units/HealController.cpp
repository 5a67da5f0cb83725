#include "units/HealController.h"

#include <algorithm>

#include "battlefield/FigureSpacing.h"
#include "battlefield/GameController.h"
#include "battlefield/Stalemate.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "units/SummonerController.h"
#include "units/SummonerSkills.h"

DESCRIBED_BEHAVIOUR(HealController);

namespace {
constexpr int HEAL_CIRCLE_ORDER = 10;
constexpr int HEAL_EFFECT_ORDER = 2, HEAL_LOOP_EFFECT_ORDER = 1;  // in front of the healed character's figure
constexpr float HEAL_FADE_SECONDS = 1;

using EffectSprites = std::vector<Ref<AnimatedSprite>>;

EffectSprites FindEffectsBelow(const Object* parent) {
    if (!parent) return {};
    const auto effects = parent->AllBelow<AnimatedSprite>(Inactive::Include);
    return {effects.begin(), effects.end()};
}

/// Shows an unused effect on the unit. Returns null if all effects are in use.
AnimatedSprite* TakeUnusedEffect(const EffectSprites& effects, const PlayerController* unit) {
    const auto unusedEffect =
        std::ranges::find_if(effects, [](const AnimatedSprite* effect) { return !Helper::IsActive(effect); });
    if (unusedEffect == effects.end()) return nullptr;
    AnimatedSprite* effect = *unusedEffect;
    effect->object->Parent(unit->object);
    effect->object->LocalPosition(vec3(0));
    Helper::SetActive(effect, true);
    return effect;
}

/// Draws an effect where the unit is drawn. In a crowd this may be beside the unit's real position.
void PlaceEffectOnUnit(const PlayerController* unit, AnimatedSprite* effect, int order) {
    if (!effect) return;
    effect->SortingOrder(order);
    effect->SetDrawOffset(FigureSpacing::DrawOffset(unit->object));
}
}  // namespace

/// Registers the template of the circle, so that the circle is created when the stage loads.
void HealController::AddAsset() { GameController::AddAsset("Skill/", "Heal"); }

/// Finds the sprites of the circle and its effects, and hides them until the skill is used.
void HealController::OnCreated() {
    healController = this;
    if (!_healEffectAnim)  // the template does not name the circle's sprite
        if (const Object* circle = object->Child("Heal Effect")) _healEffectAnim = circle->Get<AnimatedSprite>();
    healAffected = FindEffectsBelow(healAffectedParent);          // flashes, for characters that are healed
    healAffectedLoop = FindEffectsBelow(healAffectedLoopParent);  // glows, for all characters in the circle
    for (const EffectSprites* effects : {&healAffected, &healAffectedLoop})
        for (AnimatedSprite* effect : *effects) Helper::SetActive(effect, false);
    Enabled(false);
}

int HealController::HealEffect() const {
    return SummonerSkills::EffectWithUpgrades(Skill::Type::Heal, UpgradeItem::SKILLA_1, healEffectUpgradeAddition);
}

// ---- the circle

void HealController::StartAim(vec3 position) {
    if (!healController) return;
    healController->ShowAt(position);
    Helper::PlayOnce(healController->_healEffectAnim, "Heal Aim");
}

void HealController::StopAim() {
    if (healController && !healController->isActivated) healController->Enabled(false);
}

void HealController::Heal(vec3 position) {
    if (!healController) return;
    healController->ShowAt(position);
    healController->Start(healController->RunHealCircle());
}

void HealController::ShowAt(vec3 position) {
    Enabled(true);
    Helper::SetActive(_healEffectAnim, true);
    _healEffectAnim->Alpha(1);
    object->Position(Helper::yZeroed(position));
}

/// Shows the circle, which heals once when it has appeared, and then once in each loop of its clip.
Sequence HealController::RunHealCircle() {
    Hold activated(this, isActivated);  // true until this sequence ends
    const float activeSeconds = SummonerController::GetSkillByType(Skill::Type::Heal)->stayActiveTime;

    MainController::PlayAudio_SoundEffect(GameController::AudioMaker_Skill("Summoner", "Regen"));
    Helper::PlayOnce(_healEffectAnim, "Heal Summon");
    co_await Seconds(_healEffectAnim->ClipLength("Heal Summon"));
    HealUnitsInCircle();

    const Clip* loop = _healEffectAnim->FindClip("Heal Summon Loop");
    const float loopSeconds = loop ? loop->Length() : 0;
    const int frameCount = loop ? static_cast<int>(loop->frames.size()) : 0;
    const bool healsAtEnd = frameToHeal >= frameCount;
    const float secondsBeforeHeal =
        healsAtEnd ? loopSeconds : loopSeconds * static_cast<float>(frameToHeal) / static_cast<float>(frameCount);
    const int loopCount = loopSeconds > 0 ? static_cast<int>(activeSeconds / loopSeconds) : 0;

    for (int i = 0; i < loopCount; ++i) {
        Helper::PlayOnce(_healEffectAnim, "Heal Summon Loop");
        co_await Seconds(secondsBeforeHeal);
        HealUnitsInCircle();
        if (secondsBeforeHeal < loopSeconds) co_await Seconds(loopSeconds - secondsBeforeHeal);
    }

    FadeOut();
    co_await Seconds(HEAL_FADE_SECONDS);
    Enabled(false);
}

/// Fades out the circle and the effects on all characters in it.
void HealController::FadeOut() {
    EffectSprites visibleSprites{_healEffectAnim};
    for (const HealTarget& healTarget : healTargets)
        // Each character has two effects: a flash when it is healed, and a glow while it stands in the circle.
        for (const Ref<AnimatedSprite>& effect : {healTarget.healAffected, healTarget.healAffectedLoop})
            if (effect && effect->Alpha() > 0) visibleSprites.push_back(effect);
    for (AnimatedSprite* sprite : visibleSprites)
        Tween::Value(sprite->object, 1, 0, HEAL_FADE_SECONDS, [sprite](float alpha) { sprite->Alpha(alpha); });
}

/// Heals all characters in the circle.
void HealController::HealUnitsInCircle() {
    if (Stalemate::HasBegun()) return;  // no healing during a stalemate
    // This loop runs over a copy, in case a call changes the list.
    for (const HealTarget& healTarget : std::vector(healTargets)) {
        if (!healTarget.target) continue;
        if (AnimatedSprite* effect = healTarget.healAffected) {
            effect->Alpha(1);
            effect->Play("Heal Affected");
        }
        const int gainedHealth = HealEffect();  // only calculates the amount
        healTarget.target->IncrementHealth(gainedHealth);
    }
}

// ---- characters in the circle

/// Checks in each frame which units have entered or left the circle. The circle also heals ghosts, which are fallen
/// units that follow the summoner.
void HealController::OnFrame() {
    if (!isActivated) return;
    std::vector<PlayerController*> units = PlayerController::EnabledPlayers();
    for (PlayerController* ghost : PlayerController::ghostFollowers.All()) Helper::AddOnce(units, ghost);
    // Take the effects back from units that have left the battlefield.
    for (const HealTarget& healTarget : std::vector(healTargets))
        if (!healTarget.target || !Helper::Contains(units, healTarget.target)) RemoveHealTarget(healTarget);
    for (PlayerController* unit : units) UpdateHealTarget(unit);
}

/// Adds the unit to the healed characters while it is in the circle, and draws the effects on the unit.
void HealController::UpdateHealTarget(PlayerController* unit) {
    const Skill* skill = SummonerController::GetSkillByType(Skill::Type::Heal);
    // What counts is where the player sees the unit.
    const bool isInside = skill && PlayerController::TargetIsInRange(FigureSpacing::DrawnPosition(unit->object),
                                                                     object->Position(), skill->effectRadius);

    HealTarget* healTarget = Helper::FindByMember(healTargets, &HealTarget::target, unit);
    if (healTarget && !isInside)
        return RemoveHealTarget(HealTarget(*healTarget));  // a copy, because the original is deleted
    if (!isInside) return;
    if (!healTarget) healTarget = &healTargets.emplace_back(CreateHealTarget(unit));

    const int order = unit->Sprite() ? unit->Sprite()->SortingOrder() : 0;
    PlaceEffectOnUnit(unit, healTarget->healAffected, order + HEAL_EFFECT_ORDER);
    PlaceEffectOnUnit(unit, healTarget->healAffectedLoop, order + HEAL_LOOP_EFFECT_ORDER);
}

/// Creates the record of a character that has entered the circle, and shows a glow on it. The flash stays transparent
/// until the circle heals the character.
HealController::HealTarget HealController::CreateHealTarget(PlayerController* unit) const {
    HealTarget healTarget;
    healTarget.target = unit;
    healTarget.isGhostOnHeal = unit->IsGhost();  // for an achievement
    healTarget.healAffected = TakeUnusedEffect(healAffected, unit);
    healTarget.healAffectedLoop = TakeUnusedEffect(healAffectedLoop, unit);
    if (healTarget.healAffected) healTarget.healAffected->Alpha(0);
    if (healTarget.healAffectedLoop) healTarget.healAffectedLoop->Play("Heal Affected Loop");
    return healTarget;
}

/// Takes the effects back from a character, which is no longer healed.
void HealController::RemoveHealTarget(const HealTarget& healTarget) {
    ReturnEffect(healTarget.healAffected, healAffectedParent);
    ReturnEffect(healTarget.healAffectedLoop, healAffectedLoopParent);
    std::erase_if(healTargets, [&](const HealTarget& other) { return other.target == healTarget.target; });
}

/// Hides an effect, so that it can be used for another character.
void HealController::ReturnEffect(AnimatedSprite* effect, Object* parent) {
    if (!effect) return;
    Tween::CancelAll(effect->object);
    effect->Stop();
    effect->Alpha(1);  // for its next use
    effect->object->Parent(parent);
    Helper::SetActive(effect, false);
}

/// Hides the healing circle and its effects on the characters. Then reports, for an achievement, each character that
/// entered the circle as a ghost (a fallen unit) and was still in it.
void HealController::OnDisabled() {
    StopAll();
    const std::vector<HealTarget> formerTargets = std::exchange(healTargets, {});
    for (AnimatedSprite* effect : healAffected) ReturnEffect(effect, healAffectedParent);
    for (AnimatedSprite* effect : healAffectedLoop) ReturnEffect(effect, healAffectedLoopParent);
    if (_healEffectAnim) {
        Tween::CancelAll(_healEffectAnim->object);
        Helper::SetInitialSortingOrder(_healEffectAnim, HEAL_CIRCLE_ORDER);  // for the next use of the circle
        Helper::SetActive(_healEffectAnim, false);
    }

    for (const HealTarget& healTarget : formerTargets) {
        const bool wasGhostOnEntering = healTarget.isGhostOnHeal;
        if (wasGhostOnEntering) onGhostHealed(/*ghostCount=*/1);
    }
}
