#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "ContentFolder.h"
#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Line.h"
#include "engine/draw/Overlay.h"
#include "engine/draw/Particles.h"
#include "engine/draw/Pixels.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "engine/scene/Pool.h"
#include "engine/scene/Templates.h"
#include "things/ParticleController.h"

namespace {
constexpr float FRAME_SECONDS = 1.0f / 60;

/// A PNG with a palette, 4 by 2 pixels: its left half is blue, its right half is transparent.
constexpr char PALETTE_PNG[] =
    "\x89\x50\x4e\x47\x0d\x0a\x1a\x0a\x00\x00\x00\x0d\x49\x48\x44\x52\x00\x00\x00\x04\x00\x00\x00\x02\x08"
    "\x03\x00\x00\x00\x48\x76\x8d\x51\x00\x00\x00\x06\x50\x4c\x54\x45\x00\x00\xff\xff\xff\xff\x7b\xdc\x99"
    "\x2c\x00\x00\x00\x02\x74\x52\x4e\x53\xff\x00\xe5\xb7\x30\x4a\x00\x00\x00\x0f\x49\x44\x41\x54\x78\xda"
    "\x63\x60\x60\x60\x64\x64\x00\x11\x00\x00\x1a\x00\x05\x67\x53\xe8\x49\x00\x00\x00\x00\x49\x45\x4e\x44"
    "\xae\x42\x60\x82";

/// A world with the collection "Flag". Its picture "Whole" has 4 by 2 pixels; the left half is red, the right half
/// green. The middle of its lower edge is drawn at the position of the sprite. The clips have 10 frames a second.
class Draw : public testing::Test {
protected:
    /// With this scale, each pixel of the flag covers 16 by 16 pixels of the screen.
    static constexpr float FLAG_SCALE = 16 * Sprite::PIXEL_PERFECT;

    HostEnvironment WriteContent() {
        Screenshot image{4, 2, {}};
        for (int i = 0; i < 8; ++i) {
            const int litChannel = i % 4 < 2 ? 0 : 1;  // red in the left half, green in the right half
            for (const int channel : {0, 1, 2}) image.pixels.push_back(channel == litChannel ? 255 : 0);
        }
        folder.Write("Collections/Flag.png", image.ToPng());
        folder.Write("Collections/Flag.json", R"({"name": "Flag", "scale": 1, "pages": ["Flag.png"],
            "frames": [{"name": "Whole", "page": 0, "x": 0, "y": 0, "w": 4, "h": 2, "ox": -2, "oy": -2},
                       {"name": "Red", "page": 0, "x": 0, "y": 0, "w": 2, "h": 2, "ox": -1, "oy": -2}],
            "clips": [{"name": "Wave", "rate": 10, "loop": false, "frames": [0, 1, 0, 1],
                       "events": [{"frame": 0, "text": "up"}, {"frame": 2, "text": "hit"}]},
                      {"name": "Turn", "rate": 10, "loop": true, "frames": [0, 1],
                       "events": [{"frame": 1, "text": "round"}]}]})");
        // The same picture, cut into four parts: between its rows, and where the colours meet.
        folder.Write("Collections/Cut.json", R"({"name": "Cut", "scale": 1, "pages": ["Flag.png"], "frames":
            [{"name": "Whole", "w": 4, "h": 2, "ox": -2, "oy": -2,
              "parts": [[0, 0, 0, 2, 1, 0, 0], [0, 2, 0, 2, 1, 2, 0], [0, 0, 1, 2, 1, 0, 1], [0, 2, 1, 2, 1, 2, 1]]}]})");
        folder.Write("Pages/Palette.png", std::string(PALETTE_PNG, sizeof PALETTE_PNG - 1));
        folder.Write("NoPicture.png", "no picture");
        // The header of a JPEG file of 1 by 1 pixel, without the picture itself.
        folder.Write("Broken.jpg", std::string("\xff\xd8\xff\xc0\0\x0b\x08\0\1\0\1\1\1\x11\0", 15));
        return {.screenWidth = 1024, .contentFolder = folder.path};
    }
    /// Creates a camera that looks straight down on the ground, as in a battle. It shows the point (0, 0, 0) in the
    /// middle of the screen, at the pixel (512, 384). A unit of the world takes 4 pixels.
    static Camera* CreateGroundCamera() {
        Object* object = Object::Create("Camera");
        object->Position({0, 500, 0});
        object->EulerAngles({90, 0, 0});
        return object->Add<Camera>();
    }
    template <class T = Sprite>
    static T* CreateFlag(vec3 position) {
        Object* object = Object::Create("Flag");
        object->Position(position);
        T* sprite = object->Add<T>();
        sprite->CollectionName("Flag");
        sprite->PictureName("Whole");
        return sprite;
    }
    /// Returns the colour of a pixel: "r", "g", "b", "w", or "." for black. `x` and `y` count from the lower left
    /// corner.
    static char ColourAt(const Screenshot& screenshot, int x, int y) {
        const std::uint8_t* pixel = &screenshot.pixels[((screenshot.height - 1 - y) * screenshot.width + x) * 3];
        const int litChannels = (pixel[0] > 127 ? 1 : 0) | (pixel[1] > 127 ? 2 : 0) | (pixel[2] > 127 ? 4 : 0);
        return ".rg?b??w"[litChannels];
    }

    ContentFolder folder;
    World world{WriteContent()};
};

