#pragma once

#include "menus/CharacterBook.h"

enum class EnemyClassType;
struct EnemyCollection;

/// The book of enemies. It shows the enemies that the player has met, with their values and tips for fighting them.
class UiEnemyCollectionController : public CharacterBook {
public:
    inline static Ref<UiEnemyCollectionController> enemyCollection;

    /// Fills the book with locked enemies. After that, call `CheckCompletedLevel` for each level that the player has
    /// won.
    static void Init();
    /// Reveals the enemies that the player has met in the level `levelName`, which he has won.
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
    std::vector<EnemyCollection> collections;  // all enemies of the book; met by the player if `stats.unlocked` is true
    std::vector<EnemyClassType> unlockedClasses;
    DESCRIBE(UiEnemyCollectionController, (CharacterBook), tipsLabel, display, unlockedClasses)
};
