#pragma once

#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <vector>

#include "engine/data/Xml.h"
#include "records/SceneDataHandler.h"

/// Reads the game's baked content without starting the game.
namespace ShippedContent {

/// Returns the folder "content" beside this program.
inline std::filesystem::path Folder() {
    return std::filesystem::canonical(std::filesystem::canonical("/proc/self/exe").parent_path() / "content");
}

/// Reads a record from a file such as "Levels/Story/Easy/Level 3.xml". Throws if the file contains no such record.
template <class Record>
Record Read(const std::filesystem::path& file) {
    std::ostringstream text;
    text << std::ifstream(Folder() / file).rdbuf();
    Result<Record> result = FromXml<Record>(text.str());
    if (!result) throw std::runtime_error(file.string() + ": " + result.reason);
    return std::move(*result);
}

/// Returns all levels in the order of the story.
inline std::vector<SceneData> Levels() { return Read<SceneDataHandler>("Levels/Story/Easy/SceneData.xml").sceneDatas; }

}  // namespace ShippedContent
