/*
 * Translates English texts by looking them up in a table that is read from the game's resources.
 * `Init` has to fill the table first: until then, a lookup in Japanese misses, returns the English
 * text and records it in `textThatNotFound`. The static functions work through `Instance()` and
 * fall back to English if there is no manager. `WriteAsFile` merges the recorded misses into a
 * JSON file.
 */
#include "core/LocalizationManager.h"

#include "core/ListContainer.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "engine/data/Resources.h"
#include "engine/device/Alert.h"
#include "engine/device/Device.h"
#include "engine/interface/UILabel.h"

DESCRIBED_BEHAVIOUR(LocalizationManager);

namespace {
constexpr float JAPANESE_LABEL_SCALE = 1.15f;  // Japanese characters have many strokes and are hard to read when small
constexpr const char* MISSING_TEXTS_FILE = "MisTranslateText.json";
}  // namespace

LocalizationManager::Language LocalizationManager::SystemLanguage() {
    return Device::Language() == "ja" ? Language::Japanese : Language::English;
}

void LocalizationManager::Init() {
    if (LocalizationManager* manager = Instance()) manager->LoadTable();
}

// Without a manager there is nothing to wait for, so the answer is true. `LocalizedUILabel` leaves
// its label alone while this is false.
bool LocalizationManager::IsReady() {
    const LocalizationManager* manager = Instance();
    return !manager || manager->currentLanguage == Language::English || manager->init;
}

/// Loads the Japanese texts, once, and enlarges labels. Does nothing if the language is English.
void LocalizationManager::LoadTable() {
    if (init || currentLanguage == Language::English) return;
    const std::vector<LocalizedRow> rows = LoadRows(currentLanguage);
    // `init` stays false here, so a later call of `Init` tries to load the table again.
    if (rows.empty()) return;

    // This must not run twice on a label, because the factors multiply: 1.15 * 1.15 is about 1.32.
    // The check of `init` above prevents it.
    for (const auto& label : labels)
        if (label) label->object->LocalScale(label->object->LocalScale() * JAPANESE_LABEL_SCALE);
    // Rows without a Japanese text are left out, so their texts are reported as missing. If two
    // rows have the same key, `emplace` keeps the first.
    for (const LocalizedRow& row : rows)
        if (!row.jap.empty()) localizedRows.emplace(Text::Trim(row.eng), row.jap);
    Alert::SetTranslator([](const std::string& text) { return GetLocalizedText(text); });  // for messages of the engine
    init = true;
}

std::string LocalizationManager::GetLocalizedText(std::string_view text) {
    LocalizationManager* manager = Instance();
    return manager ? manager->Translate(text) : std::string(text);
}

/// Returns the text in the player's language. If there is no translation, returns the English text, and notes it for
/// the translators.
std::string LocalizationManager::Translate(std::string_view text) {
    if (text.empty() || currentLanguage == Language::English) return std::string(text);
    // The key is trimmed here as in `LoadTable`, or the two would not match. Blanks around `text`
    // are therefore lost if a translation is found, but kept if not.
    const auto translation = localizedRows.find(Text::Trim(text));
    if (translation != localizedRows.end()) return translation->second;

    Log::Warning("Can't find the text {}", text);
    Helper::AddOnce(textThatNotFound, std::string(text));  // the texts without a translation
    return std::string(text);
}

std::string LocalizationManager::GetLocalizedText(std::string_view text, Helper::Style style) {
    const LocalizationManager* manager = Instance();
    const bool isEnglish = !manager || manager->currentLanguage == Language::English;
    // In English, the overload with one argument returns its text unchanged, so the new case
    // reaches the caller.
    if (isEnglish && style == Helper::Style::Upper) return GetLocalizedText(Text::Upper(text));
    if (isEnglish && style == Helper::Style::Lower) return GetLocalizedText(Text::Lower(text));
    return GetLocalizedText(text);
}

/// Translates each part of a list, such as "Knight, Archer", separately. Leaves out the blanks around the parts.
std::string LocalizationManager::GetLocalizedTexts(std::string_view text, char delimiter) {
    std::string translated;
    // With "Knight, Archer" and a comma, the first pass finds `end` = 6, adds "Knight" and the
    // comma, and leaves " Archer". The second pass finds no delimiter, so `substr` takes the whole
    // rest and the loop ends. In English, the result is "Knight,Archer".
    for (;;) {
        const std::size_t end = text.find(delimiter);
        translated += GetLocalizedText(Text::Trim(text.substr(0, end)));
        if (end == std::string_view::npos) return translated;
        translated += delimiter;
        text.remove_prefix(end + 1);
    }
}

std::string LocalizationManager::GetLang(Language language) { return language == Language::Japanese ? "jap" : "eng"; }

std::string LocalizationManager::GetLocalizationPath(Language language) {
    return "Localization/" + GetLang(language) + "/LocalizedData";
}

std::vector<LocalizedRow> LocalizationManager::LoadRows(Language language) {
    const std::string path = GetLocalizationPath(language);
    const auto text = Resources::Text(path);
    auto rows = FromJson<ListContainer<LocalizedRow>>(text.value_or(""));
    if (!rows) Log::Error("{}: {}", path, text ? rows.reason : "there is no such file");
    return rows ? std::move(rows->list) : std::vector<LocalizedRow>();
}

void LocalizationManager::WriteAsFile() {
    ListContainer<std::string> missingTexts;
    // The recorded list is read first, so that its texts are written again together with the new
    // ones.
    if (const auto text = Files::Read(MISSING_TEXTS_FILE))
        if (auto recordedTexts = FromJson<ListContainer<std::string>>(*text)) missingTexts = std::move(*recordedTexts);
    for (const std::string& text : textThatNotFound) Helper::AddOnce(missingTexts.list, text);
    Files::Write(MISSING_TEXTS_FILE, ToJson(missingTexts, JsonForm::Indented));
}

void LocalizationManager::GetUIMenuUILabel() {
    // Cleared before the search, so the list ends up empty if there is no menu.
    labels.clear();
    const Object* menu = Scene::Find("UI_Menu");
    if (!menu) return;
    for (UILabel* label : menu->AllBelow<UILabel>(Inactive::Include)) labels.push_back(label);
}
