#pragma once

#include <functional>
#include <string>

#include "battlefield/GameController.h"
#include "core/Singleton.h"

class ComicPanel;
class EnemyController;
struct Intent;

/// Leads the player from the loading picture into the fight: the tale, the deck, the start button. The tale's last
/// pages come after the battle. Without a battle there is nothing to tell.
class BattleOpening final : public Singleton<BattleOpening> {
public:
    using State = GameController::State;

    /// False if there is no such page. Without `onDone` the page goes by itself when all its pictures have been shown.
    static bool ShowComic(const std::string& id, std::function<void()> onDone = {});
    /// The deck is chosen: cards, tutorial or start button.
    static void InitializeGame();
    static void OpenGameStartPanel();
    /// Makes room for whatever is selected, or comes back.
    static void ShowStartButton(bool isShow, bool extraLogic);
    /// The player did something: the wait for the start button begins anew.
    static void HasActivity();

    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

private:
    void OnSetUp() { Start(RunUpgradeGame_FadeOut()); }
    void OnState(State state);
    void OnIntent(const Intent& before, const Intent& after);
    void OnEnemySelected(EnemyController* enemy);

    static void PreparePanels();
    static void ArrangeExpBar();
    Sequence RunUpgradeGame_FadeOut();
    void UpdateGame_FadeOut();
    Sequence FadeScreenInOut();
    void RunGame();
    static void EnableSkills();

    /// Shows more of the open comic when the player taps. False when there is no more.
    bool ComicControl();
    void CloseComic();
    void UpdateGame_Normal();

    void InactiveTimer(float seconds);
    void CountInactivity();

    void (BattleOpening::*step)() = nullptr;  // what a frame does now
    float fadeOutAlpha = 1;
    Ref<ComicPanel> activeComicPanel;
    std::function<void()> onComicDone;
    float _inactiveTimer = 0;
    DESCRIBE(BattleOpening, (CachedTransformObject), fadeOutAlpha, _inactiveTimer)
};
