#pragma once

#include <vector>

#include "engine/Engine.h"

class EnemyController;
class Sprite;

/// Pips above an enemy that show how many more taps it can take.
class NudgeBar : public Behaviour {
public:
    /// Connects the bar to the enemy that is its parent.
    void Init();
    /// Shows one pip for each tap that the enemy can take.
    void InitNudgeBar(EnemyController* enemy);
    /// Fades the used pips. They stay visible to show the progress.
    void UpdateNudgeBar(EnemyController* enemy);

    void OnDisabled() override;

private:
    std::vector<Ref<Sprite>> barSprites;  // from left to right
    Ref<EnemyController> enemyController;
    DESCRIBE(NudgeBar, (), barSprites)
};
