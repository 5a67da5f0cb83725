#include "engine/input/Contacts.h"

#include <algorithm>
#include <iterator>
#include <tuple>

#include "engine/input/Touches.h"
#include "engine/scene/Object.h"

namespace {
/// On the ground, where height does not matter.
vec2 Flat(vec3 point) { return {point.x, point.z}; }

bool Overlap(const Touches::Shape& a, const Touches::Shape& b) {
    if (a.low.x > b.high.x || b.low.x > a.high.x || a.low.y > b.high.y || b.low.y > a.high.y) return false;
    if (!a.collider->IsRound() && !b.collider->IsRound()) return true;
    // From the middle of the round one to the nearest point of the other.
    const Touches::Shape &round = a.collider->IsRound() ? a : b, &other = a.collider->IsRound() ? b : a;
    const vec2 middle = (round.low + round.high) * 0.5f;
    float reach = (round.high.x - round.low.x) * 0.5f;
    vec2 nearest = glm::clamp(middle, other.low, other.high);
    if (other.collider->IsRound()) {
        nearest = (other.low + other.high) * 0.5f;
        reach += (other.high.x - other.low.x) * 0.5f;
    }
    const vec2 way = nearest - middle;
    return glm::dot(way, way) <= reach * reach;
}
}  // namespace

Touches& Touches::Get() {
    static Touches touches;
    return touches;
}

bool Touches::Touch::operator<(const Touch& other) const {
    return std::tuple(older->number_, younger->number_, olderOn, youngerOn) <
           std::tuple(other.older->number_, other.younger->number_, other.olderOn, other.youngerOn);
}

Touches::Shape Touches::ShapeOf(Collider& collider) {
    const vec2 middle = Flat(collider.WorldCenter()), reach = Flat(collider.Reach());
    return {middle - reach, middle + reach, &collider};
}

void Touches::Join(Collider& collider) {
    if (collider.number_) return;
    collider.number_ = ++numbers_;
    shapes_.push_back({vec2(Contacts::ENDLESS), vec2(Contacts::ENDLESS), &collider});
}

void Touches::Leave(Collider& collider) {
    if (!collider.number_) return;
    const auto isIts = [&](const Touch& touch) { return touch.older == &collider || touch.younger == &collider; };
    std::vector<Touch> ended;
    std::copy_if(touches_.begin(), touches_.end(), std::back_inserter(ended), isIts);
    std::erase_if(touches_, isIts);
    std::erase_if(shapes_, [&](const Shape& shape) { return shape.collider == &collider; });
    for (const Touch& touch : ended) Tell(touch, &Collider::onContactEnded);
    collider.number_ = 0;
}

void Touches::Tell(const Touch& touch, Event<Collider*> Collider::*event) {
    (touch.older->*event)(touch.younger);
    (touch.younger->*event)(touch.older);
}

void Touches::Place() {
    const std::uint32_t interfaces = Camera::NamedLayers();
    for (Shape& shape : shapes_) {
        const bool isThere = shape.collider->IsOn() && !(interfaces && (LayerOf(shape.collider->object) & interfaces));
        if (isThere)
            shape = ShapeOf(*shape.collider);
        else
            shape.low = shape.high = vec2(Contacts::ENDLESS);
    }
    // Little has changed since the last frame, so each is near its new place.
    for (std::size_t i = 1; i < shapes_.size(); ++i)
        for (std::size_t j = i; j > 0 && shapes_[j].low.x < shapes_[j - 1].low.x; --j)
            std::swap(shapes_[j], shapes_[j - 1]);
}

void Touches::Sweep() {
    std::swap(touches_, before_);
    touches_.clear();
    for (std::size_t i = 0; i < shapes_.size() && shapes_[i].low.x < Contacts::ENDLESS; ++i)
        for (std::size_t j = i + 1; j < shapes_.size() && shapes_[j].low.x <= shapes_[i].high.x; ++j) {
            if (!Overlap(shapes_[i], shapes_[j])) continue;
            Collider *older = shapes_[i].collider, *younger = shapes_[j].collider;
            if (older->object == younger->object) continue;
            if (older->number_ > younger->number_) std::swap(older, younger);
            touches_.push_back({older, younger, older->onCount_, younger->onCount_});
        }
    std::sort(touches_.begin(), touches_.end());
}

void Touches::Update() {
    Place();
    Sweep();
    changed_.clear();
    std::set_difference(before_.begin(), before_.end(), touches_.begin(), touches_.end(), std::back_inserter(changed_));
    const std::size_t ended = changed_.size();
    std::set_difference(touches_.begin(), touches_.end(), before_.begin(), before_.end(), std::back_inserter(changed_));
    for (std::size_t i = 0; i < changed_.size(); ++i)
        Tell(changed_[i], i < ended ? &Collider::onContactEnded : &Collider::onContact);
}

void Contacts::Update() { Touches::Get().Update(); }

Hit Contacts::Cast(const Ray& ray, std::uint32_t mask, float length) {
    Hit hit;
    hit.distance = length;
    for (const Touches::Shape& shape : Touches::Get().Shapes()) {
        Collider* collider = shape.collider;
        if (!collider->IsOn()) continue;
        const vec3 way = collider->WorldCenter() - ray.from, reach = collider->Reach();
        const float along = glm::dot(way, ray.direction);
        if (glm::dot(way, way) - along * along > glm::dot(reach, reach) + 1 || !(LayerOf(collider->object) & mask))
            continue;
        const float distance = collider->Meet(ray.from, ray.direction);
        if (distance < 0 || distance > hit.distance) continue;
        if (distance == hit.distance && hit && Touches::IsOlder(collider, hit.collider)) continue;
        hit = {collider, collider->object, ray.from + ray.direction * distance, distance};
    }
    return hit;
}

Hit Contacts::Cast(const Camera& camera, vec2 pixel, std::uint32_t mask, float length) {
    return Cast(camera.RayThrough(pixel), mask & camera.Mask(), length);
}

std::vector<Collider*> Contacts::Around(vec3 center, float radius, std::uint32_t mask) {
    std::vector<Collider*> found;
    const vec2 middle = Flat(center);
    for (const Touches::Shape& shape : Touches::Get().Shapes()) {
        if (!shape.collider->IsOn() || !(LayerOf(shape.collider->object) & mask)) continue;
        const Touches::Shape now = Touches::ShapeOf(*shape.collider);
        vec2 way = glm::clamp(middle, now.low, now.high) - middle;
        float reach = radius;
        if (now.collider->IsRound()) {
            way = (now.low + now.high) * 0.5f - middle;
            reach += (now.high.x - now.low.x) * 0.5f;
        }
        if (glm::dot(way, way) <= reach * reach) found.push_back(now.collider);
    }
    std::sort(found.begin(), found.end(), &Touches::IsOlder);
    return found;
}
