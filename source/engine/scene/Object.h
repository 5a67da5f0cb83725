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

/// Whether a search looks at objects that are switched off, too.
enum class Inactive { Skip, Include };
/// What happens to an object's place in the world when it gets another parent.
enum class Place { KeepWorld, KeepLocal };

/// Layers are bits, so that masks are sums of them. A name that is new takes the next free bit.
std::uint32_t Layer(std::string_view name);
std::string LayerName(std::uint32_t layer);

/// A thing in the world: a name, a place, children, and behaviours that make it do something.
class Object final : public Referable {
public:
    /// An empty object. Without a parent it stands at the top of the world.
    static Object* Create(std::string name, Object* parent = nullptr);
    /// A copy of this with all below it; of a template or of a living object. Its behaviours are created and enabled
    /// inside this call, after all of them exist.
    Object* Copy(Object* parent = nullptr) const;
    Object* Copy(vec3 position, Object* parent = nullptr) const;

    std::string name;
    std::string tag;
    std::uint32_t layer = 0;

    /// Lives on until the end of the frame; doing it twice is harmless.
    void Destroy();
    bool IsDestroyed() const { return destroyed_; }
    /// Stays when another scene takes the place of this one.
    void KeepOverScenes() { keepOverScenes_ = true; }
    bool KeptOverScenes() const { return keepOverScenes_; }

    // ---- switched on or off
    bool Active() const { return active_; }
    void Active(bool active);
    bool ActiveWithParents() const { return activeWithParents_; }

    // ---- family
    Object* Parent() const { return parent_; }
    void Parent(Object* parent, Place place = Place::KeepWorld);
    /// As they are now, so that a walk over them may take them away.
    std::vector<Object*> Children() const { return children_; }
    /// By exact name, or by path: "Container/Button". None if there is no such child.
    Object* Child(std::string_view path) const;
    bool IsBelow(const Object* other) const;
    /// "UI_Menu/Anchor/Panel"
    std::string Path() const;

    // ---- place
    vec3 Position() const;
    void Position(vec3 position);
    vec3 LocalPosition() const { return localPosition_; }
    void LocalPosition(vec3 position);
    vec3 LocalScale() const { return localScale_; }
    void LocalScale(vec3 scale);
    vec3 WorldScale() const;
    /// Degrees in [0, 360), turned about z first, then x, then y.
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
    /// Counts up whenever this or a parent moves.
    std::uint32_t Moves() const;

    // ---- behaviours
    /// Attaches a behaviour; its creation and enabling steps run inside this call.
    template <std::derived_from<Behaviour> T>
    T* Add() {
        return static_cast<T*>(Behaviour::Attach(
            *this, [] { return static_cast<Behaviour*>(new T); }, Steps::Of<T>()));
    }
    /// The same by the name of a described class; none if there is no such class.
    Behaviour* Add(std::string_view className);

    const std::vector<Behaviour*>& Behaviours() const { return behaviours_; }
    /// The first behaviour of a class or interface, or none.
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
    /// The first on this object or below it, in child order.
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
    /// The first on this object or above it.
    template <class T>
    T* GetAbove() const {
        for (const Object* object = this; object; object = object->parent_)
            if (T* found = object->Get<T>()) return found;
        return nullptr;
    }

    // ---- calls by name
    /// Calls the operation on every behaviour of this object that has it. An inactive object hears nothing, a disabled
    /// behaviour does. Nobody has it: nothing happens. A sequence called by name is started.
    void Call(std::string_view operation, const Argument& argument = {});
    /// The same on this object and everything below it.
    void CallBelow(std::string_view operation, const Argument& argument = {});

private:
    friend class Behaviour;
    friend class World;
    friend class Pool;
    friend class Templates;
    Object() = default;
    ~Object() override;

    /// A final class has no heirs to ask for, which is several times as quick. Who is asked for in a crowd is final.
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
            if (T* it = As<T>(behaviour)) found.push_back(it);
        for (Object* child : children_) child->CollectBelow(found, inactive);
    }
    void Moved();
    void RefreshActive();
    /// The whole tree knows before the first step runs, since steps look around.
    void MarkActive();
    void SwitchBehaviours();

    Object* parent_ = nullptr;
    std::vector<Object*> children_;
    std::vector<Behaviour*> behaviours_;
    vec3 localPosition_{0};
    vec3 localScale_{1};
    quat localRotation_{1, 0, 0, 0};
    vec3 localAngles_{0};  // as they were set, so that they read back exactly
    mutable mat4 toWorld_{1};
    mutable bool stale_ = false;
    mutable std::uint32_t moves_ = 0;
    bool active_ = true;
    bool activeWithParents_ = true;
    bool hasSwitched_ = false;  // and its behaviours have not had their steps yet
    bool destroyed_ = false;
    bool buried_ = false;
    bool keepOverScenes_ = false;
    bool asleep_ = false;  // part of a template: none of its steps run

    // Kept by pools.
    mutable std::vector<Ref<Object>> returned_;  // copies of this that wait to be taken again
    Ref<const Object> pooledFrom_;
    std::uint32_t handOuts_ = 0;  // 0: from no pool; every return counts, too
    bool restsInPool_ = false;
    bool exceptOnDestroy_ = false;
};

inline Argument::Argument(Object* value) : value_(Ref<Object>(value)) {}
inline Argument::Argument(Behaviour* value) : value_(Ref<Behaviour>(value)) {}
