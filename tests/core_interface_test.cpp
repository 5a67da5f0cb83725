/*
 * Tests interface and scene components of the core library in a running world: buttons, panels,
 * atlases, screen adaptation, lists, stages, animations and badges. The shared fixture gives each
 * test a content folder, into which the test writes layouts, pictures or lists before the
 * components read them. A test then builds its objects from a layout or by hand, triggers an
 * action and lets the world run for some frames or seconds. Fades, delayed unloading and
 * coroutines are checked at chosen moments, so the durations passed to the world are part of what
 * is tested.
 */
#include <gtest/gtest.h>

#include <set>

#include "ContentFolder.h"
#include "core/BatchUIButtonColor.h"
#include "core/BlackScreenLoan.h"
#include "core/BlockInputScreen.h"
#include "core/CachedSpriteTextureManager.h"
#include "core/ColorManager.h"
#include "core/SceneObjectDestroyer.h"
#include "core/SpriteWithText.h"
#include "core/TextureResourceManager.h"
#include "core/UiAnimateController.h"
#include "core/UiAtlasManager.h"
#include "core/UiFadeController.h"
#include "core/UiKitButtonController.h"
#include "core/UiMenuController.h"
#include "core/UiOpenCloseController.h"
#include "core/spare/ScreenAdaptation.h"
#include "core/spare/TexturePacker.h"
#include "engine/World.h"
#include "engine/data/Files.h"
#include "engine/draw/Screen.h"
#include "engine/draw/Texture.h"
#include "engine/input/Collider.h"
#include "engine/interface/Interface.h"
#include "engine/scene/Templates.h"

namespace {
/// Counts how often `Closed` is called. Panels call this function by its name.
class CloseListener : public Behaviour {
public:
    int closeCount = 0;
    void Closed() { ++closeCount; }
    // Closed is listed beside the field because a panel is given only the text "Closed" and has to
    // get from there to the function.
    DESCRIBE(CloseListener, (), closeCount, Closed)
};
DESCRIBED_BEHAVIOUR(CloseListener);

/// A game whose layouts and pictures are written by each test.
class CoreInterface : public testing::Test {
protected:
    // Declared before the world and therefore destroyed after it, so the folder outlives
    // everything that reads from it.
    ContentFolder content;
    // Empty until StartWorld, so a test can write its files before the world exists.
    std::optional<World> world;

    // Quiet does not mean lost: tests can still ask Log::Has for a message.
    void SetUp() override { Log::Quiet(true); }
    void StartWorld() { world.emplace(HostEnvironment{.contentFolder = content.path}); }
    /// Creates the objects of a layout. Starts the world if the test has not done so.
    Object* CreateLayout(const std::string& xml) {
        static int layoutCount = 0;  // each layout needs a new name, because the file of a name is read only once
        const std::string name = "Layout" + std::to_string(++layoutCount);
        content.Write(name + ".xml", xml);
        if (!world) StartWorld();
        // The template stays as loaded, and the test works on a copy of it.
        return Templates::Load(name)->Copy();
    }
    /// Writes an atlas with the picture "dot" in two resolutions. The picture is 8 pixels wide, and 16 in high
    /// resolution ("_HD").
    void WriteAtlas(const std::string& path) {
        // Takes the part behind the last slash. Without a slash, rfind gives npos, and adding 1
        // wraps around to 0, so the whole path is the name.
        const std::string name = path.substr(path.rfind('/') + 1);
        for (const int scale : {1, 2}) {
            const std::string suffix = scale == 2 ? "_HD" : "";
            const int size = 8 * scale;
            // Three bytes per pixel, all zero, make a black picture. Only its size matters to the
            // tests.
            content.Write(path + suffix + ".png",
                          Screenshot{size, size, std::vector<std::uint8_t>(size * size * 3)}.ToPng());
            // The doubled braces are how fmt writes a single one. The suffix is part of the atlas
            // name and of its page, so the two resolutions refer to separate files, and the frame
            // "dot" covers its whole page.
            content.Write(path + suffix + ".json",
                          fmt::format(R"({{"name": "{}", "scale": {}, "pages": ["{}.png"], "clips": [], "frames":
                              [{{"name": "dot", "page": 0, "x": 0, "y": 0, "w": {}, "h": {}, "ox": 0, "oy": 0}}]}})",
                                      name + suffix, scale, name + suffix, size, size));
        }
    }
};
}  // namespace

