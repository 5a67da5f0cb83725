#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"
#include "records/AnimEventData.h"

class AnimEventTargetController;

/// Starts the scripted events of a stage or of the world map when their triggers fire, and chooses the objects that
/// play them. The program has one instance.
class AnimEventController : public Behaviour {
public:
    using AnimEvent = AnimEventData::AnimEvent;

    /// Loads the scripted events of a stage, or those of the world map if `sceneName` is "World Map". If the scene has
    /// no events, those of the previous scene stay loaded.
    static void Init(const std::string& sceneName);
    /// Adds the scenery objects that play scripted events to the list of objects that are loaded with the stage.
    static void AddAssets();
    static void ActivateAnimEvent(const std::string& triggerName);
    static bool ContainsEvent(const std::string& eventName);

    void OnCreated() override { animEventMain = this; }

private:
    /// A scripted event can wait for several triggers, and starts when all of them have fired. This struct records
    /// which have fired so far. If an event has several such sets of triggers, each set has a struct of its own.
    struct AnimEventTriggers {
        bool activated = false;             // the set is complete: all its triggers have fired
        std::vector<std::string> triggers;  // the triggers of the set that have fired
    };
    struct ScriptedEvent {
        AnimEvent event;
        std::vector<AnimEventTriggers> triggerSets;  // the progress of each trigger set of the event
        bool isUsedUp = false;
    };
    void Init_p(const std::string& sceneName);
    /// Records that a trigger has fired. Returns true if the event must start now.
    static bool MatchEventTriggers(ScriptedEvent& scriptedEvent, const std::string& triggerName);
    /// Called when an event starts. Marks the event as used up if it cannot start again. An event starts once for each
    /// of its sets of triggers, or only once if it has no sets.
    static void AddToUsedAnimEvents(ScriptedEvent& scriptedEvent);
    /// Returns the component of the prop, unit or enemy that will play an event, or null.
    static AnimEventTargetController* FindTarget(const AnimEvent& event);

    inline static Ref<AnimEventController> animEventMain;
    std::vector<ScriptedEvent> currentAnimEvents;
    DESCRIBE(AnimEventController, ())
};
