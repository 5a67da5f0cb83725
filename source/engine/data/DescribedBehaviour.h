#pragma once

#include <cstring>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <utility>

#include "engine/data/ClassTable.h"
#include "engine/data/TypeOf.h"
#include "engine/scene/Object.h"
#include "engine/time/Sequence.h"

// Builds the ClassTable of a class, in the source file of that class. Code that depends only on the type of a member or
// on the parameters of an operation is shared by all classes, which keeps compile times short.

/// Makes a behaviour class with a `DESCRIBE` list known to the engine, so that files can name it. Use this once, in the
/// source file of the class.
#define DESCRIBED_BEHAVIOUR(Class) DESCRIBED_BEHAVIOUR_AT(Class, __COUNTER__)
#define DESCRIBED_BEHAVIOUR_AT(Class, number) DESCRIBED_BEHAVIOUR_AS(Class, number)
#define DESCRIBED_BEHAVIOUR_AS(Class, number)              \
    [[maybe_unused]] static const bool described##number = \
        ClassTable::Register(#Class, typeid(Class), &BuildTable<Class>)

/// Converts an Argument into P, the parameter type of a function that is called by its name. Call `Take` first. It
/// returns false if the argument does not fit. Then `Give` returns the converted argument.
template <class P>
struct ArgumentConverter {
    std::remove_cvref_t<P> value{};
    bool Take(const Argument& argument) { return TypeOf<std::remove_cvref_t<P>>().AssignArgument(argument, &value); }
    P Give() { return static_cast<P>(value); }
};
template <class T>
struct ArgumentConverter<T*> {
    Ref<std::remove_const_t<T>> value;
    bool Take(const Argument& argument) {
        return TypeOf<Ref<std::remove_const_t<T>>>().AssignArgument(argument, &value);
    }
    T* Give() { return value; }
};
template <>
struct ArgumentConverter<std::string_view> {
    std::string value;
    bool Take(const Argument& argument) { return TypeOf<std::string>().AssignArgument(argument, &value); }
    std::string_view Give() { return value; }
};

/// Calls a function that was found by its name. A ClassTable stores all functions as pointers of one type, so their
/// real type is needed for the call: `Pointer` is the type of the function pointer, `Answer` that of the result, and
/// `Parameters` that of the parameter, if there is one.
template <class Pointer, class Answer, class... Parameters>
struct OperationCaller {
    static_assert(sizeof...(Parameters) <= 1, "an operation that is called by name takes at most one argument");
    using ErasedPointer = ClassTable::Operation::Pointer;

    static Answer Invoke(Behaviour& behaviour, ErasedPointer erased, Parameters... parameters) {
        Pointer pointer;
        std::memcpy(&pointer, &erased, sizeof(pointer));
        if constexpr (std::is_member_function_pointer_v<Pointer>)
            return (behaviour.*pointer)(std::forward<Parameters>(parameters)...);
        else
            return pointer(std::forward<Parameters>(parameters)...);
    }
    static bool Call(Behaviour& behaviour, ErasedPointer pointer, const Argument& argument) {
        std::tuple<ArgumentConverter<Parameters>...> converters;
        return std::apply(
            [&](ArgumentConverter<Parameters>&... converter) {
                if (!(converter.Take(argument) && ...)) return false;
                if constexpr (std::is_same_v<Answer, Sequence>)
                    behaviour.Start(Invoke(behaviour, pointer, converter.Give()...));
                else
                    Invoke(behaviour, pointer, converter.Give()...);
                return true;
            },
            converters);
    }
    static std::string ResultAsText(Behaviour& behaviour, ErasedPointer pointer) {
        if constexpr (std::is_pointer_v<Answer>) {
            const Ref<std::remove_const_t<std::remove_pointer_t<Answer>>> result = Invoke(behaviour, pointer);
            return TypeOf<std::remove_const_t<decltype(result)>>().AsText(&result);
        } else {
            const auto& result = Invoke(behaviour, pointer);
            return TypeOf<std::remove_cvref_t<Answer>>().AsText(&result);
        }
    }
    static constexpr auto ResultAsTextOrNull() -> std::string (*)(Behaviour&, ErasedPointer) {
        if constexpr (sizeof...(Parameters) > 0)
            return nullptr;
        else if constexpr (std::is_pointer_v<Answer>)
            return &ResultAsText;
        else if constexpr (IsTypeSupported<std::remove_cvref_t<Answer>>())
            return &ResultAsText;
        else
            return nullptr;
    }
    static constexpr ClassTable::Operation::Signature KIND{sizeof...(Parameters) > 0, &Call, ResultAsTextOrNull()};
};

/// The OperationCaller that can call a function from a `DESCRIBE` list. `Pointer` is the type of a pointer to this
/// function.
template <class Pointer>
struct DescribedOperation;
template <class T, class R, class... P>
struct DescribedOperation<R (T::*const)(P...)> : OperationCaller<R (Behaviour::*)(P...), R, P...> {};
template <class T, class R, class... P>
struct DescribedOperation<R (T::*const)(P...) const> : OperationCaller<R (Behaviour::*)(P...) const, R, P...> {};
template <class R, class... P>
struct DescribedOperation<R (*const)(P...)> : OperationCaller<R (*)(P...), R, P...> {};

template <template <class...> class L, class... D>
void AddMembers(ClassTable& table, L<D...>) {
    static const Member::Described members[] = {DESCRIBED_MEMBER(D)..., {}};
    table.members.insert(table.members.end(), members, members + sizeof...(D));
}
template <template <class...> class L, class... D>
void AddOperations(ClassTable& table, L<D...>) {
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wcast-function-type"
    static const ClassTable::Operation operations[] = {
        {D::name, reinterpret_cast<ClassTable::Operation::Pointer>(D::pointer),
         &DescribedOperation<decltype(D::pointer)>::KIND}...,
        {}};
#pragma GCC diagnostic pop
    table.operations.insert(table.operations.end(), operations, operations + sizeof...(D));
}
// Adds static members and operations, one by one because they are few.
template <class M>
void AddStatic(ClassTable& table, const char* name, M* pointer) {
    if constexpr (std::is_function_v<M>) {
        ClassTable::Operation operation{name, nullptr, &DescribedOperation<M* const>::KIND};
        std::memcpy(&operation.pointer, &pointer, sizeof(pointer));
        table.operations.push_back(operation);
    } else {
        table.members.push_back(Member::Described{name, 0, &TypeOf<std::remove_const_t<M>>});
        table.members.back().staticAddress = const_cast<std::remove_const_t<M>*>(pointer);
    }
}
template <template <class...> class L, class... D>
void AddStatic(ClassTable& table, L<D...>) {
    (AddStatic(table, D::name, D::pointer), ...);
}
template <class B>
void AddBase(ClassTable& table) {
    if constexpr (boost::describe::has_describe_members<B>::value) {
        static_assert(std::is_base_of_v<Behaviour, B>, "list what a mix-in has in the class itself");
        table.AddBase(typeid(B));
    }
}
template <template <class...> class L, class... D>
void AddBases(ClassTable& table, L<D...>) {
    (AddBase<typename D::type>(table), ...);
}

template <class T>
void BuildTable(ClassTable& table) {
    using namespace boost::describe;
    // Members are found by their offset from the address of the Behaviour, so the whole object must begin there.
    T* const probe = reinterpret_cast<T*>(0x10000);
    if (static_cast<void*>(static_cast<Behaviour*>(probe)) != probe)
        throw std::logic_error(table.name + " must name its behaviour first among its bases");

    table.typeInfo = BehaviourTypeInfo::Of<T>();
    if constexpr (std::is_default_constructible_v<T>) table.create = []() -> Behaviour* { return new T; };
    AddMembers(table, describe_members<T, mod_any_access>());
    AddOperations(table, describe_members<T, mod_any_access | mod_function>());
    AddStatic(table, describe_members<T, mod_any_access | mod_static>());
    AddStatic(table, describe_members<T, mod_any_access | mod_static | mod_function>());
    AddBases(table, describe_bases<T, mod_any_access>());
}
