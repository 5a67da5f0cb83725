#include "engine/input/Contacts.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "engine/draw/Drawable.h"
#include "engine/draw/Painter.h"
#include "engine/input/ColliderContacts.h"
#include "engine/scene/Object.h"

namespace {
constexpr std::size_t RESERVED_NEIGHBOURS = 8;  // more neighbours need another allocation
constexpr bool CONTACT_BEGINS = true, CONTACT_ENDS = false;

/// Returns the two coordinates on the ground.
vec2 WithoutHeight(vec3 point) { return {point.x, point.z}; }

/// Returns whether a circle on the ground touches a shape.
bool CircleTouches(const ColliderContacts::Shape& shape, vec2 circleCenter, float radius) {
    // A box touches the circle if its nearest point is not farther from the circle's middle than the radius.
    vec2 nearestPoint = glm::clamp(circleCenter, shape.minCorner, shape.maxCorner);
    if (shape.collider->IsRound()) {
        // Two circles touch if their middles are not farther apart than the sum of their radii.
        nearestPoint = (shape.minCorner + shape.maxCorner) * 0.5f;
        radius += (shape.maxCorner.x - shape.minCorner.x) * 0.5f;
    }
    const vec2 offset = nearestPoint - circleCenter;
    return glm::dot(offset, offset) <= radius * radius;
}

/// Returns whether two shapes touch, if their bounds are known to overlap. Two boxes then always touch, because even a
/// rotated box counts as large as its bounds. A round shape may still miss a corner.
bool ShapesTouch(const ColliderContacts::Shape& a, const ColliderContacts::Shape& b) {
    if (!a.collider->IsRound() && !b.collider->IsRound()) return true;
    const ColliderContacts::Shape &round = a.collider->IsRound() ? a : b, &other = a.collider->IsRound() ? b : a;
    return CircleTouches(other, (round.minCorner + round.maxCorner) * 0.5f,
                         (round.maxCorner.x - round.minCorner.x) * 0.5f);
}

/// Calls `handleHit` for each collider on these layers that the ray hits, in any order. The caller decides what counts
/// as a hit: `distanceTo` returns the distance to a collider, or a negative number if the ray misses the collider.
template <class DistanceTo, class HandleHit>
void ForEachHit(const Ray& ray, std::uint32_t layers, DistanceTo distanceTo, HandleHit handleHit) {
    for (const ColliderContacts::Shape& shape : ColliderContacts::Get().Shapes()) {
        Collider* collider = shape.collider;
        if (!collider->IsOn() || !(LayerOf(collider->object) & layers)) continue;
        const float distance = distanceTo(*collider, ray);
        if (distance >= 0) handleHit(Hit{collider, collider->object, ray.origin + ray.direction * distance, distance});
    }
}

/// Returns the distance to a collider, or a negative number if the ray misses it.
float DistanceToShape(const Collider& collider, const Ray& ray) {
    const vec3 toCenter = collider.WorldCenter() - ray.origin, halfExtents = collider.HalfExtents();
    const float centerOnRay = glm::dot(toCenter, ray.direction);
    // Most colliders are so far away from the ray that their exact shape does not matter.
    const float squaredDistanceFromRay = glm::dot(toCenter, toCenter) - centerOnRay * centerOnRay;
    const float squaredReach = glm::dot(halfExtents, halfExtents) + 1;  // 1 more, for rounding errors
    if (squaredDistanceFromRay > squaredReach) return -1;
    return collider.DistanceAlongRay(ray.origin, ray.direction);
}

/// Returns the picture of an object: the first drawable on the object or its children, else on the nearest parent that
/// has one. Null if there is none.
Drawable* DrawableOf(const Object* object) {
    Drawable* drawable = object->GetBelow<Drawable>();
    return drawable ? drawable : object->GetAbove<Drawable>();
}
}  // namespace

ColliderContacts& ColliderContacts::Get() {
    static ColliderContacts contacts;
    return contacts;
}