// ---- buttons

TEST_F(CoreInterface, AButtonFiresItsEventsAndFindsItsWidgets) {
    Object* button = CreateLayout(R"(<Object name="Button"><UiKitButtonController/>
        <Object name="Icon"><UISprite/></Object><Object name="Words"><UILabel/></Object></Object>)");
    auto* controller = button->Get<UiKitButtonController>();
    std::string calls;
    const auto objectSubscription =
        controller->onButtonClick2.Listen([&](Object* clickedObject) { calls += clickedObject->name; });
    // Registered after the other listener but expected before it in the result, so the order comes
    // from the two events and not from the order of the subscriptions.
    const auto subscription = controller->onButtonClick.Listen([&] { calls += "click "; });
    button->Call("OnClick");
    EXPECT_EQ(calls, "click Button");

    button->Active(false);
    // This search fails while the button is inactive, and the failure must not be remembered for
    // the search that follows.
    EXPECT_EQ(controller->GetSprite("Icon"), nullptr);
    button->Active(true);
    ASSERT_NE(controller->GetSprite("Icon"), nullptr) << "the sprite must be found once the button is active";
    // There is an object called "Words", but it carries a label and no sprite.
    EXPECT_EQ(controller->GetSprite("Words"), nullptr);
    controller->Disable();
    EXPECT_FALSE(controller->Sprite()->Enabled());
    EXPECT_TRUE(controller->Label()->Enabled()) << "only the sprites must be disabled";
}

TEST_F(CoreInterface, OnlyWhiteWidgetsAreTinted) {
    // The ground is white with a reduced alpha and is also inactive, yet it must be included. The
    // label is red and must be left out.
    Object* button = CreateLayout(R"(<Object><BatchUIButtonColor/>
        <Object name="Ground" active="false"><UISprite color="#FFFFFF80"/></Object>
        <Object name="Words"><UILabel color="#FF2C2C"/></Object></Object>)");
    // The batch component adds its button colours while the world runs, so they cannot be counted
    // earlier.
    world->Frame();
    const auto buttonColors = [&] {
        std::vector<UIButtonColor*> found;
        for (Behaviour* behaviour : button->Behaviours())
            if (auto* buttonColor = dynamic_cast<UIButtonColor*>(behaviour)) found.push_back(buttonColor);
        return found;
    }();
    // Has to stop the test on failure, because the first element is used from here on.
    ASSERT_EQ(buttonColors.size(), 1u);
    EXPECT_EQ(buttonColors[0]->tweenTarget->name, "Ground");

    auto* batch = button->Get<BatchUIButtonColor>();
    batch->SetDefaultColor({0.2f, 0.4f, 0.6f, 1});
    // Replaces only the alpha of the colour set just before. In the opposite order, the alpha of 1
    // in that colour would be the last one set.
    batch->SetDefaultColorAlpha(0.5f);
    EXPECT_EQ(buttonColors[0]->DefaultColor(), (Color{0.2f, 0.4f, 0.6f, 0.5f}));
}

// ---- panels

TEST_F(CoreInterface, APanelReportsWhenItHasClosed) {
    StartWorld();
    Object::Create("Menus")->Add<UiMenuController>();
    Object* panel = Object::Create("Panel");
    Object* container = Object::Create("Container", panel);
    auto* listener = panel->Add<CloseListener>();
    // With a time scale of 0, animations that follow the game time would stand still, so the
    // panels must use real time.
    Time::Scale(0);  // the game is paused

    UiOpenCloseController::Close(container, panel, "Closed");
    world->Run(0.35f);
    EXPECT_EQ(container->LocalScale(), vec3(0)) << "a panel must also close while the game is paused";
    EXPECT_EQ(listener->closeCount, 1);

    UiOpenCloseController::Close(container, panel, "Closed");
    world->Run(0.1f);
    // Opens the panel 0.1 seconds into closing. This must cancel the shrinking along with its
    // report, so the count stays at 1 however long the world runs.
    UiOpenCloseController::Open(container, vec3(1));
    world->Run(1);
    EXPECT_EQ(container->LocalScale(), vec3(1));
    EXPECT_EQ(listener->closeCount, 1) << "the panel was opened again before it had closed";

    // The report now waits for the dim screen too. Shrinking takes 0.3 seconds, nothing has been
    // reported after 0.5, and the call comes before 0.7 seconds have passed, although the panel
    // was opened in between.
    UiOpenCloseController::Close(container, 0.3f, panel, "Closed", /*fadeOutDimScreen=*/true);
    world->Run(0.5f);
    EXPECT_EQ(listener->closeCount, 1) << "the dim screen is still fading out";
    UiOpenCloseController::Open(container, vec3(1));
    world->Run(0.2f);
    EXPECT_EQ(listener->closeCount, 2) << "a panel with a dim screen reports even if it was opened again";
}

