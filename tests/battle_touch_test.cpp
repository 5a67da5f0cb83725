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

/// A battle in which nothing moves but what a touch moves. The ground measures 512 x 256 units.
class Touched : public testing::Test {
protected:
    ContentFolder content;
    SceneInfoHandler stage;
    std::optional<World> world;
    GameController* game = nullptr;
    SummonerController* summoner = nullptr;

    void Begin(vec3 summonerPlace) {
        Log::Quiet(true);
        stage.sceneInfo.terrainSize = {2048, 1024};
        content.Write("Levels/Story/Easy/Test.xml", XmlManager::SerializeObject(stage));
        world.emplace(HostEnvironment{.screenWidth = 1024, .screenHeight = 768, .contentFolder = content.path});
        Object* root = Object::Create("Root");
        root->Add<MainController>();
        MainController::NextStageName("Test");
        root->Active(false);  // keeps MainController from loading the rest of the game

        Object* eye = Object::Create("Camera");
        eye->Add<AboveCameraController>();
        eye->Add<Camera>();
        game = Object::Create("Battle")->Add<GameController>();
        game->Enabled(false);
        game->Init();

        Object* hero = Object::Create("Summoner");
        hero->Position(summonerPlace);
        summoner = hero->Add<SummonerController>();
        summoner->moveRangeRadius = 60;
        summoner->summonWheel = Object::Create("Wheel", hero);
        summoner->life.state = PlayerController::State::WalkWithSummoner;
    }
    /// Sets the state without the effects of a real change of state.
    void Now(State state) const { ClassTable::Set(*game, "_state", ToText(state)); }

    template <class T>
    static T* Stand(const char* name, vec3 place) {
        T* it = Object::Create(name)->Add<T>();
        it->object->Position(place);
        return it;
    }

    /// Writes the art of figures of 16 by 32 units, whose origin is at their feet. Must be called before Begin.
    void DrawFigures() const {
        content.Write("Collections/Tall.png", Screenshot{64, 128, std::vector<std::uint8_t>(64 * 128 * 3)}.ToPng());
        content.Write("Collections/Tall.json", R"({"name": "Tall", "scale": 1, "pages": ["Tall.png"],
            "frames": [{"name": "0", "page": 0, "x": 0, "y": 0, "w": 64, "h": 128, "ox": -32, "oy": -128}],
            "clips": [{"name": "Idle", "rate": 10, "loop": true, "frames": [0]}]})");
        for (const char* side : {"Player", "Enemy"})
            content.Write(std::string(side) + ".xml", fmt::format(R"(<Object><{}Controller/>
                <Object name="Sprite"><AnimatedSprite collection="Tall" clip="Idle"/></Object></Object>)",
                                                                  side));
    }
    static PlayerController* StandFriend(vec3 place, int order) {
        auto* unit = StandFigure("Player", place, order)->Get<PlayerController>();
        unit->classType = PlayerClassType::Knight;
        PlayerController::enabledFollowers.Add(unit);
        return unit;
    }
    static EnemyController* StandEnemy(vec3 place, int order) {
        auto* enemy = StandFigure("Enemy", place, order)->Get<EnemyController>();
        EnemyController::enabledEnemies.Add(enemy);
        return enemy;
    }

private:
    static Object* StandFigure(const char* side, vec3 place, int order) {
        Object* it = Templates::Load(side)->Copy(place);
        auto* figure = it->GetBelow<AnimatedSprite>(Inactive::Include);
        it->Position(place);  // enemies hide when they are created
        figure->object->Active(true);
        figure->Alpha(1);
        figure->Play("Idle");
        figure->SortingOrder(order);
        return it;
    }
};
}  // namespace

// ---- the camera

