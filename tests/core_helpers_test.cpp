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

struct Holder {
    std::shared_ptr<Curve> curve;
    DESCRIBE(Holder, (), curve)
};

void ExpectNear(vec3 actual, vec3 expected) {
    for (int axis = 0; axis < 3; ++axis) EXPECT_NEAR(actual[axis], expected[axis], 0.001f) << "xyz"[axis];
}
}  // namespace

// ---- lists

TEST(Lists, MoveTheirItems) {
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
    for (const auto& [move, expected] : cases) {
        Words list{"A", "B", "C", "D"};
        move(list);
        EXPECT_EQ(list, expected);
    }
}

TEST(Lists, AddRangeSkipsDuplicatesAndAddRangeQuickDoesNot) {
    Words unique{"b"}, withDuplicates{"b"};
    Helper::AddRange(unique, {"a", "b", "a"});
    Helper::AddRangeQuick(withDuplicates, {"a", "b", "a"});
    EXPECT_EQ(unique, (Words{"b", "a"}));
    EXPECT_EQ(withDuplicates, (Words{"b", "a", "b", "a"}));

    const Words original{"a", "b"};
    EXPECT_EQ(Helper::Remove(Helper::Insert(original, "c", 0), "a"), (Words{"c", "b"}));
    EXPECT_EQ(original, (Words{"a", "b"}));

    std::vector<Ref<Object>> objects{nullptr};
    EXPECT_FALSE(Helper::Contains(objects, nullptr));
    Helper::AddOnce(objects, nullptr);
    EXPECT_EQ(objects.size(), 1u);
}

TEST(Lists, ClonesShareNothing) {
    const std::vector<Holder> originals{{std::make_shared<Curve>()}};
    for (const std::vector<Holder>& clones : {Helper::CloneArray(originals), Helper::CloneArrayBL(originals)}) {
        clones[0].curve->keys.resize(3);
        EXPECT_TRUE(originals[0].curve->keys.empty());
    }
    EXPECT_EQ(Helper::ToKitList(originals)[0].curve, originals[0].curve)
        << "the new list must contain the same items, not copies";
}

// ---- numbers, texts, colours and positions

TEST(Helpers, RoundHalvesToTheEvenNeighbour) {
    for (auto [value, rounded] : {std::pair{2.5f, 2}, {3.5f, 4}, {-2.5f, -2}, {-3.5f, -4}, {2.6f, 3}, {-0.4f, 0}})
        EXPECT_EQ(Helper::round(value), rounded) << value;
    EXPECT_EQ(Helper::Int100(0.125f), 12);
}

TEST(Helpers, SplitAndStitchNames) {
    EXPECT_EQ(Helper::SplitAndStitchString("Dire_Wolf", false), "DireWolf");
    EXPECT_EQ(Helper::SplitAndStitchString("__a__b_", true), "a b");
    EXPECT_EQ(Helper::SplitAndStitchString("___", true), "");
    EXPECT_EQ(Helper::SplitAndStitchString("a_b_c_d", {1, 1}, true), "a d");
}

TEST(Helpers, MatchNamesAndTypesExactly) {
    EXPECT_EQ(Helper::Parsed<UISide>("Left"), UISide::Left);
    EXPECT_THROW(Helper::Parsed<UISide>("left"), std::invalid_argument);
    const std::map<std::string, Argument> table{{"amount", 5}};
    EXPECT_TRUE(Helper::VerifyKey<int>(table, "amount"));
    EXPECT_FALSE(Helper::VerifyKey<float>(table, "amount") || Helper::VerifyKey<int>(table, "name"));
}

TEST(Helpers, MixAndNameColours) {
    EXPECT_EQ(Helper::MixColours({{1, 0, 0, 1}, {0, 0, 1, 1}}), (Color{0.5f, 0, 0.5f, 1}));
    EXPECT_EQ(Helper::MixColours({}), (Color{1, 1, 1, 1}));
    EXPECT_EQ(Helper::ColorToHex(Helper::HexToColor("FF2C0a")), "FF2C0A");
}

