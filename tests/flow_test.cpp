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

// The whole game with its baked content, in cases where single frames matter or where the content is damaged. The
// scenarios test what a player sees.

namespace {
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
    void OpenMenu(const std::filesystem::path& content = CONTENT) {
        world.emplace(HostEnvironment{.contentFolder = content});
        ASSERT_TRUE(Scene::Load("Scenes/init"));
        for (int frame = 0; frame < 600 && !UiMenuController::PanelIsOpen(MenuPanel::Type::MainMenu); ++frame)
            world->Frame();
        ASSERT_TRUE(UiMenuController::PanelIsOpen(MenuPanel::Type::MainMenu));
        world->Run(2);
    }

    static std::string ReadHalfWaySave() {
        std::ifstream saved(SOURCE "/tests/scenarios/saves/half_way.xml");
        return std::string(std::istreambuf_iterator<char>(saved), {});
    }

    /// Returns what changes during a scene switch, each change with its frame.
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
    // Black after 0.3 s, the panel at 0.35, bright from 0.85 on, and over to the other scene at 1.15.
    const std::string commonStart =
        "0 clear\n0 no panel\n0 None\n0 in \"Menu\"\n1 fading\n18 black\n21 loading panel\n"
        "52 fading\n69 clear\n";
    MainController::NextStageName("Level 1");
    EXPECT_EQ(RecordSceneSwitch(250), commonStart +
                                          "69 Reload\n70 Cleanup\n71 Load\n72 Yield\n132 LoadingScreen\n133 None\n"
                                          "134 fading\n151 black\n163 no panel\n182 fading\n199 clear\n");
    // A battle that is left takes a second longer.
    MainController::SwitchScene("Menu", true);
    EXPECT_EQ(RecordSceneSwitch(250),
              commonStart +
                  "129 Unload\n130 Cleanup\n130 in \"\"\n131 Load\n132 Yield\n132 in \"Menu\"\n"
                  "192 LoadingScreen\n193 None\n194 fading\n211 black\n223 no panel\n242 fading\n");
}

TEST_F(FlowTest, TheLastSceneSwitchCounts) {
    OpenMenu();
    // A second switch can be requested at any moment of the first one, as when the player restarts and then leaves.
    for (int frame = 3; frame < 240; frame += 13) {
        MainController::NextStageName("Level 1");
        world->Frames(frame);
        MainController::SwitchScene("Menu", true);
        world->Run(5);
        EXPECT_EQ(MainController::mainController->CurrentState(), MainController::State::None) << frame;
        EXPECT_EQ(MainController::CurrentScene(), "Menu") << frame;
        EXPECT_FALSE(UiMenuController::PanelIsOpen(MenuPanel::Type::Loading)) << frame;
        EXPECT_EQ(UiMenuController::BlackScreenLoad()->Alpha(), 0) << frame;
    }
}

TEST_F(FlowTest, LoweredMusicReturnsToFullVolume) {
    OpenMenu();
    for (int i = 0; i < 3; ++i) {
        MainController::VolumeCrossFadeTo(0.5f);
        world->Run(1.1f);
        EXPECT_FLOAT_EQ(Sound::MusicVolume(), 0.5f);
        MainController::VolumeCrossFadeBack();
        world->Run(0.2f);
    }
    world->Run(1);
    EXPECT_EQ(Sound::MusicVolume(), 1);
}

TEST_F(FlowTest, TheBackgroundPausesABattleAndTheSoundFadesInAfterwards) {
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

    BlockInputScreen::blockInputScreens.First()->Activate(false, SwitchAtlasPanel::AtlasType::None);
    setInBackground(true);
    EXPECT_EQ(button->clicks, 1) << "there is no pause while input is blocked";
    EXPECT_FALSE(Sound::Audible());
    setInBackground(false);
    world->Frames(222);
    EXPECT_EQ(Sound::Volume(), 1);
    EXPECT_EQ(button->clicks, 1);

    setInBackground(true);
    SaveSlotPanel::isShowPreLoader = true;
    setInBackground(false);
    EXPECT_TRUE(Sound::Audible()) << "a transfer has started meanwhile";
}

TEST_F(FlowTest, ADamagedRecordIsLoggedAndTheGameGoesOn) {
    const ContentFolder content;
    for (const char* record : {"Data/GameData.xml", "Data/UnitData.xml"})
        content.Write(record, "<GameData>\n<collection><units>");
    content.LinkGameFolders(CONTENT, {""});
    OpenMenu(content.path);
    EXPECT_TRUE(Log::Has("Data/GameData:2") && Log::Has("Data/UnitData:2"));
    EXPECT_FALSE(MainController::GameData() || MainController::UnitData());

    Files::Write("GameSlot1.xml", ReadHalfWaySave());
    SaveSlotPanel* slot = SaveSlotPanel::saveSlotPanels.First();
    slot->Setup(1);
    slot->SelectSlot();
    world->Run(5);
    EXPECT_TRUE(UiMenuController::PanelIsOpen(MenuPanel::Type::LevelSelect));
    for (const Log::Line& line : Log::Lines())
        EXPECT_TRUE(line.level != Log::Level::Error || line.text.starts_with("Data/")) << line.text;
}

TEST_F(FlowTest, TheCloudKeepsOneSavedGame) {
    OpenMenu();
    auto* cloud = new MemoryGameServices;
    GameServices::SetCurrent(std::unique_ptr<GameServices>(cloud));
    cloud->signedIn = true;
    Files::Write("GameSlot1.xml", ReadHalfWaySave());
    MainMenuPanel::mainMenu->CurrentState(MainMenuPanel::State::SlotSelect);
    world->Run(2);
    const auto transferSave = [&](const std::string& slot, const std::string& toolName) {
        Object* panel = MainMenuPanel::mainMenu->object->Child("Slots Panel/" + slot);
        panel->Get<SaveSlotPanel>()->CurrentState(SaveSlotPanel::State::Setting);
        panel->Child("Tools/" + toolName)->Get<UiKitButtonController>()->onButtonClick();
        EXPECT_TRUE(Alert::Press("YES"));
        world->Frames(10);
        EXPECT_TRUE(SaveSlotPanel::isShowPreLoader);
    };
    const auto confirmAlert = [](std::string_view title) {
        const auto open = Alert::Unanswered();
        return open.size() == 1 && open[0].title == title && Alert::Press("OK");
    };

    transferSave("1", "Upload");
    EXPECT_TRUE(confirmAlert("Upload Successful"));
    transferSave("2", "Download");
    EXPECT_EQ(Files::Read("GameSlot2.xml"), ReadHalfWaySave());
    EXPECT_FALSE(Alert::IsOpen());

    cloud->saves.begin()->second.data = "?";
    transferSave("3", "Download");
    EXPECT_TRUE(confirmAlert("Sync Failed"));
    EXPECT_FALSE(Files::Exists("GameSlot3.xml")) << "a damaged copy must not be written";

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
    EXPECT_EQ(describeUpgradePrice(14), "none");
    game.Run(5);
    knight->CurrentHealth(knight->OriginalHealth());
    game.Run(3);
    EXPECT_EQ(describeUpgradePrice(14), "14 can be paid") << "the knight has revived";

    const auto isSummonerCardBright = [&](int mana) {
        SummonerController::Mana(mana);
        game.Run(0.1f);
        return SummonCardsPanel::UpgradeCard()->background->color.g == 1;
    };
    SummonerController::IncrementMana(20);  // the book opens
    game.Run(2);
    EXPECT_TRUE(isSummonerCardBright(20));
    EXPECT_FALSE(isSummonerCardBright(19));
}
