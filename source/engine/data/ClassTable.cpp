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
    bool built = false;
};

/// Filled during static initialisation, so it must be created on first use.
struct Register {
    std::map<std::string, Entry, std::less<>> byName;
    std::unordered_map<std::type_index, Entry*> byType;
};
Register& Known() {
    static auto* known = new Register;
    return *known;
}

/// Returns the table of a class. It is built on first use.
const ClassTable* Built(Entry& entry) {
    if (!entry.built) {
        entry.built = true;
        entry.build(entry.table);
    }
    return &entry.table;
}

/// Returns a part of a value as text. The path names a member, the number of an item, or `size` for the size of a list.
std::optional<std::string> ShowPart(const Type& type, const void* value, std::string_view path) {
    if (path.empty()) return type.Show(value);
    const std::string_view first = path.substr(0, path.find('.'));
    const std::string_view rest = path.substr(std::min(first.size() + 1, path.size()));
    switch (type.form) {
        case Type::Form::Record: {
            const Member* member = FindMember(static_cast<const RecordType&>(type).members, first);
            return member ? ShowPart(member->type(), member->In(value), rest) : std::nullopt;
        }
        case Type::Form::Maybe: {
            const auto& maybe = static_cast<const MaybeType&>(type);
            const void* it = maybe.Get(value);
            return it ? ShowPart(maybe.inner(), it, path) : std::nullopt;
        }
        case Type::Form::List: {
            const auto& list = static_cast<const ListType&>(type);
            std::size_t wanted = 0, size = 0;
            const bool numbered = std::from_chars(first.begin(), first.end(), wanted).ptr == first.end();
            std::optional<std::string> found;
            list.Each(value, [&](void* item) {
                if (size++ == wanted && numbered) found = ShowPart(list.item(), item, rest);
            });
            return first == "size" ? std::to_string(size) : found;
        }
        case Type::Form::Dictionary: {
            const auto& dictionary = static_cast<const DictionaryType&>(type);
            std::size_t size = 0;
            std::optional<std::string> found;
            dictionary.Each(value, [&](void* key, void* it) {
                ++size;
                if (dictionary.key().Show(key) == first) found = ShowPart(dictionary.value(), it, rest);
            });
            return first == "size" ? std::to_string(size) : found;
        }
        default:
            return {};
    }
}
}  // namespace

bool ClassTable::Register(const char* name, const std::type_info& type, Build build) {
    std::string_view plain = name;
    if (const std::size_t enclosing = plain.rfind(':'); enclosing != plain.npos) plain.remove_prefix(enclosing + 1);
    Entry& entry = Known().byName[std::string(plain)];
    if (entry.build) throw std::logic_error("two behaviours are called " + std::string(plain));
    entry.table.name = plain;
    entry.table.type = &type;
    entry.build = build;
    Known().byType[type] = &entry;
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

bool ClassTable::Has(std::string_view operation) const {
    return std::any_of(operations.begin(), operations.end(), [&](auto& one) { return one.name == operation; });
}

const ClassTable* ClassTable::Named(std::string_view name) {
    auto found = Known().byName.find(name);
    return found == Known().byName.end() ? nullptr : Built(found->second);
}

const ClassTable* ClassTable::Of(const std::type_info& type) {
    auto found = Known().byType.find(type);
    return found == Known().byType.end() ? nullptr : Built(*found->second);
}

std::vector<const ClassTable*> ClassTable::All() {
    std::vector<const ClassTable*> all;
    for (auto& [name, entry] : Known().byName) all.push_back(Built(entry));
    return all;
}

bool ClassTable::Call(Behaviour& behaviour, std::string_view operation, const Argument& argument) {
    if (!behaviour.Table()) return false;
    const Operation* withoutArgument = nullptr;
    bool known = false;
    for (const Operation& one : behaviour.Table()->operations) {
        if (one.name != operation) continue;
        known = true;
        if (!one.kind->takesArgument) {
            if (!withoutArgument) withoutArgument = &one;
        } else if (!argument.IsNone() && one.kind->call(behaviour, one.pointer, argument)) {
            return true;
        }
    }
    if (withoutArgument) return withoutArgument->kind->call(behaviour, withoutArgument->pointer, argument);
    if (known) Log::Warning("{}.{} was called with an argument that does not fit", behaviour.Table()->name, operation);
    return false;
}

std::optional<std::string> ClassTable::Show(const Behaviour& behaviour, std::string_view path) {
    if (path == "enabled") return behaviour.Enabled() ? "true" : "false";
    if (!behaviour.Table()) return {};
    const std::string_view name = path.substr(0, path.find('.'));
    if (const Member* member = FindMember(behaviour.Table()->members, name))
        return ShowPart(member->type(), member->In(&behaviour), path.substr(std::min(name.size() + 1, path.size())));
    for (const Operation& one : behaviour.Table()->operations)
        if (one.name == path && one.kind->show) return one.kind->show(const_cast<Behaviour&>(behaviour), one.pointer);
    return {};
}

bool ClassTable::Set(Behaviour& behaviour, std::string_view name, std::string_view text) {
    const Member* member = behaviour.Table() ? FindMember(behaviour.Table()->members, name) : nullptr;
    return member && member->type().Read(text, member->In(&behaviour));
}

void ClassTable::CopyMembers(const Behaviour& from, Behaviour& to, Copies& copies) {
    if (!from.Table()) return;
    for (const Member& member : from.Table()->members) {
        if (member.fixed) continue;
        member.type().copy(member.In(&from), member.In(&to));
        member.type().Detach(member.In(&to), copies);
    }
}
