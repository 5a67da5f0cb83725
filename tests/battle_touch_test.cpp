/*
 * Plays touches, camera movements and battlefield displays in a small battle whose files the tests
 * write themselves. `StartBattle` saves the stage, builds the world on that folder and creates the
 * camera, the game and the summoner, so a test has to change the stage or write templates before
 * calling it. After that the tests act as the game loop: they pass frames, hand `Finger` values to
 * `BattleFingers` and call `BattleCamera::Follow` themselves. Units, enemies and items are found
 * through static lists, which the tests fill by hand. Results are read from the main camera's
 * position and from the static selection in `GameController`.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <optional>

#include "ContentFolder.h"
#include "battle_ui/BattleFingers.h"
#include "battle_ui/TapActions.h"
#include "battlefield/AboveCameraController.h"
#include "battlefield/BattleCamera.h"
#include "battlefield/CameraShake.h"
#include "battlefield/GameController.h"
#include "battlefield/Intent.h"
#include "battlefield/MapPanController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SliderController.h"
#include "battlefield/WaveLineController.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/World.h"
#include "engine/data/ClassTable.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "records/PlayerClassType.h"
#include "records/SceneInfoHandler.h"
#include "records/XmlManager.h"
#include "things/ItemController.h"
#include "units/SummonSlot.h"
#include "units/SummonerController.h"

namespace {
using State = GameController::State;

/// A battle in which the summoner stands still, because there is no path. The ground measures 512 x 256 units, with its
/// middle at the origin. After `BattleCamera::StartAt`, the camera shows 256 x 192 units, each of them 4 pixels wide.
class BattleTouchTest : public testing::Test {
protected:
    // Declared before `world`, so it is destroyed after it and the folder outlives the world that
    // reads from it.
    ContentFolder content;
    // Saved to a file by `StartBattle`. Changes made to it after that call do not reach the
    // battle.
    SceneInfoHandler stage;
    std::optional<World> world;
    // This pointer and the next are null until `StartBattle` has run.
    GameController* game = nullptr;
    SummonerController* summoner = nullptr;

    void StartBattle(vec3 summonerPosition) {
        Log::Quiet(true);
        // 2048 / 4 = 512 units wide and 1024 / 4 = 256 units deep.
        stage.sceneInfo.terrainSize = {2048, 1024};  // in pixels, four for each unit
        // The file must exist before the game is initialized, and its name has to match the stage
        // name given to `MainController` below.
        content.Write("Levels/Story/Easy/Test.xml", XmlManager::SerializeObject(stage));
        world.emplace(HostEnvironment{.screenWidth = 1024, .screenHeight = 768, .contentFolder = content.path});
        Object* root = Object::Create("Root");
        root->Add<MainController>();
        MainController::NextStageName("Test");
        root->Active(false);  // keeps MainController from loading the rest of the game

        Object* cameraObject = Object::Create("Camera");
        cameraObject->Add<AboveCameraController>();
        cameraObject->Add<Camera>();
        game = Object::Create("Battle")->Add<GameController>();
        // Disabled so that the tests decide when something happens. `Init` is therefore called by
        // hand.
        game->Enabled(false);
        game->Init();

        Object* summonerObject = Object::Create("Summoner");
        summonerObject->Position(summonerPosition);
        summoner = summonerObject->Add<SummonerController>();
        summoner->moveRangeRadius = 60;
        summoner->summonWheel = Object::Create("Wheel", summonerObject);
        // The camera follows her while she is in this state, even though she has no path to walk
        // along.
        summoner->life.state = PlayerController::State::WalkWithSummoner;
    }
    /// Sets the state without the effects of a real change of state.
    void SetState(State state) const { ClassTable::Set(*game, "_state", ToText(state)); }

    // The position is set after the component has been added, so it overrides any place that the
    // component chose while it was being created.
    template <class T>
    static T* CreateAt(const char* name, vec3 position) {
        T* component = Object::Create(name)->Add<T>();
        component->object->Position(position);
        return component;
    }

    /// Writes the templates of a unit and an enemy, and the picture that both use. The picture measures 16 x 32 units,
    /// and the middle of its lower edge is at the character's position. Must be called before StartBattle.
    void WriteFigureFiles() const {
        // The picture is black, with three bytes for each pixel. At four pixels for each unit, 64
        // x 128 pixels become 16 x 32 units.
        content.Write("Collections/Tall.png", Screenshot{64, 128, std::vector<std::uint8_t>(64 * 128 * 3)}.ToPng());
        // The offsets are half the width and the full height, which puts the middle of the lower
        // edge at the character's position.
        content.Write("Collections/Tall.json", R"({"name": "Tall", "scale": 1, "pages": ["Tall.png"],
            "frames": [{"name": "0", "page": 0, "x": 0, "y": 0, "w": 64, "h": 128, "ox": -32, "oy": -128}],
            "clips": [{"name": "Idle", "rate": 10, "loop": true, "frames": [0]}]})");
        // Produces "Player.xml" with a `PlayerController` and "Enemy.xml" with an
        // `EnemyController`. `CreateFigure` loads them by these names.
        for (const char* characterType : {"Player", "Enemy"})
            content.Write(std::string(characterType) + ".xml", fmt::format(R"(<Object><{}Controller/>
                <Object name="Sprite"><AnimatedSprite collection="Tall" clip="Idle"/></Object></Object>)",
                                                                           characterType));
    }

    // These two need `WriteFigureFiles`. A figure with a higher sorting order is in front of the others.
    static PlayerController* CreateUnit(vec3 position, int sortingOrder) {
        auto* unit = CreateFigure("Player", position, sortingOrder)->Get<PlayerController>();
        unit->classType = PlayerClassType::Knight;
        // Touches look for units in this list, so a unit that is not in it could not be selected.
        PlayerController::enabledFollowers.Add(unit);
        return unit;
    }
    static EnemyController* CreateEnemy(vec3 position, int sortingOrder) {
        auto* enemy = CreateFigure("Enemy", position, sortingOrder)->Get<EnemyController>();
        // Enemies have a list of their own, which `SelectEnemy` searches.
        EnemyController::enabledEnemies.Add(enemy);
        return enemy;
    }

private:
    // Undoes the hiding of new enemies step by step: position, active flag and alpha. The sprite
    // may be inactive at first, so the search has to include inactive objects.
    static Object* CreateFigure(const char* characterType, vec3 position, int sortingOrder) {
        Object* character = Templates::Load(characterType)->Copy(position);
        auto* sprite = character->GetBelow<AnimatedSprite>(Inactive::Include);
        character->Position(position);  // enemies hide when they are created
        sprite->object->Active(true);
        sprite->Alpha(1);
        sprite->Play("Idle");
        sprite->SortingOrder(sortingOrder);
        return character;
    }
};
}  // namespace

// ---- the camera

TEST_F(BattleTouchTest, TheCameraShowsNothingOutsideTheGround) {
    StartBattle({-200, 0, 0});
    // This camera belongs to the test and is separate from `GameController::TheCamera()`, but it
    // moves the same main camera.
    BattleCamera camera;
    const Camera* mainCamera = Camera::Main();
    const auto expectCameraAt = [mainCamera](float x, float z, const char* reason) {
        EXPECT_NEAR(mainCamera->object->Position().x, x, 0.01f) << reason;
        EXPECT_NEAR(mainCamera->object->Position().z, z, 0.01f) << reason;
    };
    // The view reaches 128 units to each side and the ground 256, so the camera's x has to stay
    // between -128 and 128. The summoner at -200 is then (-200 + 256) * 4 = 224 pixels from the
    // left edge.
    camera.StartAt(summoner->object->Position());
    expectCameraAt(-128, 0, "the summoner stands near the left edge");
    EXPECT_NEAR(mainCamera->WorldToScreen(summoner->object->Position()).x, 224, 0.1f)
        << "she must be 56 units away from the left edge of the screen";

    SetState(State::Start);
    camera.AllowCameraMove(true);
    // `MoveCamera` measures from the saved position, so saving it first makes each drag start
    // where the camera is now.
    const auto drag = [&camera](vec2 offset) {
        camera.SavePositionForDrag();
        camera.MoveCamera({500, 500}, vec2(500, 500) + offset);
    };
    drag({100, 0});
    expectCameraAt(-128, 0, "the view is already at the left edge");
    // 200 pixels are 50 units, and the camera moves against the finger: -128 + 50 = -78.
    drag({-200, 0});
    expectCameraAt(-78, 0, "the ground follows the finger");
    // 400 pixels would be 100 units. The camera stops at -37.2, which is 5.2 units beyond the 32
    // at which the view would end with the ground.
    drag({0, 400});
    expectCameraAt(-78, -37.2f, "below the ground there is room for the buttons");
    // Asks where the camera would go for a point far outside the ground. The answer is 256 - 128 =
    // 128, and the extension below adds its 60 units to this limit.
    EXPECT_NEAR(camera.CameraFocusPos({400, 0, 0}).x, 128, 0.01f) << "the view must end at the right edge";
    camera.ExtendViewOnRight(60);
    EXPECT_NEAR(camera.CameraFocusPos({400, 0, 0}).x, 188, 0.01f) << "the view may now go beyond the right edge";

    camera.AllowCameraScroll(true);  // lets the player zoom
    const auto pinch = [&camera](Pinch::Phase phase, float distanceChange) {
        camera.OnPinch({.phase = phase, .gap = 100, .change = distanceChange});
    };
    // From here until the pinch ends, drags are ignored, so the fingers that zoom do not move the
    // view as well.
    pinch(Pinch::Phase::Started, 0);
    drag({0, -400});
    expectCameraAt(-78, -37.2f, "dragging has no effect during a pinch");
    // Half the height of the view, in units. The zoom limits are 76.8 and 96. Changes below two pixels have no effect.
    for (const auto& [distanceChange, expectedHalfHeight] :
         {std::pair{1.5f, 96.0f}, {10.0f, 93.0f}, {500.0f, 76.8f}, {-900.0f, 96.0f}}) {
        // A change of 10 pixels takes the half height from 96 to 93. A change of 500 would go far
        // below the limit and stops at 0.8 * 96 = 76.8, and -900 leads back to 96.
        pinch(Pinch::Phase::Updated, distanceChange);
        EXPECT_NEAR(mainCamera->orthographicSize, expectedHalfHeight, 0.01f) << distanceChange;
    }
    pinch(Pinch::Phase::Ended, 0);
    EXPECT_FALSE(camera.StopCamMove()) << "after the pinch, the player can drag the camera again";
}

TEST_F(BattleTouchTest, TheCameraReturnsToTheSummonerWhenTheFingersRest) {
    StartBattle({0, 0, 0});
    BattleCamera camera;
    // The camera starts 100 units away from the summoner, so any following shows in its x.
    camera.StartAt({100, 0, 0});
    SetState(State::Start);
    // Lets some tenths of a second pass, and returns the camera's x.
    const auto cameraXAfterTenths = [&](int tenthsOfSecond) {
        // `Follow` is called by hand after each frame, because this camera belongs to the test.
        for (int i = 0; i < tenthsOfSecond; ++i) {
            world->Frame(0.1f);
            camera.Follow();
        }
        return Camera::Main()->object->Position().x;
    };
    camera.StopFollowing();
    EXPECT_EQ(cameraXAfterTenths(20), 100) << "the camera stays for three seconds after a touch";
    // Two seconds have passed since the first touch. The next 2.8 seconds are still within the
    // three seconds of this one, though 4.8 seconds after the first.
    camera.StopFollowing();
    EXPECT_EQ(cameraXAfterTenths(28), 100) << "the second touch has restarted this time";
    EXPECT_NEAR(cameraXAfterTenths(40), 0, 1);

    summoner->life.state = PlayerController::State::Idle;  // she stands still in a fight
    const auto dragCamera = [&camera](float pixels) {
        camera.AllowCameraMove(true);
        camera.StopFollowing();
        camera.SavePositionForDrag();
        camera.MoveCamera({500, 500}, vec2(500 + pixels, 500));
    };
    // 160 pixels are 40 units, so the camera goes from 0 to -40. The view then reaches from -168
    // to 88, with the summoner at 0 well inside it.
    dragCamera(160);
    EXPECT_NEAR(cameraXAfterTenths(45), -40, 1) << "the camera stays, since she is still in view";
    // Another 60 units to the left. The view now ends at 28, which leaves the summoner close to
    // its right edge.
    dragCamera(240);
    camera.AllowCameraScroll(true);
    camera.OnPinch({.phase = Pinch::Phase::Started});
    EXPECT_NEAR(cameraXAfterTenths(45), -100, 1) << "the camera stays during a pinch";
    camera.OnPinch({.phase = Pinch::Phase::Ended});
    EXPECT_NEAR(cameraXAfterTenths(45), 0, 2) << "the camera returns, since she was at the edge of the view";

    // She is idle, so her change of place alone must not move the camera.
    summoner->object->Position({-250, 0, 0});  // at the left end of the ground
    EXPECT_NEAR(cameraXAfterTenths(1), 0, 2) << "the camera only follows her while she walks";
    // 280 pixels are 70 units. At -70 the view begins at -198, and she stands at -250. The camera
    // can return no further than -128, the limit at the left edge.
    dragCamera(280);
    EXPECT_NEAR(cameraXAfterTenths(45), -128, 2) << "the camera returns, since she was out of view";

    // The taps are 0.8 seconds apart, so the three seconds of rest are never reached, although six
    // taps take 4.8 seconds altogether.
    const auto cameraXAfterTaps = [&](int tapCount) {
        for (; tapCount > 0; --tapCount) {
            camera.StopFollowing();
            cameraXAfterTenths(8);
        }
        return Camera::Main()->object->Position().x;
    };
    // With the camera at -128, the view reaches from -256 to 0. So -50 is in view, and 50 further
    // below is not.
    summoner->object->Position({-50, 0, 0});
    EXPECT_NEAR(cameraXAfterTaps(6), -128, 2) << "the camera stays while the player taps";
    summoner->object->Position({50, 0, 0});
    EXPECT_NEAR(cameraXAfterTaps(6), 50, 2) << "the camera returns between two taps, since she is out of view";
    // 600 pixels are 150 units, from 50 to -100. She is out of view again, but this time it was
    // the player who moved the camera away from her.
    dragCamera(600);
    EXPECT_NEAR(cameraXAfterTaps(6), -100, 2) << "the camera stays where the player has moved it";
}

// A map pan is a camera movement that shows the player something. The stage gives it a trigger.
TEST_F(BattleTouchTest, AMapPanWaitsForTheEndOfTheFightAndOfATouch) {
    // The pan has to be in the stage before `StartBattle` saves it.
    stage.sceneInfo.mapPans.push_back({.name = "The howl", .trigger = "Howl", .pans = {{.time = 1}}});
    StartBattle({0, 0, 0});
    SetState(State::Start);
    summoner->visionRadius = 60;  // with an enemy this near, she fights
    // Fires the trigger and reports whether a pan is running half a second later.
    const auto triggerStartsPan = [this] {
        MapPanController::CheckForMapPan("Howl");
        world->Run(0.5f);
        return MapPanController::MapIsPanning();
    };
    EXPECT_TRUE(triggerStartsPan());
    EnemyController* wolf = CreateAt<EnemyController>("Wolf", {20, 0, 0});
    // A fight is recognized from this list. The wolf is 20 units away, within the vision radius of
    // 60.
    EnemyController::activeEnemies.Add(wolf);
    EXPECT_FALSE(triggerStartsPan());
    // The trigger is not fired again, so the pan that starts now is the one that was held back
    // during the fight.
    EnemyController::activeEnemies.Remove(wolf);
    world->Run(0.5f);
    EXPECT_TRUE(MapPanController::MapIsPanning()) << "the pan must start after the fight";
    Input::Press({512, 384});
    world->Run(0.1f);
    EXPECT_FALSE(triggerStartsPan()) << "a finger may be dragging something to a place on the screen";
    // Here too, the pan requested during the touch must start without another trigger.
    Input::Release();
    world->Run(0.5f);
    EXPECT_TRUE(MapPanController::MapIsPanning());
}

TEST_F(BattleTouchTest, APanThatIsCutShortStillStartsItsLessonAndReleasesTheCamera) {
    stage.sceneInfo.mapPans.push_back({.name = "The gate",
                                       .trigger = "Gate",
                                       .time = 1,
                                       .pans = {{.point = {9, 0, 0}}},
                                       .tutorial0 = Tut0Type::PointAtMapPan});
    StartBattle({0, 0, 0});
    SetState(State::Start);
    int lessonCount = 0;
    // Declared after the counter that its callback refers to, so it is destroyed before the
    // counter.
    const auto subscription = PathPointController::onExplanationRequested.Listen([&](Tut0Type) { ++lessonCount; });
    // The first round lets the pan run to its end and the second stops it. Both must lead to
    // exactly one lesson.
    for (const bool isCutShort : {false, true}) {
        lessonCount = 0;
        MapPanController::CheckForMapPan("Gate");
        world->Run(0.5f);
        // An assertion, since the controller found in the next line is used without a check.
        ASSERT_TRUE(MapPanController::MapIsPanning());
        auto* panController = Scene::First<MapPanController>();
        if (isCutShort) {
            panController->StopMapPan();
            // The camera is released by a call of its own, and both flags have to be false at
            // once, before another frame passes.
            GameController::TheCamera().CamNotFocusingTo();
        }
        EXPECT_EQ(MapPanController::MapIsPanning(), !isCutShort);
        EXPECT_EQ(GameController::CamIsFocusingTo(), !isCutShort);
        // Longer than the pan takes, so a lesson started twice would be counted here.
        world->Run(2);
        EXPECT_FALSE(MapPanController::MapIsPanning());
        EXPECT_EQ(lessonCount, 1);
    }
}

TEST_F(BattleTouchTest, ResizingTheWindowShowsNothingOutsideTheGround) {
    StartBattle({-200, 0, 0});
    BattleCamera camera;
    camera.StartAt(summoner->object->Position());
    SetState(State::Start);
    const Camera* mainCamera = Camera::Main();
    // The ground begins at x -256. If this point is at pixel 0, the view ends exactly at the
    // ground's edge; a larger value would show something outside.
    const auto groundLeftPixel = [mainCamera] { return mainCamera->WorldToScreen({-256, 0, 0}).x; };
    // The last size is the one that the test started with, so the way back is checked as well.
    for (const auto& [width, height] : {std::pair{1366, 768}, {1680, 768}, {1024, 768}}) {
        Screen::Resize(width, height);
        EXPECT_NEAR(groundLeftPixel(), 0, 0.1f) << width;
    }
    // The wide screens allow 0.6 to 0.8 and this one 0.8 to 1. The value 0.8 lies in both ranges,
    // so the zoom reduced for the wide screen need not change again: 0.8 * 96 = 76.8.
    EXPECT_NEAR(mainCamera->orthographicSize, 76.8f, 0.01f)
        << "the zoom set for a phone is kept, since a tablet allows it, too";

    camera.CameraFocusTo({-200, 0, 0}, /*seconds=*/1, {}, /*staySeconds=*/0);
    world->Run(0.5f);
    // Half of the movement is over. Its target was -256 + 102.4 = -153.6 for the narrow window,
    // but the wider view reaches 136.6 units to each side and needs -119.4.
    Screen::Resize(1366, 768);
    world->Run(1);
    EXPECT_NEAR(groundLeftPixel(), 0, 0.1f) << "the camera was moving when the window was resized";

    bool isFirstMovementOver = false;
    TweenOptions options;
    options.then = [&isFirstMovementOver] { isFirstMovementOver = true; };
    camera.CameraFocusTo({-200, 0, 0}, /*seconds=*/1, options, /*staySeconds=*/0);
    // Replaces the first movement before a single frame has passed. Code that waits for the first
    // callback would otherwise wait forever.
    camera.CameraFocusTo({200, 0, 0}, /*seconds=*/1, {}, /*staySeconds=*/0);
    world->Run(1.1f);
    EXPECT_TRUE(isFirstMovementOver) << "a movement that is replaced must still call its callback";
    EXPECT_NEAR(mainCamera->WorldToScreen({256, 0, 0}).x, 1366, 0.1f) << "the view must end at the right edge";
}

