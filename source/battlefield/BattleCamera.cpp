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
// The time after the last touch until the camera follows the summoner again. The shorter time is for a player who has
// only tapped, while the summoner has left the screen.
constexpr float FOLLOW_SECONDS_AFTER_TOUCH = 3, FOLLOW_SECONDS_AFTER_TAP = 0.5f;
constexpr float CAMERA_FOLLOW_SPEED = 2;
constexpr float CAMERA_RETURN_SECONDS = 0.7f, MIN_CAMERA_RETURN_DISTANCE = 2;
/// While the summoner is in this central part of the view, the camera need not return to her. The numbers are shares of
/// the distance to the edge. The second one is smaller, because stars cover the upper edge of the screen.
constexpr vec2 CENTRAL_VIEW_SHARE{0.5f, 0.25f};
constexpr float ZOOM_PER_PINCH_PIXEL = 0.3f, MIN_PINCH_PIXELS = 2;
constexpr float MIN_LOOK_AROUND_PIXELS = 120;
constexpr float MIN_PHONE_ASPECT = 1.4f;

/// Returns the centre nearest to the wanted one at which the view stays between the limits. If the limits are too
/// narrow for the view, it is aligned with one of them.
float ClampViewCentre(float wantedCentre, float lowerLimit, float upperLimit, float halfViewSize) {
    return Helper::Clamp(wantedCentre, lowerLimit + halfViewSize, upperLimit - halfViewSize);
}

/// Whether the screen is probably that of a phone. The camera stays nearer there, or small things would be too small.
bool IsPhoneLike() {
    const bool isFullHd = Screen::Width() == 1920 && Screen::Height() == 1080;
    return Instant::aspectRatioRev() > MIN_PHONE_ASPECT && !isFullHd;
}
}  // namespace

BattleCamera::BattleCamera()
    : camera(Camera::Main()), resizeSubscription(Screen::onResized.Listen([this] { AdaptToScreenSize(); })) {}

vec3 BattleCamera::CameraPosition() const { return camera ? camera->object->LocalPosition() : vec3(0, HEIGHT, 0); }
void BattleCamera::CameraPosition(vec3 position) {
    if (camera) camera->object->LocalPosition(position);
}

// ---- limits of the view

/// Returns the camera position nearest to `focusPos` at which the player sees only the ground, and nothing beyond its
/// edges. All lengths are in world units. On the screen, x counts to the right, and z counts up.
vec3 BattleCamera::CameraFocusPos(vec3 focusPos) const {
    const GameController* game = GameController::gameController;
    if (!game || !camera) return {focusPos.x, HEIGHT, focusPos.z};

    // Half the size of the view.
    const float widthPerHeight = Instant::aspectRatioRev();
    const float halfHeight = camera->orthographicSize, halfWidth = halfHeight * widthPerHeight;

    // Buttons cover a strip at the lower edge of the screen. Only this strip may lie beyond the edge of the ground.
    const bool hasButtons = GameController::GameState() != GameController::State::Fade;
    const float coveredHeight = hasButtons ? Values::CameraFocusExtra() * minZoomPerc() : 0;

    // Some stages keep the view inside a smaller area for some time.
    float x = focusPos.x, z = focusPos.z;
    const SceneInfoData::LockMap& lock = SceneInfoController::LockMap();
    if (lock.isLock) {
        const Rect& area = lock.lockLimitRect;  // the upper left corner in world units, but the size in design pixels
        const float width = area.width * UNITS_PER_DESIGN_PIXEL, height = area.height * UNITS_PER_DESIGN_PIXEL;
        if (width > 0) x = ClampViewCentre(x, area.x, area.x + width, halfWidth);
        if (height > 0) z = ClampViewCentre(z, area.y - height - coveredHeight, area.y, halfHeight);
    }

    // All stages keep the view on the ground. The middle of the battlefield is at x = 0 and z = 0. On the right, the
    // ground may extend beyond the battlefield.
    const float leftEdge = game->TopLeftX(), rightEdge = -leftEdge + extraWidthOnRight;
    const float upperEdge = game->TopLeftZ(), lowerEdge = -upperEdge - coveredHeight;
    x = ClampViewCentre(x, leftEdge, rightEdge, halfWidth);
    z = ClampViewCentre(z, lowerEdge, upperEdge, halfHeight);
    return {x, HEIGHT, z};
}

vec3 BattleCamera::LimitMovement(vec3 movement) const {
    return CameraFocusPos(CameraPosition() + movement) - CameraFocusPos(CameraPosition());
}

