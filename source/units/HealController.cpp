#include "units/HealController.h"

#include <algorithm>

#include "battlefield/ElbowRoom.h"
#include "battlefield/GameController.h"
#include "battlefield/Standstill.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "units/SummonerController.h"
#include "units/SummonerSkills.h"

DESCRIBED_BEHAVIOUR(HealController);

namespace {
constexpr int HEAL_ORDER = 10;
constexpr int MARK_ORDER = 2, LOOP_MARK_ORDER = 1;  // above the healed character
constexpr float HEAL_FADES_FOR = 1;

using Marks = std::vector<Ref<AnimatedSprite>>;

Marks MarksBelow(const Object* parent) {
    if (!parent) return {};
    const auto marks = parent->AllBelow<AnimatedSprite>(Inactive::Include);
    return {marks.begin(), marks.end()};
}

AnimatedSprite* TakeMark(const Marks& marks, const PlayerController* unit) {
    const auto free = std::ranges::find_if(marks, [](const AnimatedSprite* mark) { return !Helper::IsActive(mark); });
    if (free == marks.end()) return nullptr;
    AnimatedSprite* mark = *free;
    mark->object->Parent(unit->object);
    mark->object->LocalPosition(vec3(0));
    Helper::SetActive(mark, true);
    return mark;
}

/// Draws an effect at the position where the unit is drawn.
void PutOn(const PlayerController* unit, AnimatedSprite* mark, int order) {
    if (!mark) return;
    mark->SortingOrder(order);
    mark->SetDrawOffset(FigureSpacing::DrawOffset(unit->object));
}
}  // namespace

void HealController::AddAsset() { GameController::AddAsset("Skill/", "Heal"); }

void HealController::OnCreated() {
    healController = this;
    if (const Object* circle = _healEffectAnim ? nullptr : object->Child("Heal Effect"))
        _healEffectAnim = circle->Get<AnimatedSprite>();
    healAffected = MarksBelow(healAffectedParent);
    healAffectedLoop = MarksBelow(healAffectedLoopParent);
    for (const Marks* marks : {&healAffected, &healAffectedLoop})
        for (AnimatedSprite* mark : *marks) Helper::SetActive(mark, false);
    Enabled(false);
}

int HealController::HealEffect() const {
    return SummonerSkills::Effect(Skill::Type::Heal, UpgradeItem::SKILLA_1, healEffectUpgradeAddition);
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
    healController->Start(healController->HealCircle());
}

void HealController::ShowAt(vec3 position) {
    Enabled(true);
    Helper::SetActive(_healEffectAnim, true);
    _healEffectAnim->Alpha(1);
    object->Position(Helper::yZeroed(position));
}

Sequence HealController::HealCircle() {
    Hold activated(this, isActivated);
    const float activeTime = SummonerController::GetSkillByType(Skill::Type::Heal)->stayActiveTime;
    MainController::PlayAudio_SoundEffect(GameController::AudioMaker_Skill("Summoner", "Regen"));
    Helper::PlayOnce(_healEffectAnim, "Heal Summon");
    co_await Seconds(_healEffectAnim->ClipLength("Heal Summon"));
    HealTargets();

    const Clip* loop = _healEffectAnim->FindClip("Heal Summon Loop");
    const float length = loop ? loop->Length() : 0;
    const int frames = loop ? static_cast<int>(loop->frames.size()) : 0;
    const float beforeHeal =
        frameToHeal < frames ? length * static_cast<float>(frameToHeal) / static_cast<float>(frames) : length;
    for (int rounds = length > 0 ? static_cast<int>(activeTime / length) : 0; rounds > 0; --rounds) {
        Helper::PlayOnce(_healEffectAnim, "Heal Summon Loop");
        co_await Seconds(beforeHeal);
        HealTargets();
        if (beforeHeal < length) co_await Seconds(length - beforeHeal);
    }

    FadeOut();
    co_await Seconds(HEAL_FADES_FOR);
    Enabled(false);
}

