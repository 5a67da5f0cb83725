#include "menus/UiChallengePanel.h"

#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "engine/data/Text.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
#include "records/XmlManager.h"

DESCRIBED_BEHAVIOUR(UiChallengePanel);

namespace {
constexpr float HIDDEN_RULES_X = -150, RULES_SLIDE_SECONDS = 0.25f;
}

void UiChallengePanel::OnCreated() {
    uiChallenge = this;
    untranslatedReviveText = reviveLabel->text;
    for (UIWidget* widget : object->AllBelow<UIWidget>(Inactive::Include)) uiWidgets.push_back(widget);
    for (UIWidget* widget : uiWidgets) widget->Enabled(false);
    Enabled(false);
}
void UiChallengePanel::OnEnabled() {
    for (UIWidget* widget : uiWidgets) widget->Enabled(true);
    Helper::reposLocalX(object, HIDDEN_RULES_X);
    Tween::CancelAll(object);
    Tween::MoveLocalX(object, 0, RULES_SLIDE_SECONDS, {.ease = TweenType::easeOutBack});
}
void UiChallengePanel::OnDisabled() {
    for (UIWidget* widget : uiWidgets) widget->Enabled(false);
}

/// Opens the panel with the rules for a level's challenge. They are part of the level's file. If the file is missing,
/// the panel has nothing new to show and keeps the previous rules.
void UiChallengePanel::LoadChallengePanel(const std::string& sceneName, SceneInfoData::Difficulty difficulty) {
    if (!uiChallenge) return;
    uiChallenge->Enabled(true);
    const std::string path = "Levels/Challenge/" + ToText(difficulty) + "/" + sceneName;
    std::shared_ptr<SceneInfoHandler> loaded = XmlManager::LoadInstanceAsXml<SceneInfoHandler>(path);
    if (loaded) {
        uiChallenge->PanelDetail(&loaded->sceneInfo.challengePanel);  // shows them
        uiChallenge->sceneInfoHandler = std::move(loaded);            // keeps them, because the panel points to them
    }
}

void UiChallengePanel::DisableChallengePanel() {
    if (uiChallenge) uiChallenge->Enabled(false);
}

/// Shows the rules of a challenge: no unit revives, units of one category are forbidden, and upgrades are limited.
void UiChallengePanel::PanelDetail(const SceneInfoData::ChallengePanel* rules) {
    if (rules == _panelDetail) return;
    _panelDetail = rules;
    if (!rules) return;

    const std::string category = ToText(rules->withoutCategory);
    const bool isRanged = rules->withoutCategory == UnitCategory::Ranged;
    // The icon for Ranged is called "range", all others have the name of their category.
    Helper::ChangeSprite(unitCategoryIcon, "challenge_icon_no" + (isRanged ? "range" : Text::Lower(category)));
    reviveLabel->text = Localized(untranslatedReviveText);
    unitCategoryLabel->text = Localized("NO \n" + Text::Upper(category));
    const std::string level = std::to_string(rules->maxUpgradeLevel);
    maxUpgradeLabel->text = Localized("UPGRADES \nMAX LV.") + level;
    maxUpgradeValueLabel->text = level;  // the number on the icon
}
