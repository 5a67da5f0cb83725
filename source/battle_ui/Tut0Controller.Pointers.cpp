// The arrow, the hand that drags or taps, and the sign of a new skill.
#include "battle_ui/Tut0Controller.h"
#include "battle_ui/BattleFingers.h"
#include "battle_ui/SkillTutorial.h"
#include "battle_ui/SummonCard.h"
#include "battle_ui/UiGameComponentController.h"
#include "battle_ui/UiHintController.h"
#include "battlefield/FigureSpacing.h"
#include "battlefield/GameController.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/UiAnimateController.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
#include "units/SummonerController.h"

namespace {
// By PointDir: the rotation of a pointer, and how far it moves back and forth.
constexpr float POINTER_ANGLES[] = {0, 180, 90, -90, 45, -45, 135, -135};
constexpr vec3 POINTER_BOB_OFFSETS[] = {{0, -15, 0}, {0, 15, 0}, {15, 0, 0}, {-15, 0, 0}, {}, {}, {}, {}};
constexpr float POINTER_BOB_SECONDS = 0.5f;
constexpr vec3 TAP_DOT_OFFSET{0, -8, 0};
constexpr float MIN_DOT_SCALE = 0.01f, MIN_POSITION_CHANGE = 0.05f;
constexpr float HAND_Z = -5;
constexpr float DRAG_SECONDS = 1, HAND_FADE_SECONDS = 0.5f;

bool HasMoved(vec3 oldPosition, vec3 newPosition) {
    return glm::distance(vec2(oldPosition), vec2(newPosition)) > MIN_POSITION_CHANGE;
}

void StartBobbing(Object* sprite, vec3 offset) {
    if (offset == vec3{0}) return;
    Tween::MoveLocal(sprite, sprite->LocalPosition() + offset, POINTER_BOB_SECONDS,
                     {.ease = TweenType::easeInQuad, .loopType = TweenType::pingPong});
}
}  // namespace

vec3 Tut0Controller::TargetNOffset::UiPos() const {
    if (const auto* card = target->Get<SummonCard>()) return Helper::zZeroed(card->Pivot() + offset);
    if (const auto* skill = target->Get<UiGameComponentController>())
        return Helper::zZeroed(SkillTutorial::SkillButtonCentre(skill->componentType) + offset);
    return Helper::zZeroed(AddMaths::ToUiPos_IPAD(FigureSpacing::DrawnPosition(target), UISide::Center) + offset);
}

/// Remembers the original sizes and positions of the pointers, and hides them until a step needs them.
void Tut0Controller::PreparePointers() {
    dragTrail->MakePixelPerfect();
    tapDot->MakePixelPerfect();
    dragTrailInitScale = dragTrail->object->LocalScale();
    oriTapDotScale = tapDot->object->LocalScale();
    textPosition = infoLabel->object->LocalPosition();
    dragFinger->object->Get<UiAnimateController>()->Idle("Default");
    DisableSprites();
}

/// Hides all pointers and the text of the lesson, and stops their animations.
void Tut0Controller::DisableSprites() {
    StopAll();
    DisablePointArrow();
    dragFinger->object->Get<UiAnimateController>()->Stop();
    EnableDragFinger(false);
    for (const UIWidget* widget : std::initializer_list<UIWidget*>{dragTrail, newSkillSign, tapDot, infoLabel}) {
        Tween::CancelAll(widget->object);
        widget->object->Active(false);
    }
    tapDot->Depth(dragFinger->Depth() - 1);  // behind the hand
}

void Tut0Controller::ShowText(const char* text) {
    UiHintController::HideCurrent();
    InfoLabel(textPosition, Localized(text));
}
void Tut0Controller::InfoLabel(vec3 position, const std::string& text) {
    infoLabel->text = text;
    infoLabel->object->LocalPosition(position);
    infoLabel->object->Active(true);
}

void Tut0Controller::ClearTargets() {
    pointTarget = nullptr;
    dragToMoveFromTarget.reset();
    dragToMoveToTarget.reset();
}

void Tut0Controller::PointSpriteAtDir(Object* sprite, PointDir direction) {
    Helper::rerotateZ(sprite, POINTER_ANGLES[static_cast<int>(direction)]);
}

// ---- the arrow

