#include <algorithm>
#include <cmath>
#include <iterator>
#include <sstream>
#include <utility>

#include "Levels.h"
#include "Source.h"
#include "engine/data/Nearest.h"

// Builds the stages. The stages of a level differ little between modes and difficulties, so each file contains only the
// differences. A stage without differences needs no file. Then Medium inherits from Easy, Hard from Medium, and a
// challenge from the story.
//
//   <SceneInfoHandler from="Story/Easy/Level 5">   inherits all members that its <sceneInfo> does not set. A list that
//                                                  it sets has only the items written there. Each of them inherits from
//                                                  the item with the same name.
//   <allowedUnits from="Story/Easy/Level 9"/>      copies a list from another stage
//   without="tutorials cardUnlocks"                in a <sceneInfo> or an item: members that it does not inherit
//
// These members are set automatically. Write them only to change them:
//
//   <musicName>, <allowableMainSkills>,            in the story on Easy: those of the level before
//   <summonerMaxLevelUpgrade>
//   <maxExpPoints>, <starScoreConditions>          maxExpPoints is the experience for all enemies, including those that
//                                                  others call or split into, times <experienceShare>, by default 0.93.
//                                                  Players get a star each for 40, 70 and 100 % of maxExpPoints.
//   <terrainSize>                                  the size of the ground
//   <attackMultiplier> of a group                  that of the difficulty, from the list of levels; not in endless
//                                                  levels
//   <gameAssets>                                   all templates that the stage names. Add only enemies that others
//                                                  summon, with the number that can exist at the same time:
//                                                  <GameAsset times="16"><name>Small Goo</name></GameAsset>
//
// A challenge does not inherit tutorials, comics and cards to win. A challenge without a file has no camera movements
// (mapPans) either, and only one star, for defeating the last enemy group on the way. These members are set
// automatically, too:
//
//   <challengePanel>                               the rules: a forbidden category of units, if possible another for
//                                                  each difficulty, and the highest level of upgraded units
//   <allowedUnits>                                 the units of the story without that category
//
// The baked files contain every stage in full. In the functions below, `info` is the <sceneInfo> of a stage.

namespace fs = std::filesystem;

