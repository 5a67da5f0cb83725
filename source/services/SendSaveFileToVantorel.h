#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "engine/device/Web.h"
#include "engine/interface/Touchable.h"

/// A hidden touch area that sends the player's saved game to our support after many taps, and shows the answer.
class SendSaveFileToVantorel : public Behaviour, public Touchable {
public:
    void OnClick() override;
    void SendSaveSlotToVantorel(int slotIndex);
    /// Returns the text of the slot's file, or an empty text if there is none.
    static std::string GetSaveData(int slotIndex);

private:
    static void ServerRequest(Web::Request request);

    int requiredTap = 20;  // taps without effect; the next one sends the saved game
    int currentTapCount = 0;
    int slotIndex = -1;         // 1 to 3; -1 if the layout does not set it
    std::string supportServer;  // host name; empty if there is no server
    DESCRIBE(SendSaveFileToVantorel, (), requiredTap, currentTapCount, slotIndex, supportServer, OnClick)
};
