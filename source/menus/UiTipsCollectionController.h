#pragma once

#include "menus/CollectionBook.h"

class UILabel;
class UISprite;
class UiKitButtonController;

/// The book of tips, one at a time. Behind the last one the first one follows.
class UiTipsCollectionController : public CollectionBook {
public:
    inline static Ref<UiTipsCollectionController> uiTips;

    static void Init();
    static bool CanOpen();
    static void Open();
    /// At once; on the way out the darkness behind it goes, too. The map stays shut until somebody opens it.
    void CloseCollection(bool isExit, bool reposBlackScreen);

    int CurrentTip() const { return _currentTip; }
    void CurrentTip(int tip);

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
