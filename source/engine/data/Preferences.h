#pragma once

#include <string>
#include <string_view>

struct Surroundings;

/// Small settings that outlive the game: numbers and texts by key. What is set is safe at once, if there is room on the
/// device; what was never set is 0 or empty.
namespace Preferences {

void Open(const Surroundings& surroundings);
/// Tries again what there was no room for. Closing does so, too.
void WriteWhatWaits();
void Close();

bool Has(std::string_view key);
int Whole(std::string_view key);
void Whole(std::string_view key, int value);
std::string Text(std::string_view key);
void Text(std::string_view key, std::string_view value);
void Delete(std::string_view key);

}  // namespace Preferences
