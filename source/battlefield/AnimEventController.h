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
    /// A set of triggers. The event starts when all of them have fired.
    struct AnimEventTriggers {
        bool activated = false;
        std::vector<std::string> triggers;  // the triggers of this set that have fired
    };
    struct ScriptedEvent {
        AnimEvent event;
        std::vector<AnimEventTriggers> triggerSets;  // one for each set of triggers of the event, in the same order
        bool isUsedUp = false;
    };
    void Init_p(const std::string& sceneName);
    static bool MatchEventTriggers(ScriptedEvent& scriptedEvent, const std::string& triggerName);
    /// Marks the event as used when it has started once for each of its sets.
    static void AddToUsedAnimEvents(ScriptedEvent& scriptedEvent);
    static AnimEventTargetController* FindTarget(const AnimEvent& event);

    inline static Ref<AnimEventController> animEventMain;
    std::vector<ScriptedEvent> currentAnimEvents;
    DESCRIBE(AnimEventController, ())
};
