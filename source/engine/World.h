#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "engine/data/DateTime.h"

class Behaviour;
class Object;

/// Describes the machine that the game runs on. The game reads these values from the system when it starts. Tests
/// choose them.
struct HostEnvironment {
    int screenWidth = 1366, screenHeight = 768;
    std::string platform = "Linux";  // a value of the enumeration `Device::Platform`, as text
    std::string language = "en";     // the code of the player's language
    int memoryInMegabytes = 4096;
    bool isDebugBuild = false;
    bool isOnline = false;
    /// The date and time at which the game starts. Ignored if there is a window: the game then uses the system's clock.
    DateTime startDateTime = {2026, 1, 1, 12, 0, 0, 0};
    std::filesystem::path contentFolder;  // the folder with the files of the game, which the game never changes
    /// The folder for saved games and preferences. If this path is empty, nothing is saved on the disk.
    std::filesystem::path saveFolder;
    bool hasWindow = false;  // if true, the game opens a window and plays sounds
};

/// The engine: all objects of the game, and its clock. Only one World can exist at a time. Start the complete game only
/// once in a process, because its static variables keep their values.
///
///     World world;
///     Object* door = Object::Create("Door");
///     door->Add<Door>();
///     world.Frame(0.5f);
class World {
public:
    explicit World(const HostEnvironment& environment = {});
    ~World();
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    /// Runs one frame. The game relies on the order of these steps. Within each step, older behaviours, tweens and
    /// sequences (coroutines) come before newer ones. A behaviour is on while it is enabled, and its object and all
    /// parents are active.
    ///
    ///  1. Time advances, by a tenth of a second at most.
    ///  2. Events from outside arrive: going to the background and back, answers of alerts and services, touches, keys.
    ///  3. `OnStarted` runs for new behaviours that are on.
    ///  4. `OnFrame` runs for behaviours that are on. Those switched on during this step wait for the next frame.
    ///  5. Tweens advance, and delayed calls that are due are made.
    ///  6. Sequences whose wait is over continue.
    ///  7. Animation clips advance and fire their events.
    ///  8. Colliders that begin or cease to touch each other fire their events.
    ///  9. The frame is drawn.
    /// 10. Sequences that wait for the end of the frame continue.
    /// 11. Destroyed objects are deleted. Then the next scene is loaded, if there is one.
    ///
    /// Each wait of a sequence lasts at least until the next frame. Only waits for the end of the frame or for an event
    /// of a clip can end earlier.
    void Frame(float seconds = 1.0f / 60);
    void Frames(int count, float seconds = 1.0f / 60);
    /// Runs frames of 1/60 second until `seconds` have passed. This includes time during which the game is paused.
    void Run(float seconds);

    /// Returns the existing World. Throws if there is none.
    static World& Current();
    const HostEnvironment& Environment() const { return environment_; }
    /// Makes `HasEnded` return true. The game calls this to quit.
    static void Quit();
    bool HasEnded() const { return hasEnded_; }
    /// Lets the game save before it closes. Returns false if an alert has appeared, for example because the disk is
    /// full. The game must then run on, so that the player can read the alert.
    bool TryClose();

private:
    /// Whether `a` was created before `b`.
    static bool IsOlder(const Behaviour* a, const Behaviour* b);
    void CallOnStarted();
    void CallOnFrame();
    void DeleteDestroyed();
    /// Adds to these lists everything that was destroyed since the last call. This includes the children and behaviours
    /// of destroyed objects. Returns whether anything was added.
    bool CollectDestroyed(std::vector<Object*>& objects, std::vector<Behaviour*>& behaviours);

    HostEnvironment environment_;
    bool hasEnded_ = false;
};
