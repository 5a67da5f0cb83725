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
constexpr vec3 CLOSED_WHEEL_SIZE{1};  // tiny; an open wheel has the scale of its settings
constexpr float WHEEL_FADE_SECONDS = 0.3f;
constexpr float WHEEL_ALPHA_FOR_SUMMON = 0.3f, WHEEL_ALPHA_FOR_REPOSITION = 0.7f;
constexpr float WHEEL_TURN_SPEED = 0.5f;  // share of the remaining angle in a second
constexpr float SLOT_TAP_BOX_SIZE = 80;
constexpr int SLOT_MARK_ORDER = 39;
}  // namespace

// ---- slots

const SummonerController::Slots& SummonerController::GetSummonSlots() {
    static const Slots NO_SLOTS;
    return summoner ? summoner->summonSlots : NO_SLOTS;
}

bool SummonerController::HaveSlotsToSummon() {
    return std::ranges::any_of(GetSummonSlots(), [](const auto& slot) { return !slot->isTaken; });
}

/// Adds slots to the summoner's wheel, and moves the others so that all have the same distance from each other.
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

/// Returns the size and the position of the wheel: those of the first layout with `useSetting`, or default values.
const SummonWheelSettings& SummonerController::ActiveWheelSettings() const {
    const SummonWheelSettings* settings =
        Helper::FindByMember(summonWheelSettings, &SummonWheelSettings::useSetting, /*memberValue=*/true);
    return settings ? *settings : DEFAULT_WHEEL_SETTINGS;
}

/// Places the slots on the wheel, with the same distance between them.
void SummonerController::CalculateSummonSlotPositions() {
    if (summonSlots.empty()) return AddNewSummonSlot(INITIAL_SLOT_COUNT);  // which then calls this function again

    const SummonWheelSettings& settings = ActiveWheelSettings();
    summonWheelSize = vec3(settings.scale);
    if (_summonWheelSprite) {
        _summonWheelSprite->object->LocalPosition(settings.localPos);
        const bool isOpen = summonWheelTargetAlpha > 0;
        _summonWheelSprite->Scale(isOpen ? summonWheelSize : CLOSED_WHEEL_SIZE);
    }
    for (::Sprite* wheelLight : {levelUpWheelGlow.Get(), levelUpWheelRune.Get()})
        if (wheelLight) wheelLight->Scale(summonWheelSize);

    const float angleBetweenSlots = 2 * glm::pi<float>() / static_cast<float>(summonSlots.size());
    for (std::size_t i = 0; i < summonSlots.size(); ++i) {
        const float slotAngle = angleBetweenSlots * static_cast<float>(i);
        Object* slot = summonSlots[i]->transform;
        slot->LocalPosition(vec3(std::sin(slotAngle), 0, std::cos(slotAngle)) * settings.summonSlotRadius);
        Helper::reposY(slot, 0);  // on the ground, even if the wheel is above it
    }
}

/// Calculates the areas on the screen in which touches hit the slots.
void SummonerController::SetupSummonSlotsTapBoxes() {
    const float sideLength = AddMaths::UniValue(SLOT_TAP_BOX_SIZE, Const::DESIGN_WIDTH, /*isHorizontal=*/true);
    for (const auto& slot : GetSummonSlots()) {
        const vec3 center = AddMaths::To2dPos(slot->transform->Position());
        slot->screenPos2d = {center.x - sideLength / 2, center.y - sideLength / 2, sideLength, sideLength};
    }
}

/// Called in each frame while the summoner walks. Turns the wheel slowly, so that the first slot is behind her. The
/// wheel stands still while a unit is on its way to its slot, and on the last part of the path.
void SummonerController::RotateSummonWheel() {
    if (!summoner || !summoner->summonWheel) return;
    if (summoner->_isSummoning || !FollowersAreInSummonSlot()) return;
    const std::shared_ptr<PathPoint> destination = CurPathPoint();
    const bool isLastPartOfPath = destination && destination == summoner->encounterPoints.back();
    if (!destination || isLastPartOfPath) return;

    Object* wheel = summoner->summonWheel;
    const vec3 backwards = Helper::DirectionXZ(destination->position, wheel->Position());  // away from her destination
    if (backwards == vec3(0)) return;
    const quat targetRotation = LookAlong(backwards);
    // Before the battle starts, the wheel turns at once.
    wheel->Rotation(GameController::GameStarted()
                        ? glm::slerp(wheel->Rotation(), targetRotation, Time::Delta() * WHEEL_TURN_SPEED)
                        : targetRotation);
}

// ---- opening and closing

/// Opens the wheel. This is the circle of slots around the summoner, the places where her units walk. `alpha` is the
/// new opacity of the wheel; 0 closes the wheel.
///
/// `onOpened` is the function that then marks some of the slots. ShowSummonableSlot marks those into which the player
/// can summon a unit. ShowReposPoints marks those to which he can send the selected unit. Null marks none.
void SummonerController::ShowSummonWheel(float alpha, WheelCallback onOpened) {
    if (!summoner || !summoner->_summonWheelSprite) return;
    const bool canSendSelectedUnit = onOpened == &SummonerController::ShowReposPoints;
    summoner->canDisplayReposPoints = canSendSelectedUnit;  // if true, a touch on a slot sends the unit there
    summoner->FadeSummonWheel(alpha, onOpened);

    const bool isClosing = alpha <= 0;
    if (isClosing)  // hides all marks
        summoner->ShowSummonSlotsSprites(/*isShown=*/false, /*forSelectedUnit=*/false, /*isAnimated=*/false, {});
}

