#include "persistence/SaveDataController.h"

#include <algorithm>

#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/QMobileNativeMessage.h"
#include "engine/data/Faults.h"
#include "engine/data/Files.h"
#include "engine/data/Preferences.h"
#include "engine/data/Xml.h"
#include "persistence/BaseResourceManager.h"
#include "persistence/Progress.h"
#include "records/Helper.Lists.h"
#include "records/XmlManager.h"
#include "services/AchievementManager.h"
#include "services/BaseGameServiceManager.h"

DESCRIBED_BEHAVIOUR(SaveDataController);

namespace {
/// The largest size of a slot's file in bytes. It is many times that of the fullest slot, so a longer file does not
/// come from this game, and reading it could take very long. Nothing longer is written, either.
constexpr std::size_t MAX_SLOT_FILE_BYTES = 1 << 20;

std::string SlotFileName(int slotIndex) { return SaveDataController::SlotName(slotIndex) + ".xml"; }

/// Returns a name such as "GameSlot1 damaged 1.xml". No file has this name yet.
std::string UnusedFileName(int slotIndex, std::string_view label) {
    for (int i = 1;; ++i) {
        const std::string name = fmt::format("{} {} {}.xml", SaveDataController::SlotName(slotIndex), label, i);
        if (!Files::Exists(name)) return name;
    }
}

/// Limits the stars and prices of a loaded slot. A player may have edited the file, and sums of huge numbers would
/// overflow.
void ClampStarsAndPrices(SaveSlot& slot) {
    for (auto mode : Progress::MODES)
        for (auto difficulty : Progress::DIFFICULTIES)
            // `Progresses` is an optional list of levels.
            if (SaveSlot::Progresses& levels = slot.ProgressesOf(difficulty, mode))
                for (SceneProgress& level : *levels) level.stars = std::clamp(level.stars, 0, Progress::STORY_STARS);
    if (slot.unlockedRecruits)
        for (const auto& recruit : *slot.unlockedRecruits)
            recruit->price = std::clamp(recruit->price, 0, Progress::MAX_COINS);
}

/// Reads a slot from the text of its file. Returns null and logs an error if the text is not valid. Units that this
/// version of the game does not know are left out.
std::shared_ptr<SaveSlot> ParseSlot(const std::string& xml, int slotIndex) {
    if (xml.size() > MAX_SLOT_FILE_BYTES) {
        Log::Error("{} is longer than any saved game", SlotFileName(slotIndex));
        return nullptr;
    }
    auto slot = std::make_shared<SaveSlot>();
    const Reading result = FromXml(xml, TypeOf<SaveSlot>(), slot.get(), UnknownNames::SkipItem);
    if (!result) {
        Log::Error("{}", Fault{SlotFileName(slotIndex), result.line, result.reason}.Text());
        return nullptr;
    }
    ClampStarsAndPrices(*slot);
    return slot;
}
}  // namespace

/// Loads the game's lists of levels, one for each mode and difficulty.
void SaveDataController::OnCreated() {
    Singleton::OnCreated();
    for (Mode mode : Progress::MODES)
        for (Difficulty difficulty : Progress::DIFFICULTIES) {
            const std::string path = fmt::format("Levels/{}/{}/SceneData", ToText(mode), ToText(difficulty));
            if (auto levelList = XmlManager::LoadInstanceAsXml<SceneDataHandler>(path))
                GetSceneData(mode, difficulty) = std::move(levelList->sceneDatas);
        }
}

SaveDataController::Levels& SaveDataController::GetSceneData(Mode mode, Difficulty difficulty) {
    using Self = SaveDataController;
    static constexpr Levels Self::*LISTS[][SceneInfoData::DifficultyCount] = {
        {&Self::sceneDatas, &Self::sceneDatas_medium, &Self::sceneDatas_hard},
        {&Self::sceneDatas_ch, &Self::sceneDatas_medium_ch, &Self::sceneDatas_hard_ch}};
    return this->*LISTS[static_cast<int>(mode)][static_cast<int>(difficulty)];
}

SaveSlot* SaveDataController::ActiveSaveSlot() { return Instance() ? _instance->_activeSaveSlot.get() : nullptr; }
int SaveDataController::selectedGameSlot() { return Instance() ? _instance->_selectedGameSlot : 0; }

// ---- reading

/// Returns the saved game as text. If the last save could not be written to the slot's file, returns the text of this
/// save, which is newer than the file.
std::string SaveDataController::SlotText(int slotIndex) {
    if (Instance())
        if (const auto unsavedText = _instance->unsavedSlotTexts.find(slotIndex);
            unsavedText != _instance->unsavedSlotTexts.end())
            return unsavedText->second;
    return XmlManager::LoadXMLinPersistentDataPath(SlotName(slotIndex));
}

