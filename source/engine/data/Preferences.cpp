#include "engine/data/Preferences.h"

#include <nlohmann/json.hpp>

#include "engine/data/Files.h"
#include "engine/data/Log.h"

namespace {
constexpr const char* FILE_NAME = "Preferences.json";

nlohmann::json preferences = nlohmann::json::object();
bool isFileLoaded = false;    // the file has been read or written; until then, `Set` tries to read it first
bool isFileUpToDate = false;  // the file contains all current values

/// Reads the saved preferences from the file, unless this has already been done.
void LoadFile() {
    if (isFileLoaded) return;
    const std::optional<std::string> text = Files::Read(FILE_NAME);
    if (!text) return;  // there is no file yet, or it cannot be read
    isFileLoaded = true;

    nlohmann::json loaded = nlohmann::json::parse(*text, /*callback=*/nullptr, /*allowExceptions=*/false);
    if (!loaded.is_object()) return Log::Error("The preferences cannot be understood and begin anew");
    for (auto& [key, value] : loaded.items()) {
        const bool isListOrObject = !value.is_primitive();  // the game never saves such values
        if (!isListOrObject) preferences[key] = std::move(value);
    }
}

void SaveFile() {
    isFileUpToDate =
        Files::Write(FILE_NAME, preferences.dump(1, '\t', false, nlohmann::json::error_handler_t::replace));
    isFileLoaded |= isFileUpToDate;
}

void Set(std::string_view key, nlohmann::json value) {
    LoadFile();
    nlohmann::json& old = preferences[std::string(key)];
    if (old == value) return;
    old = std::move(value);
    SaveFile();
}
}  // namespace

void Preferences::Open(const HostEnvironment&) {
    preferences = nlohmann::json::object();
    isFileLoaded = false;
    isFileUpToDate = true;
    LoadFile();
}

void Preferences::SaveUnsavedValues() {
    if (isFileUpToDate) return;
    LoadFile();
    SaveFile();
}

void Preferences::Close() {
    SaveUnsavedValues();
    preferences = nlohmann::json::object();
}

bool Preferences::Has(std::string_view key) { return preferences.contains(key); }

int Preferences::Int(std::string_view key) {
    auto found = preferences.find(key);
    return found != preferences.end() && found->is_number_integer() ? found->get<int>() : 0;
}
void Preferences::Int(std::string_view key, int value) { Set(key, value); }

std::string Preferences::Text(std::string_view key) {
    auto found = preferences.find(key);
    return found != preferences.end() && found->is_string() ? found->get<std::string>() : "";
}
void Preferences::Text(std::string_view key, std::string_view value) { Set(key, value); }

void Preferences::Delete(std::string_view key) {
    if (preferences.erase(std::string(key)) > 0) SaveFile();
}
