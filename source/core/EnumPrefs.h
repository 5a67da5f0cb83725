#pragma once

#include <string>
#include <type_traits>

#include "engine/data/Preferences.h"

/// Stores enumerations in the preferences. Their keys get a prefix, so that they cannot clash with other settings.
namespace EnumPrefs {

inline std::string Key(const std::string& key) { return "Enum " + key; }

template <class T>
T GetEnum(const std::string& key, T defaultValue) {
    static_assert(std::is_enum_v<T>);
    return Preferences::Has(Key(key)) ? static_cast<T>(Preferences::Int(Key(key))) : defaultValue;
}

template <class T>
void SetEnum(const std::string& key, T enumValue) {
    static_assert(std::is_enum_v<T>);
    Preferences::Int(Key(key), static_cast<int>(enumValue));
}

}  // namespace EnumPrefs
