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
constexpr const char *DASH = "upgrade_dash", *PLUS_1 = "upgrade_plus1", *PLUS_2 = "upgrade_plus2";
// From these values on, a growth is shown as a large one.
constexpr int MUCH_ATTACK = 6;
constexpr float MUCH_DEFENSE = 0.2f, MUCH_SPEED = 0.2f;

/// Shows the growth of a value, or a dash if the value stays the same.
void ShowEither(UIWidget* growth, UIWidget* dash, bool grows) {
    growth->object->Active(grows);
    dash->object->Active(!grows);
}
const char* RankOf(bool grows, bool isMuch) { return !grows ? DASH : isMuch ? PLUS_2 : PLUS_1; }
}  // namespace

void UiGameController::PositionUpgradeInfoPanel(vec3 position) {
    uiGame->upgradeInfo_content->Parent()->LocalPosition(position);
}

UiGameController::Preview UiGameController::FindPreview() const {
    const auto find = [this]<class Widget>(Ref<Widget>& widget, const char* path) {
        const Object* found = upgradeInfo_content->Child(path);
        widget = found ? found->Get<Widget>() : nullptr;
    };
    Preview found;
    find(found.health, "1-Health/New Value");
    find(found.healthDash, "1-Health/Dash");
    find(found.attackDash, "2-Attack/Dash");
    find(found.attackRank, "2-Attack/Rank");
    find(found.defense, "3-Defense/Rank");
    find(found.attackSpeed, "4-Attack Speed/Rank");
    find(found.skillTitle, "5-Skill/Title");
    find(found.skillDescription, "5-Skill/Description");
    find(found.skillLevel, "5-Skill/Level");
    find(found.attackIcon, "2-Attack/Icon");
    find(found.defenseIcon, "3-Defense/Icon");
    find(found.attackSpeedIcon, "4-Attack Speed/Icon");
    return found;
}

void UiGameController::ChangeUpgradeInfo(PlayerController* player) {
    if (!uiGame->preview) uiGame->preview = uiGame->FindPreview();
    const int nextLevel = player->Level() + 1;
    if (const LvlUpSkillsInfo* skills = LevelUpListener::GetSkillInfo(player->classType, nextLevel)) {
        const bool isMaxed = player->Level() >= SceneInfoController::GetMaxUpgradeLevel(player->classType);
        uiGame->preview->ShowStats(player, isMaxed ? nullptr : player->GetLevelUpSetting(nextLevel));
        uiGame->preview->ShowSkill(*skills, isMaxed);
        uiGame->preview->ShowIcons(player);
    }
}

void UiGameController::Preview::ShowStats(PlayerController* player, const LevelUp* levelUp) const {
    CharacterDetail& now = player->characterDetail;
    CharacterDetail next = levelUp ? player->StatsAfterLevelUp(*levelUp) : now;

    if (health && healthDash) {
        const int growth = next.Health() - now.Health();
        ShowEither(health, healthDash, growth > 0);
        health->text = "+" + std::to_string(growth);
    }
    if (attackRank && attackDash) {
        const int growth = next.AttackValueRange().max - now.AttackValueRange().max;
        ShowEither(attackRank, attackDash, growth > 0);
        Helper::ChangeSprite(attackRank, growth >= MUCH_ATTACK ? PLUS_2 : PLUS_1);
    }
    if (defense) {
        const float growth = std::max(next.Defense() - now.Defense(), next.MagDefense() - now.MagDefense());
        Helper::ChangeSprite(defense, RankOf(growth > 0, growth >= MUCH_DEFENSE));
    }
    if (attackSpeed) {
        // AttackSpeed is smaller for a faster attack.
        const float change = std::abs(next.AttackSpeed() - now.AttackSpeed());
        Helper::ChangeSprite(attackSpeed, RankOf(change > 0, change >= MUCH_SPEED));
    }
}

void UiGameController::Preview::ShowSkill(const LvlUpSkillsInfo& skills, bool isMaxed) const {
    if (!skillTitle || !skillDescription || !skillLevel) return;
    const SpellBooksLibrary* library = SpellBooksLibrary::Instance();
    const bool hasSkill = !skills.skillsInfos.empty() && !skills.skillsInfos.front().skills.empty();
    const SpellBookInfo* book =
        library && hasSkill ? library->GetSpellBookInfo(skills.skillsInfos.front().skills.front()) : nullptr;

    std::string title = "LOCKED", description = HIGHEST_LEVEL;
    if (book && !isMaxed && !book->spellName.empty()) title = book->spellName;
    if (book && !isMaxed && !book->spellDescription.empty()) description = book->spellDescription;
    skillTitle->text = Localized(title);
    skillDescription->text = Localized(description);
    if (book) Helper::ChangeSprite(skillLevel, "upgrade_level" + std::to_string(book->toLevel));
}

void UiGameController::Preview::ShowIcons(const PlayerController* player) const {
    if (!attackIcon || !defenseIcon || !attackSpeedIcon) return;
    const bool isMagic = player->combatType != CombatType::Physical;
    const std::string kind = StatWords::AttackKind(player->attackType, player->combatType);
    const bool hasBothDefenses = player->classType == PlayerClassType::Rogue;
    Helper::ChangeSprite(attackIcon, "upgradelist_att_" + kind);
    Helper::ChangeSprite(attackSpeedIcon, "upgradelist_speed_" + kind);
    Helper::ChangeSprite(defenseIcon, hasBothDefenses ? "upgradelist_def_duo"
                                      : isMagic       ? "upgradelist_def_magic"
                                                      : "upgradelist_def_physical");
}
