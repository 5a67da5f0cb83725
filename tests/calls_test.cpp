#include <gtest/gtest.h>

#include "engine/Engine.h"
#include "engine/World.h"

namespace {
class Bell : public Behaviour {
public:
    NESTED_ENUM(Tone, Low, High)
    struct Chime {
        std::string name;
        std::vector<int> beats;
        DESCRIBE(Chime, (), name, beats)
    };
    std::vector<Chime> chimes{{"noon", {1, 2}}};
    static int count;
    std::string last;

    void Ring() { last = "ring"; }
    void Ring(int times) { last = "ring " + std::to_string(times); }
    void Loud(float volume) { last = "loud " + std::to_string(volume); }
    void Mute(bool mute) { last = mute ? "mute" : "unmute"; }
    void Tune(Tone tone) { last = tone == Tone::High ? "high" : "low"; }
    void Say(const std::string& text) { last = "say " + text; }
    void Move(vec3 place) { last = "move " + std::to_string(place.x); }
    void Follow(Bell* other) { last = other ? "follow " + other->object->name : "follow none"; }
    Sequence Swing(Ref<Object> rope) {
        last = "swing";
        co_await NextFrame();
        last = "swung " + rope->name;
    }
    static void Forget() { count = 0; }
    int Beats() const { return 3; }

    DESCRIBE(Bell, (), chimes, count, last, (void())Ring, (void(int))Ring, Loud, Mute, Tune, Say, Move, Follow, Swing,
             Forget, Beats)
};
int Bell::count = 4;
DESCRIBED_BEHAVIOUR(Bell);
}  // namespace

TEST(CallsTest, AnOperationTakesWhatCanBeUnderstood) {
    Log::Quiet(true);
    World world;
    Object* tower = Object::Create("Tower");
    auto* bell = tower->Add<Bell>();
    const struct {
        const char* operation;
        Argument argument;
        const char* done;  // empty if it does not fit
    } cases[] = {
        {"Ring", {}, "ring"},
        {"Ring", 5, "ring 5"},
        {"Ring", "5", "ring 5"},
        {"Ring", 2.0f, "ring 2"},
        {"Ring", "often", "ring"},  // the one that takes nothing is content with anything
        {"Loud", 1, "loud 1.000000"},
        {"Mute", 1, "mute"},
        {"Mute", "false", "unmute"},
        {"Tune", Bell::Tone::High, "high"},
        {"Tune", "High", "high"},
        {"Tune", "Middle", ""},
        {"Say", 7, "say 7"},
        {"Say", {}, ""},
        {"Move", vec3(2, 0, 0), "move 2.000000"},
        {"Move", "2 0 0", "move 2.000000"},
        {"Follow", tower, "follow Tower"},
        {"Follow", bell, "follow Tower"},
        {"Follow", "Tower", "follow Tower"},
        {"Follow", static_cast<Object*>(nullptr), "follow none"},
        {"Rung", {}, ""},
    };
    for (const auto& one : cases) {
        bell->last = "";
        EXPECT_EQ(bell->Call(one.operation, one.argument), *one.done != 0) << one.operation;
        EXPECT_EQ(bell->last, one.done) << one.operation;
    }

    tower->Call("Swing", tower);
    EXPECT_EQ(bell->last, "swing");
    world.Frame();
    EXPECT_EQ(bell->last, "swung Tower");
}

TEST(CallsTest, EverythingDescribedCanBeShown) {
    World world;
    auto* bell = Object::Create("Tower")->Add<Bell>();
    EXPECT_EQ(ClassTable::Show(*bell, "count"), "4");
    EXPECT_EQ(ClassTable::Show(*bell, "Beats"), "3");
    EXPECT_EQ(ClassTable::Show(*bell, "enabled"), "true");
    EXPECT_EQ(ClassTable::Show(*bell, "chimes.size"), "1");
    EXPECT_EQ(ClassTable::Show(*bell, "chimes.0.name"), "noon");
    EXPECT_EQ(ClassTable::Show(*bell, "chimes.0.beats"), "1, 2");
    EXPECT_EQ(ClassTable::Show(*bell, "chimes.1.name"), std::nullopt);
    EXPECT_EQ(ClassTable::Show(*bell, "Ring"), std::nullopt) << "it answers nothing";
    bell->Call("Forget");
    EXPECT_EQ(Bell::count, 0);
}
