#include <algorithm>
#include <cmath>
#include <iterator>
#include <sstream>
#include <utility>

#include "Levels.h"
#include "Source.h"
#include "engine/data/Nearest.h"

// Builds the stages. The stages of a level differ little between modes and difficulties, so each file contains only the
// differences. A stage without differences needs no file. Medium inherits from Easy, Hard from Medium, and a challenge
// from the story.
//
//   <SceneInfoHandler from="Story/Easy/Level 5">   inherits all members that its <sceneInfo> does not set. List items
//                                                  inherit from the item with the same name.
//   <allowedUnits from="Story/Easy/Level 9"/>      copies a list from another stage
//   without="tutorials cardUnlocks"                in a <sceneInfo> or an item: members that it does not inherit
//
// These members are set automatically. Write them only to change them:
//
//   <musicName>, <allowableMainSkills>,            in the story on Easy: those of the level before
//   <summonerMaxLevelUpgrade>
//   <maxExpPoints>, <starScoreConditions>          maxExpPoints is the experience of all enemy groups, including those
//                                                  from nests and from splitting, times <experienceShare>, by default
//                                                  0.93. Players get a star each for 40, 70 and 100 % of it.
//   <terrainSize>                                  the size of the ground
//   <attackMultiplier> of a group                  that of the difficulty, from the list of levels
//   <gameAssets>                                   all templates that the stage names. Add only enemies that others
//                                                  summon, with the number that can exist at the same time:
//                                                  <GameAsset times="16"><name>Small Goo</name></GameAsset>
//
// A challenge does not inherit tutorials, comics and cards to win. These members are set automatically, too:
//
//   <challengePanel>                               the rules: a forbidden category of units, different for each
//                                                  difficulty, and a limit for upgrades that follows from the units
//   <allowedUnits>                                 the units of the story without that category
//
// The baked files contain every stage in full.

namespace fs = std::filesystem;

namespace bake {
namespace {

constexpr double USUAL_SHARE = 0.93;  // below 1, because some enemies always get away
constexpr double STARS[] = {0.4, 0.7, 1};

constexpr const char* GO_ON[] = {"musicName", "allowableMainSkills", "summonerMaxLevelUpgrade"};
constexpr const char *ONLY_IN_STORIES[] = {"tutorials", "cardUnlocks", "summonCardsAmt", "hasComic", "comicId"},
                     *ONLY_ON_STORY_WAYS[] = {"tutorial0", "hasComic", "comic"};
/// The categories that a challenge can forbid, if the level has units of this and of other categories. Each difficulty
/// forbids a different one.
constexpr const char* CATEGORIES[] = {"Magic", "Stealth", "Warrior", "Ranged"};

constexpr int SHOTS = 3, TRAPS = 6;
/// The Summoner has two more slots than levels. The unit of a card that is won during the battle may fill all of them.
constexpr int MORE_SLOTS_THAN_LEVELS = 2;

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

/// Copies all members from `from` that `record` does not set itself and does not exclude with `without`.
void TakeOver(const Records& records, pugi::xml_node record, pugi::xml_node from) {
    std::istringstream words(record.attribute("without").value());
    const std::set<std::string> without(std::istream_iterator<std::string>(words), {});
    std::vector<std::string> names;
    for (auto member : from.children()) names.push_back(member.name());
    for (auto& word : without)
        if (const std::string meant = SuggestNearest(word, names); !from.child(word.c_str()) && !meant.empty())
            throw records.Fault(record, "`without` names " + word + ", which is not there" + meant);
    for (auto member : from.children())
        if (!record.child(member.name()) && !without.count(member.name())) record.append_copy(member);
}

void RemoveOwnWords(pugi::xml_node node) {
    for (const char* word : {"from", "without", "times"}) node.remove_attribute(word);
    for (auto child : node.children()) RemoveOwnWords(child);
}

/// The parts of a stage's name, such as "Story/Easy/Level 5".
struct Name {
    explicit Name(const std::string& stage) {
        const fs::path path(stage);
        level = path.filename().string();
        difficulty = path.parent_path().filename().string();
        mode = path.parent_path().parent_path().string();
    }
    /// Returns the stage that this one inherits from by default, or an empty text.
    std::string Model() const {
        if (mode == "Challenge") return "Story/" + difficulty + "/" + level;
        return difficulty == "Hard" ? "Story/Medium/" + level : difficulty == "Medium" ? "Story/Easy/" + level : "";
    }
    std::string mode, difficulty, level;
};

class Stages {
public:
    explicit Stages(Records& records) : records(records) {}

