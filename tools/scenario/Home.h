#pragma once

class ScenarioPlayer;

/// Whether the map is shown, plays no animation and reacts to touches.
bool IsMapReady();

/// Goes back to the world map from any state of the game, by trying the buttons that lead on, the back key, and touches
/// at the edge of the screen. Also checks that time passes in a battle before leaving it, and that the map responds in
/// the end. Throws an error that describes what failed.
void GoToMap(ScenarioPlayer& game);
