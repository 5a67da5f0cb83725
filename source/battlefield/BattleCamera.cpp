#include "battlefield/BattleCamera.h"

#include <algorithm>

#include "battlefield/GameController.h"
#include "battlefield/MapPanController.h"
#include "battlefield/Permit.h"
#include "battlefield/SceneInfoController.h"
#include "battlefield/Values.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "units/SummonerController.h"

namespace {
constexpr float UNITS_PER_DESIGN_PIXEL = 0.25f;
// The camera follows the summoner again REST_SECONDS after the last touch. If the player has only tapped and she has
// left the screen, it does so after TAP_SECONDS.
constexpr float REST_SECONDS = 3, TAP_SECONDS = 0.5f;
constexpr float FOLLOW_SPEED = 2;
constexpr float RETURN_SECONDS = 0.7f, NEAR_ENOUGH = 2;
/// How far from the centre the summoner counts as visible, as a part of the way to the edge. The stars cover the upper
/// edge.
constexpr vec2 IN_SIGHT{0.5f, 0.25f};
constexpr float PINCH_SPEED = 0.3f, LEAST_PINCH = 2;  // pixels
constexpr float LOOKS_AROUND = 120;                   // pixels
constexpr float WIDE_SCREEN = 1.4f;

/// Returns the centre nearest to the wanted one at which a view of twice this half size stays inside the limits. If the
/// limits are too narrow for the view, it is aligned with one of them.
float Centre(float wanted, float lower, float upper, float half) {
    return Helper::Clamp(wanted, lower + half, upper - half);
}

/// Whether the screen is probably that of a phone. The camera stays nearer there, or small things would be too small.
bool IsPhoneLike() {
    const bool isFullHd = Screen::Width() == 1920 && Screen::Height() == 1080;
    return Instant::aspectRatioRev() > WIDE_SCREEN && !isFullHd;
}
}  // namespace

BattleCamera::BattleCamera() : camera(Camera::Main()), resizing(Screen::onResized.Listen([this] { FitScreen(); })) {}

vec3 BattleCamera::Place() const { return camera ? camera->object->LocalPosition() : vec3(0, HEIGHT, 0); }
void BattleCamera::Place(vec3 place) {
    if (camera) camera->object->LocalPosition(place);
}

// ---- limits of the view

vec3 BattleCamera::CameraFocusPos(vec3 focusPos) const {
    const GameController* game = GameController::gameController;
    if (!game || !camera) return {focusPos.x, HEIGHT, focusPos.z};
    const float halfH = camera->orthographicSize, halfW = halfH * Instant::aspectRatioRev();
    // Buttons cover the lower edge of the screen, so the view may reach a little below the ground.
    const bool hasButtons = GameController::GameState() != GameController::State::Fade;
    const float below = hasButtons ? Values::CameraFocusExtra() * minZoomPerc() : 0;

    float x = focusPos.x, z = focusPos.z;
    const SceneInfoData::LockMap& lock = SceneInfoController::LockMap();
    if (lock.isLock) {
        const Rect& limit = lock.lockLimitRect;  // upper left corner in units, size in design pixels
        const float width = limit.width * UNITS_PER_DESIGN_PIXEL, height = limit.height * UNITS_PER_DESIGN_PIXEL;
        if (width > 0) x = Centre(x, limit.x, limit.x + width, halfW);
        if (height > 0) z = Centre(z, limit.y - height - below, limit.y, halfH);
    }
    x = Centre(x, game->TopLeftX(), -game->TopLeftX() + beyond, halfW);
    z = Centre(z, -game->TopLeftZ() - below, game->TopLeftZ(), halfH);
    return {x, HEIGHT, z};
}

vec3 BattleCamera::Within(vec3 way) const { return CameraFocusPos(Place() + way) - CameraFocusPos(Place()); }

bool BattleCamera::IsCameraFocused(vec3 position, vec2 margin) const {
    const vec3 pixel = AddMaths::To2dPos(position);
    const float width = static_cast<float>(Screen::Width()), height = static_cast<float>(Screen::Height());
    return pixel.x >= margin.x && pixel.x <= width - margin.x && pixel.y >= margin.y && pixel.y <= height;
}

bool BattleCamera::AllowCameraMove() const {
    const SceneInfoData::LockMap& lock = SceneInfoController::LockMap();
    const bool isHeld = lock.isLock && lock.lockLimitRect.width <= 0 && lock.lockLimitRect.height <= 0;
    return _allowCameraMove && !isHeld;
}

bool BattleCamera::IsTaken() const {
    return MapPanController::MapIsPanning() || CamIsFocusingTo() || GameController::ShowsResult();
}
bool BattleCamera::StopCamMove() const { return !AllowCameraMove() || isPinched || IsTaken(); }

// ---- automatic movement

void BattleCamera::FocusCamera() { Place(CameraFocusPos(Place())); }

void BattleCamera::StartAt(vec3 summonerPosition) {
    MainController::UpdateCamOrthoSize(maxZoomPerc() * Instant::CamOrthoSizeOri);
    Place(CameraFocusPos(summonerPosition));
}

