/*
 * Checks the core helpers: list edits, rounding, names and colours, geometry on the ground,
 * interface coordinates, tween options, cached components, singletons and preferences. The tests
 * call a helper with fixed values and compare the result, with several related cases held in a
 * table and run through one loop. Tests that create objects or resize the screen first put a World
 * of their own on the stack. There the order of calls matters, because a destroyed object or a
 * started tween is checked after the world has run for a while.
 */
#include <gtest/gtest.h>

#include "core/AddMaths.h"
#include "core/EnumPrefs.h"
#include "core/Helper.h"
#include "core/InitSingleton.h"
#include "core/Instant.h"
#include "core/SelfCreatedSingleton.h"
#include "core/spare/AddMaths.h"
#include "core/spare/Helper.h"
#include "core/spare/PrefsName.h"
#include "engine/World.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Screen.h"
#include "engine/input/Collider.h"
#include "engine/interface/UISprite.h"

namespace {
using Words = std::vector<std::string>;

/// A record that refers to another one.
struct CurveHolder {
    // A plain C++ copy of the record shares this curve, so the clone test can tell a real clone
    // from a copied pointer.
    std::shared_ptr<Curve> curve;
    DESCRIBE(CurveHolder, (), curve)
};

// Compares the axes one by one with a tolerance of 0.001. The expectation does not stop the test,
// so one call can report several wrong axes.
void ExpectNear(vec3 actual, vec3 expected) {
    for (int axis = 0; axis < 3; ++axis) {
        const char axisName = "xyz"[axis];
        EXPECT_NEAR(actual[axis], expected[axis], 0.001f) << axisName << " is wrong";
    }
}
}  // namespace

// ---- lists

TEST(Lists, MoveTheirItems) {
    // Each case changes the list "A", "B", "C", "D". If there is no such item or neighbour, the list stays as it is.
    const std::pair<void (*)(Words&), Words> cases[] = {
        {[](Words& list) { Helper::InsertAbove(list, "D", 1); }, {"A", "D", "B", "C"}},
        {[](Words& list) { Helper::InsertAbove(list, "A", 2); }, {"B", "A", "C", "D"}},
        {[](Words& list) { Helper::InsertAbove(list, "A", 1); }, {"A", "B", "C", "D"}},
        {[](Words& list) { Helper::InsertAbove(list, "X", 1); }, {"A", "B", "C", "D"}},
        {[](Words& list) { Helper::InsertBelow(list, "A", 2); }, {"B", "C", "A", "D"}},
        {[](Words& list) { Helper::InsertBelow(list, "D", 0); }, {"A", "D", "B", "C"}},
        {[](Words& list) { Helper::InsertBelow(list, "C", 1); }, {"A", "B", "C", "D"}},
        {[](Words& list) { Helper::Swap(list, "D", "B"); }, {"A", "D", "C", "B"}},
        {[](Words& list) { Helper::SwapWithNext(list, 3); }, {"A", "B", "C", "D"}},
        {[](Words& list) { Helper::SwapWithNext(list, 2); }, {"A", "B", "D", "C"}},
        {[](Words& list) { Helper::SwapWithPrevious(list, 0); }, {"A", "B", "C", "D"}},
        {[](Words& list) { Helper::SwapWithPrevious(list, 1); }, {"B", "A", "C", "D"}},
    };
    // The index refers to the list before the item is taken out: moving "A" above index 2 puts it
    // before "C" and gives "B", "A", "C", "D". The lambdas capture nothing, which is what lets
    // them be stored as plain function pointers.
    for (const auto& [move, expected] : cases) {
        // A fresh list for each case keeps the cases independent of their order.
        Words list{"A", "B", "C", "D"};
        move(list);
        EXPECT_EQ(list, expected);
    }
}

