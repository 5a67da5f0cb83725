#include <algorithm>
#include <array>
#include <cmath>

#include "Levels.h"
#include "Source.h"

// Fills in the pages of the collection in Data/GameData.xml. Their numbers come from the templates that the battle
// uses. The file itself contains only what is written nowhere else: descriptions, tips, a different name, and the level
// that unlocks a page.

namespace fs = std::filesystem;

namespace bake {
namespace {

/// The earliest game levels that unlock the tabs of a unit's page. There is a tab for each level of the unit, and the
/// last one is written twice. The first tab opens with the unit.
constexpr const char* TABS_OPEN_AT[] = {"Level 0", "Level 1", "Level 3", "Level 6", "Level 9", "Level 9"};

struct Stat {
    const char *member, *upgrade;
};
constexpr Stat STATS[] = {{"health", "Health"},
                          {"attackValueRange", "AttackValueRange"},
                          {"defense", "Defense"},
                          {"magDefense", "MagicDefense"}};
using Stats = std::array<std::string, std::size(STATS)>;

/// Whether a stat is too small to count in a battle.
bool IsNone(const std::string& value) { return std::abs(std::atof(value.c_str())) < 0.001; }

/// Writes a member, unless its value is empty or zero.
void Write(pugi::xml_node record, const char* member, std::string value) {
    if (value.empty()) return;
    if (IsNone(value) && value.find(' ') == value.npos) return;
    if (std::string_view(member) != "attackValueRange") return SetValue(record, member, value);
    std::replace(value.begin(), value.end(), ',', ' ');
    auto range = record.append_child(member);
    const auto blank = value.find(' ');
    SetValue(range, "min", value.substr(0, blank));
    if (blank == value.npos) return;  // the content check reports the missing upper end
    SetValue(range, "max", value.substr(value.find_first_not_of(' ', blank)));
}

/// Returns the pause between two attacks of a class.
std::string Pause(const Model& model, const char* detail) {
    const std::string strike = model.Value(detail, "coolDownSpeed"), shot = model.Value(detail, "coolDownSpeed_range");
    const bool shoots = model.Value("attackType") == "Range" && !shot.empty();
    return shoots && std::atof(shot.c_str()) < std::atof(strike.c_str()) ? shot : strike;
}

class Books {
public:
    explicit Books(Records& records) : records(records), levels(LevelNames(records)) {}

    void Unit(pugi::xml_node page) {
        const std::string classType = ValueOf(page, "classType");
        records.Need(Part(page, "classType"), "Prefabs/Player/", classType);
        const Model model(records, "Prefabs/Player/" + classType);
        Head(page, model, classType);
        if (ValueOf(page, "hidden") == "true") return;
        WalksAsDrawn(model);
        auto detail = page.append_child("detail");
        Write(detail, "mana", model.Value("characterDetail", "mana"));
        Write(detail, "coolDownSpeed", Pause(model, "characterDetail"));

        Stats stats;
        for (std::size_t i = 0; i < stats.size(); ++i) stats[i] = model.Value("characterDetail", STATS[i].member);
        const std::string first = ValueOf(page, "unlockAtLevel");
        if (first.empty())
            throw records.Fault(page, classType + " needs an unlockAtLevel: the level that opens his page");
        const std::size_t opensAt = PlaceOf(Part(page, "unlockAtLevel"), first);
        page.remove_child("unlockAtLevel");
        auto tabs = page.append_child("upgradeStats");
        auto level = model.List("UpgradeController", "levelUps").first_child();
        for (const char* opens : TABS_OPEN_AT) {
            auto tab = tabs.append_child("BasicStats");
            SetValue(tab, "unlockAtLevel", opensAt > PlaceOf(page, opens) ? first : opens);
            for (std::size_t i = 0; i < stats.size(); ++i) Write(tab, STATS[i].member, stats[i]);
            for (auto upgrade : level.child("upgrades").children())
                for (std::size_t i = 0; i < stats.size(); ++i)
                    if (ValueOf(upgrade, "type") == STATS[i].upgrade) stats[i] = Changed(upgrade);
            level = level.next_sibling();
        }
    }

