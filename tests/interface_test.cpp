#include <gtest/gtest.h>

#include "ContentFolder.h"
#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "engine/interface/UITouch.h"
#include "engine/scene/Pool.h"
#include "engine/scene/Templates.h"

namespace {
std::string touchLog;

/// Records the touches that its object receives, each with the name of the object.
struct TouchLogger : Behaviour, Touchable {
    void OnPress(bool isPressed) override { touchLog += object->name + (isPressed ? " down, " : " up, "); }
    void OnClick() override { touchLog += object->name + " click, "; }
    void OnDoubleClick() override { touchLog += object->name + " double, "; }
    void OnDrag(vec2 movement) override {
        touchLog += object->name + " drag " + std::to_string(int(movement.x)) + ", ";
    }
    DESCRIBE(TouchLogger, ())
};
DESCRIBED_BEHAVIOUR(TouchLogger);

/// Opens and closes a panel. This class is not derived from Touchable: clicks reach `OnClick` by its name.
class Opener : public Behaviour {
public:
    Ref<Object> panel;
    void OnClick() { panel->Active(!panel->Active()); }
    DESCRIBE(Opener, (), panel, OnClick)
};
DESCRIBED_BEHAVIOUR(Opener);

class InterfaceTest : public testing::Test {
protected:
    ContentFolder folder;
    std::unique_ptr<World> world;
    UIRoot* root = nullptr;

    /// Writes an atlas with a red picture of 4 x 2 pixels, and the atlas for screens with a high resolution (HD), in
    /// which the picture is green and has 8 x 4 pixels.
    void WriteAtlas() {
        for (const int scale : {1, 2}) {
            const int width = 4 * scale, height = 2 * scale;
            const int fullChannel = scale == 1 ? 0 : 1;  // red or green
            Screenshot image{width, height, {}};
            for (int i = 0; i < width * height; ++i)
                for (const int channel : {0, 1, 2}) image.pixels.push_back(channel == fullChannel ? 255 : 0);
            const std::string name = scale == 1 ? "Flags" : "Flags_HD";
            folder.Write("Atlas/" + name + ".png", image.ToPng());
            const std::string area = R"(, "page": 0, "x": 0, "y": 0, "w": )" + std::to_string(width) + R"(, "h": )" +
                                     std::to_string(height) + "}";
            folder.Write("Atlas/" + name + ".json", R"({"name": ")" + name + R"(", "scale": )" + std::to_string(scale) +
                                                        R"(, "pages": [")" + name +
                                                        R"(.png"], "frames": [{"name": "flag")" + area +
                                                        R"(, {"name": "flag_down")" + area + "]}");
        }
    }
    void SetUp() override {
        WriteAtlas();
        StartWorld(1024, 768);
    }
    /// Starts a new world with a screen of this size in pixels.
    void StartWorld(int width, int height) {
        world.reset();
        touchLog.clear();
        world = std::make_unique<World>(
            HostEnvironment{.screenWidth = width, .screenHeight = height, .contentFolder = folder.path});
        root = Object::Create("UI")->Add<UIRoot>();
    }
    /// Creates an object. Its position is relative to the parent, in units of the interface: the screen is always 768
    /// units high. Without a parent, the position counts from the middle of the screen.
    Object* CreateObject(const char* name, vec3 position, Object* parent = nullptr) {
        Object* object = Object::Create(name, parent ? parent : root->object);
        object->LocalPosition(position);
        return object;
    }
    Object* CreateButton(const char* name, vec3 position, Object* parent = nullptr) {
        Object* object = CreateObject(name, position, parent);
        object->Add<BoxCollider>()->size = {100, 50, 1};
        object->Add<TouchLogger>();
        return object;
    }
    /// Creates a box of one colour.
    UISprite* CreateBox(vec3 position, vec2 size, Color color, Object* parent = nullptr) {
        auto* sprite = CreateObject("Box", position, parent)->Add<UISprite>();
        sprite->kind = UISprite::Kind::Plain;
        sprite->color = color;
        sprite->object->LocalScale({size, 1});
        return sprite;
    }
    UILabel* CreateLabel(const char* text, float fontSize = 20) {
        auto* label = CreateObject("Label", {0, 0, 0})->Add<UILabel>();
        label->text = text;
        label->object->LocalScale({fontSize, fontSize, 1});
        return label;
    }
    /// Converts a position in units from the middle of the screen to screen pixels.
    static vec2 ToPixel(vec2 position) {
        return position * (float(Screen::Height()) / 768) + vec2(Screen::Width(), Screen::Height()) / 2.0f;
    }
    void Tap(vec2 position) {
        Input::Press(ToPixel(position));
        world->Frame();
        Input::Release();
        world->Frame();
    }
    /// Returns the touches since the last call.
    std::string TakeTouchLog() { return std::exchange(touchLog, {}); }
    /// Returns red, green and blue of the screen at a position, as three digits from 0 to 9: "900" is red, "000" black.
    std::string ColourAt(const Screenshot& screenshot, vec2 position) {
        const vec2 pixel = ToPixel(position);
        const std::size_t firstByte =
            (std::size_t(screenshot.height - 1 - int(pixel.y)) * screenshot.width + std::size_t(pixel.x)) * 3;
        std::string colour;
        for (const int channel : {0, 1, 2})
            colour += char('0' + (screenshot.pixels[firstByte + channel] * 9 + 127) / 255);
        return colour;
    }
};

