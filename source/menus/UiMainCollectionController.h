#pragma once

#include <string>

#include "menus/MapScreen.h"
#include "records/CharacterDetail.h"

class UISprite;
class UiButtonController;
class UiKitButtonController;

/// The collection screen, a shelf with three books: units, enemies and tips.
class UiMainCollectionController : public MapScreen {
public:
    inline static Ref<UiMainCollectionController> uiMain;

    static void Open();

    // ---- icons that the books share
    static void UpdateAttackAndSpeedIcons(UISprite* attack, UISprite* speed, AttackType attackType,
                                          CombatType combatType);
    static void UpdateDefenseIcon(UISprite* icon, float defense, float magDefense);

    UiMainCollectionController();
    void OnCreated() override;

private:
    void OnShown() override;
    void OnUnitBtnClick();
    void OnEnemyBtnClick();
    void OnTipsBtnClick();
    void OnCloseBtnClick() { Leave(); }
    // Called by name when the screen has closed.
    void OpenUnitCollection();
    void OpenEnemyCollection();
    void OpenTipsCollection();

    Ref<UiKitButtonController> openUnitBtn, openEnemyBtn, openTipsBtn;
    Ref<UiButtonController> closeBtn;
    vec3 initUnitBtnScale{1}, initEnemyBtnScale{1}, initTipsBtnScale{1};
    DESCRIBE(UiMainCollectionController, (MapScreen), openUnitBtn, openEnemyBtn, openTipsBtn, closeBtn,
             OpenUnitCollection, OpenEnemyCollection, OpenTipsCollection)
};
