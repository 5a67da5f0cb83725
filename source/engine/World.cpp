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
World* current = nullptr;
}  // namespace

World::World(const Surroundings& surroundings) : surroundings_(surroundings) {
    if (current) throw std::logic_error("there is one world at a time");
    current = this;
    Clock::Open(surroundings.calendar, surroundings.window);
    Files::Open(surroundings_);
    Preferences::Open(surroundings_);
    Resources::Open(surroundings_);
    Device::Open(surroundings_);
    Screen::Open(surroundings_);
    Input::Open(surroundings_);
    Sound::Open(surroundings_);
}

World::~World() {
    Device::PutAway();
    const std::vector<Object*> roots = Population::Now().roots;
    for (Object* root : roots) root->Destroy();
    Bury();
    Sequences::Clear();
    Tweens::Clear();
    Templates::Clear();
    Population::Now().nextScene.clear();
    Sound::Close();
    Input::Close();
    Screen::Close();
    Device::Close();
    Resources::Close();
    Preferences::Close();
    Files::Close();
    current = nullptr;
}

World& World::Current() {
    if (!current) throw std::logic_error("there is no world");
    return *current;
}

void World::Quit() { Current().ended_ = true; }

bool World::Close() {
    const std::size_t shown = Alert::Shown();
    Device::PutAway();
    ended_ = Alert::Shown() == shown;
    if (!ended_) Device::InBackground(false);
    return ended_;
}

void World::Frame(float seconds) {
    Clock::MoveOn(seconds);
    Device::DeliverNews();
    Input::Deliver();
    StartNewcomers();
    StepFrames();
    Tweens::Step();
    Sequences::Step();
    Animators::Advance();
    Contacts::Update();
    Sound::Follow();
    Tweens::ShowNew();
    Screen::Draw();
    Sequences::StepEndOfFrame();
    const std::string nextScene = std::exchange(Population::Now().nextScene, {});
    if (!nextScene.empty())
        for (Object* root : Scene::Roots())
            if (!root->KeptOverScenes()) root->Destroy();
    Bury();
    if (!nextScene.empty()) Templates::Populate(nextScene);
}

void World::Frames(int count, float seconds) {
    while (count-- > 0) Frame(seconds);
}

void World::Run(float seconds) {
    for (const double end = Clock::Now(true) + static_cast<double>(seconds) - 1e-6; Clock::Now(true) < end;) Frame();
}

bool World::IsOlder(const Behaviour* a, const Behaviour* b) { return a->birth_ < b->birth_; }

void World::StartNewcomers() {
    // `OnStarted` may create further behaviours. They are started before the frame steps, too.
    Population& people = Population::Now();
    while (!people.newcomers.empty()) {
        std::vector<Behaviour*> newcomers = std::exchange(people.newcomers, {});
        std::sort(newcomers.begin(), newcomers.end(), IsOlder);
        for (Behaviour* newcomer : newcomers) {
            newcomer->waitsToStart_ = false;
            if (!newcomer->on_ || newcomer->started_) continue;
            newcomer->started_ = true;
            RunStep(*newcomer, "OnStarted", [&] { newcomer->OnStarted(); });
        }
    }
}

void World::StepFrames() {
    Population& people = Population::Now();
    const std::uint64_t step = ++people.frameSteps;
    const std::size_t count = people.framers.size();
    for (std::size_t i = 0; i < count; ++i) {
        Behaviour* behaviour = people.framers[i];
        if (!behaviour->on_ || behaviour->onSince_ == step) continue;
        RunStep(*behaviour, "OnFrame", [&] { behaviour->OnFrame(); });
    }
}

void World::Bury() {
    Population& people = Population::Now();
    if (people.dyingObjects.empty() && people.dyingBehaviours.empty()) return;

    // `OnDisabled` and `OnDestroyed` may destroy further objects, or attach some to those that are being deleted.
    std::vector<Object*> objects;
    std::vector<Behaviour*> behaviours;
    for (std::size_t first = 0; GatherDying(objects, behaviours); first = behaviours.size()) {
        const auto newOnes = behaviours.begin() + static_cast<std::ptrdiff_t>(first);
        std::sort(newOnes, behaviours.end(), IsOlder);
        for (std::size_t i = first; i < behaviours.size(); ++i) behaviours[i]->RefreshOn();
        for (std::size_t i = first; i < behaviours.size(); ++i)
            if (std::exchange(behaviours[i]->created_, false))
                RunStep(*behaviours[i], "OnDestroyed", [it = behaviours[i]] { it->OnDestroyed(); });
    }
    for (Behaviour* behaviour : behaviours) Sequences::Forget(*behaviour);

    const auto goes = [](const auto* it) { return it->buried_; };
    std::erase_if(people.newcomers, goes);
    std::erase_if(people.framers, goes);
    std::erase_if(people.behaviours, goes);
    std::erase_if(people.roots, goes);
    for (Behaviour* behaviour : behaviours) behaviour->Forget();
    for (Object* object : objects) {
        object->Forget();
        if (object->parent_ && !object->parent_->buried_) std::erase(object->parent_->children_, object);
    }
    for (Behaviour* behaviour : behaviours) {
        std::erase(behaviour->object->behaviours_, behaviour);
        delete behaviour;
    }
    for (Object* object : objects) delete object;
}

bool World::GatherDying(std::vector<Object*>& objects, std::vector<Behaviour*>& behaviours) {
    Population& people = Population::Now();
    const std::size_t before = objects.size() + behaviours.size();
    const auto take = [](auto* it, auto& list) {
        if (!it->buried_) list.push_back(it);
        it->destroyed_ = it->buried_ = true;
    };
    for (Behaviour* behaviour : std::exchange(people.dyingBehaviours, {})) take(behaviour, behaviours);
    for (Object* object : std::exchange(people.dyingObjects, {})) take(object, objects);
    for (std::size_t i = 0; i < objects.size(); ++i) {
        for (Behaviour* behaviour : objects[i]->behaviours_) take(behaviour, behaviours);
        for (Object* child : objects[i]->children_) take(child, objects);
    }
    return objects.size() + behaviours.size() > before;
}