std::shared_ptr<SaveSlot> SaveDataController::GetLoadedGameData(int slotIndex) {
    // If a save still waits to be written, use its text, which is newer than the file. Otherwise, read the file and
    // remember its text, so that the game notices later if another file has been copied to the slot. Without an
    // instance, the text cannot be remembered.
    const bool usesSlotText = !Instance() || _instance->unsavedSlotTexts.contains(slotIndex);
    const std::string xml = usesSlotText ? SlotText(slotIndex) : Files::Read(SlotFileName(slotIndex)).value_or("");
    if (!usesSlotText) _instance->lastKnownFileTexts[slotIndex] = xml;
    return xml.empty() ? nullptr : ParseSlot(xml, slotIndex);
}

/// Whether the slot's file exists, but is damaged or comes from a newer version of the game.
bool SaveDataController::SlotIsUnreadable(int slotIndex) {
    const std::optional<std::string> xml = Files::Read(SlotFileName(slotIndex));
    // A file that cannot be opened may contain a saved game. An empty file contains nothing that could be lost.
    if (!xml) return Files::Exists(SlotFileName(slotIndex));
    return !xml->empty() && !ParseSlot(*xml, slotIndex);
}

bool SaveDataController::CanBeRead(const std::string& xml, int slotIndex) {
    return ParseSlot(xml, slotIndex) != nullptr;
}

void SaveDataController::DeleteSlot(int slotIndex) {
    if (Instance()) _instance->unsavedSlotTexts.erase(slotIndex);
    if (!SlotIsUnreadable(slotIndex)) return XmlManager::DeleteXMLFile(SlotFileName(slotIndex));
    Files::Rename(SlotFileName(slotIndex), UnusedFileName(slotIndex, "damaged"));
}

// ---- making a slot active: the order of the steps matters

/// Makes a slot active. If `slot` is null, a new game begins. But if the slot has a file that cannot be read, no slot
/// becomes active, because the new game would overwrite the file.
void SaveDataController::LoadGameData(std::shared_ptr<SaveSlot> slot, int slotIndex) {
    if (!Instance()) return;
    if (!slot && SlotIsUnreadable(slotIndex)) {
        Log::Error("No game begins in {}: it holds something that this game cannot read", SlotFileName(slotIndex));
        _instance->_activeSaveSlot = nullptr;
        return;
    }
    _instance->Load(std::move(slot), slotIndex);
}

/// Continues the saved game `slot`, or starts a new game if `slot` is null.
void SaveDataController::Load(std::shared_ptr<SaveSlot> slot, int slotIndex) {
    // Prepare the saved game.
    isNew = !slot;
    if (slot) {
        CheckSaveSlot(*slot);  // the game may have got new levels since the last save
    } else {
        slot = CreateNewSaveSlot(slotIndex);
        lastKnownFileTexts.erase(slotIndex);  // forgets the file of the game that was in this slot before
    }
    _activeSaveSlot = slot;
    slot->CurrentGameStartTime = Time::Now();

    // Check again what the won levels unlock, because the game may have got new levels, quests and units.
    InitLevelUnlock();
    InitUnlockedQuests();
    _unlockedUnits.clear();  // filled again by `UpdateUnitEnemyCollection` below
    InitUnlockedRecruits();  // the units that the player can hire

    // The title screen has reset the player's coins, so he now has exactly the coins of this saved game.
    if (auto* resources = BaseResourceManager::Instance()) resources->AddCoins(slot->Coins());

    // Replace the other values of the game that was played before.
    AchievementManager::Instance()->OnLoaded(this);
    if (auto* services = BaseGameServiceManager::Instance()) services->SubmitCachedScores();  // those not sent yet
    _selectedGameSlot = slotIndex;
    hasLastSaveFailed = false;
    usedStaticTrigger = slot->usedStaticTriggers.value_or(std::vector<std::string>());
    MainController::Difficulty(slot->lastDifficulty);

    // Update the screens.
    UpdateUnitEnemyCollection();  // the books about units and enemies
    onSlotChosen(*slot);          // the menus
    OnLoaded(this);               // everything else that listens to this event

    // Start to count for the achievements if the saved game has no counts yet.
    if (!slot->achProgress) slot->achProgress.emplace();
}

/// Updates the slot's lists to the game's present levels, and keeps the player's results.
void SaveDataController::CheckSaveSlot(SaveSlot& slot) {
    if (!Instance()) return;
    for (Difficulty difficulty : Progress::DIFFICULTIES)
        for (Mode mode : Progress::MODES)
            Progress::CheckSceneProgresses(slot.ProgressesOf(difficulty, mode),
                                           _instance->GetSceneData(mode, difficulty));
}

/// Creates the slot of a new game. It has no file until it is saved.
std::shared_ptr<SaveSlot> SaveDataController::CreateNewSaveSlot(int slotIndex) {
    auto slot = std::make_shared<SaveSlot>();
    slot->name = SlotName(slotIndex);
    // Each new game asks the player once whether it is too hard. Forget that the slot's previous game has asked.
    Preferences::Delete("DiffPanelHasOpened_" + *slot->name);
    CheckSaveSlot(*slot);  // creates the lists of levels
    slot->lastDifficulty = Difficulty::Medium;
    return slot;
}

