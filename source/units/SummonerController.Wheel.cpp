#include <cmath>
#include <glm/trigonometric.hpp>

#include "battlefield/GameController.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "units/SummonerController.h"

// The ring on the ground around the summoner, and the slots on it where units walk. While closed, the ring is small and
// invisible.

namespace {
constexpr int INITIAL_SLOT_COUNT = 3;
const SummonWheelSettings DEFAULT_WHEEL_SETTINGS{
    .scale = 96, .localPos = {0, 0, 1.5f}, .summonSlotRadius = 12.8f, .summonSlotScale = 96};
constexpr float WHEEL_FADE_SECONDS = 0.3f;
constexpr float WHEEL_ALPHA_FOR_SUMMON = 0.3f, WHEEL_ALPHA_FOR_REPOSITION = 0.7f;
constexpr float WHEEL_TURN_SPEED = 0.5f;  // share of the remaining angle in a second
constexpr float SLOT_TAP_BOX_SIZE = 80;
constexpr int SLOT_HINT_ORDER = 39;
}  // namespace

// ---- slots

const SummonerController::Slots& SummonerController::GetSummonSlots() {
    static const Slots NO_SLOTS;
    return summoner ? summoner->summonSlots : NO_SLOTS;
}

bool SummonerController::HaveSlotsToSummon() {
    return std::ranges::any_of(GetSummonSlots(), [](const auto& slot) { return !slot->isTaken; });
}

/// Adds slots to the summoner's wheel.
void SummonerController::AddNewSummonSlot(int amount) {
    if (!summoner) return;
    Slots& slots = summoner->summonSlots;
    for (int i = 0; i < amount; ++i) {
        auto slot = std::make_unique<SummonSlot>();
        slot->transform = Object::Create("SummonSlot_" + std::to_string(slots.size()), summoner->summonWheel);
        if (slots.size() < summoner->summonSlotSprites.size())
            slot->effectSprite = summoner->summonSlotSprites[slots.size()];
        slots.push_back(std::move(slot));
    }
    summoner->CalculateSummonSlotPositions();
}

const SummonWheelSettings& SummonerController::ActiveWheelSettings() const {
    const SummonWheelSettings* settings =
        Helper::FindByMember(summonWheelSettings, &SummonWheelSettings::useSetting, /*memberValue=*/true);
    return settings ? *settings : DEFAULT_WHEEL_SETTINGS;
}

/// Places the slots on the wheel, with the same distance between them.
void SummonerController::CalculateSummonSlotPositions() {
    if (summonSlots.empty()) return AddNewSummonSlot(INITIAL_SLOT_COUNT);

    const SummonWheelSettings& settings = ActiveWheelSettings();
    summonWheelSize = vec3(settings.scale);
    if (_summonWheelSprite) {
        _summonWheelSprite->object->LocalPosition(settings.localPos);
        _summonWheelSprite->Scale(summonWheelTargetAlpha > 0 ? summonWheelSize : vec3(1));
    }
    for (::Sprite* wheelLight : {levelUpWheelGlow.Get(), levelUpWheelRune.Get()})
        if (wheelLight) wheelLight->Scale(summonWheelSize);

    const float angleBetweenSlots = 2 * glm::pi<float>() / static_cast<float>(summonSlots.size());
    for (std::size_t i = 0; i < summonSlots.size(); ++i) {
        const float slotAngle = angleBetweenSlots * static_cast<float>(i);
        Object* slot = summonSlots[i]->transform;
        slot->LocalPosition(vec3(std::sin(slotAngle), 0, std::cos(slotAngle)) * settings.summonSlotRadius);
        Helper::reposY(slot, 0);
    }
}

/// Calculates the touch areas of the slots.
void SummonerController::SetupSummonSlotsTapBoxes() {
    const float sideLength = AddMaths::UniValue(SLOT_TAP_BOX_SIZE, Const::DESIGN_WIDTH, /*isHorizontal=*/true);
    for (const auto& slot : GetSummonSlots()) {
        const vec3 center = AddMaths::To2dPos(slot->transform->Position());
        slot->screenPos2d = {center.x - sideLength / 2, center.y - sideLength / 2, sideLength, sideLength};
    }
}

/// Turns the wheel slowly, so that the first slot is behind the summoner while she walks.
void SummonerController::RotateSummonWheel() {
    if (!summoner || !summoner->summonWheel || summoner->_isSummoning || !FollowersAreInSummonSlot()) return;
    const std::shared_ptr<PathPoint> destination = CurPathPoint();
    if (!destination || destination == summoner->encounterPoints.back()) return;

    Object* wheel = summoner->summonWheel;
    const vec3 backwards = Helper::DirectionXZ(destination->position, wheel->Position());
    if (backwards == vec3(0)) return;
    const quat targetRotation = LookAlong(backwards);
    wheel->Rotation(GameController::GameStarted()
                        ? glm::slerp(wheel->Rotation(), targetRotation, Time::Delta() * WHEEL_TURN_SPEED)
                        : targetRotation);
}

// ---- opening and closing

/// Opens the summoner's wheel with this opacity, or closes it if `alpha` is 0. `onOpened` runs when the wheel has
/// opened.
void SummonerController::ShowSummonWheel(float alpha, WheelCallback onOpened) {
    if (!summoner || !summoner->_summonWheelSprite) return;
    summoner->canDisplayReposPoints = onOpened == &SummonerController::ShowReposPoints;
    summoner->FadeSummonWheel(alpha, onOpened);
    if (alpha <= 0) summoner->ShowSummonSlotsSprites(false, /*forChosenUnit=*/false, /*isAnimated=*/false, {});
}

