#pragma once

#include "menus/CharacterBook.h"

enum class EnemyClassType;
struct EnemyCollection;

/// The book of enemies. It shows the enemies that the player has met, with their values and tips for fighting them.
class UiEnemyCollectionController : public CharacterBook {
public:
    inline static Ref<UiEnemyCollectionController> enemyCollection;

    /// Empties the book. `CheckCompletedLevel` then has to be called for each won level, and reveals its enemies.
    static void Init();
    static void CheckCompletedLevel(const std::string& levelName);
    static bool CanOpen();
    static void Open();

    UiEnemyCollectionController();
    ~UiEnemyCollectionController() override;
    void OnCreated() override;

private:
    std::vector<std::string> ClassNames() const override;
    bool IsUnlocked(int index) const override;
    std::string BoxSpriteName(int index) const override;
    void ShowCharacter(int index) override;
    void ResetMarginBottom();

    Ref<UILabel> tipsLabel;
    Ref<UITexture> display;
    std::vector<EnemyCollection> collections;  // all enemies of the book, with what this saved game has revealed
    std::vector<EnemyClassType> unlockedClasses;
    DESCRIBE(UiEnemyCollectionController, (CharacterBook), tipsLabel, display, unlockedClasses)
};
