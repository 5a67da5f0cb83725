#include <gtest/gtest.h>

#include "ContentFolder.h"
#include "engine/World.h"
#include "engine/data/Files.h"
#include "engine/data/Preferences.h"
#include "engine/device/Alert.h"
#include "engine/device/Device.h"
#include "engine/device/GameServices.h"
#include "engine/device/Web.h"
#include "engine/draw/Camera.h"
#include "engine/input/Collider.h"
#include "engine/interface/UISprite.h"
#include "engine/scene/Templates.h"
#include "services/AchievementManager.h"
#include "services/AndroidPlatformDecider.h"
#include "services/BaseCloudSaveSpawner.h"
#include "services/BaseGameServiceSpawner.h"
#include "services/GoogleCloudSaveManager.h"
#include "services/SendSaveFileToVantorel.h"
#include "services/spare/GooglePlayLoginButton.h"
#include "services/spare/ShareButton.h"
#include "services/spare/ShowAchievementsButton.h"
#include "services/spare/SteamCloudManager.h"

namespace {
/// Writes the template of a login button to the folder. Returns the environment of an Android phone that is online.
HostEnvironment CreatePhoneEnvironment(const ContentFolder& folder) {
    folder.Write("Login.xml", R"(<Object name="Login"><UISprite/>
        <GooglePlayLoginButton buttonSprite="." loginColor="#00FF00" logoutColor="#808080"/></Object>)");
    return {.platform = "Android", .isOnline = true, .contentFolder = folder.path};
}

/// A phone with game services: the platform's online service for signing in, achievements, scores and saved games. The
/// names of these tests continue a sentence that begins with "Services".
class Services : public testing::Test {
protected:
    // Has to be declared before `world`, whose initialiser writes to this folder. It is also
    // destroyed after the world for the same reason.
    ContentFolder folder;
    World world{CreatePhoneEnvironment(folder)};
    MemoryGameServices* gameServices = new MemoryGameServices;
    BaseGameServiceSpawner* spawner = Object::Create("Services")->Add<BaseGameServiceSpawner>();

    Services() {
        Log::Quiet(true);
        GameServices::SetCurrent(std::unique_ptr<GameServices>(gameServices));
    }
    // The first frame gives the code under test time to open its alert. The three frames
    // afterwards let the consequences of the answer arrive, including a follow-up alert.
    void PressAlertButton(const char* button) {
        world.Frame();
        EXPECT_TRUE(Alert::Press(button)) << button;
        world.Frames(3);
    }
};
}  // namespace

TEST_F(Services, SignInAPlayerWhoHasAgreed) {
    int callbackCount = 0;
    const auto countCallback = [&] { ++callbackCount; };
    spawner->Init();               // does nothing, because the player has not agreed yet
    spawner->Init(countCallback);  // asks the player
    PressAlertButton("NO");
    // A refusal leaves no trace in the preferences, which is why the next `Init` with a callback
    // can ask again.
    EXPECT_FALSE(gameServices->signedIn || callbackCount || Preferences::Has("auto_login"));

    spawner->Init(countCallback);
    PressAlertButton("YES");
    EXPECT_EQ(callbackCount, 0) << "the player must close a message first";
    PressAlertButton("OK");
    EXPECT_TRUE(gameServices->signedIn);
    EXPECT_EQ(callbackCount, 1);

    // From now on, the player is signed in without a question.
    gameServices->signedIn = false;
    spawner->Init();
    world.Frames(2);
    EXPECT_TRUE(gameServices->signedIn);
    EXPECT_FALSE(Alert::IsOpen());
}

TEST_F(Services, KeepScoresThatCouldNotBeReported) {
    spawner->Init();
    BaseGameServiceManager* manager = BaseGameServiceManager::Instance();
    // Nobody is signed in, so the scores are stored as text under the name of the leaderboard. The
    // second 1200 is a duplicate and is not stored again, which gives "1200;900;".
    for (const int score : {1200, 900, 1200}) manager->SubmitScore("endless_hard", score);
    world.Frames(2);
    EXPECT_EQ(Preferences::Text("endless_hard"), "1200;900;");

    manager->SubmitCachedScores();
    EXPECT_TRUE(gameServices->scores.empty()) << "nobody is signed in";
    gameServices->signedIn = true;
    Preferences::Text("endless_hard", "1200;x;900;-5;");  // "x" and "-5" are no scores, and are not reported
    // Reports the scores at once but keeps the stored text for now. The two runs below reach 29
    // and then 31 seconds, one on either side of the limit.
    manager->SubmitCachedScores();
    const std::vector<std::pair<std::string, std::int64_t>> bothScores{{"endless_hard", 1200}, {"endless_hard", 900}};
    EXPECT_EQ(gameServices->scores, bothScores);
    world.Run(29);
    EXPECT_TRUE(Preferences::Has("endless_hard")) << "the stored scores are deleted only after 30 seconds";
    world.Run(2);
    EXPECT_FALSE(Preferences::Has("endless_hard"));
}

