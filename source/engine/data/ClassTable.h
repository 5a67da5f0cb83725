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

/// What the engine knows about a behaviour class with a `DESCRIBE` list: its members, the functions that can be called
/// by their names, and how to create an instance. `DESCRIBED_BEHAVIOUR(Class);` in the source file of the class creates
/// this table.
class ClassTable {
public:
    /// A function of the class that can be called by its name.
    struct Operation {
        using Pointer = void (Behaviour::*)();
        /// Calls functions that have a certain parameter type and result type. Functions of different classes can share
        /// one Signature.
        struct Signature {
            bool takesArgument;
            /// Calls the function, or starts it if it is a coroutine. Returns false and does nothing if the argument
            /// does not fit the function's parameter.
            bool (*call)(Behaviour& behaviour, Pointer pointer, const Argument& argument);
            /// Calls the function and returns its result as text. This pointer is null if the function has a parameter,
            /// or if its result cannot be converted to text.
            std::string (*resultAsText)(Behaviour& behaviour, Pointer pointer);
        };
        const char* name;
        Pointer pointer;
        const Signature* signature;
    };

    std::string name;
    const std::type_info* type = nullptr;
    std::vector<const ClassTable*> bases;  // the direct base classes that have a ClassTable
    std::vector<Member> members;           // first the members of the base classes, then those of this class
    std::vector<Operation> operations;     // functions called by name: first those of this class, then inherited ones
    Behaviour* (*create)() = nullptr;      // null if the class is abstract or has no default constructor
    BehaviourTypeInfo typeInfo;

    /// Whether this class is `other` or derived from it.
    bool Is(const ClassTable& other) const;
    bool HasOperation(std::string_view operationName) const;

    static const ClassTable* Named(std::string_view name);
    static const ClassTable* Of(const std::type_info& type);
    /// Returns a ClassTable for each behaviour class that files can name, sorted by the names of the classes.
    static std::vector<const ClassTable*> All();

    /// Calls a function of the behaviour by its name. If the function has no parameter, the argument is ignored.
    /// Returns false if there is no such function or the argument does not fit.
    static bool Call(Behaviour& behaviour, std::string_view operationName, const Argument& argument);
    /// Returns a member of the behaviour as text, or a part of a member: "sceneInfo.spawns.0.name",
    /// "sceneInfo.spawns.size". The path can also name a function without a parameter. This function is then called,
    /// and its result is returned. Returns nullopt if the path leads to nothing.
    static std::optional<std::string> MemberAsText(const Behaviour& behaviour, std::string_view path);
    /// Sets a member from a text. Returns false if there is no such member or the text does not fit.
    static bool Set(Behaviour& behaviour, std::string_view name, std::string_view text);
    /// Copies every member in the `DESCRIBE` list from one behaviour to the other. If a member refers to an object that
    /// has a copy in `copies`, the copied member refers to that copy.
    static void CopyMembers(const Behaviour& from, Behaviour& to, Copies& copies);

    // ---- for DESCRIBED_BEHAVIOUR
    using Build = void (*)(ClassTable& table);
    static bool Register(const char* name, const std::type_info& type, Build build);
    void AddBase(const std::type_info& base);
};