// Starting from "b", AddRange drops the "b" that is already there and also the second "a", so it
// must compare with the items it has just added, not only with the original ones.
TEST(Lists, AddRangeSkipsDuplicatesAndAddRangeQuickDoesNot) {
    Words unique{"b"}, withDuplicates{"b"};
    Helper::AddRange(unique, {"a", "b", "a"});
    Helper::AddRangeQuick(withDuplicates, {"a", "b", "a"});
    EXPECT_EQ(unique, (Words{"b", "a"}));
    EXPECT_EQ(withDuplicates, (Words{"b", "a", "b", "a"}));

    // These functions return a changed copy.
    const Words original{"a", "b"};
    // Insert gives "c", "a", "b", and Remove then takes out "a". The next line makes sure that
    // neither call touched the original.
    EXPECT_EQ(Helper::Remove(Helper::Insert(original, "c", 0), "a"), (Words{"c", "b"}));
    EXPECT_EQ(original, (Words{"a", "b"}));

    // Null does not count as an item.
    std::vector<Ref<Object>> objects{nullptr};
    // The list does hold a null here, and Contains must still deny it. AddOnce therefore needs its
    // own rule for null: relying on Contains alone, it would append a second one.
    EXPECT_FALSE(Helper::Contains(objects, nullptr));
    Helper::AddOnce(objects, nullptr);
    EXPECT_EQ(objects.size(), 1u);
}

TEST(Lists, ClonesShareNothing) {
    const std::vector<CurveHolder> originals{{std::make_shared<Curve>()}};
    // Both clone functions have to pass the same check, so their results are put into one list and
    // tested in turn.
    for (const std::vector<CurveHolder>& clones : {Helper::CloneArray(originals), Helper::CloneArrayBL(originals)}) {
        // The clones are const, but that protects the pointer and not the curve behind it, so the
        // keys can be changed here. With a shared curve, the original would now have three keys as
        // well.
        clones[0].curve->keys.resize(3);
        EXPECT_TRUE(originals[0].curve->keys.empty());
    }
    // Compares the pointers themselves, the opposite of the demand made on the clones above.
    EXPECT_EQ(Helper::ToKitList(originals)[0].curve, originals[0].curve)
        << "the new list must contain the same items, not copies";
}

// ---- numbers, texts, colours and positions

TEST(Helpers, RoundHalvesToTheEvenNeighbour) {
    // A value halfway between two whole numbers goes to the even one: 2.5 becomes 2 and 3.5
    // becomes 4. Rounding halves away from zero would turn 2.5 into 3 and -2.5 into -3.
    for (auto [value, rounded] : {std::pair{2.5f, 2}, {3.5f, 4}, {-2.5f, -2}, {-3.5f, -4}, {2.6f, 3}, {-0.4f, 0}})
        EXPECT_EQ(Helper::round(value), rounded) << value;
    // 0.125 times 100 is 12.5, which must become the even 12 and not 13.
    EXPECT_EQ(Helper::Int100(0.125f), 12) << "12.5 percent";
}

TEST(Helpers, SplitAndStitchNames) {
    EXPECT_EQ(Helper::SplitAndStitchString("Dire_Wolf", /*withSpaces=*/false), "DireWolf");
    // Underscores at the start, at the end and in a row produce empty parts. These are dropped
    // before joining, otherwise the result would contain extra spaces.
    EXPECT_EQ(Helper::SplitAndStitchString("__a__b_", /*withSpaces=*/true), "a b");
    EXPECT_EQ(Helper::SplitAndStitchString("___", /*withSpaces=*/true), "");
    // When "b" has been removed, "c" has the index 1.
    EXPECT_EQ(Helper::SplitAndStitchString("a_b_c_d", /*ignoredParts=*/{1, 1}, /*withSpaces=*/true), "a d");
}

TEST(Helpers, MatchNamesAndTypesExactly) {
    EXPECT_EQ(Helper::Parsed<UISide>("Left"), UISide::Left);
    // Upper and lower case matter, and an unknown name throws instead of falling back to some
    // default value.
    EXPECT_THROW(Helper::Parsed<UISide>("left"), std::invalid_argument);

    // The 5 is stored as an int. VerifyKey needs both the key and exactly this type, so asking for
    // a float fails although the number could be converted.
    const std::map<std::string, Argument> table{{"amount", 5}};
    EXPECT_TRUE(Helper::VerifyKey<int>(table, "amount"));
    EXPECT_FALSE(Helper::VerifyKey<float>(table, "amount") || Helper::VerifyKey<int>(table, "name"));
}

