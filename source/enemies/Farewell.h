#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

/// The scene after a boss has been defeated. The last attack is shown in slow motion and the camera turns to the boss.
/// During his last clip other figures appear, do something and speak. These figures are inactive children of this
/// object, which is a child of the boss.
///
/// The battle continues during the scene. But the boss's helpers die one after another, and the summoner can no longer
/// fall.
class Farewell : public CachedTransformObject {
public:
    /// One action of a figure.
    struct Cue {
        float time = 0;  // seconds since the boss has fallen
        Ref<Object> who;
        vec3 place{0};     // relative to the boss
        float way = 0;     // seconds in which the figure moves there; 0: it appears there
        std::string clip;  // empty: the figure disappears
        std::string sound;
        DESCRIBE(Cue, (), time, who, place, way, clip, sound)
    };

    /// Whether the summoner cannot fall now. Otherwise a shot that is still in the air could defeat her after the boss.
    static bool ProtectsSummoner();

    void OnStarted() override;

private:
    void OnBossDefeated(Object* boss);
    Sequence Play();
    Sequence ShowSlowMotion();
    /// Defeats the boss's helpers one after another.
    Sequence DefeatHelpers();
    void Perform(const Cue& cue) const;

    inline static Flag isPlaying;
    std::vector<Cue> cues;  // sorted by time
    float length = 0;       // seconds until the camera turns back and all figures are hidden
    DESCRIBE(Farewell, (CachedTransformObject), cues, length)
};
