/*
 * Runs a small battle with a recorder in place of the analytics service and compares the events it
 * receives with the expected texts. The observer is added once the battle is set up, and its
 * static functions then send each event to the recorder, which appends it to a list that the test
 * reads and clears between steps.
 */
#include "SmallBattle.h"
#include "battlefield/AnalyticsObserver.h"
#include "battlefield/GameTime.h"
#include "records/PlayerClassType.h"

// The events that an analytics service receives from a battle.

namespace {
class AnalyticsTest : public SmallBattle {
protected:
    // Writes an event with a value as its title and the rounded value, so that one list of texts
    // holds all kinds of events.
    struct EventRecorder : IGameAnalyticController {
        std::vector<std::string>& events;
        explicit EventRecorder(std::vector<std::string>& events) : events(events) {}
        void NewEvent(const std::string& title) override { events.push_back(title); }
        void NewEvent(const std::string& title, float value) override {
            events.push_back(fmt::format("{} {:.0f}", title, value));
        }
        void NewEventError(ErrorType, const std::string& message) override { events.push_back(message); }
    };
    std::vector<std::string> events;

    // The battle events begin with this name.
    AnalyticsTest() { stage.sceneInfo.sceneName = "Level 3"; }
    void SetUp() override {
        SmallBattle::SetUp();
        Object::Create("Observer")->Add<AnalyticsObserver>()->gameAnalyticController =
            std::make_unique<EventRecorder>(events);
    }
};
}  // namespace

TEST_F(AnalyticsTest, ABattleIsReportedFromItsStartToItsEnd) {
    using Events = std::vector<std::string>;
    SummonKnight(0);
    world->Run(3);

    AnalyticsObserver::SendPlayButtonEvent();  // sends the event after half a second
    // 0.4 seconds are too early for the event, and 0.4 + 0.2 = 0.6 are enough.
    world->Run(0.4f);
    EXPECT_EQ(events, Events());
    world->Run(0.2f);
    EXPECT_EQ(events, Events{"Level 3:Story:Easy:Play"});

    // A ghost (a fallen unit) counts as part of the formation, too.
    auto* archer = Object::Create("Ghost")->Add<UnitController>();
    archer->classType = PlayerClassType::Archer;
    PlayerController::ghostFollowers.Add(archer);
    events.clear();
    // Read before the event is sent, and rounded like the recorder's values.
    const int seconds = static_cast<int>(std::nearbyint(GameController::GameTime()->Total()));
    AnalyticsObserver::SendGameEndEvent(AnalyticsObserver::GameResult::Win);
    EXPECT_EQ(events, (Events{"Level 3:Story:Easy:Win count", "Level 3:Story:Easy:Win:Formation:Knight,Archer",
                              fmt::format("Level 3:Story:Easy:Win:LevelEndedTime {}", seconds),
                              "Level 3:Story:Easy:Win:NearestPathPoint:Start"}));

    events.clear();
    PlayerController::SetChosenToMoveUnit(PlayerController::enabledFollowers.First());
    PlayerController::ChosenToMoveTo({0, 0, 500000});  // there is no place for a unit so far away
    EXPECT_EQ(events, Events{"No BattlePoint is found while moving unit. Something is wrong."});
}
