#pragma once

#include <vector>

#include "engine/Engine.h"

class EnemyController;
class Sprite;

/// Pips above an enemy. They show how many more taps are needed until it comes out of its disguise, or, if it is a
/// trap, until it releases its units.
class NudgeBar : public Behaviour {
public:
    /// Connects the bar to the enemy that is its parent, and shows the pips.
    void Init();
    /// Shows one pip for each tap that is needed.
    void InitNudgeBar(EnemyController* enemy);
    /// Called after each tap. Fades the used pips. They stay visible to show the progress.
    void UpdateNudgeBar(EnemyController* enemy);

    void OnDisabled() override;

private:
    std::vector<Ref<Sprite>> barSprites;  // from left to right
    Ref<EnemyController> enemyController;
    DESCRIBE(NudgeBar, (), barSprites)
};
