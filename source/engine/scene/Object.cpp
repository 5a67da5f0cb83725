#include "engine/scene/Object.h"

#include <algorithm>
#include <cmath>

#include "engine/data/ClassTable.h"
#include "engine/data/Log.h"
#include "engine/scene/Population.h"
#include "engine/scene/Templates.h"
#include "engine/time/Sequences.h"

namespace {
constexpr float FLAT = 1e-30f;  // a parent whose matrix has a smaller determinant is scaled to nothing

std::vector<std::string>& LayerNames() {
    static std::vector<std::string> names;
    return names;
}
}  // namespace

std::uint32_t Layer(std::string_view name) {
    auto& names = LayerNames();
    auto found = std::find(names.begin(), names.end(), name);
    if (found == names.end()) {
        if (names.size() == 32) throw std::runtime_error("more than 32 layers");
        found = names.insert(names.end(), std::string(name));
    }
    return 1u << (found - names.begin());
}

std::string LayerName(std::uint32_t layer) {
    const auto& names = LayerNames();
    for (std::size_t i = 0; i < names.size(); ++i)
        if (layer == 1u << i) return names[i];
    return "";
}

Object* Object::Create(std::string name, Object* parent) {
    auto* object = new Object;
    object->name = std::move(name);
    Population::Now().roots.push_back(object);
    if (parent) object->Parent(parent, Place::KeepLocal);
    return object;
}

Object* Object::Copy(Object* parent) const { return Templates::Copy(*this, parent, nullptr); }
Object* Object::Copy(vec3 position, Object* parent) const { return Templates::Copy(*this, parent, &position); }

Object::~Object() {
    Forget();
    for (Behaviour* behaviour : behaviours_) delete behaviour;
}

void Object::Destroy() {
    if (destroyed_) return;
    destroyed_ = true;
    Population::Now().dyingObjects.push_back(this);
}

// ---- active state

void Object::Active(bool active) {
    if (active_ == active || restsInPool_) return;
    active_ = active;
    RefreshActive();
}

void Object::RefreshActive() {
    MarkActive();
    if (hasSwitched_ && !asleep_) SwitchBehaviours();
}

void Object::MarkActive() {
    const bool active = active_ && (!parent_ || parent_->activeWithParents_);
    if (active == activeWithParents_) return;
    activeWithParents_ = active;
    hasSwitched_ = true;
    for (Object* child : children_) child->MarkActive();
}

void Object::SwitchBehaviours() {
    hasSwitched_ = false;
    // Sequences are stopped before the disable steps run, because a step may switch the object on again and start new
    // ones.
    if (!activeWithParents_) Sequences::StopOn(*this);
    // Steps may add, remove or move behaviours and children during these loops.
    for (std::size_t i = 0; i < behaviours_.size(); ++i) behaviours_[i]->RefreshOn();
    const std::vector<Object*> children = children_;
    for (Object* child : children)
        if (child->parent_ == this && child->hasSwitched_) child->SwitchBehaviours();
}

// ---- parent and children

void Object::Parent(Object* parent, Place place) {
    if (parent == parent_) return;
    for (const Object* above = parent; above; above = above->parent_)
        if (above == this) throw std::logic_error("\"" + name + "\" cannot be its own parent");

    const vec3 position = Position();
    const quat rotation = Rotation();
    const vec3 scale = WorldScale();
    if (!asleep_ || parent_) std::erase(parent_ ? parent_->children_ : Population::Now().roots, this);
    parent_ = parent;
    if (parent)
        parent->children_.push_back(this);
    else if (!asleep_)
        Population::Now().roots.push_back(this);
    Moved();
    if (place == Place::KeepWorld) {
        if (parent) {
            const vec3 above = parent->WorldScale();
            if (above.x != 0 && above.y != 0 && above.z != 0) localScale_ = scale / above;
        } else {
            localScale_ = scale;
        }
        Rotation(rotation);
        Position(position);
    }
    RefreshActive();
}

