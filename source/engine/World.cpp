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

World::~World() {
    Device::PauseForExit();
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

/// Lets the game save, as if it went to the background. If that shows an alert, the game goes on, so that the player
/// can read it.
bool World::TryClose() {
    const std::size_t alertCountBefore = Alert::ShownCount();
    Device::PauseForExit();
    hasEnded_ = Alert::ShownCount() == alertCountBefore;
    if (!hasEnded_) Device::InBackground(false);
    return hasEnded_;
}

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
    Tweens::StepNewTweens();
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
    for (const double end = Clock::Now(/*realTime=*/true) + static_cast<double>(seconds) - 1e-6;
         Clock::Now(/*realTime=*/true) < end;)
        Frame();
}

bool World::IsOlder(const Behaviour* a, const Behaviour* b) { return a->creationNumber_ < b->creationNumber_; }

void World::CallOnStarted() {
    // `OnStarted` may create further behaviours. They are started before the first `OnFrame`, too.
    Population& population = Population::Current();
    while (!population.behavioursToStart.empty()) {
        std::vector<Behaviour*> newBehaviours = std::exchange(population.behavioursToStart, {});
        std::sort(newBehaviours.begin(), newBehaviours.end(), IsOlder);
        for (Behaviour* behaviour : newBehaviours) {
            behaviour->isQueuedToStart_ = false;
            if (!behaviour->isOn_ || behaviour->hasStarted_) continue;
            behaviour->hasStarted_ = true;
            RunStep(*behaviour, "OnStarted", [&] { behaviour->OnStarted(); });
        }
    }
}

void World::CallOnFrame() {
    Population& population = Population::Current();
    const std::uint64_t pass = ++population.onFramePass;
    // Behaviours that are added or switched on during this loop first run in the next frame.
    const std::size_t count = population.behavioursWithOnFrame.size();
    for (std::size_t i = 0; i < count; ++i) {
        Behaviour* behaviour = population.behavioursWithOnFrame[i];
        if (!behaviour->isOn_ || behaviour->switchedOnInPass_ == pass) continue;
        RunStep(*behaviour, "OnFrame", [&] { behaviour->OnFrame(); });
    }
}

void World::DeleteDestroyed() {
    Population& population = Population::Current();
    if (population.destroyedObjects.empty() && population.destroyedBehaviours.empty()) return;

    // `OnDisabled` and `OnDestroyed` may destroy further objects, or attach some to those that are being deleted. Each
    // round handles what the previous one has added.
    std::vector<Object*> objects;
    std::vector<Behaviour*> behaviours;
    for (std::size_t firstNew = 0; CollectDestroyed(objects, behaviours); firstNew = behaviours.size()) {
        const auto newBegin = behaviours.begin() + static_cast<std::ptrdiff_t>(firstNew);
        std::sort(newBegin, behaviours.end(), IsOlder);
        for (std::size_t i = firstNew; i < behaviours.size(); ++i) behaviours[i]->UpdateIsOn();  // runs `OnDisabled`
        for (std::size_t i = firstNew; i < behaviours.size(); ++i)
            if (std::exchange(behaviours[i]->isInitialized_, false))
                RunStep(*behaviours[i], "OnDestroyed", [behaviour = behaviours[i]] { behaviour->OnDestroyed(); });
    }
    for (Behaviour* behaviour : behaviours) Sequences::StopAllInvolving(*behaviour);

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

/// Adds all destroyed objects and behaviours, with everything below them, to the lists. Returns false if there were no
/// new ones.
bool World::CollectDestroyed(std::vector<Object*>& objects, std::vector<Behaviour*>& behaviours) {
    Population& population = Population::Current();
    const std::size_t countBefore = objects.size() + behaviours.size();
    const auto collect = [](auto* item, auto& list) {
        if (!item->isBeingDeleted_) list.push_back(item);
        item->destroyed_ = item->isBeingDeleted_ = true;
    };
    for (Behaviour* behaviour : std::exchange(population.destroyedBehaviours, {})) collect(behaviour, behaviours);
    for (Object* object : std::exchange(population.destroyedObjects, {})) collect(object, objects);
    for (std::size_t i = 0; i < objects.size(); ++i) {
        for (Behaviour* behaviour : objects[i]->behaviours_) collect(behaviour, behaviours);
        for (Object* child : objects[i]->children_) collect(child, objects);
    }
    return objects.size() + behaviours.size() > countBefore;
}
