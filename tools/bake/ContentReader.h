#pragma once
#include <map>
#include <pugixml.hpp>
#include <set>

#include "Job.h"

// Records are XML files of the game that are built from several sources, so that every fact is written only once:
//
//   Levels/<mode>/<difficulty>/..   stages, which inherit from each other: Stages.cpp. Lists of levels: Levels.cpp
//   Data/GameData.xml               pages about units and enemies, with values from their templates: Books.cpp
//   Data/AnimEventData.xml          animated scenes of the stages, for the story and for challenges: Levels.cpp
//   Interface/WorldMap.xml          the map with all levels: Levels.cpp
//   Prefabs/Terrain/..              the terrains of levels that have no terrain file: Levels.cpp

namespace bake {

/// The name of the attribute that says in which file and line an element was written.
constexpr auto ORIGIN_ATTRIBUTE = "written-at";

/// Reads XML files below content/. Adds ORIGIN_ATTRIBUTE to each element. Copies of the element keep this attribute, so
/// that errors in the copies can be reported where the element was written.
class ContentReader {
public:
    explicit ContentReader(const Folders& folders) : folder(folders.content) {}

    /// Returns the root of a file such as "Levels/Story/Easy/Level 3.xml", or an empty node if it does not exist.
    pugi::xml_node Root(const std::string& file);
    bool HasFile(const std::string& file) const { return std::filesystem::is_regular_file(folder / file); }
    /// Whether the folder has a file whose name has this last word. The last word of "Stinger Hard.xml" is "Hard".
    bool HasFileEndingWith(const std::string& subfolder, const std::string& lastWord) const;
    /// Throws a SourceError if the folder has no template or stage with this name. The message has the line of the
    /// element that refers to the file, and suggests a similar name. `subfolder` ends with "/".
    void RequireTemplate(pugi::xml_node referringNode, const std::string& subfolder, const std::string& name) const;
    /// Returns an error with the file and line in which the element was written, to be thrown.
    SourceError ErrorAt(pugi::xml_node node, const std::string& message) const;

private:
    std::filesystem::path folder;
    std::map<std::string, pugi::xml_document> files;
};

/// The template of a unit, an enemy or the Summoner, with all that it inherits from other templates.
class CharacterTemplate {
public:
    /// Reads a template such as "Prefabs/Player/Knight". If it does not exist, the object converts to false.
    CharacterTemplate(ContentReader& content, const std::string& path);
    explicit operator bool() const { return !inheritanceChain.empty(); }

    /// Returns the value of a member of the main behaviour, which is a UnitController or EnemyController, for example.
    /// If the member is a record, `part` names the value in it: Value("characterDetail", "health"). Returns an empty
    /// text if no template sets the value.
    std::string Value(const char* member, const char* part = nullptr) const;
    /// Returns the name of the character's figure, such as "Dire Wolf". May be empty.
    std::string FigureName() const;
    /// Returns the behaviour with this class name from the nearest template that has one, or an empty node.
    pugi::xml_node FindBehaviour(const char* name) const;
    /// Returns a member of a behaviour that is a list, or an empty node.
    pugi::xml_node FindList(const char* behaviour, const char* member) const;

private:
    std::vector<pugi::xml_node> inheritanceChain;  // the template itself, then those that it inherits from
};

/// Returns the value of a member, which may be written as an attribute or as an element.
std::string ValueOf(pugi::xml_node record, const char* member);
/// Sets a member, written as an element. Errors in the value are reported where `originSource` was written, if given.
void SetValue(pugi::xml_node record, const char* member, const std::string& value, pugi::xml_node originSource = {});
/// Makes error messages about `target` point to where `originSource` was written.
void CopyOrigin(pugi::xml_node target, pugi::xml_node originSource);

/// A function that builds the record for this file, as a child of `parent`.
using RecordBuilder = void (*)(ContentReader& content, const std::string& file, pugi::xml_node parent);
/// Returns the job that writes a record for the game. The job runs when the hash of its sources has changed.
Job RecordJob(const Folders& folders, const std::string& file, const std::string& sourceHash,
              RecordBuilder buildRecord);
/// Returns one hash for the names and contents of all these files. Ignores missing files.
std::string HashOfFiles(const std::vector<std::filesystem::path>& files);
/// Returns the source of a line in a baked record, such as "Levels/Story/Easy/Level 3.xml:41". For line 0, which means
/// the whole file, returns only the name of the source. Returns an empty text if the file is not a record but a copy of
/// its source. Knows only records for which RecordJob has been called.
std::string FindOrigin(const Folders& folders, const std::string& file, int line);

}  // namespace bake
