#pragma once

#include <string>
#include <vector>

#include "menus/CollectionBook.h"
#include "records/CharacterDetail.h"

class UIGrid;
class UILabel;
class UISprite;
class UITexture;
class UiButtonCustomController;
struct BasicStats;

/// The base class of the books of units and enemies. Each character has a box, and a tap on it shows the character's
/// description and values. The boxes of characters that the player has not met yet are locked.
class CharacterBook : public CollectionBook {
public:
    void OnCreated() override;

protected:
    using CollectionBook::CollectionBook;

    /// Creates the box of each character in this book. Does nothing if the boxes exist already.
    void CreateBoxes();
    void OpenAtFirstBox();
    void ShowStats(const BasicStats& stats, const CharacterDetail& detail, AttackType attackType,
                   CombatType combatType);

    int SelectedIndex() const { return selected; }
    virtual std::vector<std::string> ClassNames() const = 0;
    virtual bool IsUnlocked(int index) const = 0;
    virtual std::string BoxSpriteName(int index) const = 0;
    virtual void ShowCharacter(int index) = 0;

    Ref<UIGrid> grid;
    std::vector<Ref<UiButtonCustomController>> boxes;
    Ref<UILabel> nameLabel, descLabel;

private:
    void SetupCollection();
    void OnBoxClick(Object* box);
    void Select(int index);

    Ref<UiButtonController> backBtn, exitBtn;
    Ref<UiButtonCustomController> unitBox;
    Ref<UILabel> healthLabel, attackLabel, defenseLabel, attackSpeedLabel;
    Ref<UISprite> attackSprite, defenseSprite, attackSpeedSprite;
    int selected = NONE;
    static constexpr int NONE = -1;
    DESCRIBE(CharacterBook, (CollectionBook), backBtn, exitBtn, grid, unitBox, nameLabel, descLabel, healthLabel,
             attackLabel, defenseLabel, attackSpeedLabel, attackSprite, defenseSprite, attackSpeedSprite, selected)
};
