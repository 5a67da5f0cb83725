#pragma once

/// Switches for developers.
class DevManager {
public:
    /// While this is on, damage and healing do not change the health of the player's units.
    static bool DevMode() { return devMode; }
    static void DevMode(bool isOn) { devMode = isOn; }
    static bool EnemyIsImmortal() { return enemyIsImmortal; }
    static void EnemyIsImmortal(bool isOn) { enemyIsImmortal = isOn; }

private:
    inline static bool devMode = false, enemyIsImmortal = false;
};
