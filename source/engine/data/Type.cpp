#include "engine/data/Type.h"

#include <boost/core/demangle.hpp>
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>

#include "engine/data/Copies.h"
#include "engine/data/Text.h"
#include "engine/data/TypeOf.h"
#include "engine/scene/Scene.h"

namespace {

template <class N>
std::string NumberAsText(N number) {
    char text[64];
    return {text, std::to_chars(text, text + sizeof(text), number).ptr};
}

/// Reads a number. If the text is anything else, returns false and leaves `number` as it is.
template <class N>
bool ParseNumber(std::string_view text, N& number) {
    text = Text::Trim(text);
    if (text.starts_with('+')) text.remove_prefix(1);  // from_chars does not accept a plus sign
    N parsed{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), parsed);
    if (error != std::errc() || end != text.data() + text.size()) return false;
    number = parsed;
    return true;
}

template <class N>
constexpr const char* NUMBER_NAME = std::is_same_v<N, int>             ? "int"
                                    : std::is_same_v<N, std::uint32_t> ? "unsignedInt"
                                    : std::is_same_v<N, std::int64_t>  ? "long"
                                    : std::is_same_v<N, std::uint64_t> ? "unsignedLong"
                                    : std::is_same_v<N, float>         ? "float"
                                                                       : "double";

template <class N>
struct NumberType final : PlainType {
    NumberType() : PlainType(NUMBER_NAME<N>, &CopyValue<N>) {}
    std::string ToText(const void* value) const override { return NumberAsText(*static_cast<const N*>(value)); }
    bool FromText(std::string_view text, void* value) const override {
        return ParseNumber(text, *static_cast<N*>(value));
    }
    bool FromNumber(double number, void* value) const override {
        if constexpr (std::is_integral_v<N>) {
            const bool fits = number == std::floor(number) &&  // a whole number in the range of N
                              number >= static_cast<double>(std::numeric_limits<N>::min()) &&
                              number < std::ldexp(1.0, std::numeric_limits<N>::digits);
            if (!fits) return false;
        }
        *static_cast<N*>(value) = static_cast<N>(number);
        return true;
    }
    bool IsUnquotedInJson() const override { return true; }
};

/// For bool and Flag.
template <class B>
struct BoolType final : PlainType {
    BoolType() : PlainType("boolean", &CopyValue<B>) {}
    std::string ToText(const void* value) const override { return *static_cast<const B*>(value) ? "true" : "false"; }
    bool FromText(std::string_view text, void* value) const override {
        text = Text::Trim(text);
        const bool isTrue = text == "true" || text == "1";
        if (!isTrue && text != "false" && text != "0") return false;
        *static_cast<B*>(value) = isTrue;
        return true;
    }
    bool FromNumber(double number, void* value) const override {
        *static_cast<B*>(value) = number != 0;
        return true;
    }
    bool IsUnquotedInJson() const override { return true; }
};

struct StringType final : PlainType {
    StringType() : PlainType("string", &CopyValue<std::string>) {}
    std::string ToText(const void* value) const override { return *static_cast<const std::string*>(value); }
    bool FromText(std::string_view text, void* value) const override {
        *static_cast<std::string*>(value) = text;
        return true;
    }
};

struct DateType final : PlainType {
    DateType() : PlainType("dateTime", &CopyValue<DateTime>) {}
    std::string ToText(const void* value) const override { return static_cast<const DateTime*>(value)->Text(); }
    bool FromText(std::string_view text, void* value) const override {
        const std::optional<DateTime> date = DateTime::From(Text::Trim(text));
        if (date) *static_cast<DateTime*>(value) = *date;
        return date.has_value();
    }
};

struct LayersType final : PlainType {
    LayersType() : PlainType("LayerMask", &CopyValue<LayerMask>) {}
    std::string ToText(const void* value) const override {
        const LayerMask mask = *static_cast<const LayerMask*>(value);
        if (mask == ~0u) return "All";
        std::string text;
        for (std::uint32_t layer = 1; layer != 0; layer <<= 1)
            if (mask.Has(layer)) text += (text.empty() ? "" : ", ") + LayerName(layer);
        return text;
    }
    bool FromText(std::string_view text, void* value) const override {
        LayerMask mask;
        for (const std::string& name : Text::Split(text, ",")) {
            const std::string_view layer = Text::Trim(name);
            mask.bits |= layer == "All" ? ~0u : Layer(layer);
        }
        *static_cast<LayerMask*>(value) = mask;
        return true;
    }
};