    /// Returns a stage with everything that it inherits.
    pugi::xml_node Whole(const std::string& stage) {
        if (auto known = read.find(stage); known != read.end()) return known->second.document_element();
        const auto source = records.Root("Levels/" + stage + ".xml");
        auto root = source ? read[stage].append_copy(source) : LikeItsModel(stage);
        auto info = root.child("sceneInfo");
        for (auto member : info.children())
            if (auto from = member.attribute("from"))
                for (auto item : Other(stage, member, from).child(member.name()).children()) member.append_copy(item);
        if (auto from = root.attribute("from")) {
            auto other = Other(stage, root, from);
            pugi::xml_document untold;
            if (Name(stage).mode == "Challenge" && Name(from.value()).mode == "Story")
                other = WithoutTales(untold.append_copy(other));
            for (auto member : info.children())
                for (auto item : member.children())
                    if (auto namesake = Namesake(item, other.child(member.name()))) TakeOver(records, item, namesake);
            TakeOver(records, info, other);
        }
        if (Name(stage).Model().empty()) GoOn(info, LevelNamed(records, Name(stage).level).previous_sibling("Level"));
        return root;
    }

private:
    void GoOn(pugi::xml_node info, pugi::xml_node levelBefore) {
        for (const char* member : GO_ON)
            if (levelBefore && !info.child(member))
                info.append_copy(Whole("Story/Easy/" + std::string(levelBefore.attribute("name").value()))
                                     .child("sceneInfo")
                                     .child(member));
    }
    pugi::xml_node LikeItsModel(const std::string& stage) {
        const Name name(stage);
        const std::string model = name.Model();
        const auto level = LevelNamed(records, name.level);
        if (model.empty()) Miss(level, stage);
        auto root = read[stage].append_child("SceneInfoHandler");
        TakeOrigin(root, level);
        root.append_attribute("from") = model.c_str();
        auto info = root.append_child("sceneInfo");
        if (name.mode == "Challenge") {
            info.append_attribute("without") = "mapPans";
            auto star = info.append_child("starScoreConditions").append_child("StarScoreCondition");
            SetValue(star, "type", "EnemyDefeated");
            SetValue(star, "triggerName", LastToFall(Whole(model).child("sceneInfo")));
            SetValue(star, "starAmt", "1");
        }
        return root;
    }

    static pugi::xml_node WithoutTales(pugi::xml_node info) {
        for (const char* member : ONLY_IN_STORIES) info.remove_child(member);
        for (auto point : info.child("pathPoints").children())
            for (const char* member : ONLY_ON_STORY_WAYS) point.remove_child(member);
        return info;
    }
    /// Returns the last group that the Summoner must defeat to go on, or the last group of the stage if there is none.
    static std::string LastToFall(pugi::xml_node info) {
        std::string last = NameOf(info.child("enemySpawns").last_child());
        for (auto point : info.child("pathPoints").children())
            if (auto group = point.child("stayInBattleCond").child("affectedEnemySpawns").last_child())
                last = group.text().get();
        return last;
    }

    void Miss(pugi::xml_node asker, const std::string& stage) const {
        const fs::path path("Levels/" + stage);
        records.Need(asker, path.parent_path().string() + "/", path.filename().string());
    }

    pugi::xml_node Other(const std::string& stage, pugi::xml_node asker, pugi::xml_attribute from) {
        const std::string other = from.value(), list = asker.name();
        const Name name(other);
        underWay.insert(stage + list);
        if (underWay.contains(other + list)) throw records.Fault(asker, "the stage starts from itself");
        if (name.Model().empty() || !LevelNamed(records, name.level)) Miss(asker, other);
        auto info = Whole(other).child("sceneInfo");
        underWay.erase(stage + list);
        return info;
    }

