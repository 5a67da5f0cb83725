#pragma once

#include "core/Singleton.h"

class SaveDataController;

/// The player's stars, which buy upgrades, and coins, which hire units. The slot does not store these amounts. They are
/// calculated from what the player has reached and bought.
class BaseResourceManager : public Singleton<BaseResourceManager> {
public:
    int Stars() const { return _stars; }
    /// Sets the stars without firing the event.
    void Stars(int amount);
    void AddStars(int amount);
    /// Subtracts stars. The result is at least 0.
    void DeductStars(int amount);
    Event<int> StarsChangedEventHandler;

    int Coins() const { return _coins < 0 ? 0 : _coins; }
    void AddCoins(int amount);
    void DeductCoins(int amount);
    Event<int> OnCoinChangedEventHandler;

    /// Resets both amounts to their values before a slot was chosen.
    void ResetResources();
    /// Called when a slot has become active. Does nothing, because the amounts have been set before.
    void OnLoaded(SaveDataController*) {}

    void OnEnabled() override;
    void OnDestroyed() override;

private:
    void ChangeStars(int amount);
    void ChangeCoins(int amount);
    Sequence StartListeningToSaveData();

    int stars = 0, coins = -1;    // initial amounts; coins below 0 mean that no slot is active yet
    int _stars = 0, _coins = -1;  // current amounts

    DESCRIBE(BaseResourceManager, (CachedTransformObject), stars, coins, _stars, _coins, Coins, AddCoins, DeductCoins)
};
