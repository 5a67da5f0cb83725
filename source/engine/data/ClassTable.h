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

/// What the engine knows of a described behaviour's class: its members, its operations, how to make one.
/// `DESCRIBED_BEHAVIOUR(Class);` in the class's source file puts it here.
class ClassTable {
public:
    struct Operation {
        using Pointer = void (Behaviour::*)();
        /// How operations of one kind are called, whatever their class.
        struct Kind {
            bool takesArgument;
            /// A sequence is started. False if the argument does not fit.
            bool (*call)(Behaviour& behaviour, Pointer pointer, const Argument& argument);
            /// The answer as text; none for an operation that takes something or answers nothing.
            std::string (*show)(Behaviour& behaviour, Pointer pointer);
        };
        const char* name;
        Pointer pointer;
        const Kind* kind;
    };

    std::string name;
    const std::type_info* type = nullptr;
    std::vector<const ClassTable*> bases;  // the described ones
    std::vector<Member> members;           // those of described bases first
    std::vector<Operation> operations;     // its own first, then those of described bases
    Behaviour* (*make)() = nullptr;        // none for a class that cannot stand alone
    Steps steps;

    /// Is this the other class, or derived from it?
    bool Is(const ClassTable& other) const;
    bool Has(std::string_view operation) const;

    static const ClassTable* Named(std::string_view name);
    static const ClassTable* Of(const std::type_info& type);
    /// In the order of their names.
    static std::vector<const ClassTable*> All();

    /// Calls the operation if the behaviour has it and the argument fits. One that takes nothing is content with any.
    static bool Call(Behaviour& behaviour, std::string_view operation, const Argument& argument);
    /// A member, or the answer of an operation that takes nothing, as text; none if there is neither. Parts of records
    /// and lists have paths: "sceneInfo.spawns.0.name", "sceneInfo.spawns.size".
    static std::optional<std::string> Show(const Behaviour& behaviour, std::string_view member);
    /// Gives a member the value that a text tells. False if there is no such member or the text does not fit.
    static bool Set(Behaviour& behaviour, std::string_view member, std::string_view text);
    /// Copies every described member; references inside the copied tree lead to the copies.
    static void CopyMembers(const Behaviour& from, Behaviour& to, Copies& copies);

    // ---- for DESCRIBED_BEHAVIOUR
    using Build = void (*)(ClassTable& table);
    static bool Register(const char* name, const std::type_info& type, Build build);
    void AddBase(const std::type_info& base);
};
