#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/Singleton.h"
#include "records/Tutorial.h"

/// The popups that explain something during a battle. A trigger of the stage opens a popup at once, or adds a
/// notification beside the battlefield; a tap on the notification then opens the popup. Other panels are hidden while a
/// popup is open. When it closes, a lesson may point at what was explained.
///
/// This object exists only during a battle. Without a battle there are no popups.
class TutorialPopups final : public Singleton<TutorialPopups> {
public:
    using TutorialRecord = std::shared_ptr<Tutorial>;

    /// Whether the stage has any popups.
    static bool HasTutorial();
    /// Returns the popup that this trigger opens, or null. Does not open it.
    static TutorialRecord GetTutorial(const std::string& triggerName);
    /// Opens the popup that belongs to this trigger. Each popup opens only once in a battle.
    static void InitiateTutorial(const std::string& triggerName);
    /// Opens the popup that introduces this step of the second lesson. The step begins when the popup has closed. Each
    /// popup opens only once in a battle.
    static void InitiateTutorial(Tut1Type step);
    /// Opens a popup, or queues it while another window is open.
    static void OpenTutorial(TutorialRecord tutorial);
    /// Opens the next popup in the queue if it may open now.
    static void OpenPopupTutorialQueue();
    /// Called when the popup has closed. Shows the hidden panels again and continues the battle.
    static void CloseTutorial();

    void OnCreated() override;

private:
    void OnTrigger(const std::string& triggerName);
    void OnStageExplains(Tut0Type step) { Start(CheckTutorial_0(step)); }
    /// Opens the popup that belongs to this trigger and is shown only once in a saved game.
    void InitiateOnceTutorial(const std::string& triggerName);
    /// Opens the first popup of the stage that was not opened before and whose `member` is equal to `value`. `member`
    /// is a field of the popup, for example its `triggerName`.
    template <class Member, class Value>
    static void OpenFirstWith(Member member, const Value& value);
    void OpenOnce(TutorialRecord tutorial);
    /// Waits for the popup's delay. Then opens the popup, or adds its notification.
    Sequence OpenAfterDelay(TutorialRecord tutorial);
    void HideOpenPanels();
    /// Called when a popup has closed. Starts the lessons that belong to it. A lesson points at what the player should
    /// do.
    void OpenLessonsOf(const Tutorial& tutorial);
    /// Moves the camera to the summoner and starts this step of the lesson of the first level. Does nothing if the step
    /// is `None`.
    Sequence CheckTutorial_0(Tut0Type step);
    /// Opens the lesson about the Starfall spell. Does nothing if the step is `None`.
    static void CheckTutorial_2(Tut2Type step);
    /// Opens the lesson about the Trap spell. Does nothing if the step is `None`.
    static void CheckTutorial_4(Tut4Type step);
    /// Called when a popup has closed during the fight. Shows the current step of the first level's lesson again.
    static void ContinueBattle();
    /// Called when a popup has closed before the fight. Opens the spell book, the menu for summoning units, and shows
    /// the start button.
    static void ContinueOpening();

    std::vector<TutorialRecord> tutorials;           // the popups of the stage
    std::vector<TutorialRecord> onceTutorials;       // popups of all stages that are shown only once in a saved game
    std::vector<TutorialRecord> popupTutorialQueue;  // popups that wait until another window closes
    std::vector<std::string> activatedTutNames;      // names of popups that were opened, or will be after their delay
    std::vector<int> beforeTutorialOpenPanels;       // the panels that the open popup hides, as Panel::PanelType
    TutorialRecord activeTutorial;                   // the open popup, or null
    bool hasTutorial = false;
    DESCRIBE(TutorialPopups, (CachedTransformObject), activatedTutNames, hasTutorial)
};