TEST_F(BattleTouchTest, PhonesAreZoomedInMoreThanTablets) {
    StartBattle({});
    // The zoom is the size of the view: 1 shows the most. A wide screen is probably a phone's, except for 1920 x 1080.
    for (const auto& [width, height, minZoom, maxZoom] : {std::tuple{1024, 768, 0.8f, 1.0f},
                                                          {1366, 768, 0.6f, 0.8f},
                                                          {1920, 1080, 0.8f, 1.0f},
                                                          {2436, 1125, 0.6f, 0.8f}}) {
        Screen::Resize(width, height);
        // The ratio of the sides is not enough to tell the screens apart: 1366 x 768 and 1920 x
        // 1080 are both about 1.78, yet they have different limits.
        EXPECT_EQ(BattleCamera::minZoomPerc(), minZoom) << width;
        EXPECT_EQ(BattleCamera::maxZoomPerc(), maxZoom) << width;
    }
}

// ---- touch

TEST_F(BattleTouchTest, ACardSummonsIntoTheFreeSlotNearestToItsDrop) {
    // Written before the battle starts, with just the parts that the test needs: a controller with
    // its class and a sprite.
    content.Write("Knight.xml", R"(<Object><PlayerController classType="Knight"/>
        <Object name="Sprite"><AnimatedSprite/></Object></Object>)");
    StartBattle({});
    SetState(State::Start);
    SummonerController::AddNewSummonSlot(/*amount=*/3);
    SummonerController::SetOriginalMana(100);
    std::vector<PlayerController*> knights;
    // Four knights for three slots. When the last drop fails, a knight is still left, so the full
    // slots are the reason.
    for (int i = 0; i < 4; ++i) knights.push_back(Templates::Load("Knight")->Copy()->Get<PlayerController>());
    world->Frame();
    const auto& slots = SummonerController::GetSummonSlots();
    // Sets the intent again for each drop, because a successful one uses it up.
    const auto dropCard = [](vec3 position) {
        Intent::Current({.kind = Intent::Kind::Summon, .classType = PlayerClassType::Knight});
        return TapActions::SummonUnit(position);
    };
    const vec3 secondSlot = slots[1]->transform->Position();
    EXPECT_FALSE(dropCard({100, 0, 0})) << "too far away";
    EXPECT_TRUE(dropCard(secondSlot));
    EXPECT_TRUE(slots[1]->isTaken);
    // The slot and the unit must refer to each other, and the first knight created is the first to
    // be used.
    EXPECT_EQ(knights[0]->AssignedSummonSlot(), slots[1].get());
    EXPECT_EQ(GameController::ClassToSummon(), NO_CLASS) << "the card has been used";
    // The second drop runs only if the first succeeds. Together they fill the two slots beside the
    // one already taken.
    EXPECT_TRUE(dropCard(secondSlot) && dropCard(secondSlot)) << "the next slots are used when the nearest is taken";
    EXPECT_FALSE(dropCard(secondSlot)) << "all slots are taken";
}