TEST_F(Services, AreNotifiedOfAnAchievementOnce) {
    Preferences::Int("auto_login", 1);  // the player has agreed to be signed in
    spawner->Init();
    // A second `Init` must not register for achievements again, or one achievement would be
    // reported twice and write two lines.
    spawner->Init();
    world.Frames(2);
    const std::size_t lineCountBefore = Log::LinesWritten();  // each report writes one line
    AchievementManager::Instance()->OnAchievementAchieved(AchievementModel{});
    world.Frames(2);
    EXPECT_EQ(Log::LinesWritten(), lineCountBefore + 1) << "reported only once, although Init was called twice";

    BaseGameServiceManager::Instance()->SubmitAchievement("ach_003");
    // One submission sets the full progress of 100; there are no partial steps here.
    EXPECT_EQ(gameServices->progress["ach_003"], 100);
}

TEST_F(Services, OpenWithTheAchievementsButton) {
    gameServices->signedIn = true;
    spawner->Init();
    auto* button = Object::Create("Button")->Add<ShowAchievementsButton>();
    world.Frame();
    button->OnClick();
    button->OnClick();
    EXPECT_EQ(Alert::ShownCount(), 1u) << "a second tap must not open a second alert";
    PressAlertButton("Achievements");
    EXPECT_EQ(gameServices->lastShownView, "Achievements");

    // Switching the object off and on has to reset the block that the earlier tap set. No frame
    // runs before the next tap, so the reset must work immediately.
    button->object->Active(false);
    button->object->Active(true);
    button->OnClick();
    EXPECT_EQ(Alert::ShownCount(), 2u) << "a button that was hidden meanwhile must accept taps at once";
}

TEST_F(Services, ShowAtTheLoginButtonWhetherThePlayerIsSignedIn) {
    spawner->Init();
    Object* object = Templates::Load("Login")->Copy();
    auto* button = object->Get<GooglePlayLoginButton>();
    button->OnClick();
    // Read before a frame has run, so this is the state between the tap and the answer of the
    // service.
    EXPECT_EQ(ClassTable::MemberAsText(*button, "currentState"), "TryToLogin");
    world.Frames(2);
    EXPECT_EQ(button->CurrentState(), GooglePlayLoginButton::State::Loggedin);
    // Checking red is enough: `loginColor` "#00FF00" has none, while `logoutColor` "#808080" has
    // half of it.
    EXPECT_EQ(object->Get<UISprite>()->color.r, 0) << "the button must be green, not grey";

    // The event that LogOut fires must not reach the deleted button.
    object->Destroy();
    world.Frame();
    BaseGameServiceManager::Instance()->LogOut();
}

TEST_F(Services, KeepASlotInTheCloud) {
    auto* cloud = Object::Create("Cloud")->Add<GoogleCloudSaveManager>();
    gameServices->signedIn = true;
    // The emoji lies outside the range of a single UTF-16 unit and needs a surrogate pair, so the
    // round trip also covers characters that take four bytes in UTF-8.
    const std::string slotXml = "<SaveSlot><name>ゲーム 😀</name></SaveSlot>";
    int resultCount = 0;
    BaseCloudSaveManager::Result lastResult;
    // Captures local variables by reference, so the frames in which a callback may arrive must run
    // before the test ends. The count tells a missing callback from one that reports a failure.
    const auto keepResult = [&](const BaseCloudSaveManager::Result& result) {
        lastResult = result;
        ++resultCount;
    };
    cloud->CreateNewSaveFile("cloud_save", "Cloud Save", {}, slotXml, 0, keepResult);
    world.Frames(4);
    EXPECT_TRUE(lastResult.isSuccess);
    // The explicit length 4 is needed because a plain literal would end at its first zero byte.
    // "<" and "S", each followed by a zero byte, are little-endian UTF-16 without a byte order
    // mark.
    EXPECT_TRUE(gameServices->saves["cloud_save"].data.starts_with(std::string("<\0S\0", 4))) << "saved as UTF-16";
    EXPECT_FALSE(cloud->HasCloudSaveFile()) << "only reading tells whether the cloud has a saved game";

    // Cleared so that the success of saving can't pass for a success of loading.
    lastResult = {};
    cloud->LoadCloudSavedFile("cloud_save", keepResult);
    world.Frames(4);
    EXPECT_TRUE(lastResult.isSuccess);
    EXPECT_EQ(lastResult.saveGameFile, slotXml);
    EXPECT_TRUE(cloud->HasCloudSaveFile());

    gameServices->isReachable = false;
    cloud->LoadCloudSavedFile("cloud_save", keepResult);
    world.Frames(4);
    // One callback came from saving and one from the first load; the failed load must not add a
    // third.
    EXPECT_EQ(resultCount, 2) << "there is no callback if the saved game cannot be opened";
}