TEST(Helpers, MixColoursAndConvertThemToHex) {
    // The mix is the average of each channel: red is (1 + 0) / 2 = 0.5, and alpha stays 1. An
    // empty list has no average and gives white.
    EXPECT_EQ(Helper::MixColours({{1, 0, 0, 1}, {0, 0, 1, 1}}), (Color{0.5f, 0, 0.5f, 1}));
    EXPECT_EQ(Helper::MixColours({}), (Color{1, 1, 1, 1}));
    // The digits may be given in either case and come back in capitals.
    EXPECT_EQ(Helper::ColorToHex(Helper::HexToColor("FF2C0a")), "FF2C0A");
}

TEST(Helpers, CalculateDirectionsAndPositions) {
    const vec3 origin{0};
    EXPECT_EQ(Helper::ViewDirectionXZ(origin, {-1, 0, 5}), -1);
    // Without a threshold, a target straight ahead counts as lying on the positive side, so the
    // result is 1 and not 0.
    EXPECT_EQ(Helper::ViewDirectionXZ(origin, {0, 0, 5}), 1);
    EXPECT_EQ(Helper::ViewDirectionXZ(origin, {1, 0, 1}, /*threshold=*/0.5f), 1);
    // 0.2 to the side falls short of the threshold of 0.5 and gives 0, while the target before, 1
    // to the side and 1 ahead, passes it.
    EXPECT_EQ(Helper::ViewDirectionXZ(origin, {0.2f, 0, 1}, /*threshold=*/0.5f), 0);
    ExpectNear(Helper::DirectionXZ(origin, {0, 9, 0}), {0, 0, 0});  // directions on the ground ignore the height

    // Angles are in degrees and are not negative: a quarter turn to the left is 270 instead of
    // -90, and looking up by 45 degrees is 315.
    ExpectNear(Helper::LookEulerAngle(/*target=*/{-3, 0, 0}, /*viewer=*/origin), {0, 270, 0});
    ExpectNear(Helper::LookEulerAngle(/*target=*/{0, 1, 1}, /*viewer=*/origin), {315, 0, 0});

    // The first point is repeated at the end, so that a line through the points is closed.
    const std::vector<vec3> ring = Helper::CirclePositions({10, 0, 0}, /*pointCount=*/4, /*firstPointOffset=*/1);
    // The offset is not the radius. Each corner lies 1 unit from the centre along x and along z,
    // so about 1.41 units away from it.
    const vec3 corners[] = {{9, 0, 1}, {11, 0, 1}, {11, 0, -1}, {9, 0, -1}, {9, 0, 1}};
    // Must stop the test on a mismatch, because the loop uses the indices of the ring to read the
    // corners.
    ASSERT_EQ(ring.size(), std::size(corners));
    for (std::size_t i = 0; i < ring.size(); ++i) ExpectNear(ring[i], corners[i]);
}

// ---- ranges and coordinates

TEST(Ranges, AreEllipsesOnTheGroundAndIncludeTheirEdge) {
    struct Case {
        vec3 point;
        float radiusX, radiusZ;  // a negative radius counts like a positive one
        bool isInside;
    };
    // A point is inside if (x / radiusX)² + (z / radiusZ)² is at most 1. The point (8, 0, 5) gives
    // 0.64 + 0.51 = 1.15 and is outside, and (10, 0, 0) gives exactly 1 and is inside. With a
    // radius of 0 not even the centre counts.
    const Case cases[] = {{{10, 0, 0}, 10, 7, true},  {{0, 0, 7}, 10, 7, true}, {{8, 0, 5}, 10, 7, false},
                          {{0, 500, 0}, 10, 7, true}, {{0, 0, 0}, 0, 7, false}, {{5, 0, 0}, -10, 7, true}};
    for (const Case& testCase : cases)
        EXPECT_EQ(AddMaths::IsWithin2dEllipse(testCase.point, vec3(0), testCase.radiusX, testCase.radiusZ,
                                              /*isOnGround=*/true),
                  testCase.isInside)
            << "point (" << testCase.point.x << ", " << testCase.point.y << ", " << testCase.point.z << "), radii "
            << testCase.radiusX << " and " << testCase.radiusZ;
}