namespace bake {
namespace {

/// The share of all experience in a stage that the last star requires. Below 1, because some enemies always get away.
constexpr double DEFAULT_EXPERIENCE_SHARE = 0.93;
/// The shares of that experience that give the first, second and third star.
constexpr double STAR_SHARES[] = {0.4, 0.7, 1};

/// Members that a stage of the story on Easy takes from the level before if it does not set them itself.
constexpr const char* MEMBERS_FROM_PREVIOUS_LEVEL[] = {"musicName", "allowableMainSkills", "summonerMaxLevelUpgrade"};
/// Members of a stage and of its path points that challenges do not inherit from the story.
constexpr const char *STORY_ONLY_MEMBERS[] = {"tutorials", "cardUnlocks", "summonCardsAmt", "hasComic", "comicId"},
                     *STORY_ONLY_POINT_MEMBERS[] = {"tutorial0", "hasComic", "comic"};
/// The categories that a challenge can forbid, if the level has units of this and of other categories. The difficulties
/// forbid them in turn.
constexpr const char* FORBIDDABLE_CATEGORIES[] = {"Magic", "Stealth", "Warrior", "Ranged"};

/// How many objects are loaded for each kind of projectile, and for the trap skill.
constexpr int PROJECTILE_COUNT = 3, TRAP_COUNT = 6;
/// The Summoner has two more slots for units than she has levels. A unit whose card is won during the battle may fill
/// all of them.
constexpr int EXTRA_UNIT_SLOTS = 2;

/// Returns the name or class by which a list item can be found in the same list of another stage, or an empty text.
std::string ItemName(pugi::xml_node item) {
    for (const char* member : {"name", "classType"})
        if (auto name = item.child(member)) return name.text().get();
    return "";
}

pugi::xml_node FindItemWithSameName(pugi::xml_node item, pugi::xml_node list) {
    const std::string name = ItemName(item);
    if (name.empty()) return {};
    return list.find_child([&](pugi::xml_node other) { return ItemName(other) == name; });
}

/// Copies all members of `parentRecord` that the record does not set itself and does not exclude with without="..".
void InheritMembers(const ContentReader& content, pugi::xml_node record, pugi::xml_node parentRecord) {
    std::istringstream words(record.attribute("without").value());
    const std::set<std::string> excludedMembers(std::istream_iterator<std::string>(words), {});

    // The parent need not have all excluded members, but a name that is similar to one of its members is a mistake.
    std::vector<std::string> names;
    for (auto member : parentRecord.children()) names.push_back(member.name());
    for (auto& excluded : excludedMembers)
        if (const std::string suggestion = SuggestNearest(excluded, names);
            !parentRecord.child(excluded.c_str()) && !suggestion.empty())
            throw content.ErrorAt(record,
                                  "`without` names " + excluded + ", which the other stage does not have" + suggestion);

    for (auto member : parentRecord.children())
        if (!record.child(member.name()) && !excludedMembers.count(member.name())) record.append_copy(member);
}

/// Removes the attributes that only the baker understands.
void RemoveBakerAttributes(pugi::xml_node node) {
    for (const char* attribute : {"from", "without", "times"}) node.remove_attribute(attribute);
    for (auto child : node.children()) RemoveBakerAttributes(child);
}

/// The parts of a stage's name, such as "Story/Easy/Level 5".
struct StageName {
    explicit StageName(const std::string& stage) {
        const fs::path path(stage);
        level = path.filename().string();
        difficulty = path.parent_path().filename().string();
        mode = path.parent_path().parent_path().string();
    }
    /// Returns the stage from which this one inherits if it has no file. Empty for the story on Easy, which needs a
    /// file.
    std::string ParentStage() const {
        if (mode == "Challenge") return "Story/" + difficulty + "/" + level;
        return difficulty == "Hard" ? "Story/Medium/" + level : difficulty == "Medium" ? "Story/Easy/" + level : "";
    }
    std::string mode, difficulty, level;
};

/// Reads stages and completes them with what they inherit from other stages.
class StageInheritance {
public:
    explicit StageInheritance(ContentReader& content) : content(content) {}

    /// Returns a stage with everything that it inherits.
    pugi::xml_node CompleteStage(const std::string& stage) {
        if (auto finishedStage = stageDocuments.find(stage); finishedStage != stageDocuments.end())
            return finishedStage->second.document_element();
        const auto source = content.Root("Levels/" + stage + ".xml");
        auto root = source ? stageDocuments[stage].append_copy(source) : CreateFromParentStage(stage);
        auto info = root.child("sceneInfo");

        // Fill lists such as <allowedUnits from="Story/Easy/Level 9"/>.
        for (auto member : info.children())
            if (auto sourceStage = member.attribute("from"))
                for (auto item : ReadOtherStage(stage, member, sourceStage).child(member.name()).children())
                    member.append_copy(item);

        if (auto parentStage = root.attribute("from")) {
            auto parentInfo = ReadOtherStage(stage, root, parentStage);
            pugi::xml_document storyCopy;
            if (StageName(stage).mode == "Challenge" && StageName(parentStage.value()).mode == "Story")
                parentInfo = RemoveStoryMembers(storyCopy.append_copy(parentInfo));
            for (auto member : info.children())
                for (auto item : member.children())
                    if (auto parentItem = FindItemWithSameName(item, parentInfo.child(member.name())))
                        InheritMembers(content, item, parentItem);
            InheritMembers(content, info, parentInfo);
        }

        // Only the story on Easy continues the level before. The other stages of a level inherit these members from it.
        if (StageName(stage).ParentStage().empty())
            CopyFromPreviousLevel(info, FindLevel(content, StageName(stage).level).previous_sibling("Level"));
        return root;
    }

private:
    /// Copies the members that continue from level to level, such as the music, unless the stage sets them itself.
    void CopyFromPreviousLevel(pugi::xml_node info, pugi::xml_node previousLevel) {
        for (const char* member : MEMBERS_FROM_PREVIOUS_LEVEL)
            if (previousLevel && !info.child(member))
                info.append_copy(CompleteStage("Story/Easy/" + std::string(previousLevel.attribute("name").value()))
                                     .child("sceneInfo")
                                     .child(member));
    }