TEST_F(BattleTouchTest, ATapSelectsItemsBeforeUnitsAndUnitsBeforeEnemies) {
    // The summoner stands 150 units away from the place of the taps, so she is not hit by them.
    StartBattle({-100, 0, 0});
    SetState(State::Start);
    const vec3 position(50, 0, 0);
    auto& fingers = *game->object->Add<BattleFingers>();
    // The selection is already made when the finger goes down, so no other finger event is needed.
    const auto tapAndGetSelection = [&] {
        Finger finger;
        finger.ground = position;
        finger.object = game->object;
        fingers.OnFingerDown(finger);
        return std::pair(GameController::HitObj_Player(), GameController::HitObj_Enemy());
    };
    using Selection = std::pair<PlayerController*, EnemyController*>;
    EXPECT_EQ(tapAndGetSelection(), Selection());

    // The candidates are added from the lowest priority to the highest at the same point. Each new
    // one has to win against those that are already there.
    auto* wolf = CreateAt<EnemyController>("Wolf", position);
    EnemyController::enabledEnemies.Add(wolf);
    EXPECT_EQ(tapAndGetSelection(), Selection(nullptr, wolf));
    // Cleared by hand, so that a result left over from this tap cannot pass for the next one.
    GameController::HitObj_Enemy(nullptr);

    auto* knight = CreateAt<PlayerController>("Knight", position);
    PlayerController::enabledFollowers.Add(knight);
    EXPECT_EQ(tapAndGetSelection(), Selection(knight, nullptr)) << "units come before enemies";
    PlayerController::ChosenUnit(nullptr);
    GameController::SelectHitObj_Player(nullptr);

    // The wolf and the knight are still at this point, but the item takes the tap and both
    // selections stay empty.
    ItemController::enabledItems.Add(CreateAt<ItemController>("Potion", position));
    EXPECT_EQ(tapAndGetSelection(), Selection()) << "items come before units";
}

