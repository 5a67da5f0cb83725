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
std::string told;

void Tell(const char* what, const Finger& finger) { told += what + std::to_string(finger.index) + " "; }

class InputTest : public testing::Test {
protected:
    void SetUp() override {
        Input::onFingerDown.Add(+[](const Finger& finger) { Tell("down", finger); });
        Input::onFingerMove.Add(+[](const Finger& finger) { Tell("move", finger); });
        Input::onFingerStationary.Add(+[](const Finger& finger) { Tell("rest", finger); });
        Input::onFingerUp.Add(+[](const Finger& finger) { Tell("up", finger); });
        Input::onPinch.Add(+[](const Pinch& pinch) {
            told += "pinch" + std::to_string(static_cast<int>(pinch.phase)) + ":" +
                    std::to_string(static_cast<int>(pinch.change)) + " ";
        });
    }
    /// Creates a camera that looks straight down on the ground.
    static Camera* MakeCamera() {
        Object* camera = Object::Create("Camera");
        camera->Position({0, 500, 0});
        camera->EulerAngles({90, 0, 0});
        return camera->Add<Camera>();
    }
    std::string Frame() {
        told.clear();
        world.Frame();
        return told;
    }
    World world;
};

TEST_F(InputTest, ATouchWithinOneFrameIsReleasedInTheNext) {
    Input::Press({100, 100});
    Input::Release();
    Input::Press({200, 100});
    EXPECT_EQ(Frame(), "down0 ");
    EXPECT_TRUE(Input::PointerDown());
    EXPECT_EQ(Frame(), "up0 ");
    EXPECT_TRUE(Input::PointerReleased());
    EXPECT_FALSE(Input::PointerHeld());
    EXPECT_EQ(Frame(), "down0 ");
    EXPECT_EQ(Input::Pointer(), vec2(200, 100));
    EXPECT_EQ(Frame(), "rest0 ");
    Input::Move({210, 100});
    Input::Move({220, 100});
    EXPECT_EQ(Frame(), "move0 ");
    Input::Move({230, 100});
    Input::Release();
    EXPECT_EQ(Frame(), "move0 up0 ");
}

TEST_F(InputTest, ATouchIsHandledCompletelyBeforeTheNext) {
    Input::widgets.hasWidgetAt = [](vec2) { return true; };
    Input::widgets.press = [](const Finger& finger) {
        Tell("press", finger);
        return true;
    };
    Input::widgets.release = [](const Finger& finger) { Tell("click", finger); };
    Input::Press({100, 100}, 0);
    Input::Press({300, 100}, 1);
    EXPECT_EQ(Frame(), "down0 press0 down1 press1 ");
    Input::Release(1);
    EXPECT_EQ(Frame(), "up1 click1 rest0 ");
}

TEST_F(InputTest, AFingerOnAWidgetIsNotPartOfAPinch) {
    Input::widgets.press = [](const Finger&) { return true; };  // a menu that the touch itself has opened
    Input::widgets.release = [](const Finger& finger) { Tell("release", finger); };
    Input::Press({100, 100}, 0);
    Frame();
    Input::widgets.press = [](const Finger&) { return false; };
    Input::Press({500, 100}, 0);  // the mouse, while the finger is still there
    Input::Press({300, 100}, 1);
    EXPECT_EQ(Frame(), "down1 rest0 ");
    Input::Release(0);
    EXPECT_EQ(Frame(), "up0 release0 rest1 ");
}

TEST_F(InputTest, APinchSendsNoFingerEvents) {
    Input::PinchTo({500, 400}, 100);
    EXPECT_EQ(Frame(), "pinch0:0 ");
    Input::PinchTo({500, 400}, 140);
    EXPECT_EQ(Frame(), "pinch1:40 ");
    Input::EndPinch();
    EXPECT_EQ(Frame(), "pinch2:0 ");
    EXPECT_EQ(Frame(), "");

    // A second finger turns a touch into a pinch. The finger that is left afterwards sends no events until it is
    // lifted.
    Input::Press({100, 100}, 0);
    EXPECT_EQ(Frame(), "down0 ");
    Input::Press({200, 100}, 1);
    EXPECT_EQ(Frame(), "pinch0:0 ");
    Input::Release(1);
    EXPECT_EQ(Frame(), "pinch2:0 ");
    Input::Move({120, 100}, 0);
    EXPECT_EQ(Frame(), "");
    Input::Press({200, 100}, 1);
    EXPECT_EQ(Frame(), "pinch0:0 ");
    Input::Release(0);
    Input::Release(1);
    EXPECT_EQ(Frame(), "pinch2:0 ");
    Input::Press({100, 100}, 0);
    EXPECT_EQ(Frame(), "down0 ");
}

TEST_F(InputTest, AFingerThatRestsAtTheEdgeIsNotPartOfAPinch) {
    const auto width = static_cast<float>(Screen::Width());
    for (const float edge : {3.0f, width - 3}) {
        Input::Press({edge, 400}, 0);
        Frame();
        Input::Press({500, 400}, 1);
        EXPECT_EQ(Frame(), "down1 rest0 ") << edge;
        EXPECT_TRUE(Input::PointerDown());
        EXPECT_EQ(Input::Pointer(), vec2(500, 400)) << "the resting finger must not be the pointer either";
        Input::Release(1);
        EXPECT_EQ(Frame(), "up1 rest0 ");
        EXPECT_TRUE(Input::PointerReleased());
        Input::Press({500, 400}, 1);
        Input::Press({600, 400}, 2);
        EXPECT_EQ(Frame(), "rest0 pinch0:0 ") << "two other fingers can still pinch";
        Input::Release(1);
        Input::Release(2);
        EXPECT_EQ(Frame(), "rest0 pinch2:0 ");

        // A finger that only started at the edge can pinch as soon as it has left the edge.
        Input::Press({500, 400}, 1);
        Frame();
        Input::Move({edge + (500 - edge) * 0.1f, 400}, 0);
        Frame();
        EXPECT_EQ(Frame(), "pinch0:0 ") << edge;
        Input::Release(0);
        Input::Release(1);
        Frame();
    }
}

