#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "engine/data/Argument.h"
#include "engine/data/Space.h"
#include "engine/scene/Behaviour.h"
#include "engine/scene/Ref.h"

/// Whether a search includes inactive objects.
enum class Inactive { Skip, Include };
/// Whether an object that gets another parent stays where it is in the world, or keeps its position, rotation and scale
/// relative to its parent.
enum class Transform { KeepWorld, KeepLocal };

/// Returns the bit that stands for a layer. Layers are named groups of objects, such as "Player" or "Enemy". The bits
/// of several layers can be combined in a `LayerMask`.
std::uint32_t Layer(std::string_view name);
std::string LayerName(std::uint32_t layer);

/// A thing in the game: it has a name, a position, children, and behaviours that make it do something.
class Object final : public Referable {
public:
    /// Creates an object without behaviours. If `parent` is null, the object is a root of the object tree.
    static Object* Create(std::string name, Object* parent = nullptr);
    /// Copies this object with all its behaviours and children. The copies' `OnCreated` and `OnEnabled` run inside this
    /// call. The copy becomes a child of `parent`, or a root of the object tree if `parent` is null.
    Object* Copy(Object* parent = nullptr) const;
    Object* Copy(vec3 position, Object* parent = nullptr) const;

    std::string name;
    std::string tag;
    std::uint32_t layer = 0;

    /// Destroys the object at the end of the frame. Calling it twice does no harm.
    void Destroy();
    bool IsDestroyed() const { return destroyed_; }
    /// Prevents the destruction of this object when another scene is loaded. The object must not have a parent.
    void KeepOverScenes() { keepOverScenes_ = true; }
    bool IsKeptOverScenes() const { return keepOverScenes_; }

    // ---- active state
    bool Active() const { return active_; }
    void Active(bool active);
    /// Returns whether this object and all its parents are active. `Active` tells only about the object itself.
    bool ActiveWithParents() const { return activeWithParents_; }

    // ---- parent and children
    Object* Parent() const { return parent_; }
    void Parent(Object* parent, Transform transform = Transform::KeepWorld);
    /// Returns a copy of the list of children, so that a loop over it may remove some of them.
    std::vector<Object*> Children() const { return children_; }
    /// Finds a child by its exact name, or an object further below by its path: "Container/Button". Returns null if
    /// there is no such object.
    Object* Child(std::string_view path) const;
    bool IsBelow(const Object* ancestor) const;
    /// Returns the names of all parents and of this object itself: "UI_Menu/Anchor/Panel".
    std::string Path() const;

    // ---- transform
    vec3 Position() const { return parent_ ? vec3(ToWorld()[3]) : localPosition_; }
    void Position(vec3 position);
    vec3 LocalPosition() const { return localPosition_; }
    void LocalPosition(vec3 position);
    vec3 LocalScale() const { return localScale_; }
    void LocalScale(vec3 scale);
    vec3 WorldScale() const;
    /// Returns the rotation in the world as angles about the three axes, from 0 to below 360 degrees. The rotation
    /// about z is applied first, then x, then y.
    vec3 EulerAngles() const;
    void EulerAngles(vec3 degrees);
    vec3 LocalEulerAngles() const;
    void LocalEulerAngles(vec3 degrees);
    quat Rotation() const;
    void Rotation(quat rotation);
    quat LocalRotation() const { return localRotation_; }
    void LocalRotation(quat rotation);
    const mat4& ToWorld() const;
    vec3 PointToWorld(vec3 local) const { return vec3(ToWorld() * glm::vec4(local, 1)); }
    vec3 PointToLocal(vec3 world) const;
    /// Returns a number that increases whenever this object or one of its parents has been moved, rotated or scaled.
    std::uint32_t TransformVersion() const;

    // ---- behaviours
    /// Adds a behaviour. Its `OnCreated` and `OnEnabled` run inside this call.
    template <std::derived_from<Behaviour> T>
    T* Add() {
        return static_cast<T*>(Behaviour::CreateAndInitialize(
            *this, [] { return static_cast<Behaviour*>(new T); }, BehaviourTypeInfo::Of<T>()));
    }
    /// Adds a behaviour of the class with this name. Returns null if there is no such class, or if the class is
    /// abstract or has no default constructor.
    Behaviour* Add(std::string_view className);

