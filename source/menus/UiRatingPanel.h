#pragma once

#include <array>
#include <memory>
#include <string>

#include "core/CachedTransformObject.h"

class UIAtlas;
class UIPanel;
class UiButtonController;

/// A page of the rating panel. All buttons except `closeBtn` may be null.
struct RatingPanel {
    Ref<UIPanel> panel;
    Ref<UiButtonController> rateBtn, closeBtn, fbBtn, gPlusBtn, twBtn;
    DESCRIBE(RatingPanel, (), panel, rateBtn, closeBtn, fbBtn, gPlusBtn, twBtn)
};

/// The panel that asks for a rating after some levels, or thanks a player who has rated. It never opens if the game has
/// no store page.
class UiRatingPanel : public CachedTransformObject {
public:
    inline static Ref<UiRatingPanel> panel;
    inline static Event<> onPanelClose;

    /// Called when the player has won the level `sceneName`. Asks him for a rating, or thanks him if he has already
    /// rated. Returns false if the panel does not open after this level.
    static bool SetActivePanel(const std::string& sceneName);
    static const RatingPanel* ActivePanel() { return panel ? panel->_activePanel : nullptr; }
    /// Hides the current page and shows `page` instead. If `page` is null, no page is visible afterwards.
    static void ActivePanel(const RatingPanel* page);

    void OnCreated() override;
    void OnFrame() override;

    // ---- for later, to set up new layouts of the pages (spare/UiRatingPanel.cpp)
    /// Finds the pages and their buttons by the names of their objects, such as "P2 Ask/Button Rate".
    void GatherRatingPanelComponents();
    /// Makes all sprites of the panel take their images from the atlas `atlasRef`.
    void ResetAtlas();
    /// Centres the touch areas (colliders) of all buttons that open web pages.
    void ResetColSetting();

private:
    std::array<RatingPanel*, 7> Pages();
    const RatingPanel* PageForLevel(const std::string& sceneName) const;
    Sequence OpenSequence();
    static void HideButtonsWithoutWebPage(const RatingPanel& page);
    void Listen(const RatingPanel& page, bool shouldListen);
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
