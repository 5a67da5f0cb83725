#pragma once

class ScenarioPlayer;

/// Whether the map shows no animation and can be touched.
bool IsMapReady();

/// Goes back to the world map from any state of the game. Does not need to know what is open: it tries the buttons that
/// lead on, the back key, and touches at the edge of the screen. Also checks that time passes in a battle before
/// leaving it, and that the map responds in the end. Throws a description of what failed.
void GoToMap(ScenarioPlayer& game);
