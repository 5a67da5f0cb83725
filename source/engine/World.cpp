#include "engine/World.h"

#include <algorithm>

#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/data/Preferences.h"
#include "engine/data/Resources.h"
#include "engine/device/Alert.h"
#include "engine/device/Device.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Screen.h"
#include "engine/input/Contacts.h"
#include "engine/input/Input.h"
#include "engine/scene/Population.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "engine/sound/Sound.h"
#include "engine/time/Clock.h"
#include "engine/time/Sequences.h"
#include "engine/time/Time.h"
#include "engine/time/Tweens.h"

namespace {
World* currentWorld = nullptr;
}  // namespace

/// Opens all parts of the engine. Throws if there is already a World.
World::World(const HostEnvironment& environment) : environment_(environment) {
    if (currentWorld) throw std::logic_error("only one World can exist at a time");
    currentWorld = this;
    Clock::Open(environment.startDateTime, environment.hasWindow);
    Files::Open(environment_);
    Preferences::Open(environment_);
    Resources::Open(environment_);
    Device::Open(environment_);
    Screen::Open(environment_);
    Input::Open(environment_);
    Sound::Open(environment_);
}

/// Lets the game save, destroys all objects, and closes the parts of the engine.
World::~World() {
    Device::PauseForExit();  // behaviours save when they are paused
    const std::vector<Object*> roots = Population::Current().roots;
    for (Object* root : roots) root->Destroy();
    DeleteDestroyed();
    Sequences::Clear();
    Tweens::Clear();
    Templates::Clear();
    Population::Current().nextScene.clear();
    Sound::Close();
    Input::Close();
    Screen::Close();
    Device::Close();
    Resources::Close();
    Preferences::Close();
    Files::Close();
    currentWorld = nullptr;
}

World& World::Current() {
    if (!currentWorld) throw std::logic_error("there is no World");
    return *currentWorld;
}

void World::Quit() { Current().hasEnded_ = true; }

/// Called when the player closes the game. Lets the game save. If an alert appears, for example because the game cannot
/// save, the game goes on, so that the player can read the alert.
bool World::TryClose() {
    const std::size_t alertCountBefore = Alert::ShownCount();
    Device::PauseForExit();  // behaviours save when they are paused
    const bool hasAlertAppeared = Alert::ShownCount() != alertCountBefore;
    hasEnded_ = !hasAlertAppeared;
    if (!hasEnded_) Device::InBackground(false);  // ends the pause
    return hasEnded_;
}

/// Runs one frame. If another scene has been requested, replaces the current one at the end.
void World::Frame(float seconds) {
    Clock::Advance(seconds);
    Device::DeliverEvents();
    Input::Deliver();
    CallOnStarted();
    CallOnFrame();
    Tweens::Step();
    Sequences::Step();
    Animators::Advance();
    Contacts::Update();
    Sound::Update();
    Tweens::StepNewTweens();  // so that the picture already shows their first values
    Screen::Draw();
    Sequences::StepEndOfFrame();

    const std::string nextScene = std::exchange(Population::Current().nextScene, {});
    if (!nextScene.empty())
        for (Object* root : Scene::Roots())
            if (!root->IsKeptOverScenes()) root->Destroy();
    DeleteDestroyed();
    if (!nextScene.empty()) Templates::CreateScene(nextScene);
}

void World::Frames(int count, float seconds) {
    while (count-- > 0) Frame(seconds);
}

void World::Run(float seconds) {
    constexpr double ROUNDING_ERROR = 1e-6;  // must not cause another frame
    const double endTime = Clock::Now(/*realTime=*/true) + static_cast<double>(seconds) - ROUNDING_ERROR;
    while (Clock::Now(/*realTime=*/true) < endTime) Frame();
}

bool World::IsOlder(const Behaviour* a, const Behaviour* b) { return a->creationNumber_ < b->creationNumber_; }

/// Calls `OnStarted` of all new behaviours, the oldest first.
void World::CallOnStarted() {
    // `OnStarted` may create further behaviours. They are started before the first `OnFrame`, too.
    Population& population = Population::Current();
    while (!population.behavioursToStart.empty()) {
        std::vector<Behaviour*> newBehaviours = std::exchange(population.behavioursToStart, {});
        std::sort(newBehaviours.begin(), newBehaviours.end(), IsOlder);
        for (Behaviour* behaviour : newBehaviours) {
            behaviour->isQueuedToStart_ = false;
            if (!behaviour->isOn_ || behaviour->hasStarted_) continue;  // one that is off waits until it is switched on
            behaviour->hasStarted_ = true;
            RunAndLogErrors(*behaviour, "OnStarted", [&] { behaviour->OnStarted(); });
        }
    }
}