    /// Creates a stage that has no file. CompleteStage then copies everything else from the parent stage. In a
    /// challenge, the star is for defeating the last group.
    pugi::xml_node CreateFromParentStage(const std::string& stage) {
        const StageName name(stage);
        const std::string parentStage = name.ParentStage();
        const auto levelEntry = FindLevel(content, name.level);
        if (parentStage.empty()) RequireStageFile(levelEntry, stage);  // throws, because there is no file
        auto root = stageDocuments[stage].append_child("SceneInfoHandler");
        CopyOrigin(root, levelEntry);
        root.append_attribute("from") = parentStage.c_str();
        auto info = root.append_child("sceneInfo");
        if (name.mode == "Challenge") {
            info.append_attribute("without") = "mapPans";
            auto star = info.append_child("starScoreConditions").append_child("StarScoreCondition");
            SetValue(star, "type", "EnemyDefeated");
            SetValue(star, "triggerName", LastRequiredGroup(CompleteStage(parentStage).child("sceneInfo")));
            SetValue(star, "starAmt", "1");
        }
        return root;
    }

    /// Removes tutorials, comics and other members that only the story has.
    static pugi::xml_node RemoveStoryMembers(pugi::xml_node info) {
        for (const char* member : STORY_ONLY_MEMBERS) info.remove_child(member);
        for (auto point : info.child("pathPoints").children())
            for (const char* member : STORY_ONLY_POINT_MEMBERS) point.remove_child(member);
        return info;
    }

    /// Returns the name of the last enemy group that the Summoner must defeat to go on. If she need not defeat any,
    /// returns the last group of the stage.
    static std::string LastRequiredGroup(pugi::xml_node info) {
        std::string lastGroup = ItemName(info.child("enemySpawns").last_child());
        for (auto point : info.child("pathPoints").children())
            if (auto group = point.child("stayInBattleCond").child("affectedEnemySpawns").last_child())
                lastGroup = group.text().get();
        return lastGroup;
    }

    /// Throws a SourceError at the line of `referringNode` if the stage has no file.
    void RequireStageFile(pugi::xml_node referringNode, const std::string& stage) const {
        const fs::path path("Levels/" + stage);
        content.RequireTemplate(referringNode, path.parent_path().string() + "/", path.filename().string());
    }

    /// Returns the complete content of another stage, from which a stage or one of its lists inherits. `referringNode`
    /// is that stage or list. Throws a SourceError if the inheritance is circular or the other stage does not exist.
    pugi::xml_node ReadOtherStage(const std::string& stage, pugi::xml_node referringNode,
                                  pugi::xml_attribute sourceStage) {
        const std::string otherStage = sourceStage.value(), memberName = referringNode.name();
        const StageName name(otherStage);
        listsBeingRead.insert(stage + memberName);
        if (listsBeingRead.contains(otherStage + memberName))
            throw content.ErrorAt(referringNode, "the stage starts from itself");
        const bool needsFile = name.ParentStage().empty() || !FindLevel(content, name.level);
        if (needsFile) RequireStageFile(referringNode, otherStage);
        auto info = CompleteStage(otherStage).child("sceneInfo");
        listsBeingRead.erase(stage + memberName);
        return info;
    }

    ContentReader& content;
    std::map<std::string, pugi::xml_document> stageDocuments;
    /// The stages and lists that are being completed now, to detect circular inheritance.
    std::set<std::string> listsBeingRead;
};

/// Returns all enemy groups that are not disabled.
std::vector<pugi::xml_node> EnabledGroups(pugi::xml_node info) {
    std::vector<pugi::xml_node> groups;
    for (auto group : info.child("enemySpawns").children())
        if (ValueOf(group, "disabled") != "true") groups.push_back(group);
    return groups;
}

/// Calls `visit` for each class of enemies in a group, with the element that names it, the class, and the number of
/// enemies.
template <class Visit>
void ForEachEnemyClass(pugi::xml_node group, Visit visit) {
    for (auto enemies : group.child("multipleSpawns").children())
        visit(enemies, ValueOf(enemies, "classType"), std::atoi(ValueOf(enemies, "amount").c_str()));
    for (auto enemy : group.child("manualEnemySets").children()) visit(enemy, ValueOf(enemy, "classType"), 1);
}

std::string UnderscoresToSpaces(std::string name) {
    std::replace(name.begin(), name.end(), '_', ' ');
    return name;
}

/// Collects the templates that the game must load before the battle begins, with the number of objects for each.
class AssetCollector {
public:
    AssetCollector(ContentReader& content, const StageName& stage, pugi::xml_node info)
        : content(content), stage(stage), info(info) {}