    Records& records;
    std::map<std::string, pugi::xml_document> read;
    std::set<std::string> underWay;  // lists that are being read from other stages, to detect circles
};

/// Returns all enemy groups that are not disabled.
std::vector<pugi::xml_node> Groups(pugi::xml_node info) {
    std::vector<pugi::xml_node> groups;
    for (auto group : info.child("enemySpawns").children())
        if (ValueOf(group, "disabled") != "true") groups.push_back(group);
    return groups;
}

/// Calls `visit` for each class of enemies in a group, with its number.
template <class Visit>
void EachMember(pugi::xml_node group, Visit visit) {
    for (auto members : group.child("multipleSpawns").children())
        visit(members, ValueOf(members, "classType"), std::atoi(ValueOf(members, "amount").c_str()));
    for (auto member : group.child("manualEnemySets").children()) visit(member, ValueOf(member, "classType"), 1);
}

std::string WithBlanks(std::string name) {
    std::replace(name.begin(), name.end(), '_', ' ');
    return name;
}

/// Collects the templates that must be loaded before the battle begins.
class Assets {
public:
    Assets(Records& records, const Name& stage, pugi::xml_node info) : records(records), stage(stage), info(info) {}

    void Write() {
        for (auto one : info.child("gameAssets").children())
            Order(one, ValueOf(one, "name"), one.attribute("times").as_int(1));
        const auto ordered = std::exchange(assets, {});
        Ground();
        Add("Player/", "Summoner", 1);
        Units();
        Enemies(ordered);
        for (auto unit : info.child("npcSpawns").children()) Add(unit, "Player/", ValueOf(unit, "classType"));
        for (auto thing : info.child("obstacleSpawns").children()) Add(thing, "Stage/", ValueOf(thing, "assetName"));
        for (auto button : info.child("switchSpawns").children()) Add(button, "Stage/", ValueOf(button, "type"));
        for (auto prop : info.child("sceneAssetSpawns").children()) Add(prop, "Stage/", ValueOf(prop, "assetName"));
        for (auto skill : info.child("allowableMainSkills").children()) {
            const std::string name = skill.text().get();
            if (name == "Starfall" || name == "Trap") Add("Skill/", name, name == "Trap" ? TRAPS : 1);
        }
        for (auto& [asset, amount] : ordered)
            if (!Find(asset)) assets.emplace_back(asset, amount);

        info.remove_child("gameAssets");
        auto list = info.append_child("gameAssets");
        for (auto& [asset, amount] : assets) {
            const auto slash = asset.find('/') + 1;
            for (int i = 0; i < amount; ++i) {
                auto one = list.append_child("GameAsset");
                SetValue(one, "name", asset.substr(slash));
                SetValue(one, "path", asset.substr(0, slash));
                one.append_attribute("position") = "0 0 -1000";  // outside the screen
            }
        }
    }

private:
    using List = std::vector<std::pair<std::string, int>>;  // templates such as "Enemy/Dire Wolf", with their number

    int* Find(const std::string& asset) {
        for (auto& [known, amount] : assets)
            if (known == asset) return &amount;
        return nullptr;
    }
    void Add(const std::string& path, const std::string& name, int amount) {
        if (int* known = Find(path + name))
            *known += amount;
        else
            assets.emplace_back(path + name, amount);
    }
    void Add(pugi::xml_node asker, const std::string& path, const std::string& name) {
        records.Need(asker, "Prefabs/" + path, name);
        Add(path, name, 1);
    }
    /// Returns the version of an enemy for this difficulty, or the enemy itself. Bosses have different attacks for
    /// each.
    std::string Variant(const std::string& enemy) const {
        const std::string word = Difficulty(records, stage.mode, stage.difficulty).attribute("bosses").value();
        const std::string variant = enemy + " " + word;
        return !word.empty() && records.Has("Prefabs/Enemy/" + variant + ".xml") ? variant : enemy;
    }
    void Order(pugi::xml_node asker, const std::string& name, int amount) {
        for (const std::string path : {"Enemy/", "Player/", "Stage/", "Weapon/", "Skill/", "Props/"})
            if (records.Has("Prefabs/" + path + name + ".xml"))
                return Add(path, path == "Enemy/" ? Variant(name) : name, amount);
        records.Need(asker, "Prefabs/Enemy/", name);
    }

