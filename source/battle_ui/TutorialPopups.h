#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/Singleton.h"
#include "records/Tutorial.h"

/// The popups of a stage. A trigger opens a popup at once, or adds a notification beside the battlefield that opens it
/// when tapped. Other panels are hidden while a popup is open. Afterwards a lesson may point at what was explained.
///
/// It exists only during a battle. Without a battle there are no popups.
class TutorialPopups final : public Singleton<TutorialPopups> {
public:
    using TutorialRecord = std::shared_ptr<Tutorial>;

    /// Whether the stage has any popups.
    static bool HasTutorial();
    /// Returns the popup of a trigger without opening it, or null.
    static TutorialRecord GetTutorial(const std::string& triggerName);
    /// Opens the popup that belongs to a trigger or to a step of the second lesson. Each popup of the stage opens only
    /// once.
    static void InitiateTutorial(const std::string& triggerName);
    static void InitiateTutorial(Tut1Type step);
    /// Shows a popup, or queues it if it may not open yet.
    static void OpenTutorial(TutorialRecord tutorial);
    /// Opens the next popup in the queue if it may open now.
    static void OpenPopupTutorialQueue();
    /// Called when the popup has closed. Shows the hidden panels again and continues the battle.
    static void CloseTutorial();

    void OnCreated() override;

private:
    void OnTrigger(const std::string& triggerName);
    void OnStageExplains(Tut0Type step) { Start(CheckTutorial_0(step)); }
    /// Opens a popup of `onceTutorials`, which are shown only once in a saved game.
    void InitiateOnceTutorial(const std::string& name);
    template <class Member, class Value>
    static void OpenFirstWith(Member member, const Value& value);
    void OpenOnce(TutorialRecord tutorial);
    Sequence OpenAfterDelay(TutorialRecord tutorial);
    void HideOpenPanels();
    void OpenLessonsOf(const Tutorial& tutorial);
    /// Moves the camera to the summoner and opens a step of the first lesson.
    Sequence CheckTutorial_0(Tut0Type step);
    static void CheckTutorial_2(Tut2Type step);
    static void CheckTutorial_4(Tut4Type step);
    static void ContinueBattle();
    static void ContinueOpening();

    std::vector<TutorialRecord> tutorials, onceTutorials;
    std::vector<TutorialRecord> popupTutorialQueue;  // popups that wait until they may open
    std::vector<std::string> activatedTutNames;
    std::vector<int> beforeTutorialOpenPanels;  // types of the panels that are hidden by the open popup
    TutorialRecord activeTutorial;
    bool hasTutorial = false;
    DESCRIBE(TutorialPopups, (CachedTransformObject), activatedTutNames, hasTutorial)
};
