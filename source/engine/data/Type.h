#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Argument.h"

class Copies;

/// What the engine can do with the values of one C++ type. XML, JSON, templates, calls by name and the developer
/// overlay all walk over these, so that each type is explained to them once: `TypeOf<T>()`, in TypeOf.h.
class Type {
public:
    enum class Form : std::uint8_t { Plain, Record, List, Dictionary, Maybe, Reference };
    using Getter = const Type& (*)();
    using Copy = void (*)(const void* from, void* to);
    /// Finds what a text in a reference's place stands for.
    using Finder = std::function<Referable*(std::string_view path)>;

    const Form form;
    /// What an item of a list is called: "string", "Tip", "PlayerClassType".
    const std::string name;
    const Copy copy;

    virtual ~Type() = default;
    Type(const Type&) = delete;
    Type& operator=(const Type&) = delete;

    /// The value in one line: "5", "0 0 -1", "Attack, Attack 2". None and missing are empty.
    std::string Show(const void* value) const;
    /// Takes what `Show` tells; of a record the last members may be left out. False if the text does not fit.
    bool Read(std::string_view text, void* value, const Finder& find = nullptr) const;
    /// Takes what travelled with a call by name. False if it cannot be understood as this type.
    bool Take(const Argument& argument, void* value) const;
    /// False for what nobody would notice in content.
    virtual bool IsRead() const { return true; }
    /// After a copy: what pointed into the originals points to their copies, and no record is shared with them.
    void Detach(void* value, Copies& copies) const;

protected:
    Type(Form form, std::string name, Copy copy) : form(form), name(std::move(name)), copy(copy) {}

private:
    bool MustDetach() const;
    mutable std::int8_t mustDetach_ = -1;  // not known yet
};

/// One text: a number, a name, a date.
struct PlainType : Type {
    PlainType(std::string name, Copy copy) : Type(Form::Plain, std::move(name), copy) {}
    virtual std::string ToText(const void* value) const = 0;
    virtual bool FromText(std::string_view text, void* value) const = 0;
    virtual bool FromNumber(double, void*) const { return false; }
    /// Whether JSON writes it without quotes.
    virtual bool IsBare() const { return false; }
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
    /// As a description lists it.
    struct Described {
        const char* name;
        std::ptrdiff_t offset;
        Type::Getter type;
    };

    std::string_view name;  // a private `speed_` is called "speed"
    std::ptrdiff_t offset = 0;
    Type::Getter type;
    void* fixed = nullptr;  // where a class-level member lies: it is shown, but neither copied nor kept in files

    Member(const Described& described);
    void* In(const void* whole) const { return fixed ? fixed : static_cast<char*>(const_cast<void*>(whole)) + offset; }
};

/// None if there is no such member. A class's own come before those of its bases.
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
    /// Adds an item if it could be filled.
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
    /// Adds a pair if it could be filled. False if the key is there already.
    virtual bool Add(void* dictionary, const Fill& fill) const = 0;
    virtual void Clear(void* dictionary) const = 0;

    const Getter key, value;
};

/// A value that may be missing.
struct MaybeType : Type {
    MaybeType(Getter inner, Copy copy) : Type(Form::Maybe, inner().name, copy), inner(inner) {}
    /// None if it is missing.
    virtual void* Get(const void* maybe) const = 0;
    virtual void* GetOrMake(void* maybe) const = 0;
    virtual void Clear(void* maybe) const = 0;
    /// Whether copies would share the value, and how a copy gets its own. False if it has one from the same copying.
    virtual bool Shares() const { return false; }
    virtual bool MakeOwn(void*, Copies&) const { return true; }

    const Getter inner;
};

struct ReferenceType : Type {
    ReferenceType(std::string name, Copy copy) : Type(Form::Reference, std::move(name), copy) {}
    virtual Referable* Get(const void* reference) const = 0;
    /// Leads to the object or behaviour, or to the object's behaviour of the right class. False if it has none.
    virtual bool Lead(void* reference, Referable* to) const = 0;
};
