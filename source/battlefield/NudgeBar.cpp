#include "battlefield/NudgeBar.h"

#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Sprite.h"

DESCRIBED_BEHAVIOUR(NudgeBar);

namespace {
constexpr float USED_PIP_ALPHA = 0.5f;
}

void NudgeBar::Init() {
    enemyController = object->Parent() ? object->Parent()->Get<EnemyController>() : nullptr;
    if (!enemyController) return;
    Helper::AddOnce(enemyController->OnNudgeHpChanged, this, &NudgeBar::UpdateNudgeBar);
    InitNudgeBar(enemyController);
}

void NudgeBar::InitNudgeBar(EnemyController* enemy) {
    const int remainingTaps = enemy->NudgeHp();
    for (int i = 0; i < static_cast<int>(barSprites.size()); ++i) Helper::SetActive(barSprites[i], i < remainingTaps);
}

/// Called after each tap on an enemy that must be tapped several times. Each pip stands for one tap. Shows those of the
/// remaining taps, and fades those of the taps that are done.
void NudgeBar::UpdateNudgeBar(EnemyController* enemy) {
    const int remainingTaps = enemy->NudgeHp();
    for (int i = 0; i < static_cast<int>(barSprites.size()); ++i) {
        if (i < remainingTaps)
            Helper::SetActive(barSprites[i], true);
        else
            barSprites[i]->Alpha(USED_PIP_ALPHA);
    }
}

void NudgeBar::OnDisabled() {
    if (enemyController) enemyController->OnNudgeHpChanged.Remove(this, &NudgeBar::UpdateNudgeBar);
}
