#pragma once

#include <string>

#include "menus/MapScreen.h"
#include "records/CharacterDetail.h"

class UISprite;
class UiButtonController;
class UiKitButtonController;

/// The collection screen. It shows three books, which the player can open: units, enemies and tips.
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
    // Called by name when the content of the screen has shrunk.
    void OpenUnitCollection();
    void OpenEnemyCollection();
    void OpenTipsCollection();

    Ref<UiKitButtonController> openUnitBtn, openEnemyBtn, openTipsBtn;
    Ref<UiButtonController> closeBtn;
    vec3 initUnitBtnScale{1}, initEnemyBtnScale{1}, initTipsBtnScale{1};
    DESCRIBE(UiMainCollectionController, (MapScreen), openUnitBtn, openEnemyBtn, openTipsBtn, closeBtn,
             OpenUnitCollection, OpenEnemyCollection, OpenTipsCollection)
};
