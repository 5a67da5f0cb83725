#pragma once

#include "core/CachedTransformObject.h"

class UISprite;

/// The buttons at the bottom of the world map. They are hidden until the player has unlocked them, and then appear one
/// after the other. A new one gets a label.
class TutLevelSelectController : public CachedTransformObject {
public:
    NESTED_ENUM(TutLevelSelectType, None, PointAtInitLevel, PointAtUpgrade, PointAtAchievement, PointAtTavern)

    inline static Ref<TutLevelSelectController> tutLevelSelect;
    /// Whether these levels have just been won for the first time.
    inline static bool justDoneLevel0 = false, justDoneLevel1 = false;

    static void HideBtns();
    /// Shows the buttons that the player has unlocked, one after the other.
    static void CheckFeatureBtns();
    /// Hides the label for new buttons, no matter which button has it.
    static void CloseTut();
    /// Hides the label only if it is at a button for which this is wanted.
    static void CloseTut(bool hideUpgradeLabel, bool hideTavernLabel);
    void Close() { CloseTut(); }
    static TutLevelSelectType CurrentActiveTut();
    /// Shows the label for new buttons at this button.
    void ShowNewLabel(Object* button);

    void OnCreated() override;

private:
    void SlideButtonIn(Object* button, vec3 shownPosition, float delaySeconds, bool isNew);
    void HideNewLabel();

    Ref<UISprite> newLabel;
    bool lockFeatureBtns = true;
    Ref<Object> upgradeBtn, collectionBtn, achievementBtn, tavernBtn;

    vec3 upgradePos{0}, collectionPos{0}, achievementPos{0}, tavernPos{0};
    bool upgradeNewIsOn = false, tavernNewIsOn = false;
    TutLevelSelectType activeTut = TutLevelSelectType::None;

    DESCRIBE(TutLevelSelectController, (CachedTransformObject), newLabel, lockFeatureBtns, upgradeBtn, collectionBtn,
             achievementBtn, tavernBtn, upgradeNewIsOn, tavernNewIsOn, activeTut, ShowNewLabel)
};