/// Records the events of a clip.
struct ClipEventListener : Behaviour {
    std::vector<std::string> events;
    void OnFrame(AnimatedSprite*, const Clip* clip, int frame) { events.push_back(*clip->EventText(frame)); }
    void OnCompleted(AnimatedSprite*, const Clip* clip) { events.push_back(clip->name + " is over"); }
};

TEST_F(Draw, TheBattleCameraSeesTheGroundFromAbove) {
    Camera* camera = CreateGroundCamera();
    camera->object->Position({-128, 500, 0});
    EXPECT_EQ(vec2(camera->WorldToScreen({-200, 0, 0})), vec2(224, 384));
    // The height of a point, here 40, does not change its pixel, only its distance from the camera, here 460.
    EXPECT_EQ(camera->WorldToScreen({-128, 40, 10}), vec3(512, 424, 460));

    const vec3 point = camera->ScreenToWorld({224, 384, 500});
    EXPECT_NEAR(point.x, -200, 1e-3);
    EXPECT_NEAR(point.y, 0, 1e-3);
    EXPECT_NEAR(point.z, 0, 1e-3);

    // A narrower viewport cuts off the sides of the picture. It does not squeeze the picture.
    camera->viewport = {0.1f, 0, 0.8f, 1};
    EXPECT_NEAR(camera->WorldToScreen({-200, 0, 0}).x, 224, 1e-3);
}

TEST_F(Draw, BarsBesideThePictureCanBeTransparent) {
    Camera* camera = CreateGroundCamera();
    camera->viewport = {0.25f, 0, 0.5f, 1};
    Sprite* flag = CreateFlag({-100, 0, 0});
    flag->Scale(vec3(FLAG_SCALE));
    world.Frame();
    const int flagX = static_cast<int>(camera->WorldToScreen({-100, 0, 0}).x);  // in the bar on the left
    EXPECT_EQ(ColourAt(Screen::TakeScreenshot(), flagX - 12, 390), '.');
    camera->bars = {0, 0, 0, 0};
    world.Frame();
    EXPECT_EQ(ColourAt(Screen::TakeScreenshot(), flagX - 12, 390), 'r');
}

TEST_F(Draw, SpritesAreDrawnOnTheGroundAndCanBeMirrored) {
    CreateGroundCamera();
    // The flag covers the pixels from (480, 384) to (544, 416).
    Sprite* flag = CreateFlag({0, 0, 0});
    flag->Scale(vec3(FLAG_SCALE));
    EXPECT_EQ(ColourAt(Screen::TakeScreenshot(), 500, 390), '.') << "the sprite must not show before OnStarted";
    world.Frame();
    Screenshot screenshot = Screen::TakeScreenshot();
    EXPECT_EQ(ColourAt(screenshot, 500, 390), 'r');
    EXPECT_EQ(ColourAt(screenshot, 524, 410), 'g');
    EXPECT_EQ(ColourAt(screenshot, 500, 380), '.');  // below the flag's position
    EXPECT_EQ(ColourAt(screenshot, 546, 390), '.');

    flag->Scale(vec3(-1, 1, 1) * FLAG_SCALE);
    EXPECT_EQ(ColourAt(Screen::TakeScreenshot(), 500, 390), 'g');

    // Turned by 180 degrees, the flag hangs down from its position.
    flag->object->EulerAngles({90, 180, 0});
    screenshot = Screen::TakeScreenshot();
    EXPECT_EQ(ColourAt(screenshot, 500, 378), 'r');
    EXPECT_EQ(ColourAt(screenshot, 500, 390), '.');
}

TEST_F(Draw, APictureCutIntoPartsLooksWhole) {
    CreateGroundCamera();
    Sprite* flag = CreateFlag({0.3f, 0, 0.2f});
    flag->Scale(vec3(13 * Sprite::PIXEL_PERFECT));
    for (const int angle : {0, 30}) {
        flag->object->EulerAngles({90, float(angle), 0});
        world.Frame();
        flag->CollectionName("Flag");
        const Screenshot whole = Screen::TakeScreenshot();
        flag->CollectionName("Cut");
        const Screenshot cut = Screen::TakeScreenshot();
        int maxDifference = 0;
        for (std::size_t i = 0; i < whole.pixels.size(); ++i)
            maxDifference = std::max(maxDifference, std::abs(whole.pixels[i] - cut.pixels[i]));
        EXPECT_LE(maxDifference, 2) << "turned by " << angle << " degrees";
        EXPECT_GT(std::ranges::count(cut.pixels, 255), 0) << "the flag must be visible";
    }
    EXPECT_EQ(flag->PixelSize(), vec2(4, 2));
}