    void Enemy(pugi::xml_node page) {
        const std::string classType = ValueOf(page, "classType");
        std::string name = classType;
        std::replace(name.begin(), name.end(), '_', ' ');
        const bool isHidden = ValueOf(page, "hidden") == "true";
        if (!isHidden) records.Need(Part(page, "classType"), "Prefabs/Enemy/", name);
        const Model model(records, "Prefabs/Enemy/" + name);
        Head(page, model, name);
        if (isHidden) return;
        WalksAsDrawn(model);
        auto detail = page.append_child("detail"), stats = page.append_child("stats");
        for (const char* member : {"mana", "exp", "defense", "magDefense"})
            Write(detail, member, model.Value("enemyDetail", member));
        Write(detail, "coolDownSpeed", Pause(model, "enemyDetail"));
        const std::string opens = ValueOf(page, "unlockAtLevel");
        page.remove_child("unlockAtLevel");
        std::vector<std::string> met = opens.empty() ? MetIn(classType) : std::vector{opens};
        SetValue(stats, "unlockAtLevel", met.front());
        auto later = page.append_child("alsoMetIn");
        for (auto level = met.begin() + 1; level != met.end(); ++level)
            later.append_child("string").text().set(level->c_str());
        for (const Stat& stat : STATS) Write(stats, stat.member, model.Value("enemyDetail", stat.member));
    }

private:
    /// Returns the new value that an upgrade gives to a stat.
    std::string Changed(pugi::xml_node upgrade) const {
        const std::string type = ValueOf(upgrade, "type"), values = ValueOf(upgrade, "values");
        const bool isRange = type == "AttackValueRange";
        if (isRange != (std::count(values.begin(), values.end(), ',') == 1))
            throw records.Fault(upgrade, isRange ? type + " needs two values: values=\"11, 17\""
                                                 : type + " needs value=\"..\", not values");
        return isRange ? values : ValueOf(upgrade, "value");
    }

    /// Checks that the speed of a figure's walk matches its real speed. Otherwise its feet would slide. Flying figures
    /// have no speed in their drawing.
    void WalksAsDrawn(const Model& model) {
        const auto figure = records.Root("art/figures/" + model.Figure() + ".xml");
        const auto rig = records.Root(std::string("art/") + figure.attribute("from").value());
        const auto own = figure.child("look").attribute("speed"), its = rig.child("look").attribute("speed");
        const std::string drawn = own ? own.value() : its.value(), speed = model.Value("speed");
        if (figure && !drawn.empty() && !speed.empty() && std::atof(drawn.c_str()) != std::atof(speed.c_str()))
            throw records.Fault(figure.child("look") ? figure.child("look") : figure,
                                "his feet would slide: his speed is " + speed +
                                    ", but his figure is drawn for speed=\"" + drawn + "\"");
    }

    /// Returns the member's element, for error messages, or the whole page if it has none.
    static pugi::xml_node Part(pugi::xml_node page, const char* member) {
        return page.child(member) ? page.child(member) : page;
    }

    void Head(pugi::xml_node page, const Model& model, const std::string& name) {
        for (const char* member : {"attackType", "combatType"})
            if (const std::string value = model.Value(member); !page.child(member) && !value.empty())
                SetValue(page, member, value);
        if (!page.child("name")) SetValue(page, "name", name);
    }

    std::size_t PlaceOf(pugi::xml_node asker, const std::string& level) const {
        const auto place = std::find(levels.begin(), levels.end(), level);
        if (place == levels.end()) throw records.Fault(asker, "no level \"" + level + "\"" + ThereAre(levels));
        return std::size_t(place - levels.begin());
    }

    /// Returns the story levels in which the enemy class appears, or the last level if there are none.
    std::vector<std::string> MetIn(const std::string& classType) {
        std::vector<std::string> met;
        for (auto& level : levels) {
            const auto stage = records.Root("Levels/Story/Easy/" + level + ".xml");
            if (stage.find_node([&](auto node) {
                    return std::string_view(node.name()) == "classType" && node.text().get() == classType;
                }))
                met.push_back(level);
        }
        if (met.empty()) met.push_back(levels.empty() ? "" : levels.back());
        return met;
    }

    Records& records;
    std::vector<std::string> levels;
};

/// Fills in facts in the texts of quests and achievements, such as the titles of levels.
void TellFacts(Records& records, pugi::xml_node node) {
    if (const std::string text = node.text().get(); text.find('{') != text.npos)
        node.text().set(WithFacts(records, text).c_str());
    for (auto child : node.children())
        if (child.type() == pugi::node_element) TellFacts(records, child);
}

void Fill(Records& records, const std::string& file, pugi::xml_node into) {
    auto data = into.append_copy(records.Root(file));
    Books books(records);
    for (auto page : data.child("collection").child("units").children()) books.Unit(page);
    for (auto page : data.child("collection").child("enemies").children()) books.Enemy(page);
    TellFacts(records, data);
}

}  // namespace

std::vector<Job> BookJobs(const Folders& folders) {
    std::vector<fs::path> sources = FilesBelow(folders.content / "Levels" / "Story" / "Easy", ".xml");
    for (const char* room : {"Prefabs/Player", "Prefabs/Enemy", "art/figures"})
        for (auto& file : FilesBelow(folders.content / room, ".xml")) sources.push_back(file);
    const std::string data = "Data/GameData.xml";
    sources.push_back(folders.content / data);
    sources.push_back(folders.content / LEVEL_LIST);
    return {RecordJob(folders, data, MarkOf(sources), Fill)};
}

}  // namespace bake
