#pragma once

#include <string>

#include "engine/data/Describe.h"

/// The steps of the pointing tutorials. Each is named after what it points at.
ENUM(Tut0Type, None, PointAtSummonCard, PointAtSummonSlot, PointAtDragCardToSlot, PointAtStartButton,
     PointAtAvailableUnit, PointAtEmptySlot, PointAtEnemyWaveWithTimer, PointAtDragToMovePoint,
     PointAtDragToTargetPoint, PointAtRegenSkill, PointAtInjuredUnit, PointAtMapPan)
ENUM(Tut1Type, None, PointAtEther, PointAtAvailableUnit, PointAtLevelUpCard, DragLevelUpCard_noUse,
     PointAtDisguisedEnemy, PointAtProvidedTarget, PointAtUpgradeCard, PointAtSummoner, PointAtSummonCard,
     PointAtSummonSlot, PointAtDragCardToSlot, PointAtStartButton)
ENUM(Tut2Type, None, PointAtStarfallSpell)
ENUM(Tut4Type, None, PointAtTrapSpell)

/// The subject of a tutorial popup.
ENUM(TutorialType, NewEnemy, Info)

/// A page of a tutorial popup.
struct TutorialDetail {
    std::string title, description, tip;
    std::string imageName, imagePath;
    DESCRIBE(TutorialDetail, (), title, description, tip, imageName, imagePath)
};

/// How a message appears: as a popup, or as a notification at the edge of the screen that the player can open later.
/// Most code uses the name `MessageList::AlertType`.
ENUM(MessageAlertType, Popup, Notification)
