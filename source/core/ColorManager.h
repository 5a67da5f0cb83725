#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/Singleton.h"

/// The interface's colours by what they are for.
ENUM(ColorName, Grey1, Grey2, GoldText, CrystalText, RedText, OrangeText, Orange2, TrainingPointGreen, StrengthRed,
     StaminaGreen, IntelligentBlue, AgilityYellow, ButtonIdle, ButtonRover, Locked, LockedDarkGreyText, White, Grey3,
     TrainingPurple, ReputationGreen, RarityCommon, RarityUncommon, RarityRare, RarityUnique, QuestRepFriendly,
     QuestRepRespected, TrainingExperience, QuestReqHonoured, ButtonPressed, ButtonUnavailable, LabelUnavailable,
     TitleBonus, DarkPurplePriceText, YellowPriceText, NotEnoughResourceText, Grey)

struct ColorPair {
    ColorName colorName = ColorName::Grey1;
    std::string hexCode;  // "FFCC00"
    Color color;          // as of the last `UpdateColor`
    DESCRIBE(ColorPair, (), colorName, hexCode)
};

/// Knows the colours.
class ColorManager : public Singleton<ColorManager> {
public:
    /// White if the scene gives it none.
    Color GetColorFor(ColorName colorName) const;
    /// The same as a mark in a label's text: "[FFCC00]".
    std::string GetHexColorFor(ColorName colorName) const;
    /// White, and a line in the log, if these are not six hexadecimal digits.
    static Color HexToColor(std::string_view hex);
    static std::string ColorToHex(const Color& color);
    void UpdateColor();

private:
    const ColorPair* Find(ColorName colorName) const;

    std::vector<ColorPair> colorPairs;
    DESCRIBE(ColorManager, (CachedTransformObject), colorPairs, UpdateColor)
};