TEST_F(BattleTouchTest, ATapSelectsTheFigureThatIsDrawnUnderTheFinger) {
    WriteFigureFiles();
    StartBattle({-100, 0, 0});
    // With 16 x 32 units each, the back unit covers x 42 to 58 and z 10 to 42, and the front unit
    // x 46 to 62 and z 0 to 32. They overlap from x 46 to 58 and z 10 to 32. The wolf covers x 72
    // to 88, apart from both.
    auto *backUnit = CreateUnit({50, 0, 10}, 41), *frontUnit = CreateUnit({54, 0, 0}, 46);
    auto* wolf = CreateEnemy({80, 0, 0}, 41);

    struct Case {
        float x, z;
        PlayerController* unit;
        EnemyController* enemy;
    };
    // A figure is also touched if the finger is a few units beside it.
    for (const Case& testCase : {Case{50, 40, backUnit, nullptr},
                                 {50, 30, frontUnit, nullptr},  // on both units
                                 {44, 5, frontUnit, nullptr},   // beside both, but nearer to the front unit
                                 {44, 12, backUnit, nullptr},   // on the back unit, beside the front unit
                                 {38, 40, backUnit, nullptr},   // beside the back unit
                                 {30, 40, nullptr, nullptr},
                                 {80, 31, nullptr, wolf},
                                 {80, 45, nullptr, nullptr}}) {
        // Both searches run for each point, so a touch on a unit also proves that no enemy is
        // found there. The point (44, 5), for example, is 2 units beside the front unit but 5
        // below the back one.
        EXPECT_EQ(PlayerController::SelectPlayer({testCase.x, 0, testCase.z}), testCase.unit)
            << "touch at " << testCase.x << " " << testCase.z;
        EXPECT_EQ(EnemyController::SelectEnemy({testCase.x, 0, testCase.z}), testCase.enemy)
            << "touch at " << testCase.x << " " << testCase.z;
    }
    // The point (50, 30) gave the front unit before. Now that unit is skipped, and the touch goes
    // through to the one behind it.
    frontUnit->life.isDisablingUnit = true;
    EXPECT_EQ(PlayerController::SelectPlayer({50, 0, 30}), backUnit) << "the unit in front is being dismissed";
}

