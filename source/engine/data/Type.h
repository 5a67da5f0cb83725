#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Argument.h"

class Copies;

/// Describes a C++ type, so that the engine can read, write and copy its values without knowing the type itself.
/// `TypeOf<T>()` returns the description of T.
class Type {
public:
    enum class Form : std::uint8_t { Plain, Record, List, Dictionary, Optional, Reference };
    using Getter = const Type& (*)();
    using Copy = void (*)(const void* from, void* to);
    /// A function that finds an object or behaviour by its path. Returns null if there is none.
    using Finder = std::function<Referable*(std::string_view path)>;

    const Form form;
    /// The name of the type: "string", "Tip", "PlayerClassType". In an XML file, a list of tips consists of `<Tip>`
    /// elements.
    const std::string name;
    const Copy copy;

    virtual ~Type() = default;
    Type(const Type&) = delete;
    Type& operator=(const Type&) = delete;

    /// Returns the value as one line of text: "5", "0 0 -1", "Attack, Attack 2". Returns "" for null references and
    /// missing values.
    std::string AsText(const void* value) const;
    /// Sets the value from one line of text: "5", "0 0 -1", "Attack, Attack 2". Returns false if the text does not fit
    /// this type. Dictionaries cannot be read in this way. `findObject` is only needed for references: it finds an
    /// object by the path in the text.
    bool Read(std::string_view text, void* value, const Finder& findObject = nullptr) const;
    /// Sets the value from the argument of a function that is called by its name. Converts numbers and texts if
    /// necessary. Returns false if the argument does not fit this type.
    bool AssignArgument(const Argument& argument, void* value) const;
    /// Returns false for members of type `Unread`: files may contain them, but the game ignores them.
    virtual bool IsUsedByGame() const { return true; }
    /// Call this for the new value after copying. If the value refers to an object that has a copy in `copies`, it then
    /// refers to that copy. Records that the value shares with the original through a `shared_ptr` are copied, unless
    /// they are const.
    void RedirectToCopies(void* value, Copies& copies) const;

protected:
    Type(Form form, std::string name, Copy copy) : form(form), name(std::move(name)), copy(copy) {}

private:
    /// Whether values of this type can refer to objects or share records with other values.
    bool HoldsReferences() const;
    mutable std::int8_t holdsReferences_ = -1;  // the stored result of `HoldsReferences`; -1 if it is not known yet
};

/// Describes a type whose values are a single text in files: a number, a name, a date.
struct PlainType : Type {
    PlainType(std::string name, Copy copy) : Type(Form::Plain, std::move(name), copy) {}
    virtual std::string ToText(const void* value) const = 0;
    virtual bool FromText(std::string_view text, void* value) const = 0;
    virtual bool FromNumber(double, void*) const { return false; }
    virtual bool IsUnquotedInJson() const { return false; }
};

struct EnumType final : PlainType {
    struct Name {
        const char* name;
        int number;
    };
    EnumType(std::string name, Copy copy, std::vector<Name> names, std::size_t size)
        : PlainType(std::move(name), copy), names(std::move(names)), size(size) {}
    std::string ToText(const void* value) const override;
    bool FromText(std::string_view text, void* value) const override;
    bool FromNumber(double number, void* value) const override;

    const std::vector<Name> names;
    const std::size_t size;
};

/// Describes a member variable of a struct or class.
struct Member {
    /// What the macro `DESCRIBE` tells about one member of a class. The macro lists the members that can be used by
    /// their names, for example in files.
    struct Described {
        const char* name;
        std::ptrdiff_t offset;
        Type::Getter type;
    };

    std::string_view name;  // the name in files: "speed" for a private member `speed_`
    std::ptrdiff_t offset = 0;
    Type::Getter type;
    /// The address of a static member, or null for any other member. Static members are neither copied nor read from
    /// files.
    void* staticAddress = nullptr;

    Member(const Described& described);
    /// Returns the address of this member in a record or behaviour.
    void* AddressIn(const void* owner) const {
        return staticAddress ? staticAddress : static_cast<char*>(const_cast<void*>(owner)) + offset;
    }
};

/// Returns the member with this name, or null. If a base class has a member of the same name, returns that of the
/// derived class.
const Member* FindMember(const std::vector<Member>& members, std::string_view name);

struct RecordType final : Type {
    struct Base {
        Getter type;
        std::ptrdiff_t offset;
    };
    RecordType(std::string name, Copy copy, const std::vector<Base>& bases, const Member::Described* own,
               std::size_t count);

    std::vector<Member> members;  // first the members of the base classes, then those of the record itself
};

struct ListType : Type {
    ListType(Getter item, Copy copy) : Type(Form::List, "ArrayOf" + item().name, copy), itemType(item) {}
    virtual void Each(const void* list, const std::function<void(void* item)>& visit) const = 0;
    /// Creates an item, lets `fill` set its value, and adds it to the list. Adds nothing if `fill` returns false.
    virtual void Add(void* list, const std::function<bool(void* item)>& fill) const = 0;
    virtual void Clear(void* list) const = 0;

    const Getter itemType;
};

struct DictionaryType : Type {
    using Visit = std::function<void(void* key, void* value)>;
    using Fill = std::function<bool(void* key, void* value)>;
    DictionaryType(Getter key, Getter value, Copy copy)
        : Type(Form::Dictionary, "dictionary", copy), keyType(key), valueType(value) {}
    virtual void Each(const void* dictionary, const Visit& visit) const = 0;
    /// Adds a pair to the dictionary. `fill` sets its key and value, and can return false to add nothing. `Add` returns
    /// false only if the key exists already.
    virtual bool Add(void* dictionary, const Fill& fill) const = 0;
    virtual void Clear(void* dictionary) const = 0;

    const Getter keyType, valueType;
};

/// Describes a type whose value may be missing: `optional`, `shared_ptr` or `Unread`.
struct OptionalType : Type {
    OptionalType(Getter inner, Copy copy) : Type(Form::Optional, inner().name, copy), valueType(inner) {}
    /// Returns the address of the value, or null if the value is missing.
    virtual void* Get(const void* optional) const = 0;
    virtual void* GetOrMake(void* optional) const = 0;
    virtual void Clear(void* optional) const = 0;
    /// Whether `MakeOwnValue` must give a new copy a value of its own. This is true for a `shared_ptr` to a value that
    /// can change, because a copied `shared_ptr` still points to the value of the original.
    virtual bool NeedsOwnValueAfterCopy() const { return false; }
    /// Call this for a new copy. If the copy still shares its value with the original, the value is copied, too.
    /// Returns false if `copies` already contained a copy of the value, which is then used.
    virtual bool MakeOwnValue(void* /*optional*/, Copies& /*copies*/) const { return true; }

    const Getter valueType;
};

struct ReferenceType : Type {
    ReferenceType(std::string name, Copy copy) : Type(Form::Reference, std::move(name), copy) {}
    virtual Referable* Get(const void* reference) const = 0;
    /// Makes the reference refer to `target`, an object or behaviour. If `target` is an object, but the reference
    /// needs a behaviour, uses a fitting behaviour of this object. If nothing fits, sets the reference to null and
    /// returns false.
    virtual bool PointTo(void* reference, Referable* target) const = 0;
};
