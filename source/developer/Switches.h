#pragma once

// For experiments: whoever tries something out asks them. Nothing does at the moment.

struct FeatureFlags {
    inline static bool useNewStampDate = true;
};
struct Global {
    inline static bool debugAudio = false;
};