constexpr Color RED{1, 0, 0, 1}, GREEN{0, 1, 0, 1}, BLUE{0, 0, 1, 1};
}  // namespace

TEST_F(InterfaceTest, TheFrontButtonReceivesPressClickAndDoubleClick) {
    CreateButton("Back", {0, 0, 0});
    Object* front = CreateButton("Front", {0, 0, -5});
    world->Frame();
    Tap({10, 10});
    EXPECT_EQ(TakeTouchLog(), "Front down, Front up, Front click, ");
    Tap({10, 10});
    EXPECT_EQ(TakeTouchLog(), "Front down, Front up, Front click, Front double, ");
    Tap({10, 10});
    EXPECT_EQ(TakeTouchLog(), "Front down, Front up, Front click, ") << "a third click starts a new pair";
    world->Run(0.3f);
    Tap({10, 10});
    EXPECT_EQ(TakeTouchLog(), "Front down, Front up, Front click, ")
        << "the second click came too late for a double click";

    // Releasing the finger outside the button is no click. The short movement with which a drag begins is not reported.
    Input::Press(ToPixel({10, 10}));
    world->Frame();
    Input::Move(ToPixel({40, 10}));
    world->Frame();
    Input::Move(ToPixel({200, 10}));
    Input::Release();
    world->Frame();
    EXPECT_EQ(TakeTouchLog(), "Front down, Front drag 160, Front up, ");

    // A disabled behaviour receives clicks but no presses. A disabled collider lets the touch through.
    front->Get<TouchLogger>()->Enabled(false);
    world->Run(0.3f);
    Tap({10, 10});
    EXPECT_EQ(TakeTouchLog(), "Front click, ");
    front->Get<BoxCollider>()->Enabled(false);
    Tap({10, 10});
    EXPECT_EQ(TakeTouchLog(), "Back down, Back up, Back click, ");

    // An interface with a higher order is in front, whatever the z of its objects.
    auto* other = Object::Create("Other")->Add<UIRoot>();
    other->order = other->Camera()->order = 20;
    CreateButton("Over", {0, 0, 100}, other->object);
    Tap({10, 10});
    EXPECT_EQ(TakeTouchLog(), "Over down, Over up, Over click, ");
}

TEST_F(InterfaceTest, ATouchDoesNotContinueOnAReusedObject) {
    Object* original = CreateButton("Row", {0, 0, 0});
    original->Add<UIDraggablePanel>()->disableDragIfFits = false;
    original->Active(false);
    const auto takeRow = [&] {
        Object* row = Pool::Take(original);
        row->Parent(root->object, Transform::KeepLocal);
        row->Active(true);
        return row;
    };

    Object* row = takeRow();
    Input::Press(ToPixel({0, 0}));
    world->Frame();
    EXPECT_EQ(TakeTouchLog(), "Row down, ");

    // The row is reused while the finger is still down.
    Pool::Return(row);
    ASSERT_EQ(takeRow(), row);
    for (const float x : {20.0f, 40.0f}) {
        Input::Move(ToPixel({x, 0}));
        world->Frame();
    }
    EXPECT_EQ(row->LocalPosition(), vec3(0)) << "the finger must not drag the reused row";
    Input::Release();
    world->Frame();
    EXPECT_EQ(TakeTouchLog(), "") << "the row was reused, so the touch must have ended";
}

