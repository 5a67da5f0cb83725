#pragma once

#include "menus/CharacterBook.h"
#include "records/ClassAndSkill.h"

struct UnitCollection;

/// The book of units. It shows the units that the player has met, with the values and the new skill of each level.
class UiUnitCollectionController : public CharacterBook {
public:
    inline static Ref<UiUnitCollectionController> unitCollection;
    /// Fires with the number of unit classes that the player has unlocked, whenever this number may have changed.
    inline static Event<int> onUnlockedUnit;

    /// Empties the book. `CheckCompletedLevel` then has to be called for each won level, and reveals its units.
    static void Init();
    static void CheckCompletedLevel(const std::string& levelName);
    static bool CanOpen();
    static void Open();

    /// The classes of which at least one level has been revealed.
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
    /// Whether the player can select this level of a unit. The first level is 1.
    bool IsLevelUnlocked(int unitIndex, int level) const;
    void OnClick_InnerTabLevel(Object* tab);
    void ShowLevel(int level);

    Ref<UITexture> cardTexture;
    Ref<UiButtonCustomController> innerTabLevel1, innerTabLevel2, innerTabLevel3, innerTabLevel4, innerTabLevel5;
    std::vector<Ref<UiButtonCustomController>> innerTabLevelBtns;
    std::vector<UnitCollection> collections;  // all units of the book, with what this saved game has revealed
    DESCRIBE(UiUnitCollectionController, (CharacterBook), cardTexture, innerTabLevel1, innerTabLevel2, innerTabLevel3,
             innerTabLevel4, innerTabLevel5, unlockedUnitClass)
};

namespace ZemHelper {
/// Returns the classes that the unit book has revealed.
inline std::vector<PlayerClassType>& GetUnlockedUnitClass() {
    return UiUnitCollectionController::unitCollection->unlockedUnitClass;
}
}  // namespace ZemHelper
