#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Argument.h"

class Copies;

/// Describes a C++ type, so that the engine can read, write and copy its values. XML, JSON, templates, calls of
/// functions by their name and the developer overlay all use this description. `TypeOf<T>()` in TypeOf.h returns it.
class Type {
public:
    enum class Form : std::uint8_t { Plain, Record, List, Dictionary, Maybe, Reference };
    using Getter = const Type& (*)();
    using Copy = void (*)(const void* from, void* to);
    /// Finds the object or behaviour that a path in a file leads to. Returns null if there is none.
    using Finder = std::function<Referable*(std::string_view path)>;

    const Form form;
    /// The name of list items of this type in files: "string", "Tip", "PlayerClassType".
    const std::string name;
    const Copy copy;

    virtual ~Type() = default;
    Type(const Type&) = delete;
    Type& operator=(const Type&) = delete;

    /// Returns the value as one line of text: "5", "0 0 -1", "Attack, Attack 2". Null references and missing values
    /// give "".
    std::string AsText(const void* value) const;
    /// Sets the value from a text in the form that `AsText` returns. The last members of a record may be left out.
    /// Returns false if the text does not fit, and always for dictionaries.
    bool Read(std::string_view text, void* value, const Finder& findObject = nullptr) const;
    /// Sets the value from the argument of a function that is called by its name. Returns false if the argument does
    /// not fit this type.
    bool AssignArgument(const Argument& argument, void* value) const;
    /// False for members of type `Unread`, which files may contain but the game ignores.
    virtual bool IsUsedByGame() const { return true; }
    /// Completes a copied value whose original referred to objects that have been copied, too: the value then refers to
    /// their copies. Records that a `shared_ptr` points to are copied here.
    void RedirectToCopies(void* value, Copies& copies) const;

protected:
    Type(Form form, std::string name, Copy copy) : form(form), name(std::move(name)), copy(copy) {}

private:
    bool HoldsReferences() const;
    mutable std::int8_t holdsReferences_ = -1;  // -1: not known yet
};

/// A value that is a single text in files: a number, a name, a date.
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

/// A member of a record or of a behaviour.
struct Member {
    /// A member as `DESCRIBE` lists it.
    struct Described {
        const char* name;
        std::ptrdiff_t offset;
        Type::Getter type;
    };

    std::string_view name;  // a private `speed_` is called "speed"
    std::ptrdiff_t offset = 0;
    Type::Getter type;
    /// Null, or the address of a static member, which is neither copied nor read from files.
    void* staticAddress = nullptr;

    Member(const Described& described);
    /// Returns the address of this member in a record or behaviour.
    void* AddressIn(const void* owner) const {
        return staticAddress ? staticAddress : static_cast<char*>(const_cast<void*>(owner)) + offset;
    }
};

/// Returns the member with this name, or null. Searches the class itself before its bases.
const Member* FindMember(const std::vector<Member>& members, std::string_view name);

struct RecordType final : Type {
    struct Base {
        Getter type;
        std::ptrdiff_t offset;
    };
    RecordType(std::string name, Copy copy, const std::vector<Base>& bases, const Member::Described* own,
               std::size_t count);

    std::vector<Member> members;  // those of the bases first
};

struct ListType : Type {
    ListType(Getter item, Copy copy) : Type(Form::List, "ArrayOf" + item().name, copy), item(item) {}
    virtual void Each(const void* list, const std::function<void(void* item)>& visit) const = 0;
    /// Adds an item whose value `fill` sets. Adds nothing if `fill` returns false.
    virtual void Add(void* list, const std::function<bool(void* item)>& fill) const = 0;
    virtual void Clear(void* list) const = 0;

    const Getter item;
};

struct DictionaryType : Type {
    using Visit = std::function<void(void* key, void* value)>;
    using Fill = std::function<bool(void* key, void* value)>;
    DictionaryType(Getter key, Getter value, Copy copy)
        : Type(Form::Dictionary, "dictionary", copy), key(key), value(value) {}
    virtual void Each(const void* dictionary, const Visit& visit) const = 0;
    /// Adds a pair whose key and value `fill` sets. Adds nothing if `fill` returns false. Returns false if the key
    /// exists already.
    virtual bool Add(void* dictionary, const Fill& fill) const = 0;
    virtual void Clear(void* dictionary) const = 0;

    const Getter key, value;
};

/// A value that may be missing, such as an `optional`.
struct MaybeType : Type {
    MaybeType(Getter inner, Copy copy) : Type(Form::Maybe, inner().name, copy), inner(inner) {}
    /// Returns null if the value is missing.
    virtual void* Get(const void* maybe) const = 0;
    virtual void* GetOrMake(void* maybe) const = 0;
    virtual void Clear(void* maybe) const = 0;
    /// Whether copying this member does not copy its value, as with a `shared_ptr`.
    virtual bool SharesValueWithCopy() const { return false; }
    /// Gives a copied member a value that it does not share with the original. Returns false if that value has already
    /// been copied for another member.
    virtual bool MakeOwnValue(void*, Copies&) const { return true; }

    const Getter inner;
};

struct ReferenceType : Type {
    ReferenceType(std::string name, Copy copy) : Type(Form::Reference, std::move(name), copy) {}
    virtual Referable* Get(const void* reference) const = 0;
    /// Sets the reference to an object or behaviour. A reference to a behaviour also accepts an object, and then refers
    /// to the object's behaviour of the right class. Returns false if there is none.
    virtual bool PointTo(void* reference, Referable* target) const = 0;
};
