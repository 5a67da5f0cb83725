#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/TutorialTypes.h"

class Texture;
class UILabel;
class UITexture;
class UiButtonController;

/// A popup that explains something while the battle is paused. There are two objects of this class: one explains a new
/// enemy on a single page, the other explains everything else on one or more pages.
class UiGame_TutorialController final : public CachedTransformObject {
public:
    /// Returns true if no popup of this class is open, so that a new one can open. Not used yet.
    static bool CanMakeTutorial();
    /// Opens the popup that explains a new enemy. When the popup has closed, fires the battle event named
    /// `triggerAfterClosing`, unless this name is empty.
    static void MakeTutorial(const TutorialDetail& page, const std::string& triggerAfterClosing);
    /// Opens a popup with these pages. When the popup has closed, fires the battle event named `triggerAfterClosing`,
    /// unless this name is empty.
    static void MakeTutorial(const std::vector<TutorialDetail>& pages, const std::string& triggerAfterClosing);

    void OnCloseBtnClick();
    void OnLeftArrowBtnClick();
    void OnRightArrowBtnClick();
    /// Not used yet. Sets the opacity of the whole popup, from 0 (invisible) to 1.
    void ChangeAllWidgetsAlpha(float value);

    void OnCreated() override;
    void OnFrame() override;

private:
    static void Show(TutorialType type, const std::vector<TutorialDetail>& pages,
                     const std::string& triggerAfterClosing);
    void ShowPage(int index);
    void ChangeTutorialContent(const TutorialDetail& page);
    std::shared_ptr<Texture> GetCachedTexture(const std::string& name, const std::string& path);
    void ChangePaperScale(float value);
    Sequence TutorialTweenIn();
    Sequence TutorialTweenOut();

    TutorialType templateType = TutorialType::NewEnemy;
    Ref<UILabel> title, description, tip;
    Ref<UITexture> image;
    Ref<UiButtonController> closeButton, okayButton, arrowButtonLeft, arrowButtonRight;

    int tutIndex = 0;
    std::vector<TutorialDetail> tutDetails;
    std::map<std::string, std::shared_ptr<Texture>> cachedTextures;
    std::string asTrigger;
    bool isExiting = false;

    inline static Registry<UiGame_TutorialController> tutorials;
    DESCRIBE(UiGame_TutorialController, (CachedTransformObject), templateType, title, description, tip, image,
             closeButton, okayButton, arrowButtonLeft, arrowButtonRight, tutIndex, isExiting)
};
