#include <gtest/gtest.h>

#include "ContentFolder.h"
#include "WholeGame.h"
#include "battle_ui/SummonCard.h"
#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/TapActions.h"
#include "battle_ui/UiGameController.h"
#include "core/BlockInputScreen.h"
#include "core/MainController.h"
#include "core/UiKitButtonController.h"
#include "core/UiMenuController.h"
#include "engine/World.h"
#include "engine/data/Files.h"
#include "engine/device/Alert.h"
#include "engine/device/Device.h"
#include "engine/device/GameServices.h"
#include "engine/interface/Interface.h"
#include "engine/sound/Sound.h"
#include "menus/MainMenuPanel.h"
#include "menus/SaveSlotPanel.h"
#include "records/UnitData.h"

// Tests of the whole game with its baked content, which is what the build makes from `content/`. They cover cases in
// which single frames matter, or in which a part of the game is damaged or replaced. Most of what a player sees is
// tested by the scenarios in `tests/scenarios/`.
//
// Each of these tests needs its own process:
//     tests --gtest_filter=FlowTest.LoweredMusicReturnsToFullVolume

namespace {
/// Takes the place of the battle's pause button, and counts its clicks.
class PauseButton : public Behaviour {
public:
    int clicks = 0;
    void OnClick() { ++clicks; }
    DESCRIBE(PauseButton, (), clicks, OnClick)
};
DESCRIBED_BEHAVIOUR(PauseButton);

class FlowTest : public testing::Test {
protected:
    std::optional<World> world;

    void SetUp() override { Log::Quiet(true); }
    /// Starts the game, and waits until the main menu is open.
    void OpenMenu(const std::filesystem::path& content = CONTENT) {
        world.emplace(HostEnvironment{.contentFolder = content});
        ASSERT_TRUE(Scene::Load("Scenes/init"));
        for (int frame = 0; frame < 600 && !UiMenuController::PanelIsOpen(MenuPanel::Type::MainMenu); ++frame)
            world->Frame();
        ASSERT_TRUE(UiMenuController::PanelIsOpen(MenuPanel::Type::MainMenu));
        world->Run(2);
    }

    /// Returns the saved game of a player who is half-way through the game.
    static std::string ReadHalfWaySave() {
        std::ifstream saved(SOURCE "/tests/scenarios/saves/half_way.xml");
        return std::string(std::istreambuf_iterator<char>(saved), {});
    }

    /// Runs these frames of a scene switch. Returns a line for each change, with the number of the frame: "18 black".
    std::string RecordSceneSwitch(int frames) {
        std::string changes, state, scene, panel, blackScreen;
        const auto addIfChanged = [&changes](int frame, std::string& lastValue, const std::string& value) {
            if (lastValue != value) changes += fmt::format("{} {}\n", frame, value);
            lastValue = value;
        };
        for (int frame = 0; frame <= frames; ++frame) {
            const float alpha = UiMenuController::BlackScreenLoad()->Alpha();
            addIfChanged(frame, blackScreen, alpha == 0 ? "clear" : alpha == 1 ? "black" : "fading");
            addIfChanged(frame, panel,
                         UiMenuController::PanelIsOpen(MenuPanel::Type::Loading) ? "loading panel" : "no panel");
            addIfChanged(frame, state, ToText(MainController::mainController->CurrentState()));
            addIfChanged(frame, scene, "in \"" + MainController::CurrentScene() + "\"");
            world->Frame();
        }
        return changes;
    }
};
}  // namespace

TEST_F(FlowTest, ASceneSwitchKeepsItsTiming) {
    OpenMenu();
    // There are 60 frames in a second. The screen is black after 0.3 s. The loading panel opens at 0.35 s, and the
    // black fades out from 0.85 s to 1.15 s. Then the game leaves the old scene.
    const std::string commonStart =
        "0 clear\n0 no panel\n0 None\n0 in \"Menu\"\n1 fading\n18 black\n21 loading panel\n"
        "52 fading\n69 clear\n";

    MainController::NextStageName("Level 1");  // loads the menu again, because `SwitchScene` has chosen no battle
    EXPECT_EQ(RecordSceneSwitch(250), commonStart +
                                          "69 Reload\n70 Cleanup\n71 Load\n72 Yield\n132 LoadingScreen\n133 None\n"
                                          "134 fading\n151 black\n163 no panel\n182 fading\n199 clear\n");

    // `SwitchScene`, which is also called when the player leaves a battle, shows the loading panel for a second longer.
    MainController::SwitchScene("Menu", /*startNow=*/true);
    EXPECT_EQ(RecordSceneSwitch(250),
              commonStart +
                  "129 Unload\n130 Cleanup\n130 in \"\"\n131 Load\n132 Yield\n132 in \"Menu\"\n"
                  "192 LoadingScreen\n193 None\n194 fading\n211 black\n223 no panel\n242 fading\n");
}