/// Shows the arrow at this position. The container stands there, and the arrow moves back and forth inside it.
void Tut0Controller::PointArrow(vec3 position, PointDir direction) {
    Object* arrow = pointArrow->object;
    // Called in each frame while the arrow follows a target. Only places the arrow anew if the target has moved.
    if (HasMoved(pointArrowContainer->LocalPosition(), position)) {
        PointSpriteAtDir(arrow, direction);
        pointArrowContainer->LocalPosition(Helper::zZeroed(position));
    }
    arrow->Active(true);
    if (Tween::IsTweening(arrow)) return;
    arrow->LocalPosition({0, 0, arrow->LocalPosition().z});
    StartBobbing(arrow, POINTER_BOB_OFFSETS[static_cast<int>(direction)]);
}
void Tut0Controller::DisablePointArrow() {
    Tween::CancelAll(pointArrow->object);
    pointArrow->object->Active(false);
}

/// Shows the sign that marks a skill as new. The sign points in this direction, and moves back and forth.
void Tut0Controller::PointNewSkill(vec3 position, PointDir direction) {
    Object* sign = newSkillSign->object;
    if (sign->Active()) return;
    sign->Active(true);
    PointSpriteAtDir(sign, direction);
    sign->LocalPosition(position);
    StartBobbing(sign, POINTER_BOB_OFFSETS[static_cast<int>(direction)]);
}

// ---- the hand

void Tut0Controller::EnableDragFinger(bool isShown) {
    if (!isShown) Tween::CancelAll(dragFinger->object);
    dragFinger->object->Active(isShown);
    dragFinger->Alpha(1);
}
void Tut0Controller::PointDragFinger(vec3 position, PointDir direction) {
    EnableDragFinger(true);
    PointSpriteAtDir(dragFinger->object, direction);
    dragFinger->object->LocalPosition(position);
}
void Tut0Controller::PointDragTrail(vec3 position, PointDir direction) {
    dragTrail->object->Active(true);
    PointSpriteAtDir(dragTrail->object, direction);
    dragTrail->object->LocalPosition(position);
}

/// Shows a hand that drags something from one position to the other, again and again. If there are targets, both
/// positions follow them.
void Tut0Controller::DemonstrateDrag(vec3 fromPosition, vec3 toPosition, std::optional<TargetNOffset> fromTarget,
                                     std::optional<TargetNOffset> toTarget) {
    dragToMoveFrom = fromPosition;
    dragToMoveTo = toPosition;
    dragToMoveFromTarget = fromTarget;
    dragToMoveToTarget = toTarget;
    const bool hasTargets = toTarget.has_value();         // the callers pass both targets or none
    if (hasTargets) pointTargetType = PointType::Finger;  // FollowTargets then moves the hand with them
    StopDragToMovePoint();
    Start(DragToMovePoint());
}

/// Moves the hand from `dragToMoveFrom` to `dragToMoveTo`, again and again, until the sequence is stopped.
Sequence Tut0Controller::DragToMovePoint() {
    const auto setProgress = [this](float progress) {
        dragProgress = progress;
        UpdateHandPosition();
    };
    while (true) {
        // The hand appears.
        PointDragFinger(dragToMoveFrom, PointDir::UP);
        ResetTapDot();
        setProgress(0);
        co_await NextFrame();
        Helper::ChangeSprite(dragFinger, RAISED_HAND_SPRITE);
        co_await Seconds(0.2f);

        // It presses the screen.
        Helper::ChangeSprite(dragFinger, PRESSED_HAND_SPRITE);
        TapDotExpand(/*durationScale=*/1);
        co_await Seconds(0.4f);

        // It drags.
        Tween::Value(dragFinger->object, /*from=*/0, /*to=*/1, DRAG_SECONDS, setProgress);
        co_await Seconds(DRAG_SECONDS);

        // It lets go.
        Helper::ChangeSprite(dragFinger, RAISED_HAND_SPRITE);
        TapDotContract(/*durationScale=*/1);
        co_await Seconds(0.3f);

        // It fades.
        Helper::AlphaTween(dragFinger, 1, 0, HAND_FADE_SECONDS);
        co_await Seconds(HAND_FADE_SECONDS);
    }
}
void Tut0Controller::UpdateHandPosition() {
    vec3 handPosition = glm::mix(dragToMoveFrom, dragToMoveTo, dragProgress);
    handPosition.z = HAND_Z;
    dragFinger->object->LocalPosition(handPosition);
    tapDot->object->LocalPosition(handPosition + TAP_DOT_OFFSET);
}
void Tut0Controller::StopDragToMovePoint() {
    Stop(&Tut0Controller::DragToMovePoint);
    Tween::CancelAll(dragFinger->object);
    dragFinger->Alpha(0);
    Tween::CancelAll(tapDot->object);
    tapDot->object->LocalScale(vec3{MIN_DOT_SCALE});
}