TEST_F(InterfaceTest, AButtonInALayoutOpensItsPanel) {
    folder.Write("UI/Greeting.xml", R"(<Object name="Greeting"><UIPanel atlas="Atlas/Flags"/>
      <Object name="Open" position="-200 0 0">
        <BoxCollider size="100 50 1"/><Opener panel="../Panel"/>
        <Object name="Picture"><UISprite spriteName="flag"/></Object>
      </Object>
      <Object name="Panel" active="false"><Object name="Hello"><UILabel text="Hello!" font="Black"/></Object></Object>
    </Object>)");
    StartWorld(1024, 768);  // the world must start after the file was written, or it does not find the file
    Object* greeting = Templates::Load("UI/Greeting")->Copy(root->object);
    world->Frame();
    Tap({-200, 0});
    EXPECT_TRUE(greeting->Child("Panel")->Active());
    EXPECT_EQ(greeting->Child("Open/Picture")->LocalScale(), vec3(4, 2, 1))
        << "a sprite without a scale gets the size of its picture";
    EXPECT_GT(greeting->Child("Panel/Hello")->LocalScale().x, 1) << "a label without a scale gets a size, too";
    EXPECT_FALSE(Log::Has("Greeting.xml")) << "there must be no complaint about the layout";
}

TEST_F(InterfaceTest, SpritesHaveTheSameSizeInEveryResolution) {
    auto* sprite = CreateObject("Flag", {0, 0, 0})->Add<UISprite>();
    sprite->atlas = UIAtlas::Load("Atlas/Flags");
    sprite->spriteName = "flag";
    world->Frame();
    // Returns the colour of the sprite: red comes from the normal atlas, green from the HD atlas.
    const auto checkSizeAndGetColour = [&] {
        sprite->object->LocalScale({100, 100, 1});
        const std::string colour = ColourAt(Screen::TakeScreenshot(), {0, 0});
        sprite->MakePixelPerfect();
        EXPECT_EQ(sprite->object->LocalScale(), vec3(4, 2, 1));
        return colour;
    };
    EXPECT_EQ(checkSizeAndGetColour(), "900");
    Screen::ArtScale("2x");
    EXPECT_EQ(checkSizeAndGetColour(), "090") << "a screen with a high resolution must use the HD atlas";

    const auto atlas = sprite->atlas;
    atlas->Replacement(atlas);
    EXPECT_EQ(checkSizeAndGetColour(), "090") << "an atlas cannot replace itself";
    Screen::ArtScale("1x");
    atlas->Replacement(UIAtlas::Load("Atlas/Flags_HD"));
    EXPECT_EQ(checkSizeAndGetColour(), "090") << "the replacement must be drawn";

    // Without a texture, nothing is drawn if the texture may not be loaded on demand.
    atlas->Replacement(nullptr);
    atlas->Material()->loadsTextureOnDemand = false;
    EXPECT_EQ(checkSizeAndGetColour(), "000");

    sprite->spriteName = "no such flag";
    EXPECT_FALSE(sprite->HasSpriteInAtlas());
    Screen::TakeScreenshot();
    EXPECT_TRUE(Log::Has("Flags has no picture \"no such flag\""));
    sprite->MakePixelPerfect();
    EXPECT_EQ(sprite->object->LocalScale(), vec3(0, 0, 1));
    EXPECT_EQ(UIAtlas::Load("Atlas/None"), nullptr);
}

