#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "records/ItemType.h"
#include "records/MultiTriggers.h"
#include "records/Vec3.h"

/// Where a prop or an actor of a scripted event is drawn: among the characters, on the ground below them, or above all
/// characters.
ENUM(LayerType, Character, Ground, Top)

/// The scripted events of all stages, in which props and actors move, play clips and drop items. Each stage has a Scene
/// with its events. The scene of the world map has the name "World Map".
struct AnimEventData {
    /// A sound that belongs to a step of a scripted event. The sound starts `delay` seconds after the step.
    struct Audio {
        std::string name;
        float delay = 0;
        float volume = 0;
        bool volIsDistDependent = false;  // if true, the sound is quieter the farther the Summoner (the hero) is away
        DESCRIBE(Audio, (), name, delay, volume, volIsDistDependent)

        Audio() = default;
        explicit Audio(std::string name) : name(std::move(name)), volume(1) {}
    };

    /// A scripted event: a timeline with steps that play clips, move, scale or fade a prop or actor, or fire triggers.
    /// All times are in seconds from the start of the event.
    struct AnimEvent {
        NESTED_ENUM(TargetType, StaticGO, Actor)
        NESTED_ENUM(ActorType, Player, Enemy)
        NESTED_ENUM(Type, Anim, Pos, Scale, Trigger, Alpha)

        struct SpriteState {
            float alpha = 0;
            LayerType layer = LayerType::Character;
            std::optional<Vec3> scale;
            DESCRIBE(SpriteState, (), alpha, layer, scale)
        };
        /// A step that starts a clip at `time0`. If `repeat` is above 0, the clip is started `repeat` times, at equal
        /// intervals between `time0` and `time1`.
        struct AnimData {
            std::string id, animName;
            float length = 0;
            float time0 = 0, time1 = 0;
            int repeat = 0;
            std::optional<Audio> audio;
            DESCRIBE(AnimData, (), id, animName, length, time0, time1, repeat, audio)
        };
        struct PosData {
            std::string id;
            vec3 pos{0};
            float time0 = 0, time1 = 0;
            bool dontChangeDir = false;
            std::optional<Audio> audio;
            DESCRIBE(PosData, (), id, pos, time0, time1, dontChangeDir, audio)
        };
        struct ScaleData {
            std::string id;
            vec3 scale{0};
            float time0 = 0, time1 = 0;
            std::optional<Audio> audio;
            DESCRIBE(ScaleData, (), id, scale, time0, time1, audio)
        };
        /// A step that fires a trigger: a named event of the stage, for which enemies or other scripted events can
        /// wait. `id` is the name of the trigger. The step can also drop an item.
        struct Trigger {
            std::string id;
            float time0 = 0;
            bool dropItem = false;
            ItemType item = ItemType::Empty;
            ItemDropDirection itemDir = ItemDropDirection::None;
            std::optional<Audio> audio;
            DESCRIBE(Trigger, (), id, time0, dropItem, item, itemDir, audio)
        };
        struct AlphaData {
            std::string id;
            float targetAlpha = 0;
            float time0 = 0, time1 = 0;
            std::optional<Audio> audio;
            DESCRIBE(AlphaData, (), id, targetAlpha, time0, time1, audio)
        };

        Unread<std::string> assignedLevel;
        /// The trigger (a named event of the stage) that starts this scripted event. Only used if
        /// `assignedMultiTriggers` is empty.
        std::string assignedTrigger;
        Unread<std::vector<std::string>> assignedTriggers;
        std::vector<MultiTriggers> assignedMultiTriggers;
        std::optional<SpriteState> initSpriteState;
        TargetType targetType = TargetType::StaticGO;
        std::string name, id;
        bool isDisabled = false;
        std::string staticGOPath;
        std::string actorName;
        ActorType actorType = ActorType::Player;
        vec3 staticPos{0};
        /// The name of another scripted event, or empty. The prop (an object on the stage) that played the other event
        /// then plays this event, too.
        std::string continueFromEvent;
        float length = 0;
        int eventLoopCount = 0;  // how often the event is repeated; a negative number repeats it forever
        std::vector<Type> allowedLoopType;
        bool activateActorOnEventEnd = false, disableTargetOnEventEnd = false;
        Type type = Type::Anim;
        std::vector<AnimData> animData;
        std::vector<PosData> posData;
        std::vector<ScaleData> scaleData;
        std::vector<Trigger> triggers;
        std::vector<AlphaData> alphaData;
        DESCRIBE(AnimEvent, (), assignedLevel, assignedTrigger, assignedTriggers, assignedMultiTriggers,
                 initSpriteState, targetType, name, id, isDisabled, staticGOPath, actorName, actorType, staticPos,
                 continueFromEvent, length, eventLoopCount, allowedLoopType, activateActorOnEventEnd,
                 disableTargetOnEventEnd, type, animData, posData, scaleData, triggers, alphaData)

        /// Whether a step of this scripted event fires the trigger `id`. A trigger is a named event of the stage.
        bool HasTrigger(std::string_view id) const;
    };

    struct Scene {
        std::string name;
        std::vector<AnimEvent> animEvents;
        DESCRIBE(Scene, (), name, animEvents)

        /// Returns the index of the event, or -1 if there is no event with this id.
        int IndexOf(std::string_view eventId) const;
        /// Removes the event with the same id, if there is one. Then inserts the new event at this index, or at the end
        /// if the list is shorter.
        void ReplaceEvent(const AnimEvent& event, int insertIndex);
    };

    std::vector<AnimEvent> animEvents;
    Unread<std::optional<AnimEvent>> activeAnimEvent;
    std::vector<Scene> scenes;
    DESCRIBE(AnimEventData, (), animEvents, activeAnimEvent, scenes)

    /// Returns null if there is no scene with this name.
    const Scene* GetScene(std::string_view sceneName) const;
    bool HasScene(std::string_view sceneName) const { return GetScene(sceneName) != nullptr; }
    /// Replaces the existing scene that has the same name. Does nothing if there is none.
    void ReplaceScene(const Scene& scene);

    /// Loads "Data/AnimEventData", or another file of that folder.
    static std::unique_ptr<AnimEventData> Load(std::string_view fileName = "AnimEventData");
};

template <class T>
const Type& TypeOf();
extern template const Type& TypeOf<AnimEventData>();
