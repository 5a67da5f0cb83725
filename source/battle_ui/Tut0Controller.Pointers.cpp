// The arrow, the hand that drags or taps, and the sign of a new skill.
#include "battle_ui/Tut0Controller.h"
#include "battle_ui/BattleFingers.h"
#include "battle_ui/SkillTutorial.h"
#include "battle_ui/SummonCard.h"
#include "battle_ui/UiGameComponentController.h"
#include "battle_ui/UiHintController.h"
#include "battlefield/ElbowRoom.h"
#include "battlefield/GameController.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/LocalizationManager.h"
#include "core/UiAnimateController.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "units/SummonerController.h"

namespace {
constexpr float ANGLES[] = {0, 180, 90, -90, 45, -45, 135, -135};
constexpr vec3 BOBS[] = {{0, -15, 0}, {0, 15, 0}, {15, 0, 0}, {-15, 0, 0}, {}, {}, {}, {}};
constexpr float HAND_BOBS_FOR = 0.5f;
constexpr vec3 tapDotOffset{0, -8, 0};
constexpr float NEARLY_NOTHING = 0.01f, SAME_PLACE = 0.05f;
constexpr float HAND_Z = -5;

bool IsElsewhere(vec3 a, vec3 b) { return glm::distance(vec2(a), vec2(b)) > SAME_PLACE; }

void Bob(Object* sprite, vec3 way) {
    if (way == vec3{0}) return;
    Tween::MoveLocal(sprite, sprite->LocalPosition() + way, HAND_BOBS_FOR,
                     Instant::HashLoop(TweenType::easeInQuad, TweenType::pingPong));
}
}  // namespace

vec3 Tut0Controller::TargetNOffset::UiPos() const {
    if (const auto* card = target->Get<SummonCard>()) return Helper::zZeroed(card->Pivot() + offset);
    if (const auto* skill = target->Get<UiGameComponentController>())
        return Helper::zZeroed(SkillTutorial::SkillButtonPlace(skill->componentType) + offset);
    return Helper::zZeroed(AddMaths::ToUiPos_IPAD(FigureSpacing::DrawnPosition(target), UISide::Center) + offset);
}

void Tut0Controller::PreparePointers() {
    dragTrail->MakePixelPerfect();
    tapDot->MakePixelPerfect();
    dragTrailInitScale = dragTrail->object->LocalScale();
    oriTapDotScale = tapDot->object->LocalScale();
    wordsPlace = infoLabel->object->LocalPosition();
    dragFinger->object->Get<UiAnimateController>()->Idle("Default");
    DisableSprites();
}

void Tut0Controller::DisableSprites() {
    StopAll();
    DisablePointArrow();
    dragFinger->object->Get<UiAnimateController>()->Stop();
    EnableDragFinger(false);
    for (const UIWidget* part : std::initializer_list<UIWidget*>{dragTrail, newSkillSign, tapDot, infoLabel}) {
        Tween::CancelAll(part->object);
        part->object->Active(false);
    }
    tapDot->Depth(dragFinger->Depth() - 1);
}

void Tut0Controller::Say(const char* words) {
    UiHintController::GiveWay();
    InfoLabel(wordsPlace, Localized(words));
}
void Tut0Controller::InfoLabel(vec3 position, const std::string& text) {
    infoLabel->text = text;
    infoLabel->object->LocalPosition(position);
    infoLabel->object->Active(true);
}

void Tut0Controller::ForgetTargets() {
    pointTarget = nullptr;
    dragToMoveFromTarget.reset();
    dragToMoveToTarget.reset();
}

void Tut0Controller::PointSpriteAtDir(Object* sprite, PointDir dir) {
    Helper::rerotateZ(sprite, ANGLES[static_cast<int>(dir)]);
}

// ---- the arrow

void Tut0Controller::PointArrow(vec3 position, PointDir dir) {
    Object* arrow = pointArrow->object;
    if (IsElsewhere(pointArrowContainer->LocalPosition(), position)) {
        PointSpriteAtDir(arrow, dir);
        pointArrowContainer->LocalPosition(Helper::zZeroed(position));
    }
    arrow->Active(true);
    if (Tween::IsTweening(arrow)) return;
    arrow->LocalPosition({0, 0, arrow->LocalPosition().z});
    Bob(arrow, BOBS[static_cast<int>(dir)]);
}
void Tut0Controller::DisablePointArrow() {
    Tween::CancelAll(pointArrow->object);
    pointArrow->object->Active(false);
}

void Tut0Controller::PointNewSkill(vec3 position, PointDir dir) {
    Object* sign = newSkillSign->object;
    if (sign->Active()) return;
    sign->Active(true);
    PointSpriteAtDir(sign, dir);
    sign->LocalPosition(position);
    Bob(sign, BOBS[static_cast<int>(dir)]);
}

// ---- the hand

void Tut0Controller::EnableDragFinger(bool isShown) {
    if (!isShown) Tween::CancelAll(dragFinger->object);
    dragFinger->object->Active(isShown);
    dragFinger->Alpha(1);
}
void Tut0Controller::PointDragFinger(vec3 position, PointDir dir) {
    EnableDragFinger(true);
    PointSpriteAtDir(dragFinger->object, dir);
    dragFinger->object->LocalPosition(position);
}
void Tut0Controller::PointDragTrail(vec3 position, PointDir dir) {
    dragTrail->object->Active(true);
    PointSpriteAtDir(dragTrail->object, dir);
    dragTrail->object->LocalPosition(position);
}