/// Fades the wheel to this opacity while it grows or shrinks. Then calls `onOpened`, which marks some slots.
void SummonerController::FadeSummonWheel(float alpha, WheelCallback onOpened) {
    const auto callOnOpened = [this, onOpened] {
        if (onOpened) (this->*onOpened)();
    };
    if (alpha == summonWheelTargetAlpha) return callOnOpened();
    summonWheelTargetAlpha = alpha;
    // Only `onOpened` marks slots. Without `onOpened`, no slot should be marked, so hide the marks that are left.
    const bool needsNoMarks = !onOpened;
    if (needsNoMarks) ShowSummonSlotsSprites(false, /*forSelectedUnit=*/false, /*isAnimated=*/true, {});

    AnimatedSprite* wheel = _summonWheelSprite;
    Tween::CancelAll(wheel->object);
    Tween::Value(wheel->object, wheel->Alpha(), alpha, WHEEL_FADE_SECONDS,
                 [wheel](float value) { wheel->Alpha(value); });

    const bool shouldOpen = alpha > 0;
    const vec3 targetSize = shouldOpen ? summonWheelSize : CLOSED_WHEEL_SIZE;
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

/// Opens the wheel and lights it up, or closes it.
void SummonerController::ShowSummonUnitComps(bool isShown) {
    ShowSummonWheel(isShown ? WHEEL_ALPHA_FOR_SUMMON : 0);
    ShowGlowAndRune(isShown, /*isAnimated=*/true);
}

/// Opens or closes the wheel, the circle of unit slots around the summoner. The open wheel marks the free slots, except
/// in a fight, where a summoned unit can appear anywhere.
void SummonerController::ShowWheelForSummon(bool isShown) {
    if (!summoner || !summoner->_summonWheelSprite) return;
    const bool needsNoMarks = !isShown || IsEngaged();
    if (needsNoMarks) {
        // Closing the wheel removes the marks. In a fight, the wheel then opens again.
        ShowSummonWheel(/*alpha=*/0);
        return ShowSummonUnitComps(isShown);
    }

    if (!SummonWheelIsOpen()) MainController::PlayAudio_SoundEffect("SFX_SummonCircle_Activated");
    ShowSummonWheel(WHEEL_ALPHA_FOR_SUMMON, &SummonerController::ShowSummonableSlot);
    ShowGlowAndRune(false, /*isAnimated=*/true);  // the marks replace the light of the wheel
}

bool SummonerController::CanReposition() { return summoner && summoner->canDisplayReposPoints; }
/// Opens the wheel to show the slots to which the selected unit can move, or closes it.
void SummonerController::CanReposition(bool openWheel) {
    if (openWheel) return ShowSummonWheel(WHEEL_ALPHA_FOR_REPOSITION, &SummonerController::ShowReposPoints);
    ShowSummonWheel(0);
    SetChosenToMoveUnit(nullptr);  // the player no longer drags the unit
}

// ---- marks on the slots

void SummonerController::ShowSummonableSlot() {
    ShowSummonSlotsSprites(true, /*forSelectedUnit=*/false, /*isAnimated=*/true, "Summonable Slot");
}
void SummonerController::ShowReposPoints() {
    ShowSummonSlotsSprites(true, /*forSelectedUnit=*/true, /*isAnimated=*/false, "Select Hint");
}

/// Shows or hides the marks on the slots. Marks all free slots, or with `forSelectedUnit` all slots except that of the
/// selected unit. `clip` is the animation of the marks.
void SummonerController::ShowSummonSlotsSprites(bool isShown, bool forSelectedUnit, bool isAnimated,
                                                const std::string& clip) {
    const PlayerController* selectedUnit = ChosenUnit();
    for (const auto& slot : summonSlots) {
        AnimatedSprite* slotMark = slot->effectSprite;
        if (!slotMark) continue;
        const bool canSelectedUnitMoveHere = selectedUnit && slot.get() != selectedUnit->AssignedSummonSlot();
        const bool canBeChosen = forSelectedUnit ? canSelectedUnitMoveHere : !slot->isTaken;
        const bool isMarkShown = isShown && canBeChosen;
        const bool isHiddenAlready = !isMarkShown && !Helper::IsActive(slotMark);
        if (isHiddenAlready) continue;

        Tween::CancelAll(slotMark->object);
        TweenOptions options;
        if (isMarkShown) {
            if (!Helper::IsActive(slotMark)) slotMark->Alpha(0);
            Helper::SetActive(slotMark, true);
            slotMark->Scale(vec3(ActiveWheelSettings().summonSlotScale));
            Helper::SetInitialSortingOrder(slotMark, SLOT_MARK_ORDER);
            slotMark->object->Position(Helper::yZeroed(slot->transform->Position()));
            slotMark->Play(clip);
        } else {
            options.then = [slotMark] { Helper::SetActive(slotMark, false); };  // after it has faded out
        }
        const float alpha = isMarkShown ? 1 : 0;
        if (isAnimated) {
            Tween::Value(
                slotMark->object, slotMark->Alpha(), alpha, WHEEL_FADE_SECONDS,
                [slotMark](float value) { slotMark->Alpha(value); }, options);
        } else {
            slotMark->Alpha(alpha);
            Helper::SetActive(slotMark, isMarkShown);
        }
    }
}

/// Called in each frame. Keeps the marks on their slots, which move with the summoner.
void SummonerController::MoveMarksWithSlots() {
    if (isReposingUnits) return;  // a unit changes its slot, and the same sprites show balls of light
    for (const auto& slot : summonSlots)
        if (slot->effectSprite && Helper::IsActive(slot->effectSprite))
            slot->effectSprite->object->Position(Helper::yZeroed(slot->transform->Position()));
}
