#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "engine/device/Web.h"
#include "engine/interface/Touchable.h"

/// A hidden touch area that sends the player's saved game to Vantorel, our support, after many taps. Then shows the
/// answer of the support server.
class SendSaveFileToVantorel : public Behaviour, public Touchable {
public:
    void OnClick() override;
    void SendSaveSlotToVantorel(int slotIndex);
    /// Returns the content of the save slot's file, or an empty text if there is no such file.
    static std::string GetSaveData(int slotIndex);

private:
    static void ServerRequest(Web::Request request);

    int requiredTap = 20;  // this many taps do nothing; the next one sends the saved game
    int currentTapCount = 0;
    int slotIndex = -1;         // index of the save slot, 1 to 3; -1 if the layout does not set it
    std::string supportServer;  // host name of the support server; empty if there is none
    DESCRIBE(SendSaveFileToVantorel, (), requiredTap, currentTapCount, slotIndex, supportServer, OnClick)
};
