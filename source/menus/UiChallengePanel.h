#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/Engine.h"
#include "records/SceneInfoHandler.h"

class UILabel;
class UISprite;
class UIWidget;

/// The panel that lists the additional rules of a level in Challenge mode, such as a limit for upgrades. It lies beside
/// the panel with the details of the level.
class UiChallengePanel : public Behaviour {
public:
    inline static Ref<UiChallengePanel> uiChallenge;

    /// Opens the panel with the rules for the challenge of the level `sceneName`. If the challenge has no file, the
    /// panel keeps its previous text.
    static void LoadChallengePanel(const std::string& sceneName, SceneInfoData::Difficulty difficulty);
    static void DisableChallengePanel();

    const SceneInfoData::ChallengePanel* PanelDetail() const { return _panelDetail; }
    /// Shows `rules` in the panel. Null does not change the panel.
    void PanelDetail(const SceneInfoData::ChallengePanel* rules);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Ref<UISprite> reviveIcon, unitCategoryIcon, maxUpgradeIcon;
    Ref<UILabel> reviveLabel, unitCategoryLabel, maxUpgradeLabel, maxUpgradeValueLabel;

    std::vector<Ref<UIWidget>> uiWidgets;
    std::string untranslatedReviveText;  // the English text of `reviveLabel`
    std::shared_ptr<SceneInfoHandler> sceneInfoHandler;
    /// The rules that the panel shows. They are a part of `sceneInfoHandler`.
    const SceneInfoData::ChallengePanel* _panelDetail = nullptr;
    DESCRIBE(UiChallengePanel, (), reviveIcon, unitCategoryIcon, maxUpgradeIcon, reviveLabel, unitCategoryLabel,
             maxUpgradeLabel, maxUpgradeValueLabel)
};