void HealController::FadeOut() {
    Marks shown{_healEffectAnim};
    for (const HealTarget& healed : healTargets)
        for (const Ref<AnimatedSprite>& mark : {healed.healAffected, healed.healAffectedLoop})
            if (mark && mark->Alpha() > 0) shown.push_back(mark);
    for (AnimatedSprite* sprite : shown)
        Tween::Value(sprite->object, 1, 0, HEAL_FADES_FOR, [sprite](float alpha) { sprite->Alpha(alpha); });
}

void HealController::HealTargets() {
    if (Stalemate::HasBegun()) return;
    for (const HealTarget& healed : std::vector(healTargets)) {
        if (!healed.target) continue;
        if (AnimatedSprite* mark = healed.healAffected) {
            mark->Alpha(1);
            mark->Play("Heal Affected");
        }
        healed.target->IncrementHealth(HealEffect());
    }
}

// ---- characters in the circle

void HealController::OnFrame() {
    if (!isActivated) return;
    std::vector<PlayerController*> units = PlayerController::EnabledPlayers();
    for (PlayerController* ghost : PlayerController::ghostFollowers.All()) Helper::AddOnce(units, ghost);
    // Take the effects back from units that have left the battlefield.
    for (const HealTarget& healed : std::vector(healTargets))
        if (!healed.target || !Helper::Contains(units, healed.target)) Drop(healed);
    for (PlayerController* unit : units) CheckTarget(unit);
}

void HealController::CheckTarget(PlayerController* unit) {
    const Skill* skill = SummonerController::GetSkillByType(Skill::Type::Heal);
    const bool isInside = skill && PlayerController::TargetIsInRange(FigureSpacing::DrawnPosition(unit->object),
                                                                     object->Position(), skill->effectRadius);
    HealTarget* healed = Helper::FindByMember(healTargets, &HealTarget::target, unit);
    if (healed && !isInside) return Drop(HealTarget(*healed));
    if (!isInside) return;
    if (!healed) healed = &healTargets.emplace_back(TakeUp(unit));

    const int order = unit->Sprite() ? unit->Sprite()->SortingOrder() : 0;
    PutOn(unit, healed->healAffected, order + MARK_ORDER);
    PutOn(unit, healed->healAffectedLoop, order + LOOP_MARK_ORDER);
}

HealController::HealTarget HealController::TakeUp(PlayerController* unit) const {
    HealTarget healed;
    healed.target = unit;
    healed.isGhostOnHeal = unit->IsGhost();
    healed.healAffected = TakeMark(healAffected, unit);
    healed.healAffectedLoop = TakeMark(healAffectedLoop, unit);
    if (healed.healAffected) healed.healAffected->Alpha(0);
    if (healed.healAffectedLoop) healed.healAffectedLoop->Play("Heal Affected Loop");
    return healed;
}

void HealController::Drop(const HealTarget& healed) {
    ReturnMark(healed.healAffected, healAffectedParent);
    ReturnMark(healed.healAffectedLoop, healAffectedLoopParent);
    std::erase_if(healTargets, [&](const HealTarget& each) { return each.target == healed.target; });
}

void HealController::ReturnMark(AnimatedSprite* mark, Object* parent) {
    if (!mark) return;
    Tween::CancelAll(mark->object);
    mark->Stop();
    mark->Alpha(1);
    mark->object->Parent(parent);
    Helper::SetActive(mark, false);
}

void HealController::OnDisabled() {
    StopAll();
    const std::vector<HealTarget> healed = std::exchange(healTargets, {});
    for (AnimatedSprite* mark : healAffected) ReturnMark(mark, healAffectedParent);
    for (AnimatedSprite* mark : healAffectedLoop) ReturnMark(mark, healAffectedLoopParent);
    if (_healEffectAnim) {
        Tween::CancelAll(_healEffectAnim->object);
        Helper::SetInitialSortingOrder(_healEffectAnim, HEAL_ORDER);
        Helper::SetActive(_healEffectAnim, false);
    }
    for (const HealTarget& each : healed)
        if (each.isGhostOnHeal) onRegen(1);
}