    /// Replaces the <gameAssets> of the stage by the complete list.
    void WriteAssets() {
        // Templates that the stage itself lists are added last, if nothing else has added them by then.
        for (auto request : info.child("gameAssets").children())
            AddRequestedAsset(request, ValueOf(request, "name"), request.attribute("times").as_int(1));
        const auto requestedAssets = std::exchange(assets, {});

        AddGround();
        Add("Player/", "Summoner", 1);
        AddUnits();
        AddEnemies(requestedAssets);
        for (auto unit : info.child("npcSpawns").children()) Add(unit, "Player/", ValueOf(unit, "classType"));
        for (auto obstacle : info.child("obstacleSpawns").children())
            Add(obstacle, "Stage/", ValueOf(obstacle, "assetName"));
        for (auto switchSpawn : info.child("switchSpawns").children())
            Add(switchSpawn, "Stage/", ValueOf(switchSpawn, "type"));
        for (auto prop : info.child("sceneAssetSpawns").children()) Add(prop, "Stage/", ValueOf(prop, "assetName"));
        for (auto skill : info.child("allowableMainSkills").children()) {
            const std::string name = skill.text().get();
            // The game always loads the template of the third skill, Regen.
            if (name == "Starfall" || name == "Trap") Add("Skill/", name, name == "Trap" ? TRAP_COUNT : 1);
        }
        for (auto& [asset, amount] : requestedAssets)
            if (!FindAmount(asset)) assets.emplace_back(asset, amount);

        info.remove_child("gameAssets");
        auto list = info.append_child("gameAssets");
        for (auto& [asset, amount] : assets) {
            const auto slash = asset.find('/') + 1;
            for (int copy = 0; copy < amount; ++copy) {
                auto entry = list.append_child("GameAsset");
                SetValue(entry, "name", asset.substr(slash));
                SetValue(entry, "path", asset.substr(0, slash));
                entry.append_attribute("position") = "0 0 -1000";  // outside the screen
            }
        }
    }

private:
    /// Templates such as "Enemy/Dire Wolf", with the number of objects.
    using List = std::vector<std::pair<std::string, int>>;

    /// Returns the number of objects for a template, or null if it is not in the list.
    int* FindAmount(const std::string& searchedAsset) {
        for (auto& [asset, amount] : assets)
            if (asset == searchedAsset) return &amount;
        return nullptr;
    }
    /// Adds a number of objects for a template. `path` is its folder, such as "Enemy/".
    void Add(const std::string& path, const std::string& name, int amount) {
        if (int* knownAmount = FindAmount(path + name))
            *knownAmount += amount;
        else
            assets.emplace_back(path + name, amount);
    }
    /// Adds one object. Throws a SourceError at the line of `referringNode` if there is no such template.
    void Add(pugi::xml_node referringNode, const std::string& path, const std::string& name) {
        content.RequireTemplate(referringNode, "Prefabs/" + path, name);
        Add(path, name, 1);
    }
    /// Returns the version of an enemy for this difficulty, such as "Stinger Hard". Only bosses have such versions.
    /// Returns the name of any other enemy as it is.
    std::string DifficultyVariant(const std::string& enemy) const {
        const std::string difficultySuffix =
            FindDifficulty(content, stage.mode, stage.difficulty).attribute("bosses").value();
        const std::string variant = enemy + " " + difficultySuffix;
        return !difficultySuffix.empty() && content.HasFile("Prefabs/Enemy/" + variant + ".xml") ? variant : enemy;
    }
    /// Adds a template that the stage itself lists. It can be of any kind.
    void AddRequestedAsset(pugi::xml_node referringNode, const std::string& name, int amount) {
        for (const std::string path : {"Enemy/", "Player/", "Stage/", "Weapon/", "Skill/", "Props/"})
            if (content.HasFile("Prefabs/" + path + name + ".xml"))
                return Add(path, path == "Enemy/" ? DifficultyVariant(name) : name, amount);
        content.RequireTemplate(referringNode, "Prefabs/Enemy/", name);  // throws, because there is no such template
    }