    void Ground() { Add("Terrain/", stage.level, 1); }

    void Units() {
        const int slots = std::atoi(ValueOf(info, "summonerMaxLevelUpgrade").c_str()) + MORE_SLOTS_THAN_LEVELS;
        for (auto card : info.child("cardUnlocks").children()) Add("Player/", ValueOf(card, "classType"), slots);

        const auto hired = records.Root("Data/GameData.xml").child("unitRecruits");
        for (auto unit : info.child("allowedUnits").children()) {
            const std::string name = ValueOf(unit, "classType");
            const Model model(records, "Prefabs/Player/" + name);
            const std::string shot = model.Value("projectileInfo", "bulletType");
            const bool isHired = hired.find_child([&](auto one) { return ValueOf(one, "classType") == name; });
            if (isHired || model.Value("attackType") != "Range") continue;  // their templates include their projectiles
            const std::string weapon = "Weapon/" + (shot.empty() ? "Arrow" : shot);
            if (!Find(weapon)) assets.emplace_back(weapon, SHOTS);
        }
    }

    void Enemies(const List& ordered) {
        std::map<std::string, List> known;  // by class
        for (auto& one : ordered)
            if (one.first.rfind("Enemy/", 0) == 0)
                known[Model(records, "Prefabs/" + one.first).Value("classType")].push_back(one);
        for (auto group : Groups(info)) {
            EachMember(group, [&](pugi::xml_node, const std::string& classType, int amount) {
                if (const auto its = known.find(classType); its != known.end()) {
                    for (auto& [asset, enough] : its->second)
                        if (!Find(asset)) assets.emplace_back(asset, enough);
                    return;
                }
                const std::string name = WithBlanks(classType);
                if (records.Has("Prefabs/Enemy/" + name + ".xml"))
                    Add("Enemy/", Variant(name), amount);
                else if (records.Has("Prefabs/Stage/" + name + ".xml"))
                    Add("Stage/", name, amount);
                // The content check reports unknown enemies and suggests similar names.
            });
        }
    }

    Records& records;
    const Name& stage;
    pugi::xml_node info;
    List assets;
};

/// Calculates the experience that the stage's enemies give, and from that the experience needed for each star.
class Experience {
public:
    /// Reads the enemies from the stage's assets, because the template for a class may differ between stages.
    Experience(Records& records, pugi::xml_node info) : records(records), info(info) {
        std::set<std::string> seen;
        for (auto asset : info.child("gameAssets").children()) {
            const std::string name = ValueOf(asset, "name");
            if (ValueOf(asset, "path") != "Enemy/" || !seen.insert(name).second) continue;
            const Model model(records, "Prefabs/Enemy/" + name);
            const auto parts = model.Behaviour("PassiveSkill_Multiply");
            enemies[model.Value("classType")] = {
                std::atoi(model.Value("enemyDetail", "exp").c_str()), ValueOf(parts, "enemyClass"),
                std::max(1, std::atoi(ValueOf(parts, "amountToSpawn").c_str())), parts};
        }
    }

    void WriteStars() {
        const auto share = info.child("experienceShare"), byHand = info.child("maxExpPoints");
        const int offered = Offered();
        if (share && (share.text().as_double() <= 0 || share.text().as_double() > 1))
            throw records.Fault(share,
                                std::string("\"") + share.text().get() + "\" is not a share: write it like 0.93");
        const double most = byHand  ? byHand.text().as_double()
                            : share ? std::nearbyint(offered * share.text().as_double())
                                    : std::nearbyint(offered * USUAL_SHARE);
        if (most > offered && offered > 0)
            throw records.Fault(byHand ? byHand : share, "the last star wants " + std::to_string(int(most)) +
                                                             " experience, and all that ever comes has " +
                                                             std::to_string(offered));
        info.remove_child("experienceShare");
        SetValue(info, "maxExpPoints", std::to_string(int(most)));
        if (info.child("starScoreConditions")) return;
        auto stars = info.append_child("starScoreConditions");
        for (const double part : STARS) {
            auto star = stars.append_child("StarScoreCondition");
            SetValue(star, "type", "EXP");
            SetValue(star, "value", std::to_string(int(std::nearbyint(most * part))));
            SetValue(star, "starAmt", "1");
        }
    }

private:
    struct Enemy {
        int experience = 0;
        std::string splitsInto;
        int parts = 0;
        pugi::xml_node written = {};
    };

