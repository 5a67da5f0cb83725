#include "engine/input/Contacts.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "engine/draw/Drawable.h"
#include "engine/draw/Painter.h"
#include "engine/input/Touches.h"
#include "engine/scene/Object.h"

namespace {
constexpr std::size_t FEW = 8;  // neighbours that need no further allocation

/// Returns the position on the ground, without the height.
vec2 Flat(vec3 point) { return {point.x, point.z}; }

/// Returns whether a circle on the ground touches a shape.
bool IsReached(const Touches::Shape& shape, vec2 middle, float reach) {
    vec2 nearest = glm::clamp(middle, shape.low, shape.high);
    if (shape.collider->IsRound()) {
        nearest = (shape.low + shape.high) * 0.5f;
        reach += (shape.high.x - shape.low.x) * 0.5f;
    }
    const vec2 way = nearest - middle;
    return glm::dot(way, way) <= reach * reach;
}

/// Returns whether two shapes touch whose bounds overlap.
bool Overlap(const Touches::Shape& a, const Touches::Shape& b) {
    if (!a.collider->IsRound() && !b.collider->IsRound()) return true;
    const Touches::Shape &round = a.collider->IsRound() ? a : b, &other = a.collider->IsRound() ? b : a;
    return IsReached(other, (round.low + round.high) * 0.5f, (round.high.x - round.low.x) * 0.5f);
}

/// Calls `use` for each collider that the ray hits. `meet` returns the distance, or a negative number for a miss.
template <class Meet, class Use>
void ForEachMet(const Ray& ray, std::uint32_t mask, Meet meet, Use use) {
    for (const Touches::Shape& shape : Touches::Get().Shapes()) {
        Collider* collider = shape.collider;
        if (!collider->IsOn() || !(LayerOf(collider->object) & mask)) continue;
        const float distance = meet(*collider, ray);
        if (distance >= 0) use(Hit{collider, collider->object, ray.from + ray.direction * distance, distance});
    }
}

float MeetShape(const Collider& collider, const Ray& ray) {
    const vec3 way = collider.WorldCenter() - ray.from, reach = collider.Reach();
    const float along = glm::dot(way, ray.direction);
    if (glm::dot(way, way) - along * along > glm::dot(reach, reach) + 1) return -1;
    return collider.Meet(ray.from, ray.direction);
}

/// Returns the picture of an object: the first one on it or below it, else the next one above it.
Drawable* PictureOf(const Object* object) {
    Drawable* picture = object->GetBelow<Drawable>();
    return picture ? picture : object->GetAbove<Drawable>();
}
}  // namespace

Touches& Touches::Get() {
    static Touches touches;
    return touches;
}

bool Touches::Change::operator<(const Change& later) const {
    const auto rank = [](const Change& it) {
        const auto [older, younger] = std::minmax(it.hearer->number_, it.other->number_);
        return std::tuple(it.begins, older, younger, it.hearer->number_);
    };
    return rank(*this) < rank(later);
}

Touches::Shape Touches::ShapeOf(Collider& collider) {
    const vec2 middle = Flat(collider.WorldCenter()), reach = Flat(collider.Reach());
    return {middle - reach, middle + reach, LayerOf(collider.object), collider.hears, &collider};
}

void Touches::Join(Collider& collider) {
    if (collider.number_) return;
    collider.number_ = ++numbers_;
    collider.neighbours_.reserve(FEW);
    shapes_.push_back({vec2(Contacts::ENDLESS), vec2(Contacts::ENDLESS), 0, 0, &collider});
}

void Touches::Leave(Collider& collider) {
    if (!collider.number_) return;
    std::erase_if(shapes_, [&](const Shape& shape) { return shape.collider == &collider; });
    changes_.clear();
    for (const Collider::Neighbour& neighbour : std::exchange(collider.neighbours_, {}))
        changes_.push_back({&collider, neighbour.collider, false});
    for (const Shape& shape : shapes_)
        if (std::erase_if(shape.collider->neighbours_, [&](const auto& it) { return it.collider == &collider; }))
            changes_.push_back({shape.collider, &collider, false});
    Tell();
    collider.number_ = 0;
}

void Touches::Place() {
    const std::uint32_t interfaces = Camera::NamedLayers();
    for (Shape& shape : shapes_) {
        const bool isOn = shape.collider->IsOn();
        if (isOn) shape = ShapeOf(*shape.collider);
        if (!isOn || (shape.layer & interfaces)) shape.low = shape.high = vec2(Contacts::ENDLESS);
    }
    // The order has hardly changed since the last frame, so each shape is near its new place.
    for (std::size_t i = 1; i < shapes_.size(); ++i) {
        if (shapes_[i - 1].low.x <= shapes_[i].low.x) continue;
        const Shape shape = shapes_[i];
        std::size_t place = i;
        for (; place > 0 && shape.low.x < shapes_[place - 1].low.x; --place) shapes_[place] = shapes_[place - 1];
        shapes_[place] = shape;
    }
}

