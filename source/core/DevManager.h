#pragma once

/// Switches that only developers have.
class DevManager {
public:
    /// Our side's health stays as it is.
    static bool DevMode() { return devMode; }
    static void DevMode(bool isOn) { devMode = isOn; }
    static bool EnemyIsImmortal() { return enemyIsImmortal; }
    static void EnemyIsImmortal(bool isOn) { enemyIsImmortal = isOn; }

private:
    inline static bool devMode = false, enemyIsImmortal = false;
};