TEST_F(InterfaceTest, ZDepthAndPanelsDecideWhatIsVisible) {
    // A lower z is in front, whatever the depth. If z is equal, the higher depth is in front.
    CreateBox({0, 0, 0}, {200, 200}, RED)->Depth(100);
    CreateBox({0, 0, -1}, {100, 100}, GREEN);
    CreateBox({0, 0, -1}, {50, 50}, BLUE)->Depth(1);
    CreateBox({0, 0, -1}, {50, 50}, RED);

    // Outside of its clip range, a panel shows no widgets and receives no touches. At the edges, widgets fade out.
    auto* panel = CreateObject("Panel", {300, 0, 0})->Add<UIPanel>();
    panel->clipRange = {0, -100, 100, 200};
    panel->softness = {0, 50};
    UISprite* background = CreateBox({0, 0, 0}, {400, 400}, GREEN, panel->object);
    CreateButton("Shown", {50, 0, 0}, panel->object);
    CreateButton("Cut", {-60, 0, 0}, panel->object);

    world->Frames(2);
    const Screenshot screenshot = Screen::TakeScreenshot();
    EXPECT_EQ(ColourAt(screenshot, {0, 0}), "009");
    EXPECT_EQ(ColourAt(screenshot, {40, 0}), "090");
    EXPECT_EQ(ColourAt(screenshot, {90, 0}), "900");
    // The panel is visible from x = 300 to 400.
    EXPECT_EQ(ColourAt(screenshot, {290, 0}), "000");
    EXPECT_EQ(ColourAt(screenshot, {350, 0}), "090");
    EXPECT_EQ(ColourAt(screenshot, {350, 74}), "050") << "the box must fade out at the upper edge";
    EXPECT_EQ(ColourAt(screenshot, {410, 0}), "000");
    Tap({240, 0});
    Tap({350, 0});
    EXPECT_EQ(TakeTouchLog(), "Shown down, Shown up, Shown click, ");

    panel->alpha = 0.5f;
    EXPECT_EQ(ColourAt(Screen::TakeScreenshot(), {350, 0}), "050");
    panel->Enabled(false);
    EXPECT_EQ(ColourAt(Screen::TakeScreenshot(), {350, 0}), "000");
    Tap({350, 0});
    EXPECT_EQ(TakeTouchLog(), "");

    // A widget that has left the panel is drawn without it.
    background->object->Parent(root->object);
    EXPECT_EQ(ColourAt(Screen::TakeScreenshot(), {350, 0}), "090");
}

TEST_F(InterfaceTest, APanelCanBeMovedToAnotherParentOrReplaced) {
    Object* hiddenParent = CreateObject("Hidden", {0, 0, 0});
    hiddenParent->Add<UIPanel>()->Enabled(false);
    Object* visibleParent = CreateObject("Visible", {0, 0, 0});
    Object* panel = CreateObject("Panel", {0, 0, 0}, hiddenParent);
    panel->Add<UIPanel>();
    CreateButton("Button", {0, 0, 0}, panel);
    world->Frame();
    Tap({0, 0});
    EXPECT_EQ(TakeTouchLog(), "") << "the outer panel is disabled";
    panel->Parent(visibleParent);
    Tap({0, 0});
    EXPECT_EQ(TakeTouchLog(), "Button down, Button up, Button click, ");
    panel->Get<UIPanel>()->Destroy();
    panel->Add<UIPanel>()->Enabled(false);
    world->Frame();
    Tap({0, 0});
    EXPECT_EQ(TakeTouchLog(), "") << "the new panel is disabled";
}

TEST_F(InterfaceTest, AWidgetTurnedByHalfACircleIsMirroredAtItsPivot) {
    UISprite* bar = CreateBox({0, 0, 0}, {100, 20}, RED);
    bar->pivot = UISide::Left;
    world->Frame();
    EXPECT_EQ(ColourAt(Screen::TakeScreenshot(), {50, 0}), "900");
    bar->object->LocalEulerAngles({0, 180, 0});
    EXPECT_EQ(ColourAt(Screen::TakeScreenshot(), {50, 0}), "000");
    EXPECT_EQ(ColourAt(Screen::TakeScreenshot(), {-50, 0}), "900");
    bar->MovePivot(UISide::TopRight);
    EXPECT_EQ(ColourAt(Screen::TakeScreenshot(), {-50, 0}), "900") << "a new pivot must not move the picture";
    EXPECT_NEAR(bar->object->LocalPosition().x, -100, 0.01f) << "the right end of the mirrored bar is on the left";
}