TEST_F(FlowTest, ASceneSwitchCanInterruptAnother) {
    OpenMenu();
    // This can happen at any moment of the first switch, for example if the player restarts a battle and then leaves.
    for (int framesBetween = 3; framesBetween < 240; framesBetween += 13) {
        SCOPED_TRACE(fmt::format("the second switch begins {} frames after the first", framesBetween));
        MainController::NextStageName("Level 1");
        world->Frames(framesBetween);
        MainController::SwitchScene("Menu", /*startNow=*/true);
        world->Run(5);
        EXPECT_EQ(MainController::mainController->CurrentState(), MainController::State::None);
        EXPECT_EQ(MainController::CurrentScene(), "Menu");
        EXPECT_FALSE(UiMenuController::PanelIsOpen(MenuPanel::Type::Loading));
        EXPECT_EQ(UiMenuController::BlackScreenLoad()->Alpha(), 0);
    }
}

TEST_F(FlowTest, LoweredMusicReturnsToFullVolume) {
    OpenMenu();
    for (int i = 0; i < 3; ++i) {
        MainController::VolumeCrossFadeTo(0.5f);
        world->Run(1.1f);
        EXPECT_FLOAT_EQ(Sound::MusicVolume(), 0.5f);
        MainController::VolumeCrossFadeBack();
        world->Run(0.2f);  // too short to reach the full volume
    }
    world->Run(1);
    EXPECT_EQ(Sound::MusicVolume(), 1);
}

// When the game returns from the background, the sound stays silent for 120 frames and then fades in over 100 frames.
TEST_F(FlowTest, GoingToTheBackgroundPausesABattleAndTheSoundFadesInAfterwards) {
    OpenMenu();
    auto* button = Object::Create("Button-Menu-Settings")->Add<PauseButton>();
    const auto setInBackground = [&](bool isInBackground) {
        Device::InBackground(isInBackground);
        world->Frame();
    };
    setInBackground(true);
    EXPECT_EQ(button->clicks, 1);
    EXPECT_FALSE(Sound::Audible());

    setInBackground(false);
    EXPECT_TRUE(Sound::Audible());
    world->Frames(118);
    EXPECT_EQ(Sound::Volume(), 0);
    world->Frames(50);
    EXPECT_NEAR(Sound::Volume(), 0.5f, 0.02f);

    BlockInputScreen::blockInputScreens.First()->Activate(/*showLoadingSprite=*/false,
                                                          SwitchAtlasPanel::AtlasType::None);
    setInBackground(true);
    EXPECT_EQ(button->clicks, 1) << "there is no pause while input is blocked";
    EXPECT_FALSE(Sound::Audible());
    setInBackground(false);
    world->Frames(118);
    EXPECT_EQ(Sound::Volume(), 0) << "the interrupted fade-in does not go on";
    world->Frames(104);
    EXPECT_EQ(Sound::Volume(), 1);
    EXPECT_EQ(button->clicks, 1);

    setInBackground(true);
    SaveSlotPanel::isShowPreLoader = true;  // the upload or download of a saved game has started
    setInBackground(false);
    EXPECT_TRUE(Sound::Audible()) << "the transfer of a saved game must not keep the sound muted";
}

TEST_F(FlowTest, ADamagedRecordIsLoggedAndTheGameGoesOn) {
    const ContentFolder content;
    for (const char* record : {"Data/GameData.xml", "Data/UnitData.xml"})
        content.Write(record, "<GameData>\n<collection><units>");
    content.LinkGameFolders(CONTENT, {""});  // all other files of the game
    OpenMenu(content.path);
    EXPECT_TRUE(Log::Has("Data/GameData:2") && Log::Has("Data/UnitData:2")) << "the file and the line must be logged";
    EXPECT_FALSE(MainController::GameData() || MainController::UnitData());

    Files::Write("GameSlot1.xml", ReadHalfWaySave());
    SaveSlotPanel* slot = SaveSlotPanel::saveSlotPanels.First();
    slot->Setup(1);
    slot->SelectSlot();
    world->Run(5);
    EXPECT_TRUE(UiMenuController::PanelIsOpen(MenuPanel::Type::LevelSelect));
    for (const Log::Line& line : Log::Lines())
        EXPECT_TRUE(line.level != Log::Level::Error || line.text.starts_with("Data/"))
            << "the damaged records have caused another error: " << line.text;
}

