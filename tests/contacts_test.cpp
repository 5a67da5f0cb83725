#include <gtest/gtest.h>

#include <string>

#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/draw/Camera.h"
#include "engine/input/Contacts.h"
#include "engine/scene/Pool.h"

namespace {
std::string told;

struct Toucher : Behaviour {
    void OnStarted() override {
        auto* collider = object->Get<Collider>();
        collider->onContact.Add(this, &Toucher::Begin);
        collider->onContactEnded.Add(this, &Toucher::End);
    }
    void Begin(Collider* other) { told += object->name + "+" + other->object->name + " "; }
    void End(Collider* other) { told += object->name + "-" + other->object->name + " "; }
};

class ContactsTest : public testing::Test {
protected:
    template <class T = BoxCollider>
    static T* Shape(std::string name, vec3 place) {
        Object* object = Object::Create(std::move(name));
        object->Position(place);
        T* collider = object->Add<T>();
        object->Add<Toucher>();
        return collider;
    }
    std::string Frame() {
        told.clear();
        world.Frame();
        return told;
    }
    World world;
};

TEST_F(ContactsTest, BothCollidersAreToldWhenAContactStartsAndEnds) {
    BoxCollider* a = Shape("a", {0, 0, 0});
    BoxCollider* b = Shape("b", {0.9f, 50, 0.9f});  // height does not matter
    EXPECT_EQ(Frame(), "a+b b+a ");
    EXPECT_EQ(Frame(), "");
    b->object->Position({1.1f, 0, 0});
    EXPECT_EQ(Frame(), "a-b b-a ");
    a->size = {2, 1, 1};
    EXPECT_EQ(Frame(), "a+b b+a ");
}

TEST_F(ContactsTest, DisablingEndsContactsAndEnablingStartsThemAgain) {
    BoxCollider* a = Shape("a", {});
    Shape("b", {});
    Frame();
    a->Enabled(false);
    EXPECT_EQ(Frame(), "a-b b-a ");
    a->Enabled(true);
    EXPECT_EQ(Frame(), "a+b b+a ");
    a->object->Active(false);
    a->object->Active(true);
    EXPECT_EQ(Frame(), "a-b b-a a+b b+a ");
    a->object->Destroy();
    EXPECT_EQ(Frame(), "a-b b-a ");
    EXPECT_EQ(Frame(), "");
}

TEST_F(ContactsTest, AnObjectHasNoContactsWhileItIsInItsPool) {
    Shape("a", {});
    Object* original = Object::Create("b");
    original->Position({5, 0, 0});
    original->Add<BoxCollider>();
    const vec3 here(0);
    Object* copy = Pool::Take(original, &here);
    EXPECT_EQ(Frame(), "a+b ");
    Pool::Return(copy);
    EXPECT_EQ(told, "a+b ");
    EXPECT_EQ(Frame(), "a-b ");
    ASSERT_EQ(Pool::Take(original, &here), copy);
    EXPECT_EQ(Frame(), "a+b ");
    Pool::Return(copy);
    ASSERT_EQ(Pool::Take(original, &here), copy);
    EXPECT_EQ(Frame(), "a-b a+b ") << "the reused object must start a new contact";
    Pool::Return(copy);
    original->Destroy();
    copy->Destroy();
    EXPECT_EQ(Frame(), "a-b ");
    EXPECT_TRUE(Contacts::CollidersInCircle({5, 0, 0}, 1).empty());
}

TEST_F(ContactsTest, AColliderIsOnlyToldOfTheLayersThatItHears) {
    BoxCollider* a = Shape("a", {});
    BoxCollider* b = Shape("b", {});
    b->object->layer = Layer("Arrow");
    a->hears = Layer("Figure");
    EXPECT_EQ(Frame(), "b+a ");
    a->hears = Layer("Figure") | Layer("Arrow");
    EXPECT_EQ(Frame(), "a+b ");
    b->hears = 0;
    EXPECT_EQ(Frame(), "b-a ");
    b->object->Destroy();
    EXPECT_EQ(Frame(), "a-b ");
}

TEST_F(ContactsTest, SphereCollidersAreRound) {
    auto* ball = Shape<SphereCollider>("ball", {});
    ball->radius = 1;
    Shape("box", {1.3f, 0, 1.3f});  // its corner is outside the sphere, but within the sphere's bounds
    EXPECT_EQ(Frame(), "");
    ball->radius = 1.2f;
    EXPECT_EQ(Frame(), "ball+box box+ball ");
    EXPECT_EQ(Contacts::CollidersInCircle({2.2f, 0, 1.3f}, 0.5f).size(), 1u);
    EXPECT_EQ(Contacts::CollidersInCircle({0.6f, 0, 0.6f}, 0.5f).size(), 2u);
}

TEST_F(ContactsTest, CollidersOfTheInterfaceAndOfTheGroundDoNotTouch) {
    auto* camera = Object::Create("Camera")->Add<Camera>();
    camera->layers = Layer("Interface");
    Shape("figure", {});
    Object* root = Object::Create("Interface");
    root->layer = Layer("Interface");
    Shape("button", {})->object->Parent(root);
    EXPECT_EQ(Frame(), "");
}

TEST_F(ContactsTest, ARayHitsTheColliderInFront) {
    Object* object = Object::Create("Camera");
    object->Position({0, 500, 0});
    object->EulerAngles({90, 0, 0});
    auto* camera = object->Add<Camera>();
    BoxCollider* low = Shape("low", {});
    low->size = {10, 1, 10};
    BoxCollider* high = Shape("high", {4, 5, 0});
    high->size = {10, 1, 10};
    high->object->layer = Layer("High");
    world.Frame();
    const vec2 both = camera->WorldToScreen({2, 0, 3});
    const Hit hit = Contacts::Raycast(*camera, both);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit.object, high->object);
    EXPECT_NEAR(hit.point.x, 2, 1e-3);
    EXPECT_NEAR(hit.point.z, 3, 1e-3);
    EXPECT_NEAR(hit.distance, 494.5f, 1e-2);
    EXPECT_EQ(Contacts::Raycast(*camera, both, ~Layer("High")).object, low->object);
    EXPECT_FALSE(Contacts::Raycast(*camera, both, ~0u, 400));
    EXPECT_FALSE(Contacts::Raycast(*camera, camera->WorldToScreen({20, 0, 0})));

    // A box turned by 45 degrees can only be hit where it is, not everywhere within its bounds.
    high->object->EulerAngles({0, 45, 0});
    EXPECT_TRUE(Contacts::Raycast(*camera, camera->WorldToScreen({10.9f, 0, 0})));
    EXPECT_FALSE(Contacts::Raycast(*camera, camera->WorldToScreen({8.9f, 0, 4})));

    // A flat box can be hit, but not a box that has shrunk to a line or a point.
    high->object->LocalScale({1, 0, 1});
    EXPECT_EQ(Contacts::Raycast(*camera, both).object, high->object);
    for (const vec3 size : {vec3(0), vec3(1, 0, 0), vec3(0, 1, 0)}) {
        high->object->LocalScale(size);
        EXPECT_EQ(Contacts::Raycast(*camera, both).object, low->object);
    }
}
}  // namespace