Object* Object::Child(std::string_view path) const {
    for (Object* child : children_)
        if (child->name == path) return child;
    const std::size_t slash = path.find('/');
    if (slash == std::string_view::npos) return nullptr;
    for (Object* child : children_)
        if (child->name == path.substr(0, slash))
            if (Object* found = child->Child(path.substr(slash + 1))) return found;
    return nullptr;
}

bool Object::IsBelow(const Object* other) const {
    for (const Object* above = parent_; above; above = above->parent_)
        if (above == other) return true;
    return false;
}

std::string Object::Path() const { return parent_ ? parent_->Path() + "/" + name : name; }

// ---- transform

void Object::Moved() {
    if (stale_) return;
    stale_ = true;
    for (Object* child : children_) child->Moved();
}

const mat4& Object::ToWorld() const {
    if (!stale_) return toWorld_;
    mat4 local = glm::mat4_cast(localRotation_);
    local[0] *= localScale_.x;
    local[1] *= localScale_.y;
    local[2] *= localScale_.z;
    local[3] = glm::vec4(localPosition_, 1);
    toWorld_ = parent_ ? parent_->ToWorld() * local : local;
    stale_ = false;
    ++moves_;
    return toWorld_;
}

std::uint32_t Object::Moves() const {
    ToWorld();
    return moves_;
}

vec3 Object::PointToLocal(vec3 world) const { return vec3(glm::inverse(ToWorld()) * glm::vec4(world, 1)); }

void Object::Position(vec3 position) {
    if (!parent_) return LocalPosition(position);
    const mat4& above = parent_->ToWorld();
    if (std::abs(glm::determinant(above)) > FLAT) LocalPosition(vec3(glm::inverse(above) * glm::vec4(position, 1)));
}
void Object::LocalPosition(vec3 position) {
    if (position == localPosition_) return;
    localPosition_ = position;
    Moved();
}

void Object::LocalScale(vec3 scale) {
    if (scale == localScale_) return;
    localScale_ = scale;
    Moved();
}
vec3 Object::WorldScale() const { return parent_ ? parent_->WorldScale() * localScale_ : localScale_; }

vec3 Object::LocalEulerAngles() const { return localAngles_; }
void Object::LocalEulerAngles(vec3 degrees) {
    localAngles_ = WithoutTurns(degrees);
    localRotation_ = ToRotation(degrees);
    Moved();
}
vec3 Object::EulerAngles() const { return parent_ ? ToAngles(Rotation()) : localAngles_; }
void Object::EulerAngles(vec3 degrees) {
    if (parent_)
        Rotation(ToRotation(degrees));
    else
        LocalEulerAngles(degrees);
}
quat Object::Rotation() const { return parent_ ? parent_->Rotation() * localRotation_ : localRotation_; }
void Object::Rotation(quat rotation) {
    LocalRotation(parent_ ? glm::inverse(parent_->Rotation()) * rotation : rotation);
}
void Object::LocalRotation(quat rotation) {
    if (rotation == localRotation_) return;
    localRotation_ = rotation;
    localAngles_ = ToAngles(rotation);
    Moved();
}

// ---- behaviours

Behaviour* Object::Add(std::string_view className) {
    const ClassTable* table = ClassTable::Named(className);
    if (!table || !table->make) {
        Log::Error("There is no behaviour \"{}\" for \"{}\"", className, name);
        return nullptr;
    }
    return Behaviour::Attach(*this, table->make, table->steps);
}

// ---- calls by name

void Object::Call(std::string_view operation, const Argument& argument) {
    if (!activeWithParents_) return;
    const std::vector<Behaviour*> behaviours = behaviours_;
    for (Behaviour* behaviour : behaviours) behaviour->Hear(operation, argument);
}

void Object::CallBelow(std::string_view operation, const Argument& argument) {
    Call(operation, argument);
    const std::vector<Object*> children = children_;
    for (Object* child : children) child->CallBelow(operation, argument);
}
