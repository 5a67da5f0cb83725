/*
 * Checks how the game deals with its device: alerts, the back key, the move to the background, web
 * addresses, forms sent to a server and game services. The fixture `DeviceTest` gives each test a
 * new `World` on the platform Android and an empty `callLog`, in which listeners and buttons
 * record what reaches them. Many callbacks wait for the next frame, so the tests look at the
 * results both before and after `Frame`. `Server` answers over a real local socket on its own
 * thread, while `Web::Post` and the game services are tested without a network.
 */
#include "engine/device/Device.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/device/Alert.h"
#include "engine/device/GameServices.h"
#include "engine/device/Web.h"
#include "engine/device/WebTransport.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"

namespace {
// Every entry ends with a space, and the tests compare the whole string. This checks the order of
// the events as well as their number.
std::string callLog;

/// Logs clicks, and when the game goes to the background ("sleeps") or returns ("wakes").
struct InputListener : Behaviour, Touchable {
    void OnClick() override { callLog += "click "; }
    void OnPaused(bool paused) override { callLog += object->name + (paused ? " sleeps " : " wakes "); }
};

/// Shows an alert when the game goes into the background for the first time.
struct AlertOnPause : Behaviour {
    bool hasShownAlert = false;
    void OnPaused(bool paused) override {
        // The flag is set only if `paused` is true, because `&&` skips the exchange otherwise.
        // Later pauses show no alert, which allows the game to close at the second attempt.
        if (paused && !std::exchange(hasShownAlert, true)) Alert::ShowMessage("Unable To Save", "Please make room.");
    }
};

class DeviceTest : public testing::Test {
protected:
    std::unique_ptr<World> world;