void BattleCamera::ReturnToSummoner() {
    const SummonerController* summoner = SummonerController::summoner;
    if (!summoner || glm::distance(Place(), CameraFocusPos(summoner->object->Position())) < NEAR_ENOUGH) return;
    CameraFocusTo(summoner->object->Position(), RETURN_SECONDS, {}, 0);
}

void BattleCamera::Follow() {
    if (!_cameraIsAutoFocus) {
        if (isPinched) LoseFocus();
        cameraLoseFocusTimer -= Time::Delta();
        const bool hasWalkedOut = !isLookingAround && !SummonerController::IsCameraFocused();
        _cameraIsAutoFocus = cameraLoseFocusTimer <= (hasWalkedOut ? REST_SECONDS - TAP_SECONDS : 0);
        if (!_cameraIsAutoFocus) return;
        isLookingAround = false;
        if (HasLostSummoner()) ReturnToSummoner();
        return;
    }
    const SummonerController* summoner = SummonerController::summoner;
    if (summoner && summoner->IsWalkingWithSummoner() && !CamIsFocusingTo()) FocusCameraOnSummoner();
}

bool BattleCamera::HasLostSummoner() const {
    const SummonerController* summoner = SummonerController::summoner;
    if (!camera || !summoner || IsTaken() || !Permit::Allows(Permit::Act::FollowSummoner)) return false;
    const vec3 her = summoner->object->Position(), away = glm::abs(CameraFocusPos(her) - Place());
    const float halfH = camera->orthographicSize;
    return away.x > IN_SIGHT.x * halfH * Instant::aspectRatioRev() || away.z > IN_SIGHT.y * halfH ||
           !SummonerController::IsCameraFocused();
}

void BattleCamera::FocusCameraOnSummoner() {
    if (!Permit::Allows(Permit::Act::FollowSummoner)) return;
    const vec3 target = CameraFocusPos(SummonerController::summoner->object->Position());
    Place(Slerp(Place(), target, std::min(FOLLOW_SPEED * Time::Delta(), 1.0f)));
}

int BattleCamera::CameraFocusTo(vec3 focusPos, float seconds, TweenOptions options, float stay) {
    GameController* game = GameController::gameController;
    if (!camera || !game) return Tween::NONE;
    if (options.ease == TweenType::notUsed) options.ease = TweenType::easeOutQuad;
    focusingUntil = Time::Now() + seconds + stay;
    // Each step calculates the goal again, because the player may resize the window on the way. A movement that has
    // been replaced by another leaves the camera alone, but its tween still completes: a lesson may wait for that.
    const auto step = [this, glide = ++lastGlide, from = Place(), focusPos](float part) {
        if (glide == lastGlide) Place(CameraFocusPos(glm::mix(from, CameraFocusPos(focusPos), part)));
    };
    return Tween::Value(game, 0, 1, seconds, step, std::move(options));
}

bool BattleCamera::CamIsFocusingTo() const { return Time::Now() < focusingUntil; }
void BattleCamera::CamNotFocusingTo() {
    focusingUntil = Time::Now();
    ++lastGlide;  // the current movement stops where it is
}

// ---- touch control

void BattleCamera::LoseFocus() {
    _cameraIsAutoFocus = false;
    cameraLoseFocusTimer = REST_SECONDS;
}
void BattleCamera::cameraIsAutoFocus(bool isAutoFocus) {
    if (!isAutoFocus) return LoseFocus();
    _cameraIsAutoFocus = true;
    isLookingAround = false;
}

void BattleCamera::RememberPlace() { cameraOriPos = Place(); }

void BattleCamera::MoveCamera(vec2 dragStart, vec2 dragMove) {
    if (!camera || StopCamMove()) return;
    const vec2 way = dragStart - dragMove;
    isLookingAround = isLookingAround || way != vec2(0);
    if (glm::length(way) >= LOOKS_AROUND) onLookedAround();
    Place(CameraFocusPos(cameraOriPos + vec3(way.x, 0, way.y) / camera->PixelsPerUnit()));
}

void BattleCamera::OnPinch(const Pinch& pinch) {
    if (pinch.phase == Pinch::Phase::Ended) isPinched = false;
    if (!camera || !_allowCameraScroll || IsTaken()) return;
    if (pinch.phase == Pinch::Phase::Started) isPinched = isLookingAround = true;
    if (pinch.phase == Pinch::Phase::Updated) PinchUpdate(pinch.change);
    FocusCamera();
}

void BattleCamera::PinchUpdate(float gapChange) {
    if (std::abs(gapChange) < LEAST_PINCH) return;
    Size(camera->orthographicSize - PINCH_SPEED * gapChange);
}

void BattleCamera::Size(float size) {
    MainController::UpdateCamOrthoSize(
        std::clamp(size, minZoomPerc() * Instant::CamOrthoSizeOri, maxZoomPerc() * Instant::CamOrthoSizeOri));
}

void BattleCamera::FitScreen() {
    if (!camera) return;
    Size(camera->orthographicSize);
    const SummonerController* summoner = SummonerController::summoner;
    Place(CameraFocusPos(summoner && !IsTaken() ? summoner->object->Position() : Place()));
}

float BattleCamera::minZoomPerc() { return IsPhoneLike() ? 0.6f : 0.8f; }
float BattleCamera::maxZoomPerc() { return IsPhoneLike() ? 0.8f : 1.0f; }
