#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"
#include "records/AnimEventData.h"

class AnimEventTargetController;

/// Starts the scripted events of a stage or of the world map when their triggers fire, and chooses the objects that
/// play them. One instance exists as long as the program runs.
class AnimEventController : public Behaviour {
public:
    using AnimEvent = AnimEventData::AnimEvent;

    /// Selects the events of a stage, or of the "World Map". If there are none, the previous scene's events stay.
    static void Init(const std::string& sceneName);
    /// Registers the props that play the events, so that they are loaded with the stage.
    static void AddAssets();
    static void ActivateAnimEvent(const std::string& triggerName);
    static bool ContainsEvent(const std::string& eventName);

    void OnCreated() override { animEventMain = this; }

private:
    /// The progress of one set of triggers. The event starts when all triggers of a set have fired.
    struct AnimEventTriggers {
        bool activated = false;             // all of them have fired
        std::vector<std::string> triggers;  // the triggers of this set that have fired
    };
    struct ScriptedEvent {
        AnimEvent event;
        std::vector<AnimEventTriggers> triggerSets;  // one for each set of triggers of the event, in the same order
        bool isUsedUp = false;
    };
    void Init_p(const std::string& sceneName);
    /// Records a trigger for an event. Returns true if this was the last one that the event was waiting for.
    static bool MatchEventTriggers(ScriptedEvent& scriptedEvent, const std::string& triggerName);
    /// Marks the event as used up when it has started once for each of its trigger sets. It does not start again.
    static void AddToUsedAnimEvents(ScriptedEvent& scriptedEvent);
    /// Returns the prop, unit or enemy that will play an event, or null.
    static AnimEventTargetController* FindTarget(const AnimEvent& event);

    inline static Ref<AnimEventController> animEventMain;
    std::vector<ScriptedEvent> currentAnimEvents;
    DESCRIBE(AnimEventController, ())
};
