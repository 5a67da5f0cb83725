#include "records/spare/XmlManager.h"

#include "engine/data/Files.h"

std::filesystem::path XmlManager::GetPersistentDataPath(std::string_view fileName) { return Files::PathOf(fileName); }

bool XmlManager::SaveXML(std::string_view filename, const std::vector<std::string>& xml) {
    std::string whole;
    for (const std::string& text : xml) whole += text;
    return SaveXMLPersistentDataPath("Data/" + std::string(filename), whole);
}