TEST_F(CoreInterface, TheDimScreenAndTheInputBlockerOpenAndClose) {
    Object* root = CreateLayout(R"(<Object>
        <BlackScreenLoan _blackScreen="Dim"/><Object name="Dim"><UISprite/></Object>
        <BlockInputScreen blockScreenGraphic="Veil" blockInputCollider="Veil" loadingSprite="Waiting"/>
        <Object name="Veil"><UISprite/><BoxCollider enabled="false"/></Object>
        <Object name="Waiting" active="false"><UISprite/></Object></Object>)");
    Object* dim = root->Child("Dim");
    // The layout leaves this object active, so it is the BlackScreenLoan that hides it at the
    // start.
    EXPECT_FALSE(dim->Active());
    BlackScreenLoan::ShowBlackScreen(true, /*z=*/-50);
    world->Run(0.2f);
    BlackScreenLoan::ShowBlackScreen(false, /*z=*/-50);
    // Too short for the fade-out to finish. When the screen is shown again, the end of the old
    // fade must not switch it off.
    world->Run(0.05f);
    BlackScreenLoan::ShowBlackScreen(true, /*z=*/-60);
    world->Run(0.2f);
    EXPECT_TRUE(dim->Active()) << "the screen was shown again before it had faded out";
    // The depth comes from the latest call and not from the first.
    EXPECT_EQ(dim->LocalPosition().z, -60);
    BlackScreenLoan::ShowBlackScreen(false, /*z=*/-60);
    world->Run(0.2f);
    EXPECT_FALSE(dim->Active());

    using enum SwitchAtlasPanel::AtlasType;
    BlockInputScreen* blocker = BlockInputScreen::blockInputScreens.First();
    auto* collider = root->Child("Veil")->Get<BoxCollider>();
    // Activating switches on the collider, which the layout had disabled, and shows the waiting
    // sprite at once, whereas the veil needs time to reach its alpha of 0.5.
    blocker->Activate(/*showLoadingSprite=*/true, None);
    EXPECT_TRUE(collider->Enabled());
    EXPECT_TRUE(root->Child("Waiting")->Active());
    world->Run(0.4f);
    EXPECT_FLOAT_EQ(root->Child("Veil")->Get<UISprite>()->Alpha(), 0.5f);

    blocker->DeActivate();
    // Called while the fade-out is still running. The blocker has to finish closing, so after 0.4
    // seconds it is off and its collider lets input through again.
    blocker->Activate(/*showLoadingSprite=*/true, None);
    world->Run(0.4f);
    EXPECT_FALSE(blocker->IsActivated() || collider->Enabled()) << "an activation during the fade-out must be ignored";

    root->Active(false);
    // The list is static and outlives the objects, so a blocker has to leave it when its object
    // becomes inactive.
    EXPECT_TRUE(BlockInputScreen::blockInputScreens.Empty());
}

TEST_F(CoreInterface, AFadeThatIsReversedComesToItsEnd) {
    Object* object = CreateLayout(R"(<Object active="false"><UISprite/><UiFadeController/></Object>)");
    object->Active(true);
    // After 0.1 seconds about half of the fade is done, so the whole fade takes roughly 0.2
    // seconds.
    world->Run(0.1f);
    EXPECT_NEAR(object->Get<UISprite>()->Alpha(), 0.5f, 0.1f);
    // Disabling the component turns the fade around instead of stopping it. The alpha must still
    // reach 0 although the component is disabled by then.
    object->Get<UiFadeController>()->Enabled(false);
    world->Run(0.3f);
    EXPECT_EQ(object->Get<UISprite>()->Alpha(), 0);
    object->Get<UiFadeController>()->Enabled(true);
    world->Run(0.3f);
    EXPECT_EQ(object->Get<UISprite>()->Alpha(), 1);
}

// ---- atlases