    void AddGround() { Add("Terrain/", stage.level, 1); }

    /// Adds the units whose cards can be won, and the projectiles of all units that the player may bring, except for
    /// recruits, which are units that he hires in the tavern.
    void AddUnits() {
        const int unitSlots = std::atoi(ValueOf(info, "summonerMaxLevelUpgrade").c_str()) + EXTRA_UNIT_SLOTS;
        for (auto card : info.child("cardUnlocks").children()) Add("Player/", ValueOf(card, "classType"), unitSlots);

        const auto recruits = content.Root("Data/GameData.xml").child("unitRecruits");
        for (auto unit : info.child("allowedUnits").children()) {
            const std::string name = ValueOf(unit, "classType");
            const CharacterTemplate unitTemplate(content, "Prefabs/Player/" + name);
            const std::string projectile = unitTemplate.Value("projectileInfo", "bulletType");
            const bool isRecruit =
                recruits.find_child([&](auto recruit) { return ValueOf(recruit, "classType") == name; });
            // The game creates the projectiles of a recruit when the player takes the recruit into the battle.
            if (isRecruit || unitTemplate.Value("attackType") != "Range") continue;
            const std::string weapon = "Weapon/" + (projectile.empty() ? "Arrow" : projectile);
            if (!FindAmount(weapon)) assets.emplace_back(weapon, PROJECTILE_COUNT);
        }
    }

    /// Adds the enemies of all groups. If the stage itself lists templates for a class, uses those, with their numbers.
    void AddEnemies(const List& requestedAssets) {
        std::map<std::string, List> requestedByClass;
        for (auto& requested : requestedAssets) {
            const std::string& asset = requested.first;
            const bool isEnemy = asset.rfind("Enemy/", 0) == 0;
            if (isEnemy)
                requestedByClass[CharacterTemplate(content, "Prefabs/" + asset).Value("classType")].push_back(
                    requested);
        }
        for (auto group : EnabledGroups(info)) {
            ForEachEnemyClass(group, [&](pugi::xml_node, const std::string& classType, int amount) {
                if (const auto requested = requestedByClass.find(classType); requested != requestedByClass.end()) {
                    for (auto& [asset, requestedAmount] : requested->second)
                        if (!FindAmount(asset)) assets.emplace_back(asset, requestedAmount);
                    return;
                }
                const std::string name = UnderscoresToSpaces(classType);
                if (content.HasFile("Prefabs/Enemy/" + name + ".xml"))
                    Add("Enemy/", DifficultyVariant(name), amount);
                else if (content.HasFile("Prefabs/Stage/" + name + ".xml"))
                    Add("Stage/", name, amount);
                // The content check reports unknown enemies and suggests similar names.
            });
        }
    }

    ContentReader& content;
    const StageName& stage;
    pugi::xml_node info;
    List assets;
};

/// Calculates the experience that the stage's enemies give, and from that the experience needed for each star.
class ExperienceCalculator {
public:
    /// Reads the enemies from the stage's assets, because stages can have different templates for the same class.
    ExperienceCalculator(ContentReader& content, pugi::xml_node info) : content(content), info(info) {
        std::set<std::string> seenEnemies;
        for (auto asset : info.child("gameAssets").children()) {
            const std::string name = ValueOf(asset, "name");
            if (ValueOf(asset, "path") != "Enemy/" || !seenEnemies.insert(name).second) continue;
            const CharacterTemplate enemyTemplate(content, "Prefabs/Enemy/" + name);
            const auto splitSkill = enemyTemplate.FindBehaviour("PassiveSkill_Multiply");
            enemies[enemyTemplate.Value("classType")] = {
                std::atoi(enemyTemplate.Value("enemyDetail", "exp").c_str()), ValueOf(splitSkill, "enemyClass"),
                std::max(1, std::atoi(ValueOf(splitSkill, "amountToSpawn").c_str())), splitSkill};
        }
    }

