#pragma once

#include <string>
#include <string_view>

struct HostEnvironment;

/// Stores small settings on the disk, numbers and texts, by key. A new value is written at once. A value that was never
/// set is 0 or an empty text.
namespace Preferences {

void Open(const HostEnvironment& environment);
/// Tries again to write values that could not be written before, for example because the disk was full.
void SaveUnsavedValues();
void Close();

bool Has(std::string_view key);
int Int(std::string_view key);
void Int(std::string_view key, int value);
std::string Text(std::string_view key);
void Text(std::string_view key, std::string_view value);
void Delete(std::string_view key);

}  // namespace Preferences
