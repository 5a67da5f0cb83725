#include "enemies/EnemyController.h"

#include <algorithm>

#include "battlefield/BattleQueries.h"
#include "battlefield/PathPointController.h"
#include "core/Helper.h"
#include "engine/draw/Animator.h"
#include "spells/BaseStaff.h"
#include "things/BushesController.h"

// Enemies that hide in a bush. One bush stands for the whole group.

// ---- revealing a group

void EnemyController::RevealDisguisedEnemy(bool isForced) {
    ResetDisguisedUnit();
    if (components.bushDisguise) {
        const EnemyController* captain = IsCaptain() ? this : Captain();
        BushesController* bush = captain ? captain->components.bushDisguise.Get() : nullptr;
        if (bush && !Helper::IsActive(bush->bushSprite())) return;  // the group has already come out
    }
    if (!isForced && (!IsHidden() || !life.spawn->isActivated)) return;
    if (life.spawn->revealDelay <= 0)
        RevealDisguisedEnemy();
    else if (!life.isRevealDelaying)
        Start(RevealDelayFindTarget());
}

void EnemyController::RevealDisguisedEnemy() {
    onDisguiseRevealed();
    Enemies group{this};
    for (EnemyController* comrade : Comrades())
        if (comrade->IsHidden()) group.push_back(comrade);
    ArrangeInCircle(group);
    for (EnemyController* member : group) member->ComeOutOfDisguise();
}

/// Places the group around the position of its captain. Without a captain the members stay where they are.
void EnemyController::ArrangeInCircle(Enemies group) {
    const auto captain = std::ranges::find_if(group, [](const EnemyController* enemy) { return enemy->IsCaptain(); });
    if (captain == group.end() || group.size() < 2) return;
    std::iter_swap(group.begin(), captain);
    const vec3 centre = group.front()->object->Position();
    const auto positions = PathPointController::CirclePositions(static_cast<int>(group.size()), centre);
    for (std::size_t i = 0; i < group.size(); ++i) {
        group[i]->object->Position(positions[i]);
        group[i]->OffsetPos(positions[i] - positions.front());
        group[i]->UpdateSortingOrder();
    }
}

void EnemyController::ComeOutOfDisguise() {
    HideDisguise();
    IsBattling(false);
    FindTarget();
    if (components.spellStaff) components.spellStaff->StopAll();
    IsCastingSpell(false);
}

Sequence EnemyController::RevealDelayFindTarget() {
    {
        Hold revealing(this, life.isRevealDelaying);
        Enemies group = Comrades();
        group.insert(group.begin(), this);
        for (EnemyController* member : group) {
            member->HideDisguise();
            member->CurrentState(State::Idle);
        }
        ArrangeInCircle(group);
        co_await Seconds(life.spawn->revealDelay);
    }
    IsBattling(false);
    FindTarget();
    for (EnemyController* comrade : Comrades()) {
        comrade->IsBattling(false);
        comrade->FindTarget();
    }
}

void EnemyController::HideDisguise() {
    if (figure) figure->Alpha(1);
    if (components.bushDisguise) components.bushDisguise->BushSpread();
    ResetDisguisedUnit();
}

void EnemyController::ResetDisguisedUnit() {
    RemoveTapHints();
    NudgeHp(maxNudgeHp);
    life.alreadyReveal = true;
}

/// Reveals an enemy that was called by a retreating one, and lets it attack.
void EnemyController::RetreatRevealFindTarget() {
    if (!life.isRevealing) Start(RetreatRevealFindTarget_c());
}

Sequence EnemyController::RetreatRevealFindTarget_c() {
    Hold revealing(this, life.isRevealing);
    CurrentState(State::None);
    if (HasClip("Reveal")) {
        PlayAnim("Reveal", false);
        co_await Seconds(ClipLength("Reveal"));
    }
    FindTarget();
}

// ---- taps

int EnemyController::NudgeHp() {
    if (life.nudgeHp == EnemyLife::NOT_TAPPED) life.nudgeHp = maxNudgeHp;
    return life.nudgeHp;
}

void EnemyController::NudgeHp(int remainingTaps) {
    life.nudgeHp = remainingTaps;
    OnNudgeHpChanged(this);
}

void EnemyController::NudgeDisguisedEnemy() {
    if (!HasSpawnMode(EnemySpawnMode::Disguised)) return;
    if (!life.spawn->isActivated) {
        if (combatType != CombatType::Trap) ShakeBush(true);  // the taps do not count yet, but the bush moves
        return;
    }
    if (NudgeHp() <= 1) return RevealDisguisedEnemy(attackType == AttackType::Melee);
    NudgeHp(NudgeHp() - 1);
    if (combatType != CombatType::Trap) ShakeBush(true);
}

/// Shakes the enemy's own bush. If that is hidden, shakes the captain's bush.
void EnemyController::ShakeBush(bool withFallingLeaves) {
    if (!components.bushDisguise) return;
    BushesController* bush = components.bushDisguise;
    if (!Helper::IsActive(bush->bushSprite())) {
        const EnemyController* captain = Captain();
        bush = captain ? captain->components.bushDisguise.Get() : nullptr;
    }
    if (bush) bush->BushTap(withFallingLeaves);
}

void EnemyController::ShowTapHints() {
    if (!components.bushDisguise || !Helper::IsActive(components.bushDisguise->bushSprite()) || life.alreadyReveal ||
        life.showTapGO)
        return;
    life.showTapGO = ZemHelper::ShowFingerTap(this);
    life.nudgeBar = ZemHelper::ShowNudgeBar(this);
}

void EnemyController::RemoveTapHints() {
    for (Object* hint : {life.showTapGO.Get(), life.nudgeBar.Get()})
        if (hint) hint->Destroy();
    life.showTapGO = nullptr;
    life.nudgeBar = nullptr;
}
