#pragma once

#include <filesystem>

#include "records/XmlManager.h"

namespace XmlManager {

/// Returns the path of a saved file such as "GameSlot1.xml". Returns an empty path if `fileName` leads out of the
/// folder of saved files, or if the game keeps these files in memory.
std::filesystem::path GetPersistentDataPath(std::string_view fileName);

/// Returns the bytes of a text, which is already UTF-8. Adds no byte-order mark.
inline std::vector<unsigned char> StringToUTF8ByteArray(std::string_view text) { return {text.begin(), text.end()}; }
inline std::string UTF8ByteArrayToString(const std::vector<unsigned char>& bytes) {
    return {bytes.begin(), bytes.end()};
}

// ---- content that an author has changed in the running game, saved in "Data/" beside the saved games
/// Writes several texts one after the other into one file. Returns false if the file could not be written.
bool SaveXML(std::string_view filename, const std::vector<std::string>& xmlTexts);
template <class T>
bool SaveInstanceAsXml(std::string_view filename, const std::vector<T>& instances) {
    std::vector<std::string> xmlTexts;
    for (const T& instance : instances) xmlTexts.push_back(SerializeObject(instance));
    return SaveXML(filename, xmlTexts);
}
template <class T>
bool SaveInstanceAsXml(std::string_view filename, const T& instance) {
    return SaveXML(filename, {SerializeObject(instance)});
}

}  // namespace XmlManager
