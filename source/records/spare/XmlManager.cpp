/*
 * Adds the path of a saved file and the joining of several texts into one file.
 */
#include "records/spare/XmlManager.h"

#include "engine/data/Files.h"

std::filesystem::path XmlManager::GetPersistentDataPath(std::string_view fileName) { return Files::PathOf(fileName); }

bool XmlManager::SaveXML(std::string_view filename, const std::vector<std::string>& xmlTexts) {
    std::string joinedXml;
    // Nothing is put between the texts, and an empty list gives an empty text.
    for (const std::string& text : xmlTexts) joinedXml += text;
    return SaveXMLPersistentDataPath("Data/" + std::string(filename), joinedXml);
}