/// Creates the description of a record that consists of floats only.
template <class T>
const Type* MakeFloatRecord(const char* name, std::initializer_list<const char*> members) {
    static_assert(sizeof(T) % sizeof(float) == 0);
    std::vector<Member::Described> described;
    for (const char* member : members)
        described.push_back({member, static_cast<std::ptrdiff_t>(described.size() * sizeof(float)), &TypeOf<float>});
    return new RecordType(name, &CopyValue<T>, {}, described.data(), described.size());
}

/// Reads a color: "#FF8000" for red, green and blue, or "#FF800080" with alpha at the end. The caller has checked that
/// the text begins with "#".
bool ParseHexColor(std::string_view text, Color& color) {
    std::uint32_t number = 0;
    const char* const end = text.data() + text.size();
    const bool hasValidLength = text.size() == 7 || text.size() == 9;
    if (!hasValidLength || std::from_chars(text.data() + 1, end, number, /*base=*/16).ptr != end) return false;
    if (text.size() == 7) number = number << 8 | 0xFF;  // opaque
    const auto channel = [&](int shift) { return static_cast<float>(number >> shift & 0xFF) / 255; };
    color = {channel(24), channel(16), channel(8), channel(0)};
    return true;
}

}  // namespace

/// Creates the description of a simple type: a number, a text, a position or a colour, for example. `TypeOf` calls this
/// once for each type, and keeps the result until the game ends.
template <Elementary T>
const Type* TypeFactory<T>::Make() {
    if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, Flag>)
        return new BoolType<T>;
    else if constexpr (std::is_arithmetic_v<T>)
        return new NumberType<T>;
    else if constexpr (std::is_same_v<T, std::string>)
        return new StringType;
    else if constexpr (std::is_same_v<T, DateTime>)
        return new DateType;
    else if constexpr (std::is_same_v<T, LayerMask>)
        return new LayersType;
    else if constexpr (std::is_same_v<T, vec2>)
        return MakeFloatRecord<T>("vec2", {"x", "y"});
    else if constexpr (std::is_same_v<T, vec3>)
        return MakeFloatRecord<T>("vec3", {"x", "y", "z"});
    else if constexpr (std::is_same_v<T, Color>)
        return MakeFloatRecord<T>("Color", {"r", "g", "b", "a"});
    else  // Rect is the only type that is left
        return MakeFloatRecord<T>("Rect", {"x", "y", "width", "height"});
}
template struct TypeFactory<bool>;
template struct TypeFactory<int>;
template struct TypeFactory<std::uint32_t>;
template struct TypeFactory<std::int64_t>;
template struct TypeFactory<std::uint64_t>;
template struct TypeFactory<float>;
template struct TypeFactory<double>;
template struct TypeFactory<std::string>;
template struct TypeFactory<vec2>;
template struct TypeFactory<vec3>;
template struct TypeFactory<Color>;
template struct TypeFactory<Rect>;
template struct TypeFactory<DateTime>;
template struct TypeFactory<LayerMask>;
template struct TypeFactory<Flag>;

std::string PlainName(const std::type_info& type) {
    std::string name = boost::core::demangle(type.name());
    name = name.substr(0, name.find('<'));
    const std::size_t enclosing = name.rfind("::");
    return enclosing == std::string::npos ? name : name.substr(enclosing + 2);
}

// ---- enumerations

std::string EnumType::ToText(const void* value) const {
    int number = 0;
    std::memcpy(&number, value, size);
    for (const Name& candidate : names)
        if (candidate.number == number) return candidate.name;
    return NumberAsText(number);
}

bool EnumType::FromText(std::string_view text, void* value) const {
    text = Text::Trim(text);
    for (const Name& candidate : names)
        if (candidate.name == text) return FromNumber(candidate.number, value);
    return false;
}

bool EnumType::FromNumber(double number, void* value) const {
    const int whole = static_cast<int>(number);
    std::memcpy(value, &whole, size);
    return true;
}

// ---- records

Member::Member(const Described& described) : name(described.name), offset(described.offset), type(described.type) {
    if (name.ends_with('_')) name.remove_suffix(1);
}

