#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/Singleton.h"

ENUM(ColorName, Grey1, Grey2, GoldText, CrystalText, RedText, OrangeText, Orange2, TrainingPointGreen, StrengthRed,
     StaminaGreen, IntelligentBlue, AgilityYellow, ButtonIdle, ButtonRover, Locked, LockedDarkGreyText, White, Grey3,
     TrainingPurple, ReputationGreen, RarityCommon, RarityUncommon, RarityRare, RarityUnique, QuestRepFriendly,
     QuestRepRespected, TrainingExperience, QuestReqHonoured, ButtonPressed, ButtonUnavailable, LabelUnavailable,
     TitleBonus, DarkPurplePriceText, YellowPriceText, NotEnoughResourceText, Grey)

struct ColorPair {
    ColorName colorName = ColorName::Grey1;
    std::string hexCode;  // red, green and blue: "FFCC00"
    Color color;          // the same colour, set by `UpdateColor`
    DESCRIBE(ColorPair, (), colorName, hexCode)
};

/// Looks up the interface's colours, which are listed in the scene.
class ColorManager : public Singleton<ColorManager> {
public:
    /// Returns white if the scene does not list the colour.
    Color GetColorFor(ColorName colorName) const;
    /// Returns the colour as markup, "[FFCC00]". In the text of a label, it sets the colour of what follows.
    std::string GetHexColorFor(ColorName colorName) const;
    /// Returns white and logs an error if the text is not six hexadecimal digits.
    static Color HexToColor(std::string_view hex);
    static std::string ColorToHex(const Color& color);
    void UpdateColor();

private:
    const ColorPair* Find(ColorName colorName) const;

    std::vector<ColorPair> colorPairs;
    DESCRIBE(ColorManager, (CachedTransformObject), colorPairs, UpdateColor)
};
