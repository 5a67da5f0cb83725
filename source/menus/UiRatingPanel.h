#pragma once

#include <array>
#include <memory>
#include <string>

#include "core/CachedTransformObject.h"

class UIAtlas;
class UIPanel;
class UiButtonController;

/// One page of the request. All buttons but the one that closes it may be missing.
struct RatingPanel {
    Ref<UIPanel> panel;
    Ref<UiButtonController> rateBtn, closeBtn, fbBtn, gPlusBtn, twBtn;
    DESCRIBE(RatingPanel, (), panel, rateBtn, closeBtn, fbBtn, gPlusBtn, twBtn)
};

/// Asks for a rating after some of the levels, or thanks for it. Without a store page it never opens.
class UiRatingPanel : public CachedTransformObject {
public:
    inline static Ref<UiRatingPanel> panel;
    inline static Event<> onPanelClose;

    /// Opens the page for a level that has been won. False if there is none.
    static bool SetActivePanel(const std::string& sceneName);
    static const RatingPanel* ActivePanel() { return panel ? panel->_activePanel : nullptr; }
    static void ActivePanel(const RatingPanel* page);

    void OnCreated() override;
    void OnFrame() override;

    // ---- for later, when somebody lays the pages out anew (spare/UiRatingPanel.cpp)
    /// Finds the pages and their buttons by the names of their objects: "P2 Ask/Button Rate".
    void GatherRatingPanelComponents();
    /// All pictures come from `atlasRef` then.
    void ResetAtlas();
    /// What a finger touches lies in the middle of each button that leads to the web.
    void ResetColSetting();

private:
    std::array<RatingPanel*, 7> Pages();
    const RatingPanel* PageFor(const std::string& sceneName) const;
    Sequence OpenSequence();
    /// Those that would lead to no page in the web.
    static void HideDeadButtons(const RatingPanel& page);
    void Listen(const RatingPanel& page, bool listens);
    void OnRateClick();
    void OnFbClick();
    void OnGPlusClick();
    void OnTwClick();
    void OnCloseClick();
    void Close();

    Ref<Object> container;
    RatingPanel phase1Ask, phase2Ask, phase2Thanks, phase3Ask, phase3Thanks, phase4Ask, phase4Thanks;
    std::shared_ptr<UIAtlas> atlasRef;

    const RatingPanel* _activePanel = nullptr;
    bool isTweening = false;
    DESCRIBE(UiRatingPanel, (CachedTransformObject), container, phase1Ask, phase2Ask, phase2Thanks, phase3Ask,
             phase3Thanks, phase4Ask, phase4Thanks, atlasRef, isTweening, Close, GatherRatingPanelComponents,
             ResetAtlas, ResetColSetting)
};