TEST_F(BattleTouchTest, AUnitCanBeDraggedFromBehindAnEnemyAndCoversAnItem) {
    WriteFigureFiles();
    StartBattle({-100, 0, 0});
    SetState(State::Start);
    auto* knight = CreateUnit({50, 0, 10}, 41);
    // The wolf covers z 0 to 32 and the knight z 10 to 42, so both points touched below are on
    // both figures, with the wolf in front.
    auto* wolf = CreateEnemy({52, 0, 0}, 46);
    auto& fingers = *game->object->Add<BattleFingers>();
    const auto fingerAt = [&](float groundZ) {
        Finger finger;
        finger.ground = {50, 0, groundZ};
        finger.object = game->object;
        return finger;
    };
    fingers.OnFingerDown(fingerAt(20));
    EXPECT_EQ(GameController::HitObj_Enemy(), wolf) << "a tap selects the figure in front";
    // Moving by 10 units turns the tap into a drag. An enemy cannot be dragged, so the unit is
    // looked for again and the enemy's selection is dropped.
    fingers.OnFingerMove(fingerAt(30));
    EXPECT_EQ(PlayerController::ChosenToMoveUnit(), knight);
    EXPECT_FALSE(GameController::HitObj_Enemy());

    auto* potion = CreateAt<ItemController>("Potion", {});
    potion->aliveDuration = 10;
    // `Spawn` returns the potion created above instead of a new one, so the checks can go on using
    // the same pointer.
    ASSERT_EQ(ItemController::Spawn({50, 0, 15}, ItemType::Empty, ItemDropDirection::Right), potion);
    // The finger is 7 units from the item, within the radius of 10, but it is on the knight as
    // well.
    EXPECT_FALSE(ItemController::CheckHit({50, 0, 22}, /*detectRadius=*/10)) << "the unit stands in front of the item";
    potion->UseForTutorial();
    potion->canPickUp = true;  // the potion has landed
    EXPECT_TRUE(ItemController::CheckHit({50, 0, 22}, /*detectRadius=*/10))
        << "an item of a lesson has to be picked up, so it comes first";
    // The successful hit above has already used the item.
    EXPECT_FALSE(potion->UseItem()) << "an item gives its effect only once";
}