TEST_F(Draw, OrderDecidesWhatLiesOnTop) {
    CreateGroundCamera();
    Sprite* olderFlag = CreateFlag({0, 0, 0});
    Sprite* youngerFlag = CreateFlag({2, 0, 0});
    olderFlag->Scale(vec3(FLAG_SCALE));
    youngerFlag->Scale(vec3(FLAG_SCALE));
    // At this pixel, the older flag is green and the younger one is red.
    const auto colourWhereTheyOverlap = [] { return ColourAt(Screen::TakeScreenshot(), 516, 390); };
    EXPECT_EQ(colourWhereTheyOverlap(), '.') << "the sprites must not show before OnStarted";
    world.Frame();
    EXPECT_EQ(colourWhereTheyOverlap(), 'r');  // the younger flag is in front
    olderFlag->object->Position({0, 1, 0});
    EXPECT_EQ(colourWhereTheyOverlap(), 'g');  // the older flag is nearer to the camera
    youngerFlag->SortingOrder(1);
    EXPECT_EQ(colourWhereTheyOverlap(), 'r');
    Drawable::SortingLayers({"Ground", "Front"});
    olderFlag->SortingLayer("Front");
    EXPECT_EQ(colourWhereTheyOverlap(), 'g');
    olderFlag->Visible(false);
    EXPECT_EQ(colourWhereTheyOverlap(), 'r');
}

TEST_F(Draw, AnInterfaceCameraShowsOnlyItsLayers) {
    CreateGroundCamera();
    Object* cameraObject = Object::Create("Interface camera");
    cameraObject->Position({0, 0, -10});
    auto* camera = cameraObject->Add<Camera>();
    camera->layers = Layer("Interface");
    camera->order = 1;
    camera->orthographicSize = 384;  // a unit takes one pixel
    Object* root = Object::Create("Interface");
    root->layer = Layer("Interface");
    Sprite* flag = CreateFlag({100, 100, 0});
    flag->Scale(vec3(FLAG_SCALE));
    flag->object->Parent(root);
    world.Frame();
    const Screenshot screenshot = Screen::TakeScreenshot();
    EXPECT_EQ(ColourAt(screenshot, 512 + 90, 384 + 110), 'r');
    // The camera that looks at the ground would draw the flag further to the right.
    EXPECT_EQ(ColourAt(screenshot, 512 + 400, 384), '.');
}

TEST_F(Draw, APictureMayBeTakenBetweenTwoCameras) {
    CreateGroundCamera()->background = {1, 0, 0, 1};
    auto* secondCamera = Object::Create("Second camera")->Add<Camera>();
    secondCamera->order = 1;
    secondCamera->background = {0, 1, 0, 1};
    char colourBetween = ' ', colourAfterwards = ' ';
    const Subscription firstSubscription =
        Camera::All()[0]->onDrawn.Listen([&](Camera*) { colourBetween = ColourAt(Screen::TakeScreenshot(), 9, 9); });
    const Subscription secondSubscription =
        secondCamera->onDrawn.Listen([&](Camera*) { colourAfterwards = ColourAt(Screen::TakeScreenshot(), 9, 9); });
    world.Frame();
    EXPECT_EQ(colourBetween, 'r');
    EXPECT_EQ(colourAfterwards, 'g');
}

/// The game's picture is laid out for a height of at least 768 pixels, and is shrunk for lower windows.
TEST_F(Draw, SmallWindowsAreLaidOutLikeLargeOnes) {
    EXPECT_EQ(Screen::Width(), 1024);
    Screen::Resize(600, 384);
    EXPECT_EQ(Screen::Width(), 1200);
    EXPECT_EQ(Screen::Height(), 768);
    EXPECT_EQ(Screen::TakeScreenshot().width, 600);
    Screen::Resize(1, 600);
    EXPECT_EQ(Screen::Width(), 768) << "even a window that is 1 pixel wide must have a picture";
}

TEST_F(Draw, NarrowWindowsHaveBarsAboveAndBelowThePicture) {
    Screen::Resize(1024, 1024);
    EXPECT_EQ(Screen::Height(), 768);
    EXPECT_EQ(Screen::TakeScreenshot().height, 768);
    EXPECT_NEAR(Screen::FromWindowFraction(0, 0.875f).y, 0, 0.01f);
    EXPECT_NEAR(Screen::FromWindowFraction(0, 0.125f).y, 768, 0.01f);
}

