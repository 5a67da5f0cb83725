#pragma once

#include <string>
#include <vector>

#include "battle_ui/TutorialTypes.h"
#include "enemies/EnemyClassType.h"
#include "engine/data/Describe.h"
#include "units/CharacterDetail.h"

/// Messages to the player during a stage.
struct MessageList {
    /// In the middle of everything, or as a sign at the edge that can wait.
    NESTED_ENUM(AlertType, Popup, Notification)
};

/// The records that describe stages. The folders of the stored levels are named after the members of the first two.
struct SceneInfoData {
    NESTED_ENUM(Mode, Story, Challenge)
    NESTED_ENUM(Difficulty, Easy, Medium, Hard)
    static constexpr int ModeCount = 2, DifficultyCount = 3;

    /// What a challenge forbids.
    struct ChallengePanel {
        bool unitCanRevive = false;
        UnitCategory withoutCategory = UnitCategory::Warrior;
        int maxUpgradeLevel = 0;
        DESCRIBE(ChallengePanel, (), unitCanRevive, withoutCategory, maxUpgradeLevel)
    };

    /// A popup that a trigger opens, and the pointing tutorials that follow when it closes.
    struct Tutorial {
        std::string name;
        TutorialType type = TutorialType::NewEnemy;
        MessageList::AlertType alertType = MessageList::AlertType::Popup;
        EnemyClassType newEnemyClass = EnemyClassType::Dire_Wolf;
        std::string triggerName;
        float delay = 0;
        bool isGlobal = false;
        bool asTrigger = false;
        TutorialDetail tutDetail;                // of a new enemy
        std::vector<TutorialDetail> tutDetails;  // the pages of any other
        Tut0Type pointTutorial0 = Tut0Type::None;
        Tut1Type pointTutorial1 = Tut1Type::None;
        Tut2Type pointTutorial2 = Tut2Type::None;
        Tut4Type pointTutorial4 = Tut4Type::None;
        DESCRIBE(Tutorial, (), name, type, alertType, newEnemyClass, triggerName, delay, isGlobal, asTrigger, tutDetail,
                 tutDetails, pointTutorial0, pointTutorial1, pointTutorial2, pointTutorial4)
    };
};
