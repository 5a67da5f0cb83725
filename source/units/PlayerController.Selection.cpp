#include <algorithm>

#include "battlefield/FingerHit.h"
#include "battlefield/Intent.h"
#include "battlefield/RangeLineController.h"
#include "core/Helper.h"
#include "engine/draw/Animator.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"

PlayerController* PlayerController::SelectPlayer(vec3 hitPoint) {
    std::vector<PlayerController*> units = enabledFollowers.List();
    for (PlayerController* ghost : ghostFollowers.All()) units.push_back(ghost);
    if (SummonerController::summoner) units.push_back(SummonerController::summoner);
    for (PlayerController* other : UnitController::GetNPCs(false)) units.push_back(other);
    // Units that are being dismissed cannot be selected.
    std::erase_if(units, [](const PlayerController* unit) -> bool { return unit->life.isDisablingUnit; });
    return FindTouched<PlayerController>(units, [hitPoint](PlayerController* unit) { return unit->HitBy(hitPoint); });
}

FingerHit PlayerController::HitBy(vec3 finger) const { return {object, {figure, parts.upgradable}, finger}; }

PlayerController* PlayerController::ChosenUnit() { return Intent::Current().unit; }

void PlayerController::ChosenUnit(PlayerController* unit) {
    if (unit == ChosenUnit()) return;
    unit ? Intent::Current({.kind = Intent::Kind::Order, .unit = unit}) : Intent::Current({});
}

// ---- markers and tints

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
        figure->Color({toWhite(color.r), toWhite(color.g), toWhite(color.b), 1});
    };
    fade(0);
    parts.tint = Tween::Value(figure->object, 0, 1, time, fade);
}
void PlayerController::CancelTintMainSprite() {
    Tween::Cancel(parts.tint);
    figure->Color({});
}