TEST_F(Draw, WideWindowsHaveBarsOnBothSidesOfThePicture) {
    Screen::Resize(1880, 768);
    EXPECT_EQ(Screen::Width(), 1680);
    EXPECT_EQ(Screen::TakeScreenshot().width, 1680);
    EXPECT_NEAR(Screen::FromWindowFraction(100 / 1880.0f, 0).x, 0, 0.01f);
    EXPECT_NEAR(Screen::FromWindowFraction(1780 / 1880.0f, 0).x, 1680, 0.01f);
}

TEST_F(Draw, EachFrameEventFiresOnce) {
    auto* flag = CreateFlag<AnimatedSprite>({});
    auto* listener = flag->object->Add<ClipEventListener>();
    flag->onFrameEvent.Add(listener, &ClipEventListener::OnFrame);
    flag->onCompleted.Add(listener, &ClipEventListener::OnCompleted);
    flag->Play("Wave");
    EXPECT_EQ(flag->ClipLength("Wave"), 0.4f);
    EXPECT_EQ(flag->ClipLength("Dance"), -1);
    world.Frame(FRAME_SECONDS);
    EXPECT_EQ(listener->events, std::vector<std::string>{"up"});

    // No event is skipped, even if frames of the game last almost as long as frames of the clip.
    for (int i = 0; i < 4; ++i) world.Frame(0.09f);
    EXPECT_EQ(listener->events, (std::vector<std::string>{"up", "hit"}));
    EXPECT_TRUE(flag->IsPlaying("Wave"));
    world.Frame(0.03f);
    EXPECT_EQ(listener->events.back(), "Wave is over");
    EXPECT_FALSE(flag->IsPlaying());
    EXPECT_EQ(flag->CurrentFrame(), 3);
}

TEST_F(Draw, ClipsPauseWithTheGameAndWithTheirSprite) {
    auto* flag = CreateFlag<AnimatedSprite>({});
    flag->Play("Turn");
    world.Frame();
    world.Frames(9);  // 0.15 s
    EXPECT_EQ(flag->CurrentFrame(), 1);

    Time::Scale(0);
    world.Frames(30);
    EXPECT_EQ(flag->CurrentFrame(), 1);
    Time::Scale(1);

    flag->object->Active(false);
    world.Frames(30);
    flag->object->Active(true);
    world.Frames(6);
    EXPECT_EQ(flag->CurrentFrame(), 0);

    flag->PlayFromTime("Turn", /*seconds=*/0.1f, /*framesPerSecond=*/5);  // half as fast, from the second frame
    world.Frames(11);
    EXPECT_EQ(flag->CurrentFrame(), 1);
    EXPECT_NEAR(flag->ClipTime(), 0.183f, 0.01f);
    world.Frames(2);
    EXPECT_EQ(flag->CurrentFrame(), 0);
}

/// Plays the clip "Wave" again before it has ended.
struct ClipRestarter : ClipEventListener {
    void RestartClip(AnimatedSprite* flag, const Clip*, int frame) {
        if (frame == 2) flag->Play("Wave");
    }
};

TEST_F(Draw, AnEventHandlerMayRestartTheClip) {
    auto* flag = CreateFlag<AnimatedSprite>({});
    auto* listener = flag->object->Add<ClipRestarter>();
    flag->onFrameEvent.Add(listener, &ClipRestarter::RestartClip);
    flag->onCompleted.Add(listener, &ClipRestarter::OnCompleted);
    flag->Play("Wave");
    for (int i = 0; i < 20; ++i) world.Frame(0.099f);
    EXPECT_TRUE(flag->IsPlaying("Wave"));
    EXPECT_TRUE(listener->events.empty()) << "the clip must never reach its end";
}

/// Waits for moments of several clips. Records why each wait has ended, and which frame of the clip is shown then.
struct ClipAwaiter : ClipEventListener {
    Sequence AwaitClips(Ref<AnimatedSprite> flag) {
        RecordMoment(flag, co_await flag->PlayToEvent("Wave"));
        RecordMoment(flag, co_await flag->PlayToEvent());
        RecordMoment(flag, co_await flag->PlayToEvent());
        RecordMoment(flag, co_await flag->PlayToEnd());
        RecordMoment(flag, co_await flag->PlayToEvent("Dance"));
        RecordMoment(flag, co_await flag->PlayToEnd("Turn"));
        RecordMoment(flag, co_await flag->PlayToEnd("Wave"));
    }
    void RecordMoment(const AnimatedSprite* flag, ClipMoment moment) {
        const char* momentNames[] = {"event", "end", "missing", "exchanged"};
        events.push_back(momentNames[static_cast<int>(moment)] + std::to_string(flag->CurrentFrame()));
    }
};