/// Lets the hand tap twice, again and again, until the sequence is stopped.
Sequence Tut0Controller::TapFinger() {
    while (true) {
        dragFinger->Alpha(1);
        for (int i = 0; i < 2; ++i) {
            ResetTapDot();
            Helper::ChangeSprite(dragFinger, RAISED_HAND_SPRITE);
            co_await Seconds(0.1f);
            Helper::ChangeSprite(dragFinger, PRESSED_HAND_SPRITE);
            TapDotExpand(/*durationScale=*/0.5f);
            co_await Seconds(0.2f);
        }
        ResetTapDot();
        Helper::ChangeSprite(dragFinger, RAISED_HAND_SPRITE);
        Helper::AlphaTween(dragFinger, 1, 0, HAND_FADE_SECONDS);
        co_await Seconds(1);
    }
}

// ---- the dot under the fingertip

/// Shows the dot under the fingertip in its smallest size.
void Tut0Controller::ResetTapDot() {
    Object* dot = tapDot->object;
    dot->Active(true);
    Tween::CancelAll(dot);
    tapDot->Alpha(1);
    dot->LocalScale(vec3{MIN_DOT_SCALE});
    dot->LocalPosition(dragFinger->object->LocalPosition() + TAP_DOT_OFFSET);
}
void Tut0Controller::TapDotExpand(float durationScale) {
    Tween::Scale(tapDot->object, oriTapDotScale, 0.4f * durationScale, {.ease = TweenType::easeOutBack});
}
void Tut0Controller::TapDotContract(float durationScale) {
    Tween::Scale(tapDot->object, vec3{MIN_DOT_SCALE}, 0.3f * durationScale, {.ease = TweenType::easeInBack});
}

// ---- moving targets

/// Hides the hand while the player touches the battlefield. Returns true during such a touch.
bool Tut0Controller::ScreenInterrupted() {
    const bool isTouched = Input::PointerHeld() && !BattleFingers::UiCamRaycastHitObj(Input::Pointer());
    if (!isTouched) return false;
    tapDot->Alpha(0);
    EnableDragFinger(false);
    StopDragToMovePoint();
    screenInterrupted = true;
    return true;
}

/// Moves the arrow or the hand of the lesson with its target. There are three cases:
/// - An arrow points at one target (`pointTarget`).
/// - A hand taps on one target (`pointTarget`).
/// - A hand drags something from one target to another (`dragToMoveFromTarget` and `dragToMoveToTarget`).
void Tut0Controller::FollowTargets() {
    const bool isHand = pointTargetType == PointType::Finger;

    // The arrow, or the hand that taps.
    if (pointTarget) {
        const vec3 pointerPosition = TargetNOffset{pointTarget, pointTargetOffsetPos}.UiPos();
        if (isHand) {
            dragFinger->object->Active(true);
            dragFinger->object->LocalPosition(pointerPosition);
            tapDot->object->LocalPosition(pointerPosition + TAP_DOT_OFFSET);
        } else {
            PointArrow(pointerPosition, PointDir::DOWN);
        }
    }

    // The hand that drags.
    const bool isDraggingHand = isHand && dragToMoveToTarget && dragToMoveToTarget->target;
    if (!isDraggingHand) return;
    if (dragToMoveFromTarget && dragToMoveFromTarget->target) dragToMoveFrom = dragToMoveFromTarget->UiPos();
    dragToMoveTo = dragToMoveToTarget->UiPos();
    UpdateHandPosition();

    // A touch hides this hand and sets `screenInterrupted`. This function is not called during such a touch. So if
    // `screenInterrupted` is set here, the touch has ended, and the hand starts again.
    const bool hasTouchEnded = std::exchange(screenInterrupted, false);
    if (!hasTouchEnded) return;
    const SummonerController* summoner = SummonerController::summoner;
    const bool isSummonerOffScreen = summoner && !SummonerController::IsCameraFocused();
    if (isSummonerOffScreen) GameController::CameraFocusTo(summoner->object->Position());  // the camera returns to her
    StopDragToMovePoint();
    Start(DragToMovePoint());
}