/// Calls `OnFrame` of all behaviours that are on. Those that are created or switched on during this loop have to wait
/// for the next frame.
void World::CallOnFrame() {
    Population& population = Population::Current();
    const std::uint64_t pass = ++population.onFramePass;
    const std::size_t count = population.behavioursWithOnFrame.size();  // new behaviours are added behind these
    for (std::size_t i = 0; i < count; ++i) {
        Behaviour* behaviour = population.behavioursWithOnFrame[i];
        if (!behaviour->isOn_ || behaviour->switchedOnInPass_ == pass) continue;
        RunAndLogErrors(*behaviour, "OnFrame", [&] { behaviour->OnFrame(); });
    }
}

/// Deletes everything that has been destroyed during this frame, after `OnDisabled` and `OnDestroyed` have run for it.
void World::DeleteDestroyed() {
    Population& population = Population::Current();
    if (population.destroyedObjects.empty() && population.destroyedBehaviours.empty()) return;

    // `OnDisabled` and `OnDestroyed` may destroy more objects, or attach new ones to those that are being deleted. Each
    // round of this loop handles what the previous one has added.
    std::vector<Object*> objects;
    std::vector<Behaviour*> behaviours;
    for (std::size_t firstNew = 0; CollectDestroyed(objects, behaviours); firstNew = behaviours.size()) {
        const auto newBegin = behaviours.begin() + static_cast<std::ptrdiff_t>(firstNew);
        std::sort(newBegin, behaviours.end(), IsOlder);
        for (std::size_t i = firstNew; i < behaviours.size(); ++i) behaviours[i]->UpdateIsOn();  // runs `OnDisabled`
        for (std::size_t i = firstNew; i < behaviours.size(); ++i)
            if (std::exchange(behaviours[i]->isInitialized_, false))
                RunAndLogErrors(*behaviours[i], "OnDestroyed",
                                [behaviour = behaviours[i]] { behaviour->OnDestroyed(); });
    }
    for (Behaviour* behaviour : behaviours) Sequences::StopAllInvolving(*behaviour);

    // Remove all references, so that nobody can find the deleted ones.
    const auto isBeingDeleted = [](const auto* item) { return item->isBeingDeleted_; };
    std::erase_if(population.behavioursToStart, isBeingDeleted);
    std::erase_if(population.behavioursWithOnFrame, isBeingDeleted);
    std::erase_if(population.behaviours, isBeingDeleted);
    std::erase_if(population.roots, isBeingDeleted);
    for (Behaviour* behaviour : behaviours) behaviour->InvalidateRefs();
    for (Object* object : objects) {
        object->InvalidateRefs();
        if (object->parent_ && !object->parent_->isBeingDeleted_) std::erase(object->parent_->children_, object);
    }

    for (Behaviour* behaviour : behaviours) {
        std::erase(behaviour->object->behaviours_, behaviour);
        delete behaviour;
    }
    for (Object* object : objects) delete object;
}

/// Adds all newly destroyed objects and behaviours to the lists, and everything below these objects. Returns false if
/// there are none.
bool World::CollectDestroyed(std::vector<Object*>& objects, std::vector<Behaviour*>& behaviours) {
    Population& population = Population::Current();
    const std::size_t countBefore = objects.size() + behaviours.size();

    // Adds an item to its list, unless the item is already there. Only this function sets `isBeingDeleted_`, so the
    // flag tells which items are in the lists. `destroyed_` can be set earlier, by `Destroy`.
    const auto collect = [](auto* item, auto& list) {
        const bool isAlreadyInList = item->isBeingDeleted_;
        if (!isAlreadyInList) list.push_back(item);
        item->destroyed_ = item->isBeingDeleted_ = true;
    };
    for (Behaviour* behaviour : std::exchange(population.destroyedBehaviours, {})) collect(behaviour, behaviours);
    for (Object* object : std::exchange(population.destroyedObjects, {})) collect(object, objects);

    // `objects` grows during this loop, which therefore also reaches the children of children.
    for (std::size_t i = 0; i < objects.size(); ++i) {
        for (Behaviour* behaviour : objects[i]->behaviours_) collect(behaviour, behaviours);
        for (Object* child : objects[i]->children_) collect(child, objects);
    }
    return objects.size() + behaviours.size() > countBefore;
}
