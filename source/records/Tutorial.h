#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"
#include "records/ClassAndSkill.h"
#include "records/TutorialTypes.h"

/// A tutorial popup. When the event `triggerName` occurs, the popup opens, or a notification appears with which the
/// player can open the popup. After the popup has been closed, the tutorial continues with the steps `pointTutorial0`
/// to `pointTutorial4`, which point at things on the screen.
struct Tutorial {
    std::string name;
    TutorialType type = TutorialType::NewEnemy;
    MessageAlertType alertType = MessageAlertType::Popup;
    EnemyClassType newEnemyClass{};
    std::string triggerName;
    float delay = 0;
    Unread<bool> isGlobal;
    bool asTrigger = false;                  // if true, the event "TUT - <name>" occurs when the popup has closed
    TutorialDetail tutDetail;                // the popup's only page, if `type` is NewEnemy
    std::vector<TutorialDetail> tutDetails;  // the popup's pages, if `type` is Info
    Tut0Type pointTutorial0 = Tut0Type::None;
    Tut1Type pointTutorial1 = Tut1Type::None;
    Tut2Type pointTutorial2 = Tut2Type::None;
    Tut4Type pointTutorial4 = Tut4Type::None;
    DESCRIBE(Tutorial, (), name, type, alertType, newEnemyClass, triggerName, delay, isGlobal, asTrigger, tutDetail,
             tutDetails, pointTutorial0, pointTutorial1, pointTutorial2, pointTutorial4)
};