void Tut0Controller::Demonstrate(vec3 from, vec3 to, std::optional<TargetNOffset> toTarget,
                                 std::optional<TargetNOffset> fromTarget) {
    dragToMoveFrom = from;
    dragToMoveTo = to;
    dragToMoveFromTarget = fromTarget;
    dragToMoveToTarget = toTarget;
    if (toTarget) pointTargetType = PointType::Finger;
    StopDragToMovePoint();
    Start(DragToMovePoint());
}

Sequence Tut0Controller::DragToMovePoint() {
    const auto drag = [this](float part) {
        dragged = part;
        PlaceDraggingHand();
    };
    while (true) {
        PointDragFinger(dragToMoveFrom, PointDir::UP);
        ResetTapDot();
        drag(0);
        co_await NextFrame();
        Helper::ChangeSprite(dragFinger, RAISED);
        co_await Seconds(0.2f);

        Helper::ChangeSprite(dragFinger, PRESSED);
        TapDotExpand(1);
        co_await Seconds(0.4f);

        Tween::Value(dragFinger->object, 0, 1, 1, drag);
        co_await Seconds(1);

        Helper::ChangeSprite(dragFinger, RAISED);
        TapDotContract(1);
        co_await Seconds(0.3f);

        Helper::AlphaTween(dragFinger, 1, 0, 0.5f);
        co_await Seconds(0.5f);
    }
}
void Tut0Controller::PlaceDraggingHand() {
    vec3 place = glm::mix(dragToMoveFrom, dragToMoveTo, dragged);
    place.z = HAND_Z;
    dragFinger->object->LocalPosition(place);
    tapDot->object->LocalPosition(place + tapDotOffset);
}
void Tut0Controller::StopDragToMovePoint() {
    Stop(&Tut0Controller::DragToMovePoint);
    Tween::CancelAll(dragFinger->object);
    dragFinger->Alpha(0);
    Tween::CancelAll(tapDot->object);
    tapDot->object->LocalScale(vec3{NEARLY_NOTHING});
}

Sequence Tut0Controller::TapFinger() {
    while (true) {
        dragFinger->Alpha(1);
        for (int i = 0; i < 2; ++i) {
            ResetTapDot();
            Helper::ChangeSprite(dragFinger, RAISED);
            co_await Seconds(0.1f);
            Helper::ChangeSprite(dragFinger, PRESSED);
            TapDotExpand(0.5f);
            co_await Seconds(0.2f);
        }
        ResetTapDot();
        Helper::ChangeSprite(dragFinger, RAISED);
        Helper::AlphaTween(dragFinger, 1, 0, 0.5f);
        co_await Seconds(1);
    }
}

// ---- the dot under the fingertip

void Tut0Controller::ResetTapDot() {
    Object* dot = tapDot->object;
    dot->Active(true);
    Tween::CancelAll(dot);
    tapDot->Alpha(1);
    dot->LocalScale(vec3{NEARLY_NOTHING});
    dot->LocalPosition(dragFinger->object->LocalPosition() + tapDotOffset);
}
void Tut0Controller::TapDotExpand(float time) {
    Tween::Scale(tapDot->object, oriTapDotScale, 0.4f * time, Instant::Hash(TweenType::easeOutBack));
}
void Tut0Controller::TapDotContract(float time) {
    Tween::Scale(tapDot->object, vec3{NEARLY_NOTHING}, 0.3f * time, Instant::Hash(TweenType::easeInBack));
}

// ---- moving targets

bool Tut0Controller::ScreenInterrupted() {
    if (!Input::PointerHeld() || BattleFingers::UiCamRaycastHitObj(Input::Pointer())) return false;
    tapDot->Alpha(0);
    EnableDragFinger(false);
    StopDragToMovePoint();
    screenInterrupted = true;
    return true;
}

void Tut0Controller::FollowTargets() {
    if (pointTarget) {
        const vec3 place = TargetNOffset{pointTarget, pointTargetOffsetPos}.UiPos();
        if (pointTargetType == PointType::Finger) {
            // Does not change the alpha of the hand, because TapFinger fades it.
            dragFinger->object->Active(true);
            dragFinger->object->LocalPosition(place);
            tapDot->object->LocalPosition(place + tapDotOffset);
        } else {
            PointArrow(place, PointDir::DOWN);
        }
    }
    const bool hasEnd = dragToMoveToTarget && dragToMoveToTarget->target;
    if (!hasEnd || pointTargetType != PointType::Finger) return;
    if (dragToMoveFromTarget && dragToMoveFromTarget->target) dragToMoveFrom = dragToMoveFromTarget->UiPos();
    dragToMoveTo = dragToMoveToTarget->UiPos();
    PlaceDraggingHand();
    if (!std::exchange(screenInterrupted, false)) return;
    // The player may have dragged the map away from the targets.
    const SummonerController* summoner = SummonerController::summoner;
    if (summoner && !SummonerController::IsCameraFocused()) GameController::CameraFocusTo(summoner->object->Position());
    StopDragToMovePoint();
    Start(DragToMovePoint());
}
