#pragma once

#include "core/Singleton.h"

class SaveDataController;

/// The player's stars, which buy upgrades, and coins, which hire units. A saved game does not contain these amounts.
/// They are calculated from what the player has won and bought.
class BaseResourceManager : public Singleton<BaseResourceManager> {
public:
    int Stars() const { return _stars; }
    /// Sets the player's stars without firing `StarsChangedEventHandler`. The caller passes all stars that the player
    /// has ever won, and then subtracts the spent stars.
    void Stars(int amount);
    void AddStars(int amount);
    /// Subtracts stars. The result is at least 0.
    void DeductStars(int amount);
    Event<int> StarsChangedEventHandler;

    int Coins() const { return _coins < 0 ? 0 : _coins; }
    void AddCoins(int amount);
    void DeductCoins(int amount);
    Event<int> OnCoinChangedEventHandler;

    /// Resets the player's stars and coins to the initial values `stars` and `coins`. Called when the game starts and
    /// each time the title screen opens.
    void ResetResources();
    /// Called when a saved game has become active. Does nothing, because its stars and coins have already been set.
    void OnLoaded(SaveDataController*) {}

    void OnEnabled() override;
    void OnDestroyed() override;

private:
    void ChangeStars(int amount);
    void ChangeCoins(int amount);
    Sequence StartListeningToSaveData();

    int stars = 0, coins = -1;    // the amounts before a saved game is loaded; -1 means no coins
    int _stars = 0, _coins = -1;  // the player's present amounts; -1 means no coins

    DESCRIBE(BaseResourceManager, (CachedTransformObject), stars, coins, _stars, _coins, Coins, AddCoins, DeductCoins)
};
