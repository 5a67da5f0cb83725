#pragma once

class ScenarioPlayer;

/// Whether the map is shown, plays no animation and reacts to touches.
bool IsMapReady();

/// Goes back to the world map from any state of the game, by trying the buttons that lead there, the back key, and
/// touches at the left edge of the screen. Before leaving a battle, checks that time passes in it. In the end, checks
/// that the map responds. Throws an error that describes what failed.
void GoToMap(ScenarioPlayer& game);
