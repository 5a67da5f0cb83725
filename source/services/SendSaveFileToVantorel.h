#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "engine/device/Web.h"
#include "engine/interface/Touchable.h"

/// Lets our support look at a player's saved game: after many taps on a hidden place it is sent to them, and their
/// answer is shown.
class SendSaveFileToVantorel : public Behaviour, public Touchable {
public:
    void OnClick() override;
    void SendSaveSlotToVantorel(int slotIndex);
    /// As it lies on the disk; empty if there is none.
    static std::string GetSaveData(int slotIndex);

private:
    static void ServerRequest(Web::Request post);

    int requiredTap = 20;  // and one more
    int currentTapCount = 0;
    int slotIndex = -1;         // 1 to 3
    std::string supportServer;  // its host; empty for none
    DESCRIBE(SendSaveFileToVantorel, (), requiredTap, currentTapCount, slotIndex, supportServer, OnClick)
};
