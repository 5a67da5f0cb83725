#include <algorithm>
#include <cmath>

#include "battle_ui/UiGameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/StatWords.h"
#include "engine/interface/Interface.h"
#include "records/PlayerClassType.h"
#include "spells/LevelUpListener.h"
#include "spells/SpellBooksLibrary.h"
#include "units/PlayerController.h"

namespace {
constexpr const char *NO_GROWTH_SPRITE = "upgrade_dash", *SMALL_GROWTH_SPRITE = "upgrade_plus1",
                     *LARGE_GROWTH_SPRITE = "upgrade_plus2";
// A value that grows by at least this much gets the sprite for a large growth.
constexpr int LARGE_ATTACK_GROWTH = 6;
constexpr float LARGE_DEFENSE_GROWTH = 0.2f, LARGE_SPEED_GROWTH = 0.2f;

/// Shows how much a value grows, or a dash if it stays the same.
void ShowGrowthOrDash(UIWidget* growthWidget, UIWidget* dashWidget, bool grows) {
    growthWidget->object->Active(grows);
    dashWidget->object->Active(!grows);
}
const char* GrowthSprite(bool grows, bool isLarge) {
    return !grows ? NO_GROWTH_SPRITE : isLarge ? LARGE_GROWTH_SPRITE : SMALL_GROWTH_SPRITE;
}
}  // namespace

void UiGameController::PositionUpgradeInfoPanel(vec3 position) {
    uiGame->upgradeInfo_content->Parent()->LocalPosition(position);
}

/// Finds the labels and images of the preview in the layout. Those that the layout lacks are null.
UiGameController::Preview UiGameController::FindPreviewWidgets() const {
    const auto findWidget = [this]<class Widget>(Ref<Widget>& widget, const char* path) {
        const Object* child = upgradeInfo_content->Child(path);
        widget = child ? child->Get<Widget>() : nullptr;
    };
    Preview widgets;
    findWidget(widgets.health, "1-Health/New Value");
    findWidget(widgets.healthDash, "1-Health/Dash");
    findWidget(widgets.attackDash, "2-Attack/Dash");
    findWidget(widgets.attackRank, "2-Attack/Rank");
    findWidget(widgets.defense, "3-Defense/Rank");
    findWidget(widgets.attackSpeed, "4-Attack Speed/Rank");
    findWidget(widgets.skillTitle, "5-Skill/Title");
    findWidget(widgets.skillDescription, "5-Skill/Description");
    findWidget(widgets.skillLevel, "5-Skill/Level");
    findWidget(widgets.attackIcon, "2-Attack/Icon");
    findWidget(widgets.defenseIcon, "3-Defense/Icon");
    findWidget(widgets.attackSpeedIcon, "4-Attack Speed/Icon");
    return widgets;
}

/// Shows what the unit gains with its next level. Does nothing if units of its class learn nothing then.
void UiGameController::ChangeUpgradeInfo(PlayerController* player) {
    if (!uiGame->preview) uiGame->preview = uiGame->FindPreviewWidgets();
    const int nextLevel = player->Level() + 1;
    if (const LvlUpSkillsInfo* newSkills = LevelUpListener::GetSkillInfo(player->classType, nextLevel)) {
        // The stage may not allow the next level.
        const bool isMaxed = player->Level() >= SceneInfoController::GetMaxUpgradeLevel(player->classType);
        uiGame->preview->ShowStats(player, isMaxed ? nullptr : player->GetLevelUpSetting(nextLevel));
        uiGame->preview->ShowSkill(*newSkills, isMaxed);
        uiGame->preview->ShowStatIcons(player);
    }
}

/// Shows how much each stat grows with the next level. `levelUp` is null if there is no next level: then nothing grows.
void UiGameController::Preview::ShowStats(PlayerController* player, const LevelUp* levelUp) const {
    CharacterDetail& currentStats = player->characterDetail;
    CharacterDetail nextStats = levelUp ? player->StatsAfterLevelUp(*levelUp) : currentStats;

    if (health && healthDash) {
        const int growth = nextStats.Health() - currentStats.Health();
        ShowGrowthOrDash(health, healthDash, growth > 0);
        health->text = "+" + std::to_string(growth);
    }
    if (attackRank && attackDash) {
        const int growth = nextStats.AttackValueRange().max - currentStats.AttackValueRange().max;
        ShowGrowthOrDash(attackRank, attackDash, growth > 0);
        Helper::ChangeSprite(attackRank, growth >= LARGE_ATTACK_GROWTH ? LARGE_GROWTH_SPRITE : SMALL_GROWTH_SPRITE);
    }
    if (defense) {
        const float growth =
            std::max(nextStats.Defense() - currentStats.Defense(), nextStats.MagDefense() - currentStats.MagDefense());
        Helper::ChangeSprite(defense, GrowthSprite(growth > 0, growth >= LARGE_DEFENSE_GROWTH));
    }
    if (attackSpeed) {
        // AttackSpeed is how many seconds a projectile flies, so a better value is smaller.
        const float change = std::abs(nextStats.AttackSpeed() - currentStats.AttackSpeed());
        Helper::ChangeSprite(attackSpeed, GrowthSprite(change > 0, change >= LARGE_SPEED_GROWTH));
    }
}

/// Shows the name and the description of the skill that the unit learns with its next level. If the stage does not
/// allow that level (`isMaxed`), or if there is no such skill, shows "LOCKED" and MAX_LEVEL_REACHED_TEXT instead.
void UiGameController::Preview::ShowSkill(const LvlUpSkillsInfo& skills, bool isMaxed) const {
    if (!skillTitle || !skillDescription || !skillLevel) return;

    // `skillsInfos` contains several sets of skills, but units always learn the first set. Its first skill is shown.
    const SpellBooksLibrary* library = SpellBooksLibrary::Instance();
    const auto& skillSets = skills.skillsInfos;
    const bool learnsSkill = !skillSets.empty() && !skillSets.front().skills.empty();
    const SpellBookInfo* skill =
        library && learnsSkill ? library->GetSpellBookInfo(skillSets.front().skills.front()) : nullptr;

    // Both texts are empty if the unit cannot learn the skill.
    const bool canLearnSkill = skill && !isMaxed;
    const std::string name = canLearnSkill ? skill->spellName : "";
    const std::string description = canLearnSkill ? skill->spellDescription : "";
    skillTitle->text = Localized(name.empty() ? "LOCKED" : name);
    skillDescription->text = Localized(description.empty() ? MAX_LEVEL_REACHED_TEXT : description);
    // A picture with the number of the level.
    if (skill) Helper::ChangeSprite(skillLevel, "upgrade_level" + std::to_string(skill->toLevel));
}

/// Shows whether the unit attacks and defends itself physically or with magic.
void UiGameController::Preview::ShowStatIcons(const PlayerController* player) const {
    if (!attackIcon || !defenseIcon || !attackSpeedIcon) return;
    const bool isMagic = player->combatType != CombatType::Physical;
    const std::string attackKind = StatWords::AttackKind(player->attackType, player->combatType);
    const bool isRogue = player->classType == PlayerClassType::Rogue;
    Helper::ChangeSprite(attackIcon, "upgradelist_att_" + attackKind);
    Helper::ChangeSprite(attackSpeedIcon, "upgradelist_speed_" + attackKind);
    // The Rogue always has the icon for both kinds of defense.
    Helper::ChangeSprite(defenseIcon, isRogue   ? "upgradelist_def_duo"
                                      : isMagic ? "upgradelist_def_magic"
                                                : "upgradelist_def_physical");
}
