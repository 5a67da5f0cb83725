#pragma once

/// Makes random touches all over the game, in stretches with a seed each. A stretch ends after one to three minutes. If
/// the touches quit the game before that, the game is started again, and the time begins anew. A stretch fails if the
/// game crashes or logs an error, or if there is no way back to the map at the end. The touches of a failed stretch are
/// kept as a scenario that can be played again. Returns true if no stretch failed.
bool PlayRandomTouches(int stretchCount, int firstSeed, int maxParallel);
