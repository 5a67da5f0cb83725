#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/Engine.h"

class PlayerController;
enum class EnemyClassType;

/// What developers see over the battle: slots, states, stats, the time scale. Only their builds have it. The key H
/// hides the battle's interface, for pictures of the stage.
class DeveloperOverlay : public Behaviour {
public:
    /// Time stands still while it is open.
    static void SwitchDebugInterfaceOnOff();
    static void Close();
    /// One enemy below the pointer.
    static void CreateEnemy(EnemyClassType classType);

    // ---- for later: no button switches these on, only whoever looks into something
    /// The kinds of the points on the summoner's way.
    bool showPathPoints = false;
    /// A window for notes on what goes on.
    bool openActivityWindow = false;
    std::string activityList;

    void OnCreated() override;
    void OnFrame() override;

private:
    void Open(bool isOpen);
    void Draw();
    void DrawControls();
    void DrawTimeScale() const;
    void DrawStats();
    void DrawUnit(PlayerController* unit, int column);
    static void DrawSummoner();
    void DebugActivityWindow();
    static void DrawSlots();
    static void DrawPathPoints();
    static void DrawEnemyStatus();
    static void DrawNPCStatus();
    static void DrawSkillEditor();

    bool openDebugInterface = false;
    bool showSummoningInterface = false, showEnemyStatus = false, showNPCStatus = false, showUiEditPanel = false;
    std::map<int, int> nextPages;  // of each column
    std::optional<Rect> activityWindowRect;
    bool hidesInterface = false;
    DESCRIBE(DeveloperOverlay, (), openDebugInterface, showPathPoints, openActivityWindow, activityList)
};