TEST(Coordinates, DependOnTheSideToWhichTheInterfaceIsAligned) {
    struct Case {
        int screenWidth, screenHeight;
        vec2 pixel;  // from the upper left corner of the screen, y is negative
        UISide side;
        vec3 designPosition;  // in units of the interface's design, which is 1024 x 768 units large
    };
    // A screen of 2048 x 1536 is twice the design, so the pixel (200, -300) becomes (100, -150).
    // At 1366 x 768 the scale is 1, but 342 pixels are left over in width. Aligned to the centre,
    // half of them lie on each side, so the left edge is at -171.
    const Case cases[] = {{2048, 1536, {200, -300}, UISide::Center, {100, -150, 0}},
                          {1366, 768, {0, 0}, UISide::TopLeft, {0, 0, 0}},
                          {1366, 768, {0, 0}, UISide::Center, {-171, 0, 0}},
                          {1366, 768, {1366, -768}, UISide::BottomRight, {1024, -768, 0}}};
    World world;
    for (const Case& testCase : cases) {
        Screen::Resize(testCase.screenWidth, testCase.screenHeight);
        ExpectNear(AddMaths::ConvertToRatio_IPAD(testCase.pixel, testCase.side), testCase.designPosition);
        // Turns the y of the table upside down: -300 on a screen 1536 pixels high is 1236 from the
        // bottom. Both functions must then agree on the design position.
        const vec2 fingerPosition(testCase.pixel.x, testCase.screenHeight + testCase.pixel.y);  // from the LOWER left
        ExpectNear(AddMaths::InputToUiPos(fingerPosition, testCase.side), testCase.designPosition);
    }

    // Lengths for a screen of 1024 pixels are adapted to 2048 pixels. The function for whole numbers first rounds them
    // down to a multiple of 1024.
    Screen::Resize(2048, 1536);
    EXPECT_EQ(AddMaths::UniValue(30, 1024, /*isHorizontal=*/true), 60);
    // The explicit type selects the function for whole numbers. 30 contains no full 1024, so a
    // length below the reference size becomes 0.
    EXPECT_EQ(AddMaths::UniValue<int>(30, 1024, /*isHorizontal=*/true), 0);
    // 2500 is cut to 2048 and then doubled to 4096, where the exact result would be 5000.
    EXPECT_EQ(AddMaths::UniValue<int>(2500, 1024, /*isHorizontal=*/true), 4096);
}

// ---- tween options

TEST(TweenOptions, ContainOnlyWhatWasGiven) {
    World world;
    Object* target = Object::Create("Target");

    // TweenType holds loop types as well as easings, so Hash has to look at the value to choose
    // the field that it fills.
    TweenOptions options = Instant::Hash(TweenType::pingPong);
    EXPECT_EQ(options.loopType, TweenType::pingPong);
    EXPECT_EQ(options.ease, TweenType::notUsed);

    options = Instant::Hash(0.2f, "", target);
    EXPECT_EQ(options.delay, 0.2f);
    EXPECT_FALSE(options.onCompleteTarget) << "without the name of a function, the target has no meaning";

    // This variant also switches the tween to real time, besides setting the easing and the
    // callback.
    options = Instant::HashEST(TweenType::easeOutBack, "Land", target, 5);
    EXPECT_TRUE(options.isRealTime);
    EXPECT_EQ(options.ease, TweenType::easeOutBack);
    EXPECT_EQ(options.onComplete, "Land");
    EXPECT_EQ(options.onCompleteTarget, target);
    EXPECT_EQ(*options.onCompleteParam.As<int>(), 5);

    // Both parameters have the same type, so the compiler would not notice if they were swapped:
    // the easing comes first, then the loop type.
    options = Instant::HashLoop(TweenType::linear, TweenType::pingPong);
    EXPECT_EQ(options.ease, TweenType::linear);
    EXPECT_EQ(options.loopType, TweenType::pingPong);
}

// ---- sprites and widgets

TEST(Widgets, KeepTheirAlphaWhenDarkenedAndTheirSizeWithoutAPicture) {
    World world;
    auto* sprite = Object::Create("Card")->Add<UISprite>();
    sprite->Alpha(0.3f);
    Helper::DarkenTween(sprite, /*seconds=*/0);
    // Even a tween of 0 seconds needs the world to run before its end colour is applied.
    world.Run(0.1f);
    EXPECT_EQ(sprite->color, (Color{0.5f, 0.5f, 0.5f, 0.3f}));

    sprite->object->LocalScale({40, 30, 1});
    Helper::ChangeSprite(sprite, "there is none");
    // A missing picture has no size to adopt, so the scale set above must remain.
    EXPECT_EQ(sprite->object->LocalScale(), vec3(40, 30, 1));
}

