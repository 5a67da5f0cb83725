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
constexpr float FIELD_WIDTH = 256, FIELD_DEPTH = 192;  // in world units; the camera sees the whole field
constexpr float WALKING_SPEED = 12;                    // in world units per second
constexpr int FRAMES_BETWEEN_SORTS = 28;
// Drawables with a higher order are in front. Each fighter has several: shadow, body and the two parts of a health bar.
constexpr int FIRST_SORTING_ORDER = 41, SORTING_ORDERS_PER_FIGHTER = 5;
constexpr int ARROW_SORTING_ORDER = 20000;  // in front of all fighters
constexpr vec2 HEALTH_BAR_SIZE{9.5f, 1.5f}, HEALTH_BAR_FILL_SIZE{8.9f, 0.9f};
constexpr float HEALTH_BAR_HEIGHT = 20;  // above the position of the figure, in world units
constexpr Color UNIT_HEALTH_COLOR{0.49f, 0.85f, 0.34f, 1}, ENEMY_HEALTH_COLOR{0.94f, 0.38f, 0.35f, 1};
// The collections (sets of pictures) of the figures.
constexpr std::array UNIT_COLLECTIONS{"Knight", "Archer", "Magician", "Rogue", "Berserker", "Cleric"};
constexpr std::array ENEMY_COLLECTIONS{"Dire Wolf", "Bandit", "Goo", "Troll"};

/// A rectangle in one colour. Two of them are a health bar: a dark one, and a smaller one in front of it.
class ColoredRectangle : public Drawable {
public:
    vec2 size{0};
    Color color;

    /// Creates a rectangle above the head of a figure.
    static ColoredRectangle* CreateAbove(Object* parent, vec2 size, const Color& color) {
        Object* rectangleObject = Object::Create("Bar", parent);
        rectangleObject->LocalPosition(vec3(-size.x / 2, 0, HEALTH_BAR_HEIGHT - size.y / 2));
        ColoredRectangle* rectangle = rectangleObject->Add<ColoredRectangle>();
        rectangle->size = size;
        rectangle->color = color;
        return rectangle;
    }
    void Draw(Canvas& canvas, const View& view) override {
        vec2 right, up;
        view.ProjectAxes(object->ToWorld(), right, up);
        const vec2 bottomLeft = view.ProjectPoint(object->Position()), topLeft = bottomLeft + up * size.y;
        canvas.DrawQuad(nullptr, {topLeft, topLeft + right * size.x, bottomLeft + right * size.x, bottomLeft}, {},
                        Canvas::Pack(color));
    }
};

/// An animated figure that walks across the field again and again, and attacks now and then while it touches others.
class Fighter : public Behaviour {
public:
    /// Creates the figure, its shadow, its health bar and its collider. The direction is 1 to the right and -1 to the
    /// left.
    void SetUp(const char* collection, float direction, float fieldWidth) {
        direction_ = direction;
        fieldWidth_ = fieldWidth;
        shadow_ = Object::Create("Shadow", object)->Add<Sprite>();
        shadow_->CollectionName("Shadow");
        shadow_->PictureName("Medium 0");
        body_ = Object::Create("Sprite", object)->Add<AnimatedSprite>();
        body_->CollectionName(collection);
        body_->Scale({-direction * Sprite::PIXEL_PERFECT, Sprite::PIXEL_PERFECT, Sprite::PIXEL_PERFECT});
        healthBarFrame_ = ColoredRectangle::CreateAbove(object, HEALTH_BAR_SIZE, {0.23f, 0.16f, 0.32f, 1});
        healthBarFill_ = ColoredRectangle::CreateAbove(object, HEALTH_BAR_FILL_SIZE,
                                                       direction > 0 ? UNIT_HEALTH_COLOR : ENEMY_HEALTH_COLOR);
        collider_ = object->Add<BoxCollider>();
        collider_->size = {9, 10, 6};
        collider_->onContact.Add(this, &Fighter::OnContact);
        collider_->onContactEnded.Add(this, &Fighter::OnContactEnded);
        object->Add<Body>();  // has no effect, but the characters of the game have one, too

        // The shadow and the health bar change all the time.
        TweenOptions backAndForth{.ease = TweenType::easeInOutQuad, .loopType = TweenType::pingPong};
        Tween::Value(
            object, 0.4f, 1.0f, 0.5f, [this](float alpha) { shadow_->Alpha(alpha); }, backAndForth);
        Tween::Value(
            object, 0.2f, 1.0f, Chance::Between(2, 6), [this](float healthRatio) { ShowHealth(healthRatio); },
            backAndForth);
        Start(Fight());
    }

