#pragma once

#include <vector>

#include "engine/Engine.h"

class EnemyController;
class Sprite;

/// Pips over an enemy: the taps that it still bears.
class NudgeBar : public Behaviour {
public:
    /// Counts for the enemy on which it hangs.
    void Init();

    void OnDisabled() override;

private:
    void OnNudgeHpChanged(EnemyController* enemy);

    std::vector<Ref<Sprite>> barSprites;  // from left to right
    Ref<EnemyController> enemyController;
    DESCRIBE(NudgeBar, (), barSprites)
};
