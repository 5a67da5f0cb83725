#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "records/ClassAndSkill.h"
#include "records/Triggers.h"
#include "records/Vec3.h"

// What a stage places in addition to its enemies.

/// A character that fights on the player's side without being summoned.
struct NPCSpawn {
    NESTED_ENUM(SpawnMode, Triggered, Blockage)
    NESTED_ENUM(TriggerType, Engaged, Died, MinHealth)

    std::string name, id;
    PlayerClassType classType{};
    bool isTower = false;  // whether the character is a tower; towers do not stop fighting when the Summoner walks on
    SpawnMode spawnMode = SpawnMode::Triggered;
    float aggro = 0;    // melee enemies prefer characters with a high value; 0 means the default of the class
    int initLevel = 0;  // the level at which the character begins; 0 and 1 both mean the first level
    vec3 spawnPos{0};
    std::string spawnTrigger, activateTrigger;
    bool activateOnSpawn = false;
    bool isActor = false, actorIsImmortal = false;
    Unread<bool> isTrigger;
    Unread<TriggerType> triggerType;
    Unread<int> triggerValue;
    DESCRIBE(NPCSpawn, (), name, id, classType, isTower, spawnMode, aggro, initLevel, spawnPos, spawnTrigger,
             activateTrigger, activateOnSpawn, isActor, actorIsImmortal, isTrigger, triggerType, triggerValue)
};

/// A prop that the stage places on the ground. `assetName` is "Bushes" for a bush, otherwise the name of the prop's
/// template, such as "Door".
struct SceneAssetSpawn {
    std::string name;
    Unread<std::string> assetPath;
    std::string assetName;
    vec3 position{0};
    bool setAsCharacter = false;  // if true, characters can stand in front of the prop and behind it
    int sortingOrder = 0;         // if `setAsCharacter` is false: drawing order; higher numbers are in front
    DESCRIBE(SceneAssetSpawn, (), name, assetPath, assetName, position, setAsCharacter, sortingOrder)
};

/// An obstacle that blocks the path until it is destroyed.
struct ObstacleSpawn {
    std::string name, id, assetName;
    vec3 position{0};
    std::vector<Vec3> surroundMarks;
    std::string trigger;  // name of the path point at which the Summoner meets the obstacle
    bool faceLeft = false;
    std::vector<TriggerSetAND> triggerSetsAND;
    DESCRIBE(ObstacleSpawn, (), name, id, assetName, position, surroundMarks, trigger, faceLeft, triggerSetsAND)
};

/// A switch on the ground. After `tapCount` uses, the switch fires the trigger "<name> Switch", a named event of the
/// stage. `tapType` decides what counts as a use: a tap of the player, a unit that steps on the switch, or both.
struct SwitchSpawn {
    NESTED_ENUM(TapType, FingerTap, UnitCollision, Both)

    std::string name, type;
    int tapCount = 3;
    TapType tapType = TapType::FingerTap;
    vec3 position{0};
    std::string activateTrigger;  // the switch cannot be used until this trigger, a named event of the stage, fires
    bool fadeInActivate = false;
    float fadeInTime = 1;
    bool disableOnTapEnd = false;
    float fadeOutTime = 0;
    float triggeredDelay = 0;
    DESCRIBE(SwitchSpawn, (), name, type, tapCount, tapType, position, activateTrigger, fadeInActivate, fadeInTime,
             disableOnTapEnd, fadeOutTime, triggeredDelay)

    std::string asTrigger() const { return name + " Switch"; }
    bool TriggerIsSwitch(const std::string& triggerName) const { return triggerName == asTrigger(); }
};
