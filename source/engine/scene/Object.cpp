#include "engine/scene/Object.h"

#include <algorithm>
#include <cmath>

#include "engine/data/ClassTable.h"
#include "engine/data/Log.h"
#include "engine/scene/Population.h"
#include "engine/scene/Templates.h"
#include "engine/time/Sequences.h"

namespace {
constexpr float MIN_DETERMINANT = 1e-30f;  // a matrix with a smaller determinant has practically no inverse

std::vector<std::string>& LayerNames() {
    static std::vector<std::string> names;
    return names;
}
}  // namespace

/// Returns the bit of a layer. A new name takes the next free bit.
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
    Population::Current().roots.push_back(object);
    if (parent) object->Parent(parent, Transform::KeepLocal);
    return object;
}

Object* Object::Copy(Object* parent) const { return Templates::Copy(*this, parent, /*position=*/nullptr); }
Object* Object::Copy(vec3 position, Object* parent) const { return Templates::Copy(*this, parent, &position); }

Object::~Object() {
    InvalidateRefs();
    for (Behaviour* behaviour : behaviours_) delete behaviour;
}

void Object::Destroy() {
    if (destroyed_) return;
    destroyed_ = true;
    Population::Current().destroyedObjects.push_back(this);
}

// ---- active state

void Object::Active(bool active) {
    if (active_ == active || isInPool_) return;
    active_ = active;
    UpdateActive();
}

void Object::UpdateActive() {
    UpdateActiveFlags();
    if (needsBehaviourUpdate_ && !isTemplate_) UpdateBehaviours();
}

void Object::UpdateActiveFlags() {
    const bool isActive = active_ && (!parent_ || parent_->activeWithParents_);
    if (isActive == activeWithParents_) return;
    activeWithParents_ = isActive;
    needsBehaviourUpdate_ = true;
    for (Object* child : children_) child->UpdateActiveFlags();
}

/// Runs `OnEnabled` or `OnDisabled` on this object and all objects below it whose active state has changed.
void Object::UpdateBehaviours() {
    needsBehaviourUpdate_ = false;
    // Stop the sequences before `OnDisabled` runs. Sequences that `OnDisabled` starts must not be stopped.
    if (!activeWithParents_) Sequences::StopAllOn(*this);

    // Run `OnEnabled` or `OnDisabled`. These functions may add behaviours to the list, so the loop uses an index.
    for (std::size_t i = 0; i < behaviours_.size(); ++i) behaviours_[i]->UpdateIsOn();

    // Continue with the children. The loop uses a copy of the list, because children may be added or moved meanwhile.
    const std::vector<Object*> children = children_;
    for (Object* child : children)
        if (child->parent_ == this && child->needsBehaviourUpdate_) child->UpdateBehaviours();
}

// ---- parent and children

/// Gives the object another parent. If `parent` is null, the object becomes a root of the object tree.
///
/// With `Transform::KeepWorld`, the object stays where it is in the world. Otherwise it keeps its position, rotation
/// and scale relative to the parent, and may move in the world.
void Object::Parent(Object* parent, Transform transform) {
    if (parent == parent_) return;
    for (const Object* ancestor = parent; ancestor; ancestor = ancestor->parent_)
        if (ancestor == this) throw std::logic_error("\"" + name + "\" cannot be its own parent");

    // Remember where the object is in the world.
    const vec3 worldPosition = Position();
    const quat worldRotation = Rotation();
    const vec3 worldScale = WorldScale();

    // Leave the old parent, or the list of roots. Templates are never in the list of roots.
    if (parent_)
        std::erase(parent_->children_, this);
    else if (!isTemplate_)
        std::erase(Population::Current().roots, this);

    // Join the new parent, or the list of roots.
    parent_ = parent;
    if (parent)
        parent->children_.push_back(this);
    else if (!isTemplate_)
        Population::Current().roots.push_back(this);
    InvalidateToWorld();

    // Put the object back to its old place in the world.
    if (transform == Transform::KeepWorld) {
        const vec3 parentScale = parent ? parent->WorldScale() : vec3(1);
        const bool isAnyScaleZero = parentScale.x == 0 || parentScale.y == 0 || parentScale.z == 0;
        if (!isAnyScaleZero) localScale_ = worldScale / parentScale;
        Rotation(worldRotation);
        Position(worldPosition);
    }
    UpdateActive();  // the new parent may be inactive
}

