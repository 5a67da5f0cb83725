#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/Engine.h"

class PlayerController;
enum class EnemyClassType;

/// An overlay for developers. During a battle, it shows the states and stats of the characters. Developers can also
/// change stats and the speed of the game here. The overlay exists only if `Device::IsDebugBuild` returns true. The H
/// key hides the battle interface, for screenshots.
class DeveloperOverlay : public Behaviour {
public:
    /// Opens or closes the overlay. Time stops while it is open.
    static void SwitchDebugInterfaceOnOff();
    static void Close();
    /// Spawns an enemy at the pointer.
    static void CreateEnemy(EnemyClassType classType);

    // ---- for later: no button of the overlay sets these, only code or a debugger
    /// Whether the overlay marks the points of the summoner's path with their types, such as Start or Encounter.
    bool showPathPoints = false;
    /// Whether the overlay shows a window with the text in `activityList`.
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
    /// Despite the name, the index of the stats page that each column of the overlay shows now.
    std::map<int, int> nextPages;
    std::optional<Rect> activityWindowRect;
    bool isInterfaceHidden = false;
    DESCRIBE(DeveloperOverlay, (), openDebugInterface, showPathPoints, openActivityWindow, activityList)
};
