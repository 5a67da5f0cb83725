#include <algorithm>

#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "persistence/SaveDataController.h"
#include "units/SummonerController.h"

// What the summoner does when a unit is summoned, and when a unit changes its slot.

namespace {
/// The share of the light effect after which the unit appears.
constexpr float UNIT_APPEARS_AFTER_LIGHT_SHARE = 5.0f / 14;
constexpr float LIGHT_BALL_SCALE = 130;
constexpr float TRAIL_LENGTH = 30;  // length of the trail as it is drawn
constexpr vec3 FEET_OFFSET{0, 0, 2};
}  // namespace

bool SummonerController::IsSummoning() { return summoner && summoner->_isSummoning; }

void SummonerController::SummonUnit(PlayerController* unit) {
    if (!summoner) return;
    // A new summon interrupts the present one. The unit that has already been paid for appears at once.
    if (PlayerController* previousUnit = summoner->unitBeingSummoned) previousUnit->Start(previousUnit->Summoned(0));
    summoner->summoning.Stop();
    summoner->unitBeingSummoned = unit;
    summoner->summoning = summoner->Start(summoner->Summon(unit));
}

/// Plays the summoner's summoning clip and makes the unit appear. Afterwards she returns to her former state.
Sequence SummonerController::Summon(Ref<PlayerController> unit) {
    Hold holdSummoning(this, _isSummoning);
    const bool wasBattling = IsBattling();
    const State stateBefore = CurrentState();
    CurrentState(State::None);
    StopBattleSequence();

    const auto [secondsToAppear, effectSeconds] = PlaySummonEffects(unit->life.summonPos);
    const float remainingSeconds = std::max(effectSeconds, unit->Sprite() ? unit->Sprite()->ClipLength(STR_SUMMON) : 0);
    co_await Seconds(secondsToAppear);

    unitBeingSummoned = nullptr;
    unit->Start(unit->Summoned(remainingSeconds));
    co_await Seconds(remainingSeconds);

    HideSummonEffects();
    Helper::PlayOnce(figure, STR_IDLE);
    CanMove(false);
    // The sequence that was running before the summon has ended. She may have drawn her weapon since then, or put it
    // away.
    const bool sequenceWasRunning = stateBefore == State::None || stateBefore == State::UseSkill;
    const State idleOrWalking = wasBattling || IsEngaged() ? State::Idle : State::WalkWithSummoner;
    CurrentState(sequenceWasRunning ? idleOrWalking : stateBefore);
    SaveDataController::UseStaticTrigger("Summon_" + unit->ClassName());
}

/// Shows a sprite and plays a clip from the start. Returns its length in seconds, or 0 if the template has no such
/// sprite or clip.
float SummonerController::ShowAndPlay(AnimatedSprite* sprite, const std::string& clip) {
    Helper::SetActive(sprite, true);
    return sprite && sprite->Play(clip) ? sprite->ClipLength(clip) : 0;
}

/// Returns the seconds until the unit appears, and the seconds from then until all effects have ended.
std::pair<float, float> SummonerController::PlaySummonEffects(vec3 position) {
    for (AnimatedSprite* effect : {summonEffect.Get(), summonGround.Get()})
        if (effect) effect->object->Position(Helper::yZeroed(position));
    const float lightSeconds = ShowAndPlay(summonEffect, "Summon");
    const float secondsToAppear = lightSeconds * UNIT_APPEARS_AFTER_LIGHT_SHARE;
    const float longestClipSeconds =
        std::max(ShowAndPlay(figure, STR_SUMMON), ShowAndPlay(summonGround, "Summon Ground"));
    return {secondsToAppear, std::max(longestClipSeconds - secondsToAppear, lightSeconds)};
}

void SummonerController::ShowLevelUpEffects(vec3 position, int sortingOrder) {
    PlaySummonEffects(position);
    Helper::SetInitialSortingOrder(summonEffect, sortingOrder);
}

void SummonerController::HideSummonEffects() {
    Helper::SetInheritSortingOrder(summonEffect, 1);
    Helper::SetActive(summonEffect, false);
    Helper::SetActive(summonGround, false);
}

const std::vector<UnitCategory>& SummonerController::SummonedCategory() {
    static const std::vector<UnitCategory> NONE;
    return summoner ? summoner->_summonedCategory : NONE;
}
void SummonerController::AddSummonedCategory(UnitCategory category) {
    if (summoner) Helper::AddOnce(summoner->_summonedCategory, category);
}

// ---- changing slots

void SummonerController::ReposUnit(PlayerController* unit, SummonSlot* slot) {
    if (summoner && unit && slot) summoner->Start(summoner->Repos(unit, slot));
}

/// Moves a unit to another slot. Shows a ball of light at both slots and a trail between them.
Sequence SummonerController::Repos(Ref<PlayerController> unit, Ref<SummonSlot> slot) {
    Hold reposing(this, isReposingUnits);
    MainController::PlayAudio_SoundEffect("SFX_Unit_Swap");
    const vec3 startPosition = Helper::yZeroed(unit->object->Position()),
               targetPosition = Helper::yZeroed(slot->transform->Position());
    const PlayerController* otherUnit = UnitWithSummonSlot(slot, unit);
    const Ref<AnimatedSprite> oldSlotHint = unit->life.summonSlot ? unit->life.summonSlot->effectSprite : nullptr;
    const Ref<AnimatedSprite> newSlotHint = slot->effectSprite;
    const float ballSeconds = ShowLightBall(oldSlotHint, startPosition, unit);
    ShowLightBall(newSlotHint, targetPosition + FEET_OFFSET, otherUnit);
    const float trailSeconds = HitEffect("Trail", /*isOnGround=*/true);
    if (swapTrail) {
        swapTrail->object->Rotation(LookAlong(Helper::DirectionXZ(startPosition, targetPosition)));
        swapTrail->object->Position(startPosition + 2.0f * FEET_OFFSET);
        Helper::rescaleY(swapTrail.Get(),
                         glm::distance(startPosition, targetPosition) / TRAIL_LENGTH * ::Sprite::PIXEL_PERFECT);
    }
    co_await Seconds(trailSeconds);

    Helper::SetActive(swapTrail, false);
    if (swapTrail) swapTrail->object->LocalEulerAngles(vec3(0));
    unit->Reposition(slot, /*moveInstantly=*/true);
    co_await Seconds(Helper::Abs(ballSeconds - trailSeconds));

    Helper::SetActive(oldSlotHint, false);
    Helper::SetActive(newSlotHint, false);
    if (CanReposition()) ShowReposPoints();  // the wheel still shows the slots
}

/// Shows a ball of light in front of the unit at this position. Returns the length of its clip in seconds.
float SummonerController::ShowLightBall(AnimatedSprite* hint, vec3 position, const PlayerController* unit) {
    if (!hint) return 0;
    Tween::CancelAll(hint->object);
    hint->Alpha(1);
    hint->Scale(vec3(LIGHT_BALL_SCALE));
    if (unit && unit->Sprite()) Helper::SetInitialSortingOrder(hint, unit->Sprite()->SortingOrder() + 1);
    hint->object->Position(position);
    return ShowAndPlay(hint, "Light Ball");
}