/// Finds a child by its name, or an object further below by its path.
Object* Object::Child(std::string_view path) const {
    for (Object* child : children_)
        if (child->name == path) return child;
    const std::size_t slash = path.find('/');
    if (slash == std::string_view::npos) return nullptr;
    // The first name of the path leads to a child, and the rest of the path starts there.
    for (Object* child : children_)
        if (child->name == path.substr(0, slash))
            if (Object* found = child->Child(path.substr(slash + 1))) return found;
    return nullptr;
}

bool Object::IsBelow(const Object* ancestor) const {
    for (const Object* parent = parent_; parent; parent = parent->parent_)
        if (parent == ancestor) return true;
    return false;
}

std::string Object::Path() const { return parent_ ? parent_->Path() + "/" + name : name; }

// ---- transform

/// Notes that the matrices of this object and of all objects below it must be calculated again.
void Object::InvalidateToWorld() {
    if (isToWorldStale_) return;  // then those of the objects below are out of date, too
    isToWorldStale_ = true;
    for (Object* child : children_) child->InvalidateToWorld();
}

/// Returns the matrix that converts local coordinates to world coordinates. Calculates it only if it has changed.
const mat4& Object::ToWorld() const {
    if (!isToWorldStale_) return toWorld_;
    mat4 local = glm::mat4_cast(localRotation_);
    local[0] *= localScale_.x;
    local[1] *= localScale_.y;
    local[2] *= localScale_.z;
    local[3] = glm::vec4(localPosition_, 1);
    toWorld_ = parent_ ? parent_->ToWorld() * local : local;
    isToWorldStale_ = false;
    ++transformVersion_;
    return toWorld_;
}

std::uint32_t Object::TransformVersion() const {
    ToWorld();
    return transformVersion_;
}

vec3 Object::PointToLocal(vec3 world) const { return vec3(glm::inverse(ToWorld()) * glm::vec4(world, 1)); }

/// Moves the object to a position in the world.
void Object::Position(vec3 position) {
    if (!parent_) return LocalPosition(position);
    const mat4& parentToWorld = parent_->ToWorld();
    const bool isInvertible = std::abs(glm::determinant(parentToWorld)) > MIN_DETERMINANT;
    if (!isInvertible) return;  // a scale of the parent is 0, so the local position cannot be calculated
    LocalPosition(vec3(glm::inverse(parentToWorld) * glm::vec4(position, 1)));
}
void Object::LocalPosition(vec3 position) {
    if (position == localPosition_) return;
    localPosition_ = position;
    InvalidateToWorld();
}

void Object::LocalScale(vec3 scale) {
    if (scale == localScale_) return;
    localScale_ = scale;
    InvalidateToWorld();
}
vec3 Object::WorldScale() const { return parent_ ? parent_->WorldScale() * localScale_ : localScale_; }

vec3 Object::LocalEulerAngles() const { return localAngles_; }
void Object::LocalEulerAngles(vec3 degrees) {
    localAngles_ = WrapDegrees(degrees);
    localRotation_ = ToRotation(degrees);
    InvalidateToWorld();
}
vec3 Object::EulerAngles() const { return parent_ ? ToEulerAngles(Rotation()) : localAngles_; }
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
    localAngles_ = ToEulerAngles(rotation);
    InvalidateToWorld();
}

// ---- behaviours

Behaviour* Object::Add(std::string_view className) {
    const ClassTable* table = ClassTable::Named(className);
    if (!table || !table->create) {  // abstract classes have no `create`
        Log::Error("There is no behaviour \"{}\" for \"{}\"", className, name);
        return nullptr;
    }
    return Behaviour::CreateAndInitialize(*this, table->create, table->typeInfo);
}

// ---- calls by name

void Object::Call(std::string_view operation, const Argument& argument) {
    if (!activeWithParents_) return;
    const std::vector<Behaviour*> behaviours = behaviours_;
    for (Behaviour* behaviour : behaviours) behaviour->TryCall(operation, argument);
}

void Object::CallBelow(std::string_view operation, const Argument& argument) {
    Call(operation, argument);
    const std::vector<Object*> children = children_;
    for (Object* child : children) child->CallBelow(operation, argument);
}
