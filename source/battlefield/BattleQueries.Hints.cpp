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

/// Returns the template of the finger that shows the player where to tap.
const Object* ZemHelper::TapHereTemplate() { return Templates::Load("UI/tap_here"); }
/// Returns the template of the small marks that show the player how often to tap.
const Object* ZemHelper::NudgeBarTemplate() { return Templates::Load("UI/NudgeBar"); }

/// Shows a finger that taps on any object. Returns the finger's object.
Object* ZemHelper::ShowFingerTap(Object* parent) { return ShowHint(TapHereTemplate(), parent, "tap_here_anchor"); }

/// Shows a finger that taps on an enemy. The finger appears every few seconds, until the player has tapped the enemy
/// often enough. Returns the finger's object, or null if the enemy's group gets no hints.
Object* ZemHelper::ShowFingerTap(EnemyController* enemy) {
    if (!NeedsHints(enemy)) return nullptr;
    Object* fingerObject = ShowFingerTap(enemy->object);
    auto* finger = fingerObject ? fingerObject->Get<TapHereIndicator>() : nullptr;
    if (finger) finger->Init(enemy);  // tells the finger which enemy's taps count
    return fingerObject;
}

Object* ZemHelper::ShowNudgeBar(EnemyController* enemy) {
    Object* hint = NeedsHints(enemy) ? ShowHint(NudgeBarTemplate(), enemy->object, "nudge_anchor") : nullptr;
    if (auto* bar = hint ? hint->Get<NudgeBar>() : nullptr) bar->Init();
    return hint;
}