TEST_F(CoreInterface, AtlasesAreInMemoryWhileTheyAreNeeded) {
    const std::string tavern = UiAtlasManager::TAVERN_PATH;
    WriteAtlas(tavern);
    auto* textures = CreateLayout(R"(<Object><TextureResourceManager><_materials><UIMaterial>AtlasTavernUI</UIMaterial>
        <UIMaterial>AtlasTavernUI_HD</UIMaterial><UIMaterial>Comic_OP</UIMaterial></_materials></TextureResourceManager>
        </Object>)")
                         ->Get<TextureResourceManager>();
    // A reference, not a copy, so the checks below see each change that the manager makes to the
    // texture and its state.
    TextureInfo& info = *TextureResourceManager::GetTextureInfo(tavern);
    // Starts loading as a coroutine and tells how often the callback ran. The counter exists only
    // during this call, so the callback has to come within the two frames.
    const auto loadAndCountCallbacks = [&](const std::string& path) {
        int callbackCount = 0;
        textures->Start(textures->LoadTexture(path, [&] { ++callbackCount; }));
        world->Frames(2);
        return callbackCount;
    };
    // Spares atlases that are in use. One that has been unloaded with a delay is dropped only when
    // the delay is over.
    const auto releaseUnusedAtlases = [&] {
        textures->Start(textures->ReleaseMemory(/*includeAtlasesInUse=*/false, /*keepBattleTips=*/false,
                                                /*unloadUnusedCollections=*/true));
    };

    EXPECT_FALSE(textures->UnloadTexture(tavern, /*withoutDelay=*/false)) << "the atlas has not been loaded";
    EXPECT_EQ(loadAndCountCallbacks(tavern), 1);
    const Texture* texture = info.texture.get();
    ASSERT_NE(texture, nullptr);
    // The atlas must draw with the very texture that the manager holds, not with a second copy in
    // memory.
    EXPECT_EQ(UIAtlas::Load(tavern)->Page(0), texture);

    // Only marks the atlas for unloading. The texture stays, and loading it again withdraws the
    // mark, so even a release one second later must leave it alone.
    EXPECT_TRUE(textures->UnloadTexture(tavern, /*withoutDelay=*/false));
    EXPECT_EQ(loadAndCountCallbacks(tavern), 1);
    world->Run(1);
    releaseUnusedAtlases();
    EXPECT_EQ(info.texture.get(), texture) << "the atlas was loaded again in time";

    textures->UnloadTexture(tavern, /*withoutDelay=*/false);
    // Comes directly after the unloading, within the delay, and so must change nothing. The same
    // call one second later removes the texture.
    releaseUnusedAtlases();
    EXPECT_EQ(info.texture.get(), texture) << "the atlas stays for a moment in case it is needed again";
    world->Run(1);
    releaseUnusedAtlases();
    EXPECT_EQ(info.currentState, TextureInfoState::Unload);
    EXPECT_EQ(UIAtlas::Load(tavern)->Page(0), nullptr);

    // No file was written for this atlas. Loading must still finish and call back, otherwise a
    // caller would wait forever, and the log must name the missing picture.
    EXPECT_EQ(loadAndCountCallbacks(UiAtlasManager::COMIC_OP), 1)
        << "the callback must run even if the picture is missing";
    EXPECT_TRUE(Log::Has("Comic_OP/Comic_OP"));
}

TEST_F(CoreInterface, ALargerWindowUsesHdAtlases) {
    const std::string tavern = UiAtlasManager::TAVERN_PATH;
    WriteAtlas(tavern);
    // The path "." in the list of sprites refers to the object itself, whose own UISprite is thus
    // switched between the resolutions.
    Object* root = CreateLayout(R"(<Object><TextureResourceManager><_materials><UIMaterial>AtlasTavernUI</UIMaterial>
        <UIMaterial>AtlasTavernUI_HD</UIMaterial></_materials></TextureResourceManager>
        <UiAtlasManager><sprites><UISprite>.</UISprite></sprites></UiAtlasManager>
        <UISprite atlas="Atlas/TavernUI/AtlasTavernUI" spriteName="dot"/></Object>)");
    // Fixes the starting point, so that the first check does not depend on the size of the window.
    UiAtlasManager::Instance()->ChangeToSDAtlas();
    const AtlasPath atlases[] = {{"", "", UiAtlasManager::TAVERN_PATH}};
    // No frame runs between this line and the first check, so loading must be complete when Start
    // returns.
    root->Get<UiAtlasManager>()->Start(UiAtlasManager::LoadAtlases(atlases));
    // Asks for the atlas in which the picture is found at this moment. The width is 0 if its
    // texture is not in memory.
    const auto drawnTextureWidth = [&] {
        const UIAtlas::FoundSprite found = root->Get<UISprite>()->atlas->Find("dot");
        const Texture* page = found.atlas->Page(0);
        return page ? page->Width() : 0;
    };
    const int normalWidth = 8, highResolutionWidth = 16;  // of the picture that `WriteAtlas` writes
    EXPECT_EQ(drawnTextureWidth(), normalWidth);
    Screen::Resize(1920, 1080);
    EXPECT_EQ(drawnTextureWidth(), highResolutionWidth);
    Screen::Resize(1366, 768);
    EXPECT_EQ(drawnTextureWidth(), normalWidth);

    UiAtlasManager::Instance()->StripEmptyTexture();  // despite its name, removes the textures of all atlases
    // The sprite can still be found in its atlas, but the page has no texture now. Refilling
    // brings back the one for the current resolution.
    EXPECT_EQ(drawnTextureWidth(), 0);
    UiAtlasManager::Instance()->RefillTexture();
    EXPECT_EQ(drawnTextureWidth(), normalWidth);
}

