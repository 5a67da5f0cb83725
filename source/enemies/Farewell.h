#pragma once

#include <string>
#include <vector>

#include "core/CachedTransformObject.h"

/// The scene round a boss who has fallen. The last blow is seen slowly, the camera turns to him, and while he makes his
/// exit others come, do something and speak. All of them hang below this, which hangs below him, and wait inactive.
///
/// It is a show, and the battle goes on beside it. But his helpers give up one by one, and the summoner can fall no
/// more.
class Farewell : public CachedTransformObject {
public:
    /// What somebody does.
    struct Cue {
        float time = 0;  // seconds since the fall
        Ref<Object> who;
        vec3 place{0};     // beside the boss
        float way = 0;     // seconds that the way there takes; 0: it is there
        std::string clip;  // empty: it goes away
        std::string sound;
        DESCRIBE(Cue, (), time, who, place, way, clip, sound)
    };

    /// Nobody who has beaten a boss falls now to what was already in the air.
    static bool SavesSummoner();

    void OnStarted() override;

private:
    void OnFallen(Object* boss);
    Sequence Play();
    Sequence ShowTheBlow();
    /// Nobody fights on for somebody who lies there like that.
    Sequence HelpersGiveUp();
    void Do(const Cue& cue) const;

    inline static Flag isPlaying;
    std::vector<Cue> cues;  // in their order
    float length = 0;       // until the camera turns back, and everybody has gone
    DESCRIBE(Farewell, (CachedTransformObject), cues, length)
};
