#include "engine/data/ClassTable.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <typeindex>
#include <unordered_map>

#include "engine/data/Copies.h"
#include "engine/data/Log.h"
#include "engine/data/TypeOf.h"

namespace {
struct Entry {
    ClassTable table;
    ClassTable::Build build;
    bool isBuilt = false;
};

/// Filled during static initialisation, so it must be created on first use.
struct RegisteredClasses {
    std::map<std::string, Entry, std::less<>> byName;
    std::unordered_map<std::type_index, Entry*> byType;
};
RegisteredClasses& Classes() {
    static auto* classes = new RegisteredClasses;
    return *classes;
}

/// Returns the table of a class. It is built on first use.
const ClassTable* BuiltTable(Entry& entry) {
    if (!entry.isBuilt) {
        entry.isBuilt = true;
        entry.build(entry.table);
    }
    return &entry.table;
}

/// Returns a part of a value as text. Each word of the path names a member or an item, or is "size" for the size of a
/// list: "spawns.0.name", "spawns.size". Returns nullopt if there is no such part.
std::optional<std::string> PartAsText(const Type& type, const void* value, std::string_view path) {
    if (path.empty()) return type.AsText(value);
    const std::string_view first = path.substr(0, path.find('.'));
    const std::string_view rest = path.substr(std::min(first.size() + 1, path.size()));
    switch (type.form) {
        case Type::Form::Record: {
            const Member* member = FindMember(static_cast<const RecordType&>(type).members, first);
            return member ? PartAsText(member->type(), member->AddressIn(value), rest) : std::nullopt;
        }
        case Type::Form::Optional: {
            const auto& optional = static_cast<const OptionalType&>(type);
            const void* inner = optional.Get(value);
            return inner ? PartAsText(optional.valueType(), inner, path) : std::nullopt;
        }
        case Type::Form::List: {
            const auto& list = static_cast<const ListType&>(type);
            std::size_t wantedIndex = 0, size = 0;
            const bool isIndex = std::from_chars(first.begin(), first.end(), wantedIndex).ptr == first.end();
            std::optional<std::string> part;
            list.Each(value, [&](void* item) {
                if (size++ == wantedIndex && isIndex) part = PartAsText(list.itemType(), item, rest);
            });
            return first == "size" ? std::to_string(size) : part;
        }
        case Type::Form::Dictionary: {
            const auto& dictionary = static_cast<const DictionaryType&>(type);
            std::size_t size = 0;
            std::optional<std::string> part;
            dictionary.Each(value, [&](void* key, void* entry) {
                ++size;
                if (dictionary.keyType().AsText(key) == first) part = PartAsText(dictionary.valueType(), entry, rest);
            });
            return first == "size" ? std::to_string(size) : part;
        }
        default:
            return {};
    }
}
}  // namespace

/// Registers a class under its name without namespaces and enclosing classes. Always returns true, because
/// `DESCRIBED_BEHAVIOUR` initialises a static variable with the result.
bool ClassTable::Register(const char* name, const std::type_info& type, Build build) {
    std::string_view plainName = name;
    if (const std::size_t lastColon = plainName.rfind(':'); lastColon != plainName.npos)
        plainName.remove_prefix(lastColon + 1);
    Entry& entry = Classes().byName[std::string(plainName)];
    if (entry.build) throw std::logic_error("two behaviours are called " + std::string(plainName));
    entry.table.name = plainName;
    entry.table.type = &type;
    entry.build = build;  // fills the table on first use
    Classes().byType[type] = &entry;
    return true;
}

void ClassTable::AddBase(const std::type_info& base) {
    const ClassTable* table = Of(base);
    if (!table) throw std::logic_error(PlainName(base) + " is described, but lacks its DESCRIBED_BEHAVIOUR");
    bases.push_back(table);
    members.insert(members.begin(), table->members.begin(), table->members.end());
    operations.insert(operations.end(), table->operations.begin(), table->operations.end());
}

