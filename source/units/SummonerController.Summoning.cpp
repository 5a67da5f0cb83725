#include <algorithm>

#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "persistence/SaveDataController.h"
#include "units/SummonerController.h"

// What the summoner does when a unit is summoned, and when a unit changes its slot.

namespace {
/// The unit appears when this part of the light's clip is over.
constexpr float LIGHT_PART_BEFORE_UNIT = 5.0f / 14;
constexpr float LIGHT_BALL_SCALE = 130;
constexpr float TRAIL_LENGTH = 30;            // length of the trail as it is drawn
constexpr vec3 HEIGHT_ABOVE_GROUND{0, 0, 2};  // of the effects that are shown when a unit changes its slot
}  // namespace

bool SummonerController::IsSummoning() { return summoner && summoner->_isSummoning; }

void SummonerController::SummonUnit(PlayerController* unit) {
    if (!summoner) return;
    // If another unit is still being summoned, that unit appears at once.
    if (PlayerController* previousUnit = summoner->unitBeingSummoned)
        previousUnit->Start(previousUnit->Summoned(/*joinDelay=*/0));
    summoner->summoning.Stop();
    summoner->unitBeingSummoned = unit;
    summoner->summoning = summoner->Start(summoner->Summon(unit));
}

/// Plays the summoner's casting clip and makes the unit appear. Then the summoner fights on or walks on.
Sequence SummonerController::Summon(Ref<PlayerController> unit) {
    Hold holdSummoning(this, _isSummoning);  // _isSummoning is true until this sequence ends

    // The summoner stops what she is doing. In the states None and UseSkill she is busy, for example with an attack.
    const bool wasAttacking = IsBattling();
    const State stateBefore = CurrentState();
    const bool wasBusy = stateBefore == State::None || stateBefore == State::UseSkill;
    CurrentState(State::None);  // now she is busy with the summon
    StopBattleSequence();

    // She casts, and the unit appears. The summon ends when her effects and the unit's own clip have ended.
    const auto [secondsToAppear, effectSecondsAfterwards] = PlaySummonEffects(unit->life.summonPos);
    const float unitClipSeconds = unit->Sprite() ? unit->Sprite()->ClipLength(STR_SUMMON) : 0;
    const float secondsAfterwards = std::max(effectSecondsAfterwards, unitClipSeconds);
    co_await Seconds(secondsToAppear);
    unitBeingSummoned = nullptr;
    unit->Start(unit->Summoned(/*joinDelay=*/secondsAfterwards));  // the unit appears
    co_await Seconds(secondsAfterwards);

    HideSummonEffects();
    Helper::PlayOnce(figure, STR_IDLE);
    CanMove(false);  // until WalkToPathPoint lets her walk on

    // She returns to her former state. If she was busy then, she begins something new: she fights (Idle) or walks.
    const bool isInFight = wasAttacking || IsEngaged();
    if (wasBusy)
        CurrentState(isInFight ? State::Idle : State::WalkWithSummoner);
    else
        CurrentState(stateBefore);
    SaveDataController::UseStaticTrigger("Summon_" + unit->ClassName());  // explains a new class to the player
}

/// Shows a sprite and plays a clip from the start. Returns its length in seconds, or 0 if the template has no such
/// sprite or clip.
float SummonerController::ShowAndPlay(AnimatedSprite* sprite, const std::string& clip) {
    Helper::SetActive(sprite, true);
    return sprite && sprite->Play(clip) ? sprite->ClipLength(clip) : 0;
}

