#pragma once

#include <string>

#include "menus/MapScreen.h"
#include "records/CharacterDetail.h"

class UISprite;
class UiButtonController;
class UiKitButtonController;

/// The shelf with the three books of the collection: units, enemies and tips.
class UiMainCollectionController : public MapScreen {
public:
    inline static Ref<UiMainCollectionController> uiMain;

    static void Open();

    // ---- what the books tell alike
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
    // The shelf has shrunk.
    void OpenUnitCollection();
    void OpenEnemyCollection();
    void OpenTipsCollection();

    Ref<UiKitButtonController> openUnitBtn, openEnemyBtn, openTipsBtn;
    Ref<UiButtonController> closeBtn;
    vec3 initUnitBtnScale{1}, initEnemyBtnScale{1}, initTipsBtnScale{1};
    DESCRIBE(UiMainCollectionController, (MapScreen), openUnitBtn, openEnemyBtn, openTipsBtn, closeBtn,
             OpenUnitCollection, OpenEnemyCollection, OpenTipsCollection)
};
