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
    /// Records which triggers of a set have fired. A scripted event can have several sets of triggers. The event starts
    /// once for each set, when all triggers of the set have fired.
    struct AnimEventTriggers {
        bool activated = false;             // whether all required triggers have fired
        std::vector<std::string> triggers;  // the required triggers that have fired so far
    };
    struct ScriptedEvent {
        AnimEvent event;
        /// One entry for each set of triggers that can start the event. Empty if the event waits for a single trigger.
        std::vector<AnimEventTriggers> triggerSets;
        bool isUsedUp = false;
    };
    void Init_p(const std::string& sceneName);
    /// Records that a trigger has fired. Returns true if the event must start now.
    static bool MatchEventTriggers(ScriptedEvent& scriptedEvent, const std::string& triggerName);
    /// Called when an event starts. Sets `isUsedUp` if the event cannot start again.
    static void AddToUsedAnimEvents(ScriptedEvent& scriptedEvent);
    /// Returns the component of the prop, unit or enemy that will play an event, or null.
    static AnimEventTargetController* FindTarget(const AnimEvent& event);

    inline static Ref<AnimEventController> animEventMain;
    std::vector<ScriptedEvent> currentAnimEvents;
    DESCRIBE(AnimEventController, ())
};
