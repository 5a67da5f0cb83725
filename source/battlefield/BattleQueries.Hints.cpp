#include "battlefield/BattleQueries.h"
#include "battlefield/NudgeBar.h"
#include "battlefield/SortingOrderController.h"
#include "battlefield/TapHereIndicator.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Templates.h"

namespace {
constexpr const char* GROUP_WITHOUT_HINTS = "Group 4 WT";

/// Shows a copy of a hint, such as a tapping finger, over the parent: at its child named `anchorName`, or at the
/// parent's own position if there is no such child. Returns the copy, or null without a template.
Object* ShowHint(const Object* hintTemplate, Object* parent, std::string_view anchorName) {
    if (!hintTemplate) return nullptr;
    const Object* anchor = parent->Child(anchorName);
    const vec3 position = (anchor ? anchor : parent)->Position();
    Object* hint = hintTemplate->Copy(position, parent);
    // The hint joins the sprites of the parent's figure, so that both are drawn and moved together.
    if (auto* figureSprites = parent->Get<SortingOrderController>())
        figureSprites->AddSprites(hint->AllBelow<AnimatedSprite>(Inactive::Include));
    return hint;
}

bool NeedsHints(const EnemyController* enemy) {
    return !enemy->AssignedEnemySpawn() || enemy->AssignedEnemySpawn()->name != GROUP_WITHOUT_HINTS;
}
}  // namespace

/// The templates of the two hints for enemies that the player has to tap: a tapping finger, and a NudgeBar, whose pips
/// count the taps.
const Object* ZemHelper::TapHereTemplate() { return Templates::Load("UI/tap_here"); }
const Object* ZemHelper::NudgeBarTemplate() { return Templates::Load("UI/NudgeBar"); }

Object* ZemHelper::ShowFingerTap(Object* parent) { return ShowHint(TapHereTemplate(), parent, "tap_here_anchor"); }

/// Shows a finger that taps on an enemy.
Object* ZemHelper::ShowFingerTap(EnemyController* enemy) {
    Object* hint = NeedsHints(enemy) ? ShowFingerTap(enemy->object) : nullptr;
    auto* finger = hint ? hint->Get<TapHereIndicator>() : nullptr;
    if (finger) finger->Init(enemy);  // the finger appears now and then, until the enemy needs no more taps
    return hint;
}

Object* ZemHelper::ShowNudgeBar(EnemyController* enemy) {
    Object* hint = NeedsHints(enemy) ? ShowHint(NudgeBarTemplate(), enemy->object, "nudge_anchor") : nullptr;
    if (auto* bar = hint ? hint->Get<NudgeBar>() : nullptr) bar->Init();
    return hint;
}