/// Fades the wheel while it grows or shrinks.
void SummonerController::FadeSummonWheel(float alpha, WheelCallback onOpened) {
    const auto callOnOpened = [this, onOpened] {
        if (onOpened) (this->*onOpened)();
    };
    if (alpha == summonWheelTargetAlpha) return callOnOpened();
    summonWheelTargetAlpha = alpha;
    if (!onOpened) ShowSummonSlotsSprites(false, /*forChosenUnit=*/false, /*isAnimated=*/true, {});

    AnimatedSprite* wheel = _summonWheelSprite;
    Tween::CancelAll(wheel->object);
    Tween::Value(wheel->object, wheel->Alpha(), alpha, WHEEL_FADE_SECONDS,
                 [wheel](float value) { wheel->Alpha(value); });
    const vec3 targetSize = alpha > 0 ? summonWheelSize : vec3(1);
    if (wheel->Scale() == targetSize) return callOnOpened();
    TweenOptions options;
    options.then = callOnOpened;
    Tween::Value(
        wheel->object, wheel->Scale(), targetSize, WHEEL_FADE_SECONDS, [wheel](vec3 value) { wheel->Scale(value); },
        options);
}

bool SummonerController::SummonWheelIsOpen() {
    const AnimatedSprite* wheel = summoner ? summoner->_summonWheelSprite.Get() : nullptr;
    return wheel && Helper::IsActive(wheel) && wheel->Alpha() > 0;
}
int SummonerController::SummonWheelSO() {
    return summoner && summoner->_summonWheelSprite ? summoner->_summonWheelSprite->SortingOrder() : 0;
}

void SummonerController::ShowSummonUnitComps(bool isShown) {
    ShowSummonWheel(isShown ? WHEEL_ALPHA_FOR_SUMMON : 0);
    ShowGlowAndRune(isShown, /*isAnimated=*/true);
}

/// Opens the wheel for a summon, or closes it.
void SummonerController::CanSummon(bool openWheel) {
    if (!summoner || !summoner->_summonWheelSprite) return;
    // During a fight units can be summoned to any place, so the slots are not shown.
    if (!openWheel || IsEngaged()) {
        ShowSummonWheel(0);
        return ShowSummonUnitComps(openWheel);
    }
    if (!SummonWheelIsOpen()) MainController::PlayAudio_SoundEffect("SFX_SummonCircle_Activated");
    ShowSummonWheel(WHEEL_ALPHA_FOR_SUMMON, &SummonerController::ShowSummonableSlot);
    ShowGlowAndRune(false, /*isAnimated=*/true);
}

bool SummonerController::CanReposition() { return summoner && summoner->canDisplayReposPoints; }
/// Opens the wheel to show the slots to which the selected unit can move, or closes it.
void SummonerController::CanReposition(bool openWheel) {
    if (openWheel) return ShowSummonWheel(WHEEL_ALPHA_FOR_REPOSITION, &SummonerController::ShowReposPoints);
    ShowSummonWheel(0);
    SetChosenToMoveUnit(nullptr);
}

// ---- hints on the slots

void SummonerController::ShowSummonableSlot() {
    ShowSummonSlotsSprites(true, /*forChosenUnit=*/false, /*isAnimated=*/true, "Summonable Slot");
}
void SummonerController::ShowReposPoints() {
    ShowSummonSlotsSprites(true, /*forChosenUnit=*/true, /*isAnimated=*/false, "Select Hint");
}

/// Shows or hides the hints on the slots. Shows them on all free slots, or with `forChosenUnit` on all slots except
/// that of the selected unit.
void SummonerController::ShowSummonSlotsSprites(bool isShown, bool forChosenUnit, bool isAnimated,
                                                const std::string& clip) {
    const PlayerController* chosenUnit = ChosenUnit();
    for (const auto& slot : summonSlots) {
        AnimatedSprite* slotHint = slot->effectSprite;
        if (!slotHint) continue;
        const bool isHintShown =
            isShown && (forChosenUnit ? chosenUnit && chosenUnit->AssignedSummonSlot() != slot.get() : !slot->isTaken);
        if (!isHintShown && !Helper::IsActive(slotHint)) continue;

        Tween::CancelAll(slotHint->object);
        TweenOptions options;
        if (isHintShown) {
            if (!Helper::IsActive(slotHint)) slotHint->Alpha(0);
            Helper::SetActive(slotHint, true);
            slotHint->Scale(vec3(ActiveWheelSettings().summonSlotScale));
            Helper::SetInitialSortingOrder(slotHint, SLOT_HINT_ORDER);
            slotHint->object->Position(Helper::yZeroed(slot->transform->Position()));
            slotHint->Play(clip);
        } else {
            options.then = [slotHint] { Helper::SetActive(slotHint, false); };
        }
        const float alpha = isHintShown ? 1 : 0;
        if (isAnimated) {
            Tween::Value(
                slotHint->object, slotHint->Alpha(), alpha, WHEEL_FADE_SECONDS,
                [slotHint](float value) { slotHint->Alpha(value); }, options);
        } else {
            slotHint->Alpha(alpha);
            Helper::SetActive(slotHint, isHintShown);
        }
    }
}

/// Called in each frame, because the slots move with the summoner.
void SummonerController::MoveHintsWithSlots() {
    if (isReposingUnits) return;  // meanwhile they show the balls of light
    for (const auto& slot : summonSlots)
        if (slot->effectSprite && Helper::IsActive(slot->effectSprite))
            slot->effectSprite->object->Position(Helper::yZeroed(slot->transform->Position()));
}
