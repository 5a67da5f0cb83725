#pragma once

#include <string>
#include <string_view>

struct HostEnvironment;

/// Small settings that the game keeps between two starts: numbers and texts by key. A new value is written to the disk
/// at once. A value that was never set is 0 or empty.
namespace Preferences {

void Open(const HostEnvironment& environment);
/// Tries again to write values that could not be written before, for example because the disk was full. `Close` does
/// so, too.
void SaveUnsavedValues();
void Close();

bool Has(std::string_view key);
int Int(std::string_view key);
void Int(std::string_view key, int value);
std::string Text(std::string_view key);
void Text(std::string_view key, std::string_view value);
void Delete(std::string_view key);

}  // namespace Preferences
