#include <algorithm>

#include "battlefield/FingerHit.h"
#include "battlefield/Intent.h"
#include "battlefield/RangeLineController.h"
#include "core/Helper.h"
#include "engine/draw/Animator.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"

/// Returns the character that a touch at this point selects, or null.
PlayerController* PlayerController::SelectPlayer(vec3 hitPoint) {
    std::vector<PlayerController*> units = enabledFollowers.List();
    for (PlayerController* ghost : ghostFollowers.All()) units.push_back(ghost);
    if (SummonerController::summoner) units.push_back(SummonerController::summoner);
    for (PlayerController* npc : UnitController::GetNPCs(/*withoutTowers=*/false)) units.push_back(npc);
    // Units that are being dismissed cannot be selected.
    std::erase_if(units, [](const PlayerController* unit) -> bool { return unit->life.isDisablingUnit; });
    // Of several touched figures, this returns the one that the touch hits best.
    return FindTouched<PlayerController>(units,
                                         [hitPoint](PlayerController* unit) { return unit->HitByTouch(hitPoint); });
}

FingerHit PlayerController::HitByTouch(vec3 touchPoint) const {
    return {object, {figure, parts.upgradableSign}, touchPoint};
}

PlayerController* PlayerController::ChosenUnit() { return Intent::Current().unit; }

void PlayerController::ChosenUnit(PlayerController* unit) {
    if (unit == ChosenUnit()) return;
    unit ? Intent::Current({.kind = Intent::Kind::Order, .unit = unit}) : Intent::Current({});
}

// ---- markers and tints

/// Shows or hides the mark on the ground below the selected unit.
void PlayerController::EnableChosenUI(bool show) { Helper::SetActive(ChosenUiSprite(), show); }

/// Shows or hides the arrow and the circle at the point to which the unit is sent.
void PlayerController::EnableMoveTargetSprite(bool show, vec3 position) {
    for (AnimatedSprite* marker : {parts.moveTargetArrow.Get(), parts.moveTargetCircle.Get()}) {
        if (!marker) continue;
        Helper::SetActive(marker, show);
        if (!show) continue;
        marker->object->Position(position);
        Helper::PlayOnce(marker, marker->clip);  // the marker's default clip
    }
}

void PlayerController::DisableAllStateSprites() {
    EnableMoveTargetSprite(false);
    if (parts.rangeLine) parts.rangeLine->CloseLine();
}

/// Flashes the figure in a colour, which fades away within `seconds`. Does nothing while another flash is running.
void PlayerController::TintMainSprite(Color color, float seconds) {
    if (Tween::IsTweening(parts.tintTween)) return;
    // White leaves the figure as it is. So the flash ends when its colour has become white.
    const auto setWhiteShare = [this, color](float whiteShare) {
        const auto toWhite = [whiteShare](float channel) { return channel + (1 - channel) * whiteShare; };
        figure->Color({toWhite(color.r), toWhite(color.g), toWhite(color.b), 1});
    };
    setWhiteShare(0);
    parts.tintTween = Tween::Value(figure->object, 0, 1, seconds, setWhiteShare);
}
void PlayerController::CancelTintMainSprite() {
    Tween::Cancel(parts.tintTween);
    figure->Color({});
}
