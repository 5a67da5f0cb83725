#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/data/Argument.h"
#include "engine/data/Type.h"
#include "engine/scene/Behaviour.h"

class Copies;

/// What the engine knows about the class of a described behaviour: its members, its operations, and how to create one.
/// `DESCRIBED_BEHAVIOUR(Class);` in the source file of the class registers it here.
class ClassTable {
public:
    /// A function of the class that can be called by its name.
    struct Operation {
        using Pointer = void (Behaviour::*)();
        /// How to call an operation. Operations with the same parameter and result share one Signature, whatever their
        /// class.
        struct Signature {
            bool takesArgument;
            /// Calls the operation, or starts it if it is a sequence. Returns false if the argument does not fit.
            bool (*call)(Behaviour& behaviour, Pointer pointer, const Argument& argument);
            /// Calls the operation and returns its result as text. Null if the operation has a parameter, or no result
            /// to show.
            std::string (*resultAsText)(Behaviour& behaviour, Pointer pointer);
        };
        const char* name;
        Pointer pointer;
        const Signature* signature;
    };

    std::string name;
    const std::type_info* type = nullptr;
    std::vector<const ClassTable*> bases;  // described base classes only
    std::vector<Member> members;           // with those of described base classes, which come first
    std::vector<Operation> operations;     // its own first, then those of described base classes
    Behaviour* (*create)() = nullptr;      // null if the class is abstract or has no default constructor
    BehaviourTypeInfo typeInfo;

    /// Whether this class is the other one or derived from it.
    bool Is(const ClassTable& other) const;
    bool HasOperation(std::string_view operationName) const;

    static const ClassTable* Named(std::string_view name);
    static const ClassTable* Of(const std::type_info& type);
    /// Returns all described classes, sorted by name.
    static std::vector<const ClassTable*> All();

    /// Calls an operation of the behaviour. An operation without a parameter ignores the argument. Returns false if
    /// there is no such operation or the argument does not fit.
    static bool Call(Behaviour& behaviour, std::string_view operationName, const Argument& argument);
    /// Returns a member as text, or the result of an operation without a parameter. Returns nullopt if there is
    /// neither. A path leads to a part of a record or list: "sceneInfo.spawns.0.name", "sceneInfo.spawns.size".
    static std::optional<std::string> MemberAsText(const Behaviour& behaviour, std::string_view path);
    /// Sets a member from a text. Returns false if there is no such member or the text does not fit.
    static bool Set(Behaviour& behaviour, std::string_view name, std::string_view text);
    /// Copies every described member. If a member refers to an object that has been copied, too, the copied member
    /// refers to the copy of that object.
    static void CopyMembers(const Behaviour& from, Behaviour& to, Copies& copies);

    // ---- for DESCRIBED_BEHAVIOUR
    using Build = void (*)(ClassTable& table);
    static bool Register(const char* name, const std::type_info& type, Build build);
    void AddBase(const std::type_info& base);
};
