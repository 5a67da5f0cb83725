#include "battlefield/BattleQueries.h"
#include "battlefield/NudgeBar.h"
#include "battlefield/SortingOrderController.h"
#include "battlefield/TapHereIndicator.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Templates.h"

namespace {
constexpr const char* GROUP_WITHOUT_HINTS = "Group 4 WT";

/// Creates a copy of the hint at the parent's anchor of that name, or at the parent itself if it has no such anchor.
Object* ShowHint(const Object* hintTemplate, Object* parent, std::string_view anchorName) {
    const Object* anchor = parent->Child(anchorName);
    Object* hintObject = hintTemplate ? hintTemplate->Copy((anchor ? anchor : parent)->Position(), parent) : nullptr;
    auto* parentSprites = hintObject ? parent->Get<SortingOrderController>() : nullptr;
    // So that the hint moves with the parent's figure.
    if (parentSprites) parentSprites->AddSprites(hintObject->AllBelow<AnimatedSprite>(Inactive::Include));
    return hintObject;
}

bool NeedsHints(const EnemyController* enemy) {
    return !enemy->AssignedEnemySpawn() || enemy->AssignedEnemySpawn()->name != GROUP_WITHOUT_HINTS;
}
}  // namespace

const Object* ZemHelper::TapHereTemplate() { return Templates::Load("UI/tap_here"); }
const Object* ZemHelper::NudgeBarTemplate() { return Templates::Load("UI/NudgeBar"); }

Object* ZemHelper::ShowFingerTap(Object* parent) { return ShowHint(TapHereTemplate(), parent, "tap_here_anchor"); }

Object* ZemHelper::ShowFingerTap(EnemyController* enemy) {
    Object* hint = NeedsHints(enemy) ? ShowFingerTap(enemy->object) : nullptr;
    if (auto* finger = hint ? hint->Get<TapHereIndicator>() : nullptr) finger->Init(enemy);
    return hint;
}

Object* ZemHelper::ShowNudgeBar(EnemyController* enemy) {
    Object* hint = NeedsHints(enemy) ? ShowHint(NudgeBarTemplate(), enemy->object, "nudge_anchor") : nullptr;
    if (auto* bar = hint ? hint->Get<NudgeBar>() : nullptr) bar->Init();
    return hint;
}