TEST(RemoteStorageTest, KeepsASlotForTheDesktopStore) {
    struct MemoryStorage : RemoteStorage {
        std::map<std::string, std::string> files;
        void Enable() override {}
        int FileCount() const override { return static_cast<int>(files.size()); }
        // An unknown name gives `nullopt`, which differs from a file that exists but is empty.
        std::optional<std::string> Read(const std::string& name) const override {
            return files.contains(name) ? std::optional(files.at(name)) : std::nullopt;
        }
        bool Write(const std::string& name, const std::string& bytes) override {
            files[name] = bytes;
            return true;
        }
    };
    World world;
    auto* cloud = Object::Create("Cloud")->Add<SteamCloudManager>();
    BaseCloudSaveManager::Result lastResult;
    const auto keepResult = [&](const BaseCloudSaveManager::Result& result) { lastResult = result; };
    cloud->CreateNewSaveFile("cloud_save", "", {}, "slot", 0, keepResult);
    world.Frames(2);
    EXPECT_FALSE(lastResult.isSuccess) << "the store has no storage yet";

    cloud->storage = std::make_shared<MemoryStorage>();
    cloud->LoadCloudSavedFile("cloud_save", keepResult);
    // The storage exists now but holds no file, so loading has to fail and must not claim that
    // there is a saved game.
    EXPECT_FALSE(lastResult.isSuccess || cloud->HasCloudSaveFile());
    cloud->CreateNewSaveFile("cloud_save", "", {}, "slot", 0, keepResult);
    world.Frames(2);
    // With this manager, saving alone is enough for `HasCloudSaveFile`, whereas
    // `GoogleCloudSaveManager` needs a load first.
    EXPECT_TRUE(lastResult.isSuccess && cloud->HasCloudSaveFile());
    lastResult = {};
    cloud->LoadCloudSavedFile("cloud_save", keepResult);
    // No frame runs between the load and this check, so the callback must be called within
    // `LoadCloudSavedFile`.
    EXPECT_EQ(lastResult.saveGameFile, "slot");
}

TEST(Support, ReceivesASavedGameAfterManyTaps) {
    ContentFolder folder;
    World world({.isOnline = true, .saveFolder = folder.path});
    Log::Quiet(true);
    // The number in the file name is the slot that `slotIndex` selects below.
    Files::Write("GameSlot2.xml", "<SaveSlot/>");
    std::vector<Web::Request> sentRequests;
    Web::SetTestServer([&](const Web::Request& request) {
        sentRequests.push_back(request);
        return Web::Answer{true, "OK"};
    });
    auto* hiddenButton = Object::Create("Hidden")->Add<SendSaveFileToVantorel>();
    // The taps follow each other without a frame between them; the frames come afterwards, so that
    // a request and its answer can pass.
    const auto tap = [&](int tapCount) {
        while (tapCount-- > 0) hiddenButton->OnClick();
        world.Frames(3);
    };

    // The 21st tap sends the saved game, but not before the slot and the server are set.
    tap(21);
    EXPECT_TRUE(sentRequests.empty());
    EXPECT_TRUE(Log::Has("It not setup properly"));
    // Sets the member by name from text. The slot is now valid, so the next 21 taps get as far as
    // the missing server.
    ClassTable::Set(*hiddenButton, "slotIndex", "2");
    tap(21);
    EXPECT_TRUE(sentRequests.empty());
    EXPECT_TRUE(Alert::WasShown("knows no support server"));
    // The alert has to be answered here, because the last checks expect the upload message to be
    // the first unanswered one.
    Alert::Press("OK");

    ClassTable::Set(*hiddenButton, "supportServer", "support.example");
    // Twenty taps sending nothing also proves that the count starts again after an attempt; the
    // taps of the earlier rounds don't add up.
    tap(20);
    EXPECT_TRUE(sentRequests.empty());
    tap(1);
    ASSERT_EQ(sentRequests.size(), 1u);
    EXPECT_EQ(sentRequests[0].address, "https://support.example/vale/getstring.php");
    const std::vector<std::pair<std::string, std::string>> expectedForm{{"content", "<SaveSlot/>"},
                                                                        {"filename", "SaveSlot2"}};
    EXPECT_EQ(sentRequests[0].form, expectedForm);
    ASSERT_TRUE(Alert::IsOpen());
    EXPECT_EQ(Alert::Unanswered()[0].title, "File Uploaded");
    // The message is the text that the test server answered, passed on to the player.
    EXPECT_EQ(Alert::Unanswered()[0].message, "OK");
}

