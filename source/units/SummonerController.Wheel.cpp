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
constexpr int SLOTS_AT_FIRST = 3;
const SummonWheelSettings PLAIN_WHEEL{
    .scale = 96, .localPos = {0, 0, 1.5f}, .summonSlotRadius = 12.8f, .summonSlotScale = 96};
constexpr float OPENS_SECONDS = 0.3f;
constexpr float SUMMON_ALPHA = 0.3f, REPOSITION_ALPHA = 0.7f;
constexpr float TURNS_A_SECOND = 0.5f;
constexpr float TAP_BOX = 80;
constexpr int HINT_ORDER = 39;
}  // namespace

// ---- slots

const SummonerController::Slots& SummonerController::GetSummonSlots() {
    static const Slots NONE;
    return summoner ? summoner->summonSlots : NONE;
}

bool SummonerController::HaveSlotsToSummon() {
    return std::ranges::any_of(GetSummonSlots(), [](const auto& slot) { return !slot->isTaken; });
}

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
        Helper::FindByMember(summonWheelSettings, &SummonWheelSettings::useSetting, true);
    return settings ? *settings : PLAIN_WHEEL;
}

void SummonerController::CalculateSummonSlotPositions() {
    if (summonSlots.empty()) return AddNewSummonSlot(SLOTS_AT_FIRST);

    const SummonWheelSettings& settings = ActiveWheelSettings();
    summonWheelSize = vec3(settings.scale);
    if (_summonWheelSprite) {
        _summonWheelSprite->object->LocalPosition(settings.localPos);
        _summonWheelSprite->Scale(summonWheelTargetAlpha > 0 ? summonWheelSize : vec3(1));
    }
    for (::Sprite* light : {levelUpWheelGlow.Get(), levelUpWheelRune.Get()})
        if (light) light->Scale(summonWheelSize);

    const float angle = 2 * glm::pi<float>() / static_cast<float>(summonSlots.size());
    for (std::size_t i = 0; i < summonSlots.size(); ++i) {
        const float turned = angle * static_cast<float>(i);
        Object* slot = summonSlots[i]->transform;
        slot->LocalPosition(vec3(std::sin(turned), 0, std::cos(turned)) * settings.summonSlotRadius);
        Helper::reposY(slot, 0);
    }
}

void SummonerController::SetupSummonSlotsTapBoxes() {
    const float side = AddMaths::UniValue(TAP_BOX, Const::DESIGN_WIDTH, true);
    for (const auto& slot : GetSummonSlots()) {
        const vec3 middle = AddMaths::To2dPos(slot->transform->Position());
        slot->screenPos2d = {middle.x - side / 2, middle.y - side / 2, side, side};
    }
}

void SummonerController::RotateSummonWheel() {
    if (!summoner || !summoner->summonWheel || summoner->_isSummoning || !FollowersAreInSummonSlot()) return;
    const std::shared_ptr<PathPoint> goal = CurPathPoint();
    if (!goal || goal == summoner->encounterPoints.back()) return;

    Object* wheel = summoner->summonWheel;
    const vec3 back = Helper::DirectionXZ(goal->position, wheel->Position());
    if (back == vec3(0)) return;
    const quat wanted = LookAlong(back);
    wheel->Rotation(
        GameController::GameStarted() ? glm::slerp(wheel->Rotation(), wanted, Time::Delta() * TURNS_A_SECOND) : wanted);
}

// ---- opening and closing

void SummonerController::ShowSummonWheel(float alpha, WheelShow then) {
    if (!summoner || !summoner->_summonWheelSprite) return;
    summoner->canDisplayReposPoints = then == &SummonerController::ShowReposPoints;
    summoner->FadeSummonWheel(alpha, then);
    if (alpha <= 0) summoner->ShowSummonSlotsSprites(false, false, false, {});
}