TEST_F(Draw, AwaitingAClipEndsWithItsEventItsEndOrAnotherClip) {
    auto* flag = CreateFlag<AnimatedSprite>({});
    auto* awaiter = flag->object->Add<ClipAwaiter>();
    awaiter->Start(awaiter->AwaitClips(flag));
    world.Run(0.25f);
    EXPECT_EQ(awaiter->events, (std::vector<std::string>{"event0", "event2"}))
        << "the sequence must go on while the frame with the event is shown";
    world.Run(0.5f);
    const std::vector<std::string> rest(awaiter->events.begin() + 2, awaiter->events.end());
    EXPECT_EQ(rest, (std::vector<std::string>{"end3", "end3", "missing3", "end0"}))
        << "a looping clip counts as over after its first round";

    flag->Play("Turn");  // instead of the clip "Wave", whose end is awaited
    world.Frames(2);
    EXPECT_EQ(awaiter->events.back().substr(0, 9), "exchanged");
}

struct Deactivator : ClipEventListener {
    void Deactivate(AnimatedSprite*, const Clip*, int) { object->Active(false); }
};

TEST_F(Draw, ASpriteDeactivatedByAFrameEventFiresNoMoreEvents) {
    auto* flag = CreateFlag<AnimatedSprite>({});
    auto* listener = flag->object->Add<Deactivator>();
    flag->onFrameEvent.Add(listener, &Deactivator::OnFrame);
    flag->onFrameEvent.Add(listener, &Deactivator::Deactivate);
    flag->onCompleted.Add(listener, &Deactivator::OnCompleted);
    flag->PlayFromTime("Wave", /*seconds=*/0, /*framesPerSecond=*/50);  // so fast that one game frame plays all of it
    world.Frame(0.1f);
    EXPECT_EQ(listener->events, std::vector<std::string>{"up"});
}

TEST_F(Draw, ASpriteCanPlayAClipBeforeItsFirstFrame) {
    struct Owner : Behaviour {
        void OnCreated() override { object->Child("Sprite")->Get<AnimatedSprite>()->Play("Turn"); }
    };
    Object* figure = Object::Create("Figure");
    Object* spriteObject = Object::Create("Sprite", figure);
    spriteObject->Add<AnimatedSprite>()->CollectionName("Flag");
    figure->Add<Owner>();
    world.Frame();
    EXPECT_TRUE(spriteObject->Get<AnimatedSprite>()->IsPlaying("Turn"));
}

TEST_F(Draw, TheDefaultClipPlaysUnlessAnotherHasBeenStarted) {
    auto* untouchedFlag = CreateFlag<AnimatedSprite>({});
    auto* playedFlag = CreateFlag<AnimatedSprite>({});
    auto* waitingFlag = CreateFlag<AnimatedSprite>({});
    untouchedFlag->clip = playedFlag->clip = waitingFlag->clip = "Turn";
    playedFlag->Play("Wave");
    waitingFlag->playAtStart = false;
    world.Frame();
    EXPECT_TRUE(untouchedFlag->IsPlaying("Turn"));
    EXPECT_TRUE(playedFlag->IsPlaying("Wave"));
    EXPECT_FALSE(waitingFlag->IsPlaying());
}

TEST_F(Draw, ParticlesEndAndDoNotUseTheGamesRandomNumbers) {
    Chance::Seed(5);
    const int expectedRandomNumber = Chance::IntBelow(0, 1000000);
    Chance::Seed(5);
    auto* sparks = Object::Create("Sparks")->Add<ParticleSystem>();
    sparks->collection = "Flag";
    sparks->playAtStart = false;
    sparks->OnCreated();  // loads the collection, whose name was not known when the behaviour was created
    sparks->rate = 0;
    sparks->duration = 0.5f;
    sparks->bursts = {{0, 3}, {0.25f, 2}};  // 3 particles at once, and 2 more after 0.25 seconds
    sparks->life = {1, 1};                  // each particle is visible for a second
    sparks->Play();
    EXPECT_EQ(sparks->Count(), 3u);
    world.Run(0.4f);
    EXPECT_EQ(sparks->Count(), 5u);
    world.Run(0.3f);
    EXPECT_FALSE(sparks->IsPlaying());
    world.Run(0.7f);
    EXPECT_EQ(sparks->Count(), 0u);

    // A particle system that is taken from a pool again begins without particles.
    auto* pooled = Pool::Take(sparks->object)->Get<ParticleSystem>();
    pooled->Play();
    EXPECT_EQ(pooled->Count(), 3u);
    Pool::Return(pooled->object);
    ASSERT_EQ(Pool::Take(sparks->object), pooled->object);
    EXPECT_EQ(pooled->Count(), 0u);

    EXPECT_EQ(Chance::IntBelow(0, 1000000), expectedRandomNumber);
}

