#include "records/spare/XmlManager.h"

bool XmlManager::SaveXML(std::string_view filename, const std::vector<std::string>& xml) {
    std::string whole;
    for (const std::string& text : xml) whole += text;
    return SaveXMLPersistentDataPath("Data/" + std::string(filename), whole);
}