TEST_F(InputTest, TheMouseWheelIsIgnoredDuringATouch) {
    Input::Press({100, 100});
    Frame();
    Input::TurnWheel(3);
    EXPECT_EQ(Frame(), "rest0 ");
    Input::Release();
    EXPECT_EQ(Frame(), "up0 ");
    EXPECT_EQ(Frame(), "") << "the wheel must not zoom later either";
    Input::TurnWheel(3);
    EXPECT_EQ(Frame(), "pinch0:0 ");
    Input::Press({100, 100});
    EXPECT_EQ(Frame(), "down0 pinch2:0 ");
}

TEST_F(InputTest, AllFingersAreReleasedWhenTheGameGoesIntoTheBackground) {
    Input::widgets.release = [](const Finger& finger) {
        EXPECT_LT(finger.position.x, 0) << "the finger must be released off the screen, so that it clicks nothing";
        Tell("release", finger);
    };
    Input::widgets.hasWidgetAt = [](vec2) { return true; };
    Input::Press({100, 100}, 0);
    Input::PinchTo({500, 400}, 100);
    EXPECT_EQ(Frame(), "down0 pinch0:0 ");
    Device::InBackground(true);
    EXPECT_EQ(Frame(), "up0 release0 pinch2:0 ");
    EXPECT_EQ(Frame(), "");
    Device::InBackground(false);
    EXPECT_EQ(Input::Pointer(), vec2(100, 100));
    Input::Release(0);  // the system reports the release only now
    EXPECT_EQ(Frame(), "");
    Input::Press({100, 100}, 0);
    EXPECT_EQ(Frame(), "down0 ");
}

TEST_F(InputTest, AFingerReleasedWhileAnotherIsPressedMakesNoPinch) {
    Input::Press({100, 100}, 0);
    Frame();
    Input::Release(0);
    Input::Press({500, 100}, 1);
    EXPECT_EQ(Frame(), "up0 down1 ");
}

struct TouchedBell : Behaviour {
    int rung = 0;
    void OnTap() { ++rung; }
    DESCRIBE(TouchedBell, (), OnTap)
};
DESCRIBED_BEHAVIOUR(TouchedBell);

TEST_F(InputTest, AFingerKnowsWhatItTouches) {
    const Camera* camera = MakeCamera();
    Object* figure = Object::Create("Figure");
    figure->Position({10, 0, 20});
    figure->Add<BoxCollider>()->size = {8, 2, 8};
    auto* bell = figure->Add<TouchedBell>();
    world.Frame();
    Finger last;
    const Subscription listening = Input::onFingerDown.Listen([&](const Finger& finger) { last = finger; });
    Input::Press(camera->WorldToScreen({11, 0, 21}));
    world.Frame();
    EXPECT_EQ(last.object, figure);
    figure->Position({20, 0, 20});
    Input::Release();
    world.Frame();
    EXPECT_EQ(bell->rung, 1) << "the figure was tapped, even though it has moved since";
    Input::Press(camera->WorldToScreen({-30, 0, 40}));
    world.Frame();
    EXPECT_FALSE(last.object);
    EXPECT_NEAR(last.ground.x, -30, 1e-3);
    EXPECT_NEAR(last.ground.y, 0, 1e-3);
    EXPECT_NEAR(last.ground.z, 40, 1e-3);

    Input::Release();
    world.Frame();

    // A drag is no tap.
    Input::Press(camera->WorldToScreen({20, 0, 20}));
    world.Frame();
    EXPECT_EQ(last.object, figure);
    Input::Move(camera->WorldToScreen({-30, 0, 40}));
    Input::Release();
    world.Frame();
    EXPECT_EQ(bell->rung, 1);
}

struct Picture : Drawable {
    void Draw(Canvas&, const View&) override {}
};

TEST_F(InputTest, InACrowdAFingerTouchesTheFigureInFront) {
    const Camera* camera = MakeCamera();
    const auto place = [](const char* name, float height) {
        Object* object = Object::Create(name);
        object->Add<BoxCollider>()->size = {20, height, 20};
        return object;
    };
    const auto draw = [](Object* object) { return Object::Create("Sprite", object)->Add<Picture>(); };
    Object *low = place("Low", 2), *high = place("High", 8);
    place("Meadow", 50);  // figures on the meadow are in front of it
    Picture *lowPicture = draw(low), *highPicture = draw(high);
    lowPicture->SortingOrder(46);
    highPicture->SortingOrder(41);
    Finger last;
    const auto hear = [&](const Finger& finger) { last = finger; };
    const Subscription down = Input::onFingerDown.Listen(hear), rest = Input::onFingerStationary.Listen(hear);
    world.Frame();
    Input::Press(camera->WorldToScreen({5, 0, 5}));
    world.Frame();
    EXPECT_EQ(last.object, low);
    EXPECT_EQ(last.ground.y, 0);
    EXPECT_NEAR(last.ground.z, 5, 1e-3);
    highPicture->SortingOrder(51);
    world.Frame();
    EXPECT_EQ(last.object, high);
    lowPicture->SortingOrder(51);
    world.Frame();
    EXPECT_EQ(last.object, high) << "if the orders are equal, the younger figure is in front";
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