    void OnFrame() override {
        if (isAttacking_) return;
        vec3 position = object->Position();
        position.x += direction_ * WALKING_SPEED * Time::Delta();
        const bool hasLeftField = std::abs(position.x) > fieldWidth_ / 2;
        if (hasLeftField) position.x = -direction_ * fieldWidth_ / 2;  // starts again on the other side
        object->Position(position);
    }

    void SetDrawOrder(int order) {
        shadow_->SortingOrder(order - 1);
        body_->SortingOrder(order);
        healthBarFrame_->SortingOrder(order + 1);
        healthBarFill_->SortingOrder(order + 2);
    }

private:
    /// Walks, and attacks now and then while the figure touches others.
    Sequence Fight() {
        for (;;) {
            body_->Play("Walk");
            co_await Seconds(Chance::Between(0.5f, 2));
            if (contactCount_ == 0) continue;
            const Hold attacking(this, &Fighter::isAttacking_);
            body_->Play("Attack");
            co_await Seconds(body_->ClipLength("Attack"));
        }
    }
    void OnContact(Collider*) { ++contactCount_; }
    void OnContactEnded(Collider*) { --contactCount_; }
    void ShowHealth(float healthRatio) { healthBarFill_->size.x = HEALTH_BAR_FILL_SIZE.x * healthRatio; }

    Ref<AnimatedSprite> body_;
    Ref<Sprite> shadow_;
    Ref<ColoredRectangle> healthBarFrame_, healthBarFill_;
    Ref<BoxCollider> collider_;
    float direction_ = 1, fieldWidth_ = FIELD_WIDTH;
    int contactCount_ = 0;
    Flag isAttacking_;
};

/// From time to time, puts figures that stand nearer to the lower edge of the screen in front of the others.
class DrawOrderSorter : public Behaviour {
public:
    std::vector<Ref<Fighter>> fighters;

    void OnFrame() override {
        if (Time::Frame() % FRAMES_BETWEEN_SORTS != 0) return;
        std::sort(fighters.begin(), fighters.end(),
                  [](auto& a, auto& b) { return a->object->Position().z > b->object->Position().z; });
        int order = FIRST_SORTING_ORDER;
        for (const Ref<Fighter>& fighter : fighters) {
            fighter->SetDrawOrder(order);
            order += SORTING_ORDERS_PER_FIGHTER;
        }
    }
};

/// Lets arrows fly across the field again and again.
void ShootArrows(int count) {
    for (int i = 0; i < count; ++i) {
        VectorLine* arrow = VectorLine::Create("Arrow");
        arrow->points = {{-4, 0, 0}, {0, 0, 0}};
        arrow->width = 3;
        arrow->SortingOrder(ARROW_SORTING_ORDER);
        const vec3 start{-FIELD_WIDTH / 2, 0, Chance::Between(-FIELD_DEPTH / 2, FIELD_DEPTH / 2)},
            halfFlight{FIELD_WIDTH / 2, 0, 0};
        Tween::MoveAlong(arrow->object, {start, start + halfFlight + vec3(0, 0, 20), start + halfFlight * 2.0f},
                         Chance::Between(1, 2), {.loopType = TweenType::clamp});
    }
}
}  // namespace

