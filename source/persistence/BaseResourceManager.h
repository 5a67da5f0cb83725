#pragma once

#include "core/Singleton.h"

class SaveDataController;

/// The player's purse: stars buy upgrades, coins hire units. No slot stores it; it is counted anew from what the player
/// has reached and bought.
class BaseResourceManager : public Singleton<BaseResourceManager> {
public:
    int Stars() const { return _stars; }
    /// Tells nobody.
    void Stars(int amount);
    void AddStars(int amount);
    /// Nothing is owed: less than that is 0.
    void DeductStars(int amount);
    Event<int> StarsChangedEventHandler;

    int Coins() const { return _coins < 0 ? 0 : _coins; }
    void AddCoins(int amount);
    void DeductCoins(int amount);
    Event<int> OnCoinChangedEventHandler;

    /// As before a slot was chosen.
    void ResetResources();
    /// A slot has become active. The purse has been filled already.
    void OnLoaded(SaveDataController*) {}

    void OnEnabled() override;
    void OnDestroyed() override;

private:
    void ChangeStars(int amount);
    void ChangeCoins(int amount);
    Sequence ListenToSaveData();

    int stars = 0, coins = -1;  // what the scene starts with; below 0 there is no purse yet
    int _stars = 0, _coins = -1;

    DESCRIBE(BaseResourceManager, (CachedTransformObject), stars, coins, _stars, _coins, Coins, AddCoins, DeductCoins)
};