TEST(Share, SendsOnePictureOfTheScreen) {
    ContentFolder folder;
    // The button is a child of the camera, so ".." points its `onRenderListener` to the listener
    // on the camera.
    folder.Write("Share.xml", R"(<Object name="Camera"><Camera/><OnRenderListener/>
        <Object name="Button"><BoxCollider/><UISprite/><ShareButton onRenderListener=".." link="https://vantorel.example"/></Object>
        </Object>)");
    World world({.contentFolder = folder.path});
    Log::Quiet(true);
    Object* camera = Templates::Load("Share")->Copy();
    auto* button = camera->GetBelow<ShareButton>();
    EXPECT_FALSE(button->object->Get<UISprite>()->Enabled() || button->object->Get<BoxCollider>()->Enabled())
        << "the button must be invisible and ignore touches, because other code calls OnClick";

    button->OnClick();
    // The second click comes before a frame is drawn and must not leave a second handler behind.
    // After one frame, the check below finds no handler at all.
    button->OnClick();
    EXPECT_TRUE(Device::LastSharedContent().picture.empty()) << "the picture is taken when the next frame is drawn";
    world.Frame();
    EXPECT_TRUE(Device::LastSharedContent().picture.starts_with("\xFF\xD8")) << "a JPEG file";
    EXPECT_EQ(Device::LastSharedContent().link, "https://vantorel.example");
    EXPECT_FALSE(camera->Get<OnRenderListener>()->OnPostRenderEventHandler.HasHandlers());

    button->OnClick();
    // The click above has left a handler waiting for the next picture. Destroying the button must
    // remove it, or the listener would call a deleted object when it draws.
    button->object->Destroy();
    world.Frames(2);
    EXPECT_FALSE(camera->Get<OnRenderListener>()->OnPostRenderEventHandler.HasHandlers());
}

TEST(Platform, OnlyABuildForTheAmazonStoreKeepsItsGameService) {
    ContentFolder folder;
    folder.Write("Decider.xml",
                 R"(<Object name="Decider"><AndroidPlatformDecider gameCircleManagerObject="Game Circle"/>
        <Object name="Game Circle"/></Object>)");
    // Builds on the first template and changes only `isAmazonBuild`, so the link to the "Game
    // Circle" child is inherited.
    folder.Write("Amazon.xml", R"(<Object from="Decider"><AndroidPlatformDecider isAmazonBuild="true"/></Object>)");
    World world({.platform = "Android", .contentFolder = folder.path});
    for (const bool isAmazon : {false, true}) {
        Object* object = Templates::Load(isAmazon ? "Amazon" : "Decider")->Copy();
        // A `Ref` and not a raw pointer, because the child may be destroyed in the next frame. The
        // `Ref` then converts to false, which is what the last check reads.
        const Ref<Object> gameCircle = object->Child("Game Circle");
        world.Frame();
        // The platform is "Android" in both passes, so the flag of the template alone makes the
        // difference.
        EXPECT_EQ(object->Get<AndroidPlatformDecider>()->IsAndroidBuild(), !isAmazon);
        EXPECT_EQ(bool(gameCircle), isAmazon);
    }
}