/// Creates the description of a record type, such as a struct. `own` is an array with `count` elements: the members
/// that the struct itself declares. The members of its base classes, `bases`, are added here.
RecordType::RecordType(std::string name, Copy copy, const std::vector<Base>& bases, const Member::Described* own,
                       std::size_t count)
    : Type(Form::Record, std::move(name), copy) {
    for (const Base& base : bases) {
        const auto& baseType = static_cast<const RecordType&>(base.type());
        for (Member inherited : baseType.members) {
            inherited.offset += base.offset;  // from the start of the whole struct, not only of the base class
            members.push_back(inherited);
        }
    }
    for (std::size_t i = 0; i < count; ++i) members.emplace_back(own[i]);
}

const Member* FindMember(const std::vector<Member>& members, std::string_view name) {
    for (auto member = members.rbegin(); member != members.rend(); ++member)
        if (member->name == name) return &*member;
    return nullptr;
}

// ---- operations of all types

/// Returns any value as one line of text. Parts of a record are separated by spaces, items of a list by commas.
std::string Type::AsText(const void* value) const {
    std::string text;
    const auto add = [&](const char* separator, const std::string& part) {
        if (!text.empty()) text += separator;
        text += part;
    };
    switch (form) {
        case Form::Plain:
            return static_cast<const PlainType*>(this)->ToText(value);
        case Form::Record:
            for (const Member& member : static_cast<const RecordType*>(this)->members)
                add(" ", member.type().AsText(member.AddressIn(value)));
            return text;
        case Form::List: {
            const auto& list = static_cast<const ListType&>(*this);
            list.Each(value, [&](void* item) { add(", ", list.itemType().AsText(item)); });
            return text;
        }
        case Form::Dictionary: {
            const auto& dictionary = static_cast<const DictionaryType&>(*this);
            dictionary.Each(value, [&](void* key, void* entry) {
                add(", ", dictionary.keyType().AsText(key) + ": " + dictionary.valueType().AsText(entry));
            });
            return text;
        }
        case Form::Optional: {
            const auto& optional = static_cast<const OptionalType&>(*this);
            const void* inner = optional.Get(value);
            return inner ? optional.valueType().AsText(inner) : "";
        }
        case Form::Reference: {
            Referable* target = static_cast<const ReferenceType*>(this)->Get(value);
            if (auto* behaviour = dynamic_cast<Behaviour*>(target)) return behaviour->object->Path();
            auto* object = dynamic_cast<Object*>(target);
            return object ? object->Path() : "";
        }
    }
    return text;
}

/// Sets a value from one line of text. The parts of a record are separated by spaces, the items of a list by commas.
bool Type::Read(std::string_view text, void* value, const Finder& findObject) const {
    switch (form) {
        case Form::Plain:
            return static_cast<const PlainType*>(this)->FromText(text, value);
        case Form::Record: {
            if (this == &TypeOf<Color>() && text.starts_with('#'))
                return ParseHexColor(text, *static_cast<Color*>(value));
            const auto& members = static_cast<const RecordType*>(this)->members;
            const std::vector<std::string> parts = Text::Split(text, " \t\r\n");
            if (parts.empty() || parts.size() > members.size()) return false;
            for (std::size_t i = 0; i < parts.size(); ++i)
                if (!members[i].type().Read(parts[i], members[i].AddressIn(value), findObject)) return false;
            return true;
        }
        case Form::List: {
            const auto& list = static_cast<const ListType&>(*this);
            list.Clear(value);
            bool fits = true;
            for (const std::string& part : Text::Split(text, ","))
                list.Add(value,
                         [&](void* item) { return fits &= list.itemType().Read(Text::Trim(part), item, findObject); });
            return fits;
        }
        case Form::Dictionary:
            return false;
        case Form::Optional: {
            const auto& optional = static_cast<const OptionalType&>(*this);
            return optional.valueType().Read(text, optional.GetOrMake(value), findObject);
        }
        case Form::Reference: {
            const auto& reference = static_cast<const ReferenceType&>(*this);
            if (text.empty()) return reference.PointTo(value, /*target=*/nullptr), true;
            return findObject && reference.PointTo(value, findObject(text));
        }
    }
    return false;
}

