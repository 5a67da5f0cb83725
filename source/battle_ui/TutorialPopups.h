#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/Singleton.h"
#include "records/Tutorial.h"

/// The popups that explain something during a battle. Most popups belong to a trigger, a named event of the battle.
/// When this event happens, the popup opens, or a button for the popup appears at the edge of the screen. Other panels
/// are hidden while a popup is open.
///
/// This object exists only during a battle.
class TutorialPopups final : public Singleton<TutorialPopups> {
public:
    using TutorialRecord = std::shared_ptr<Tutorial>;

    /// Whether the stage has any popups.
    static bool HasTutorial();
    /// Returns the popup that belongs to the trigger with this name, or null. Does not open the popup. A trigger is a
    /// named event of the battle.
    static TutorialRecord GetTutorial(const std::string& triggerName);
    /// Opens the popup that belongs to the trigger with this name, unless it was already opened in this battle. A
    /// trigger is a named event of the battle.
    static void InitiateTutorial(const std::string& triggerName);
    /// Opens the popup that introduces this step of the second level's tutorial, unless it was already opened in this
    /// battle. The step begins when the player closes the popup.
    static void InitiateTutorial(Tut1Type step);
    /// Opens a popup, or queues it if it cannot open now, for example because another window is open.
    static void OpenTutorial(TutorialRecord tutorial);
    /// Opens the next popup in the queue if it may open now.
    static void OpenPopupTutorialQueue();
    /// Called when the popup has closed. Shows the hidden panels again and continues the battle.
    static void CloseTutorial();

    void OnCreated() override;

private:
    void OnTrigger(const std::string& triggerName);
    void OnStageExplains(Tut0Type step) { Start(CheckTutorial_0(step)); }
    /// Opens the popup that explains this event, for example the first death of a unit. Does nothing if there is no
    /// such popup. Only called for events that have not been explained in this saved game.
    void InitiateOnceTutorial(const std::string& triggerName);
    /// Finds a popup of the stage by the value of one of its fields, for example by its `triggerName`, and opens the
    /// popup. Skips popups that were opened before.
    template <class Member, class Value>
    static void OpenFirstWith(Member member, const Value& value);
    void OpenOnce(TutorialRecord tutorial);
    /// Waits for the popup's delay. Then opens the popup, or shows a button with which the player can open it.
    Sequence OpenAfterDelay(TutorialRecord tutorial);
    void HideOpenPanels();
    /// Called when a popup has closed. Starts the lessons that belong to it. A lesson points at what the player should
    /// do.
    void OpenLessonsOf(const Tutorial& tutorial);
    /// Starts this step of the lesson of the first level. If the summoner is not on the screen, moves the camera to her
    /// first. Does nothing if the step is `None`.
    Sequence CheckTutorial_0(Tut0Type step);
    /// Opens the lesson about the Starfall spell. Does nothing if the step is `None`.
    static void CheckTutorial_2(Tut2Type step);
    /// Opens the lesson about the Trap spell. Does nothing if the step is `None`.
    static void CheckTutorial_4(Tut4Type step);
    /// Called when a popup has closed during the fight. Shows the current step of the first level's lesson again.
    static void ContinueBattle();
    /// Called when a popup has closed before the fight. Opens the spell book, where the player summons units, and shows
    /// the start button. In levels with a lesson, the lesson does both instead.
    static void ContinueOpening();

    std::vector<TutorialRecord> tutorials;           // the popups of the stage
    std::vector<TutorialRecord> onceTutorials;       // popups for any stage; each is shown only once in a saved game
    std::vector<TutorialRecord> popupTutorialQueue;  // popups that could not open yet
    std::vector<std::string> activatedTutNames;      // names of popups that were opened, or will be after their delay
    std::vector<int> beforeTutorialOpenPanels;       // the panels that the open popup hides, as Panel::PanelType
    TutorialRecord activeTutorial;                   // the open popup, or null
    bool hasTutorial = false;
    DESCRIBE(TutorialPopups, (CachedTransformObject), activatedTutNames, hasTutorial)
};