bool ColliderContacts::ContactChange::operator<(const ContactChange& later) const {
    const auto sortKey = [](const ContactChange& change) {
        const auto [older, younger] = std::minmax(change.listener->creationNumber_, change.other->creationNumber_);
        return std::tuple(change.hasBegun, older, younger, change.listener->creationNumber_);
    };
    return sortKey(*this) < sortKey(later);
}

ColliderContacts::Shape ColliderContacts::ShapeOf(Collider& collider) {
    const vec2 center = WithoutHeight(collider.WorldCenter()), halfExtents = WithoutHeight(collider.HalfExtents());
    return {center - halfExtents, center + halfExtents, LayerOf(collider.object), collider.hears, &collider};
}

void ColliderContacts::Add(Collider& collider) {
    if (collider.creationNumber_) return;
    collider.creationNumber_ = ++lastCreationNumber_;
    collider.neighbours_.reserve(RESERVED_NEIGHBOURS);
    shapes_.push_back({vec2(Contacts::INFINITE_DISTANCE), vec2(Contacts::INFINITE_DISTANCE), 0, 0, &collider});
}

/// Removes a collider and ends all its contacts, which raises their events `onContactEnded`.
void ColliderContacts::Remove(Collider& collider) {
    const bool isInList = collider.creationNumber_ != 0;
    if (!isInList) return;
    std::erase_if(shapes_, [&](const Shape& shape) { return shape.collider == &collider; });
    changes_.clear();  // old changes, which have been reported

    // End the contacts that this collider has noticed.
    for (const Collider::Neighbour& neighbour : std::exchange(collider.neighbours_, {}))
        changes_.push_back({&collider, neighbour.collider, CONTACT_ENDS});
    // End the contacts in which others have noticed this collider.
    for (const Shape& shape : shapes_)
        if (std::erase_if(shape.collider->neighbours_,
                          [&](const auto& neighbour) { return neighbour.collider == &collider; }))
            changes_.push_back({shape.collider, &collider, CONTACT_ENDS});

    RaiseContactEvents();  // sorts the events by `creationNumber_`
    collider.creationNumber_ = 0;
}

/// Updates the bounds of all shapes, and sorts the shapes from left to right.
void ColliderContacts::UpdateAndSortShapes() {
    const std::uint32_t interfaceLayers = Camera::InterfaceLayers();
    for (Shape& shape : shapes_) {
        const bool isOn = shape.collider->IsOn();
        if (isOn) shape = ShapeOf(*shape.collider);
        const bool isOnlyForFingers = shape.layer & interfaceLayers;  // a button, for example
        const bool canHaveContacts = isOn && !isOnlyForFingers;
        // Infinitely far away, the shape touches nothing.
        if (!canHaveContacts) shape.minCorner = shape.maxCorner = vec2(Contacts::INFINITE_DISTANCE);
    }
    // An insertion sort. The order has hardly changed since the last frame, so each shape is near its new place.
    for (std::size_t i = 1; i < shapes_.size(); ++i) {
        if (shapes_[i - 1].minCorner.x <= shapes_[i].minCorner.x) continue;
        const Shape shape = shapes_[i];
        std::size_t sortedIndex = i;
        for (; sortedIndex > 0 && shape.minCorner.x < shapes_[sortedIndex - 1].minCorner.x; --sortedIndex)
            shapes_[sortedIndex] = shapes_[sortedIndex - 1];
        shapes_[sortedIndex] = shape;
    }
}