/// Sets a value from an argument. Converts texts and numbers if necessary. Returns false if the argument does not fit.
bool Type::AssignArgument(const Argument& argument, void* value) const {
    if (form == Form::Reference) {  // a null argument is allowed, and makes the reference null
        const auto& reference = static_cast<const ReferenceType&>(*this);
        if (auto* object = argument.As<Ref<Object>>()) return reference.PointTo(value, *object) || !*object;
        if (auto* behaviour = argument.As<Ref<Behaviour>>()) {
            if (reference.PointTo(value, *behaviour) || !*behaviour) return true;
            return reference.PointTo(value, (*behaviour)->object);  // another behaviour of the same object may fit
        }
    }
    if (auto* text = argument.As<std::string>())
        return Read(*text, value, [](std::string_view path) { return Scene::Find(path); });
    if (auto* position = argument.As<vec3>()) {
        if (this != &TypeOf<vec3>()) return false;
        *static_cast<vec3*>(value) = *position;
        return true;
    }

    // The argument is a bool or a number. It fits bools, numbers, enumerations and texts.
    double number;
    std::string text;
    if (auto* boolean = argument.As<bool>()) {
        number = *boolean;
        text = *boolean ? "true" : "false";
    } else if (auto* integer = argument.As<int>()) {
        number = *integer;
        text = NumberAsText(*integer);
    } else if (auto* decimal = argument.As<float>()) {
        number = static_cast<double>(*decimal);
        text = NumberAsText(*decimal);
    } else {
        return false;
    }
    if (form != Form::Plain) return false;
    const auto& plain = static_cast<const PlainType&>(*this);
    const bool isText = this == &TypeOf<std::string>();
    return isText ? plain.FromText(text, value) : plain.FromNumber(number, value);
}

/// Returns true if a copied value of this type can still refer to something that belongs to the original: to an object,
/// or to a record behind a `shared_ptr`. `RedirectToCopies` must then correct the copy.
bool Type::HoldsReferences() const {
    // The answer is stored: 1 means true, 0 means false, and -1 means that the answer is not known yet.
    if (holdsReferences_ >= 0) return holdsReferences_ == 1;

    // A record can contain a list of records of the same type. This function then calls itself for the same type again.
    // To end this, the stored answer is true for now. If that is wrong, `RedirectToCopies` only does needless work.
    holdsReferences_ = 1;

    // Search all types of which this type consists.
    bool foundReference = false;
    switch (form) {
        case Form::Plain:
            break;
        case Form::Record:
            for (const Member& member : static_cast<const RecordType*>(this)->members)
                foundReference |= member.type().HoldsReferences();
            break;
        case Form::List:
            foundReference = static_cast<const ListType*>(this)->itemType().HoldsReferences();
            break;
        case Form::Dictionary:
            foundReference = static_cast<const DictionaryType*>(this)->valueType().HoldsReferences();
            break;
        case Form::Optional: {
            const auto& optional = static_cast<const OptionalType&>(*this);
            const bool isSharedPointer = optional.NeedsOwnValueAfterCopy();  // the copy points to the same record
            foundReference = isSharedPointer || optional.valueType().HoldsReferences();
            break;
        }
        case Form::Reference:
            foundReference = true;
            break;
    }
    holdsReferences_ = foundReference;
    return foundReference;
}

/// Called after a value has been copied. Wherever the copied value refers to an object that was copied, too, makes it
/// refer to the copy of that object. Also copies the records that the value still shares with the original.
void Type::RedirectToCopies(void* value, Copies& copies) const {
    if (!HoldsReferences()) return;
    switch (form) {
        case Form::Plain:
            break;
        case Form::Record:
            for (const Member& member : static_cast<const RecordType*>(this)->members)
                member.type().RedirectToCopies(member.AddressIn(value), copies);
            break;
        case Form::List: {
            const auto& list = static_cast<const ListType&>(*this);
            list.Each(value, [&](void* item) { list.itemType().RedirectToCopies(item, copies); });
            break;
        }
        case Form::Dictionary: {
            const auto& dictionary = static_cast<const DictionaryType&>(*this);
            dictionary.Each(value, [&](void*, void* entry) { dictionary.valueType().RedirectToCopies(entry, copies); });
            break;
        }
        case Form::Optional: {
            const auto& optional = static_cast<const OptionalType&>(*this);
            const bool isMissing = !optional.Get(value);
            if (isMissing) break;
            // A copied `shared_ptr` still points to the original's record. `MakeOwnValue` copies this record, too. The
            // result is false if the record was already copied for another member: that copy needs no second visit.
            const bool needsVisit = optional.MakeOwnValue(value, copies);
            if (needsVisit) optional.valueType().RedirectToCopies(optional.Get(value), copies);
            break;
        }
        case Form::Reference: {
            const auto& reference = static_cast<const ReferenceType&>(*this);
            if (Referable* targetCopy = copies.Of(reference.Get(value))) reference.PointTo(value, targetCopy);
            break;
        }
    }
}
