#pragma once

#include "menus/CharacterBook.h"
#include "records/ClassAndSkill.h"

struct UnitCollection;

/// The book of units. It shows the units that the player has met, with values such as health and attack, and with the
/// skills that they learn at higher levels.
class UiUnitCollectionController : public CharacterBook {
public:
    inline static Ref<UiUnitCollectionController> unitCollection;
    /// Fires at the end of `CheckCompletedLevel`, even if no unit has been unlocked. The argument is the number of unit
    /// classes that the player can use in battles.
    inline static Event<int> onUnlockedUnit;

    /// Fills the book with locked units. After that, call `CheckCompletedLevel` for each level that the player has won.
    static void Init();
    /// Reveals new units in the book, and higher levels of known units, because the player has won the level
    /// `levelName`.
    static void CheckCompletedLevel(const std::string& levelName);
    static bool CanOpen();
    static void Open();

    /// The classes of units of which the player has unlocked at least one level.
    std::vector<PlayerClassType> unlockedUnitClass;
    static int UnlockedUnitCount() {
        return unitCollection ? static_cast<int>(unitCollection->unlockedUnitClass.size()) : 0;
    }

    UiUnitCollectionController();
    ~UiUnitCollectionController() override;
    void OnCreated() override;
    void OnDisabled() override;

private:
    std::vector<std::string> ClassNames() const override;
    bool IsUnlocked(int index) const override;
    std::string BoxSpriteName(int index) const override;
    void ShowCharacter(int index) override;

    void RevealUnitsOf(const std::string& levelName);
    /// Whether the player can look at this level of a unit. The first level is 1. `unitIndex` is an index in
    /// `collections`.
    bool IsLevelUnlocked(int unitIndex, int level) const;
    void OnClick_InnerTabLevel(Object* tab);
    void ShowLevel(int level);

    Ref<UITexture> cardTexture;
    Ref<UiButtonCustomController> innerTabLevel1, innerTabLevel2, innerTabLevel3, innerTabLevel4, innerTabLevel5;
    std::vector<Ref<UiButtonCustomController>> innerTabLevelBtns;
    std::vector<UnitCollection> collections;  // the units of the book, with a flag for each unlocked level
    DESCRIBE(UiUnitCollectionController, (CharacterBook), cardTexture, innerTabLevel1, innerTabLevel2, innerTabLevel3,
             innerTabLevel4, innerTabLevel5, unlockedUnitClass)
};

namespace ZemHelper {
/// Returns the classes of units that the player has unlocked in the book of units.
inline std::vector<PlayerClassType>& GetUnlockedUnitClass() {
    return UiUnitCollectionController::unitCollection->unlockedUnitClass;
}
}  // namespace ZemHelper