TEST_F(InterfaceTest, LargeRotatedPicturesAreDrawnWithoutAGraphicsChip) {
    setenv("SDL_RENDER_DRIVER", "software", 1);
    StartWorld(2048, 1536);
    auto* picture = CreateObject("Picture", {0, 0, 0})->Add<UITexture>();
    picture->texture = Screenshot{2000, 2000, std::vector<std::uint8_t>(2000 * 2000 * 3, 255)}.ToTexture();
    picture->object->LocalScale({900, 600, 1});
    picture->object->LocalEulerAngles({0, 0, 10});
    world->Frame();
    const Screenshot screenshot = Screen::TakeScreenshot();
    for (vec2 inside : {vec2(0, 0), vec2(380, 340), vec2(-380, -340), vec2(-470, 200)})
        EXPECT_EQ(ColourAt(screenshot, inside), "999") << "at " << inside.x << ", " << inside.y;
    EXPECT_EQ(ColourAt(screenshot, {-380, 340}), "000");
}

TEST_F(InterfaceTest, TextsAreBrokenIntoLines) {
    UILabel* label = CreateLabel("win win win win");
    const vec2 singleLineSize = label->TextSize();
    EXPECT_FLOAT_EQ(singleLineSize.y, 1);
    constexpr float FONT_SIZE = 40;
    label->object->LocalScale({FONT_SIZE, FONT_SIZE, 1});
    EXPECT_EQ(label->TextSize(), singleLineSize) << "the size of a text is a multiple of the font size";
    label->text = "[FF0000]win[-] win [00ff00]win win";
    EXPECT_EQ(label->TextSize(), singleLineSize) << "colour tags must take no space";
    label->markup = false;
    EXPECT_GT(label->TextSize().x, singleLineSize.x) << "the colour tags must be part of the text";

    label->markup = true;
    label->lineWidth = singleLineSize.x * FONT_SIZE * 0.6f;
    EXPECT_EQ(label->LineCount(), 2);
    EXPECT_LE(label->TextSize().x * FONT_SIZE, label->lineWidth);
    label->maxLines = 1;
    EXPECT_EQ(label->LineCount(), 1);
    EXPECT_LE(label->TextSize().x * FONT_SIZE, label->lineWidth) << "the rest of the text is cut off";
    label->shrink = true;
    EXPECT_EQ(label->LineCount(), 1);
    EXPECT_NEAR(label->TextSize().x, singleLineSize.x * 0.6f, singleLineSize.x * 0.02f)
        << "the text must get smaller instead of being cut off";

    // Japanese has no spaces. A line can end after any character, but no line begins with a full stop.
    UILabel* japanese = CreateLabel("一二三四。");
    japanese->lineWidth = 80;  // four characters
    EXPECT_EQ(japanese->LineCount(), 2);
    EXPECT_FLOAT_EQ(japanese->TextSize().x, 3);
    japanese->text = "君たちの狼";
    EXPECT_FLOAT_EQ(japanese->TextSize().x, 4) << "words stay whole";
    japanese->text = "夜中テント";
    EXPECT_FLOAT_EQ(japanese->TextSize().x, 3) << "a word that is too long is split between its parts";

    // The fonts have no Roman numerals, so letters are drawn instead.
    japanese->text = "Ⅳ";
    const vec2 romanFour = japanese->TextSize();
    japanese->text = "IV";
    EXPECT_EQ(japanese->TextSize(), romanFour);
}

TEST_F(InterfaceTest, LettersAreSharpAndInTheirPlace) {
    UILabel* label = CreateLabel("H", 100);
    label->font = UIFont::Black;
    label->color = RED;
    world->Frame();
    const Screenshot screenshot = Screen::TakeScreenshot();
    // The middle bar of the letter, and the gaps above and below it.
    EXPECT_EQ(ColourAt(screenshot, {0, 0}), "900");
    EXPECT_EQ(ColourAt(screenshot, {0, 25}), "000");
    EXPECT_EQ(ColourAt(screenshot, {0, -25}), "000");
    int blurredPixelCount = 0;
    for (int x = -50; x < 50; ++x)
        blurredPixelCount += ColourAt(screenshot, {x, 25}) != "000" && ColourAt(screenshot, {x, 25}) != "900";
    EXPECT_LE(blurredPixelCount, 4) << "no more than one pixel on each of four edges";

    label->outline = 0.1f;
    label->outlineColor = BLUE;  // around the middle bar, for example
    EXPECT_EQ(ColourAt(Screen::TakeScreenshot(), {0, 13}), "009");
}