TEST_F(Touched, TheCameraShowsNothingOutsideTheGround) {
    Begin({-200, 0, 0});
    BattleCamera camera;
    const Camera* eye = Camera::Main();
    const auto expectAt = [eye](float x, float z, const char* why) {
        EXPECT_NEAR(eye->object->Position().x, x, 0.01f) << why;
        EXPECT_NEAR(eye->object->Position().z, z, 0.01f) << why;
    };
    camera.StartAt(summoner->object->Position());
    expectAt(-128, 0, "the summoner stands at the left edge");
    EXPECT_NEAR(eye->WorldToScreen(summoner->object->Position()).x, 224, 0.1f);

    Now(State::Start);
    camera.AllowCameraMove(true);
    const auto drag = [&camera](vec2 way) {
        camera.SavePositionForDrag();
        camera.MoveCamera({500, 500}, vec2(500, 500) + way);
    };
    drag({100, 0});
    expectAt(-128, 0, "the view is already at the left edge");
    drag({-200, 0});
    expectAt(-78, 0, "the ground follows the finger");
    drag({0, 400});
    expectAt(-78, -37.2f, "below the ground there is room for the buttons");
    EXPECT_NEAR(camera.CameraFocusPos({400, 0, 0}).x, 128, 0.01f);
    camera.ExtendViewOnRight(60);
    EXPECT_NEAR(camera.CameraFocusPos({400, 0, 0}).x, 188, 0.01f) << "the ground's picture goes on to the right";

    camera.AllowCameraScroll(true);
    const auto pinch = [&camera](Pinch::Phase phase, float change) { camera.OnPinch({phase, {}, 100, change}); };
    pinch(Pinch::Phase::Started, 0);
    drag({0, -400});
    expectAt(-78, -37.2f, "dragging has no effect during a pinch");
    for (const auto& [change, size] : {std::pair{1.5f, 96.0f}, {10.0f, 93.0f}, {500.0f, 76.8f}, {-900.0f, 96.0f}}) {
        pinch(Pinch::Phase::Updated, change);
        EXPECT_NEAR(eye->orthographicSize, size, 0.01f) << change;
    }
    pinch(Pinch::Phase::Ended, 0);
    EXPECT_FALSE(camera.StopCamMove());
}

TEST_F(Touched, TheCameraReturnsToTheSummonerWhenTheFingersRest) {
    Begin({0, 0, 0});
    BattleCamera camera;
    camera.StartAt({100, 0, 0});
    Now(State::Start);
    const auto after = [&](int tenths) {
        for (int i = 0; i < tenths; ++i) {
            world->Frame(0.1f);
            camera.Follow();
        }
        return Camera::Main()->object->Position().x;
    };
    camera.StopFollowing();
    EXPECT_EQ(after(20), 100);
    camera.StopFollowing();
    EXPECT_EQ(after(28), 100);
    EXPECT_NEAR(after(40), 0, 1);

    summoner->life.state = PlayerController::State::Idle;  // she stands still in a fight
    const auto lookAside = [&camera](float way) {
        camera.AllowCameraMove(true);
        camera.StopFollowing();
        camera.SavePositionForDrag();
        camera.MoveCamera({500, 500}, vec2(500 + way, 500));
    };
    lookAside(160);
    EXPECT_NEAR(after(45), -40, 1) << "the camera stays, since she is still in view";
    lookAside(240);
    camera.AllowCameraScroll(true);
    camera.OnPinch({.phase = Pinch::Phase::Started});
    EXPECT_NEAR(after(45), -100, 1) << "the camera stays during a pinch";
    camera.OnPinch({.phase = Pinch::Phase::Ended});
    EXPECT_NEAR(after(45), 0, 2) << "the camera returns, since she was at the edge of the view";

    summoner->object->Position({-250, 0, 0});  // at the left end of the ground
    EXPECT_NEAR(after(1), 0, 2);
    lookAside(280);
    EXPECT_NEAR(after(45), -128, 2) << "the camera returns, since she was out of view";

    const auto tapOn = [&](int times) {
        for (; times > 0; --times) {
            camera.StopFollowing();
            after(8);
        }
        return Camera::Main()->object->Position().x;
    };
    summoner->object->Position({-50, 0, 0});
    EXPECT_NEAR(tapOn(6), -128, 2) << "the camera stays while the player taps";
    summoner->object->Position({50, 0, 0});
    EXPECT_NEAR(tapOn(6), 50, 2) << "the camera must follow before she leaves the view";
    lookAside(600);
    EXPECT_NEAR(tapOn(6), -100, 2) << "the camera stays where the player has moved it";
}

