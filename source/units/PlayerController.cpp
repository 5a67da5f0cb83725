#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(PlayerController);

Registry<PlayerController> PlayerController::enabledFollowers;

std::vector<PlayerController*> PlayerController::EnabledPlayers() {
    std::vector<PlayerController*> players;
    for (PlayerController* follower : enabledFollowers.All()) players.push_back(follower);
    return players;
}