/// Resets the books of units and enemies, then reveals the entries that the won levels unlock. A level that was won at
/// several difficulties is reported once.
void SaveDataController::UpdateUnitEnemyCollection() {
    onResetCollections();
    std::vector<std::string> revealedLevels;
    for (Difficulty difficulty : Progress::DIFFICULTIES) {
        const std::vector<SceneProgress>* levels = GetSceneProgresses(difficulty, Mode::Story);
        if (!levels) continue;
        for (const SceneProgress& level : *levels) {
            if (!level.isCompleted || Helper::Contains(revealedLevels, level.sceneName)) continue;
            revealedLevels.push_back(level.sceneName);
            onRevealCollectionEntries(level.sceneName);
        }
    }
}

// ---- writing

bool SaveDataController::SaveGameData(bool includeUpgrade) {
    if (ActiveSaveSlot()) _instance->Save(includeUpgrade);
    return Instance() && !_instance->hasLastSaveFailed;
}

/// Copies the player's progress into the active slot, and writes the slot to its file. Includes the upgrades that the
/// player has bought if `includeUpgrade` is true.
void SaveDataController::Save(bool includeUpgrade) {
    isNew = false;  // new means: never saved
    SaveSlot& slot = *_activeSaveSlot;
    onSaving(slot, includeUpgrade);  // listeners copy their data into the slot
    // A list that is empty may not have been filled yet, so it must not replace the list of the slot.
    const auto& achievements = AchievementManager::Instance()->GetAchievements();
    if (achievements.Count() > 0) slot.achievements = achievements;
    if (!_unlockedQuests.empty()) slot.unlockedQuests = _unlockedQuests;
    if (!_unlockedUnits.empty()) slot.unlockedUnits = _unlockedUnits;
    if (!staticUnlockedRecruits.empty()) slot.unlockedRecruits = staticUnlockedRecruits;
    slot.usedStaticTriggers = usedStaticTrigger;

    // Adds the time since the slot was last loaded or saved.
    slot.AccumulatedGameTime += Time::Now() - slot.CurrentGameStartTime;
    slot.CurrentGameStartTime = Time::Now();
    WriteSlot(slot);
}

/// Writes the slot, and all slots that could not be written before. Shows a message when saving begins to fail.
void SaveDataController::WriteSlot(const SaveSlot& slot) {
    std::string xml = XmlManager::SerializeObject(slot);
    const bool isShortEnough = xml.size() <= MAX_SLOT_FILE_BYTES;  // the game refuses to load longer files
    if (isShortEnough) unsavedSlotTexts[_selectedGameSlot] = std::move(xml);
    const bool areAllWritten = WriteUnsavedSlots();
    const bool isSaved = areAllWritten && isShortEnough;

    if (!isSaved && !hasLastSaveFailed)
        QMobileNativeMessage(Localized("Unable To Save"),
                             Localized("Your progress could not be written. Please make room on this device and play "
                                       "on: the next save tries again."),
                             Localized("OK"));
    hasLastSaveFailed = !isSaved;
}

/// Tries to write each text in `unsavedSlotTexts` to the file of its slot, and removes the written ones from the list.
/// Returns whether all of them could be written.
bool SaveDataController::WriteUnsavedSlots() {
    std::erase_if(unsavedSlotTexts, [this](auto& slotAndText) {
        auto& [index, xml] = slotAndText;
        // Another file may have been copied to the slot while the game was running. It is moved, not overwritten.
        const bool canBeWritten = MoveForeignFileAway(index);
        if (!canBeWritten || !XmlManager::SaveXMLPersistentDataPath(SlotFileName(index), xml)) return false;
        lastKnownFileTexts[index] = std::move(xml);
        return true;
    });
    return unsavedSlotTexts.empty();
}

/// Makes room for the slot's file if another file was copied there while the game ran. Returns whether the slot can be
/// written now.
bool SaveDataController::MoveForeignFileAway(int slotIndex) {
    const std::string file = SlotFileName(slotIndex);
    const std::optional<std::string> fileText = Files::Read(file);
    const bool isEmpty = !Files::Exists(file) || fileText == "";
    const bool isOwnFile = fileText == lastKnownFileTexts[slotIndex];
    if (isEmpty || isOwnFile) return true;

    // Move the other file to the first free slot. If there is none, give the file a new name.
    std::string newName = UnusedFileName(slotIndex, "found");
    for (int otherSlot = SLOTS; otherSlot > 0; --otherSlot)  // backwards, because the last match counts
        if (!Files::Exists(SlotFileName(otherSlot)) && !unsavedSlotTexts.contains(otherSlot))
            newName = SlotFileName(otherSlot);

    Log::Warning("{} has come from elsewhere while the game ran, and is now {}", file, newName);
    return Files::Rename(file, newName);
}

void SaveDataController::OnPaused(bool) {
    WriteUnsavedSlots();
    Preferences::SaveUnsavedValues();
}

void SaveDataController::OnDestroyed() {
    WriteUnsavedSlots();
    staticUnlockedRecruits.clear();
    Singleton::OnDestroyed();
}
