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

/// Plays the summoner's summoning clip and makes the unit appear. Afterwards she walks or fights on.
Sequence SummonerController::Summon(Ref<PlayerController> unit) {
    Hold holdSummoning(this, _isSummoning);  // _isSummoning is true until this sequence ends
    const bool wasAttacking = IsBattling();
    const State stateBefore = CurrentState();
    CurrentState(State::None);
    StopBattleSequence();

    const auto [secondsToAppear, effectSeconds] = PlaySummonEffects(unit->life.summonPos);
    // The summon ends when the effects and the unit's own clip have ended.
    const float remainingSeconds = std::max(effectSeconds, unit->Sprite() ? unit->Sprite()->ClipLength(STR_SUMMON) : 0);
    co_await Seconds(secondsToAppear);

    unitBeingSummoned = nullptr;
    unit->Start(unit->Summoned(/*joinDelay=*/remainingSeconds));  // the unit appears
    co_await Seconds(remainingSeconds);

    HideSummonEffects();
    Helper::PlayOnce(figure, STR_IDLE);
    CanMove(false);  // until WalkToPathPoint lets her walk on

    // An interrupted action, such as an attack, does not continue.
    const bool hasInterruptedAction = stateBefore == State::None || stateBefore == State::UseSkill;
    const bool isInFight = wasAttacking || IsEngaged();
    const State fightOrWalk = isInFight ? State::Idle : State::WalkWithSummoner;
    CurrentState(hasInterruptedAction ? fightOrWalk : stateBefore);
    SaveDataController::UseStaticTrigger("Summon_" + unit->ClassName());  // explains a new class to the player
}

/// Shows a sprite and plays a clip from the start. Returns its length in seconds, or 0 if the template has no such
/// sprite or clip.
float SummonerController::ShowAndPlay(AnimatedSprite* sprite, const std::string& clip) {
    Helper::SetActive(sprite, true);
    return sprite && sprite->Play(clip) ? sprite->ClipLength(clip) : 0;
}

/// Plays the summoner's casting clip, and the light in which the unit appears. Returns the seconds until the unit
/// appears, and the seconds for which the summon goes on after that: long enough for all effects to end.
std::pair<float, float> SummonerController::PlaySummonEffects(vec3 position) {
    for (AnimatedSprite* effect : {summonEffect.Get(), summonGround.Get()})
        if (effect) effect->object->Position(Helper::yZeroed(position));

    const float lightSeconds = ShowAndPlay(summonEffect, "Summon");
    const float secondsToAppear = lightSeconds * LIGHT_PART_BEFORE_UNIT;
    const float longerClipSeconds =
        std::max(ShowAndPlay(figure, STR_SUMMON), ShowAndPlay(summonGround, "Summon Ground"));
    const float clipSecondsAfterwards = longerClipSeconds - secondsToAppear;
    return {secondsToAppear, std::max(clipSecondsAfterwards, lightSeconds)};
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