TEST_F(Touched, AMapPanWaitsForTheEndOfTheFightAndOfATouch) {
    stage.sceneInfo.mapPans.push_back({.name = "The howl", .trigger = "Howl", .pans = {{.time = 1}}});
    Begin({0, 0, 0});
    Now(State::Start);
    summoner->visionRadius = 60;
    const auto looksThere = [this] {
        MapPanController::CheckForMapPan("Howl");
        world->Run(0.5f);
        return MapPanController::MapIsPanning();
    };
    EXPECT_TRUE(looksThere());
    EnemyController* wolf = Stand<EnemyController>("Wolf", {20, 0, 0});
    EnemyController::activeEnemies.Add(wolf);
    EXPECT_FALSE(looksThere());
    EnemyController::activeEnemies.Remove(wolf);
    world->Run(0.5f);
    EXPECT_TRUE(MapPanController::MapIsPanning()) << "the pan must start after the fight";
    Input::Press({512, 384});
    world->Run(0.1f);
    EXPECT_FALSE(looksThere()) << "a finger may be dragging something to a place in the picture";
    Input::Release();
    world->Run(0.5f);
    EXPECT_TRUE(MapPanController::MapIsPanning());
}

TEST_F(Touched, APanThatIsCutShortStillStartsItsLessonAndReleasesTheCamera) {
    stage.sceneInfo.mapPans.push_back({.name = "The gate",
                                       .trigger = "Gate",
                                       .time = 1,
                                       .pans = {{.point = {9, 0, 0}}},
                                       .tutorial0 = Tut0Type::PointAtMapPan});
    Begin({0, 0, 0});
    Now(State::Start);
    int lessons = 0;
    const auto ear = PathPointController::onExplanationRequested.Listen([&](Tut0Type) { ++lessons; });
    for (const bool isCutShort : {false, true}) {
        lessons = 0;
        MapPanController::CheckForMapPan("Gate");
        world->Run(0.5f);
        ASSERT_TRUE(MapPanController::MapIsPanning());
        auto* pans = Scene::First<MapPanController>();
        if (isCutShort) {
            pans->StopMapPan();
            GameController::TheCamera().CamNotFocusingTo();
        }
        EXPECT_EQ(MapPanController::MapIsPanning(), !isCutShort);
        EXPECT_EQ(GameController::CamIsFocusingTo(), !isCutShort);
        world->Run(2);
        EXPECT_FALSE(MapPanController::MapIsPanning());
        EXPECT_EQ(lessons, 1);
    }
}

TEST_F(Touched, ResizingTheWindowShowsNothingOutsideTheGround) {
    Begin({-200, 0, 0});
    BattleCamera camera;
    camera.StartAt(summoner->object->Position());
    Now(State::Start);
    const Camera* eye = Camera::Main();
    const auto leftEdge = [eye] { return eye->WorldToScreen({-256, 0, 0}).x; };
    for (const auto& [width, height] : {std::pair{1366, 768}, {1680, 768}, {1024, 768}}) {
        Screen::Resize(width, height);
        EXPECT_NEAR(leftEdge(), 0, 0.1f) << width;
    }
    EXPECT_NEAR(eye->orthographicSize, 76.8f, 0.01f)
        << "the zoom set for a phone is kept, since a tablet allows it, too";

    camera.CameraFocusTo({-200, 0, 0}, 1, {}, 0);
    world->Run(0.5f);
    Screen::Resize(1366, 768);
    world->Run(1);
    EXPECT_NEAR(leftEdge(), 0, 0.1f) << "the camera was moving when the window was resized";

    bool arrived = false;
    TweenOptions options;
    options.then = [&arrived] { arrived = true; };
    camera.CameraFocusTo({-200, 0, 0}, 1, options, 0);
    camera.CameraFocusTo({200, 0, 0}, 1, {}, 0);
    world->Run(1.1f);
    EXPECT_TRUE(arrived) << "a movement that is replaced must still call its callback";
    EXPECT_NEAR(eye->WorldToScreen({256, 0, 0}).x, 1366, 0.1f);
}

