#pragma once

#include <memory>
#include <optional>
#include <type_traits>
#include <typeinfo>
#include <utility>

#include "engine/data/Copies.h"
#include "engine/data/DateTime.h"
#include "engine/data/Describe.h"
#include "engine/data/LayerMask.h"
#include "engine/data/SerializableDictionary.h"
#include "engine/data/Space.h"
#include "engine/data/Type.h"
#include "engine/scene/Object.h"
#include "engine/scene/Ref.h"
#include "engine/scene/Registry.h"

/// Returns the description of the type T: its name and its members, for example.
///
/// For a large record, this function should be compiled only once. Write
/// `extern template const Type& TypeOf<UnitSkill>();` in the header of the record, and the same line without `extern`
/// in the source file.
template <class T>
const Type& TypeOf();

/// Returns the name of a class or enumeration without its namespace and enclosing classes: "Condition".
std::string PlainName(const std::type_info& type);

template <class T>
void CopyValue(const void* from, void* to) {
    *static_cast<T*>(to) = *static_cast<const T*>(from);
}

/// Finds the type of a member of a class. `Pointer` is the type of a pointer to this member. The constant `GET` points
/// to the function that returns the description of the member's type.
template <class Pointer>
struct PointedType;
template <class T, class M>
struct PointedType<M T::*const> {
    static constexpr Type::Getter GET = &TypeOf<std::remove_const_t<M>>;
};
#define DESCRIBED_MEMBER(D) \
    { D::name, __builtin_bit_cast(std::ptrdiff_t, D::pointer), PointedType<decltype(D::pointer)>::GET }

/// Creates the description of the type T. This general template is for records with a `DESCRIBE` list. Other types have
/// specialisations, most of them below.
template <class T>
struct TypeFactory {
    static constexpr bool KNOWN = boost::describe::has_describe_members<T>::value;

    template <class B>
    static void AddBase(std::vector<RecordType::Base>& bases) {
        if constexpr (boost::describe::has_describe_members<B>::value) {
            T* probe = reinterpret_cast<T*>(0x10000);
            bases.push_back(
                {&TypeOf<B>, reinterpret_cast<char*>(static_cast<B*>(probe)) - reinterpret_cast<char*>(probe)});
        }
    }
    template <template <class...> class L, class... D>
    static std::vector<RecordType::Base> Bases(L<D...>) {
        std::vector<RecordType::Base> bases;
        (AddBase<typename D::type>(bases), ...);
        return bases;
    }

    template <template <class...> class L, class... D>
    static const Type* Make(L<D...>) {
        static const Member::Described members[] = {DESCRIBED_MEMBER(D)..., {}};
        return new RecordType(PlainName(typeid(T)), &CopyValue<T>,
                              Bases(boost::describe::describe_bases<T, boost::describe::mod_any_access>()), members,
                              sizeof...(D));
    }
    static const Type* Make() {
        static_assert(KNOWN,
                      "a described member is a number, text, place, colour, date, ENUM, DESCRIBEd record, "
                      "vector, optional, shared_ptr, dictionary, Ref or Registry");
        return Make(boost::describe::describe_members<T, boost::describe::mod_any_access>());
    }
};

template <class T>
concept Elementary = std::is_same_v<T, bool> || std::is_same_v<T, int> || std::is_same_v<T, std::uint32_t> ||
    std::is_same_v<T, std::int64_t> || std::is_same_v<T, std::uint64_t> || std::is_same_v<T, float> ||
    std::is_same_v<T, double> || std::is_same_v<T, std::string> || std::is_same_v<T, vec2> || std::is_same_v<T, vec3> ||
    std::is_same_v<T, Color> || std::is_same_v<T, Rect> || std::is_same_v<T, DateTime> ||
    std::is_same_v<T, LayerMask> || std::is_same_v<T, Flag>;
template <Elementary T>
struct TypeFactory<T> {
    static constexpr bool KNOWN = true;
    static const Type* Make();  // defined in Type.cpp
};

