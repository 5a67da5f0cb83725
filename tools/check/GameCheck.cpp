#include "check/GameCheck.h"

#include <algorithm>
#include <cctype>
#include <iterator>
#include <nlohmann/json.hpp>
#include <optional>
#include <set>

#include "check/Checks.h"
#include "core/LocalizationManager.h"
#include "core/LocalizedUILabel.h"
#include "engine/data/Resources.h"
#include "engine/data/Text.h"
#include "engine/data/XmlFile.h"
#include "engine/interface/UILabel.h"
#include "records/SceneDataHandler.h"
#include "records/XmlManager.h"

using ContentCheck::FaultReporter;

namespace {
// ---- texts

/// Whether players see the text of this member. `parentName` is the XML element that contains the member, because some
/// members are shown only if they belong to certain records.
bool IsShownToPlayers(std::string_view memberName, std::string_view parentName) {
    static const std::set<std::string_view> SHOWN_MEMBERS = {"description",
                                                             "content",
                                                             "title",
                                                             "tip",
                                                             "nameForDisplay",
                                                             "sceneNameForDisplay",
                                                             "achievementDisplayName",
                                                             "achievementDescription",
                                                             "spellName",
                                                             "spellDescription"};
    return SHOWN_MEMBERS.contains(memberName) || parentName == "gameOverTips" ||
           (memberName == "name" && (parentName.ends_with("Collection") || parentName == "UpgradeData"));
}

/// Whether this member contains the name of a level, or a list of such names.
bool HoldsLevelName(std::string_view memberName) {
    static const std::set<std::string_view> LEVEL_NAME_MEMBERS = {"unlockByLevel",      "targetLevel", "unlockAtLevel",
                                                                  "unlockLevelFrom",    "unlockedBy",  "allowedLevels",
                                                                  "ratingRequestLevels"};
    return LEVEL_NAME_MEMBERS.contains(memberName);
}

/// Finds missing translations, and names of sounds, effects, levels and pictures that do not exist.
class TextAndNameCheck {
public:
    /// Collects the texts that have a translation, and the names of all sounds, effects and levels.
    TextAndNameCheck() {
        for (const LocalizedRow& row : LocalizationManager::LoadRows(LocalizationManager::Language::Japanese))
            if (!row.jap.empty()) translatedTexts.insert(Text::Lower(Text::Trim(row.eng)));

        for (const auto& [names, folder] :
             {std::pair(&soundNames, "Sounds"), {&soundNames, "Music"}, {&effectNames, "Skills/Effects"}})
            for (const std::string& file : Resources::FilesBelow(folder)) {
                const std::size_t nameStart = file.rfind('/') + 1;
                names->push_back(file.substr(nameStart, file.rfind('.') - nameStart));
            }

        if (const auto levelList = XmlManager::LoadInstanceAsXml<SceneDataHandler>("Levels/Story/Easy/SceneData"))
            for (const SceneData& level : levelList->sceneDatas) levelNames.push_back(level.name);
        levelNames.push_back("World Map");  // has animated scenes, like a level
    }
    /// Whether the text has a Japanese translation. Texts without letters need none.
    bool HasTranslation(std::string_view text) const {
        const bool hasLetters = std::ranges::any_of(text, [](unsigned char c) { return std::isalpha(c); });
        return !hasLetters || translatedTexts.contains(Text::Lower(Text::Trim(text)));
    }