TEST_F(Touched, PhonesAreZoomedInMoreThanTablets) {
    Begin({});
    for (const auto& [width, height, nearest, furthest] : {std::tuple{1024, 768, 0.8f, 1.0f},
                                                           {1366, 768, 0.6f, 0.8f},
                                                           {1920, 1080, 0.8f, 1.0f},
                                                           {2436, 1125, 0.6f, 0.8f}}) {
        Screen::Resize(width, height);
        EXPECT_EQ(BattleCamera::minZoomPerc(), nearest) << width;
        EXPECT_EQ(BattleCamera::maxZoomPerc(), furthest) << width;
    }
}

// ---- touch

TEST_F(Touched, ACardSummonsIntoTheFreeSlotNearestToItsDrop) {
    content.Write("Knight.xml", R"(<Object><PlayerController classType="Knight"/>
        <Object name="Sprite"><AnimatedSprite/></Object></Object>)");
    Begin({});
    Now(State::Start);
    SummonerController::AddNewSummonSlot(3);
    SummonerController::SetOriginalMana(100);
    std::vector<PlayerController*> knights;
    for (int i = 0; i < 4; ++i) knights.push_back(Templates::Load("Knight")->Copy()->Get<PlayerController>());
    world->Frame();
    const auto& slots = SummonerController::GetSummonSlots();
    const auto drop = [](vec3 place) {
        Intent::Current({.kind = Intent::Kind::Summon, .classType = PlayerClassType::Knight});
        return TapActions::SummonUnit(place);
    };
    const vec3 second = slots[1]->transform->Position();
    EXPECT_FALSE(drop({100, 0, 0})) << "too far away";
    EXPECT_TRUE(drop(second));
    EXPECT_TRUE(slots[1]->isTaken);
    EXPECT_EQ(knights[0]->AssignedSummonSlot(), slots[1].get());
    EXPECT_EQ(GameController::ClassToSummon(), PlayerClassType::Summoner);
    EXPECT_TRUE(drop(second) && drop(second)) << "the next slots are used when the nearest is taken";
    EXPECT_FALSE(drop(second)) << "all slots are taken";
}

TEST_F(Touched, ATapSelectsItemsBeforeUnitsAndUnitsBeforeEnemies) {
    Begin({-100, 0, 0});
    Now(State::Start);
    const vec3 place(50, 0, 0);
    auto& fingers = *game->object->Add<BattleFingers>();
    const auto tapped = [&] {
        Finger finger;
        finger.ground = place;
        finger.object = game->object;
        fingers.OnFingerDown(finger);
        return std::pair(GameController::HitObj_Player(), GameController::HitObj_Enemy());
    };
    using Hit = std::pair<PlayerController*, EnemyController*>;
    EXPECT_EQ(tapped(), Hit());

    auto* wolf = Stand<EnemyController>("Wolf", place);
    EnemyController::enabledEnemies.Add(wolf);
    EXPECT_EQ(tapped(), Hit(nullptr, wolf));
    GameController::HitObj_Enemy(nullptr);

    auto* knight = Stand<PlayerController>("Knight", place);
    PlayerController::enabledFollowers.Add(knight);
    EXPECT_EQ(tapped(), Hit(knight, nullptr)) << "units come before enemies";
    PlayerController::ChosenUnit(nullptr);
    GameController::SelectHitObj_Player(nullptr);

    ItemController::enabledItems.Add(Stand<ItemController>("Potion", place));
    EXPECT_EQ(tapped(), Hit()) << "items come before units";
}