template <class T>
requires std::is_enum_v<T>
struct TypeFactory<T> {
    static constexpr bool KNOWN = true;
    template <template <class...> class L, class... D>
    static std::vector<EnumType::Name> Names(L<D...>) {
        return {{D::name, static_cast<int>(D::value)}...};
    }
    static const Type* Make() {
        static_assert(boost::describe::has_describe_enumerators<T>::value,
                      "declare the enumeration with ENUM or NESTED_ENUM");
        return new EnumType(XML_NAME<T> ? XML_NAME<T> : PlainName(typeid(T)), &CopyValue<T>,
                            Names(boost::describe::describe_enumerators<T>()), sizeof(T));
    }
};

template <class T>
struct TypeFactory<std::vector<T>> {
    static constexpr bool KNOWN = true;
    struct VectorType final : ListType {
        VectorType() : ListType(&TypeOf<T>, &CopyValue<std::vector<T>>) {}
        void Each(const void* list, const std::function<void(void*)>& visit) const override {
            for (auto&& item : *static_cast<std::vector<T>*>(const_cast<void*>(list))) {
                if constexpr (std::is_same_v<T, bool>) {
                    bool value = item;
                    visit(&value);
                } else {
                    visit(&item);
                }
            }
        }
        void Add(void* list, const std::function<bool(void*)>& fill) const override {
            T item{};
            if (fill(&item)) static_cast<std::vector<T>*>(list)->push_back(std::move(item));
        }
        void Clear(void* list) const override { static_cast<std::vector<T>*>(list)->clear(); }
    };
    static const Type* Make() { return new VectorType; }
};

template <class T>
struct TypeFactory<std::optional<T>> {
    static constexpr bool KNOWN = true;
    struct StdOptionalType final : OptionalType {
        StdOptionalType() : OptionalType(&TypeOf<T>, &CopyValue<std::optional<T>>) {}
        static std::optional<T>& Cast(const void* value) {
            return *static_cast<std::optional<T>*>(const_cast<void*>(value));
        }
        void* Get(const void* optional) const override { return Cast(optional) ? &*Cast(optional) : nullptr; }
        void* GetOrMake(void* optional) const override {
            return Cast(optional) ? &*Cast(optional) : &Cast(optional).emplace();
        }
        void Clear(void* optional) const override { Cast(optional).reset(); }
    };
    static const Type* Make() { return new StdOptionalType; }
};

/// Describes `Unread<T>`. A member has this type if files may set it, but the game does not use it yet. In files, its
/// value is written like a value of type T.
template <class T>
struct TypeFactory<Unread<T>> {
    static constexpr bool KNOWN = true;
    struct UnreadType final : OptionalType {
        UnreadType() : OptionalType(&TypeOf<T>, &CopyValue<Unread<T>>) {}
        void* Get(const void* unread) const override {
            return &static_cast<Unread<T>*>(const_cast<void*>(unread))->value;
        }
        void* GetOrMake(void* unread) const override { return Get(unread); }
        void Clear(void* unread) const override { *static_cast<Unread<T>*>(unread) = {}; }
        bool IsUsedByGame() const override { return false; }
    };
    static const Type* Make() { return new UnreadType; }
};

/// Describes a member that points to a record. When an object with such a member is copied, the new object gets its own
/// copy of the record. But if the record is const, both objects share it.
template <class T>
struct TypeFactory<std::shared_ptr<T>> {
    static constexpr bool KNOWN = true;
    struct SharedType final : OptionalType {
        using Value = std::remove_const_t<T>;
        SharedType() : OptionalType(&TypeOf<Value>, &CopyValue<std::shared_ptr<T>>) {}
        static std::shared_ptr<T>& Cast(const void* pointer) {
            return *static_cast<std::shared_ptr<T>*>(const_cast<void*>(pointer));
        }
        void* Get(const void* optional) const override { return const_cast<Value*>(Cast(optional).get()); }
        void* GetOrMake(void* optional) const override {
            if (!Cast(optional)) Cast(optional) = std::make_shared<Value>();
            return Get(optional);
        }
        void Clear(void* optional) const override { Cast(optional).reset(); }
        bool NeedsOwnValueAfterCopy() const override { return !std::is_const_v<T>; }
        bool MakeOwnValue(void* optional, Copies& copies) const override {
            if constexpr (!std::is_const_v<T>) {
                const void* original = Cast(optional).get();
                if (auto existingCopy = copies.Of(original)) {
                    Cast(optional) = std::static_pointer_cast<T>(existingCopy);
                    return false;
                }
                Cast(optional) = std::make_shared<T>(*Cast(optional));
                copies.Add(original, Cast(optional));
            }
            return true;
        }
    };
    static const Type* Make() { return new SharedType; }
};

