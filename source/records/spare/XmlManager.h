#pragma once

#include "records/XmlManager.h"

// What an author has changed in the running game, to be taken over into the content. It lies below "Data/" beside the
// saved games.
namespace XmlManager {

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