/// Finds all colliders that touch each other.
void ColliderContacts::FindContacts() {
    // The shapes are sorted from left to right. Compare each one with those that begin before its right edge. Shapes at
    // an infinite distance can have no contacts.
    for (std::size_t i = 0; i < shapes_.size() && shapes_[i].minCorner.x < Contacts::INFINITE_DISTANCE; ++i) {
        const Shape& left = shapes_[i];
        for (std::size_t j = i + 1; j < shapes_.size() && shapes_[j].minCorner.x <= left.maxCorner.x; ++j) {
            const Shape& right = shapes_[j];
            const bool isOneBehindOther = right.minCorner.y > left.maxCorner.y || left.minCorner.y > right.maxCorner.y;
            if (isOneBehindOther) continue;
            const bool leftNoticesRight = left.hears & right.layer, rightNoticesLeft = right.hears & left.layer;
            if (!leftNoticesRight && !rightNoticesLeft) continue;
            const bool areOnSameObject = left.collider->object == right.collider->object;
            if (areOnSameObject || !ShapesTouch(left, right)) continue;

            if (leftNoticesRight) ConfirmContact(*left.collider, *right.collider);
            if (rightNoticesLeft) ConfirmContact(*right.collider, *left.collider);
        }
    }
}

/// Called in each update of the contacts if the collider `other` touches the collider `listener`.
///
/// The listener has a list of its neighbours, which are the colliders that touch it. This function moves `other` to the
/// front part of that list. Neighbours that are still behind the front part at the end of the update no longer touch
/// the listener, and are removed from the list.
void ColliderContacts::ConfirmContact(Collider& listener, Collider& other) {
    std::vector<Collider::Neighbour>& neighbours = listener.neighbours_;

    // Each collider counts how often it has been switched on. If the sum of both counts has grown since the contact
    // began, one of the two colliders was off meanwhile. This has ended the old contact, and a new one begins.
    const std::uint32_t enableCountSum = listener.enableCount_ + other.enableCount_;
    const auto isSameContact = [&](const Collider::Neighbour& neighbour) {
        return neighbour.collider == &other && neighbour.enableCountSum == enableCountSum;
    };

    // Search behind the front part, which contains the first `confirmedCount_` neighbours.
    auto found = std::find_if(neighbours.begin() + listener.confirmedCount_, neighbours.end(), isSameContact);
    const bool isNewContact = found == neighbours.end();
    if (isNewContact) {
        neighbours.push_back({&other, enableCountSum});
        changes_.push_back({&listener, &other, CONTACT_BEGINS});
        found = neighbours.end() - 1;
    }

    // Move the neighbour to the end of the front part. Those in between move back by one place.
    std::rotate(neighbours.begin() + listener.confirmedCount_, found, found + 1);
    ++listener.confirmedCount_;
}

/// Finds the contacts that have begun or ended since the last update, and raises their events.
void ColliderContacts::Update() {
    changes_.clear();
    UpdateAndSortShapes();
    FindContacts();
    for (const Shape& shape : shapes_) {
        // `FindContacts` has moved all neighbours that still touch this collider to the front of its list.
        Collider& collider = *shape.collider;
        while (collider.neighbours_.size() > collider.confirmedCount_) {
            changes_.push_back({&collider, collider.neighbours_.back().collider, CONTACT_ENDS});
            collider.neighbours_.pop_back();
        }
        collider.confirmedCount_ = 0;
    }
    RaiseContactEvents();
}

void ColliderContacts::RaiseContactEvents() {
    // A handler may remove a collider, which uses `changes_` again.
    std::vector<ContactChange> changes = std::exchange(changes_, {});
    std::sort(changes.begin(), changes.end());
    for (const ContactChange& change : changes) {
        const bool isRemoved = change.listener->creationNumber_ == 0 || change.other->creationNumber_ == 0;
        if (isRemoved && change.hasBegun) continue;  // the end of this contact has already been reported
        Event<Collider*> Collider::*event = change.hasBegun ? &Collider::onContact : &Collider::onContactEnded;
        (change.listener->*event)(change.other);
    }
    changes_ = std::move(changes);  // keeps the memory for the next frame
}

void Contacts::Update() { ColliderContacts::Get().Update(); }