    const std::vector<Behaviour*>& Behaviours() const { return behaviours_; }
    /// Returns the first behaviour of this object that is a T, or null. T may be an interface.
    template <class T>
    T* Get() const {
        for (Behaviour* behaviour : behaviours_)
            if (T* found = As<T>(behaviour)) return found;
        return nullptr;
    }
    template <std::derived_from<Behaviour> T>
    T* GetOrAdd() {
        T* found = Get<T>();
        return found ? found : Add<T>();
    }
    /// Returns the first behaviour of type T on this object or on any object below it, or null if there is none.
    /// Inactive objects are searched only with `Inactive::Include`.
    template <class T>
    T* GetBelow(Inactive inactive = Inactive::Skip) const {
        if (inactive == Inactive::Skip && !activeWithParents_) return nullptr;
        if (T* found = Get<T>()) return found;
        for (Object* child : children_)
            if (T* found = child->GetBelow<T>(inactive)) return found;
        return nullptr;
    }
    template <class T>
    std::vector<T*> AllBelow(Inactive inactive = Inactive::Skip) const {
        std::vector<T*> found;
        CollectBelow(found, inactive);
        return found;
    }
    /// Returns the first behaviour of type T on this object, its parent, the parent's parent and so on. Returns null if
    /// there is none.
    template <class T>
    T* GetAbove() const {
        for (const Object* object = this; object; object = object->parent_)
            if (T* found = object->Get<T>()) return found;
        return nullptr;
    }

    // ---- calls by name
    /// Calls the member function with this name on all behaviours of this object that have it, even on disabled ones.
    /// Does nothing if the object is inactive.
    void Call(std::string_view operation, const Argument& argument = {});
    /// Calls the member function with this name on all behaviours of this object and of all objects below it. Skips
    /// inactive objects, and behaviours without such a function.
    void CallBelow(std::string_view operation, const Argument& argument = {});

private:
    friend class Behaviour;
    friend class World;
    friend class Pool;
    friend class Templates;
    Object() = default;
    ~Object() override;

    /// Returns the behaviour as a T, or null if the behaviour is not a T. This is several times faster if T is a final
    /// class. So declare a class final if it is often searched for.
    template <class T>
    static T* As(Behaviour* behaviour) {
        if constexpr (std::is_final_v<T> && std::derived_from<T, Behaviour>)
            return typeid(*behaviour) == typeid(T) ? static_cast<T*>(behaviour) : nullptr;
        else
            return dynamic_cast<T*>(behaviour);
    }
    template <class T>
    void CollectBelow(std::vector<T*>& found, Inactive inactive) const {
        if (inactive == Inactive::Skip && !activeWithParents_) return;
        for (Behaviour* behaviour : behaviours_)
            if (T* component = As<T>(behaviour)) found.push_back(component);
        for (Object* child : children_) child->CollectBelow(found, inactive);
    }
    /// Marks the matrices that convert local to world coordinates as out of date, for this object and all objects below
    /// it. `ToWorld` calculates them again when they are needed.
    void InvalidateToWorld();
    void UpdateActive();
    /// Updates `activeWithParents_` of this object and all objects below it.
    void UpdateActiveFlags();
    void UpdateBehaviours();

    Object* parent_ = nullptr;
    std::vector<Object*> children_;
    std::vector<Behaviour*> behaviours_;
    vec3 localPosition_{0};
    vec3 localScale_{1};
    quat localRotation_{1, 0, 0, 0};
    /// The angles of `localRotation_`, from 0 to below 360 degrees. Stored, because different angles can describe the
    /// same rotation, and `LocalEulerAngles` returns those that were set.
    vec3 localAngles_{0};
    mutable mat4 toWorld_{1};
    mutable bool isToWorldStale_ = false;  // whether `toWorld_` must be calculated again
    mutable std::uint32_t transformVersion_ = 0;
    bool active_ = true;
    bool activeWithParents_ = true;
    /// Whether `OnEnabled` or `OnDisabled` must still run, because `activeWithParents_` has changed.
    bool needsBehaviourUpdate_ = false;
    bool destroyed_ = false;
    bool isBeingDeleted_ = false;
    bool keepOverScenes_ = false;
    bool isTemplate_ = false;  // whether this object is only an original for copies; its own behaviours never run

    // ---- used by Pool
    mutable std::vector<Ref<Object>> pooledCopies_;  // unused copies of this template, kept to be used again
    Ref<const Object> pooledTemplate_;
    /// Increases whenever this object is taken from the pool of unused copies or returned to it. 0 if it belongs to no
    /// pool.
    std::uint32_t poolGeneration_ = 0;
    bool isInPool_ = false;
    /// If true, `OnDestroyed` does not run when the object returns to its pool, but only before it is deleted.
    bool skipsOnDestroyedWhenReturned_ = false;
};

inline Argument::Argument(Object* value) : value_(Ref<Object>(value)) {}
inline Argument::Argument(Behaviour* value) : value_(Ref<Behaviour>(value)) {}