TEST_F(Touched, ATapSelectsTheFigureThatIsDrawnUnderTheFinger) {
    DrawFigures();
    Begin({-100, 0, 0});
    auto *back = StandFriend({50, 0, 10}, 41), *front = StandFriend({54, 0, 0}, 46);
    auto* wolf = StandEnemy({80, 0, 0}, 41);

    struct Case {
        float x, z;
        PlayerController* unit;
        EnemyController* enemy;
    };
    for (const Case& it : {Case{50, 40, back, nullptr},
                           {50, 30, front, nullptr},
                           {44, 5, front, nullptr},
                           {44, 12, back, nullptr},
                           {38, 40, back, nullptr},
                           {30, 40, nullptr, nullptr},
                           {80, 31, nullptr, wolf},
                           {80, 45, nullptr, nullptr}}) {
        EXPECT_EQ(PlayerController::SelectPlayer({it.x, 0, it.z}), it.unit) << it.x << " " << it.z;
        EXPECT_EQ(EnemyController::SelectEnemy({it.x, 0, it.z}), it.enemy) << it.x << " " << it.z;
    }
    front->life.isDisablingUnit = true;
    EXPECT_EQ(PlayerController::SelectPlayer({50, 0, 30}), back) << "the unit in front is being dismissed";
}

TEST_F(Touched, AUnitCanBeDraggedFromBehindAnEnemyAndCoversAnItem) {
    DrawFigures();
    Begin({-100, 0, 0});
    Now(State::Start);
    auto* knight = StandFriend({50, 0, 10}, 41);
    auto* wolf = StandEnemy({52, 0, 0}, 46);
    auto& fingers = *game->object->Add<BattleFingers>();
    const auto at = [&](float z) {
        Finger finger;
        finger.ground = {50, 0, z};
        finger.object = game->object;
        return finger;
    };
    fingers.OnFingerDown(at(20));
    EXPECT_EQ(GameController::HitObj_Enemy(), wolf) << "a tap selects the figure in front";
    fingers.OnFingerMove(at(30));
    EXPECT_EQ(PlayerController::ChosenToMoveUnit(), knight);
    EXPECT_FALSE(GameController::HitObj_Enemy());

    auto* potion = Stand<ItemController>("Potion", {});
    potion->aliveDuration = 10;
    ASSERT_EQ(ItemController::Spawn({50, 0, 15}, ItemType::Empty, ItemDropDirection::Right), potion);
    EXPECT_FALSE(ItemController::CheckHit({50, 0, 22}, 10));
    potion->UseForTutorial();
    potion->canPickUp = true;
    EXPECT_TRUE(ItemController::CheckHit({50, 0, 22}, 10))
        << "an item of a lesson has to be picked up, so it comes first";
    EXPECT_FALSE(potion->UseItem()) << "an item gives its effect only once";
}