    void SetUp() override {
        callLog.clear();
        Log::Quiet(true);
        world = std::make_unique<World>(HostEnvironment{.platform = "Android"});
    }
    // Press and release happen in separate frames, so that the game sees the finger both down and
    // up.
    void Tap(vec2 pixel) {
        Input::Press(pixel);
        world->Frame();
        Input::Release();
        world->Frame();
    }
};

/// A server on this machine that answers a single request. The last field of the sent form must be "end" with the value
/// 1, by which the server recognises that the request is complete.
class Server {
public:
    explicit Server(std::string response, in_addr_t host = INADDR_LOOPBACK)
        : listeningSocket_(socket(AF_INET, SOCK_STREAM, 0)) {
        // The port stays 0, which lets the system choose a free one. `getsockname` below reads it
        // back, so tests that run at the same time do not compete for a fixed port.
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(host);
        socklen_t size = sizeof(address);
        bind(listeningSocket_, reinterpret_cast<sockaddr*>(&address), size);
        listen(listeningSocket_, 1);
        getsockname(listeningSocket_, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        // The thread starts after `listen`. A client may connect as soon as the constructor
        // returns, even if the thread has not reached `accept` yet, because the system queues the
        // connection. The answer is moved into the thread, which uses it after the constructor has
        // ended.
        thread_ = std::thread([this, answer = std::move(response)] {
            const int client = accept(listeningSocket_, nullptr, nullptr);
            if (client < 0) return;  // nobody has connected before `Stop`
            char buffer[4096];
            // A request can arrive in several pieces, so the thread reads on until the last field
            // has come or the connection ends.
            while (request_.find("end=1") == std::string::npos) {
                const ssize_t count = read(client, buffer, sizeof(buffer));
                if (count <= 0) break;
                request_.append(buffer, static_cast<std::size_t>(count));
            }
            if (write(client, answer.data(), answer.size()) < 0) request_ = "the answer could not be sent";
            close(client);
        });
    }
    /// Waits until the server has answered, and returns the request that it has received.
    std::string Request() {
        // `request_` has no lock. It may be read only after `join`, when the thread no longer
        // writes to it. A thread can be joined only once, and destroying one that is not joined
        // ends the program, so each server needs exactly one call of either `Request` or `Stop`.
        thread_.join();
        close(listeningSocket_);
        return request_;
    }
    /// Ends a server to which nobody has connected.
    void Stop() {
        // On Linux, this wakes the thread that waits in `accept`, which then returns an error.
        // Without it, `join` would wait forever.
        shutdown(listeningSocket_, SHUT_RDWR);
        Request();
    }
    int port = 0;

private:
    int listeningSocket_;
    std::string request_;
    std::thread thread_;
};
}  // namespace

TEST_F(DeviceTest, AlertsOpenOneAfterAnotherAndBlockTheGame) {
    Object* ui = Object::Create("UI");
    ui->Add<UIRoot>();
    ui->Add<InputListener>();
    ui->Add<BoxCollider>()->size = {4000, 4000, 1};  // covers the whole screen

    static int touchCount;  // static, because the handler is a plain function
    touchCount = 0;
    // The plus sign turns the lambda into a plain function pointer.
    Input::onFingerDown.Add(+[](const Finger&) { ++touchCount; });

    Alert::Show("Delete", "Really?", {{"YES", [] { callLog += "yes "; }}, {"NO", [] { callLog += "no "; }}});
    Alert::Show("Done", "It is gone.", {{"OK"}});
    EXPECT_EQ(callLog, "") << "Show must return at once";
    ASSERT_EQ(Alert::Unanswered().size(), 2u);
    EXPECT_EQ(Alert::Unanswered()[0].buttons, (std::vector<std::string>{"YES", "NO"}));
    EXPECT_EQ(Alert::ShownCount(), 1u);
    EXPECT_TRUE(Alert::WasShown("Really"));
    EXPECT_FALSE(Alert::WasShown("gone")) << "the second alert is not shown yet";

    Tap({10, 10});
    EXPECT_EQ(touchCount, 0) << "the game must receive no touches while an alert is open";
    EXPECT_EQ(callLog, "");

    // Tap the button NO.
    world->Run(0.5f);
    const Object* noButton = Scene::Find("Corner/NO");
    ASSERT_NE(noButton, nullptr);
    // The button is placed in the world of its interface. Only the camera of this interface can
    // tell at which pixel it appears.
    const Camera* camera = noButton->GetAbove<UIRoot>()->Camera();
    Tap(vec2(camera->WorldToScreen(noButton->Get<BoxCollider>()->WorldCenter())));
    EXPECT_EQ(callLog, "") << "the callback must wait for the next frame";
    world->Frame();
    EXPECT_EQ(callLog, "no ");
    // The count of 1 leaves out the first alert, so that only the alert shown after it is
    // searched.
    EXPECT_TRUE(Alert::WasShown("gone", /*sinceCount=*/1));

    // The open alert has only the button OK. A button of an alert that is already answered cannot
    // be pressed any more.
    EXPECT_FALSE(Alert::Press("YES"));
    EXPECT_TRUE(Alert::Press("OK"));
    EXPECT_FALSE(Alert::IsOpen());
    world->Frame();
    Tap({10, 10});
    EXPECT_EQ(callLog, "no click ");
    EXPECT_EQ(touchCount, 1);
}

TEST_F(DeviceTest, TheBackKeyChoosesNo) {
    // The lambda keeps only the pointer, which is enough for string literals, since they exist
    // until the program ends.
    const auto logAnswer = [](const char* answer) { return [answer] { callLog += answer; }; };
    Alert::Show("Delete", "Really?", {{"YES", logAnswer("yes ")}, {"NO", logAnswer("no ")}});
    Alert::Show("Done", "It is gone.", {{"OK", logAnswer("ok ")}});
    // No button here is called NO. The look `No` marks BACK as the answer for the back key, while
    // the alert before it has just a single button to choose.
    Alert::Show("Rate", "Do you like it?",
                {{"BACK", logAnswer("back "), Alert::Look::No}, {"YES", logAnswer("yes ")}, {"LATER"}});
    for (int i = 0; i < 3; ++i) {
        Input::PressBack();
        world->Frame();
        EXPECT_FALSE(Input::BackDown()) << "the game must not receive the key";
        world->Frame();
    }
    EXPECT_EQ(callLog, "no ok back ");
    EXPECT_FALSE(Alert::IsOpen());
}

TEST_F(DeviceTest, TheMoveToTheBackgroundIsReportedOnce) {
    Object::Create("A")->Add<InputListener>();
    Object* inactiveObject = Object::Create("B");
    inactiveObject->Add<InputListener>();
    inactiveObject->Active(false);
    Device::InBackground(true);
    // The second frame shows that the report is not repeated while the game stays in the
    // background.
    world->Frames(2);
    Device::InBackground(false);
    world->Frame();

    // A change that is over before the next frame is not reported.
    Device::InBackground(true);
    Device::InBackground(false);
    world->Frame();
    EXPECT_EQ(callLog, "A sleeps A wakes ") << "the inactive object B must receive no report";
}

TEST_F(DeviceTest, AClosingGameStaysOpenForAnAlert) {
    Object::Create("A")->Add<InputListener>();
    Object::Create("B")->Add<AlertOnPause>();
    World::Quit();
    // The attempt to close reports a pause, on which B opens its alert. This keeps the game
    // running, and A is woken again in the next frame.
    EXPECT_FALSE(world->TryClose());
    EXPECT_TRUE(Alert::IsOpen() && !world->HasEnded());
    world->Frame();
    EXPECT_EQ(callLog, "A sleeps A wakes ");
    // The alert has not been answered, but B does not show another one, so nothing stops the game
    // this time.
    EXPECT_TRUE(world->TryClose());
}

TEST_F(DeviceTest, OnlyWebPagesAreOpened) {
    EXPECT_EQ(Device::CurrentPlatform(), Device::Platform::Android);
    // The list covers missing hosts, other schemes, spaces, quotes, line breaks, and a hyphen at
    // the start of the address or the host.
    for (const char* address :
         {"", "https://", "file:///etc/passwd", "javascript:alert(1)", "https://a b", "https://a\"b",
          "-https://example.org", "https://\n", "mailto:a@example.org", "http://-x"})
        EXPECT_FALSE(Device::OpenAddress(address)) << address;
    EXPECT_EQ(Device::LastOpenedAddress(), "");
    // The scheme may be in capital letters. Characters with a meaning in a shell, such as $( and
    // &, must be passed on unchanged.
    EXPECT_TRUE(Device::OpenAddress("HTTPS://example.org/a?b=$(c)&d"));
    EXPECT_EQ(Device::LastOpenedAddress(), "HTTPS://example.org/a?b=$(c)&d");
}

TEST_F(DeviceTest, AFormReachesItsServer) {
    const std::atomic<bool> cancelled = false;
    // The field `end` must stay the last one, because `Server` stops reading when it sees it.
    Web::Request request{"", {{"content", "<a>&amp; ü+=</a>"}, {"end", "1"}}};
    {
        Server server("HTTP/1.1 200 OK\r\nContent-Length: 2\r\nConnection: close\r\n\r\nOK");
        request.address = "http://127.0.0.1:" + std::to_string(server.port) + "/upload";
        const Web::Answer answer = Web::Send(request, cancelled);
        EXPECT_TRUE(answer.hasArrived);
        EXPECT_EQ(answer.text, "OK");
        const std::string sent = server.Request();
        EXPECT_TRUE(sent.starts_with("POST /upload "));
        // Each byte of the UTF-8 text is encoded on its own, so ü becomes %C3%BC. A space becomes
        // %20 and the plus sign %2B. The & within the content becomes %26, which keeps it apart
        // from the & between the two fields.
        EXPECT_TRUE(sent.ends_with("content=%3Ca%3E%26amp%3B%20%C3%BC%2B%3D%3C%2Fa%3E&end=1")) << sent;
    }
    {
        Server server("HTTP/1.1 500 Broken\r\nContent-Length: 5\r\nConnection: close\r\n\r\nsorry");
        request.address = "http://127.0.0.1:" + std::to_string(server.port) + "/upload";
        // An answer with an error status counts as not arrived, although the server has sent a
        // text.
        EXPECT_FALSE(Web::Send(request, cancelled).hasArrived);
        server.Request();
    }
    {
        Server otherComputer("HTTP/1.1 200 OK\r\nContent-Length: 2\r\nConnection: close\r\n\r\nOK",
                             /*host=*/INADDR_LOOPBACK + 1);
        request.address = "http://127.0.0.2:" + std::to_string(otherComputer.port) + "/";
        EXPECT_FALSE(Web::Send(request, cancelled).hasArrived) << "other computers may only be reached through https";
        otherComputer.Stop();
    }

    // In a test, `Web::Post` sends nothing and fails, unless the test sets a function that answers.
    std::vector<bool> arrivals;
    const auto recordAnswer = [&](const Web::Answer& answer) { arrivals.push_back(answer.hasArrived); };
    Web::Post(request, recordAnswer);
    Web::SetTestServer([](const Web::Request& sentRequest) {
        return Web::Answer{sentRequest.form.size() == 2, "yes"};
    });
    Web::Post(request, recordAnswer);
    // Both answers wait for the next frame, the failed one as well, and then arrive in the order
    // of the calls.
    EXPECT_TRUE(arrivals.empty());
    world->Frame();
    EXPECT_EQ(arrivals, (std::vector{false, true}));
}

TEST_F(DeviceTest, GameServicesReportFailuresAndKeepSaves) {
    std::string results;
    const auto recordResult = [&](bool success) { results += success ? "+" : "-"; };
    GameServices::Current().SignIn(recordResult);
    GameServices::Current().ReportScore(5, "endless", recordResult);
    EXPECT_EQ(results, "") << "the callbacks must wait for the next frame";
    world->Frame();
    EXPECT_EQ(results, "--");
    EXPECT_FALSE(GameServices::Current().IsSignedIn());
    GameServices::Current().ShowLeaderboards();
    EXPECT_TRUE(Alert::WasShown("Nobody is signed in"));

    GameServices::SetCurrent(std::make_unique<MemoryGameServices>());
    GameServices& services = GameServices::Current();
    // The length is given explicitly, because the constructor would otherwise stop at the zero
    // byte and keep only "a".
    const std::string dataWithZeroByte("a\0b", 3);
    services.WriteSave({"slot", /*description=*/"", /*minutesPlayed=*/3, /*cover=*/"", "saved before signing in"},
                       recordResult);
    services.SignIn(recordResult);
    services.WriteSave({"slot", /*description=*/"", /*minutesPlayed=*/3, /*cover=*/"", dataWithZeroByte}, recordResult);
    // The save is read in the same frame in which it was written. The read must already see the
    // data of the second `WriteSave`.
    services.ReadSave("slot", [&](bool success, const std::string& data) {
        results += success && data == dataWithZeroByte ? "read" : "lost";
    });
    world->Frame();
    // The first two signs are left from the services without a sign-in. Then come the refused
    // save, the sign-in, the second save and the result of reading.
    EXPECT_EQ(results, "---++read") << "the first save must fail, because nobody is signed in yet";
}