TEST_F(CoreInterface, PackedPicturesLookAsBefore) {
    const auto writePicture = [&](const char* name, int width, int height, std::uint8_t grey) {
        content.Write(name, Screenshot{width, height, std::vector<std::uint8_t>(width * height * 3, grey)}.ToPng());
    };
    // The two pictures differ in shape and in grey, so a mix-up or a wrong section of the packed
    // texture would change the screenshot.
    writePicture("Low.png", 60, 20, 100);
    writePicture("High.png", 30, 50, 200);
    Object* root = CreateLayout(R"(<Object><UIRoot/><Object name="Pictures">
        <Object position="-50 0 0"><UITexture picture="Low"/></Object>
        <Object position="50 0 0"><UITexture picture="High"/></Object></Object></Object>)");
    world->Frame();
    const Screenshot before = Screen::TakeScreenshot();
    // The set holds each pixel value once. A fourth value would mean blended edges, and a missing
    // one a picture that is not drawn.
    EXPECT_EQ(std::set(before.pixels.begin(), before.pixels.end()), (std::set<std::uint8_t>{0, 100, 200}))
        << "both pictures and the black background must be visible";

    root->Child("Pictures")->Add<TexturePacker>();  // packs the pictures into one texture when it starts
    world->Frame();
    // Compares inside the expectation, so a failure prints a single false instead of all bytes of
    // two screenshots.
    EXPECT_TRUE(Screen::TakeScreenshot().pixels == before.pixels);
    const std::vector<UITexture*> pictures = root->AllBelow<UITexture>();
    EXPECT_EQ(pictures[0]->texture, pictures[1]->texture);
    // Without this check, two missing textures would also count as equal.
    EXPECT_NE(pictures[0]->texture, nullptr);
}

// ---- adaptation to the screen

TEST_F(CoreInterface, TheBattleIsShownIn16To9ExceptOnScreensOf4To3) {
    const Camera* camera = CreateLayout("<Object><Camera/><CameraBlackbar/></Object>")->Get<Camera>();
    world->Frame();
    // 16:9 at a height of 768 is 1365.3 pixels wide. A screen of 1680 gets bars at the sides, and
    // 1024 is 4:3 and is filled completely. At 1152 the view is wider than the screen.
    for (const auto& [screenWidth, viewWidth] : {std::pair{1680, 1365.3f}, {1024, 1024.0f}, {1152, 1365.3f}}) {
        Screen::Resize(screenWidth, 768);
        EXPECT_NEAR(camera->viewport.width * float(screenWidth), viewWidth, 0.1f) << "screen width " << screenWidth;
        // The viewport is given in fractions of the screen. At 1152 its width is 1.185, so x must
        // be about -0.093 to cut off the same amount on both sides.
        EXPECT_NEAR(camera->viewport.x * 2 + camera->viewport.width, 1, 0.001f)
            << "the view is not in the middle of a screen with the width " << screenWidth;
    }
}

