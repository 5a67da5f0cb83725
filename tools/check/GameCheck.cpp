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

using ContentCheck::Complain;

namespace {
// ---- texts

/// Whether players see the text of this member. Some names count only within certain parents.
bool IsShown(std::string_view member, std::string_view parent) {
    static const std::set<std::string_view> SHOWN = {"description",
                                                     "content",
                                                     "title",
                                                     "tip",
                                                     "nameForDisplay",
                                                     "sceneNameForDisplay",
                                                     "achievementDisplayName",
                                                     "achievementDescription",
                                                     "spellName",
                                                     "spellDescription"};
    return SHOWN.contains(member) || parent == "gameOverTips" ||
           (member == "name" && (parent.ends_with("Collection") || parent == "UpgradeData"));
}

/// Whether the value of this member is the name of a level.
bool NamesLevel(std::string_view member) {
    static const std::set<std::string_view> NAMES = {"unlockByLevel",      "targetLevel", "unlockAtLevel",
                                                     "unlockLevelFrom",    "unlockedBy",  "allowedLevels",
                                                     "ratingRequestLevels"};
    return NAMES.contains(member);
}

class Words {
public:
    Words() {
        for (const LocalizedRow& row : LocalizationManager::LoadRows(LocalizationManager::Language::Japanese))
            if (!row.jap.empty()) japanese.insert(Text::Lower(Text::Trim(row.eng)));
        for (const auto& [names, folder] :
             {std::pair(&sounds, "Sounds"), {&sounds, "Music"}, {&effects, "Skills/Effects"}})
            for (const std::string& file : Resources::FilesBelow(folder))
                names->push_back(file.substr(file.rfind('/') + 1, file.rfind('.') - file.rfind('/') - 1));
        if (const auto story = XmlManager::LoadInstanceAsXml<SceneDataHandler>("Levels/Story/Easy/SceneData"))
            for (const SceneData& level : story->sceneDatas) levels.push_back(level.name);
        levels.push_back("World Map");  // the map has animated scenes like a level
    }
    bool Knows(std::string_view text) const {
        const bool hasLetters = std::ranges::any_of(text, [](unsigned char c) { return std::isalpha(c); });
        return !hasLetters || japanese.contains(Text::Lower(Text::Trim(text)));
    }

    /// Reports texts that have two translations. The game uses only one of them.
    static void LookThroughTable() {
        const std::string file = LocalizationManager::GetLocalizationPath(LocalizationManager::Language::Japanese);
        const std::string text = Resources::Text(file).value_or("");
        std::set<std::string> known;
        for (const LocalizedRow& row : LocalizationManager::LoadRows(LocalizationManager::Language::Japanese)) {
            if (known.insert(Text::Lower(Text::Trim(row.eng))).second) continue;
            const std::string english = nlohmann::json(row.eng).dump();
            const auto line = std::count(text.begin(), text.begin() + std::ptrdiff_t(text.rfind(english)), '\n') + 1;
            Faults::Report({file + ".json", static_cast<int>(line), english + " is translated twice"});
        }
    }
    /// Reports missing translations and unknown names of sounds and levels, in the element and all elements below it.
    void LookThrough(const XmlFile& file, pugi::xml_node element) const {
        const std::string_view name = element.name(), parent = element.parent().name();
        if (name != "detail" && name != "BasicStats")  // these are copied from templates, which are checked themselves
            Checks::LookForSlips(file, element);
        for (pugi::xml_attribute attribute : element.attributes())
            LookAt({file.name, file.LineOf(element, attribute), ""}, attribute.name(), name, attribute.value());
        LookAt({file.name, file.LineOf(element), ""}, name, parent, element.child_value());
        for (pugi::xml_node child : element.children())
            if (child.type() == pugi::node_element) LookThrough(file, child);
    }

private:
    void LookAt(Fault fault, std::string_view member, std::string_view parent, std::string_view text) const {
        const auto tell = [&fault]<class... Args>(fmt::format_string<Args...> form, Args&&... args) {
            fault.reason = fmt::format(form, std::forward<Args>(args)...);
            Faults::Report(fault);
        };
        const auto isOneOf = [&](const char* kind, const std::vector<std::string>& known) {
            if (!text.empty() && !std::ranges::count(known, text))
                tell("there is no {} {}{}", kind, text, SuggestNearest(text, known));
        };
        if (text.starts_with("SFX_") || text.starts_with("BGM_") || member.ends_with("Sound") ||
            member.ends_with("Audio") || member == "sound" || member == "musicName")
            isOneOf("sound", sounds);
        if (member == "spellEffectName") isOneOf("effect", effects);
        if (NamesLevel(member) || NamesLevel(parent) || (parent == "Scene" && member == "name"))
            isOneOf("level", levels);
        if (member == "splashImage" && !Resources::Has(text)) tell("there is no picture {}", text);

        // Some texts consist of several parts, each with its own translation.
        const bool isTips = member == "tips" && parent == "EnemyCollection";
        const bool isRecord = !fault.file.starts_with("Interface/") && !fault.file.starts_with("Scenes/");
        if (!isTips && (!isRecord || !IsShown(member, parent))) return;
        const char* between = isTips ? "," : parent == "Quest" ? ":" : "\x01";
        if (const std::size_t fact = text.find('{'); fact != text.npos)
            return tell("there is no value for {}", text.substr(fact, text.find('}', fact) + 1 - fact));
        for (const std::string& part : Text::Split(text, between))
            if (!Knows(part)) tell("no Japanese for \"{}\" in Localization/jap/LocalizedData.json", Text::Trim(part));
    }

    std::set<std::string> japanese;
    std::vector<std::string> sounds, effects, levels;
};

std::optional<Words> words;  // data of the content that is being checked

bool AddAll() {
    Checks::AddData();
    Checks::AddFigures();
    Checks::AddLayouts();
    Checks::AddSkills();
    ContentCheck::Add<LocalizedUILabel>([](const LocalizedUILabel& shown, const Complain& complain) {
        const auto* label = shown.object->Get<UILabel>();
        if (label && !words->Knows(label->text)) complain.At(label->text, "no Japanese for \"{}\"", label->text);
    });
    ContentCheck::Add<UILabel>([](const UILabel& label, const Complain& complain) {
        const bool isText = std::ranges::any_of(label.text, [](unsigned char c) { return std::isalpha(c); });
        if (isText && !label.object->Get<LocalizedUILabel>())
            complain.At(label.text, "nobody translates \"{}\" without a LocalizedUILabel", label.text);
    });
    return true;
}
}  // namespace

std::vector<Fault> GameCheck() {
    [[maybe_unused]] static const bool isReady = AddAll();
    words.emplace();
    Checks::ReadData();
    std::vector<Fault> faults = ContentCheck::Run();
    Faults::Collector gathering;
    words->LookThroughTable();
    for (const std::string& path : Resources::FilesBelow("")) {
        if (!path.ends_with(".xml")) continue;
        const XmlFile file(path, Resources::Text(path).value_or(""));
        if (file.Root()) words->LookThrough(file, file.Root());
    }
    faults.insert(faults.end(), gathering.faults.begin(), gathering.faults.end());
    return faults;
}