    int Offered() const {
        int offered = 0;
        for (auto group : Groups(info))
            EachMember(group, [&, times = Times(group)](pugi::xml_node, const std::string& classType, int amount) {
                offered += times * amount * Of(classType);
            });
        return offered;
    }
    int Of(const std::string& classType, std::size_t generation = 0) const {
        const auto known = enemies.find(classType);
        if (known == enemies.end()) return 0;
        const auto& [experience, splitsInto, parts, written] = known->second;
        if (generation > enemies.size()) throw records.Fault(written, classType + " splits without end");
        return experience + (splitsInto.empty() ? 0 : parts * Of(splitsInto, generation + 1));
    }
    /// Returns how many times a group comes. Reinforcements come once for each call. A nest repeats its list until its
    /// number of calls is used up.
    int Times(pugi::xml_node called) const {
        if (ValueOf(called, "specialRole") != "Reinforcement") return 1;
        int times = 0;
        for (auto caller : Groups(info)) {
            std::vector<std::string> list;
            for (auto name : caller.child("reinforcements").children()) list.push_back(name.text().get());
            const bool isNest = ValueOf(caller, "spawnMode") == "StaticReinforcer";
            const std::size_t calls =
                isNest ? std::size_t(std::atoi(ValueOf(caller, "spawnCount").c_str())) : list.size();
            for (std::size_t i = 0; i < calls && !list.empty(); ++i) times += list[i % list.size()] == NameOf(called);
        }
        return times;
    }

    Records& records;
    pugi::xml_node info;
    std::map<std::string, Enemy> enemies;  // by class
};

/// Sets the rules of a challenge, and removes the units that they forbid.
class Rules {
public:
    Rules(Records& records, const Name& stage, pugi::xml_node info, pugi::xml_node story)
        : records(records), stage(stage), info(info), units(story.child("allowedUnits")) {}

    void Write() {
        std::vector<std::string> sensible;
        std::copy_if(std::begin(CATEGORIES), std::end(CATEGORIES), std::back_inserter(sensible),
                     [this](const char* category) { return ForbidsSomebody(category); });
        auto panel = info.child("challengePanel");
        if (!panel) panel = Usual(sensible.empty() ? CATEGORIES[0] : sensible[HowHard() % sensible.size()]);

        const std::string forbidden = ValueOf(panel, "withoutCategory");
        if (!sensible.empty() && !ForbidsSomebody(forbidden))
            throw records.Fault(panel, "\"No " + forbidden + "\" forbids nobody, or everybody" + ThereAre(sensible));
        info.remove_child("sealedUnits");
        auto sealed = info.append_child("sealedUnits");
        for (auto page : records.Root("Data/GameData.xml").child("collection").child("units").children())
            if (ValueOf(page, "hidden") != "true" && Is(page, forbidden))
                sealed.append_child("PlayerClassType").text().set(ValueOf(page, "classType").c_str());
        auto allowed = info.child("allowedUnits");
        for (auto unit = allowed.first_child(); unit;) {
            const auto here = std::exchange(unit, unit.next_sibling());
            if (Is(here, forbidden)) allowed.remove_child(here);
        }
    }

private:
    /// Returns the index of the difficulty. 0 is Easy.
    std::size_t HowHard() const {
        return std::size_t(std::find(std::begin(DIFFICULTIES), std::end(DIFFICULTIES), stage.difficulty) -
                           std::begin(DIFFICULTIES));
    }
    bool Is(pugi::xml_node unit, const std::string& category) const {
        return Model(records, "Prefabs/Player/" + ValueOf(unit, "classType")).Value("unitCategory") == category;
    }
    /// Whether the rule forbids some units of the level, but not all.
    bool ForbidsSomebody(const std::string& category) const {
        std::set<bool> forbids;
        for (auto unit : units.children()) forbids.insert(Is(unit, category));
        return forbids.size() == 2;
    }
    pugi::xml_node Usual(const std::string& category) {
        int highest = 1;
        for (auto unit : units.children()) highest = std::max(highest, std::atoi(ValueOf(unit, "maxLevel").c_str()));
        auto panel = info.append_child("challengePanel");
        SetValue(panel, "withoutCategory", category);
        SetValue(panel, "maxUpgradeLevel", std::to_string(std::max(1, highest - int(HowHard()))));
        return panel;
    }

