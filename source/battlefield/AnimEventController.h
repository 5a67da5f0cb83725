#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"
#include "records/AnimEventData.h"

class AnimEventTargetController;

/// Starts the little scenes that are scripted for a stage or the world map when their triggers fire, and chooses who
/// plays them. It lives for the whole run.
class AnimEventController : public Behaviour {
public:
    using AnimEvent = AnimEventData::AnimEvent;

    /// Takes the events of a stage, or of the "World Map". Without any, those of the scene before stay.
    static void Init(const std::string& sceneName);
    /// Has the props loaded that play them.
    static void AddAssets();
    static void ActivateAnimEvent(const std::string& triggerName);
    static bool ContainsEvent(const std::string& eventName);

    void OnCreated() override { animEventMain = this; }

private:
    /// A set of triggers that starts an event once they have all fired.
    struct AnimEventTriggers {
        bool activated = false;
        std::vector<std::string> triggers;  // of the set, that have fired
    };
    struct Scripted {
        AnimEvent event;
        std::vector<AnimEventTriggers> sets;  // as the event lists them
        bool isUsed = false;
    };
    void Init_p(const std::string& sceneName);
    static bool MatchEventTriggers(Scripted& scripted, const std::string& triggerName);
    /// It has begun, and does so once more for each set that is still to come.
    static void AddToUsedAnimEvents(Scripted& scripted);
    static AnimEventTargetController* FindTarget(const AnimEvent& event);

    inline static Ref<AnimEventController> animEventMain;
    std::vector<Scripted> currentAnimEvents;
    DESCRIBE(AnimEventController, ())
};
