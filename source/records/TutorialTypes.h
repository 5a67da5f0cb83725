#pragma once

#include <string>

#include "engine/data/Describe.h"

/// The steps of the tutorials that point at things, each named after what it points at.
ENUM(Tut0Type, None, PointAtSummonCard, PointAtSummonSlot, PointAtDragCardToSlot, PointAtStartButton,
     PointAtAvailableUnit, PointAtEmptySlot, PointAtEnemyWaveWithTimer, PointAtDragToMovePoint,
     PointAtDragToTargetPoint, PointAtRegenSkill, PointAtInjuredUnit, PointAtMapPan)
ENUM(Tut1Type, None, PointAtEther, PointAtAvailableUnit, PointAtLevelUpCard, DragLevelUpCard_noUse,
     PointAtDisguisedEnemy, PointAtProvidedTarget, PointAtUpgradeCard, PointAtSummoner, PointAtSummonCard,
     PointAtSummonSlot, PointAtDragCardToSlot, PointAtStartButton)
ENUM(Tut2Type, None, PointAtStarfallSpell)
ENUM(Tut4Type, None, PointAtTrapSpell)

/// What a tutorial popup is about.
ENUM(TutorialType, NewEnemy, Info)

/// A page of a tutorial popup.
struct TutorialDetail {
    std::string title, description, tip;
    std::string imageName, imagePath;
    DESCRIBE(TutorialDetail, (), title, description, tip, imageName, imagePath)
};

/// How a message comes: in the middle of everything, or as a sign at the edge that can wait. `MessageList::AlertType`
/// to most.
ENUM(MessageAlertType, Popup, Notification)
