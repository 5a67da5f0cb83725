#include "records/SkillPath.h"

#include "engine/data/Log.h"
#include "engine/data/TypeOf.h"
#include "records/PlayerClassType.h"
#include "records/UnitSkill.h"

namespace {
/// Splits a text at the separators. Empty parts are kept.
std::vector<std::string> SplitText(std::string_view text, std::string_view separator) {
    std::vector<std::string> parts;
    for (std::size_t end; (end = text.find(separator)) != text.npos; text.remove_prefix(end + separator.size()))
        parts.emplace_back(text.substr(0, end));
    parts.emplace_back(text);
    return parts;
}
}  // namespace

LvlUpSkillsInfo LvlUpSkillsInfo::Init(int, UnitSkill skillA, UnitSkill skillB) {
    return {{SkillUnlockedInfo{{skillA}}, SkillUnlockedInfo{{skillB}}}};
}

std::string SpellBookInfo::Serialize() const {
    std::string text = spellName;
    for (const std::string& field :
         {spellDescription, ToText(unitSkill), spellbookName, ToText(classType), ToText(toLevel)})
        text += DELIMITER + field;
    return text;
}

/// Reads the members from a text with one field for each.
void SpellBookInfo::Deserialize(std::string_view text) {
    std::vector<std::string> fields = SplitText(text, DELIMITER);
    fields.resize(6);  // fields that are missing at the end of the text become empty
    spellName = fields[0];
    spellDescription = fields[1];
    unitSkill = FromText<UnitSkill>(fields[2]).value_or(UnitSkill::None);
    spellbookName = fields[3];  // name of the book's template; players see `spellName`
    classType = FromText<PlayerClassType>(fields[4]).value_or(PlayerClassType::Summoner);
    toLevel = FromText<int>(fields[5]).value_or(0);  // the level at which the unit learns the skill
}

std::string SpellBookInfo::Serialize(const std::vector<SpellBookInfo>& spellBooks) {
    std::string text;
    for (const SpellBookInfo& info : spellBooks) text += info.Serialize() + NEXT_SPELLBOOK_DELIMITER;
    return text;
}

/// Reads a list of spell books from one text, and logs the text of each with its index.
std::vector<SpellBookInfo> SpellBookInfo::BatchDeserialize(std::string_view text) {
    std::vector<std::string> entries = SplitText(text, NEXT_SPELLBOOK_DELIMITER);
    entries.pop_back();  // the text ends with a separator
    std::vector<SpellBookInfo> spellBooks(entries.size());
    for (std::size_t i = 0; i < entries.size(); ++i) {
        Log::Info("{}|{}", entries[i], i);  // helps to find mistakes in a text that was edited by hand
        spellBooks[i].Deserialize(entries[i]);
    }
    return spellBooks;
}
