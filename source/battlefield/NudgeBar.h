#pragma once

#include <vector>

#include "engine/Engine.h"

class EnemyController;
class Sprite;

/// A row of small marks, the pips, above an enemy that the player must tap several times: to uncover its disguise, or
/// to free units from a trap. Shows how many taps are still needed.
class NudgeBar : public Behaviour {
public:
    /// Called when the bar has been created as a child of an enemy. Shows the taps that this enemy needs, and makes the
    /// bar change with each tap.
    void Init();
    /// Shows one small mark (a pip) for each tap that the enemy still needs.
    void InitNudgeBar(EnemyController* enemy);
    /// Called after each tap on the enemy. Makes the small marks of the taps that are done half transparent.
    void UpdateNudgeBar(EnemyController* enemy);

    void OnDisabled() override;

private:
    std::vector<Ref<Sprite>> barSprites;  // the small marks, from left to right; each stands for one tap
    Ref<EnemyController> enemyController;
    DESCRIBE(NudgeBar, (), barSprites)
};
