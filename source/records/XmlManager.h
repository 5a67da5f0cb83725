#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/TypeOf.h"

/// Reads and writes records as XML files: those that are shipped with the game, and those that the game saves.
/// Functions that load a file take its name without ".xml". Functions that save or delete a file take its name with
/// ".xml". Functions that return a record log an error and return null if the XML is not valid.
namespace XmlManager {

/// Fills a record from an XML text. Returns false and logs an error if the text is not valid. The error contains
/// `sourceName`, which says where the text comes from.
bool DeserializeObject(const Type& type, void* record, std::string_view xml, std::string_view sourceName);
template <class T>
std::unique_ptr<T> DeserializeObject(std::string_view xml, std::string_view sourceName = "a text") {
    auto record = std::make_unique<T>();
    return DeserializeObject(TypeOf<T>(), record.get(), xml, sourceName) ? std::move(record) : nullptr;
}
std::string SerializeObject(const Type& type, const void* instance);
template <class T>
std::string SerializeObject(const T& instance) {
    return SerializeObject(TypeOf<T>(), &instance);
}

// ---- data shipped with the game, by resource path: "Data/GameData"
std::optional<std::string> LoadXML(std::string_view filename);
/// Reads a record that is shipped with the game. Returns null if there is no such file. For saved games, use `LoadXml`.
template <class T>
std::unique_ptr<T> LoadInstanceAsXml(std::string_view filename) {
    const std::optional<std::string> xml = LoadXML(filename);
    return xml && !xml->empty() ? DeserializeObject<T>(*xml, filename) : nullptr;
}
/// Loads several files of the folder "Data". The result has an empty entry for each missing file.
std::vector<std::optional<std::string>> LoadXMLs(const std::vector<std::string>& filenames);
template <class T>
std::vector<std::unique_ptr<T>> LoadInstanceAsXml(const std::vector<std::string>& filenames) {
    std::vector<std::unique_ptr<T>> records;
    for (const std::string& filename : filenames) records.push_back(LoadInstanceAsXml<T>("Data/" + filename));
    return records;
}

// ---- saved files: "GameSlot1"
/// Returns the text of a saved file, or an empty text if there is no such file.
std::string LoadXMLinPersistentDataPath(std::string_view filename);
/// Reads a record that the game has saved. Returns null if there is no such file, or if it cannot be parsed.
template <class T>
std::unique_ptr<T> LoadXml(std::string_view filename) {
    const std::string xml = LoadXMLinPersistentDataPath(filename);
    return xml.empty() ? nullptr : DeserializeObject<T>(xml, filename);
}
/// Writes `xml` to a file in the folder of saved files, for example to "GameSlot1.xml". If this fails, returns false
/// and leaves an existing file unchanged.
bool SaveXMLPersistentDataPath(std::string_view fileName, std::string_view xml);
template <class T>
bool SaveAsXml(std::string_view fileName, const T& instance) {
    return SaveXMLPersistentDataPath(fileName, SerializeObject(instance));
}
void DeleteXMLFile(std::string_view fileName);

}  // namespace XmlManager