    /// Reports English texts that occur twice in the translation table. The game uses only the first translation.
    static void CheckTranslationTable() {
        const std::string tablePath = LocalizationManager::GetLocalizationPath(LocalizationManager::Language::Japanese);
        const std::string tableText = Resources::Text(tablePath).value_or("");
        std::set<std::string> seenTexts;
        for (const LocalizedRow& row : LocalizationManager::LoadRows(LocalizationManager::Language::Japanese)) {
            if (seenTexts.insert(Text::Lower(Text::Trim(row.eng))).second) continue;
            const std::string quotedText = nlohmann::json(row.eng).dump();
            const auto lastOccurrence = tableText.begin() + std::ptrdiff_t(tableText.rfind(quotedText));
            const auto line = std::count(tableText.begin(), lastOccurrence, '\n') + 1;
            Faults::Report({tablePath + ".json", static_cast<int>(line), quotedText + " is translated twice"});
        }
    }
    /// Checks the element and all elements below it: their translations, the names that they contain, and the common
    /// mistakes that `Checks::CheckXmlElement` finds.
    void CheckElementTree(const XmlFile& file, pugi::xml_node element) const {
        const std::string_view elementName = element.name(), parentName = element.parent().name();
        // The baker fills these elements with values from templates, which are checked themselves.
        const bool isCopiedFromTemplate = elementName == "detail" || elementName == "BasicStats";
        if (!isCopiedFromTemplate) Checks::CheckXmlElement(file, element);

        for (pugi::xml_attribute attribute : element.attributes())
            CheckValue({file.name, file.LineOf(element, attribute), ""}, attribute.name(), elementName,
                       attribute.value());
        CheckValue({file.name, file.LineOf(element), ""}, elementName, parentName, element.child_value());
        for (pugi::xml_node child : element.children())
            if (child.type() == pugi::node_element) CheckElementTree(file, child);
    }

private:
    /// Checks the value of one member. If players see the value, it needs a translation. If the value is a name, for
    /// example of a sound, something with this name must exist. `fault` contains the file and the line of the value,
    /// but no reason yet.
    void CheckValue(Fault fault, std::string_view memberName, std::string_view parentName,
                    std::string_view value) const {
        const auto report = [&fault]<class... Args>(fmt::format_string<Args...> pattern, Args&&... args) {
            fault.reason = fmt::format(pattern, std::forward<Args>(args)...);
            Faults::Report(fault);
        };
        const auto checkIsKnown = [&](const char* kind, const std::vector<std::string>& knownNames) {
            if (!value.empty() && !std::ranges::count(knownNames, value))
                report("there is no {} {}{}", kind, value, SuggestNearest(value, knownNames));
        };
        const bool isSoundName = value.starts_with("SFX_") || value.starts_with("BGM_") ||
                                 memberName.ends_with("Sound") || memberName.ends_with("Audio") ||
                                 memberName == "sound" || memberName == "musicName";
        if (isSoundName) checkIsKnown("sound", soundNames);
        if (memberName == "spellEffectName") checkIsKnown("effect", effectNames);
        const bool isSceneName = parentName == "Scene" && memberName == "name";  // scenes have the name of their level
        if (HoldsLevelName(memberName) || HoldsLevelName(parentName) || isSceneName) checkIsKnown("level", levelNames);
        if (memberName == "splashImage" && !Resources::Has(value)) report("there is no picture {}", value);

        const bool isTipList = memberName == "tips" && parentName == "EnemyCollection";
        // The texts in layouts and scenes belong to labels, which have their own checks in `AddAllChecks`.
        const bool isInLayout = fault.file.starts_with("Interface/") || fault.file.starts_with("Scenes/");
        if (!isTipList && (isInLayout || !IsShownToPlayers(memberName, parentName))) return;

        // Some texts consist of several parts, each with its own translation. The separator \x01 occurs in no text, so
        // all other texts stay whole.
        const char* separators = isTipList ? "," : parentName == "Quest" ? ":" : "\x01";
        // The baker replaces placeholders such as "{Level 4}". Those that are left are unknown.
        if (const std::size_t placeholder = value.find('{'); placeholder != value.npos)
            return report("there is no level or skill effect for the placeholder {}",
                          value.substr(placeholder, value.find('}', placeholder) + 1 - placeholder));
        for (const std::string& part : Text::Split(value, separators))
            if (!HasTranslation(part))
                report("no Japanese for \"{}\" in Localization/jap/LocalizedData.json", Text::Trim(part));
    }

    std::set<std::string> translatedTexts;
    std::vector<std::string> soundNames, effectNames, levelNames;
};

/// Knows the translations and names of the content that is being checked. Created anew by each call of `GameCheck`.
std::optional<TextAndNameCheck> textAndNameCheck;

/// Adds the checks of all folders, and those of the labels. Returns true, so that the result can initialise a static
/// variable, which lets the function run only once.
bool AddAllChecks() {
    Checks::AddDataChecks();
    Checks::AddFigureChecks();
    Checks::AddLayoutChecks();
    Checks::AddSkillChecks();
    ContentCheck::Add<LocalizedUILabel>([](const LocalizedUILabel& localizedLabel, const FaultReporter& complain) {
        const auto* label = localizedLabel.object->Get<UILabel>();
        if (label && !textAndNameCheck->HasTranslation(label->text))
            complain.At(label->text, "no Japanese for \"{}\" in Localization/jap/LocalizedData.json", label->text);
    });
    ContentCheck::Add<UILabel>([](const UILabel& label, const FaultReporter& complain) {
        const bool hasLetters = std::ranges::any_of(label.text, [](unsigned char c) { return std::isalpha(c); });
        if (hasLetters && !label.object->Get<LocalizedUILabel>())
            complain.At(label.text, "nobody translates \"{}\" without a LocalizedUILabel", label.text);
    });
    return true;
}
}  // namespace

std::vector<Fault> GameCheck() {
    [[maybe_unused]] static const bool areChecksAdded = AddAllChecks();
    textAndNameCheck.emplace();
    Checks::LoadSharedData();
    std::vector<Fault> faults = ContentCheck::Run();

    // The checks above receive the objects and records that were read from the files. The next ones read the XML.
    Faults::Collector collector;
    textAndNameCheck->CheckTranslationTable();
    for (const std::string& path : Resources::FilesBelow("")) {
        if (!path.ends_with(".xml")) continue;
        const XmlFile file(path, Resources::Text(path).value_or(""));
        if (file.Root()) textAndNameCheck->CheckElementTree(file, file.Root());
    }
    faults.insert(faults.end(), collector.faults.begin(), collector.faults.end());
    return faults;
}