void Touches::Sweep() {
    for (std::size_t i = 0; i < shapes_.size() && shapes_[i].low.x < Contacts::ENDLESS; ++i) {
        const Shape& one = shapes_[i];
        for (std::size_t j = i + 1; j < shapes_.size() && shapes_[j].low.x <= one.high.x; ++j) {
            const Shape& other = shapes_[j];
            if (other.low.y > one.high.y || one.low.y > other.high.y) continue;
            const bool isTold = one.hears & other.layer, tells = other.hears & one.layer;
            if (!(isTold || tells) || one.collider->object == other.collider->object || !Overlap(one, other)) continue;
            if (isTold) Note(*one.collider, *other.collider);
            if (tells) Note(*other.collider, *one.collider);
        }
    }
}

void Touches::Note(Collider& hearer, Collider& other) {
    // Neighbours are found in nearly the same order as in the last frame, so the first one is mostly the right one.
    std::vector<Collider::Neighbour>& neighbours = hearer.neighbours_;
    const std::uint32_t onCounts = hearer.onCount_ + other.onCount_;
    std::size_t place = hearer.met_;
    while (place < neighbours.size() &&
           (neighbours[place].collider != &other || neighbours[place].onCounts != onCounts))
        ++place;
    if (place == neighbours.size()) {
        neighbours.push_back({&other, onCounts});
        changes_.push_back({&hearer, &other, true});
    }
    // The others keep their order, so that they are found as quickly.
    const auto first = neighbours.begin() + hearer.met_++;
    std::rotate(first, neighbours.begin() + place, neighbours.begin() + place + 1);
}

void Touches::Update() {
    changes_.clear();
    Place();
    Sweep();
    for (const Shape& shape : shapes_) {
        Collider& collider = *shape.collider;
        while (collider.neighbours_.size() > collider.met_) {
            changes_.push_back({&collider, collider.neighbours_.back().collider, false});
            collider.neighbours_.pop_back();
        }
        collider.met_ = 0;
    }
    Tell();
}

void Touches::Tell() {
    std::sort(changes_.begin(), changes_.end());
    for (const Change& change : changes_) {
        Event<Collider*> Collider::*event = change.begins ? &Collider::onContact : &Collider::onContactEnded;
        (change.hearer->*event)(change.other);
    }
}

void Contacts::Update() { Touches::Get().Update(); }

Hit Contacts::Cast(const Ray& ray, std::uint32_t mask, float length) {
    Hit nearest;
    ForEachMet(ray, mask, MeetShape, [&](const Hit& hit) {
        if (hit.distance > (nearest ? nearest.distance : length)) return;
        if (nearest && hit.distance == nearest.distance && Touches::IsOlder(hit.collider, nearest.collider)) return;
        nearest = hit;
    });
    return nearest;
}

Hit Contacts::Cast(const Camera& camera, vec2 pixel, std::uint32_t mask, float length) {
    return Cast(camera.RayThrough(pixel), mask & camera.Mask(), length);
}

Hit Contacts::Pick(const Camera& camera, vec2 pixel, std::uint32_t mask) {
    const View view = camera.Look();
    Hit front;
    Drawable* picture = nullptr;
    const auto isInFront = [&](const Hit& hit, Drawable* its) {
        if (its && picture && its != picture) return Painter::Covers(its, picture, view);
        if (!its != !picture) return its != nullptr;
        if (hit.distance != front.distance) return hit.distance < front.distance;
        return Touches::IsOlder(front.collider, hit.collider);
    };
    // A figure's collider is at its feet, but players touch its picture. So a visible pixel counts as a hit, too.
    const auto meet = [&](const Collider& collider, const Ray& ray) {
        const float distance = MeetShape(collider, ray);
        const Drawable* its = distance < 0 ? collider.object->GetBelow<Drawable>() : nullptr;
        const bool isSeen = its && its->IsSeenAt(pixel, view);
        return isSeen ? glm::dot(collider.WorldCenter() - ray.from, ray.direction) : distance;
    };
    ForEachMet(camera.RayThrough(pixel), mask & camera.Mask(), meet, [&](const Hit& hit) {
        Drawable* its = PictureOf(hit.object);
        if (front && !isInFront(hit, its)) return;
        front = hit;
        picture = its;
    });
    return front;
}

std::vector<Collider*> Contacts::Around(vec3 center, float radius, std::uint32_t mask) {
    std::vector<Collider*> found;
    const vec2 middle = Flat(center);
    for (const Touches::Shape& shape : Touches::Get().Shapes()) {
        if (!shape.collider->IsOn() || !(LayerOf(shape.collider->object) & mask)) continue;
        if (IsReached(Touches::ShapeOf(*shape.collider), middle, radius)) found.push_back(shape.collider);
    }
    std::sort(found.begin(), found.end(), &Touches::IsOlder);
    return found;
}
