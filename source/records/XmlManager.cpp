/*
 * Turns records into XML text and back, and moves such text to and from files. Shipped data comes
 * through Resources and is only read here, while saved games go through Files, which also writes
 * and deletes them. The typed templates in the header end in the two functions that take a Type,
 * so a parse error is logged in one place.
 */
#include "records/XmlManager.h"

#include "engine/data/Faults.h"
#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/data/Resources.h"
#include "engine/data/Xml.h"

namespace {
constexpr std::string_view BYTE_ORDER_MARK = "\xEF\xBB\xBF";
}

bool XmlManager::DeserializeObject(const Type& type, void* record, std::string_view xml, std::string_view sourceName) {
    const Reading result = FromXml(xml, type, record);
    if (!result) Log::Error("{}", Fault{std::string(sourceName), result.line, result.reason}.Text());
    return bool(result);
}

std::string XmlManager::SerializeObject(const Type& type, const void* instance) { return ToXml(type, instance); }

std::optional<std::string> XmlManager::LoadXML(std::string_view filename) { return Resources::Text(filename); }

/// Loads several files of the folder "Data". The result has an empty entry for each missing file. If the whole folder
/// is missing, the result is an empty list.
std::vector<std::optional<std::string>> XmlManager::LoadXMLs(const std::vector<std::string>& filenames) {
    std::vector<std::optional<std::string>> texts;
    if (Resources::FilesBelow("Data").empty()) return texts;
    for (const std::string& filename : filenames) texts.push_back(LoadXML("Data/" + filename));
    return texts;
}

std::string XmlManager::LoadXMLinPersistentDataPath(std::string_view filename) {
    // A missing file becomes an empty text, which LoadXml turns into null without trying to parse
    // it.
    std::string xml = Files::Read(std::string(filename) + ".xml").value_or("");
    // Only a mark at the very start is cut. A file of just these three bytes becomes empty, so
    // LoadXml treats it like a missing one.
    if (xml.starts_with(BYTE_ORDER_MARK)) xml.erase(0, BYTE_ORDER_MARK.size());
    return xml;
}

bool XmlManager::SaveXMLPersistentDataPath(std::string_view fileName, std::string_view xml) {
    return Files::Write(fileName, xml);
}

void XmlManager::DeleteXMLFile(std::string_view fileName) {
    if (!Files::Delete(fileName)) Log::Info("Can't find the file");
}