template <class K, class V>
struct TypeFactory<SerializableDictionary<K, V>> {
    static constexpr bool KNOWN = true;
    using Dictionary = SerializableDictionary<K, V>;
    struct PairsType final : DictionaryType {
        PairsType() : DictionaryType(&TypeOf<K>, &TypeOf<V>, &CopyValue<Dictionary>) {}
        static Dictionary& Cast(const void* dictionary) {
            return *static_cast<Dictionary*>(const_cast<void*>(dictionary));
        }
        void Each(const void* dictionary, const Visit& visit) const override {
            for (auto& [key, value] : Cast(dictionary)) visit(const_cast<K*>(&key), &value);
        }
        bool Add(void* dictionary, const Fill& fill) const override {
            K key{};
            V value{};
            return !fill(&key, &value) || Cast(dictionary).Add(std::move(key), std::move(value));
        }
        void Clear(void* dictionary) const override { Cast(dictionary).Clear(); }
    };
    static const Type* Make() { return new PairsType; }
};

template <class T>
struct TypeFactory<Ref<T>> {
    static constexpr bool KNOWN = true;
    struct RefType final : ReferenceType {
        RefType() : ReferenceType(PlainName(typeid(T)), &CopyValue<Ref<T>>) {}
        Referable* Get(const void* reference) const override {
            T* target = static_cast<const Ref<T>*>(reference)->Get();
            if constexpr (std::is_convertible_v<T*, Referable*>)
                return target;
            else
                return dynamic_cast<Referable*>(target);
        }
        bool PointTo(void* reference, Referable* to) const override {
            T* match = dynamic_cast<T*>(to);
            if constexpr (!std::is_same_v<T, Object>) {
                if (auto* object = match ? nullptr : dynamic_cast<Object*>(to)) match = object->template Get<T>();
            }
            *static_cast<Ref<T>*>(reference) = match;
            return match;
        }
    };
    static const Type* Make() { return new RefType; }
};

/// Describes a Registry, a list of objects that exist at the moment. A Registry is never copied or read from a file.
/// When it is converted to text, the text is the number of its objects.
template <class T>
struct TypeFactory<Registry<T>> {
    static constexpr bool KNOWN = true;
    struct CountType final : PlainType {
        CountType() : PlainType("Registry", [](const void*, void*) {}) {}
        std::string ToText(const void* value) const override {
            return std::to_string(static_cast<const Registry<T>*>(value)->Count());
        }
        bool FromText(std::string_view, void*) const override { return false; }
    };
    static const Type* Make() { return new CountType; }
};

template <class T>
const Type& TypeOf() {
    static const Type* type = TypeFactory<T>::Make();
    return *type;
}

/// Whether `TypeOf` supports the type T. Does not check the types of the items in a list or dictionary.
template <class T>
constexpr bool IsTypeSupported() {
    if constexpr (Elementary<T> || std::is_class_v<T> || std::is_enum_v<T>)
        return TypeFactory<T>::KNOWN;
    else
        return false;
}

/// Converts a value to one line of text: "Knight", "0 0 -1". The value may have any type that `TypeOf` supports.
template <class T>
std::string ToText(const T& value) {
    return TypeOf<T>().AsText(&value);
}
/// Reads a value from a text: `FromText<ClassType>("Knight")`. Returns nullopt if the text does not fit.
template <class T>
std::optional<T> FromText(std::string_view text) {
    T value{};
    return TypeOf<T>().Read(text, &value) ? std::optional<T>(std::move(value)) : std::nullopt;
}
