#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/Engine.h"

/// Plays sounds by short names. A table contains the sound (the cue) for each name.
class ClipTablePlayer : public Behaviour {
public:
    struct ClipEntry {
        std::string name;
        std::string audioClip;  // name of the sound's file, without ".ogg"
        DESCRIBE(ClipEntry, (), name, audioClip)
    };
    inline static Ref<ClipTablePlayer> clipTablePlayer;

    /// Whether this is the sound that is played again and again at present. Returns false for sounds that play once.
    static bool CurrentlyPlaying(const std::string& clipName);
    static bool HasSound(const std::string& clipName);
    static void PlaySound(const std::string& clipName, bool shouldLoop);
    /// Returns the length of a sound in seconds, or 0 for an unknown name.
    static float SoundLength(const std::string& clipName);
    /// Stops the sound that is played again and again. Other sounds play to their end.
    static void Stop();
    using Behaviour::Stop;

    void OnCreated() override;

private:
    const std::string* Find(const std::string& clipName) const;
    Sequence PlayRepeatedly(std::string cue);

    std::vector<ClipEntry> clipEntries;
    std::map<std::string, std::string> clipTable;
    float volume = 1;
    std::string loopingCue;  // the sound that is played again and again; empty if there is none
    DESCRIBE(ClipTablePlayer, (), clipEntries, volume)
};