TEST_F(BattleTouchTest, ATouchBelongsToTheFingerThatStartedIt) {
    StartBattle({-100, 0, 0});
    SetState(State::Start);
    // The two figures are 40 units apart, so a touch on one cannot be taken for a touch on the
    // other.
    constexpr float knightX = 50, wolfX = 90;
    auto* knight = CreateAt<PlayerController>("Knight", {knightX, 0, 0});
    knight->classType = PlayerClassType::Knight;
    PlayerController::enabledFollowers.Add(knight);
    auto* wolf = CreateAt<EnemyController>("Wolf", {wolfX, 0, 0});
    EnemyController::enabledEnemies.Add(wolf);
    auto& fingers = *game->object->Add<BattleFingers>();
    const auto fingerAt = [&](int index, float groundX) {
        Finger finger;
        finger.index = index;
        finger.ground = {groundX, 0, 0};
        finger.object = game->object;
        return finger;
    };
    using TapState = GameController::TapState;
    fingers.OnFingerDown(fingerAt(0, knightX));
    EXPECT_EQ(GameController::CurrentTapState(), TapState::Reposition);
    // The first finger is still down, so this one is ignored, and its release must not end the
    // touch of the first.
    fingers.OnFingerDown(fingerAt(1, wolfX));
    EXPECT_TRUE(fingers.IgnoredLastFinger());
    fingers.OnFingerUp(fingerAt(1, wolfX));
    EXPECT_FALSE(GameController::HitObj_Enemy());
    EXPECT_EQ(PlayerController::ChosenUnit(), knight);
    EXPECT_EQ(GameController::CurrentTapState(), TapState::Reposition) << "the first finger still holds the knight";

    // Gives the touch free. The finger with index 1, which was ignored before, can now start one
    // of its own.
    fingers.CancelTouch();
    EXPECT_EQ(GameController::CurrentTapState(), TapState::Normal);
    fingers.OnFingerDown(fingerAt(1, wolfX));
    EXPECT_FALSE(fingers.IgnoredLastFinger());
    EXPECT_EQ(GameController::HitObj_Enemy(), wolf);
}