TEST_F(CoreInterface, FilesNameTheObjectsThatAreAdaptedToTheScreen) {
    // UIGameAdaptPhone reads this file. A last line without a line break does not count.
    content.Write("UIGameSwitchList.txt", "Book\nMenu/Pause\nnot finished");
    // The root has a manual height of 750, which matches layout750, where the title is to move to
    // x = 1. The two adaptations of UIGameAdaptPhone name no object: they receive theirs from the
    // lines of the file, in the same order.
    const Object* menu = CreateLayout(R"(<Object name="Menu"><UIRoot manualHeight="750"/>
        <AtlasSwitcher uiRoot="."><layout750><Adaptation object="Page/Title" position="1 0 0"/></layout750></AtlasSwitcher>
        <UIGameAdaptPhone><affectedObjects><Adaptation position="2 0 0"/><Adaptation position="3 0 0"/>
            </affectedObjects></UIGameAdaptPhone>
        <Object name="Page"><Object name="Title"/><Object name="Text"/></Object>
        <Object name="Book"/><Object name="Pause"/></Object>)");

    // In the file of the AtlasSwitcher, the text takes the place of the title.
    auto* switcher = menu->Get<AtlasSwitcher>();
    ASSERT_TRUE(switcher->SaveAtlasSwitchesSettings());
    std::string settings = *Files::Read("AtlasSwitcherSetting.json");
    // Must hold before the text is replaced, because replacing at npos would throw an exception.
    ASSERT_NE(settings.find("Page/Title"), settings.npos);
    Files::Write("AtlasSwitcherSetting.json", settings.replace(settings.find("Title"), 5, "Text"));
    // Loads the changed file before the first frame runs, so the text is moved instead of the
    // title.
    switcher->LoadAtlasSwitchesSettings();

    menu->Get<UIGameAdaptPhone>()->LinkAffectedObjects();
    world->Frame();
    // The title stays at 0, which shows that the loaded settings replaced those of the layout
    // rather than adding to them.
    const std::pair<const char*, float> expectedPositions[] = {
        {"Page/Title", 0}, {"Page/Text", 1}, {"Book", 2}, {"Pause", 3}};
    for (const auto& [path, x] : expectedPositions) EXPECT_EQ(menu->Child(path)->LocalPosition().x, x) << path;
}

TEST_F(CoreInterface, TheDimScreenIsHiddenWithTheLastPanel) {
    CreateLayout(
        R"(<Object><UiMenuController blackScreen="Dim"><menuPanels><MenuPanel type="Tavern" panel="Tavern"/></menuPanels>
        </UiMenuController><Object name="Dim"><UISprite/></Object><Object name="Tavern"><UIPanel/></Object></Object>)");
    UiMenuController::OpenPanel(MenuPanel::Type::Tavern, /*shouldOpen=*/true, /*fadeDimScreen=*/true);
    // Five frames are enough for a visible start of the fade, and the 60 frames after closing are
    // enough for its end.
    world->Frames(5);
    EXPECT_GT(UiMenuController::BlackScreen()->Alpha(), 0) << "the dim screen must fade in";
    UiMenuController::OpenPanel(MenuPanel::Type::Tavern, /*shouldOpen=*/false, /*fadeDimScreen=*/true);
    world->Frames(60);
    EXPECT_EQ(UiMenuController::BlackScreen()->Alpha(), 0);
}

// ---- lists and stages

TEST_F(CoreInterface, AScrollBarIsOnlyShownForAListThatDoesNotFit) {
    // The visible area is 100 units high and the rows are 80, so everything fits at first. They
    // hang from their upper left corner and grow downwards to 180 units later.
    Object* page = CreateLayout(R"(<Object>
        <Object name="List"><UIPanel clipRange="0 -100 100 100"/><UIDraggablePanel/>
            <Object name="Rows" scale="100 80 1"><UISprite pivot="TopLeft"/></Object></Object>
        <Object name="Trough" scale="10 90 1"><UISprite/></Object>
        <Object name="Bar" scale="10 90 1"><UISprite/><UIScrollBar list="../List" trough="../Trough"/></Object></Object>)");
    const auto isShown = [&](const char* part) { return page->Child(part)->Get<UISprite>()->Enabled(); };
    world->Frame();
    EXPECT_FALSE(isShown("Bar") || isShown("Trough"));

    page->Child("List/Rows")->LocalScale({100, 180, 1});
    page->Child("List")->LocalPosition({0, 20, 0});  // scrolls the list, which updates the bar
    world->Frame();
    EXPECT_TRUE(isShown("Bar") && isShown("Trough"));
    // The bar takes the visible share of the trough: 90 * 100 / 180 = 50.
    EXPECT_NEAR(page->Child("Bar")->LocalScale().y, 50, 0.01f) << "100 of the 180 units of the list are visible";
}

