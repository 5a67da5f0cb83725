/*
 * Keeps the current stars and coins and tells listeners about changes. Enabling resets both
 * amounts, announces the stars, then starts a sequence that waits for the save data. Adding and
 * deducting go through ChangeStars and ChangeCoins, which fire the events.
 */
#include "persistence/BaseResourceManager.h"

#include <algorithm>

#include "core/Helper.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(BaseResourceManager);

void BaseResourceManager::OnEnabled() {
    Singleton::OnEnabled();
    ResetResources();
    StarsChangedEventHandler(_stars);
    Start(StartListeningToSaveData());
}

// Checks every half second, because the save data controller may appear later than this object.
Sequence BaseResourceManager::StartListeningToSaveData() {
    while (!SaveDataController::Instance()) co_await Seconds(0.5f);
    Helper::AddOnce(SaveDataController::Instance()->OnLoaded, this, &BaseResourceManager::OnLoaded);
}

void BaseResourceManager::OnDestroyed() {
    StarsChangedEventHandler.Clear();
    Singleton::OnDestroyed();
}

void BaseResourceManager::ResetResources() {
    _stars = stars;
    _coins = coins;
}

void BaseResourceManager::Stars(int amount) { _stars = std::max(amount, 0); }
void BaseResourceManager::AddStars(int amount) { ChangeStars(_stars + amount); }
void BaseResourceManager::DeductStars(int amount) { ChangeStars(_stars - amount); }
void BaseResourceManager::ChangeStars(int amount) {
    _stars = std::max(amount, 0);
    StarsChangedEventHandler(_stars);
}

// The -1 for no coins must not enter the sum: adding 50 gives 50, not 49.
void BaseResourceManager::AddCoins(int amount) { ChangeCoins(_coins < 0 ? amount : _coins + amount); }
void BaseResourceManager::DeductCoins(int amount) { ChangeCoins(std::max(_coins - amount, 0)); }
void BaseResourceManager::ChangeCoins(int amount) {
    _coins = amount;
    OnCoinChangedEventHandler(_coins);
}
