#include <iterator>
#include <set>
#include <sstream>

#include "Source.h"

// A level's stages differ little between modes and difficulties, so each says only what is its own:
//
//   <SceneInfoHandler from="Story/Easy/Level 5">   what its <sceneInfo> does not say is as in that stage; so is what an
//                                                  item does not say that has a namesake there
//   <allowedUnits from="Story/Easy/Level 9"/>      as in yet another stage
//   without="tutorials cardUnlocks"                in a <sceneInfo> or an item: what it does not take over
//   <GameAsset times="4">                          so many of them
//
// The game finds every stage written out.

namespace fs = std::filesystem;

namespace bake {
namespace {

std::string NameOf(pugi::xml_node item) {
    for (const char* member : {"name", "classType"})
        if (auto name = item.child(member)) return name.text().get();
    return "";
}

pugi::xml_node Namesake(pugi::xml_node item, pugi::xml_node list) {
    const std::string name = NameOf(item);
    if (name.empty()) return {};
    return list.find_child([&](pugi::xml_node other) { return NameOf(other) == name; });
}

/// What `record` does not say itself.
void TakeOver(pugi::xml_node record, pugi::xml_node from) {
    std::istringstream words(record.attribute("without").value());
    const std::set<std::string> without(std::istream_iterator<std::string>(words), {});
    for (auto member : from.children())
        if (!record.child(member.name()) && !without.count(member.name())) record.append_copy(member);
}

/// Items stand as often as they say; what only the baker reads goes.
void WriteOut(pugi::xml_node node) {
    for (auto child = node.first_child(); child;) {
        const auto next = child.next_sibling();
        WriteOut(child);
        for (int more = child.attribute("times").as_int(1); more > 1; --more) node.insert_copy_after(child, child);
        child = next;
    }
    for (auto copy : node.children()) copy.remove_attributes();
}

class Stages {
public:
    explicit Stages(const Folders& folders) : folder(folders.content / "Levels") {}

    fs::path FileOf(const std::string& stage) const { return folder / (stage + ".xml"); }

    /// "Story/Easy/Level 5" with all that it takes from others.
    pugi::xml_node Whole(const std::string& stage) {
        if (auto known = read.find(stage); known != read.end()) return known->second.document_element();
        const SourceFile file(FileOf(stage));
        auto root = read[stage].append_copy(file.Root());
        auto info = root.child("sceneInfo");
        for (auto member : info.children())
            if (auto from = member.attribute("from"))
                for (auto item : Other(file, from).child(member.name()).children()) member.append_copy(item);
        if (auto from = root.attribute("from")) {
            const auto other = Other(file, from);
            for (auto member : info.children())
                for (auto item : member.children())
                    if (auto namesake = Namesake(item, other.child(member.name()))) TakeOver(item, namesake);
            TakeOver(info, other);
        }
        return root;
    }

    /// Whom it has read.
    std::vector<fs::path> Files() const {
        std::vector<fs::path> files;
        for (auto& [stage, document] : read) files.push_back(FileOf(stage));
        return files;
    }

private:
    pugi::xml_node Other(const SourceFile& file, pugi::xml_attribute from) {
        if (!fs::is_regular_file(FileOf(from.value())))
            throw file.Fault(file.Root(), "no stage " + std::string(from.value()));
        return Whole(from.value()).child("sceneInfo");
    }

    fs::path folder;
    std::map<std::string, pugi::xml_document> read;
};

}  // namespace

std::vector<Job> StageJobs(const Folders& folders) {
    std::vector<Job> jobs;
    for (auto& file : FilesBelow(folders.content / "Levels", ".xml")) {
        const auto path = file.lexically_relative(folders.content / "Levels");
        const std::string stage = fs::path(path).replace_extension().generic_string();
        std::vector<fs::path> inputs{file};
        try {
            Stages stages(folders);
            stages.Whole(stage);
            inputs = stages.Files();
        } catch (const SourceError&) {
        }
        const auto to = folders.out / "Levels" / path;
        jobs.push_back({"Levels/" + path.generic_string(), inputs, {to}, "", [folders, stage, to] {
                            Stages stages(folders);
                            pugi::xml_document whole;
                            whole.append_copy(stages.Whole(stage));
                            WriteOut(whole);
                            whole.save_file(to.c_str(), "", pugi::format_raw);
                        }});
    }
    return jobs;
}

}  // namespace bake
