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
    /// As many pips as the enemy bears taps.
    void InitNudgeBar(EnemyController* enemy);
    /// Used ones stay, so that one sees how far it is.
    void UpdateNudgeBar(EnemyController* enemy);

    void OnDisabled() override;

private:
    std::vector<Ref<Sprite>> barSprites;  // from left to right
    Ref<EnemyController> enemyController;
    DESCRIBE(NudgeBar, (), barSprites)
};
