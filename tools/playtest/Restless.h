#pragma once

/// Makes random touches all over the game, in stretches of one to three minutes with a seed each. A stretch fails if an
/// error is logged, or if there is no way back to the map afterwards. The touches of a failed stretch are kept as a
/// scenario that can be played again. Returns true if no stretch failed.
bool PlayRandomTouches(int stretchCount, int firstSeed, int maxParallel);