TEST_F(BattleTouchTest, AFingerThatOnlyRestsDoesNotHoldTheCamera) {
    StartBattle({-100, 0, 0});
    SetState(State::Start);
    // `BattleFingers` moves the game's own camera, so this test cannot use a separate one.
    BattleCamera& camera = GameController::TheCamera();
    camera.AllowCameraMove(true);
    camera.StartAt({-100, 0, 0});
    auto& fingers = *game->object->Add<BattleFingers>();
    Finger finger;
    finger.object = game->object;
    finger.position = finger.start = {5, 400};
    finger.ground = {-200, 0, 90};
    // Reports the resting finger in each frame and then lets the camera follow. The finger is
    // captured by reference, so later changes to its position count here, too.
    const auto cameraXAfterTenths = [&](int tenthsOfSecond) {
        for (; tenthsOfSecond > 0; --tenthsOfSecond) {
            world->Frame(0.1f);
            fingers.OnFingerStationary(finger);
            camera.Follow();
        }
        return Camera::Main()->object->Position().x;
    };
    fingers.OnFingerDown(finger);
    const float startX = cameraXAfterTenths(10);
    summoner->object->Position({100, 0, 0});  // she walks
    // The finger has not been lifted. If a resting finger counted as a new touch in each frame,
    // the three seconds would never end and the camera would stay on the left.
    EXPECT_NEAR(cameraXAfterTenths(40), 100, 5);

    const auto cameraXAfterDragTo = [&](float fingerX) {
        finger.position.x = fingerX;
        fingers.OnFingerMove(finger);
        return Camera::Main()->object->Position().x;
    };
    // The first movement just stores the start of the drag, so its 100 pixels do not move the
    // camera by 25 units. The next one covers 200 pixels, which are 50 units: from 100 to 50.
    EXPECT_NEAR(cameraXAfterDragTo(105), 100, 5) << "the drag starts from the camera's present position";
    EXPECT_NEAR(cameraXAfterDragTo(305), 50, 5);
    // Six seconds are more than the usual wait, but the summoner at 100 is still in a view that
    // reaches from -78 to 178.
    EXPECT_NEAR(cameraXAfterTenths(60), 50, 5) << "the camera stays while the player looks around";
    EXPECT_LT(startX, 0) << "before she walked, the camera was on the left";
}

TEST_F(BattleTouchTest, ADragDuringACameraMovementDoesNotMakeTheCameraJumpBack) {
    StartBattle({0, 0, 0});
    SetState(State::Start);
    BattleCamera& camera = GameController::TheCamera();
    camera.AllowCameraMove(true);
    camera.StartAt({100, 0, 0});
    auto& fingers = *game->object->Add<BattleFingers>();
    Finger finger;
    finger.object = game->object;
    finger.position = {900, 400};
    finger.ground = {90, 0, 60};
    // The touch begins while the camera is at 100. This is the outdated position that the drag
    // must not use later.
    fingers.OnFingerDown(finger);

    // The finger drags the ground while the game moves the camera for a second.
    camera.CameraFocusTo({0, 0, 0}, /*seconds=*/1, {}, /*staySeconds=*/0);
    const auto cameraXAfterDrag = [&](float seconds) {
        // The frame moves the camera first. Then the finger goes 40 pixels to the left, which
        // drags the camera 10 units to the right.
        world->Frame(seconds);
        finger.position.x -= 40;
        fingers.OnFingerMove(finger);
        return Camera::Main()->object->Position().x;
    };
    // Ten steps of 0.1 seconds take up the whole movement. A drag measured from the old start
    // would now put the camera near the right edge instead of near 0.
    for (int i = 0; i < 10; ++i) cameraXAfterDrag(0.1f);
    const float cameraX = cameraXAfterDrag(0.1f);
    EXPECT_NEAR(cameraX, 0, 15) << "the camera must not jump back to where the drag started";
    EXPECT_GT(cameraXAfterDrag(0.1f), cameraX) << "the ground must follow the finger again";
}

// ---- displays on the battlefield

// The move range is a ring around the summoner. The player can send units to places inside the ring.
TEST_F(BattleTouchTest, TheMoveRangeIsBrightWhileTheSelectedUnitCanBeMoved) {
    StartBattle({0, 0, 0});
    // The summoner gets her ring here, because `StartBattle` creates her without one.
    summoner->moveRange = CreateAt<AnimatedSprite>("Ring", {});
    auto* knight = CreateAt<PlayerController>("Knight", {20, 0, 0});
    auto* villager = CreateAt<PlayerController>("Villager", {-20, 0, 0});
    // Both have the same class, so the unit type alone decides which of them can be moved.
    knight->classType = villager->classType = PlayerClassType::Knight;
    villager->unitType = PlayerController::UnitType::NPC;
    world->Frame();  // units that were not summoned hide in their first frame
    using Step = std::pair<PlayerController*, float>;
    // The ring has an alpha of 0.7 while it is bright and 0.2 while it is dim. The steps
    // alternate, so both fades are checked, and the last one covers an empty selection.
    for (const auto& [chosenUnit, alpha] : {Step{knight, 0.7f}, {villager, 0.2f}, {knight, 0.7f}, {nullptr, 0.2f}}) {
        PlayerController::ChosenUnit(chosenUnit);
        world->Run(0.5f);
        EXPECT_NEAR(summoner->moveRange->Alpha(), alpha, 0.01f) << (chosenUnit ? chosenUnit->object->name : "nobody");
    }
}

