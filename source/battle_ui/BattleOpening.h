#pragma once

#include <functional>
#include <string>

#include "battlefield/GameController.h"
#include "core/Singleton.h"

class ComicPanel;
class EnemyController;
struct Intent;

/// Leads the player from the loading screen into the fight: the comic, the deck selection and the start button. It also
/// shows the last comic pages after the battle. It exists only during a battle.
class BattleOpening final : public Singleton<BattleOpening> {
public:
    using State = GameController::State;

    /// Opens a comic page. Returns false if there is no page with this id. `onDone` is called after the last page and
    /// has to close the comic. Without `onDone` the comic closes by itself.
    static bool ShowComic(const std::string& id, std::function<void()> onDone = {});
    /// Prepares the cards when the deck has been chosen, and opens a tutorial or the start button.
    static void InitializeGame();
    static void OpenGameStartPanel();
    /// Shows or hides the start button. Called when a character is deselected or selected. Does nothing if `isNeeded`
    /// is false.
    static void ShowStartButton(bool isShown, bool isNeeded);
    /// Restarts the timer that brings the start button back. Called whenever the player does something.
    static void HasActivity();

    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

private:
    void OnSetUp() { Start(RunUpgradeGame_FadeOut()); }
    void OnStateChanged(State state);
    void OnIntentChanged(const Intent& before, const Intent& after);
    void OnEnemySelected(EnemyController* enemy);

    static void PreparePanels();
    static void ArrangeExpBar();
    Sequence RunUpgradeGame_FadeOut();
    void UpdateGame_FadeOut();
    Sequence FadeScreenInOut();
    void RunGame();
    static void EnableSkills();

    /// Shows the next picture or page of the open comic when the player taps. Returns false after the last page.
    bool ComicControl();
    void CloseComic();
    void UpdateGame_Normal();

    void InactiveTimer(float seconds);
    void CountInactivity();

    void (BattleOpening::*updateFunction)() = nullptr;  // the function that OnFrame calls at present, or null
    float fadeOutAlpha = 1;
    Ref<ComicPanel> activeComicPanel;
    std::function<void()> onComicDone;
    float _inactiveTimer = 0;
    DESCRIBE(BattleOpening, (CachedTransformObject), fadeOutAlpha, _inactiveTimer)
};