/// Whether a position is on the screen and at least `margin` pixels away from its left, right and upper edges.
bool BattleCamera::IsCameraFocused(vec3 position, vec2 margin) const {
    const vec3 pixel = AddMaths::To2dPos(position);
    const float width = static_cast<float>(Screen::Width()), height = static_cast<float>(Screen::Height());
    return pixel.x >= margin.x && pixel.x <= width - margin.x && pixel.y >= margin.y && pixel.y <= height;
}

bool BattleCamera::AllowCameraMove() const {
    const SceneInfoData::LockMap& lock = SceneInfoController::LockMap();
    const bool isLockedInPlace = lock.isLock && lock.lockLimitRect.width <= 0 && lock.lockLimitRect.height <= 0;
    return _allowCameraMove && !isLockedInPlace;
}

bool BattleCamera::IsMovedByGame() const {
    return MapPanController::MapIsPanning() || CamIsFocusingTo() || GameController::IsShowingResult();
}
/// Whether the player cannot drag the camera at the moment.
bool BattleCamera::StopCamMove() const { return !AllowCameraMove() || isPinched || IsMovedByGame(); }

// ---- automatic movement

/// Moves the camera back if it shows something beyond the edge of the ground.
void BattleCamera::FocusCamera() { CameraPosition(CameraFocusPos(CameraPosition())); }

/// Shows the summoner at the beginning of the stage, zoomed out as far as possible.
void BattleCamera::StartAt(vec3 summonerPosition) {
    MainController::UpdateCamOrthoSize(maxZoomPerc() * Instant::CamOrthoSizeOri);
    CameraPosition(CameraFocusPos(summonerPosition));
}

void BattleCamera::ReturnToSummoner() {
    const SummonerController* summoner = SummonerController::summoner;
    if (!summoner) return;
    const float distance = glm::distance(CameraPosition(), CameraFocusPos(summoner->object->Position()));
    if (distance < MIN_CAMERA_RETURN_DISTANCE) return;
    CameraFocusTo(summoner->object->Position(), CAMERA_RETURN_SECONDS, {}, /*staySeconds=*/0);
}

/// Called in every frame of the fight. Lets the camera follow the summoner while she walks. When the player touches the
/// screen, the camera stops following her for some seconds.
void BattleCamera::Follow() {
    const bool isFollowing = _cameraIsAutoFocus;
    if (isFollowing) {
        const SummonerController* summoner = SummonerController::summoner;
        const bool isWalking = summoner && summoner->IsWalkingWithSummoner();
        if (isWalking && !CamIsFocusingTo()) FocusCameraOnSummoner();
        return;
    }

    // After a touch, the timer counts down from 3 seconds to 0. Then the camera follows the summoner again.
    if (isPinched) StopFollowing();  // the player is still zooming with two fingers, so the timer starts again
    cameraLoseFocusTimer -= Time::Delta();
    const bool isWaitOver = cameraLoseFocusTimer <= 0;

    // If the player has only tapped and cannot see the summoner, the camera waits for only half a second. The timer
    // then still shows 2.5 seconds.
    const bool needsOnlyShortWait = !isLookingAround && !SummonerController::IsCameraFocused();
    const bool isShortWaitOver = cameraLoseFocusTimer <= FOLLOW_SECONDS_AFTER_TOUCH - FOLLOW_SECONDS_AFTER_TAP;

    const bool canFollowAgain = isWaitOver || (needsOnlyShortWait && isShortWaitOver);
    _cameraIsAutoFocus = canFollowAgain;
    if (!canFollowAgain) return;
    isLookingAround = false;
    if (ShouldReturnToSummoner()) ReturnToSummoner();
}

/// Whether the camera must return to the summoner, because she is not on the screen or too far from its centre.
bool BattleCamera::ShouldReturnToSummoner() const {
    const SummonerController* summoner = SummonerController::summoner;
    if (!camera || !summoner || IsMovedByGame()) return false;
    if (!Permit::Allows(Permit::Action::FollowSummoner)) return false;  // a tutorial needs the present view

    const vec3 distanceToGo = glm::abs(CameraFocusPos(summoner->object->Position()) - CameraPosition());
    const float widthPerHeight = Instant::aspectRatioRev();
    const float halfHeight = camera->orthographicSize;
    const bool isFarLeftOrRight = distanceToGo.x > CENTRAL_VIEW_SHARE.x * halfHeight * widthPerHeight;
    const bool isFarAboveOrBelow = distanceToGo.z > CENTRAL_VIEW_SHARE.y * halfHeight;
    const bool isOnScreen = SummonerController::IsCameraFocused();
    return isFarLeftOrRight || isFarAboveOrBelow || !isOnScreen;
}

