#include "engine/data/Preferences.h"

#include <nlohmann/json.hpp>

#include "engine/data/Files.h"
#include "engine/data/Log.h"

namespace {
constexpr const char* FILE_NAME = "Preferences.json";

nlohmann::json values = nlohmann::json::object();
bool isKnown = false;    // the file has been read or written; until then, reading is tried again
bool isWritten = false;  // the file contains all current values

void Read() {
    const std::optional<std::string> text = isKnown ? std::nullopt : Files::Read(FILE_NAME);
    if (!text) return;
    isKnown = true;
    nlohmann::json read = nlohmann::json::parse(*text, nullptr, false);
    if (!read.is_object()) return Log::Error("The preferences cannot be understood and begin anew");
    // The game writes only numbers and texts. Other values were not written by the game, and writing deeply nested ones
    // again could overflow the stack.
    for (auto& [key, value] : read.items())
        if (value.is_primitive()) values[key] = std::move(value);
}

void Save() {
    isWritten = Files::Replace(FILE_NAME, values.dump(1, '\t', false, nlohmann::json::error_handler_t::replace));
    isKnown |= isWritten;
}

void Set(std::string_view key, nlohmann::json value) {
    Read();
    nlohmann::json& old = values[std::string(key)];
    if (old == value) return;
    old = std::move(value);
    Save();
}
}  // namespace

void Preferences::Open(const Surroundings&) {
    values = nlohmann::json::object();
    isKnown = false;
    isWritten = true;
    Read();
}

void Preferences::WriteWhatWaits() {
    if (isWritten) return;
    Read();
    Save();
}

void Preferences::Close() {
    WriteWhatWaits();
    values = nlohmann::json::object();
}

bool Preferences::Has(std::string_view key) { return values.contains(key); }

int Preferences::Whole(std::string_view key) {
    auto found = values.find(key);
    return found != values.end() && found->is_number_integer() ? found->get<int>() : 0;
}
void Preferences::Whole(std::string_view key, int value) { Set(key, value); }

std::string Preferences::Text(std::string_view key) {
    auto found = values.find(key);
    return found != values.end() && found->is_string() ? found->get<std::string>() : "";
}
void Preferences::Text(std::string_view key, std::string_view value) { Set(key, value); }

void Preferences::Delete(std::string_view key) {
    if (values.erase(std::string(key)) > 0) Save();
}
