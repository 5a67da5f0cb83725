#include "Crowd.h"

#include <SDL.h>
#include <dlfcn.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <fstream>
#include <vector>

#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Line.h"
#include "engine/draw/Painter.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Screen.h"
#include "engine/input/Collider.h"

namespace {
constexpr float WIDTH = 256, DEPTH = 192;  // of the field that the camera sees
constexpr float WALK = 12;                 // units a second
constexpr int SORT_EVERY = 28;             // frames
constexpr int FIRST_ORDER = 41, ORDER_STEP = 5;
constexpr vec2 BAR{9.5f, 1.5f}, INSIDE{8.9f, 0.9f};
constexpr float ABOVE = 20;
constexpr Color OUR_HEALTH{0.49f, 0.85f, 0.34f, 1}, THEIR_HEALTH{0.94f, 0.38f, 0.35f, 1};
constexpr std::array OURS{"Knight", "Archer", "Magician", "Rogue", "Berserker", "Cleric"};
constexpr std::array THEIRS{"Dire Wolf", "Bandit", "Goo", "Troll"};

/// A plain part of a health bar.
class Bar : public Drawable {
public:
    vec2 size{0};
    Color color;

    static Bar* Hang(Object* parent, vec2 size, const Color& color) {
        Object* object = Object::Create("Bar", parent);
        object->LocalPosition(vec3(-size.x / 2, 0, ABOVE - size.y / 2));
        Bar* bar = object->Add<Bar>();
        bar->size = size;
        bar->color = color;
        return bar;
    }
    void Draw(Canvas& canvas, const View& view) override {
        vec2 x, y;
        view.ProjectAxes(object->ToWorld(), x, y);
        const vec2 low = view.ProjectPoint(object->Position()), high = low + y * size.y;
        canvas.DrawQuad(nullptr, {high, high + x * size.x, low + x * size.x, low}, {}, Canvas::Pack(color));
    }
};

class Fighter : public Behaviour {
public:
    void Join(const char* collection, float facing, float width) {
        facing_ = facing;
        width_ = width;
        shadow_ = Object::Create("Shadow", object)->Add<Sprite>();
        shadow_->CollectionName("Shadow");
        shadow_->PictureName("Medium 0");
        body_ = Object::Create("Sprite", object)->Add<AnimatedSprite>();
        body_->CollectionName(collection);
        body_->Scale({-facing * Sprite::PIXEL_PERFECT, Sprite::PIXEL_PERFECT, Sprite::PIXEL_PERFECT});
        back_ = Bar::Hang(object, BAR, {0.23f, 0.16f, 0.32f, 1});
        bar_ = Bar::Hang(object, INSIDE, facing > 0 ? OUR_HEALTH : THEIR_HEALTH);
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
        if (attacks_) return;
        vec3 place = object->Position();
        place.x += facing_ * WALK * Time::Delta();
        if (std::abs(place.x) > width_ / 2) place.x = -facing_ * width_ / 2;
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
            const Hold attacking(this, &Fighter::attacks_);
            body_->Play("Attack");
            co_await Seconds(body_->ClipLength("Attack"));
        }
    }
    void OnContact(Collider*) { ++neighbours_; }
    void OnContactEnded(Collider*) { --neighbours_; }
    void ShowHealth(float part) { bar_->size.x = INSIDE.x * part; }

    Ref<AnimatedSprite> body_;
    Ref<Sprite> shadow_;
    Ref<Bar> back_, bar_;
    Ref<BoxCollider> collider_;
    float facing_ = 1, width_ = WIDTH;
    int neighbours_ = 0;
    Flag attacks_;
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
        VectorLine* arrow = VectorLine::Create("Arrow");
        arrow->points = {{-4, 0, 0}, {0, 0, 0}};
        arrow->width = 3;
        arrow->SortingOrder(20000);
        const vec3 from{-WIDTH / 2, 0, Chance::Between(-DEPTH / 2, DEPTH / 2)}, way{WIDTH / 2, 0, 0};
        Tween::MoveAlong(arrow->object, {from, from + way + vec3(0, 0, 20), from + way * 2.0f}, Chance::Between(1, 2),
                         {.loopType = TweenType::clamp});
    }
}
}  // namespace

void Crowd::Fill(int figures, float part) {
    Chance::Seed(1);
    Object* camera = Object::Create("Camera");
    camera->Position({0, 500, 0});
    camera->EulerAngles({90, 0, 0});
    camera->Add<Camera>()->background = {0.65f, 0.81f, 0.45f, 1};

    const float width = WIDTH * part, depth = DEPTH * part;
    auto* sorter = Object::Create("Sorter")->Add<Sorter>();
    for (int i = 0; i < figures; ++i) {
        const bool ours = i % 2 == 0;
        Object* object = Object::Create("Fighter");
        object->Position(
            {Chance::Between(0, width / 2) * (ours ? -1.0f : 1.0f), 0, Chance::Between(-depth / 2, depth / 2 - ABOVE)});
        auto* fighter = object->Add<Fighter>();
        fighter->Join(ours ? OURS[i / 2 % OURS.size()] : THEIRS[i / 2 % THEIRS.size()], ours ? 1.0f : -1.0f, width);
        sorter->fighters.push_back(fighter);
    }
    Shoot(figures / 5);
}

namespace {
/// One recorded draw call.
struct Piece {
    SDL_Texture* texture;
    std::vector<float> corners;
    int stride, count;
    std::vector<int> indices;
};
std::vector<Piece> pieces;
bool remembers = false;

int Draw(SDL_Renderer* renderer, SDL_Texture* texture, const float* corners, int stride, int count, const void* indices,
         int indexCount) {
    static const auto draw =
        reinterpret_cast<decltype(&SDL_RenderGeometryRaw)>(dlsym(RTLD_NEXT, "SDL_RenderGeometryRaw"));
    return draw(renderer, texture, corners, stride, reinterpret_cast<const SDL_Color*>(corners + 2), stride,
                corners + 3, stride, count, indices, indexCount, sizeof(int));
}
}  // namespace

extern "C" int SDL_RenderGeometryRaw(SDL_Renderer* renderer, SDL_Texture* texture, const float* xy, int stride,
                                     const SDL_Color*, int, const float*, int, int count, const void* indices,
                                     int indexCount, int) {
    if (remembers) {
        const auto* first = static_cast<const int*>(indices);
        pieces.push_back(
            {texture, {xy, xy + count * stride / sizeof(float)}, stride, count, {first, first + indexCount}});
    }
    return Draw(renderer, texture, xy, stride, count, indices, indexCount);
}

void Crowd::Submit() {
    Painter::Get().Paint(Screen::Width(), Screen::Height(), 1, nullptr, false);
    SDL_RenderFlush(Renderer::Get());
}

void Crowd::Remember() {
    pieces.clear();
    remembers = true;
    Submit();
    remembers = false;
}

void Crowd::SubmitBare() {
    SDL_RenderClear(Renderer::Get());
    for (const Piece& piece : pieces)
        Draw(Renderer::Get(), piece.texture, piece.corners.data(), piece.stride, piece.count, piece.indices.data(),
             static_cast<int>(piece.indices.size()));
    SDL_RenderFlush(Renderer::Get());
}

void Crowd::Picture(const std::string& file, float seconds) {
    World::Current().Run(seconds);
    std::ofstream(file, std::ios::binary) << Screen::TakeScreenshot().ToPng();
}
