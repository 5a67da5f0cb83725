#pragma once

class Player;

/// Nothing unfolds or flies on the map, and it can be touched.
bool MapIsAtRest();

/// From wherever the game stands back to the world map, as somebody would who has no idea what is open: by the buttons
/// that lead on, by the back key, and by touches at the edge of the screen. Before it leaves a battle time must move in
/// it, and in the end the map must answer. Throws what did not happen.
void GoHome(Player& hands);
