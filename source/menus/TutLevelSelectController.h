#pragma once

#include "core/CachedTransformObject.h"

class UISprite;

/// The buttons at the foot of the world map. They stay down until the player has earned them, and rise one after the
/// other; one that is new gets a label.
class TutLevelSelectController : public CachedTransformObject {
public:
    NESTED_ENUM(TutLevelSelectType, None, PointAtInitLevel, PointAtUpgrade, PointAtAchievement, PointAtTavern)

    inline static Ref<TutLevelSelectController> tutLevelSelect;
    /// These levels have just been won for the first time.
    inline static bool justDoneLevel0 = false, justDoneLevel1 = false;

    static void HideBtns();
    /// Raises those that the player has earned.
    static void CheckFeatureBtns();
    static void CloseTut();
    /// Takes the label off a button that is pressed.
    static void CloseTut(bool _upgradeTut, bool _tavernTut);
    void Close() { CloseTut(); }
    static TutLevelSelectType CurrentActiveTut();
    /// Puts the label on a button.
    void ShowNewLabel(Object* _target);

    void OnCreated() override;

private:
    void Rise(Object* button, vec3 place, float delay, bool isNew);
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