TEST_F(CoreInterface, AStageSavesWhichCollectionsItNeeds) {
    StartWorld();
    auto* cache = Object::Create("Cache")->Add<CachedSpriteTextureManager>();
    // The ending "@2x" is not part of the collection's name, so the first entry is stored as
    // "Knight 2".
    for (const char* name : {"Knight 2@2x", "Trees", "Dire Wolf"}) cache->AddCachedTextures(name);
    EXPECT_TRUE(cache->CachedTextures().contains("Knight 2"));
    cache->SaveLevelRequiredCollection("Level 3");
    // The saved names are sorted, not in the order in which they were added. The list ends with an
    // empty name, which callers must be able to handle.
    EXPECT_EQ(cache->GetTextureNamesForThisLevel("Level 3"), (std::vector<std::string>{"Dire Wolf", "Trees", ""}))
        << "the knight is a unit, which the player can replace before the next battle";

    // The file of level 4 is empty, and level 5 has none.
    Files::Write(CachedSpriteTextureManager::GetFilePath() + "Level 4.txt", "");
    // An empty file is treated like a missing one: both give no list at all instead of a list
    // without names.
    for (const char* level : {"Level 4", "Level 5"})
        EXPECT_EQ(cache->GetTextureNamesForThisLevel(level), std::nullopt) << level;
}

TEST_F(CoreInterface, AStageIsDestroyedOneObjectPerFrame) {
    StartWorld();
    auto* destroyer = Object::Create("Destroyer")->Add<SceneObjectDestroyer>();
    // The list is shared with the destroyer. A Ref turns false when its object is destroyed, so
    // the stones can be counted without touching a dead one.
    const auto objects = std::make_shared<std::vector<Ref<Object>>>();
    for (int i = 0; i < 3; ++i) objects->push_back(Object::Create("Stone"));
    int callbackCount = 0;
    destroyer->DestroyGOS(objects, [&] { ++callbackCount; });
    // The first stone is destroyed at once, and so disappears in the same frame as the second one.
    std::string progress;  // the number of stones before each frame, followed by "!" if the callback has run
    for (int frame = 0; frame < 3; ++frame) {
        const auto stoneCount =
            std::count_if(objects->begin(), objects->end(), [](const auto& stone) { return bool(stone); });
        // Read as "3 ", "1 ", "0 " and a final "!": the last stone is gone after the second frame,
        // and the callback runs in the third.
        progress += std::to_string(stoneCount) + (callbackCount ? "!" : " ");
        world->Frame();
    }
    EXPECT_EQ(progress + (callbackCount ? "!" : ""), "3 1 0 !");
}

// ---- positions

TEST_F(CoreInterface, ObjectsStayWhenTheyAreShownAgainOrTheirParentMoves) {
    Object* root = CreateLayout(R"(<Object><Object name="Bar" position="0 10 0"><ScaleBasedOnScreenWidth/></Object>
        <Object name="Pin" position="3 0 0"><FixLocation/></Object></Object>)");
    Object *bar = root->Child("Bar"), *pin = root->Child("Pin");
    // Taken after the layout was created, so a shift made by then is already included. Showing the
    // bar again must not add another one.
    const float height = bar->LocalPosition().y;
    bar->Active(false);
    bar->Active(true);
    EXPECT_EQ(bar->LocalPosition().y, height) << "the bar must not move further each time it is shown";

    // FixLocation puts the pin at the position of its parent, and keeps it there when the parent moves on.
    root->Position({5, 0, 0});
    // The pin needs this frame to take over the position of its parent, x = 5, in place of its own
    // offset of 3. The later move to 9 must not carry it along.
    world->Frame();
    root->Position({9, 0, 0});
    world->Frame();
    EXPECT_EQ(pin->Position(), vec3(5, 0, 0));
}

// ---- animations and badges

