#include "engine/World.h"

#include <algorithm>

#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/data/Preferences.h"
#include "engine/data/Resources.h"
#include "engine/device/Device.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Screen.h"
#include "engine/input/Contacts.h"
#include "engine/input/Input.h"
#include "engine/scene/Calls.h"
#include "engine/scene/Population.h"
#include "engine/scene/Templates.h"
#include "engine/sound/Sound.h"
#include "engine/time/Clock.h"
#include "engine/time/Sequences.h"
#include "engine/time/Time.h"
#include "engine/time/Tweens.h"

namespace {
World* current = nullptr;

void Gather(Object* object, std::vector<Object*>& all) {
    all.push_back(object);
    for (Object* child : object->Children()) Gather(child, all);
}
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
    const std::vector<Object*> roots = Population::Now().roots;
    for (Object* root : roots) root->Destroy();
    Bury();
    Sequences::Clear();
    Tweens::Clear();
    Calls::Clear();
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

void World::Frame(float seconds) {
    Clock::MoveOn(seconds);
    Device::DeliverNews();
    Input::Deliver();
    StartNewcomers();
    StepFrames();
    Tweens::Step();
    Calls::Step();
    Sequences::Step();
    Animators::Advance();
    Contacts::Update();
    Sound::Follow();
    Screen::Draw();
    Sequences::StepEndOfFrame();
    Bury();
    if (const std::string next = std::exchange(Population::Now().nextScene, {}); !next.empty())
        Templates::Populate(next);
}

void World::Frames(int count, float seconds) {
    while (count-- > 0) Frame(seconds);
}

void World::Run(float seconds) {
    for (const double end = Clock::Now(true) + static_cast<double>(seconds) - 1e-6; Clock::Now(true) < end;) Frame();
}

void World::StartNewcomers() {
    // Starting one may bring others; they start before the frame steps, too.
    Population& people = Population::Now();
    while (!people.newcomers.empty()) {
        std::vector<Behaviour*> newcomers = std::exchange(people.newcomers, {});
        std::sort(newcomers.begin(), newcomers.end(),
                  [](const Behaviour* a, const Behaviour* b) { return a->age_ < b->age_; });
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
        if (!behaviour->on_ || !behaviour->started_ || behaviour->onSince_ == step) continue;
        RunStep(*behaviour, "OnFrame", [&] { behaviour->OnFrame(); });
    }
}

void World::Bury() {
    // The last steps of the dying may take others with them.
    Population& people = Population::Now();
    while (!people.dyingObjects.empty() || !people.dyingBehaviours.empty()) {
        std::vector<Object*> objects;
        for (Object* object : std::exchange(people.dyingObjects, {})) Gather(object, objects);
        std::vector<Object*> whole = objects;
        std::sort(whole.begin(), whole.end());
        whole.erase(std::unique(whole.begin(), whole.end()), whole.end());
        const auto dies = [&](const Object* object) { return std::binary_search(whole.begin(), whole.end(), object); };

        // A child that was destroyed by itself, too, is met twice.
        std::vector<Behaviour*> behaviours;
        for (Behaviour* behaviour : std::exchange(people.dyingBehaviours, {}))
            if (!dies(behaviour->object)) behaviours.push_back(behaviour);
        for (Object* object : objects) {
            if (object->buried_) continue;
            object->buried_ = true;
            behaviours.insert(behaviours.end(), object->behaviours_.begin(), object->behaviours_.end());
        }

        for (Behaviour* behaviour : behaviours) {
            behaviour->destroyed_ = behaviour->buried_ = true;
            behaviour->enabled_ = false;
            behaviour->RefreshOn();
        }
        for (Behaviour* behaviour : behaviours)
            if (behaviour->created_) RunStep(*behaviour, "OnDestroyed", [&] { behaviour->OnDestroyed(); });
        for (Behaviour* behaviour : behaviours) Sequences::Forget(*behaviour);

        const auto gone = [](const Behaviour* behaviour) { return behaviour->buried_; };
        std::erase_if(people.newcomers, gone);
        std::erase_if(people.framers, gone);
        std::erase_if(people.behaviours, gone);
        for (Behaviour* behaviour : behaviours) {
            behaviour->Forget();
            if (!dies(behaviour->object)) {
                std::erase(behaviour->object->behaviours_, behaviour);
                delete behaviour;
            }
        }
        for (Object* object : whole) object->Forget();
        for (Object* object : whole)
            if (!object->parent_)
                std::erase(people.roots, object);
            else if (!dies(object->parent_))
                std::erase(object->parent_->children_, object);
        for (Object* object : whole) delete object;
    }
}
