#include "enemies/EnemyController.h"

#include <algorithm>

#include "battlefield/BattleQueries.h"
#include "battlefield/PathPointController.h"
#include "core/Helper.h"
#include "engine/draw/Animator.h"
#include "spells/BaseStaff.h"
#include "things/BushesController.h"

// Enemies that hide in a bush. In a group with the spawn mode Disguised, only the captain's bush is shown.

// ---- revealing a group

/// Reveals the enemy's group, which attacks after its `revealDelay`. If `isForced` is false, the enemy must still be
/// hidden, and a trigger must have activated its group.
void EnemyController::RevealDisguisedEnemy(bool isForced) {
    ResetDisguisedUnit();  // removes the hints that ask for taps
    if (components.bushDisguise) {
        // Only the bush of the group's leader, the captain, is shown. This bush disappears when the group comes out.
        const EnemyController* captain = IsCaptain() ? this : Captain();
        BushesController* groupBush = captain ? captain->components.bushDisguise.Get() : nullptr;
        const bool hasGroupComeOut = groupBush && !Helper::IsActive(groupBush->bushSprite());
        if (hasGroupComeOut) return;
    }

    const bool canBeRevealed = isForced || (IsHidden() && life.spawn->isActivated);
    if (!canBeRevealed) return;
    if (life.spawn->revealDelay <= 0)
        RevealDisguisedEnemy();  // the next function: the group attacks at once
    else if (!life.isRevealDelaying)
        Start(RevealDelayFindTarget());
}

/// Reveals the enemy's group and lets it attack at once. There are no conditions.
void EnemyController::RevealDisguisedEnemy() {
    onDisguiseRevealed();
    Enemies group{this};
    for (EnemyController* comrade : Comrades())
        if (comrade->IsHidden()) group.push_back(comrade);
    ArrangeInCircle(group);
    for (EnemyController* member : group) member->ComeOutOfDisguise();
}

/// Places the members in a circle around the position of their captain. Without a captain they stay where they are.
void EnemyController::ArrangeInCircle(Enemies group) {
    const auto captain = std::ranges::find_if(group, [](const EnemyController* enemy) { return enemy->IsCaptain(); });
    if (captain == group.end() || group.size() < 2) return;
    std::iter_swap(group.begin(), captain);
    const vec3 centre = group.front()->object->Position();
    const auto positions = PathPointController::CirclePositions(static_cast<int>(group.size()), centre);
    for (std::size_t i = 0; i < group.size(); ++i) {
        group[i]->object->Position(positions[i]);
        group[i]->OffsetPos(positions[i] - positions.front());  // relative to the captain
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

/// Reveals the enemy's group, and lets the group attack after its `revealDelay`.
Sequence EnemyController::RevealDelayFindTarget() {
    {
        Hold revealing(this, life.isRevealDelaying);  // isRevealDelaying is true until the end of this block
        Enemies group = Comrades();
        group.insert(group.begin(), this);
        for (EnemyController* member : group) {
            member->HideDisguise();  // the member comes out of its bush
            member->CurrentState(State::Idle);
        }
        ArrangeInCircle(group);
        co_await Seconds(life.spawn->revealDelay);
    }
    // Some members may already be fighting. Now all choose a target anew.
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

/// Removes the hints that ask the player to tap the disguise, and resets the number of taps.
void EnemyController::ResetDisguisedUnit() {
    RemoveTapHints();
    NudgeHp(maxNudgeHp);
    life.alreadyReveal = true;
}

/// Called for an enemy that a retreating enemy has called for help. Lets it appear and attack.
void EnemyController::RetreatRevealFindTarget() {
    if (!life.isRevealing) Start(RetreatRevealFindTarget_c());
}

/// Lets an enemy appear that a retreating enemy has called for help. Plays its "Reveal" clip, if it has one, and then
/// lets it attack.
Sequence EnemyController::RetreatRevealFindTarget_c() {
    Hold revealing(this, life.isRevealing);  // isRevealing is true until this sequence ends
    CurrentState(State::None);
    if (HasClip("Reveal")) {
        PlayAnim("Reveal", /*startsAtRandomFrame=*/false);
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

/// Called when the player taps a disguised enemy. Counts the tap, and shakes the bush in which the enemy hides. The
/// last tap reveals the whole group.
void EnemyController::NudgeDisguisedEnemy() {
    if (!HasSpawnMode(EnemySpawnMode::Disguised)) return;
    const bool hidesInBush = combatType != CombatType::Trap;

    // Taps do not count before the group has been activated by an event of the stage.
    if (!life.spawn->isActivated) {
        if (hidesInBush) ShakeBush(/*withFallingLeaves=*/true);
        return;
    }

    const int neededTaps = NudgeHp();
    const bool isLastTap = neededTaps <= 1;
    if (isLastTap) {
        // `isForced` only matters for an enemy that is already visible. Normally, the tapped enemy is still hidden.
        const bool isForced = attackType == AttackType::Melee;
        return RevealDisguisedEnemy(isForced);
    }
    NudgeHp(neededTaps - 1);
    if (hidesInBush) ShakeBush(/*withFallingLeaves=*/true);
}

/// Shakes the enemy's own bush, or the captain's bush if only that one is shown.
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