/// Plays the summoner's casting clip, and the effects where the unit appears: a light, and a circle on the ground.
/// Returns two times in seconds: first until the unit appears, and then from that moment until the summon ends.
std::pair<float, float> SummonerController::PlaySummonEffects(vec3 position) {
    for (AnimatedSprite* effect : {summonEffect.Get(), summonGround.Get()})
        if (effect) effect->object->Position(Helper::yZeroed(position));

    // The unit appears while the light is still shining.
    const float lightSeconds = ShowAndPlay(summonEffect, "Summon");
    const float secondsToAppear = lightSeconds * LIGHT_PART_BEFORE_UNIT;

    // After that, the summon goes on until the other two clips have ended. If they are short, a minimum applies.
    const float longerClipSeconds =
        std::max(ShowAndPlay(figure, STR_SUMMON), ShowAndPlay(summonGround, "Summon Ground"));
    const float restOfLongerClip = longerClipSeconds - secondsToAppear;
    const float minSecondsAfterwards = lightSeconds;
    return {secondsToAppear, std::max(restOfLongerClip, minSecondsAfterwards)};
}

/// Plays the effects of a summon for a unit that gains a level.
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

/// Moves a unit to another slot, one of the places around the summoner. If that slot is taken, the two units change
/// places. Shows a ball of light at both slots and a trail between them.
Sequence SummonerController::Repos(Ref<PlayerController> unit, Ref<SummonSlot> slot) {
    Hold reposing(this, isReposingUnits);  // isReposingUnits is true until this sequence ends
    MainController::PlayAudio_SoundEffect("SFX_Unit_Swap");
    const vec3 startPosition = Helper::yZeroed(unit->object->Position()),
               targetPosition = Helper::yZeroed(slot->transform->Position());

    // The balls of light. Each is drawn in front of the living unit in its slot, if there is one.
    const PlayerController* otherUnit = UnitWithSummonSlot(slot, /*except=*/unit);
    const Ref<AnimatedSprite> oldSlotMark = unit->life.summonSlot ? unit->life.summonSlot->effectSprite : nullptr;
    const Ref<AnimatedSprite> newSlotMark = slot->effectSprite;
    const float ballSeconds = ShowLightBall(oldSlotMark, startPosition, unit);
    ShowLightBall(newSlotMark, targetPosition + HEIGHT_ABOVE_GROUND, otherUnit);

    // The trail. HitEffect plays it on the sprite that also shows hits. Here this sprite is called `swapTrail`.
    const float trailSeconds = HitEffect("Trail", /*isOnGround=*/true);
    if (swapTrail) {
        // Turn the trail towards the new slot and stretch it, so that it reaches from one slot to the other. At the
        // scale PIXEL_PERFECT it has its original length.
        swapTrail->object->Rotation(LookAlong(Helper::DirectionXZ(startPosition, targetPosition)));
        swapTrail->object->Position(startPosition +
                                    2.0f * HEIGHT_ABOVE_GROUND);  // a bit higher than the balls of light
        Helper::rescaleY(swapTrail.Get(),
                         glm::distance(startPosition, targetPosition) / TRAIL_LENGTH * ::Sprite::PIXEL_PERFECT);
    }
    co_await Seconds(trailSeconds);

    // The trail has ended: the units appear in their new slots.
    Helper::SetActive(swapTrail, false);
    if (swapTrail) swapTrail->object->LocalEulerAngles(vec3(0));
    unit->Reposition(slot, /*moveInstantly=*/true);
    co_await Seconds(Helper::Abs(ballSeconds - trailSeconds));  // the balls of light last longer than the trail

    Helper::SetActive(oldSlotMark, false);
    Helper::SetActive(newSlotMark, false);
    if (CanReposition()) ShowReposPoints();  // the wheel still shows the slots
}

/// Shows a ball of light where a unit leaves or enters a slot. For this, the mark of the slot plays another clip. If
/// `unit` is not null, the light is drawn in front of this unit. Returns the length of the clip in seconds.
float SummonerController::ShowLightBall(AnimatedSprite* slotMark, vec3 position, const PlayerController* unit) {
    if (!slotMark) return 0;
    Tween::CancelAll(slotMark->object);
    slotMark->Alpha(1);
    slotMark->Scale(vec3(LIGHT_BALL_SCALE));
    if (unit && unit->Sprite()) Helper::SetInitialSortingOrder(slotMark, unit->Sprite()->SortingOrder() + 1);
    slotMark->object->Position(position);
    return ShowAndPlay(slotMark, "Light Ball");
}