    Records& records;
    const Name& stage;
    pugi::xml_node info, units;
};

/// Sets the stage's size to that of its ground, unless the stage has a smaller one.
void Size(Records& records, const std::string& level, pugi::xml_node info) {
    const auto ground = records.Root("art/grounds/" + level + ".xml");
    if (!ground)
        throw records.Fault(LevelNamed(records, level),
                            "there is no art/grounds/" + level + ".xml for \"" + level + "\"");
    const auto own = info.child("terrainSize");
    const auto size = own ? own : info.append_child("terrainSize");
    for (const auto& [side, usual] : {std::pair("width", GROUND_WIDTH), std::pair("height", GROUND_HEIGHT)}) {
        const int most = ground.attribute(side).as_int(usual);
        if (!size.child(side)) SetValue(size, side, std::to_string(most));
        if (std::atoi(ValueOf(size, side).c_str()) > most)
            throw records.Fault(
                size, "the ground ends before the stage: its " + std::string(side) + " is " + std::to_string(most));
    }
}

void Stage(Records& records, const std::string& file, pugi::xml_node into) {
    const Name name(fs::path(file).lexically_relative("Levels").replace_extension().generic_string());
    Stages stages(records);
    auto root = into.append_copy(stages.Whole(name.mode + "/" + name.difficulty + "/" + name.level));
    auto info = root.child("sceneInfo");

    const auto levels = Levels(records);
    const auto level = LevelNamed(records, name.level);
    SetValue(root, "order", std::to_string(std::find(levels.begin(), levels.end(), level) - levels.begin()), level);
    SetValue(info, "sceneName", name.level, level);
    SetValue(info, "sceneNameForDisplay", level.attribute("title").value(), level);
    SetValue(info, "description", level.attribute("description").value(), level);
    const auto multiplier = Difficulty(records, name.mode, name.difficulty).attribute("attackMultiplier");
    for (auto group : info.child("enemySpawns").children())
        if (multiplier && !level.attribute("endless").as_bool() && !group.child("attackMultiplier"))
            SetValue(group, "attackMultiplier", multiplier.value());
    Size(records, name.level, info);
    if (name.mode == "Challenge") Rules(records, name, info, stages.Whole(name.Model()).child("sceneInfo")).Write();
    Assets(records, name, info).Write();
    Experience(records, info).WriteStars();
    RemoveOwnWords(root);
}

}  // namespace

std::vector<Job> StageJobs(const Folders& folders) {
    std::vector<fs::path> inputs = FilesBelow(folders.content / "Levels", ".xml");
    for (auto& file : FilesBelow(folders.content / "Prefabs", ".xml")) inputs.push_back(file);
    for (auto& file : FilesBelow(folders.content / "art" / "grounds", ".xml")) inputs.push_back(file);
    inputs.push_back(folders.content / "Data" / "GameData.xml");

    std::vector<Job> jobs;
    const std::string mark = MarkOf(inputs);
    Records records(folders);
    for (auto level : Levels(records))
        for (const char* mode : MODES)
            for (const char* difficulty : DIFFICULTIES) {
                if (level.attribute("endless").as_bool() && std::string(mode) == "Challenge") continue;
                const std::string stage = std::string(mode) + "/" + difficulty + "/" + level.attribute("name").value();
                jobs.push_back(RecordJob(folders, "Levels/" + stage + ".xml", mark, Stage));
            }
    for (auto& file : FilesBelow(folders.content / "Levels", ".xml")) {
        const std::string name = file.stem().string();
        if (file.filename() == fs::path(LEVEL_LIST).filename() || LevelNamed(records, name)) continue;
        const std::string reason =
            std::string("no level in ") + LEVEL_LIST + " has this name" + SuggestNearest(name, LevelNames(records));
        jobs.push_back({file.string(), {file}, {}, mark, [file, reason] { throw SourceError(file, 1, reason); }});
    }
    return jobs;
}

}  // namespace bake