TEST_F(Draw, ABurstStartsAtItsPosition) {
    CreateGroundCamera();
    Object *burstObject = Object::Create("Burst"), *parentOfBursts = Object::Create("Bursts");
    auto* sparks = burstObject->Add<ParticleSystem>();
    sparks->collection = "Flag";
    sparks->pictures = {"Red"};
    sparks->playAtStart = false;
    sparks->OnCreated();  // loads the collection
    sparks->size = {20, 20};
    sparks->rate = 0;
    sparks->bursts = {{0, 1}};
    burstObject->Add<ParticleController>();
    burstObject->Parent(parentOfBursts);  // only now, as when a stage is loaded
    for (const int x : {-50, 50}) {
        ASSERT_TRUE(ParticleController::Emit(ParticleController::Type::Sparkling, {x, 0, 0}));
        world.Frames(2);
        EXPECT_EQ(ColourAt(Screen::TakeScreenshot(), 512 + 4 * x, 384), 'r') << "burst at x " << x;
        world.Run(2.5f);
    }
    EXPECT_EQ(burstObject->Parent(), parentOfBursts);
}

TEST_F(Draw, LinesHaveTheGivenWidth) {
    CreateGroundCamera();
    VectorLine* line = VectorLine::Create("Line");
    line->points = {{-50, 0, 0}, {50, 0, 0}, {50, 0, 50}};
    line->width = 20;
    world.Frame();
    Screenshot screenshot = Screen::TakeScreenshot();
    EXPECT_EQ(ColourAt(screenshot, 512, 384 + 8), 'w');
    EXPECT_EQ(ColourAt(screenshot, 512, 384 + 12), '.');
    EXPECT_EQ(ColourAt(screenshot, 512 + 208, 384 - 8), 'w');  // the corner is closed

    line->lastShown = 1;  // the index of the second point
    screenshot = Screen::TakeScreenshot();
    EXPECT_EQ(ColourAt(screenshot, 712, 500), '.');
}

TEST_F(Draw, MissingArtIsLoggedAndTolerated) {
    CreateGroundCamera();
    auto* sprite = Object::Create("Nobody")->Add<AnimatedSprite>();
    sprite->CollectionName("Nobody");
    EXPECT_TRUE(Log::Has("The pictures \"Collections/Nobody\" cannot be shown"));
    EXPECT_FALSE(sprite->Play("Idle"));
    EXPECT_EQ(sprite->PixelSize(), vec2(0));

    EXPECT_EQ(Texture::Load("NoPicture"), nullptr);
    const std::shared_ptr<Texture> broken = Texture::Load("Broken");
    ASSERT_TRUE(broken);
    EXPECT_EQ(broken->Width(), 1) << "the size is in the intact beginning of the file";

    VectorLine* line = VectorLine::Create("Line");
    line->points = {{-50, 0, 0}, {50, 0, 0}};
    line->texture = "Nothing";
    sprite->object->Active(false);
    world.Frame();
    EXPECT_EQ(ColourAt(Screen::TakeScreenshot(), 512, 384), 'w');  // the line is drawn without its texture

    const std::size_t logLinesBefore = Log::LinesWritten();
    Screen::TakeScreenshot();
    EXPECT_EQ(Log::LinesWritten(), logLinesBefore) << "missing art is logged once, not in every frame";
}

TEST_F(Draw, PagesMayHaveAPalette) {
    CreateGroundCamera()->background = {0, 1, 0, 1};
    auto* sprite = Object::Create("Sprite")->Add<Sprite>();
    sprite->Scale(vec3(100 * Sprite::PIXEL_PERFECT));
    sprite->CollectionName("Pages/Palette");
    world.Frame();
    const Screenshot screenshot = Screen::TakeScreenshot();
    EXPECT_EQ(ColourAt(screenshot, 512 - 150, 384), 'b');
    EXPECT_EQ(ColourAt(screenshot, 512 + 150, 384), 'g');  // the background, seen through the transparent half
}