TEST_F(Touched, ATouchBelongsToTheFingerThatStartedIt) {
    Begin({-100, 0, 0});
    Now(State::Start);
    auto* knight = Stand<PlayerController>("Knight", {50, 0, 0});
    knight->classType = PlayerClassType::Knight;
    PlayerController::enabledFollowers.Add(knight);
    auto* wolf = Stand<EnemyController>("Wolf", {90, 0, 0});
    EnemyController::enabledEnemies.Add(wolf);
    auto& fingers = *game->object->Add<BattleFingers>();
    const auto at = [&](int index, float x) {
        Finger finger;
        finger.index = index;
        finger.ground = {x, 0, 0};
        finger.object = game->object;
        return finger;
    };
    using TapState = GameController::TapState;
    fingers.OnFingerDown(at(0, 50));
    EXPECT_EQ(GameController::CurrentTapState(), TapState::Reposition);
    fingers.OnFingerDown(at(1, 90));
    EXPECT_TRUE(fingers.IgnoredLastFinger());
    fingers.OnFingerUp(at(1, 90));
    EXPECT_FALSE(GameController::HitObj_Enemy());
    EXPECT_EQ(PlayerController::ChosenUnit(), knight);
    EXPECT_EQ(GameController::CurrentTapState(), TapState::Reposition) << "the first finger still holds the knight";

    fingers.CancelTouch();
    EXPECT_EQ(GameController::CurrentTapState(), TapState::Normal);
    fingers.OnFingerDown(at(1, 90));
    EXPECT_FALSE(fingers.IgnoredLastFinger());
    EXPECT_EQ(GameController::HitObj_Enemy(), wolf);
}

TEST_F(Touched, AFingerThatOnlyRestsDoesNotHoldTheCamera) {
    Begin({-100, 0, 0});
    Now(State::Start);
    BattleCamera& camera = GameController::TheCamera();
    camera.AllowCameraMove(true);
    camera.StartAt({-100, 0, 0});
    auto& fingers = *game->object->Add<BattleFingers>();
    Finger palm;
    palm.object = game->object;
    palm.position = palm.start = {5, 400};
    palm.ground = {-200, 0, 90};
    const auto after = [&](int tenths) {
        for (; tenths > 0; --tenths) {
            world->Frame(0.1f);
            fingers.OnFingerStationary(palm);
            camera.Follow();
        }
        return Camera::Main()->object->Position().x;
    };
    fingers.OnFingerDown(palm);
    const float start = after(10);
    summoner->object->Position({100, 0, 0});  // she walks
    EXPECT_NEAR(after(40), 100, 5);

    const auto dragTo = [&](float x) {
        palm.position.x = x;
        fingers.OnFingerMove(palm);
        return Camera::Main()->object->Position().x;
    };
    EXPECT_NEAR(dragTo(105), 100, 5) << "the drag starts from the camera's present position";
    EXPECT_NEAR(dragTo(305), 50, 5);
    EXPECT_NEAR(after(60), 50, 5) << "the camera stays while the player looks around";
    EXPECT_LT(start, 0);
}

TEST_F(Touched, ADragDuringACameraMovementDoesNotMakeTheCameraJumpBack) {
    Begin({0, 0, 0});
    Now(State::Start);
    BattleCamera& camera = GameController::TheCamera();
    camera.AllowCameraMove(true);
    camera.StartAt({100, 0, 0});
    auto& fingers = *game->object->Add<BattleFingers>();
    Finger finger;
    finger.object = game->object;
    finger.position = {900, 400};
    finger.ground = {90, 0, 60};
    fingers.OnFingerDown(finger);
    camera.CameraFocusTo({0, 0, 0}, 1, {}, 0);
    const auto dragOn = [&](float seconds) {
        world->Frame(seconds);
        finger.position.x -= 40;
        fingers.OnFingerMove(finger);
        return Camera::Main()->object->Position().x;
    };
    for (int i = 0; i < 10; ++i) dragOn(0.1f);
    const float rests = dragOn(0.1f);
    EXPECT_NEAR(rests, 0, 15) << "the camera must not jump back to where the drag started";
    EXPECT_GT(dragOn(0.1f), rests) << "the ground must follow the finger again";
}

// ---- displays on the battlefield

