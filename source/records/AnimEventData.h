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

/// Among what a stage prop is drawn.
ENUM(LayerType, Character, Ground, Top)

/// The little scenes that play on a stage: props and actors that move, speak and drop things. They are sorted by the
/// stage's name; those of the world map stand under "World Map".
struct AnimEventData {
    /// The sound of a step.
    struct Audio {
        std::string name;
        float delay = 0;
        float volume = 0;
        bool volIsDistDependent = false;  // fades with the distance from the Summoner
        DESCRIBE(Audio, (), name, delay, volume, volIsDistDependent)

        Audio() = default;
        explicit Audio(std::string name) : name(std::move(name)), volume(1) {}
    };

    /// One of them: a timeline with steps of five kinds. Times are seconds from its start.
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
        /// Plays a clip once, or `repeat` times spread over its span.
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
        /// Fires the stage trigger `id`, and may drop something.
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
        std::string assignedTrigger;  // starts it, unless there are sets of triggers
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
        std::string continueFromEvent;  // played on by the prop that played this one
        float length = 0;
        int eventLoopCount = 0;  // below 0 for ever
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

        /// Does one of its steps fire the trigger?
        bool HasTrigger(std::string_view id) const;
    };

    struct Scene {
        std::string name;
        std::vector<AnimEvent> animEvents;
        DESCRIBE(Scene, (), name, animEvents)

        /// -1 if there is none with that id.
        int IndexOf(std::string_view eventId) const;
        /// Puts the event at a place in the list, or at its end. One with the same id goes.
        void ReplaceEvent(const AnimEvent& event, int addIndex);
    };

    std::vector<AnimEvent> animEvents;
    Unread<std::optional<AnimEvent>> activeAnimEvent;
    std::vector<Scene> scenes;
    DESCRIBE(AnimEventData, (), animEvents, activeAnimEvent, scenes)

    /// None if there is no scene of that name.
    const Scene* GetScene(std::string_view sceneName) const;
    bool HasScene(std::string_view sceneName) const { return GetScene(sceneName) != nullptr; }
    /// Takes the place of the one with its name, if there is one.
    void ReplaceScene(const Scene& scene);

    /// "Data/AnimEventData", or another file of that folder.
    static std::unique_ptr<AnimEventData> Load(std::string_view fileName = "AnimEventData");
};

template <class T>
const Type& TypeOf();
extern template const Type& TypeOf<AnimEventData>();
