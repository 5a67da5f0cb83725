#pragma once
#include <map>
#include <pugixml.hpp>
#include <set>

#include "Job.h"

// Records of the game that are put together from several sources, so that every fact is written once:
//
//   Levels/<mode>/<difficulty>/..   what stages take over from each other, and what follows from them: Stages.cpp
//   Data/GameData.xml               the pages of the books follow from the templates: Books.cpp
//   Data/AnimEventData.xml          what moves in the stages, for the story and for challenges: Levels.cpp
//   Interface/WorldMap.xml          and other texts that speak of a level: Levels.cpp

namespace bake {

/// The attribute that tells where an element was written.
constexpr auto ORIGIN = "written-at";

/// Reads sources below content/. Each element gets an attribute that tells where it was written, wherever it is copied.
class Records {
public:
    explicit Records(const Folders& folders) : folder(folders.content) {}

    /// The root of "Levels/Story/Easy/Level 3.xml"; none if there is no such file.
    pugi::xml_node Root(const std::string& file);
    bool Has(const std::string& file) const { return std::filesystem::is_regular_file(folder / file); }
    /// Whether a file of that folder has a name that ends so: "Stinger Hard".
    bool HasLike(const std::string& below, const std::string& end) const;
    /// The template, if there is one below the folder; else a fault that tells which may have been meant.
    void Need(pugi::xml_node asker, const std::string& below, const std::string& name) const;
    /// A fault where the element was written.
    SourceError Fault(pugi::xml_node at, const std::string& message) const;

private:
    std::filesystem::path folder;
    std::map<std::string, pugi::xml_document> files;
};

/// What a template says of its leading behaviour, UnitController or EnemyController, with all that it takes over from
/// other templates.
class Model {
public:
    /// "Prefabs/Player/Knight"; is false if there is no such template.
    Model(Records& records, const std::string& path);
    explicit operator bool() const { return !chain.empty(); }

    /// "speed", or a part of a record: "characterDetail", "health". Empty if nobody says it.
    std::string Value(const char* member, const char* part = nullptr) const;
    /// What it looks like: the collection of its "Sprite". Empty if nobody says it.
    std::string Figure() const;
    /// Another of its behaviours, as the nearest template has it; none if it has none.
    pugi::xml_node Behaviour(const char* name) const;
    /// A list of any of its behaviours; none if it has none.
    pugi::xml_node List(const char* behaviour, const char* member) const;

private:
    std::vector<pugi::xml_node> chain;  // itself, then what it starts from
};

/// The value of a member, which may stand as an attribute or as an element.
std::string ValueOf(pugi::xml_node record, const char* member);
void SetValue(pugi::xml_node record, const char* member, const std::string& value, pugi::xml_node writtenAt = {});
/// Whatever is wrong with the first is told where the second was written.
void TakeOrigin(pugi::xml_node made, pugi::xml_node writtenAt);

/// Puts one record together below `into`.
using Recipe = void (*)(Records& records, const std::string& file, pugi::xml_node into);
/// A job that writes it for the game, whenever the mark of its sources has changed.
Job RecordJob(const Folders& folders, const std::string& file, const std::string& mark, Recipe recipe);
std::string MarkOf(const std::vector<std::filesystem::path>& files);
/// Where a line of a baked file was written, "Levels/Story/Easy/Level 3.xml:41". Empty if it is a source itself.
std::string Origin(const Folders& folders, const std::string& file, int line);

}  // namespace bake