    /// Sets the experience that gives all stars, and the conditions for each star if the stage has none.
    void WriteStarConditions() {
        const auto share = info.child("experienceShare"), fixedMaximum = info.child("maxExpPoints");
        const int totalExperience = TotalExperience();
        if (share && (share.text().as_double() <= 0 || share.text().as_double() > 1))
            throw content.ErrorAt(share,
                                  std::string("\"") + share.text().get() + "\" is not a share: write it like 0.93");
        const double maxExperience = fixedMaximum ? fixedMaximum.text().as_double()
                                     : share      ? std::nearbyint(totalExperience * share.text().as_double())
                                                  : std::nearbyint(totalExperience * DEFAULT_EXPERIENCE_SHARE);
        if (maxExperience > totalExperience && totalExperience > 0)
            throw content.ErrorAt(fixedMaximum ? fixedMaximum : share,
                                  "the last star wants " + std::to_string(int(maxExperience)) +
                                      " experience, and all that ever comes has " + std::to_string(totalExperience));
        info.remove_child("experienceShare");
        SetValue(info, "maxExpPoints", std::to_string(int(maxExperience)));
        if (info.child("starScoreConditions")) return;
        auto stars = info.append_child("starScoreConditions");
        for (const double starShare : STAR_SHARES) {
            auto star = stars.append_child("StarScoreCondition");
            SetValue(star, "type", "EXP");
            SetValue(star, "value", std::to_string(int(std::nearbyint(maxExperience * starShare))));
            SetValue(star, "starAmt", "1");
        }
    }

private:
    /// A class of enemies. When one is defeated, it may split into several enemies of another class.
    struct EnemyClass {
        int experience = 0;
        std::string splitsInto;
        int partCount = 0;
        pugi::xml_node splitSkill = {};
    };

    /// Returns the experience for all enemies that can appear in the stage.
    int TotalExperience() const {
        int totalExperience = 0;
        for (auto group : EnabledGroups(info))
            ForEachEnemyClass(group, [&, timesSpawned = TimesSpawned(group)](pugi::xml_node,
                                                                             const std::string& classType, int amount) {
                totalExperience += timesSpawned * amount * ExperienceOf(classType);
            });
        return totalExperience;
    }
    /// Returns the experience for an enemy and for all enemies into which it splits.
    int ExperienceOf(const std::string& classType, std::size_t splitDepth = 0) const {
        const auto found = enemies.find(classType);
        if (found == enemies.end()) return 0;
        const auto& [experience, splitsInto, partCount, splitSkill] = found->second;
        if (splitDepth > enemies.size()) throw content.ErrorAt(splitSkill, classType + " splits without end");
        return experience + (splitsInto.empty() ? 0 : partCount * ExperienceOf(splitsInto, splitDepth + 1));
    }
    /// Returns how many times a group appears. Reinforcements appear each time another group calls them. A group calls
    /// each group of its list once. A nest, which is an invisible place that calls groups, goes through its list again
    /// and again, until it has used up its number of calls.
    int TimesSpawned(pugi::xml_node group) const {
        if (ValueOf(group, "specialRole") != "Reinforcement") return 1;
        int timesSpawned = 0;
        for (auto caller : EnabledGroups(info)) {
            std::vector<std::string> calledGroups;
            for (auto name : caller.child("reinforcements").children()) calledGroups.push_back(name.text().get());
            const bool isNest = ValueOf(caller, "spawnMode") == "StaticReinforcer";
            const std::size_t callCount =
                isNest ? std::size_t(std::atoi(ValueOf(caller, "spawnCount").c_str())) : calledGroups.size();
            for (std::size_t i = 0; i < callCount && !calledGroups.empty(); ++i)
                timesSpawned += calledGroups[i % calledGroups.size()] == ItemName(group);
        }
        return timesSpawned;
    }

