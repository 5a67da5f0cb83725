#pragma once

#include "menus/CharacterBook.h"
#include "records/ClassAndSkill.h"

struct UnitCollection;

/// The book of units: whom the player has met, at each of his levels, with what he learns there.
class UiUnitCollectionController : public CharacterBook {
public:
    inline static Ref<UiUnitCollectionController> unitCollection;
    /// How many classes the active slot has. Raised whenever that may have changed.
    inline static Event<int> onUnlockedUnit;

    /// Begins with empty pages; then each won level reveals what it has to.
    static void Init();
    static void CheckCompletedLevel(const std::string& levelName);
    static bool CanOpen();
    static void Open();

    /// Each class with a level that has been revealed.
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
    bool IsOpen(int index) const override;
    std::string BoxPicture(int index) const override;
    void Display(int index) override;

    void Reveal(const std::string& levelName);
    bool LevelIsOpen(int index, int level) const;
    void OnClick_InnerTabLevel(Object* tab);
    void ShowLevel(int level);

    Ref<UITexture> cardTexture;
    Ref<UiButtonCustomController> innerTabLevel1, innerTabLevel2, innerTabLevel3, innerTabLevel4, innerTabLevel5;
    std::vector<Ref<UiButtonCustomController>> innerTabLevelBtns;
    std::vector<UnitCollection> collections;  // what this game has revealed of each
    DESCRIBE(UiUnitCollectionController, (CharacterBook), cardTexture, innerTabLevel1, innerTabLevel2, innerTabLevel3,
             innerTabLevel4, innerTabLevel5, unlockedUnitClass)
};

namespace ZemHelper {
/// The unit book's own list.
inline std::vector<PlayerClassType>& GetUnlockedUnitClass() {
    return UiUnitCollectionController::unitCollection->unlockedUnitClass;
}
}  // namespace ZemHelper
