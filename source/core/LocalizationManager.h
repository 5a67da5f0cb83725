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
    std::vector<std::string> keys;  // where the text tables have it
    DESCRIBE(LocalizedRow, (), eng, jap, keys)
};

/// Turns the game's texts, which are written in English, into the player's language. A text that has no
/// translation shows in English and is remembered for the translators.
class LocalizationManager : public Singleton<LocalizationManager> {
public:
    NESTED_ENUM(Language, English, Japanese)

    /// Loads the table, once. In English there is none.
    static void Init();
    /// Before that nothing can be translated.
    static bool IsReady();
    static std::string GetLocalizedText(std::string_view text);
    /// English takes the style first; Japanese knows no capitals.
    static std::string GetLocalizedText(std::string_view newText, Helper::Style style);
    /// Translates each part of a list on its own: "Knight, Archer".
    static std::string GetLocalizedTexts(std::string_view text, char delimiter);

    /// "jap"
    static std::string GetLang(Language currentLanguage);
    static std::string GetLocalizationPath(Language currentLanguage);
    /// What the game ships with for a language; empty, and a line in the log, if that cannot be read.
    static std::vector<LocalizedRow> LoadRows(Language currentLanguage);

    // ---- for developers
    /// Adds what had no translation to the list in MisTranslateText.json.
    void WriteAsFile();
    /// Makes every label of the menu one that grows in Japanese.
    void GetUIMenuUILabel();

private:
    static Language SystemLanguage();
    void LoadTable();
    std::string Translate(std::string_view text);

    std::vector<Ref<UILabel>> labels;             // shown larger in Japanese
    Language currentLanguage = SystemLanguage();  // unless the scene says another
    std::vector<std::string> textThatNotFound;
    bool init = false;
    std::map<std::string, std::string, Text::ButForCase> localizedRows;

    DESCRIBE(LocalizationManager, (CachedTransformObject), labels, currentLanguage, textThatNotFound, init, WriteAsFile,
             GetUIMenuUILabel)
};

/// `LocalizationManager::GetLocalizedText`, for those who say a lot.
inline std::string Localized(std::string_view text, Helper::Style style = Helper::Style::None) {
    return LocalizationManager::GetLocalizedText(text, style);
}