TEST(Helpers, CalculateDirectionsAndPositions) {
    const vec3 origin{0};
    EXPECT_EQ(Helper::ViewDirectionXZ(origin, {-1, 0, 5}), -1);
    EXPECT_EQ(Helper::ViewDirectionXZ(origin, {0, 0, 5}), 1);
    EXPECT_EQ(Helper::ViewDirectionXZ(origin, {1, 0, 1}, 0.5f), 1);
    EXPECT_EQ(Helper::ViewDirectionXZ(origin, {0.2f, 0, 1}, 0.5f), 0);
    ExpectNear(Helper::DirectionXZ(origin, {0, 9, 0}), {0, 0, 0});
    ExpectNear(Helper::LookEulerAngle({-3, 0, 0}, origin), {0, 270, 0});
    ExpectNear(Helper::LookEulerAngle({0, 1, 1}, origin), {315, 0, 0});

    const std::vector<vec3> ring = Helper::CirclePositions({10, 0, 0}, 4, 1);
    const vec3 corners[] = {{9, 0, 1}, {11, 0, 1}, {11, 0, -1}, {9, 0, -1}, {9, 0, 1}};
    ASSERT_EQ(ring.size(), std::size(corners));
    for (std::size_t i = 0; i < ring.size(); ++i) ExpectNear(ring[i], corners[i]);
}

// ---- ranges and coordinates

TEST(Ranges, AreEllipsesOnTheGroundAndIncludeTheirEdge) {
    struct Case {
        vec3 point;
        float width, depth;
        bool inside;
    };
    const Case cases[] = {{{10, 0, 0}, 10, 7, true},  {{0, 0, 7}, 10, 7, true}, {{8, 0, 5}, 10, 7, false},
                          {{0, 500, 0}, 10, 7, true}, {{0, 0, 0}, 0, 7, false}, {{5, 0, 0}, -10, 7, true}};
    for (const Case& testCase : cases)
        EXPECT_EQ(AddMaths::IsWithin2dEllipse(testCase.point, vec3(0), testCase.width, testCase.depth, true),
                  testCase.inside)
            << testCase.point.x << " " << testCase.point.z;
}

TEST(Coordinates, AreConvertedFromTheirSideOfTheScreen) {
    struct Case {
        int width, height;
        vec2 pixel;  // from the upper left corner
        UISide side;
        vec3 expected;
    };
    const Case cases[] = {{2048, 1536, {200, -300}, UISide::Center, {100, -150, 0}},
                          {1366, 768, {0, 0}, UISide::TopLeft, {0, 0, 0}},
                          {1366, 768, {0, 0}, UISide::Center, {-171, 0, 0}},
                          {1366, 768, {1366, -768}, UISide::BottomRight, {1024, -768, 0}}};
    World world;
    for (const Case& testCase : cases) {
        Screen::Resize(testCase.width, testCase.height);
        ExpectNear(AddMaths::ConvertToRatio_IPAD(testCase.pixel, testCase.side), testCase.expected);
        ExpectNear(AddMaths::InputToUiPos(vec2(testCase.pixel.x, testCase.height + testCase.pixel.y), testCase.side),
                   testCase.expected);
    }
    Screen::Resize(2048, 1536);
    EXPECT_EQ(AddMaths::UniValue(30, 1024, true), 60);
    EXPECT_EQ(AddMaths::UniValue<int>(30, 1024, true), 0);
    EXPECT_EQ(AddMaths::UniValue<int>(2500, 1024, true), 4096);
}

// ---- tween options

TEST(TweenOptions, ContainOnlyWhatWasGiven) {
    World world;
    Object* target = Object::Create("Target");

    TweenOptions options = Instant::Hash(TweenType::pingPong);
    EXPECT_EQ(options.loopType, TweenType::pingPong);
    EXPECT_EQ(options.ease, TweenType::notUsed);

    options = Instant::Hash(0.2f, "", target);
    EXPECT_EQ(options.delay, 0.2f);
    EXPECT_FALSE(options.onCompleteTarget);

    options = Instant::HashEST(TweenType::easeOutBack, "Land", target, 5);
    EXPECT_TRUE(options.isRealTime);
    EXPECT_EQ(options.ease, TweenType::easeOutBack);
    EXPECT_EQ(options.onComplete, "Land");
    EXPECT_EQ(options.onCompleteTarget, target);
    EXPECT_EQ(*options.onCompleteParam.As<int>(), 5);

    options = Instant::HashLoop(TweenType::linear, TweenType::pingPong);
    EXPECT_EQ(options.ease, TweenType::linear);
    EXPECT_EQ(options.loopType, TweenType::pingPong);
}

