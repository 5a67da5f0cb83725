#pragma once

// Switches for experiments. Nothing reads them at the moment.

struct FeatureFlags {
    inline static bool useNewStampDate = true;
};
struct Global {
    inline static bool debugAudio = false;
};
