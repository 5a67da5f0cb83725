#pragma once

#include "menus/CharacterBook.h"

enum class EnemyClassType;
struct EnemyCollection;

/// The book of enemies: whom the player has met, where he lives, and how to beat him.
class UiEnemyCollectionController : public CharacterBook {
public:
    inline static Ref<UiEnemyCollectionController> enemyCollection;

    /// Begins with empty pages; then each won level reveals whom it has to.
    static void Init();
    static void CheckCompletedLevel(const std::string& levelName);
    static bool CanOpen();
    static void Open();

    UiEnemyCollectionController();
    ~UiEnemyCollectionController() override;
    void OnCreated() override;

private:
    std::vector<std::string> ClassNames() const override;
    bool IsOpen(int index) const override;
    std::string BoxPicture(int index) const override;
    void Display(int index) override;
    void ResetMarginBottom();

    Ref<UILabel> tipsLabel;
    Ref<UITexture> display;
    std::vector<EnemyCollection> collections;  // whom this game has revealed
    std::vector<EnemyClassType> unlockedClasses;
    DESCRIBE(UiEnemyCollectionController, (CharacterBook), tipsLabel, display, unlockedClasses)
};