// ---- components and singletons

namespace {
// Is found but not created on demand: Instance gives null as long as no object carries a Manager.
class Manager : public Singleton<Manager> {};
class Keeper : public SelfCreatedSingleton<Keeper> {};  // created when it is first asked for
class KeeperMaker : public InitSingleton<Keeper> {};    // creates a Keeper if there is none
}  // namespace

TEST(CachedTransformObject, LooksForItsPartsOnce) {
    World world;
    Object* object = Object::Create("Wolf");
    Object* spriteObject = Object::Create("Sprite", object);
    spriteObject->LocalPosition({1, 2, 3});
    auto* sprite = spriteObject->Add<AnimatedSprite>();
    object->tag = "Enemy";
    // The marker is found by its name, which ends in the tag of the object.
    auto* marker = Object::Create("ChosenUI-Enemy", object)->Add<Sprite>();
    object->Add<BoxCollider>();

    auto* wolf = object->Add<CachedTransformObject>();
    EXPECT_EQ(wolf->Animator(), sprite);
    EXPECT_EQ(spriteObject->LocalPosition(), vec3(1, 0, 3)) << "the search puts the sprite on the ground";
    // Lifts the sprite again, so that another search would give itself away by setting the height
    // back to 0.
    spriteObject->LocalPosition({1, 2, 3});
    wolf->Animator();
    EXPECT_EQ(spriteObject->LocalPosition(), vec3(1, 2, 3)) << "the second call must not search again";

    EXPECT_EQ(wolf->ChosenUiSprite(), marker);
    // The test has added only a collider, so the kinematic rigidbody must have been provided for
    // it. The stone below has no collider at first and gets no rigidbody.
    ASSERT_TRUE(wolf->CachedRigidbody());
    EXPECT_TRUE(wolf->CachedRigidbody()->kinematic);

    auto* stone = Object::Create("Stone")->Add<CachedTransformObject>();
    EXPECT_FALSE(stone->CachedRigidbody());
    stone->object->Add<BoxCollider>();
    EXPECT_FALSE(stone->CachedRigidbody() || stone->CachedBoxCollider()) << "the collider was added after the search";
}

TEST(Singletons, AreFoundCreatedAndForgottenWhenDestroyed) {
    World world;
    EXPECT_FALSE(Manager::Instance());
    Object* first = Object::Create("First");
    first->Add<Manager>();
    auto* second = Object::Create("Second")->Add<Manager>();
    EXPECT_EQ(Manager::Instance()->object, first);
    first->Destroy();
    // The destroyed object has to be gone before the next query, which then finds the second
    // manager.
    world.Frame();
    EXPECT_EQ(Manager::Instance(), second);

    Object::Create("Maker")->Add<KeeperMaker>();
    Keeper* keeper = Keeper::Instance();
    // Instance would create a Keeper itself if there were none, so only this comparison proves
    // that the maker did it.
    EXPECT_EQ(keeper->object, KeeperMaker::createdObject);
    keeper->object->Destroy();
    world.Frame();
    // Nothing is left to be found, so Instance creates a new object and names it after the class.
    EXPECT_EQ(Keeper::Instance()->object->name, "Keeper");
    Object::Create("Maker")->Add<KeeperMaker>();
    EXPECT_EQ(Scene::All<Keeper>().size(), 1u) << "the maker must not create a second Keeper";
}

TEST(Preferences, NeedASaveSlotOrADefaultValue) {
    World world;
    // Without a chosen slot there is no valid save name, so the query throws until a slot is set.
    // Slot 2 then becomes the end of the name.
    EXPECT_THROW(PrefsName::GameSlot(), std::logic_error);
    PrefsName::GameSlot(2);
    EXPECT_EQ(PrefsName::GetUpgradeFacilitySaveName(), "UpgradeFac2");

    EXPECT_EQ(EnumPrefs::GetEnum("side", UISide::Top), UISide::Top);
    EnumPrefs::SetEnum("side", UISide::Left);
    EXPECT_EQ(EnumPrefs::GetEnum("side", UISide::Top), UISide::Left);

    EXPECT_TRUE(Helper::GetPP("shown", true));
    EXPECT_TRUE(Helper::GetPP("shown", false)) << "the first call has stored its default value";
}