/// Fades the wheel while it grows or shrinks.
void SummonerController::FadeSummonWheel(float alpha, WheelShow then) {
    const auto runThen = [this, then] {
        if (then) (this->*then)();
    };
    if (alpha == summonWheelTargetAlpha) return runThen();
    summonWheelTargetAlpha = alpha;
    if (!then) ShowSummonSlotsSprites(false, false, true, {});

    AnimatedSprite* wheel = _summonWheelSprite;
    Tween::CancelAll(wheel->object);
    Tween::Value(wheel->object, wheel->Alpha(), alpha, OPENS_SECONDS, [wheel](float value) { wheel->Alpha(value); });
    const vec3 size = alpha > 0 ? summonWheelSize : vec3(1);
    if (wheel->Scale() == size) return runThen();
    TweenOptions options;
    options.then = runThen;
    Tween::Value(
        wheel->object, wheel->Scale(), size, OPENS_SECONDS, [wheel](vec3 value) { wheel->Scale(value); }, options);
}

bool SummonerController::SummonWheelIsOpen() {
    const AnimatedSprite* wheel = summoner ? summoner->_summonWheelSprite.Get() : nullptr;
    return wheel && Helper::IsActive(wheel) && wheel->Alpha() > 0;
}
int SummonerController::SummonWheelSO() {
    return summoner && summoner->_summonWheelSprite ? summoner->_summonWheelSprite->SortingOrder() : 0;
}

void SummonerController::ShowSummonUnitComps(bool isShow) {
    ShowSummonWheel(isShow ? SUMMON_ALPHA : 0);
    ShowGlowAndRune(isShow, true);
}

void SummonerController::CanSummon(bool canSummon) {
    if (!summoner || !summoner->_summonWheelSprite) return;
    // During a fight units can be summoned to any place, so the slots are not shown.
    if (!canSummon || IsEngaged()) {
        ShowSummonWheel(0);
        return ShowSummonUnitComps(canSummon);
    }
    if (!SummonWheelIsOpen()) MainController::PlayAudio_SoundEffect("SFX_SummonCircle_Activated");
    ShowSummonWheel(SUMMON_ALPHA, &SummonerController::ShowSummonableSlot);
    ShowGlowAndRune(false, true);
}

bool SummonerController::CanReposition() { return summoner && summoner->canDisplayReposPoints; }
void SummonerController::CanReposition(bool canReposition) {
    if (canReposition) return ShowSummonWheel(REPOSITION_ALPHA, &SummonerController::ShowReposPoints);
    ShowSummonWheel(0);
    SetChosenToMoveUnit(nullptr);
}

// ---- hints on the slots

void SummonerController::ShowSummonableSlot() { ShowSummonSlotsSprites(true, false, true, "Summonable Slot"); }
void SummonerController::ShowReposPoints() { ShowSummonSlotsSprites(true, true, false, "Select Hint"); }

/// Shows a hint on all free slots, or on all slots except the selected unit's own.
void SummonerController::ShowSummonSlotsSprites(bool isShow, bool forChosenUnit, bool fade, const std::string& clip) {
    const PlayerController* chosen = ChosenUnit();
    for (const auto& slot : summonSlots) {
        AnimatedSprite* hint = slot->effectSprite;
        if (!hint) continue;
        const bool shows =
            isShow && (forChosenUnit ? chosen && chosen->AssignedSummonSlot() != slot.get() : !slot->isTaken);
        if (!shows && !Helper::IsActive(hint)) continue;

        Tween::CancelAll(hint->object);
        TweenOptions options;
        if (shows) {
            if (!Helper::IsActive(hint)) hint->Alpha(0);
            Helper::SetActive(hint, true);
            hint->Scale(vec3(ActiveWheelSettings().summonSlotScale));
            Helper::SetInitialSortingOrder(hint, HINT_ORDER);
            hint->object->Position(Helper::yZeroed(slot->transform->Position()));
            hint->Play(clip);
        } else {
            options.then = [hint] { Helper::SetActive(hint, false); };
        }
        const float alpha = shows ? 1 : 0;
        if (fade) {
            Tween::Value(
                hint->object, hint->Alpha(), alpha, OPENS_SECONDS, [hint](float value) { hint->Alpha(value); },
                options);
        } else {
            hint->Alpha(alpha);
            Helper::SetActive(hint, shows);
        }
    }
}

void SummonerController::KeepHintsOnSlots() {
    if (isReposingUnits) return;  // meanwhile they show the balls of light
    for (const auto& slot : summonSlots)
        if (slot->effectSprite && Helper::IsActive(slot->effectSprite))
            slot->effectSprite->object->Position(Helper::yZeroed(slot->transform->Position()));
}
