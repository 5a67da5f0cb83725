#pragma once

#include <string>

/// Plays sounds, with one function for each sound. The sounds play even if the player has switched sound effects off.
class SoundManager {
public:
    static SoundManager& GetInstance();

    void PlayClicked() { Play("Clicked"); }
    void PlayLocked() { Play("Locked"); }
    void PlayBattleWin() { Play("BattleWin"); }
    void PlayBattleLose() { Play("BattleLose"); }
    void PlayGotShot() { Play("GotShot"); }
    void PlayGotHitByFireball() { Play("GotHitByFireball"); }
    void PlayArrow() { Play("Arrow"); }
    void PlayFireball() { Play("Fireball"); }
    void PlayClash() { Play("Clash1"); }
    void PlayLeagueComing() { Play("LeagueComing"); }
    void PlayNotification() { Play("Notification"); }
    void PlayUnderAttack() { Play("UnderAttack"); }
    void PlayClassAdv() { Play("ClassAdv"); }
    void PlayUpgrade() { Play("Upgrade"); }
    void PlayLevelUp() { Play("LevelUp"); }
    void PlayTransition(float delay);
    void PlayTransitionOut(float delay);
    void Play(const std::string& soundClip);
};