TEST_F(CoreInterface, AnimationsPlayAtTheirFrameRate) {
    Object* object = CreateLayout(R"(<Object><UISprite/><UiAnimateController><anims>
        <UiSpriteAnim name="Star" useAutoFrame="true" framePrefix="star_" frameCount="8" fps="8" idleFrame="9"/>
        <UiSpriteAnim name="Empty" fps="8"/></anims></UiAnimateController></Object>)");
    auto* animation = object->Get<UiAnimateController>();
    const auto* sprite = object->Get<UISprite>();

    // Returns the time that is left to play: the frames 6 and 7 at 8 frames per second take 2 / 8
    // = 0.25 seconds.
    EXPECT_FLOAT_EQ(animation->Play("Star", /*startFrame=*/6, /*shouldLoop=*/false), 0.25f);
    EXPECT_EQ(sprite->spriteName, "star_6");
    // 0.2 seconds are 1.6 frames, so the second of the two is showing. After 0.3 seconds in total,
    // the 0.25 are over.
    world->Run(0.2f);
    EXPECT_EQ(sprite->spriteName, "star_7");
    EXPECT_TRUE(animation->IsPlaying());
    world->Run(0.1f);
    EXPECT_FALSE(animation->IsPlaying());

    animation->Play("Star", /*shouldLoop=*/true);
    // 1.2 seconds are 9.6 frames. Frame 9 of the count is frame 1 of the second loop, because 9 -
    // 8 = 1.
    world->Run(1.2f);
    EXPECT_EQ(sprite->spriteName, "star_1") << "the animation is in its second loop";

    animation->PlayAndHideOnEnd();
    // One loop lasts 8 / 8 = 1 second, so the animation reaches its end in this time even though
    // it was started as a loop.
    world->Run(1.1f);
    EXPECT_FALSE(sprite->Enabled());
    animation->Idle("Star");
    EXPECT_EQ(sprite->spriteName, "star_7") << "the animation has no frame 9, so its last one counts as the idle frame";

    animation->Play("Star", /*startFrame=*/8, /*shouldLoop=*/false);
    EXPECT_FALSE(animation->IsPlaying()) << "the animation has only the frames 0 to 7";
    // The layout does not know "Moon", and "Empty" has no frames. Both are handled alike: a
    // duration of 0, nothing playing and the same message in the log.
    for (const char* name : {"Moon", "Empty"}) {
        EXPECT_EQ(animation->Play(name, /*shouldLoop=*/false), 0);
        EXPECT_FALSE(animation->IsPlaying());
        EXPECT_TRUE(Log::Has(std::string("No such animation: ") + name));
    }
}

TEST_F(CoreInterface, BadgesShowTheirStateInTheNamedColour) {
    // Covers three kinds of colour: GoldText has a valid code, Grey an invalid one, and RedText,
    // used further down, is not listed.
    Object* badge = CreateLayout(R"(<Object><ColorManager><colorPairs><ColorPair colorName="GoldText" hexCode="FFcc00"/>
        <ColorPair colorName="Grey" hexCode="nothing"/></colorPairs></ColorManager>
        <SpriteWithText sprite="Ground" textLabel="Price"/>
        <Object name="Ground"><UISprite/></Object><Object name="Price"><UILabel/></Object></Object>)");
    auto* spriteWithText = badge->Get<SpriteWithText>();
    const auto* label = badge->Child("Price")->Get<UILabel>();
    int changeCount = 0;
    const auto subscription = spriteWithText->OnStateChanged.Listen([&](SpriteWithText*) { ++changeCount; });

    spriteWithText->SetTextAndState("3", SpriteWithText::State::Available, ColorName::GoldText);
    EXPECT_EQ(label->text, "3");
    // The code FFcc00 has cc, or 204, for green, and 204 / 255 = 0.8.
    EXPECT_EQ(label->color, (Color{1, 0.8f, 0, 1}));

    spriteWithText->SetTextAndState("3", SpriteWithText::State::Available, ColorName::Grey);
    EXPECT_EQ(label->color, Color()) << "white must replace a colour with an invalid code";
    EXPECT_EQ(changeCount, 1) << "the state is still the same";

    // The count goes from 1 to 2 for the state NotAvailable and to 3 when the empty text hides the
    // badge, so listeners are called twice by this one call.
    spriteWithText->SetTextAndState("", SpriteWithText::State::NotAvailable, ColorName::RedText);
    EXPECT_FALSE(label->Enabled());
    EXPECT_EQ(changeCount, 3) << "the new state counts, and then the empty text hides the badge";

    // The code is returned in brackets and spelled as in the layout, without a change to capitals.
    EXPECT_EQ(ColorManager::Instance()->GetHexColorFor(ColorName::GoldText), "[FFcc00]");
    EXPECT_EQ(ColorManager::Instance()->GetHexColorFor(ColorName::RedText), "[]") << "the layout lists no such colour";
}
