/*
 * Keeps no state: both methods forward to `GameController` and ask it to include the audio.
 */
#include "battlefield/spare/SendMessageMethods.h"

#include "battlefield/GameController.h"

DESCRIBED_BEHAVIOUR(SendMessageMethods);

void SendMessageMethods::PauseGame() { GameController::PauseGame(/*pauseAudio=*/true); }
void SendMessageMethods::UnpauseGame() { GameController::UnpauseGame(/*resumeAudio=*/true); }
