#include "core/TextTables.h"

#include <charconv>
#include <map>

#include "core/LocalizationManager.h"
#include "engine/data/Log.h"
#include "engine/data/Text.h"

TextTableRow::TextTableRow(std::string_view eng, std::string_view jap) : _eng(Text::Trim(eng)), _jap(Text::Trim(jap)) {}

std::string TextTableRow::GetStringDataByIndex(int language) const {
    return language == 0 ? _eng : language == 1 ? _jap : "";
}

std::string TextTableRow::GetStringData(std::string_view colID) const {
    return colID == "eng" ? _eng : colID == "jap" ? _jap : "";
}

std::string TextTableRow::ToString() const { return "{eng : " + _eng + "} {jap : " + _jap + "} "; }

namespace {
/// Returns the names of the members of an enumeration.
std::vector<std::string> MemberNames(const Type& rowIds) {
    std::vector<std::string> names;
    for (const EnumType::Name& member : static_cast<const EnumType&>(rowIds).names) names.push_back(member.name);
    return names;
}
}  // namespace

/// Fills the table with a row for each member of the enumeration `rowIds`. The names of the members are keys by which
/// the translations are found. The file of the Japanese translations also has the English texts.
TextTable::TextTable(const Type& rowIds) : rowNames(MemberNames(rowIds)) {
    const std::vector<LocalizedRow> texts = LocalizationManager::LoadRows(LocalizationManager::Language::Japanese);
    std::map<std::string_view, const LocalizedRow*> textsByKey;
    for (const LocalizedRow& text : texts)
        for (const std::string& key : text.keys) textsByKey.emplace(key, &text);

    for (const std::string& name : rowNames) {
        const auto keyAndText = textsByKey.find(name);
        if (keyAndText == textsByKey.end())
            Rows.emplace_back("", "");
        else
            Rows.emplace_back(keyAndText->second->eng, keyAndText->second->jap);
    }
}

const TextTableRow* TextTable::GetGenRow(int position) const {
    if (position >= 0 && position < static_cast<int>(Rows.size())) return &Rows[position];
    Log::Error("{} not found: the table has {} rows", position, Rows.size());
    return nullptr;
}

/// Finds a row by its key, such as "up006", or by its position in the table, such as "5".
const TextTableRow* TextTable::GetGenRow(std::string_view keyOrPosition) const {
    std::size_t position = std::find(rowNames.begin(), rowNames.end(), keyOrPosition) - rowNames.begin();
    if (position == rowNames.size()) {  // not a key, so it should be a number
        const char* textEnd = keyOrPosition.data() + keyOrPosition.size();
        const auto [numberEnd, error] = std::from_chars(keyOrPosition.data(), textEnd, position);
        const bool isNumber = error == std::errc() && numberEnd == textEnd;
        if (!isNumber) position = rowNames.size();  // not found
    }
    if (position < rowNames.size()) return &Rows[position];
    Log::Error("{} is not a member of the rowIds enumeration.", keyOrPosition);
    return nullptr;
}
