#pragma once

// Boost.Describe supports only 52 names in a list, and the game has longer lists. This macro supports 656. It handles
// sixteen names in each round of expansion, because fewer rounds compile faster: every round reads the output of all
// earlier ones again.
#include <boost/describe/detail/pp_for_each.hpp>
#undef BOOST_DESCRIBE_PP_FOR_EACH
// clang-format off
#define DESCRIBE_PARENS ()
#define DESCRIBE_EXPAND(...) DESCRIBE_EXPAND3(DESCRIBE_EXPAND3(DESCRIBE_EXPAND3(__VA_ARGS__)))
#define DESCRIBE_EXPAND3(...) DESCRIBE_EXPAND2(DESCRIBE_EXPAND2(DESCRIBE_EXPAND2(__VA_ARGS__)))
#define DESCRIBE_EXPAND2(...) DESCRIBE_EXPAND1(DESCRIBE_EXPAND1(DESCRIBE_EXPAND1(__VA_ARGS__)))
#define DESCRIBE_EXPAND1(...) __VA_ARGS__
#define DESCRIBE_1(F, X, first, ...) F(X, first) __VA_OPT__(DESCRIBE_2(F, X, __VA_ARGS__))
#define DESCRIBE_2(F, X, first, ...) F(X, first) __VA_OPT__(DESCRIBE_3(F, X, __VA_ARGS__))
#define DESCRIBE_3(F, X, first, ...) F(X, first) __VA_OPT__(DESCRIBE_4(F, X, __VA_ARGS__))
#define DESCRIBE_4(F, X, first, ...) F(X, first) __VA_OPT__(DESCRIBE_5(F, X, __VA_ARGS__))
#define DESCRIBE_5(F, X, first, ...) F(X, first) __VA_OPT__(DESCRIBE_6(F, X, __VA_ARGS__))
#define DESCRIBE_6(F, X, first, ...) F(X, first) __VA_OPT__(DESCRIBE_7(F, X, __VA_ARGS__))
#define DESCRIBE_7(F, X, first, ...) F(X, first) __VA_OPT__(DESCRIBE_8(F, X, __VA_ARGS__))
#define DESCRIBE_8(F, X, first, ...) F(X, first) __VA_OPT__(DESCRIBE_9(F, X, __VA_ARGS__))
#define DESCRIBE_9(F, X, first, ...) F(X, first) __VA_OPT__(DESCRIBE_10(F, X, __VA_ARGS__))
#define DESCRIBE_10(F, X, first, ...) F(X, first) __VA_OPT__(DESCRIBE_11(F, X, __VA_ARGS__))
#define DESCRIBE_11(F, X, first, ...) F(X, first) __VA_OPT__(DESCRIBE_12(F, X, __VA_ARGS__))
#define DESCRIBE_12(F, X, first, ...) F(X, first) __VA_OPT__(DESCRIBE_13(F, X, __VA_ARGS__))
#define DESCRIBE_13(F, X, first, ...) F(X, first) __VA_OPT__(DESCRIBE_14(F, X, __VA_ARGS__))
#define DESCRIBE_14(F, X, first, ...) F(X, first) __VA_OPT__(DESCRIBE_15(F, X, __VA_ARGS__))
#define DESCRIBE_15(F, X, first, ...) F(X, first) __VA_OPT__(DESCRIBE_16(F, X, __VA_ARGS__))
#define DESCRIBE_16(F, X, first, ...) F(X, first) __VA_OPT__(DESCRIBE_AGAIN DESCRIBE_PARENS(F, X, __VA_ARGS__))
#define DESCRIBE_AGAIN() DESCRIBE_1
#define BOOST_DESCRIBE_PP_FOR_EACH(F, X, ...) __VA_OPT__(DESCRIBE_EXPAND(DESCRIBE_1(F, X, __VA_ARGS__)))
// clang-format on

#include <boost/describe.hpp>

/// The type of a member that data files may contain, but that no code of the game uses yet. The content check reports
/// files that set such a member.
template <class T>
struct Unread {
    T value{};
};

/// Lists the variables and functions of a class that can be used by their names, for example in files and layouts.
/// Write this list once, inside the class:
///
///     struct Tip {
///         std::string content;
///         bool allowAll = false;
///         DESCRIBE(Tip, (), content, allowAll)
///     };
///
/// - The second argument contains the base classes that have a `DESCRIBE` list, too: `(CachedTransformObject)`.
/// - A private variable `speed_` is called "speed" in files.
/// - An overloaded function is listed with its type: `(void(bool)) Setup`.
/// - A behaviour class also needs one `DESCRIBED_BEHAVIOUR(Class);` in its source file.
#define DESCRIBE(Class, Bases, ...) BOOST_DESCRIBE_CLASS(Class, Bases, (__VA_ARGS__), (), ())

/// Declares an enumeration whose values appear by name in files and logs. Use this outside of classes.
#define ENUM(Name, ...)              \
    enum class Name { __VA_ARGS__ }; \
    BOOST_DESCRIBE_ENUM(Name, __VA_ARGS__)

/// Declares an enumeration whose values appear by name in files and logs. Use this inside a class.
#define NESTED_ENUM(Name, ...)       \
    enum class Name { __VA_ARGS__ }; \
    BOOST_DESCRIBE_NESTED_ENUM(Name, __VA_ARGS__)

/// The name of an enumeration in XML files, or null if it is the same as in C++. Set this if another enumeration has
/// the same name in C++:
/// `template <> inline constexpr const char* XML_NAME<GameData::Quest::Type> = "QuestType";`
template <class T>
inline constexpr const char* XML_NAME = nullptr;