bool ClassTable::Is(const ClassTable& other) const {
    return this == &other || std::any_of(bases.begin(), bases.end(), [&](auto* base) { return base->Is(other); });
}

bool ClassTable::HasOperation(std::string_view operationName) const {
    return std::any_of(operations.begin(), operations.end(),
                       [&](auto& candidate) { return candidate.name == operationName; });
}

const ClassTable* ClassTable::Named(std::string_view name) {
    auto found = Classes().byName.find(name);
    return found == Classes().byName.end() ? nullptr : BuiltTable(found->second);
}

const ClassTable* ClassTable::Of(const std::type_info& type) {
    auto found = Classes().byType.find(type);
    return found == Classes().byType.end() ? nullptr : BuiltTable(*found->second);
}

std::vector<const ClassTable*> ClassTable::All() {
    std::vector<const ClassTable*> all;
    for (auto& [name, entry] : Classes().byName) all.push_back(BuiltTable(entry));
    return all;
}

/// Calls the operation with this name that accepts the argument, or else the one without a parameter. Returns false if
/// there is neither.
bool ClassTable::Call(Behaviour& behaviour, std::string_view operationName, const Argument& argument) {
    if (!behaviour.Table()) return false;  // its class has no `DESCRIBE` list
    const Operation* withoutParameter = nullptr;
    bool isNameKnown = false;
    for (const Operation& candidate : behaviour.Table()->operations) {
        if (candidate.name != operationName) continue;
        isNameKnown = true;
        if (!candidate.signature->takesArgument) {
            if (!withoutParameter) withoutParameter = &candidate;
            continue;
        }
        const bool wasCalled = !argument.IsNone() && candidate.signature->call(behaviour, candidate.pointer, argument);
        if (wasCalled) return true;
    }

    if (withoutParameter) return withoutParameter->signature->call(behaviour, withoutParameter->pointer, argument);
    if (isNameKnown)
        Log::Warning("{}.{} was called with an argument that does not fit", behaviour.Table()->name, operationName);
    return false;
}

/// Returns a value of the behaviour as text. The path names a member, a part of a member ("spawns.0.name"), or an
/// operation, whose result is returned.
std::optional<std::string> ClassTable::MemberAsText(const Behaviour& behaviour, std::string_view path) {
    if (path == "enabled") return behaviour.Enabled() ? "true" : "false";  // every behaviour has this
    if (!behaviour.Table()) return {};
    const std::string_view memberName = path.substr(0, path.find('.'));
    const std::string_view pathInMember = path.substr(std::min(memberName.size() + 1, path.size()));
    if (const Member* member = FindMember(behaviour.Table()->members, memberName))
        return PartAsText(member->type(), member->AddressIn(&behaviour), pathInMember);

    // Otherwise the path names an operation, which may change the behaviour.
    for (const Operation& operation : behaviour.Table()->operations)
        if (operation.name == path && operation.signature->resultAsText)
            return operation.signature->resultAsText(const_cast<Behaviour&>(behaviour), operation.pointer);
    return {};
}

bool ClassTable::Set(Behaviour& behaviour, std::string_view name, std::string_view text) {
    const Member* member = behaviour.Table() ? FindMember(behaviour.Table()->members, name) : nullptr;
    return member && member->type().Read(text, member->AddressIn(&behaviour));
}

/// Copies the members one by one. If a member refers to an object that has been copied, too, the copied member refers
/// to the copy of that object.
void ClassTable::CopyMembers(const Behaviour& from, Behaviour& to, Copies& copies) {
    if (!from.Table()) return;
    for (const Member& member : from.Table()->members) {
        if (member.staticAddress) continue;  // static members belong to the class
        member.type().copy(member.AddressIn(&from), member.AddressIn(&to));
        member.type().RedirectToCopies(member.AddressIn(&to), copies);
    }
}
