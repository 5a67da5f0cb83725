#pragma once

#include "core/CachedTransformObject.h"

class UISprite;

/// The buttons at the bottom of the world map, for upgrades, collection, achievements and tavern. They are hidden until
/// the player has unlocked them. The buttons for upgrades and for the tavern get the label "new" when they have just
/// been unlocked.
class TutLevelSelectController : public CachedTransformObject {
public:
    NESTED_ENUM(TutLevelSelectType, None, PointAtInitLevel, PointAtUpgrade, PointAtAchievement, PointAtTavern)

    inline static Ref<TutLevelSelectController> tutLevelSelect;
    /// Whether the player has just won "Level 0" for the first time, which unlocks the upgrade button.
    inline static bool justDoneLevel0 = false;
    /// Whether the player has just won "Level 1" for the first time, which unlocks the tavern button.
    inline static bool justDoneLevel1 = false;

    static void HideBtns();
    /// Shows the buttons that the player has unlocked, one after the other.
    static void CheckFeatureBtns();
    /// Hides the label "new", no matter which button has it.
    static void CloseTut();
    /// Hides the label "new" at the upgrade button if `hideUpgradeLabel` is true, and at the tavern button if
    /// `hideTavernLabel` is true.
    static void CloseTut(bool hideUpgradeLabel, bool hideTavernLabel);
    void Close() { CloseTut(); }
    static TutLevelSelectType CurrentActiveTut();
    /// Shows the label "new" at this button.
    void ShowNewLabel(Object* button);

    void OnCreated() override;

private:
    void SlideButtonIn(Object* button, vec3 shownPosition, float delaySeconds, bool isNew);
    void HideNewLabel();

    Ref<UISprite> newLabel;
    bool lockFeatureBtns = true;
    Ref<Object> upgradeBtn, collectionBtn, achievementBtn, tavernBtn;

    vec3 upgradePos{0}, collectionPos{0}, achievementPos{0}, tavernPos{0};
    /// Whether the upgrade button has the label "new", and whether the tavern button has it.
    bool upgradeNewIsOn = false, tavernNewIsOn = false;
    TutLevelSelectType activeTut = TutLevelSelectType::None;

    DESCRIBE(TutLevelSelectController, (CachedTransformObject), newLabel, lockFeatureBtns, upgradeBtn, collectionBtn,
             achievementBtn, tavernBtn, upgradeNewIsOn, tavernNewIsOn, activeTut, ShowNewLabel)
};
