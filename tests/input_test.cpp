#include "engine/input/Input.h"

#include <gtest/gtest.h>

#include <string>

#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/device/Device.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Drawable.h"
#include "engine/draw/Screen.h"
#include "engine/input/Collider.h"

namespace {
/// The events of the current frame, such as "down0 pinchChange:40 ". The number is that of the finger. For a pinch, the
/// number tells by how many pixels the fingers have moved apart.
std::string eventLog;
constexpr const char* PINCH_PHASES[] = {"Start", "Change", "End"};

void LogEvent(const char* eventName, const Finger& finger) {
    eventLog += eventName + std::to_string(finger.index) + " ";
}

class InputTest : public testing::Test {
protected:
    void SetUp() override {
        Input::onFingerDown.Add(+[](const Finger& finger) { LogEvent("down", finger); });
        Input::onFingerMove.Add(+[](const Finger& finger) { LogEvent("move", finger); });
        Input::onFingerStationary.Add(+[](const Finger& finger) { LogEvent("rest", finger); });
        Input::onFingerUp.Add(+[](const Finger& finger) { LogEvent("up", finger); });
        Input::onPinch.Add(+[](const Pinch& pinch) {
            eventLog += std::string("pinch") + PINCH_PHASES[static_cast<int>(pinch.phase)] + ":" +
                        std::to_string(static_cast<int>(pinch.change)) + " ";
        });
    }
    /// Creates a camera that looks straight down on the ground.
    static Camera* CreateCamera() {
        Object* camera = Object::Create("Camera");
        camera->Position({0, 500, 0});
        camera->EulerAngles({90, 0, 0});
        return camera->Add<Camera>();
    }
    /// Runs a frame and returns its events.
    std::string EventsInNextFrame() {
        eventLog.clear();
        world.Frame();
        return eventLog;
    }
    World world;
};

TEST_F(InputTest, ATouchWithinOneFrameIsReleasedInTheNext) {
    Input::Press({100, 100});
    Input::Release();
    Input::Press({200, 100});
    EXPECT_EQ(EventsInNextFrame(), "down0 ");
    EXPECT_TRUE(Input::PointerDown());
    EXPECT_EQ(EventsInNextFrame(), "up0 ");
    EXPECT_TRUE(Input::PointerReleased());
    EXPECT_FALSE(Input::PointerHeld());
    EXPECT_EQ(EventsInNextFrame(), "down0 ");
    EXPECT_EQ(Input::Pointer(), vec2(200, 100));
    EXPECT_EQ(EventsInNextFrame(), "rest0 ");

    // Several movements in one frame are joined.
    Input::Move({210, 100});
    Input::Move({220, 100});
    EXPECT_EQ(EventsInNextFrame(), "move0 ");
    Input::Move({230, 100});
    Input::Release();
    EXPECT_EQ(EventsInNextFrame(), "move0 up0 ");
}

TEST_F(InputTest, ATouchIsHandledCompletelyBeforeTheNext) {
    Input::widgets.hasWidgetAt = [](vec2) { return true; };
    Input::widgets.press = [](const Finger& finger) {
        LogEvent("press", finger);
        return true;
    };
    Input::widgets.release = [](const Finger& finger) { LogEvent("click", finger); };
    Input::Press({100, 100}, 0);
    Input::Press({300, 100}, 1);
    EXPECT_EQ(EventsInNextFrame(), "down0 press0 down1 press1 ");
    Input::Release(1);
    EXPECT_EQ(EventsInNextFrame(), "up1 click1 rest0 ");
}

TEST_F(InputTest, AFingerOnAWidgetIsNotPartOfAPinch) {
    // The widget appears only when the finger has come down, so `hasWidgetAt` does not know it.
    Input::widgets.press = [](const Finger&) { return true; };
    Input::widgets.release = [](const Finger& finger) { LogEvent("release", finger); };
    Input::Press({100, 100}, 0);
    EventsInNextFrame();
    Input::widgets.press = [](const Finger&) { return false; };
    Input::Press({500, 100}, 0);  // the mouse has the same number, and is ignored until the finger is lifted
    Input::Press({300, 100}, 1);
    EXPECT_EQ(EventsInNextFrame(), "down1 rest0 ");
    Input::Release(0);
    EXPECT_EQ(EventsInNextFrame(), "up0 release0 rest1 ");
}

TEST_F(InputTest, APinchSendsNoFingerEvents) {
    Input::PinchTo({500, 400}, 100);
    EXPECT_EQ(EventsInNextFrame(), "pinchStart:0 ");
    Input::PinchTo({500, 400}, 140);
    EXPECT_EQ(EventsInNextFrame(), "pinchChange:40 ");
    Input::EndPinch();
    EXPECT_EQ(EventsInNextFrame(), "pinchEnd:0 ");
    EXPECT_EQ(EventsInNextFrame(), "");

    // A second finger turns a touch into a pinch. When one of the two is lifted, the other one sends no events.
    Input::Press({100, 100}, 0);
    EXPECT_EQ(EventsInNextFrame(), "down0 ");
    Input::Press({200, 100}, 1);
    EXPECT_EQ(EventsInNextFrame(), "pinchStart:0 ");
    Input::Release(1);
    EXPECT_EQ(EventsInNextFrame(), "pinchEnd:0 ");
    Input::Move({120, 100}, 0);
    EXPECT_EQ(EventsInNextFrame(), "");

    // But the finger that is left can pinch again, together with a new one.
    Input::Press({200, 100}, 1);
    EXPECT_EQ(EventsInNextFrame(), "pinchStart:0 ");
    Input::Release(0);
    Input::Release(1);
    EXPECT_EQ(EventsInNextFrame(), "pinchEnd:0 ");
    Input::Press({100, 100}, 0);
    EXPECT_EQ(EventsInNextFrame(), "down0 ");
}

// Players hold the device at its left and right edge, and touch the screen there by accident.
TEST_F(InputTest, AFingerThatRestsAtTheEdgeIsNotPartOfAPinch) {
    const auto width = static_cast<float>(Screen::Width());
    for (const float edgeX : {3.0f, width - 3}) {
        Input::Press({edgeX, 400}, 0);
        EventsInNextFrame();
        Input::Press({500, 400}, 1);
        EXPECT_EQ(EventsInNextFrame(), "down1 rest0 ") << "the edge is at " << edgeX;
        EXPECT_TRUE(Input::PointerDown());
        EXPECT_EQ(Input::Pointer(), vec2(500, 400)) << "the resting finger must not be the pointer either";
        Input::Release(1);
        EXPECT_EQ(EventsInNextFrame(), "up1 rest0 ");
        EXPECT_TRUE(Input::PointerReleased());

        Input::Press({500, 400}, 1);
        Input::Press({600, 400}, 2);
        EXPECT_EQ(EventsInNextFrame(), "rest0 pinchStart:0 ") << "two other fingers can still pinch";
        Input::Release(1);
        Input::Release(2);
        EXPECT_EQ(EventsInNextFrame(), "rest0 pinchEnd:0 ");

        // A finger that only started at the edge can pinch as soon as it has left the edge.
        Input::Press({500, 400}, 1);
        EventsInNextFrame();
        const float xBesideEdge = edgeX + (500 - edgeX) * 0.1f;
        Input::Move({xBesideEdge, 400}, 0);
        EventsInNextFrame();
        EXPECT_EQ(EventsInNextFrame(), "pinchStart:0 ") << "the edge is at " << edgeX;
        Input::Release(0);
        Input::Release(1);
        EventsInNextFrame();
    }
}

TEST_F(InputTest, TheMouseWheelIsIgnoredDuringATouch) {
    Input::Press({100, 100});
    EventsInNextFrame();
    Input::TurnWheel(3);
    EXPECT_EQ(EventsInNextFrame(), "rest0 ");
    Input::Release();
    EXPECT_EQ(EventsInNextFrame(), "up0 ");
    EXPECT_EQ(EventsInNextFrame(), "") << "the wheel must not zoom later either";

    // Without a touch, the wheel zooms by a simulated pinch, which ends when a finger comes down.
    Input::TurnWheel(3);
    EXPECT_EQ(EventsInNextFrame(), "pinchStart:0 ");
    Input::Press({100, 100});
    EXPECT_EQ(EventsInNextFrame(), "down0 pinchEnd:0 ");
}

TEST_F(InputTest, AllFingersAreReleasedWhenTheGameGoesIntoTheBackground) {
    Input::widgets.release = [](const Finger& finger) {
        EXPECT_LT(finger.position.x, 0) << "the finger must be released off the screen, so that it clicks nothing";
        LogEvent("release", finger);
    };
    Input::widgets.hasWidgetAt = [](vec2) { return true; };
    Input::Press({100, 100}, 0);
    Input::PinchTo({500, 400}, 100);
    EXPECT_EQ(EventsInNextFrame(), "down0 pinchStart:0 ");

    Device::InBackground(true);
    EXPECT_EQ(EventsInNextFrame(), "up0 release0 pinchEnd:0 ");
    EXPECT_EQ(EventsInNextFrame(), "");

    Device::InBackground(false);
    EXPECT_EQ(Input::Pointer(), vec2(100, 100)) << "the pointer must not move off the screen";
    Input::Release(0);  // the system reports the release only now
    EXPECT_EQ(EventsInNextFrame(), "");
    Input::Press({100, 100}, 0);
    EXPECT_EQ(EventsInNextFrame(), "down0 ");
}

TEST_F(InputTest, AFingerReleasedWhileAnotherIsPressedMakesNoPinch) {
    Input::Press({100, 100}, 0);
    EventsInNextFrame();
    Input::Release(0);
    Input::Press({500, 100}, 1);
    EXPECT_EQ(EventsInNextFrame(), "up0 down1 ");
}

/// Counts the taps on its object.
struct TapCounter : Behaviour {
    int tapCount = 0;
    void OnTap() { ++tapCount; }
    DESCRIBE(TapCounter, (), OnTap)
};
DESCRIBED_BEHAVIOUR(TapCounter);

TEST_F(InputTest, AFingerKnowsWhatItTouches) {
    const Camera* camera = CreateCamera();
    Object* figure = Object::Create("Figure");
    figure->Position({10, 0, 20});
    figure->Add<BoxCollider>()->size = {8, 2, 8};
    auto* tapCounter = figure->Add<TapCounter>();
    world.Frame();
    Finger lastFinger;
    const Subscription subscription = Input::onFingerDown.Listen([&](const Finger& finger) { lastFinger = finger; });

    Input::Press(camera->WorldToScreen({11, 0, 21}));
    world.Frame();
    EXPECT_EQ(lastFinger.object, figure);
    figure->Position({20, 0, 20});
    Input::Release();
    world.Frame();
    EXPECT_EQ(tapCounter->tapCount, 1) << "the figure was tapped, even though it has moved since";

    // Without an object under it, the finger touches the ground.
    Input::Press(camera->WorldToScreen({-30, 0, 40}));
    world.Frame();
    EXPECT_FALSE(lastFinger.object);
    EXPECT_NEAR(lastFinger.ground.x, -30, 1e-3);
    EXPECT_NEAR(lastFinger.ground.y, 0, 1e-3);
    EXPECT_NEAR(lastFinger.ground.z, 40, 1e-3);
    Input::Release();
    world.Frame();

    // A drag is no tap.
    Input::Press(camera->WorldToScreen({20, 0, 20}));
    world.Frame();
    EXPECT_EQ(lastFinger.object, figure);
    Input::Move(camera->WorldToScreen({-30, 0, 40}));
    Input::Release();
    world.Frame();
    EXPECT_EQ(tapCounter->tapCount, 1);
}

/// A picture that exists only for its place in the drawing order.
struct TestDrawable : Drawable {
    void Draw(Canvas&, const View&) override {}
};

TEST_F(InputTest, InACrowdAFingerTouchesTheFigureInFront) {
    const Camera* camera = CreateCamera();
    const auto createFigure = [](const char* name, float height) {
        Object* object = Object::Create(name);
        object->Add<BoxCollider>()->size = {20, height, 20};
        return object;
    };
    const auto addDrawable = [](Object* object) { return Object::Create("Sprite", object)->Add<TestDrawable>(); };
    Object *low = createFigure("Low", 2), *high = createFigure("High", 8);
    createFigure("Meadow", 50);  // has no picture, so the figures are in front although they are not as high
    TestDrawable *lowDrawable = addDrawable(low), *highDrawable = addDrawable(high);
    lowDrawable->SortingOrder(46);
    highDrawable->SortingOrder(41);
    Finger lastFinger;
    const auto rememberFinger = [&](const Finger& finger) { lastFinger = finger; };
    const Subscription downSubscription = Input::onFingerDown.Listen(rememberFinger),
                       restSubscription = Input::onFingerStationary.Listen(rememberFinger);
    world.Frame();

    Input::Press(camera->WorldToScreen({5, 0, 5}));
    world.Frame();
    EXPECT_EQ(lastFinger.object, low) << "the higher sorting order is in front";
    EXPECT_EQ(lastFinger.ground.y, 0);
    EXPECT_NEAR(lastFinger.ground.z, 5, 1e-3);

    highDrawable->SortingOrder(51);
    world.Frame();
    EXPECT_EQ(lastFinger.object, high);
    lowDrawable->SortingOrder(51);
    world.Frame();
    EXPECT_EQ(lastFinger.object, high) << "if the orders are equal, the younger figure is in front";
}

TEST_F(InputTest, TheBackKeyIsReportedInOneFrame) {
    Input::PressBack();
    world.Frame();
    EXPECT_TRUE(Input::BackDown());
    world.Frame();
    EXPECT_FALSE(Input::BackDown());
    EXPECT_TRUE(Input::BackReleased());
    world.Frame();
    EXPECT_FALSE(Input::BackReleased());
}
}  // namespace
