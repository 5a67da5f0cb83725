#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/TypeOf.h"

/// Records as XML: those that the game ships with, and those that it keeps from one start to the next.
/// Loading takes names without ".xml"; saving and deleting take them with it. A text that cannot be read is logged and
/// gives none.
namespace XmlManager {

/// Fills a record from a text; `name` tells the log where it came from.
bool DeserializeObject(const Type& type, void* record, std::string_view xml, std::string_view name);
template <class T>
std::unique_ptr<T> DeserializeObject(std::string_view xml, std::string_view name = "a text") {
    auto record = std::make_unique<T>();
    return DeserializeObject(TypeOf<T>(), record.get(), xml, name) ? std::move(record) : nullptr;
}
std::string SerializeObject(const Type& type, const void* instance);
template <class T>
std::string SerializeObject(const T& instance) {
    return SerializeObject(TypeOf<T>(), &instance);
}

// ---- what the game ships with, by resource path: "Data/GameData"
std::optional<std::string> LoadXML(std::string_view filename);
/// None if there is no such text.
template <class T>
std::unique_ptr<T> LoadInstanceAsXml(std::string_view filename) {
    const std::optional<std::string> xml = LoadXML(filename);
    return xml && !xml->empty() ? DeserializeObject<T>(*xml, filename) : nullptr;
}
/// Several of the folder "Data", by their names in it; none for those that are missing.
std::vector<std::optional<std::string>> LoadXMLs(const std::vector<std::string>& filenames);
template <class T>
std::vector<std::unique_ptr<T>> LoadInstanceAsXml(const std::vector<std::string>& filenames) {
    std::vector<std::unique_ptr<T>> records;
    for (const std::string& filename : filenames) records.push_back(LoadInstanceAsXml<T>("Data/" + filename));
    return records;
}

// ---- what the game keeps: "GameSlot1"
/// Empty if there is no such file.
std::string LoadXMLinPersistentDataPath(std::string_view filename);
/// None if there is no such file. If there is a text all the same, it could not be read.
template <class T>
std::unique_ptr<T> LoadXml(std::string_view filename) {
    const std::string xml = LoadXMLinPersistentDataPath(filename);
    return xml.empty() ? nullptr : DeserializeObject<T>(xml, filename);
}
/// The new file takes the place of the old one whole or not at all. False if it could not be written.
bool SaveXMLPersistentDataPath(std::string_view fileName, std::string_view xml);
template <class T>
bool SaveAsXml(std::string_view fileName, const T& instance) {
    return SaveXMLPersistentDataPath(fileName, SerializeObject(instance));
}
void DeleteXMLFile(std::string_view fileName);

}  // namespace XmlManager