TEST_F(InterfaceTest, AnchorsKeepTheirPlaceOnEveryScreen) {
    for (const auto& [width, height, halfWidth] :
         {std::tuple(1024, 768, 512.0f), {2732, 1536, 683.0f}, {1920, 1080, 682.667f}, {640, 360, 682.5f}}) {
        StartWorld(width, height);
        Object* group = CreateObject("Group", {100, 768, -3});
        Object* corner = CreateObject("Corner", {0, 0, -7}, group);
        auto* anchor = corner->Add<UIAnchor>();
        anchor->side = UISide::TopRight;
        anchor->pixelOffset = {-10, 0};
        anchor->relativeOffset = {0, -0.5f};
        group->LocalPosition({0, 0, -3});  // the anchored object must not move with its parent
        world->Frame();
        EXPECT_NEAR(corner->Position().x, halfWidth - 10, 0.01f);
        EXPECT_NEAR(corner->Position().y, 0, 0.01f);
        EXPECT_FLOAT_EQ(corner->Position().z, -10);
    }
}

TEST_F(InterfaceTest, AListIsDraggedGlidesAndSpringsBack) {
    Object* list = CreateObject("List", {0, 100, 0});
    auto* panel = list->Add<UIPanel>();
    panel->clipRange = {-50, -200, 100, 200};
    auto* drag = list->Add<UIDraggablePanel>();
    drag->scale = {0, 1};
    auto* grid = CreateObject("Grid", {0, 0, 0}, list)->Add<UIGrid>();
    grid->arrangement = UIGrid::Arrangement::Vertical;
    grid->cellHeight = 50;
    for (const char* name : {"1", "2", "3", "4", "5", "6", "7", "8"}) {
        Object* row = CreateButton(name, {0, 0, 0}, grid->object);
        CreateBox({0, 0, 0}, {100, 50}, RED, row);
    }
    world->Frame();

    // The positions of the list in which its first and its last row touch the edge of the panel.
    constexpr float FIRST_ROW_Y = 75, LAST_ROW_Y = 275;
    drag->ResetPosition();
    EXPECT_NEAR(list->LocalPosition().y, FIRST_ROW_Y, 0.01f)
        << "the upper edges of the first row and of the panel must be at the same height";
    EXPECT_NEAR(panel->clipRange.y + list->LocalPosition().y, -100, 0.01f) << "the visible part must not move";

    // A finger drags the list upwards.
    Input::Press(ToPixel({0, -20}));
    world->Frame();
    for (int y = -10; y <= 60; y += 10) {
        Input::Move(ToPixel({0, float(y)}));
        world->Frame();
    }
    Input::Release();
    world->Frame();
    EXPECT_EQ(touchLog.find("click"), std::string::npos) << "a drag is no click";
    const float releaseY = list->LocalPosition().y;
    EXPECT_GT(releaseY, 120) << "the list must follow the finger";
    world->Run(0.2f);
    const float glideY = list->LocalPosition().y;
    EXPECT_GT(glideY, releaseY + 10) << "the list glides on";

    TakeTouchLog();
    Tap({0, 0});
    EXPECT_EQ(TakeTouchLog().find("click"), std::string::npos) << "a tap that stops the list is no click";
    EXPECT_NEAR(list->LocalPosition().y, glideY, 10) << "the tap must stop the list";
    Tap({0, 0});
    EXPECT_NE(TakeTouchLog().find("click"), std::string::npos) << "the next tap is a click";

    // A list that is dragged too far springs back, even if the list is closed and opened again meanwhile.
    drag->Press(true);
    drag->Drag({0, 1000});
    drag->Press(false);
    world->Run(3);
    EXPECT_LE(list->LocalPosition().y, LAST_ROW_Y + 0.5f) << "there must be no gap below the last row";
    drag->Press(true);
    drag->Drag({0, -1000});
    drag->Press(false);
    world->Frame();
    list->Active(false);
    list->Active(true);
    world->Run(2);
    EXPECT_NEAR(list->LocalPosition().y, FIRST_ROW_Y, 0.6f) << "there must be no gap above the first row";

    // A pressed button sinks a little, which changes the height of the list.
    touchLog.clear();
    list->Child("Grid/1")->Add<UIButtonSink>();
    Input::Press(ToPixel({0, 80}));
    world->Run(0.1f);
    Input::Release();
    world->Run(1);
    EXPECT_EQ(TakeTouchLog(), "1 down, 1 up, 1 click, ");
    EXPECT_NEAR(list->LocalPosition().y, FIRST_ROW_Y, 0.6f)
        << "the list must not follow the row that the finger has pressed down";
}

