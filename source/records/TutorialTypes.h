#pragma once

#include <string>

#include "engine/data/Describe.h"

/// The steps of the tutorials that point at something on the screen. Tut0Type belongs to the first level, Tut1Type to
/// the second, and so on. Each step is named after the thing that it points at.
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

/// How a message appears: as a popup, or as a notification at the edge of the screen, which the player can open later.
/// Also called `MessageList::AlertType`.
ENUM(MessageAlertType, Popup, Notification)
