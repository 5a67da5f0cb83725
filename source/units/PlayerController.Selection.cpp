#include <algorithm>

#include "battle_ui/Tut0Controller.h"
#include "battle_ui/Tut1Controller.h"
#include "battlefield/FingerHit.h"
#include "battlefield/GameController.h"
#include "battlefield/RangeLineController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"

namespace {
constexpr float RANGE_ALPHA = 0.2f, RANGE_ALPHA_FOR_ORDERS = 0.7f;

/// The first two tutorials teach selecting step by step. Each step that has been done, or undone, leads to another.
void FollowTutorials(const PlayerController* chosen) {
    const auto move = [](Tut0Type from, Tut0Type to) {
        if (!Tut0Controller::TutIsOpen(from)) return false;
        Tut0Controller::InitTut(to);
        return true;
    };
    if (!chosen) {
        move(Tut0Type::PointAtEmptySlot, Tut0Type::PointAtAvailableUnit) ||
            move(Tut0Type::PointAtDragToTargetPoint, Tut0Type::PointAtDragToMovePoint);
        if (Tut1Controller::TutIsOpen(Tut1Type::PointAtLevelUpCard)) {
            Tut1Controller::CancelTweening();
            Tut1Controller::InitTut(Tut1Type::PointAtAvailableUnit);
        }
        return;
    }
    move(Tut0Type::PointAtAvailableUnit, Tut0Type::PointAtEmptySlot) ||
        move(Tut0Type::PointAtDragToMovePoint, Tut0Type::PointAtDragToTargetPoint);
    if (!chosen->IsSummoner() && Tut1Controller::TutIsOpen(Tut1Type::PointAtAvailableUnit)) {
        Tut1Controller::Disable();
        Tut1Controller::InitTut(Tut1Type::PointAtLevelUpCard);
    }
}
}  // namespace

Ref<PlayerController> PlayerController::_chosenUnit;

PlayerController* PlayerController::SelectPlayer(vec3 hitPoint) {
    std::vector<PlayerController*> units = enabledFollowers.List();
    for (PlayerController* ghost : ghostFollowers.All()) units.push_back(ghost);
    if (SummonerController::summoner) units.push_back(SummonerController::summoner);
    for (PlayerController* other : UnitController::GetNPCs(false)) units.push_back(other);
    // Who is being sent away takes no more orders.
    std::erase_if(units, [](const PlayerController* unit) -> bool { return unit->life.isDisablingUnit; });
    return Touched<PlayerController>(units, [hitPoint](PlayerController* unit) { return unit->HitBy(hitPoint); });
}

FingerHit PlayerController::HitBy(vec3 finger) const { return {object, {parts.figure, parts.upgradable}, finger}; }

PlayerController* PlayerController::ChosenUnit() { return _chosenUnit; }

void PlayerController::ChosenUnit(PlayerController* unit) {
    if (_chosenUnit == unit) return;
    if (PlayerController* previous = _chosenUnit) {
        previous->EnableChosenUI(false);
        if (previous->parts.rangeLine) previous->parts.rangeLine->CloseLine();
        if (previous->IsSummoner()) SummonerController::ShowUpgradableSign(false, false);
    }
    _chosenUnit = unit;

    const bool canTakeOrders = unit && !unit->IsSummoner() && !unit->IsNPC();
    if (unit) {
        GameController::ShowStartButton(false, true);
        MainController::PlayAudio_SoundEffect("SFX_Tap_SelectUnit");
    } else {
        GameController::ShowStartButton(true, !GameController::HitObj_Enemy());
        if (GameController::CurrentTapState() == GameController::TapState::Reposition)
            GameController::CurrentTapState(GameController::TapState::Normal);
    }
    FollowTutorials(unit);
    if (!unit || !unit->IsNPC())
        SummonerController::ShowMoveRange(canTakeOrders ? RANGE_ALPHA_FOR_ORDERS : RANGE_ALPHA);
}

// ---- what shows on a unit

void PlayerController::EnableChosenUI(bool show) { Helper::SetActive(ChosenUiSprite(), show); }

void PlayerController::EnableMoveTargetSprite(bool show, vec3 position) {
    for (AnimatedSprite* mark : {parts.moveTargetArrow.Get(), parts.moveTargetCircle.Get()}) {
        if (!mark) continue;
        Helper::SetActive(mark, show);
        if (!show) continue;
        mark->object->Position(position);
        Helper::PlayOnce(mark, mark->clip);
    }
}

void PlayerController::DisableAllStateSprites() {
    EnableMoveTargetSprite(false);
    if (parts.rangeLine) parts.rangeLine->CloseLine();
}

void PlayerController::TintMainSprite(Color color, float time) {
    if (Tween::IsTweening(parts.tint)) return;
    const auto fade = [this, color](float part) {
        const auto toWhite = [part](float channel) { return channel + (1 - channel) * part; };
        parts.figure->Color({toWhite(color.r), toWhite(color.g), toWhite(color.b), 1});
    };
    fade(0);
    parts.tint = Tween::Value(parts.figure->object, 0, 1, time, fade);
}