    ContentReader& content;
    pugi::xml_node info;
    std::map<std::string, EnemyClass> enemies;  // by class
};

/// Sets the rules of a challenge, and removes the units that they forbid.
class ChallengeRules {
public:
    ChallengeRules(ContentReader& content, const StageName& stage, pugi::xml_node info, pugi::xml_node story)
        : content(content), stage(stage), info(info), storyUnits(story.child("allowedUnits")) {}

    /// Adds the usual rules unless the stage has its own. Removes forbidden units from the allowed ones. Lists all
    /// forbidden units as sealed, so that the deck selection shows a seal on their cards.
    void WriteRules() {
        std::vector<std::string> usefulCategories;
        std::copy_if(std::begin(FORBIDDABLE_CATEGORIES), std::end(FORBIDDABLE_CATEGORIES),
                     std::back_inserter(usefulCategories),
                     [this](const char* category) { return ForbidsSomeUnits(category); });
        auto panel = info.child("challengePanel");
        if (!panel)
            panel = AddDefaultPanel(usefulCategories.empty()
                                        ? FORBIDDABLE_CATEGORIES[0]
                                        : usefulCategories[DifficultyIndex() % usefulCategories.size()]);

        const std::string forbiddenCategory = ValueOf(panel, "withoutCategory");
        if (!usefulCategories.empty() && !ForbidsSomeUnits(forbiddenCategory))
            throw content.ErrorAt(panel, "\"No " + forbiddenCategory + "\" forbids nobody, or everybody" +
                                             AvailableNames(usefulCategories));

        info.remove_child("sealedUnits");
        auto sealedUnits = info.append_child("sealedUnits");
        for (auto page : content.Root("Data/GameData.xml").child("collection").child("units").children())
            if (ValueOf(page, "hidden") != "true" && HasCategory(page, forbiddenCategory))
                sealedUnits.append_child("PlayerClassType").text().set(ValueOf(page, "classType").c_str());
        auto allowedUnits = info.child("allowedUnits");
        for (auto next = allowedUnits.first_child(); next;) {
            const auto unit = std::exchange(next, next.next_sibling());
            if (HasCategory(unit, forbiddenCategory)) allowedUnits.remove_child(unit);
        }
    }

private:
    /// Returns 0 for Easy, 1 for Medium and 2 for Hard.
    std::size_t DifficultyIndex() const {
        return std::size_t(std::find(std::begin(DIFFICULTIES), std::end(DIFFICULTIES), stage.difficulty) -
                           std::begin(DIFFICULTIES));
    }
    bool HasCategory(pugi::xml_node unit, const std::string& category) const {
        return CharacterTemplate(content, "Prefabs/Player/" + ValueOf(unit, "classType")).Value("unitCategory") ==
               category;
    }
    /// Whether some units of the level have this category, but not all.
    bool ForbidsSomeUnits(const std::string& category) const {
        std::set<bool> isForbidden;  // contains true and false if both occur
        for (auto unit : storyUnits.children()) isForbidden.insert(HasCategory(unit, category));
        return isForbidden.size() == 2;
    }
    /// Adds the usual rules: a forbidden category, and a limit for upgrades that is lower on higher difficulties.
    pugi::xml_node AddDefaultPanel(const std::string& category) {
        int highestLevel = 1;
        for (auto unit : storyUnits.children())
            highestLevel = std::max(highestLevel, std::atoi(ValueOf(unit, "maxLevel").c_str()));
        auto panel = info.append_child("challengePanel");
        SetValue(panel, "withoutCategory", category);
        SetValue(panel, "maxUpgradeLevel", std::to_string(std::max(1, highestLevel - int(DifficultyIndex()))));
        return panel;
    }