TEST_F(Touched, TheMoveRangeIsBrightWhileTheSelectedUnitCanBeMoved) {
    Begin({0, 0, 0});
    summoner->moveRange = Stand<AnimatedSprite>("Ring", {});
    auto* knight = Stand<PlayerController>("Knight", {20, 0, 0});
    auto* villager = Stand<PlayerController>("Villager", {-20, 0, 0});
    knight->classType = villager->classType = PlayerClassType::Knight;
    villager->unitType = PlayerController::UnitType::NPC;
    world->Frame();  // units that were not summoned hide in their first frame
    using Step = std::pair<PlayerController*, float>;
    for (const auto& [chosen, alpha] : {Step{knight, 0.7f}, {villager, 0.2f}, {knight, 0.7f}, {nullptr, 0.2f}}) {
        PlayerController::ChosenUnit(chosen);
        world->Run(0.5f);
        EXPECT_NEAR(summoner->moveRange->Alpha(), alpha, 0.01f) << (chosen ? chosen->object->name : "nobody");
    }
}

TEST_F(Touched, ABarMovesToItsValueAndThenFiresItsEvent) {
    content.Write("Bar.xml", R"(<Object><SliderController background="Back" foreground="Value"/>
        <Object name="Back"><Sprite/></Object><Object name="Value"><Sprite/></Object></Object>)");
    Begin({});
    auto* bar = Templates::Load("Bar")->Copy()->Get<SliderController>();
    int told = 0;
    const Subscription owner = bar->onSlided.Listen([&told] { ++told; });
    const auto show = [&](int health, int frames) {
        bar->UpdateSlider(health, 100);
        world->Frames(frames, 0.05f);
        return bar->SliderValue();
    };
    world->Frames(2);
    told = 0;
    EXPECT_NEAR(show(50, 3), 0.75f, 0.15f);
    EXPECT_EQ(told, 0);
    EXPECT_EQ(show(50, 1), 0.5f) << "most owners set the value again in every frame";
    EXPECT_EQ(told, 1);
    EXPECT_FALSE(bar->Enabled());
    bar->UpdateSlider(5, 0);
    world->Frames(10, 0.05f);
    EXPECT_EQ(bar->SliderValue(), 0) << "a maximum of 0 must show an empty bar";
}

TEST_F(Touched, AWaveRingIsResetWhenItIsReused) {
    Begin({});
    Stand<WaveLineController>("Ring", {});
    WaveLineController* ring = WaveLineController::Spawn({5, 0, 5});
    ASSERT_TRUE(ring);
    EXPECT_FALSE(WaveLineController::Spawn({})) << "the pool has only one ring";
    EXPECT_EQ(ring->LineSegment(), 46);
    for (int i = 0; i < 50; ++i) ring->DecrementCirclePoint();
    ring->HP(0);
    ring->Enabled(false);
    EXPECT_EQ(ring->LineSegment(), 0);
    EXPECT_FALSE(ring->IsTouchedAt({30, 0, 5}));
    EXPECT_EQ(WaveLineController::Spawn({}, 9), ring);
    EXPECT_EQ(ring->HP(), 2);
    EXPECT_TRUE(ring->IsTouchedAt({30, 0, 5})) << "the ring is larger for nine figures";
}

TEST_F(Touched, ShakingAtTheEdgeShowsNothingOutsideTheGround) {
    Begin({-250, 0, 0});
    GameController::TheCamera().StartAt(summoner->object->Position());
    auto* shaker = Object::Create("Shaker")->Add<CameraShake>();
    float furthestIn = 0;
    for (int swing = 0; swing < 4; ++swing) {
        shaker->Shake();
        for (int i = 0; i < 12; ++i) {
            world->Frame(0.03f);
            EXPECT_GE(shaker->object->Position().x, 0);
            furthestIn = std::max(furthestIn, shaker->object->Position().x);
        }
    }
    EXPECT_GT(furthestIn, 1);
}

TEST_F(Touched, ShakingEndsWhereItStarted) {
    Begin({});
    auto* shaker = Object::Create("Shaker")->Add<CameraShake>();
    shaker->Shake();
    world->Frames(3, 0.03f);
    EXPECT_GT(glm::length(shaker->object->Position()), 0.5f);
    shaker->Shake(1, 0.1f);
    world->Frames(10, 0.03f);
    EXPECT_EQ(shaker->object->Position(), vec3(0));
}