TEST_F(BattleTouchTest, ABarMovesToItsValueAndThenFiresItsEvent) {
    // The two attributes refer to the child objects by name.
    content.Write("Bar.xml", R"(<Object><SliderController background="Back" foreground="Value"/>
        <Object name="Back"><Sprite/></Object><Object name="Value"><Sprite/></Object></Object>)");
    StartBattle({});
    auto* bar = Templates::Load("Bar")->Copy()->Get<SliderController>();
    int eventCount = 0;
    const Subscription subscription = bar->onSlided.Listen([&eventCount] { ++eventCount; });
    // Passes the value again on each call, as code that reports the health repeatedly would do.
    const auto sliderValueAfter = [&](int health, int frameCount) {
        bar->UpdateSlider(health, /*maximum=*/100);
        world->Frames(frameCount, 0.05f);
        return bar->SliderValue();
    };
    world->Frames(2);
    eventCount = 0;  // a new bar has already fired the event once
    // A new bar is full. After 0.15 seconds it is on its way from 1 to 0.5, and the wide tolerance
    // accepts any point near the middle.
    EXPECT_NEAR(sliderValueAfter(50, 3), 0.75f, 0.15f);
    EXPECT_EQ(eventCount, 0);
    // One more frame completes the 0.2 seconds of the movement. If the second call had started it
    // again, the value would still be above 0.5.
    EXPECT_EQ(sliderValueAfter(50, 1), 0.5f) << "setting the same value again must not restart the movement";
    EXPECT_EQ(eventCount, 1);
    // The bar switches itself off on arrival, so it needs no updates while its value stays the
    // same.
    EXPECT_FALSE(bar->Enabled());
    // The share cannot be calculated by dividing by this maximum, so the case needs a result of
    // its own.
    bar->UpdateSlider(5, /*maximum=*/0);
    world->Frames(10, 0.05f);
    EXPECT_EQ(bar->SliderValue(), 0) << "a maximum of 0 must show an empty bar";
}

// A wave ring surrounds an enemy group that waits before it attacks. Two taps on the ring make the group attack sooner.
TEST_F(BattleTouchTest, AWaveRingIsResetWhenItIsReused) {
    StartBattle({});
    // This is the single ring that `Spawn` can hand out, since it reuses rings instead of creating
    // them.
    CreateAt<WaveLineController>("Ring", {});
    WaveLineController* ring = WaveLineController::Spawn({5, 0, 5});
    ASSERT_TRUE(ring);
    EXPECT_FALSE(WaveLineController::Spawn({})) << "the pool has only one ring";
    EXPECT_EQ(ring->LineSegment(), 46);
    // Four more steps than there are segments, so the count has to stop at 0 instead of becoming
    // negative.
    for (int i = 0; i < 50; ++i) ring->DecrementCirclePoint();
    ring->HP(0);
    // Disabling the ring makes it available to `Spawn` again, with its segments and taps still
    // used up.
    ring->Enabled(false);
    EXPECT_EQ(ring->LineSegment(), 0);
    // The ring's middle is at (5, 0, 5), so this point is 25 units away from it.
    EXPECT_FALSE(ring->IsTouchedAt({30, 0, 5})) << "this point is outside the smaller ring";
    EXPECT_EQ(WaveLineController::Spawn({}, /*figureCount=*/9), ring);
    EXPECT_EQ(ring->HP(), 2) << "all taps are needed again";
    // The middle is now at the origin and the same point is about 30 units away, farther than
    // before. That it counts as touched shows that the size was set anew.
    EXPECT_TRUE(ring->IsTouchedAt({30, 0, 5})) << "the ring is larger for nine figures";
}

TEST_F(BattleTouchTest, ShakingAtTheEdgeShowsNothingOutsideTheGround) {
    // The camera wants to go to -250 and is stopped at -128, so there is no room for a swing to
    // the left.
    StartBattle({-250, 0, 0});
    GameController::TheCamera().StartAt(summoner->object->Position());
    auto* shaker = Object::Create("Shaker")->Add<CameraShake>();
    float maxShakeX = 0;
    for (int shakeNumber = 0; shakeNumber < 4; ++shakeNumber) {
        shaker->Shake();
        // Checks the position in each of the twelve frames, because a swing to the wrong side
        // could be over by the end of the shake.
        for (int i = 0; i < 12; ++i) {
            world->Frame(0.03f);
            EXPECT_GE(shaker->object->Position().x, 0) << "the view is already at the left edge";
            maxShakeX = std::max(maxShakeX, shaker->object->Position().x);
        }
    }
    // Without this check, a shaker that does not move at all would pass the test.
    EXPECT_GT(maxShakeX, 1) << "the view must still shake to the right";
}

TEST_F(BattleTouchTest, ShakingEndsWhereItStarted) {
    StartBattle({});
    auto* shaker = Object::Create("Shaker")->Add<CameraShake>();
    shaker->Shake();
    // After 0.09 seconds the swing is under way, and the next check makes sure that the object
    // really is away from its place.
    world->Frames(3, 0.03f);
    EXPECT_GT(glm::length(shaker->object->Position()), 0.5f);
    // Starts while the object is displaced. If this place were taken as the one to return to, the
    // object would end beside the origin.
    shaker->Shake(/*customIntensity=*/1, /*customShakeDuration=*/0.1f);  // replaces the first swing
    // 0.3 seconds are more than the 0.1 of the second shake, so the return must be complete and
    // exact.
    world->Frames(10, 0.03f);
    EXPECT_EQ(shaker->object->Position(), vec3(0));
}