/// Large pictures are split into several textures. No gaps may be visible between them.
TEST_F(Draw, ALargePictureIsDrawnWithoutSeams) {
    constexpr int STRIPE_HEIGHT = 170;  // the ten stripes are green and blue in turn
    Screenshot stripes{1000, 10 * STRIPE_HEIGHT, {}};
    for (int y = 0; y < stripes.height; ++y)
        for (int x = 0; x < stripes.width; ++x)
            for (const int channel : {0, 1, 2})
                stripes.pixels.push_back(channel == 1 + y / STRIPE_HEIGHT % 2 ? 255 : 0);
    // Replaces a file, because the world does not find files that are added after its start.
    folder.Write("Pages/Palette.png", stripes.ToPng());
    CreateGroundCamera()->background = {1, 0, 0, 1};
    auto* sprite = Object::Create("Sprite")->Add<Sprite>();
    sprite->Scale(vec3(0.25f * Sprite::PIXEL_PERFECT));  // 4 pixels of the picture take one pixel of the screen
    sprite->CollectionName("Pages/Palette");
    world.Frame();
    const Screenshot upright = Screen::TakeScreenshot();
    for (int stripe = 0; stripe < 10; ++stripe) {
        const int middleOfStripe = 384 + (STRIPE_HEIGHT * 9 / 2 - STRIPE_HEIGHT * stripe) / 4;
        EXPECT_EQ(ColourAt(upright, 400, middleOfStripe), stripe % 2 ? 'b' : 'g') << "stripe " << stripe;
    }

    sprite->object->EulerAngles({0, 30, 0});
    world.Frame();
    const Screenshot turned = Screen::TakeScreenshot();
    constexpr int RADIUS = 120;  // of a circle that lies within the picture
    int seamPixelCount = 0;      // pixels through which the red background is visible
    for (int y = -RADIUS; y <= RADIUS; ++y)
        for (int x = -RADIUS; x <= RADIUS; ++x)
            if (x * x + y * y < RADIUS * RADIUS && ColourAt(turned, 512 + x, 384 + y) == 'r') ++seamPixelCount;
    EXPECT_EQ(seamPixelCount, 0);
}

TEST_F(Draw, AReducedPictureShowsTheAverageOfItsPixels) {
    using Row = std::vector<int>;  // red, green, blue and alpha of each pixel
    // Shrinks a picture to this width and to a height of one pixel.
    const auto readRow = [this](const char* file, int width, bool shouldPremultiply) {
        const Pixels pixels = Pixels::Read(folder.path / file, width, /*height=*/1, shouldPremultiply);
        return Row(pixels.Row(0), pixels.Row(1));
    };
    const char *palette = "Pages/Palette.png", *flag = "Collections/Flag.png";
    EXPECT_EQ(readRow(palette, 2, /*shouldPremultiply=*/false), (Row{0, 0, 255, 255, 0, 0, 0, 0}));
    // The middle pixel is half blue and half transparent: the same blue, with half the alpha.
    EXPECT_EQ(readRow(palette, 3, /*shouldPremultiply=*/false), (Row{0, 0, 255, 255, 0, 0, 255, 128, 0, 0, 0, 0}));
    EXPECT_EQ(readRow(palette, 3, /*shouldPremultiply=*/true), (Row{0, 0, 255, 255, 0, 0, 128, 128, 0, 0, 0, 0}));
    EXPECT_EQ(readRow(flag, 1, /*shouldPremultiply=*/true), (Row{128, 128, 0, 255}));
}

TEST_F(Draw, CollectionsFireAnEventWhenTheirPicturesAreLoaded) {
    std::vector<std::string> loadedCollections;
    const Subscription subscription =
        Collection::onLoadingStarted.Listen([&](const std::string& name) { loadedCollections.push_back(name); });
    CreateFlag({});
    CreateFlag({});
    EXPECT_EQ(loadedCollections, std::vector<std::string>{"Flag"});

    Collection::All()[0]->UnloadTextures();
    EXPECT_TRUE(Texture::All().empty());
    CreateFlag({});
    EXPECT_EQ(loadedCollections.size(), 2u);
}

/// Writes the template of a character. In the description of its picture, each side has `sideLength` pixels, and one
/// and a half times as many in HD, the high resolution. The picture file itself has only one pixel.
void WriteFigureTemplate(const ContentFolder& folder, const std::string& name, int sideLength) {
    folder.Write("Collections/" + name + "_HD.json",
                 fmt::format(R"({{"name": "{}", "scale": 1.5, "pages": ["{}_HD.png"], "frames":
                             [{{"name": "All", "x": 0, "y": 0, "w": {}, "h": {}}}]}})",
                             name, name, sideLength * 3 / 2, sideLength * 3 / 2));
    folder.Write("Collections/" + name + "_HD.png", Screenshot{1, 1, {255, 255, 255}}.ToPng());
    folder.Write("Prefabs/" + name + ".xml", "<Object><Sprite collection=\"" + name + "\"/></Object>");
}

