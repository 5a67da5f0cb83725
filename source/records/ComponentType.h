#pragma once

#include "engine/data/Describe.h"

/// The functions of the buttons in a battle. Also called `UiGameComponentController::ComponentType`.
ENUM(ComponentType, Pause, Message_Continue, Summon_Follower, Regen, LevelUp_Summoner, LevelUp_Follower, Reposition,
     Dismiss, Close_Upgrade_Panel, Defense_Up, Starfall, Speed_Up, Attack_Range_Up, Message_Close, Message_Previous,
     Open_Message, Trap, Fume, Cardbook, Confirm_Selection, StartGame, EndGame, UpgradeButton, OpenCardSelection,
     CloseCardSelection, CloseCardSelectionAndContinueGame, SetAsAllowableFollower, SetAsAllowableSkill, Empty,
     DebugInterface)