/// Returns the nearest collider that the ray hits, or an empty `Hit` if there is none within `maxDistance`.
Hit Contacts::Raycast(const Ray& ray, std::uint32_t layers, float maxDistance) {
    Hit nearest;
    ForEachHit(ray, layers, DistanceToShape, [&](const Hit& hit) {
        if (hit.distance > (nearest ? nearest.distance : maxDistance)) return;
        // The order of the colliders changes when they move. So that the result does not depend on this order, the
        // younger one of two equally near colliders is chosen.
        const bool isEquallyNear = nearest && hit.distance == nearest.distance;
        if (isEquallyNear && ColliderContacts::IsOlder(hit.collider, nearest.collider)) return;
        nearest = hit;
    });
    return nearest;
}

Hit Contacts::Raycast(const Camera& camera, vec2 pixel, std::uint32_t layers, float maxDistance) {
    return Raycast(camera.RayThrough(pixel), layers & camera.VisibleLayers(), maxDistance);
}

/// Returns the collider that a touch at this pixel selects. It is enough to touch the picture of the collider's object.
/// If several colliders are touched, returns the one whose picture is drawn in front.
Hit Contacts::Pick(const Camera& camera, vec2 pixel, std::uint32_t layers) {
    const View view = camera.CurrentView();

    // Returns the distance to a collider, or a negative number if the collider is not touched.
    const auto distanceTo = [&](const Collider& collider, const Ray& ray) {
        const float distanceToShape = DistanceToShape(collider, ray);
        const bool missesShape = distanceToShape < 0;
        if (!missesShape) return distanceToShape;

        // Most pictures are larger than their collider, so a touch of the picture counts, too.
        const Drawable* picture = collider.object->GetBelow<Drawable>();  // on the object or on a child
        const bool isPictureTouched = picture && picture->IsSeenAt(pixel, view);
        if (!isPictureTouched) return distanceToShape;  // negative
        // No point of the collider itself has been hit, so use the distance to its middle.
        return glm::dot(collider.WorldCenter() - ray.origin, ray.direction);
    };

    // The best hit so far, and the picture of its object.
    Hit frontHit;
    Drawable* frontPicture = nullptr;
    const auto isInFront = [&](const Hit& hit, Drawable* picture) {
        // An object with a picture is in front of one without.
        if (picture && !frontPicture) return true;
        if (!picture && frontPicture) return false;
        // Two different pictures: the painter knows which one is drawn in front.
        if (picture != frontPicture) return Painter::IsInFront(picture, frontPicture, view);
        // The same picture, or none: the nearer collider is in front. At the same distance, the younger one is.
        if (hit.distance != frontHit.distance) return hit.distance < frontHit.distance;
        return ColliderContacts::IsOlder(frontHit.collider, hit.collider);
    };
    const auto keepIfInFront = [&](const Hit& hit) {
        // An object without a picture counts as a part of its parent's picture.
        Drawable* picture = DrawableOf(hit.object);
        if (frontHit && !isInFront(hit, picture)) return;
        frontHit = hit;
        frontPicture = picture;
    };

    ForEachHit(camera.RayThrough(pixel), layers & camera.VisibleLayers(), distanceTo, keepIfInFront);
    return frontHit;
}

/// Returns all colliders on these layers that touch a circle on the ground, the oldest first.
std::vector<Collider*> Contacts::CollidersInCircle(vec3 center, float radius, std::uint32_t layers) {
    std::vector<Collider*> colliders;
    const vec2 circleCenter = WithoutHeight(center);
    for (const ColliderContacts::Shape& shape : ColliderContacts::Get().Shapes()) {
        if (!shape.collider->IsOn() || !(LayerOf(shape.collider->object) & layers)) continue;
        // The collider may have moved since `shape` was updated.
        const ColliderContacts::Shape currentShape = ColliderContacts::ShapeOf(*shape.collider);
        if (CircleTouches(currentShape, circleCenter, radius)) colliders.push_back(shape.collider);
    }
    // The order of `Shapes` changes whenever the colliders move, so sort by age.
    std::sort(colliders.begin(), colliders.end(), &ColliderContacts::IsOlder);
    return colliders;
}
