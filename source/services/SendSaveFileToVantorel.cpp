/*
 * Counts taps while the device is online, then reads the XML file of one save slot and posts its
 * text as a form to the support server. The answer arrives later in a callback, which shows it to
 * the player. Without a slot index or a server name, the process ends before the file is read.
 */
#include "services/SendSaveFileToVantorel.h"

#include "core/QMobileNativeMessage.h"
#include "engine/data/Files.h"
#include "engine/device/Alert.h"
#include "engine/device/Device.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(SendSaveFileToVantorel);

void SendSaveFileToVantorel::OnClick() {
    // Taps made offline are not counted, because the test for the connection comes first. With
    // `requiredTap` at 20, taps 1 to 20 return here and tap 21 goes on.
    if (!Device::IsOnline() || ++currentTapCount <= requiredTap) return;
    currentTapCount = 0;
    SendSaveSlotToVantorel(slotIndex);
}

/// Sends the content of a save slot to Vantorel, our support.
void SendSaveFileToVantorel::SendSaveSlotToVantorel(int slotIndex) {
    const bool isSlotSet = slotIndex != -1;
    if (!isSlotSet) return Log::Error("It not setup properly");
    if (supportServer.empty())
        return Alert::ShowMessage("Not Sent",
                                  "This version of the game knows no support server that it could be sent to.");
    const std::string content = GetSaveData(slotIndex);
    Log::Info("{}", content);  // the log shows what is sent
    ServerRequest({.address = "https://" + supportServer + "/vale/getstring.php",
                   .form = {{"content", content}, {"filename", "SaveSlot" + std::to_string(slotIndex)}}});
}

std::string SendSaveFileToVantorel::GetSaveData(int slotIndex) {
    return Files::Read(SaveDataController::SlotName(slotIndex) + ".xml").value_or("");
}

void SendSaveFileToVantorel::ServerRequest(Web::Request request) {
    Web::Post(std::move(request), [](const Web::Answer& answer) {
        if (!answer.hasArrived) return;
        Log::Info("Result: {}", answer.text);
        QMobileNativeMessage("File Uploaded", answer.text, "YES");
    });
}