// ---- sprites and widgets

TEST(Widgets, KeepTheirAlphaWhenDarkenedAndTheirSizeWithoutAPicture) {
    World world;
    auto* sprite = Object::Create("Card")->Add<UISprite>();
    sprite->Alpha(0.3f);
    Helper::DarkenTween(sprite, 0);
    world.Run(0.1f);
    EXPECT_EQ(sprite->color, (Color{0.5f, 0.5f, 0.5f, 0.3f}));

    sprite->object->LocalScale({40, 30, 1});
    Helper::ChangeSprite(sprite, "there is none");
    EXPECT_EQ(sprite->object->LocalScale(), vec3(40, 30, 1));
}

// ---- components and singletons

namespace {
class Manager : public Singleton<Manager> {};
class Keeper : public SelfCreatedSingleton<Keeper> {};
class KeeperMaker : public InitSingleton<Keeper> {};
}  // namespace

TEST(CachedTransformObject, LooksForItsPartsOnce) {
    World world;
    Object* object = Object::Create("Wolf");
    Object* child = Object::Create("Sprite", object);
    child->LocalPosition({1, 2, 3});
    auto* sprite = child->Add<AnimatedSprite>();
    object->tag = "Enemy";
    auto* marker = Object::Create("ChosenUI-Enemy", object)->Add<Sprite>();
    object->Add<BoxCollider>();

    auto* wolf = object->Add<CachedTransformObject>();
    EXPECT_EQ(wolf->Animator(), sprite);
    EXPECT_EQ(child->LocalPosition(), vec3(1, 0, 3));
    child->LocalPosition({1, 2, 3});
    wolf->Animator();
    EXPECT_EQ(child->LocalPosition(), vec3(1, 2, 3));
    EXPECT_EQ(wolf->ChosenUiSprite(), marker);
    ASSERT_TRUE(wolf->CachedRigidbody());
    EXPECT_TRUE(wolf->CachedRigidbody()->kinematic);

    auto* bare = Object::Create("Stone")->Add<CachedTransformObject>();
    EXPECT_FALSE(bare->CachedRigidbody());
    bare->object->Add<BoxCollider>();
    EXPECT_FALSE(bare->CachedRigidbody() || bare->CachedBoxCollider());
}

TEST(Singletons, AreFoundCreatedAndForgottenWhenDestroyed) {
    World world;
    EXPECT_FALSE(Manager::Instance());
    Object* first = Object::Create("First");
    first->Add<Manager>();
    auto* second = Object::Create("Second")->Add<Manager>();
    EXPECT_EQ(Manager::Instance()->object, first);
    first->Destroy();
    world.Frame();
    EXPECT_EQ(Manager::Instance(), second);

    Object::Create("Maker")->Add<KeeperMaker>();
    Keeper* keeper = Keeper::Instance();
    EXPECT_EQ(keeper->object, KeeperMaker::createdObject);
    keeper->object->Destroy();
    world.Frame();
    EXPECT_EQ(Keeper::Instance()->object->name, "Keeper");
    Object::Create("Maker")->Add<KeeperMaker>();
    EXPECT_EQ(Scene::All<Keeper>().size(), 1u);
}

TEST(Preferences, OfASavedGameNeedASelectedSlot) {
    World world;
    EXPECT_THROW(PrefsName::GameSlot(), std::logic_error);
    PrefsName::GameSlot(2);
    EXPECT_EQ(PrefsName::GetUpgradeFacilitySaveName(), "UpgradeFac2");

    EXPECT_EQ(EnumPrefs::GetEnum("side", UISide::Top), UISide::Top);
    EnumPrefs::SetEnum("side", UISide::Left);
    EXPECT_EQ(EnumPrefs::GetEnum("side", UISide::Top), UISide::Left);

    EXPECT_TRUE(Helper::GetPP("shown", true));
    EXPECT_TRUE(Helper::GetPP("shown", false)) << "the first value was stored";
}
