/*
 * Checks which colliders are told of a contact, in which frame and in which order, and which
 * colliders a circle or a ray finds. The fixture owns the World, and CreateCollider gives an
 * object a collider and a ContactLogger, whose handlers append to the shared contactLog.
 * ContactsInNextFrame empties this log, runs one frame and returns what was written, so each
 * expected text stands for one frame and also fixes the order of the calls.
 */
#include <gtest/gtest.h>

#include <string>

#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/draw/Camera.h"
#include "engine/input/Contacts.h"
#include "engine/scene/Pool.h"

namespace {
/// "a+b " means that the collider of object a was told that b touches it now, "a-b " that b no longer touches it.
std::string contactLog;

struct ContactLogger : Behaviour {
    void OnStarted() override {
        // Asking for the base class finds boxes and spheres alike. The collider must already be on
        // the object when this runs, so CreateCollider adds it before the logger.
        auto* collider = object->Get<Collider>();
        collider->onContact.Add(this, &ContactLogger::OnContact);
        collider->onContactEnded.Add(this, &ContactLogger::OnContactEnded);
    }
    void OnContact(Collider* other) { contactLog += object->name + "+" + other->object->name + " "; }
    void OnContactEnded(Collider* other) { contactLog += object->name + "-" + other->object->name + " "; }
};

class ContactsTest : public testing::Test {
protected:
    template <class T = BoxCollider>
    static T* CreateCollider(std::string name, vec3 position) {
        Object* object = Object::Create(std::move(name));
        object->Position(position);
        T* collider = object->Add<T>();
        object->Add<ContactLogger>();
        return collider;
    }
    std::string ContactsInNextFrame() {
        contactLog.clear();
        world.Frame();
        return contactLog;
    }
    World world;
};

TEST_F(ContactsTest, BothCollidersAreToldWhenAContactStartsAndEnds) {
    BoxCollider* a = CreateCollider("a", {0, 0, 0});
    BoxCollider* b = CreateCollider("b", {0.9f, 50, 0.9f});  // height does not matter
    EXPECT_EQ(ContactsInNextFrame(), "a+b b+a ");
    EXPECT_EQ(ContactsInNextFrame(), "");
    // The boxes have sides of 1, so they touch at a distance of 0.9 but not at 1.1. When a becomes
    // 2 wide, it reaches 1 to the side and b reaches 0.5, which together is more than 1.1.
    b->object->Position({1.1f, 0, 0});
    EXPECT_EQ(ContactsInNextFrame(), "a-b b-a ");
    a->size = {2, 1, 1};
    EXPECT_EQ(ContactsInNextFrame(), "a+b b+a ");
}

TEST_F(ContactsTest, DisablingEndsContactsAndEnablingStartsThemAgain) {
    BoxCollider* a = CreateCollider("a", {});
    CreateCollider("b", {});
    ContactsInNextFrame();
    a->Enabled(false);
    EXPECT_EQ(ContactsInNextFrame(), "a-b b-a ");
    a->Enabled(true);
    EXPECT_EQ(ContactsInNextFrame(), "a+b b+a ");
    // No frame sees a switched off here, yet the old contact must end and a new one must start,
    // both within the next frame.
    a->object->Active(false);
    a->object->Active(true);
    EXPECT_EQ(ContactsInNextFrame(), "a-b b-a a+b b+a ");
    // The handler of a still runs after this and reads the name of its object, so both must
    // outlive the call until the next frame has told of the end.
    a->object->Destroy();
    EXPECT_EQ(ContactsInNextFrame(), "a-b b-a ");
    EXPECT_EQ(ContactsInNextFrame(), "");
}

// The handler takes a collider away while the contacts of the frame are still being told. The end
// therefore reaches a and c at once, before the logger of a writes the start, and c hears of an
// end without a start. The copy bears the name of its original and has no logger of its own, so
// the log never starts an entry with it.
TEST_F(ContactsTest, AHandlerCanRemoveACollider) {
    Object* original = Object::Create("original");
    original->Position({5, 0, 0});
    original->Add<BoxCollider>();
    BoxCollider* a = CreateCollider("a", {});
    Object* removed = Pool::Take(original);
    removed->Position({});
    CreateCollider("c", {});
    const Subscription removal = a->onContact.Listen([&](Collider* other) {
        if (other->object != removed) return;
        other->Destroy();
        Pool::Return(removed);
    });
    // This handler of a runs before the one that writes the log.
    EXPECT_EQ(ContactsInNextFrame(), "a-original c-original a+original a+c c+a ");
    EXPECT_EQ(ContactsInNextFrame(), "");
}

TEST_F(ContactsTest, AnObjectHasNoContactsWhileItIsInItsPool) {
    CreateCollider("a", {});
    Object* original = Object::Create("b");
    // Keeps the original away from a, so that only the copy can touch it. Neither has a logger, so
    // the log shows only what a is told.
    original->Position({5, 0, 0});
    original->Add<BoxCollider>();
    const vec3 origin(0);  // where a is
    Object* copy = Pool::Take(original, &origin);
    EXPECT_EQ(ContactsInNextFrame(), "a+b ");
    Pool::Return(copy);
    EXPECT_EQ(contactLog, "a+b ") << "the contact ends with the next frame";
    EXPECT_EQ(ContactsInNextFrame(), "a-b ");
    ASSERT_EQ(Pool::Take(original, &origin), copy);
    EXPECT_EQ(ContactsInNextFrame(), "a+b ");
    // The copy goes back and comes out again without a frame in between, and at the same place.
    // Comparing only who touches whom would miss this change.
    Pool::Return(copy);
    ASSERT_EQ(Pool::Take(original, &origin), copy);
    EXPECT_EQ(ContactsInNextFrame(), "a-b a+b ") << "the reused object must start a new contact";
    Pool::Return(copy);
    original->Destroy();
    copy->Destroy();
    EXPECT_EQ(ContactsInNextFrame(), "a-b ");
    // The original stood here, so this would find its collider if it were still known after its
    // object was destroyed.
    EXPECT_TRUE(Contacts::CollidersInCircle({5, 0, 0}, 1).empty());
}

TEST_F(ContactsTest, AColliderIsOnlyToldOfContactsWithTheLayersThatItHears) {
    BoxCollider* a = CreateCollider("a", {});
    BoxCollider* b = CreateCollider("b", {});
    b->object->layer = Layer("Arrow");
    // The mask is compared with the layer of the other collider and read anew in each frame. Each
    // side is judged by itself: b hears of a while a hears nothing, and changing one mask starts
    // or ends the contact for that side only.
    a->hears = Layer("Figure");
    EXPECT_EQ(ContactsInNextFrame(), "b+a ");
    a->hears = Layer("Figure") | Layer("Arrow");
    EXPECT_EQ(ContactsInNextFrame(), "a+b ");
    b->hears = 0;
    EXPECT_EQ(ContactsInNextFrame(), "b-a ");
    // Only a is told, because the contact had already ended for b when its mask became 0.
    b->object->Destroy();
    EXPECT_EQ(ContactsInNextFrame(), "a-b ");
}

TEST_F(ContactsTest, SphereCollidersAreRound) {
    auto* ball = CreateCollider<SphereCollider>("ball", {});
    ball->radius = 1;
    CreateCollider("box", {1.3f, 0, 1.3f});  // its corner is outside the sphere, but within the sphere's bounds
    EXPECT_EQ(ContactsInNextFrame(), "");
    // The nearest corner of the box is at 0.8, 0.8, which is about 1.13 from the centre: outside a
    // radius of 1, inside 1.2.
    ball->radius = 1.2f;
    EXPECT_EQ(ContactsInNextFrame(), "ball+box box+ball ");
    // The box ends at x = 1.8, which is 0.4 from this centre, while the ball is too far away. The
    // second circle lies over the ball and near the corner of the box.
    EXPECT_EQ(Contacts::CollidersInCircle({2.2f, 0, 1.3f}, 0.5f).size(), 1u);
    EXPECT_EQ(Contacts::CollidersInCircle({0.6f, 0, 0.6f}, 0.5f).size(), 2u);
}

TEST_F(ContactsTest, CollidersOfTheInterfaceHaveNoContacts) {
    auto* camera = Object::Create("Camera")->Add<Camera>();
    camera->layers = Layer("Interface");  // only cameras of the interface set their layers
    CreateCollider("figure", {});
    Object* root = Object::Create("Interface");
    root->layer = Layer("Interface");
    // The button gets no layer itself. It must count as part of the interface because of its
    // parent, or it would touch the figure at the same place.
    CreateCollider("button", {})->object->Parent(root);
    EXPECT_EQ(ContactsInNextFrame(), "");
}

TEST_F(ContactsTest, ARayHitsTheColliderInFront) {
    Object* object = Object::Create("Camera");
    object->Position({0, 500, 0});
    object->EulerAngles({90, 0, 0});
    auto* camera = object->Add<Camera>();
    BoxCollider* low = CreateCollider("low", {});
    low->size = {10, 1, 10};
    BoxCollider* high = CreateCollider("high", {4, 5, 0});
    high->size = {10, 1, 10};
    high->object->layer = Layer("High");
    world.Frame();
    // Both boxes lie under this point: low spans x from -5 to 5, high from -1 to 9, and both span
    // z from -5 to 5.
    const vec2 pixelOverBoth = camera->WorldToScreen({2, 0, 3});
    const Hit hit = Contacts::Raycast(*camera, pixelOverBoth);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit.object, high->object);
    EXPECT_NEAR(hit.point.x, 2, 1e-3);
    EXPECT_NEAR(hit.point.z, 3, 1e-3);
    // The camera is at height 500 and the top of the high box at 5 + 0.5, so 494.5 lie between
    // them.
    EXPECT_NEAR(hit.distance, 494.5f, 1e-2);
    EXPECT_EQ(Contacts::Raycast(*camera, pixelOverBoth, ~Layer("High")).object, low->object);
    EXPECT_FALSE(Contacts::Raycast(*camera, pixelOverBoth, /*layers=*/~0u, /*maxDistance=*/400));
    EXPECT_FALSE(Contacts::Raycast(*camera, camera->WorldToScreen({20, 0, 0}))) << "nothing is there";

    // A box turned by 45 degrees can only be hit where it is, not everywhere within its bounds.
    high->object->EulerAngles({0, 45, 0});
    EXPECT_TRUE(Contacts::Raycast(*camera, camera->WorldToScreen({10.9f, 0, 0})));
    EXPECT_FALSE(Contacts::Raycast(*camera, camera->WorldToScreen({8.9f, 0, 4})));

    // A flat box can be hit, but not a box that has shrunk to a line or a point.
    high->object->LocalScale({1, 0, 1});
    EXPECT_EQ(Contacts::Raycast(*camera, pixelOverBoth).object, high->object);
    for (const vec3 size : {vec3(0), vec3(1, 0, 0), vec3(0, 1, 0)}) {
        high->object->LocalScale(size);
        EXPECT_EQ(Contacts::Raycast(*camera, pixelOverBoth).object, low->object);
    }
}
}  // namespace
