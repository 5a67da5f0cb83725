#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/Singleton.h"
#include "records/Tutorial.h"

/// The popups of a stage: its triggers open them, at once or as a notice beside the field that waits for a tap. What
/// covers the field goes aside meanwhile. Afterwards a lesson may point at what was explained.
///
/// There is one in a battle. Without a battle there are no popups.
class TutorialPopups final : public Singleton<TutorialPopups> {
public:
    using TutorialRecord = std::shared_ptr<Tutorial>;

    /// Whether the stage has any.
    static bool HasTutorial();
    /// None if there is none; nothing begins.
    static TutorialRecord GetTutorial(const std::string& triggerName);
    /// Each of the stage's begins once.
    static void InitiateTutorial(const std::string& triggerName);
    static void InitiateTutorial(Tut1Type pointTutorial);
    /// Shows a popup, now or as soon as it can be seen.
    static void OpenTutorial(TutorialRecord tutorial);
    /// The next of those that had to wait, if it can be seen now.
    static void OpenPopupTutorialQueue();
    /// The popup has closed.
    static void CloseTutorial();

    void OnCreated() override;

private:
    void OnTrigger(const std::string& name);
    void OnExplains(Tut0Type type) { Start(CheckTutorial_0(type)); }
    /// Something that a player is told once in a game.
    void InitiateOnceTutorial(const std::string& name);
    template <class Member, class Content>
    static void BeginFirst(Member member, const Content& content);
    void Begin(TutorialRecord tutorial);
    Sequence OpenLater(TutorialRecord tutorial);
    void PutPanelsAway();
    void PointAtWhatWasExplained(const Tutorial& tutorial);
    /// With the summoner in sight.
    Sequence CheckTutorial_0(Tut0Type type);
    static void CheckTutorial_2(Tut2Type type);
    static void CheckTutorial_4(Tut4Type type);
    static void ContinueBattle();
    static void ContinueOpening();

    std::vector<TutorialRecord> tutorials, onceTutorials;
    std::vector<TutorialRecord> popupTutorialQueue;  // until what covers them has closed
    std::vector<std::string> activatedTutNames;
    std::vector<int> beforeTutorialOpenPanels;  // kinds of panels, to be opened again
    TutorialRecord activeTutorial;
    bool hasTutorial = false;
    DESCRIBE(TutorialPopups, (CachedTransformObject), activatedTutNames, hasTutorial)
};
