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

/// Whether players see the text of this member. Some members are shown only if they belong to certain records.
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

/// Whether the value of this member is the name of a level.
bool HoldsLevelName(std::string_view memberName) {
    static const std::set<std::string_view> LEVEL_NAME_MEMBERS = {"unlockByLevel",      "targetLevel", "unlockAtLevel",
                                                                  "unlockLevelFrom",    "unlockedBy",  "allowedLevels",
                                                                  "ratingRequestLevels"};
    return LEVEL_NAME_MEMBERS.contains(memberName);
}

/// Finds missing translations, and names of sounds, effects and levels that do not exist.
class TextAndNameCheck {
public:
    /// Collects the translated texts, and the names of all sounds, effects and levels.
    TextAndNameCheck() {
        for (const LocalizedRow& row : LocalizationManager::LoadRows(LocalizationManager::Language::Japanese))
            if (!row.jap.empty()) translatedTexts.insert(Text::Lower(Text::Trim(row.eng)));
        for (const auto& [names, folder] :
             {std::pair(&soundNames, "Sounds"), {&soundNames, "Music"}, {&effectNames, "Skills/Effects"}})
            for (const std::string& file : Resources::FilesBelow(folder))
                names->push_back(file.substr(file.rfind('/') + 1, file.rfind('.') - file.rfind('/') - 1));
        if (const auto story = XmlManager::LoadInstanceAsXml<SceneDataHandler>("Levels/Story/Easy/SceneData"))
            for (const SceneData& level : story->sceneDatas) levelNames.push_back(level.name);
        levelNames.push_back("World Map");  // the map has animated scenes like a level
    }
    /// Whether the text has a Japanese translation. Texts without letters need none.
    bool HasTranslation(std::string_view text) const {
        const bool hasLetters = std::ranges::any_of(text, [](unsigned char c) { return std::isalpha(c); });
        return !hasLetters || translatedTexts.contains(Text::Lower(Text::Trim(text)));
    }

    /// Reports texts that have two translations. The game uses only one of them.
    static void CheckTranslationTable() {
        const std::string tablePath = LocalizationManager::GetLocalizationPath(LocalizationManager::Language::Japanese);
        const std::string tableText = Resources::Text(tablePath).value_or("");
        std::set<std::string> seenTexts;
        for (const LocalizedRow& row : LocalizationManager::LoadRows(LocalizationManager::Language::Japanese)) {
            if (seenTexts.insert(Text::Lower(Text::Trim(row.eng))).second) continue;
            const std::string quotedText = nlohmann::json(row.eng).dump();
            const auto line =
                std::count(tableText.begin(), tableText.begin() + std::ptrdiff_t(tableText.rfind(quotedText)), '\n') +
                1;
            Faults::Report({tablePath + ".json", static_cast<int>(line), quotedText + " is translated twice"});
        }
    }
    /// Reports missing translations and unknown names of sounds and levels, in the element and all elements below it.
    void CheckElementTree(const XmlFile& file, pugi::xml_node element) const {
        const std::string_view elementName = element.name(), parentName = element.parent().name();
        if (elementName != "detail" &&
            elementName != "BasicStats")  // these are copied from templates, which are checked themselves
            Checks::CheckXmlElement(file, element);
        for (pugi::xml_attribute attribute : element.attributes())
            CheckValue({file.name, file.LineOf(element, attribute), ""}, attribute.name(), elementName,
                       attribute.value());
        CheckValue({file.name, file.LineOf(element), ""}, elementName, parentName, element.child_value());
        for (pugi::xml_node child : element.children())
            if (child.type() == pugi::node_element) CheckElementTree(file, child);
    }

private:
    /// Checks the value of one member: the translation if players see it, and the name if it must be an existing one.
    /// `fault` tells where the value stands in the file.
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
        if (value.starts_with("SFX_") || value.starts_with("BGM_") || memberName.ends_with("Sound") ||
            memberName.ends_with("Audio") || memberName == "sound" || memberName == "musicName")
            checkIsKnown("sound", soundNames);
        if (memberName == "spellEffectName") checkIsKnown("effect", effectNames);
        if (HoldsLevelName(memberName) || HoldsLevelName(parentName) || (parentName == "Scene" && memberName == "name"))
            checkIsKnown("level", levelNames);
        if (memberName == "splashImage" && !Resources::Has(value)) report("there is no picture {}", value);

        // Some texts consist of several parts, each with its own translation. The separator \x01 occurs in no text, so
        // all other texts stay whole.
        const bool isTipList = memberName == "tips" && parentName == "EnemyCollection";
        const bool isInDataFile = !fault.file.starts_with("Interface/") && !fault.file.starts_with("Scenes/");
        if (!isTipList && (!isInDataFile || !IsShownToPlayers(memberName, parentName))) return;
        const char* separators = isTipList ? "," : parentName == "Quest" ? ":" : "\x01";
        if (const std::size_t placeholder = value.find('{'); placeholder != value.npos)
            return report("there is no value for {}",
                          value.substr(placeholder, value.find('}', placeholder) + 1 - placeholder));
        for (const std::string& part : Text::Split(value, separators))
            if (!HasTranslation(part))
                report("no Japanese for \"{}\" in Localization/jap/LocalizedData.json", Text::Trim(part));
    }

    std::set<std::string> translatedTexts;
    std::vector<std::string> soundNames, effectNames, levelNames;
};

std::optional<TextAndNameCheck> textAndNameCheck;  // for the content that is being checked

bool AddAllChecks() {
    Checks::AddDataChecks();
    Checks::AddFigureChecks();
    Checks::AddLayoutChecks();
    Checks::AddSkillChecks();
    ContentCheck::Add<LocalizedUILabel>([](const LocalizedUILabel& localizedLabel, const FaultReporter& complain) {
        const auto* label = localizedLabel.object->Get<UILabel>();
        if (label && !textAndNameCheck->HasTranslation(label->text))
            complain.At(label->text, "no Japanese for \"{}\"", label->text);
    });
    ContentCheck::Add<UILabel>([](const UILabel& label, const FaultReporter& complain) {
        const bool isText = std::ranges::any_of(label.text, [](unsigned char c) { return std::isalpha(c); });
        if (isText && !label.object->Get<LocalizedUILabel>())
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