    ContentReader& content;
    const StageName& stage;
    pugi::xml_node info, storyUnits;
};

/// Sets the size of the stage to that of its ground, unless the stage has a size of its own. That must not be larger.
void SetTerrainSize(ContentReader& content, const std::string& level, pugi::xml_node info) {
    const auto ground = content.Root("art/grounds/" + level + ".xml");
    if (!ground)
        throw content.ErrorAt(FindLevel(content, level),
                              "there is no art/grounds/" + level + ".xml, which describes the ground of this level");
    const auto givenSize = info.child("terrainSize");
    const auto size = givenSize ? givenSize : info.append_child("terrainSize");
    for (const auto& [side, defaultLength] :
         {std::pair("width", DEFAULT_GROUND_WIDTH), std::pair("height", DEFAULT_GROUND_HEIGHT)}) {
        const int groundLength = ground.attribute(side).as_int(defaultLength);
        if (!size.child(side)) SetValue(size, side, std::to_string(groundLength));
        if (std::atoi(ValueOf(size, side).c_str()) > groundLength)
            throw content.ErrorAt(size, "the ground ends before the stage: its " + std::string(side) + " is " +
                                            std::to_string(groundLength));
    }
}

/// Writes a stage in full, with everything that it inherits and that follows from other files.
void BuildStage(ContentReader& content, const std::string& file, pugi::xml_node parent) {
    const StageName stageName(fs::path(file).lexically_relative("Levels").replace_extension().generic_string());
    StageInheritance inheritance(content);
    auto root = parent.append_copy(
        inheritance.CompleteStage(stageName.mode + "/" + stageName.difficulty + "/" + stageName.level));
    auto info = root.child("sceneInfo");

    // Add what the list of levels says about the level and the difficulty.
    const auto levels = ReadLevels(content);
    const auto level = FindLevel(content, stageName.level);
    SetValue(root, "order", std::to_string(std::find(levels.begin(), levels.end(), level) - levels.begin()), level);
    SetValue(info, "sceneName", stageName.level, level);
    SetValue(info, "sceneNameForDisplay", level.attribute("title").value(), level);
    SetValue(info, "description", level.attribute("description").value(), level);
    const auto attackMultiplier =
        FindDifficulty(content, stageName.mode, stageName.difficulty).attribute("attackMultiplier");
    for (auto group : info.child("enemySpawns").children())
        if (attackMultiplier && !level.attribute("endless").as_bool() && !group.child("attackMultiplier"))
            SetValue(group, "attackMultiplier", attackMultiplier.value());

    // The assets depend on the units that a challenge allows, and the experience depends on the assets.
    SetTerrainSize(content, stageName.level, info);
    if (stageName.mode == "Challenge")
        ChallengeRules(content, stageName, info, inheritance.CompleteStage(stageName.ParentStage()).child("sceneInfo"))
            .WriteRules();
    AssetCollector(content, stageName, info).WriteAssets();
    ExperienceCalculator(content, info).WriteStarConditions();
    RemoveBakerAttributes(root);
}

}  // namespace

/// Returns a job for each stage, and one that fails for each stage file without a level.
std::vector<Job> StageJobs(const Folders& folders) {
    // If one of these files changes, all stages are built again.
    std::vector<fs::path> inputs = FilesBelow(folders.content / "Levels", ".xml");
    for (auto& file : FilesBelow(folders.content / "Prefabs", ".xml")) inputs.push_back(file);
    for (auto& file : FilesBelow(folders.content / "art" / "grounds", ".xml")) inputs.push_back(file);
    inputs.push_back(folders.content / "Data" / "GameData.xml");

    std::vector<Job> jobs;
    const std::string sourceHash = HashOfFiles(inputs);
    ContentReader content(folders);
    for (auto level : ReadLevels(content))
        for (const char* mode : MODES)
            for (const char* difficulty : DIFFICULTIES) {
                const bool isEndless = level.attribute("endless").as_bool();
                if (isEndless && std::string(mode) == "Challenge") continue;  // endless levels have no challenge
                const std::string stage = std::string(mode) + "/" + difficulty + "/" + level.attribute("name").value();
                jobs.push_back(RecordJob(folders, "Levels/" + stage + ".xml", sourceHash, BuildStage));
            }
    for (auto& file : FilesBelow(folders.content / "Levels", ".xml")) {
        const std::string name = file.stem().string();
        if (file.filename() == fs::path(LEVEL_LIST_FILE).filename() || FindLevel(content, name)) continue;
        const std::string reason = std::string("no level in ") + LEVEL_LIST_FILE + " has this name" +
                                   SuggestNearest(name, LevelNames(content));
        jobs.push_back({file.string(), {file}, {}, sourceHash, [file, reason] { throw SourceError(file, 1, reason); }});
    }
    return jobs;
}

}  // namespace bake
