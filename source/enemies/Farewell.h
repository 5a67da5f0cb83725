#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

/// The scene after a boss has been defeated. It begins in slow motion, and the camera moves to the dying boss. Other
/// characters appear and speak. They are children of this object, and inactive until they appear.
///
/// The battle continues during the scene. But the summoner, the player's main character, cannot die, and the other
/// enemies near the boss die one after another. In endless battles, neither happens, and the camera does not move.
class Farewell : public CachedTransformObject {
public:
    /// One action in the scene: a character appears, moves, plays a clip or disappears.
    struct Cue {
        float time = 0;    // seconds after the death of the boss
        Ref<Object> who;   // the figure that acts; null: only the sound is played
        vec3 place{0};     // where the figure appears or goes, relative to the boss
        float way = 0;     // seconds that the figure takes to move to `place`; 0: it appears there
        std::string clip;  // the clip that the figure plays; if empty, the figure disappears
        std::string sound;
        DESCRIBE(Cue, (), time, who, place, way, clip, sound)
    };

    /// Whether the summoner cannot die now, because a boss has just been defeated. Otherwise a projectile that is still
    /// in the air could kill her.
    static bool ProtectsSummoner();

    void OnStarted() override;

private:
    void OnBossDefeated(Object* boss);
    Sequence Play();
    Sequence ShowSlowMotion();
    /// Kills the other enemies near the boss one after another.
    Sequence DefeatHelpers();
    /// Lets a figure appear, move, play a clip or disappear.
    void Perform(const Cue& cue) const;

    inline static Flag isPlaying;
    std::vector<Cue> cues;  // sorted by time
    float length = 0;       // seconds from the death of the boss to the end of the scene
    DESCRIBE(Farewell, (CachedTransformObject), cues, length)
};