TEST_F(FlowTest, ASavedGameCanBeCopiedToTheCloudAndBack) {
    OpenMenu();
    auto* cloud = new MemoryGameServices;
    GameServices::SetCurrent(std::unique_ptr<GameServices>(cloud));
    cloud->signedIn = true;
    Files::Write("GameSlot1.xml", ReadHalfWaySave());
    MainMenuPanel::mainMenu->CurrentState(MainMenuPanel::State::SlotSelect);
    world->Run(2);
    // Presses the button "Upload" or "Download" of a slot, and confirms.
    const auto transferSave = [&](const std::string& slot, const std::string& buttonName) {
        Object* panel = MainMenuPanel::mainMenu->object->Child("Slots Panel/" + slot);
        panel->Get<SaveSlotPanel>()->CurrentState(SaveSlotPanel::State::Setting);
        panel->Child("Tools/" + buttonName)->Get<UiKitButtonController>()->onButtonClick();
        EXPECT_TRUE(Alert::Press("YES"));
        world->Frames(10);
        EXPECT_TRUE(SaveSlotPanel::isShowPreLoader);
    };
    // Closes the open alert. Returns false if the alert has another title or is not the only one.
    const auto confirmAlert = [](std::string_view title) {
        const auto open = Alert::Unanswered();
        return open.size() == 1 && open[0].title == title && Alert::Press("OK");
    };

    transferSave("1", "Upload");
    EXPECT_TRUE(confirmAlert("Upload Successful"));
    transferSave("2", "Download");
    EXPECT_EQ(Files::Read("GameSlot2.xml"), ReadHalfWaySave());
    EXPECT_FALSE(Alert::IsOpen());

    cloud->saves.begin()->second.data = "?";  // damages the copy in the cloud
    transferSave("3", "Download");
    EXPECT_TRUE(confirmAlert("Sync Failed"));
    EXPECT_FALSE(Files::Exists("GameSlot3.xml")) << "a damaged copy must not be written";

    // If the cloud does not answer, the game gives up after 15 seconds.
    cloud->isReachable = false;
    transferSave("3", "Download");
    EXPECT_FALSE(Alert::IsOpen());
    world->Frames(900);
    EXPECT_TRUE(confirmAlert("Sync Failed"));

    // The player starts a game before the answer has come, which ends the wait.
    world->Run(4);
    transferSave("3", "Download");
    SaveSlotPanel::saveSlotPanels.First()->SelectSlot();
    world->Run(4);
    EXPECT_FALSE(SaveSlotPanel::isShowPreLoader);
}

TEST_F(FlowTest, CardsShowWhetherTheirPriceCanBePaid) {
    WholeGame game(CONTENT);
    game.StartFight("Level 3");
    PlayerController* knight = PlayerController::enabledFollowers.First();
    TapActions::TapSelectPlayer(knight);
    const Object* card = UiGameController::GetPanel(Panel::PanelType::Upgrade)->panel->object->Child("Card");
    const auto describeUpgradePrice = [&](int mana) -> std::string {
        SummonerController::Mana(mana);
        game.Run(1);
        if (!card->ActiveWithParents()) return "none";
        const auto* price = card->Child("Price")->Get<UILabel>();
        return price->text + (price->color.g > 0.5f ? " can be paid" : " is too much");
    };
    EXPECT_EQ(describeUpgradePrice(12), "10 can be paid");
    EXPECT_EQ(describeUpgradePrice(9), "10 is too much");
    EXPECT_EQ(describeUpgradePrice(12), "10 can be paid");
    knight->LevelUpStatic(2);
    EXPECT_EQ(describeUpgradePrice(12), "14 is too much");
    knight->CurrentHealth(0);
    EXPECT_EQ(describeUpgradePrice(14), "none") << "a fallen unit cannot gain a level";
    game.Run(5);
    knight->CurrentHealth(knight->OriginalHealth());
    game.Run(3);
    EXPECT_EQ(describeUpgradePrice(14), "14 can be paid") << "the knight has revived";

    const auto isSummonerCardBright = [&](int mana) {
        SummonerController::Mana(mana);
        game.Run(0.1f);
        return SummonCardsPanel::UpgradeCard()->background->color.g == 1;
    };
    SummonerController::IncrementMana(20);  // opens the spell book, which shows the card for the summoner's next level
    game.Run(2);
    EXPECT_TRUE(isSummonerCardBright(20));
    EXPECT_FALSE(isSummonerCardBright(19));
}
