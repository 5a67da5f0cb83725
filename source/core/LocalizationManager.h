#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "core/Helper.h"
#include "core/Singleton.h"
#include "engine/data/Text.h"

class UILabel;

/// A row of the translation table.
struct LocalizedRow {
    std::string eng, jap;
    std::vector<std::string> keys;  // names by which code can look up this text in a `TextTable`, such as "up006"
    DESCRIBE(LocalizedRow, (), eng, jap, keys)
};

/// Translates the game's texts, which are written in English, into the player's language. A text without a translation
/// stays in English and is recorded for the translators.
class LocalizationManager : public Singleton<LocalizationManager> {
public:
    NESTED_ENUM(Language, English, Japanese)

    /// Loads the translation table, unless it has been loaded already. Does nothing if the language is English.
    static void Init();
    /// Returns false only if the language is Japanese and the translation table has not been loaded yet.
    static bool IsReady();
    static std::string GetLocalizedText(std::string_view text);
    /// Returns the text in the player's language. In English, `style` can turn the text into capital or small letters.
    /// In Japanese, `style` has no effect.
    static std::string GetLocalizedText(std::string_view text, Helper::Style style);
    /// Translates each part of a list, such as "Knight, Archer", separately. Removes spaces around the parts.
    static std::string GetLocalizedTexts(std::string_view text, char delimiter);

    /// Returns "eng" or "jap".
    static std::string GetLang(Language language);
    static std::string GetLocalizationPath(Language language);
    /// Reads the translations that the game ships with. Returns an empty list and logs an error if that fails.
    static std::vector<LocalizedRow> LoadRows(Language language);

    // ---- for developers
    /// Adds the texts that had no translation to the list in MisTranslateText.json.
    void WriteAsFile();
    /// Stores all text labels of the menu in `labels`, the list of the labels that are enlarged in Japanese.
    void GetUIMenuUILabel();

private:
    static Language SystemLanguage();
    void LoadTable();
    std::string Translate(std::string_view text);

    std::vector<Ref<UILabel>> labels;             // these labels are enlarged in Japanese
    Language currentLanguage = SystemLanguage();  // the device's language, unless the scene file names another one
    std::vector<std::string> textThatNotFound;
    bool init = false;  // whether the translation table has been loaded
    std::map<std::string, std::string, Text::LessIgnoringCase> localizedRows;

    DESCRIBE(LocalizationManager, (CachedTransformObject), labels, currentLanguage, textThatNotFound, init, WriteAsFile,
             GetUIMenuUILabel)
};

/// Short for `LocalizationManager::GetLocalizedText`.
inline std::string Localized(std::string_view text, Helper::Style style = Helper::Style::None) {
    return LocalizationManager::GetLocalizedText(text, style);
}
