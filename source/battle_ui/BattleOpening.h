#pragma once

#include <functional>
#include <string>

#include "battlefield/GameController.h"
#include "core/Singleton.h"

class ComicPanel;
class EnemyController;
struct Intent;

/// Leads the player from the loading screen to the fight: shows the comic, lets him choose the units for this battle,
/// and shows the button that starts the fight. Also shows the comic after the battle. Each battle has its own
/// BattleOpening.
class BattleOpening final : public Singleton<BattleOpening> {
public:
    using State = GameController::State;

    /// Opens a comic at the page with this id. Returns false if there is no such page. `onDone` is called after the
    /// last page and has to close the comic. Without `onDone` the comic closes by itself.
    static bool ShowComic(const std::string& id, std::function<void()> onDone = {});
    /// Called when the units for this battle have been chosen. Prepares their cards, and shows the button that starts
    /// the fight. If the battle begins with a popup or a lesson, the button appears later.
    static void InitializeGame();
    /// Shows the button that starts the fight.
    static void OpenGameStartPanel();
    /// Shows or hides the button that starts the fight. Does nothing once the fight has begun. `shouldChange` is false
    /// if the player has deselected a character, but another one is still selected. The button then stays hidden.
    static void ShowStartButton(bool isShown, bool shouldChange);
    /// Called when the player does something, for example drags a unit. Restarts the countdown after which the hidden
    /// start button comes back.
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

    /// Sets how many seconds of inactivity are left until the hidden start button comes back.
    void InactiveTimer(float seconds);
    void CountInactivity();

    void (BattleOpening::*updateFunction)() = nullptr;  // the function that OnFrame calls in every frame, or null
    float fadeOutAlpha = 1;
    Ref<ComicPanel> activeComicPanel;
    std::function<void()> onComicDone;
    float _inactiveTimer = 0;
    DESCRIBE(BattleOpening, (CachedTransformObject), fadeOutAlpha, _inactiveTimer)
};
