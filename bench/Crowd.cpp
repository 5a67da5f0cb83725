#include "Crowd.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <fstream>
#include <vector>

#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Painter.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Screen.h"
#include "engine/input/Collider.h"

namespace {
constexpr float WIDTH = 256, DEPTH = 192;  // of the field that the camera sees
constexpr float WALK = 12;                 // units a second
constexpr int SORT_EVERY = 28;             // frames
constexpr int FIRST_ORDER = 41, ORDER_STEP = 5;
constexpr std::array OURS{"Knight", "Archer", "Magician", "Rogue", "Berserker", "Cleric"};
constexpr std::array THEIRS{"Dire Wolf", "Bandit", "Goo", "Troll"};

Sprite* Hang(Object* parent, const char* name, const char* collection, const char* picture, vec3 place) {
    Object* object = Object::Create(name, parent);
    object->LocalPosition(place);
    auto* sprite = object->Add<Sprite>();
    sprite->CollectionName(collection);
    sprite->PictureName(picture);
    return sprite;
}

class Fighter : public Behaviour {
public:
    void Join(const char* collection, float facing) {
        facing_ = facing;
        shadow_ = Hang(object, "Shadow", "Shadow", "Shadow", {});
        body_ = Object::Create("Sprite", object)->Add<AnimatedSprite>();
        body_->CollectionName(collection);
        body_->Scale({-facing * Sprite::PIXEL_PERFECT, Sprite::PIXEL_PERFECT, Sprite::PIXEL_PERFECT});
        back_ = Hang(object, "Bar", "Bars", "Background", {0, 0, 19});
        bar_ = Hang(object, "Health", "Bars", facing > 0 ? "Health" : "Enemy Health", {0, 0, 19});
        collider_ = object->Add<BoxCollider>();
        collider_->size = {9, 10, 6};
        collider_->onContact.Add(this, &Fighter::OnContact);
        collider_->onContactEnded.Add(this, &Fighter::OnContactEnded);
        object->Add<Body>();

        TweenOptions there{.ease = TweenType::easeInOutQuad, .loopType = TweenType::pingPong};
        Tween::Value(
            object, 0.4f, 1.0f, 0.5f, [this](float alpha) { shadow_->Alpha(alpha); }, there);
        Tween::Value(
            object, 0.2f, 1.0f, Chance::Between(2, 6), [this](float part) { ShowHealth(part); }, there);
        Start(Fight());
    }

    void OnFrame() override {
        if (neighbours_ > 0) return;
        vec3 place = object->Position();
        place.x += facing_ * WALK * Time::Delta();
        if (std::abs(place.x) > WIDTH / 2) place.x = -facing_ * WIDTH / 2;
        object->Position(place);
    }

    void Order(int order) {
        shadow_->SortingOrder(order - 1);
        body_->SortingOrder(order);
        back_->SortingOrder(order + 1);
        bar_->SortingOrder(order + 2);
    }

private:
    Sequence Fight() {
        for (;;) {
            body_->Play("Walk");
            co_await Seconds(Chance::Between(0.5f, 2));
            if (neighbours_ == 0) continue;
            body_->Play("Attack");
            co_await Seconds(0.6f);
        }
    }
    void OnContact(Collider*) { ++neighbours_; }
    void OnContactEnded(Collider*) { --neighbours_; }
    void ShowHealth(float part) {
        const vec3 scale = back_->Scale();
        bar_->Scale({scale.x * part, scale.y, scale.z});
    }

    Ref<AnimatedSprite> body_;
    Ref<Sprite> shadow_, back_, bar_;
    Ref<BoxCollider> collider_;
    float facing_ = 1;
    int neighbours_ = 0;
};

class Sorter : public Behaviour {
public:
    std::vector<Ref<Fighter>> fighters;

    void OnFrame() override {
        if (Time::Frame() % SORT_EVERY != 0) return;
        std::sort(fighters.begin(), fighters.end(),
                  [](auto& a, auto& b) { return a->object->Position().z > b->object->Position().z; });
        int order = FIRST_ORDER;
        for (const Ref<Fighter>& fighter : fighters) {
            fighter->Order(order);
            order += ORDER_STEP;
        }
    }
};

void Shoot(int arrows) {
    for (int i = 0; i < arrows; ++i) {
        Sprite* arrow = Hang(nullptr, "Arrow", "Arrow", "Arrow", {});
        arrow->SortingOrder(20000);
        const vec3 from{-WIDTH / 2, 0, Chance::Between(-DEPTH / 2, DEPTH / 2)}, way{WIDTH / 2, 0, 0};
        Tween::MoveAlong(arrow->object, {from, from + way + vec3(0, 0, 20), from + way * 2.0f}, Chance::Between(1, 2),
                         {.loopType = TweenType::clamp});
    }
}
}  // namespace

void Crowd::Fill(int figures) {
    Chance::Seed(1);
    Object* camera = Object::Create("Camera");
    camera->Position({0, 500, 0});
    camera->EulerAngles({90, 0, 0});
    camera->Add<Camera>()->background = {0.65f, 0.81f, 0.45f, 1};

    auto* sorter = Object::Create("Sorter")->Add<Sorter>();
    for (int i = 0; i < figures; ++i) {
        const bool ours = i % 2 == 0;
        Object* object = Object::Create("Fighter");
        object->Position(
            {Chance::Between(0, WIDTH / 2) * (ours ? -1.0f : 1.0f), 0, Chance::Between(-DEPTH / 2, DEPTH / 2 - 20)});
        auto* fighter = object->Add<Fighter>();
        fighter->Join(ours ? OURS[i / 2 % OURS.size()] : THEIRS[i / 2 % THEIRS.size()], ours ? 1.0f : -1.0f);
        sorter->fighters.push_back(fighter);
    }
    Shoot(figures / 5);
}

void Crowd::Submit() {
    Painter::Get().Paint(Screen::Width(), Screen::Height(), 1, nullptr, false);
    SDL_RenderFlush(Renderer::Get());
}

void Crowd::Picture(const std::string& file, float seconds) {
    World::Current().Run(seconds);
    std::ofstream(file, std::ios::binary) << Screen::TakePicture().ToPng();
}