/// Creates a camera, and the crowd that the camera sees. Units start on the left, enemies on the right.
void Crowd::Create(int fighterCount, float fieldShare) {
    Chance::Seed(1);
    Object* camera = Object::Create("Camera");
    camera->Position({0, 500, 0});
    camera->EulerAngles({90, 0, 0});  // looks straight down
    camera->Add<Camera>()->background = {0.65f, 0.81f, 0.45f, 1};

    const float width = FIELD_WIDTH * fieldShare, depth = FIELD_DEPTH * fieldShare;
    auto* sorter = Object::Create("Sorter")->Add<DrawOrderSorter>();
    for (int i = 0; i < fighterCount; ++i) {
        const bool isUnit = i % 2 == 0;
        Object* object = Object::Create("Fighter");
        object->Position({Chance::Between(0, width / 2) * (isUnit ? -1.0f : 1.0f), 0,
                          Chance::Between(-depth / 2, depth / 2 - HEALTH_BAR_HEIGHT)});
        auto* fighter = object->Add<Fighter>();
        fighter->SetUp(isUnit ? UNIT_COLLECTIONS[i / 2 % UNIT_COLLECTIONS.size()]
                              : ENEMY_COLLECTIONS[i / 2 % ENEMY_COLLECTIONS.size()],
                       isUnit ? 1.0f : -1.0f, width);
        sorter->fighters.push_back(fighter);
    }
    ShootArrows(fighterCount / 5);
}

namespace {
/// One recorded draw call.
struct DrawCall {
    SDL_Texture* texture;
    std::vector<float> vertices;
    int bytesPerVertex, vertexCount;
    std::vector<int> indices;
};
std::vector<DrawCall> drawCalls;
bool isRecording = false;

/// Calls SDL's own function `SDL_RenderGeometryRaw`, which the function below replaces. Each vertex consists of two
/// floats for the position, four bytes for the colour, and two floats for the texture coordinates.
int CallOriginalDrawFunction(SDL_Renderer* renderer, SDL_Texture* texture, const float* vertices, int bytesPerVertex,
                             int vertexCount, const void* indices, int indexCount) {
    static const auto originalFunction =
        reinterpret_cast<decltype(&SDL_RenderGeometryRaw)>(dlsym(RTLD_NEXT, "SDL_RenderGeometryRaw"));
    return originalFunction(renderer, texture, vertices, bytesPerVertex,
                            reinterpret_cast<const SDL_Color*>(vertices + 2), bytesPerVertex, vertices + 3,
                            bytesPerVertex, vertexCount, indices, indexCount, sizeof(int));
}
}  // namespace

/// Replaces SDL's function, to record the draw calls of a frame. SDL expects pointers to positions, colours and texture
/// coordinates. In the game's vertices these follow each other, so the first pointer is enough.
extern "C" int SDL_RenderGeometryRaw(SDL_Renderer* renderer, SDL_Texture* texture, const float* vertices,
                                     int bytesPerVertex, const SDL_Color*, int, const float*, int, int vertexCount,
                                     const void* indices, int indexCount, int) {
    if (isRecording) {
        const auto* firstIndex = static_cast<const int*>(indices);
        drawCalls.push_back({texture,
                             {vertices, vertices + vertexCount * bytesPerVertex / sizeof(float)},
                             bytesPerVertex,
                             vertexCount,
                             {firstIndex, firstIndex + indexCount}});
    }
    return CallOriginalDrawFunction(renderer, texture, vertices, bytesPerVertex, vertexCount, indices, indexCount);
}

/// Draws one frame, up to the point where the graphics card takes over.
void Crowd::DrawFrame() {
    Painter::Get().Paint(Screen::Width(), Screen::Height(), /*pixelDensity=*/1, /*lastCamera=*/nullptr,
                         /*raisesDrawnEvents=*/false);
    SDL_RenderFlush(Renderer::Get());
}

void Crowd::RecordDrawCalls() {
    drawCalls.clear();
    isRecording = true;
    DrawFrame();
    isRecording = false;
}

/// Repeats the recorded draw calls without the game's own work.
void Crowd::RepeatDrawCalls() {
    SDL_RenderClear(Renderer::Get());
    for (const DrawCall& drawCall : drawCalls)
        CallOriginalDrawFunction(Renderer::Get(), drawCall.texture, drawCall.vertices.data(), drawCall.bytesPerVertex,
                                 drawCall.vertexCount, drawCall.indices.data(),
                                 static_cast<int>(drawCall.indices.size()));
    SDL_RenderFlush(Renderer::Get());
}

void Crowd::SavePicture(const std::string& file, float secondsBefore) {
    World::Current().Run(secondsBefore);
    std::ofstream(file, std::ios::binary) << Screen::TakeScreenshot().ToPng();
}
