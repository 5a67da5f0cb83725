#pragma once
#include <map>
#include <pugixml.hpp>
#include <set>

#include "Job.h"

// Records of the game that are built from several sources, so that every fact is written only once:
//
//   Levels/<mode>/<difficulty>/..   stages, which inherit from each other: Stages.cpp
//   Data/GameData.xml               pages of the collection, with values from the templates: Books.cpp
//   Data/AnimEventData.xml          animated scenes of the stages, for the story and for challenges: Levels.cpp
//   Interface/WorldMap.xml          the map with all levels, and other texts that name levels: Levels.cpp

namespace bake {

/// The attribute with the file and line in which an element was written.
constexpr auto ORIGIN_ATTRIBUTE = "written-at";

/// Reads sources below content/. Adds the ORIGIN attribute to each element, which stays with it when it is copied.
class ContentReader {
public:
    explicit ContentReader(const Folders& folders) : folder(folders.content) {}

    /// Returns the root of a file such as "Levels/Story/Easy/Level 3.xml", or an empty node if it does not exist.
    pugi::xml_node Root(const std::string& file);
    bool HasFile(const std::string& file) const { return std::filesystem::is_regular_file(folder / file); }
    /// Whether the folder `subfolder` has a file whose name ends with the word `lastWord`, such as "Stinger Hard".
    bool HasFileEndingWith(const std::string& subfolder, const std::string& lastWord) const;
    /// Throws a SourceError if there is no template with this name below the folder. The message suggests a similar
    /// name.
    void RequireTemplate(pugi::xml_node referringNode, const std::string& subfolder, const std::string& name) const;
    /// Returns an error with the file and line in which the element was written.
    SourceError ErrorAt(pugi::xml_node node, const std::string& message) const;

private:
    std::filesystem::path folder;
    std::map<std::string, pugi::xml_document> files;
};

/// The values of a template's main behaviour, such as UnitController or EnemyController, including those that it
/// inherits from other templates.
class CharacterTemplate {
public:
    /// Reads a template such as "Prefabs/Player/Knight". The model converts to false if there is none.
    CharacterTemplate(ContentReader& content, const std::string& path);
    explicit operator bool() const { return !inheritanceChain.empty(); }

    /// Returns the value of a member such as "speed", or of a part of a record, such as "characterDetail", "health".
    /// Returns an empty text if no template sets it.
    std::string Value(const char* member, const char* part = nullptr) const;
    /// Returns the name of its figure, which is the collection of its "Sprite". May be empty.
    std::string FigureName() const;
    /// Returns another behaviour from the nearest template that has it, or an empty node.
    pugi::xml_node FindBehaviour(const char* name) const;
    /// Returns a list of one of its behaviours, or an empty node.
    pugi::xml_node FindList(const char* behaviour, const char* member) const;

private:
    std::vector<pugi::xml_node> inheritanceChain;  // the template itself, then those that it inherits from
};

/// Returns the value of a member, which may be written as an attribute or as an element.
std::string ValueOf(pugi::xml_node record, const char* member);
void SetValue(pugi::xml_node record, const char* member, const std::string& value, pugi::xml_node originSource = {});
/// Makes error messages about `target` point to where `originSource` was written.
void CopyOrigin(pugi::xml_node target, pugi::xml_node originSource);

/// A function that builds one record below `parent`.
using RecordBuilder = void (*)(ContentReader& content, const std::string& file, pugi::xml_node parent);
/// Returns the job that writes a record for the game. It runs when `sourceHash`, the hash of its sources, has changed.
Job RecordJob(const Folders& folders, const std::string& file, const std::string& sourceHash,
              RecordBuilder buildRecord);
std::string HashOfFiles(const std::vector<std::filesystem::path>& files);
/// Returns where a line of a baked record was written, such as "Levels/Story/Easy/Level 3.xml:41". Returns an empty
/// text if the file is not a record but a copy of its source.
std::string FindOrigin(const Folders& folders, const std::string& file, int line);

}  // namespace bake
