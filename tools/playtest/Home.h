#pragma once

class Player;

/// From wherever the game stands back to the world map, as somebody would who has no idea what is open: by the buttons
/// that lead on, by the back key, and by touches in the middle of the screen. Then the map must answer and time must
/// move. Throws what did not happen.
void GoHome(Player& hands);

/// What scenarios leave to people who know the game: `home`, and `fight WHO [SECONDS]`.
void AddHabits(Player& hands);