void BattleCamera::FocusCameraOnSummoner() {
    if (!Permit::Allows(Permit::Action::FollowSummoner)) return;
    const vec3 target = CameraFocusPos(SummonerController::summoner->object->Position());
    CameraPosition(Slerp(CameraPosition(), target, std::min(CAMERA_FOLLOW_SPEED * Time::Delta(), 1.0f)));
}

/// Moves the camera smoothly to `focusPos` and keeps it there for `staySeconds`. Returns the id of the tween, which is
/// the animation that moves the camera.
int BattleCamera::CameraFocusTo(vec3 focusPos, float seconds, TweenOptions options, float staySeconds) {
    GameController* game = GameController::gameController;
    if (!camera || !game) return Tween::NONE;
    if (options.ease == TweenType::notUsed) options.ease = TweenType::easeOutQuad;
    focusEndTime = Time::Now() + seconds + staySeconds;  // until then, the player cannot move the camera

    const int movementId = ++latestMovementId;
    const vec3 startPosition = CameraPosition();
    const auto moveCamera = [this, movementId, startPosition, focusPos](float progress) {
        const bool wasStopped = movementId != latestMovementId;  // for example, because a newer movement has begun
        if (wasStopped) return;

        // CameraFocusPos returns the nearest position at which the player sees only the ground.
        const vec3 goal = CameraFocusPos(focusPos);
        const vec3 positionOnWay = glm::mix(startPosition, goal, progress);
        // If the window has changed its size since the start, the player could see more than the ground on the way. So
        // the position on the way is corrected, too.
        CameraPosition(CameraFocusPos(positionOnWay));
    };
    return Tween::Value(game, 0, 1, seconds, moveCamera, std::move(options));
}

bool BattleCamera::CamIsFocusingTo() const { return Time::Now() < focusEndTime; }
void BattleCamera::CamNotFocusingTo() {
    focusEndTime = Time::Now();
    ++latestMovementId;  // the current movement stops where it is
}

// ---- touch control

void BattleCamera::StopFollowing() {
    _cameraIsAutoFocus = false;
    cameraLoseFocusTimer = FOLLOW_SECONDS_AFTER_TOUCH;
}
void BattleCamera::cameraIsAutoFocus(bool followsSummoner) {
    if (!followsSummoner) return StopFollowing();
    _cameraIsAutoFocus = true;
    isLookingAround = false;
}

/// Called when a finger touches the ground. The position is the starting point for MoveCamera.
void BattleCamera::SavePositionForDrag() { cameraOriPos = CameraPosition(); }

/// Moves the camera as far as the finger has moved since the touch began.
void BattleCamera::MoveCamera(vec2 fingerStart, vec2 fingerNow) {
    const bool isDragForbidden = !camera || StopCamMove();
    if (isDragForbidden) return;
    const vec2 dragPixels = fingerStart - fingerNow;
    isLookingAround = isLookingAround || dragPixels != vec2(0);
    if (glm::length(dragPixels) >= MIN_LOOK_AROUND_PIXELS) onLookedAround();  // a lesson waits for this
    CameraPosition(CameraFocusPos(cameraOriPos + vec3(dragPixels.x, 0, dragPixels.y) / camera->PixelsPerUnit()));
}

void BattleCamera::OnPinch(const Pinch& pinch) {
    if (pinch.phase == Pinch::Phase::Ended) isPinched = false;
    if (!camera || !_allowCameraScroll || IsMovedByGame()) return;
    if (pinch.phase == Pinch::Phase::Started) isPinched = isLookingAround = true;
    if (pinch.phase == Pinch::Phase::Updated) PinchUpdate(pinch.change);
    FocusCamera();
}

void BattleCamera::PinchUpdate(float fingerDistanceChange) {
    if (std::abs(fingerDistanceChange) < MIN_PINCH_PIXELS) return;
    ZoomTo(camera->orthographicSize - ZOOM_PER_PINCH_PIXEL * fingerDistanceChange);
}

void BattleCamera::ZoomTo(float halfHeight) {
    MainController::UpdateCamOrthoSize(
        std::clamp(halfHeight, minZoomPerc() * Instant::CamOrthoSizeOri, maxZoomPerc() * Instant::CamOrthoSizeOri));
}

void BattleCamera::AdaptToScreenSize() {
    if (!camera) return;
    ZoomTo(camera->orthographicSize);
    const SummonerController* summoner = SummonerController::summoner;
    CameraPosition(CameraFocusPos(summoner && !IsMovedByGame() ? summoner->object->Position() : CameraPosition()));
}

float BattleCamera::minZoomPerc() { return IsPhoneLike() ? 0.6f : 0.8f; }
float BattleCamera::maxZoomPerc() { return IsPhoneLike() ? 0.8f : 1.0f; }
