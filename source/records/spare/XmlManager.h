#pragma once

#include <filesystem>

#include "records/XmlManager.h"

namespace XmlManager {

/// Where the game keeps a file: "GameSlot1.xml". Empty if the name leads out of the folder of saved games.
std::filesystem::path GetPersistentDataPath(std::string_view fileName);

/// The bytes of a text, which is UTF-8 already, and back. A byte-order mark neither comes nor goes.
inline std::vector<unsigned char> StringToUTF8ByteArray(std::string_view text) { return {text.begin(), text.end()}; }
inline std::string UTF8ByteArrayToString(const std::vector<unsigned char>& bytes) {
    return {bytes.begin(), bytes.end()};
}

// ---- what an author has changed in the running game, to be taken over into the content. It lies below "Data/" beside
// the saved games.
/// Several texts stand in the file one after the other. False if it could not be written.
bool SaveXML(std::string_view filename, const std::vector<std::string>& xml);
template <class T>
bool SaveInstanceAsXml(std::string_view filename, const std::vector<T>& instances) {
    std::vector<std::string> xml;
    for (const T& instance : instances) xml.push_back(SerializeObject(instance));
    return SaveXML(filename, xml);
}
template <class T>
bool SaveInstanceAsXml(std::string_view filename, const T& instance) {
    return SaveXML(filename, {SerializeObject(instance)});
}

}  // namespace XmlManager