TEST_F(InterfaceTest, TheMouseWheelScrollsTheListUnderThePointerOrZooms) {
    static float totalPinchChange;
    totalPinchChange = 0;
    Input::onPinch.Add(+[](const Pinch& pinch) { totalPinchChange += pinch.change; });
    Object* list = CreateObject("List", {0, 100, 0});
    list->Add<UIPanel>()->clipRange = {-50, -200, 100, 200};
    list->Add<UIDraggablePanel>()->scale = {0, 1};
    for (int row = 0; row < 8; ++row)
        CreateBox({0, 0, 0}, {100, 50}, RED, CreateButton("Row", {0, -50 * row, 0}, list));
    CreateButton("Pause", {300, 0, 0});
    world->Frame();
    constexpr vec2 ON_LIST{0, 10}, ON_BUTTON{300, 0}, BESIDE_WIDGETS{-300, 0};
    // Turns the mouse wheel while the pointer is at this position. Returns the position of the list afterwards.
    const auto listYAfterWheel = [&](vec2 position, float notches) {
        Input::Move(ToPixel(position));
        world->Frame();
        Input::TurnWheel(notches);
        world->Run(1);
        return list->LocalPosition().y;
    };

    const float startY = listYAfterWheel(ON_LIST, 20);
    EXPECT_GT(listYAfterWheel(ON_LIST, -1), startY + 30);
    const float endY = listYAfterWheel(ON_LIST, -20);
    EXPECT_EQ(listYAfterWheel(ON_LIST, -1), endY) << "the list must not scroll beyond its end";

    EXPECT_EQ(listYAfterWheel(ON_BUTTON, 5), endY);
    EXPECT_EQ(totalPinchChange, 0) << "the wheel must not zoom while the pointer is on a widget";
    EXPECT_EQ(listYAfterWheel(BESIDE_WIDGETS, 5), endY);
    EXPECT_GT(totalPinchChange, 50) << "the wheel must zoom, which is a simulated pinch";
}

TEST_F(InterfaceTest, AButtonShowsThatItIsPressedAlsoInAPausedGame) {
    Object* button = CreateButton("Button", {0, 0, 0});
    UISprite* face = CreateBox({0, 0, 0}, {100, 50}, GREEN, button);
    auto* buttonColor = button->Add<UIButtonColor>();
    buttonColor->tweenTarget = face->object;
    buttonColor->pressed = RED;
    button->Add<UIButtonSink>();
    Time::Scale(0);  // pauses the game
    world->Frame();

    Input::Press(ToPixel({0, 0}));
    world->Run(0.3f);
    EXPECT_EQ(face->color, RED);
    EXPECT_FLOAT_EQ(face->object->LocalPosition().y, -6) << "the button must have sunk";
    EXPECT_EQ(buttonColor->DefaultColor(), GREEN);
    Input::Release();
    world->Run(0.3f);
    EXPECT_EQ(face->color, GREEN);
    EXPECT_FLOAT_EQ(face->object->LocalPosition().y, 0);

    // Two fingers press the button at once. The sprite "flag" has a second picture for this, "flag_down".
    UISprite* flag = CreateBox({0, 0, 0}, {50, 50}, GREEN, button);
    flag->atlas = UIAtlas::Load("Atlas/Flags");
    flag->spriteName = "flag";
    for (const int finger : {0, 1}) Input::Press(ToPixel({0, 0}), finger);
    world->Frame();
    EXPECT_EQ(flag->spriteName, "flag_down");
    for (const int finger : {0, 1}) Input::Release(finger);
    world->Run(0.3f);
    EXPECT_EQ(flag->spriteName, "flag");

    // A button that is closed while it is pressed looks normal when it is opened again.
    Input::Press(ToPixel({0, 0}));
    world->Run(0.3f);
    button->Active(false);
    EXPECT_EQ(face->color, GREEN);
    EXPECT_FLOAT_EQ(face->object->LocalPosition().y, 0);
}