TEST(LoadAheadTest, ABattleLoadsWhatFitsIntoMemoryAndReleasesItAfterwards) {
    ContentFolder folder;
    WriteFigureTemplate(folder, "Giant", 3400);  // 99 MB in HD
    WriteFigureTemplate(folder, "Dwarf", 2000);  // 34 MB in HD
    World world({.memoryInMegabytes = 2000, .contentFolder = folder.path});
    auto* battle = Object::Create("Battle")->Add<ClipEventListener>();  // any behaviour can run the sequence below
    const auto countLoadingFrames = [&](std::vector<std::string> names) {
        const SequenceHandle loading = battle->Start(Collection::Preload(std::move(names)));
        int frameCount = 0;
        for (; loading.IsRunning(); ++frameCount) world.Frame();
        return frameCount;
    };
    const auto scaleOf = [](const Object* figure) { return figure->Get<Sprite>()->Collection()->Scale(); };

    EXPECT_EQ(countLoadingFrames({"Dwarf", "Giant", "Dwarf"}), 3)
        << "the number of frames must be the same on every machine";
    Object* giant = Pool::Take("Prefabs/Giant");
    EXPECT_EQ(scaleOf(giant), 1) << "there is not enough memory for both HD pictures";
    EXPECT_EQ(giant->Get<Sprite>()->Collection()->Pictures()[0].area, (Rect{0, 0, 3400, 3400}));
    EXPECT_EQ(scaleOf(Pool::Take("Prefabs/Dwarf")), 1.5f);

    Pool::Return(giant);
    Collection::UnloadUnused();
    EXPECT_EQ(Texture::All().size(), 2u) << "the battle still needs the pictures";
    Collection::ReleasePreloaded();
    Collection::UnloadUnused();
    EXPECT_EQ(Texture::All().size(), 1u) << "a figure in its pool needs no picture";

    countLoadingFrames({"Giant"});
    EXPECT_EQ(Pool::Take("Prefabs/Giant"), giant);
    EXPECT_EQ(scaleOf(giant), 1.5f) << "there is enough memory for a single HD picture";
}

TEST(LoadAheadTest, PostponedPicturesAreLoadedWhenTheirCharactersAreExpected) {
    ContentFolder folder;
    WriteFigureTemplate(folder, "Giant", 10);
    WriteFigureTemplate(folder, "Dwarf", 10);
    World world(HostEnvironment{.contentFolder = folder.path});
    auto* battle = Object::Create("Battle")->Add<ClipEventListener>();  // any behaviour can run the sequence below
    const SequenceHandle loading = battle->Start(Collection::Preload({"Dwarf"}, /*postponedNames=*/{"Giant", "Dwarf"}));
    while (loading.IsRunning()) world.Frame();
    const Object* giant = Templates::Load("Prefabs/Giant")->Copy();
    const Object* dwarf = Templates::Load("Prefabs/Dwarf")->Copy();
    const auto hasTextures = [](const Object* figure) { return figure->Get<Sprite>()->Collection()->HasTextures(); };
    EXPECT_TRUE(hasTextures(dwarf));
    EXPECT_FALSE(hasTextures(giant));
    Collection::StartLoading({"Giant"});
    EXPECT_TRUE(hasTextures(giant));
}

/// Tests of the overlay, which shows buttons and text fields for developers. Only debug builds have it.
class OverlayTest : public testing::Test {
protected:
    /// Taps the screen. `position` counts from the lower left corner, but areas of the overlay from the upper left one.
    void Tap(vec2 position) {
        Input::Press(position);
        world.Frames(2);
        Input::Release();
        world.Frames(2);
    }
    World world{{.isDebugBuild = true}};
};

TEST_F(OverlayTest, ButtonsAndFieldsReactAndKeepTouchesFromTheGame) {
    int pressCount = 0, touchCount = 0;
    std::string text = "5";
    Rect window{600, 100, 200, 200};
    const Subscription drawSubscription = Overlay::onDraw.Listen([&] {
        if (Overlay::Button({100, 100, 150, 50}, "Restart Game")) ++pressCount;
        Overlay::Field({100, 200, 100, 20}, text);
        Overlay::Window(window, "Activity Window");
        Overlay::Box({window.x + 5, window.y + 25, 190, 170}, "Nothing happens", Overlay::RED, {0, 1});
    });
    const Subscription touchSubscription = Input::onFingerDown.Listen([&](const Finger&) { ++touchCount; });
    world.Frames(2);
    Tap({150, 768 - 120});  // the button
    EXPECT_EQ(pressCount, 1);

    Tap({190, 768 - 210});  // the text field
    Input::TypeText("\b");  // the backspace key
    world.Frame();
    Input::TypeText("1é");
    world.Frames(2);
    EXPECT_EQ(text, "1é");

    // Drag the window by its title.
    Input::Press({650, 768 - 110});
    world.Frames(2);
    Input::Move({690, 768 - 140});
    world.Frames(2);
    Input::Release();
    world.Frames(2);
    EXPECT_EQ(window, (Rect{640, 130, 200, 200}));

    EXPECT_EQ(touchCount, 0);
    Tap({400, 400});  // beside everything
    EXPECT_EQ(touchCount, 1);
}
}  // namespace
