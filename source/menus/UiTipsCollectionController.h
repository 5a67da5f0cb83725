#pragma once

#include "menus/CollectionBook.h"

class UILabel;
class UISprite;
class UiKitButtonController;

/// The book of tips. It shows one tip at a time, and returns to the first one after the last.
class UiTipsCollectionController : public CollectionBook {
public:
    inline static Ref<UiTipsCollectionController> uiTips;

    static void Init();
    static bool CanOpen();
    static void Open();
    /// Closes the book of tips at once, without an animation. Passes the parameters on to
    /// `UiMenuController::OpenPanel`.
    void CloseCollection(bool fadeDimScreen, bool moveDimScreen);

    int CurrentTip() const { return _currentTip; }
    /// Shows the tip `tipIndex`. An index after the last tip leads to the first one, and -1 to the last one.
    void CurrentTip(int tipIndex);

    UiTipsCollectionController();
    void OnCreated() override;

private:
    void OnPrevBtnClick();
    void OnNextBtnClick();

    Ref<UILabel> tips, tipsCount;
    Ref<UISprite> lesson;
    Ref<UiButtonController> btnBack, btnClose;
    Ref<UiKitButtonController> btnPrev, btnNext;
    std::vector<std::string> allTips;
    int _currentTip = -1;
    DESCRIBE(UiTipsCollectionController, (CollectionBook), tips, tipsCount, lesson, btnBack, btnClose, btnPrev, btnNext,
             _currentTip)
};
