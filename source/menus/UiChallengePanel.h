#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/Engine.h"
#include "records/SceneInfoHandler.h"

class UILabel;
class UISprite;
class UIWidget;

/// The panel beside the level's details that lists the rules of the challenge.
class UiChallengePanel : public Behaviour {
public:
    inline static Ref<UiChallengePanel> uiChallenge;

    /// Shows the rules of a level's challenge. If there are none, the previous rules stay.
    static void LoadChallengePanel(const std::string& sceneName, SceneInfoData::Difficulty difficulty);
    static void DisableChallengePanel();

    const SceneInfoData::ChallengePanel* PanelDetail() const { return _panelDetail; }
    /// Shows these rules.
    void PanelDetail(const SceneInfoData::ChallengePanel* detail);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Ref<UISprite> reviveIcon, unitCategoryIcon, maxUpgradeIcon;
    Ref<UILabel> reviveLabel, unitCategoryLabel, maxUpgradeLabel, maxUpgradeValueLabel;

    std::vector<Ref<UIWidget>> uiWidgets;
    std::string untranslatedReviveText;  // the text of `reviveLabel` in the layout
    std::shared_ptr<SceneInfoHandler> sceneInfoHandler;
    const SceneInfoData::ChallengePanel* _panelDetail = nullptr;  // points into `sceneInfoHandler`
    DESCRIBE(UiChallengePanel, (), reviveIcon, unitCategoryIcon, maxUpgradeIcon, reviveLabel, unitCategoryLabel,
             maxUpgradeLabel, maxUpgradeValueLabel)
};
