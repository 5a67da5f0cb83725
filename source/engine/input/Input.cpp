#include "engine/input/Input.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <utility>
#include <vector>

#include "engine/World.h"
#include "engine/device/Alert.h"
#include "engine/device/Device.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Overlay.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Screen.h"
#include "engine/input/Contacts.h"
#include "engine/scene/Pool.h"
#include "engine/sound/Sound.h"

Event<const Finger&> Input::onFingerDown;
Event<const Finger&> Input::onFingerMove;
Event<const Finger&> Input::onFingerStationary;
Event<const Finger&> Input::onFingerUp;
Event<const Pinch&> Input::onPinch;
Input::Widgets Input::widgets;

namespace {
constexpr int FINGERS = 12;
// The last two fingers are simulated. They make the pinches of the mouse wheel and of `PinchTo`.
constexpr int PINCHING = FINGERS - 2;
constexpr float WHEEL_GAP = 400, WHEEL_STEP = 24;  // pixels
constexpr float WHEEL_PACE = 0.3f;        // the fraction of the remaining pixels that the wheel moves in a frame
constexpr float TAP_REACH = 10.0f / 768;  // fraction of the screen's height; a finger that moves further does not tap
constexpr float EDGE = 0.02f;             // fraction of the screen's width, on both sides
constexpr float UNTOLD = -1;              // the gap of a pinch whose start has not been reported yet
constexpr vec2 OVER_THE_EDGE{-10000, -10000};

struct News {
    enum class What : std::uint8_t { Down, Move, Up } what;
    int finger;
    vec2 position;
};

struct Hand {
    Finger finger;
    Lease<Object> pressed;  // the object that the finger came down on
    bool isDown = false;
    bool isSilent = false;  // takes part in a pinch, or has done so
    bool isFree = false;    // came down outside of the interface
    bool isKept = false;    // came down on the overlay or while an alert was open; raises no events
    bool hadNews = false;   // in this frame
    bool mustWait = false;  // its further events belong to the next frame
};

struct Key {
    bool went = false, isDown = false, came = false;
};

std::vector<News> coming, now;
std::array<Hand, FINGERS> hands;
std::array<std::optional<SDL_FingerID>, PINCHING> touching;
std::optional<Pinch> pinch;
std::pair<int, int> pinchers;
Key back;
int backSteps = 0;  // presses and releases of the simulated back key that are still to come
int pointing = 0;   // the finger that is the pointer
vec2 pointer{0};
bool pointerDown = false, pointerReleased = false;
std::string typing, typed;      // typed since the last frame, and in the last frame
bool isModal = false;           // whether an alert was open when the frame began
float wheel = 0, wheelGap = 0;  // pixels still to go, and the gap of its pinch, or 0 without one

void Add(News::What what, int finger, vec2 position) { coming.push_back({what, finger, position}); }

// ---- events of the system

vec2 FromWindow(int x, int y) {
    int width = 1, height = 1;
    SDL_GetWindowSize(Renderer::Window(), &width, &height);
    return Screen::FromFraction(float(x) / float(width), float(y) / float(height));
}

void TakeFinger(const SDL_TouchFingerEvent& event, News::What what) {
    const bool isNew = what == News::What::Down;
    const auto place =
        std::find(touching.begin(), touching.end(), isNew ? std::nullopt : std::optional<SDL_FingerID>(event.fingerId));
    if (place == touching.end()) return;
    *place = what == News::What::Up ? std::nullopt : std::optional(event.fingerId);
    Add(what, static_cast<int>(place - touching.begin()), Screen::FromFraction(event.x, event.y));
}

void TakeKey(SDL_Keycode key, bool isDown) {
    if (key == SDLK_ESCAPE || key == SDLK_AC_BACK) {
        back.went |= isDown && !back.isDown;
        back.came |= !isDown && back.isDown;
        back.isDown = isDown;
    }
    if (key == SDLK_F11 && isDown) Screen::ToggleFullScreen();
    if ((key == SDLK_BACKSPACE || key == SDLK_RETURN) && isDown) typing += key == SDLK_RETURN ? '\n' : '\b';
}

/// Pauses the game when its window is minimised, or loses the focus in full screen.
void TakeWindow(const SDL_WindowEvent& window) {
    const bool isFull = SDL_GetWindowFlags(SDL_GetWindowFromID(window.windowID)) & SDL_WINDOW_FULLSCREEN;
    switch (window.event) {
        case SDL_WINDOWEVENT_MINIMIZED:
            return Device::InBackground(true);
        case SDL_WINDOWEVENT_FOCUS_LOST:
            if (isFull) Device::InBackground(true);
            return;
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_MAXIMIZED:
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            return Device::InBackground(false);
        default:
            return;
    }
}

void Take(const SDL_Event& event) {
    switch (event.type) {
        case SDL_QUIT:
            return World::Quit();
        case SDL_WINDOWEVENT:
            return TakeWindow(event.window);
        case SDL_AUDIODEVICEREMOVED:
            if (event.adevice.which != 0 && !event.adevice.iscapture) Sound::LoseCard();  // 0: not the device in use
            return;
        case SDL_APP_DIDENTERBACKGROUND:
        case SDL_APP_DIDENTERFOREGROUND:
            return Device::InBackground(event.type == SDL_APP_DIDENTERBACKGROUND);
        case SDL_RENDER_DEVICE_RESET:
            return Renderer::Forget();
        case SDL_FINGERDOWN:
            return TakeFinger(event.tfinger, News::What::Down);
        case SDL_FINGERMOTION:
            return TakeFinger(event.tfinger, News::What::Move);
        case SDL_FINGERUP:
            return TakeFinger(event.tfinger, News::What::Up);
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (event.button.button != SDL_BUTTON_LEFT) return;
            return Add(event.type == SDL_MOUSEBUTTONDOWN ? News::What::Down : News::What::Up, 0,
                       FromWindow(event.button.x, event.button.y));
        case SDL_MOUSEMOTION:
            return Add(News::What::Move, 0, FromWindow(event.motion.x, event.motion.y));
        case SDL_MOUSEWHEEL:
            return Input::Turn(event.wheel.preciseY);
        case SDL_TEXTINPUT:
            typing += event.text.text;
            return;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            if (!event.key.repeat) TakeKey(event.key.keysym.sym, event.type == SDL_KEYDOWN);
            return;
        default:
            return;
    }
}

void TurnWheel() {
    if (wheel == 0 && wheelGap == 0) return;
    const bool isPinching = wheelGap != 0;
    const auto comesDown = [](const News& news) { return news.finger < PINCHING && news.what == News::What::Down; };
    // Fingers and mouse buttons take precedence, so they stop the wheel.
    if (std::abs(wheel) < 1 || hands[pointing].isDown || std::ranges::any_of(coming, comesDown)) {
        wheel = wheelGap = 0;
        if (isPinching) Input::EndPinch();
        return;
    }
    const float step = wheel * WHEEL_PACE;
    // A widget under the pointer receives the wheel first. But a pinch that has begun goes on to its end.
    const bool isTaken = !isPinching && Input::widgets.scroll && Input::widgets.scroll(pointer, step);
    if (isTaken || isPinching) wheel -= step;
    if (isTaken) return;
    wheelGap = isPinching ? std::max(wheelGap + step, 1.0f) : WHEEL_GAP;
    Input::PinchTo(pointer, wheelGap);
}

/// Releases all fingers, because the system does not report that to a game in the background. They are released far
/// outside of the screen, so that they touch nothing.
void LeaveScreen() {
    coming.clear();
    touching = {};
    wheel = wheelGap = 0;
    for (int finger = 0; finger < FINGERS; ++finger)
        if (hands[finger].isDown) Add(News::What::Up, finger, hands[finger].finger.position + OVER_THE_EDGE);
}

// ---- events of this frame

/// Selects the events that are delivered in this frame. A finger can come down, or move, or move and be lifted. What it
/// does after coming down or being lifted waits for the next frame.
void Choose() {
    now.clear();
    for (Hand& hand : hands) hand.hadNews = hand.mustWait = false;
    std::erase_if(coming, [](const News& news) {
        Hand& hand = hands[news.finger];
        if (hand.mustWait) return false;
        if (news.what == News::What::Move) {
            const auto same = std::find_if(now.begin(), now.end(), [&](auto& it) { return it.finger == news.finger; });
            if (same != now.end())
                same->position = news.position;
            else
                now.push_back(news);
            return true;
        }
        hand.mustWait = true;
        now.push_back(news);
        return true;
    });
}

// ---- delivery

void Locate(Finger& finger) {
    finger.object = nullptr;
    finger.ground = vec3(0);
    const Camera* camera = Camera::Main();
    if (!camera) return;
    finger.object = Contacts::Pick(*camera, finger.position).object;
    const Ray ray = camera->RayThrough(finger.position);
    if (ray.direction.y == 0) return;
    finger.ground = ray.from - ray.direction * (ray.from.y / ray.direction.y);
    finger.ground.y = 0;
}

void Tell(Hand& hand, Event<const Finger&>& event, void (*widgets)(const Finger&)) {
    if (hand.isSilent) return;
    Locate(hand.finger);
    const Finger finger = hand.finger;
    if (!hand.isKept) event(finger);
    if (widgets) widgets(finger);
}

/// Returns whether a finger lies at the edge where players hold the device.
bool IsPalm(int finger) {
    const float x = hands[finger].finger.position.x / static_cast<float>(Screen::Width());
    return finger < PINCHING && (x < EDGE || x > 1 - EDGE);
}

/// Returns whether an event belongs to the pointer. That is the first finger. If that one is a palm, the next finger
/// that comes down replaces it.
bool Points(const News& news) {
    const bool comes = news.what == News::What::Down && IsPalm(pointing);
    if (news.finger < PINCHING && (comes || !hands[pointing].isDown)) pointing = news.finger;
    return news.finger == pointing;
}

void Deliver(const News& news) {
    Hand& hand = hands[news.finger];
    Finger& finger = hand.finger;
    finger.index = news.finger;
    const bool points = Points(news);
    if (points && !Device::InBackground()) pointer = news.position;
    if (news.what == News::What::Down) {
        if (hand.isDown) return;
        hand.isDown = hand.hadNews = true;
        hand.isKept = isModal || Overlay::Covers(news.position);
        finger.position = finger.start = news.position;
        finger.movement = vec2(0);
        pointerDown |= points && !hand.isKept;
        Tell(hand, Input::onFingerDown, nullptr);
        hand.pressed = Lease<Object>(finger.object);
        if (!hand.isSilent && Input::widgets.press && Input::widgets.press(finger)) hand.isFree = false;
        return;
    }
    if (!hand.isDown) return;
    finger.movement = news.position - finger.position;
    finger.position = news.position;
    if (news.what == News::What::Move) {
        if (finger.movement == vec2(0)) return;
        hand.hadNews = true;
        return Tell(hand, Input::onFingerMove, Input::widgets.move);
    }
    pointerReleased |= points && !hand.isKept;
    Tell(hand, Input::onFingerUp, Input::widgets.release);
    const float way = glm::distance(finger.start, finger.position) / static_cast<float>(Screen::Height());
    const bool isTap = hand.isFree && !hand.isSilent && !isModal && way <= TAP_REACH;
    // A tap also counts if the object has moved away from under the finger.
    if (isTap && hand.pressed) hand.pressed->Call("OnTap");
    hand.isDown = hand.isSilent = hand.isFree = false;
}

/// Starts a pinch when two fingers are down outside of the interface. They raise no finger events until they are
/// lifted. If one of them stays, it makes the next pinch with a new finger.
void FindPinch() {
    for (const News& news : now) {
        Hand& hand = hands[news.finger];
        if (news.what != News::What::Down || hand.isDown) continue;
        const bool isOnOverlay = Overlay::Covers(news.position);
        const bool isOnWidget = news.finger < PINCHING && Input::widgets.cover && Input::widgets.cover(news.position);
        hand.isFree = !isModal && !isOnOverlay && !isOnWidget;
        hand.finger.position = news.position;
        hand.isSilent = (hand.isFree && pinch && pinchers.first < PINCHING) || isOnOverlay;
    }
    if (pinch) return;
    const auto goes = [](int finger) {
        return std::any_of(now.begin(), now.end(),
                           [finger](const News& news) { return news.finger == finger && news.what == News::What::Up; });
    };
    std::vector<int> free;
    for (int i = 0; i < FINGERS; ++i)
        if (hands[i].isFree && !goes(i) && !IsPalm(i)) free.push_back(i);
    if (free.size() < 2) return;
    pinchers = {free[free.size() - 2], free.back()};
    for (const int finger : free) hands[finger].isSilent = true;
    pinch.emplace();
    pinch->gap = UNTOLD;
}

void TellPinch() {
    if (!pinch) return;
    const Hand &one = hands[pinchers.first], &other = hands[pinchers.second];
    const bool begins = pinch->gap == UNTOLD;
    const float gap = glm::distance(one.finger.position, other.finger.position);
    pinch->position = (one.finger.position + other.finger.position) * 0.5f;
    pinch->change = begins ? 0 : gap - pinch->gap;
    pinch->gap = gap;
    pinch->phase = begins                         ? Pinch::Phase::Started
                   : !one.isDown || !other.isDown ? Pinch::Phase::Ended
                                                  : Pinch::Phase::Updated;
    const Pinch told = *pinch;
    if (told.phase == Pinch::Phase::Ended) pinch.reset();
    if (told.phase != Pinch::Phase::Updated || told.change != 0) Input::onPinch(told);
}
}  // namespace

void Input::Open(const Surroundings&) { Close(); }

void Input::Close() {
    for (auto* event : {&onFingerDown, &onFingerMove, &onFingerStationary, &onFingerUp}) event->Clear();
    onPinch.Clear();
    widgets = {};
    coming.clear();
    hands = {};
    touching = {};
    pinch.reset();
    back = {};
    backSteps = 0;
    typing = typed = {};
    pointerDown = pointerReleased = isModal = false;
    wheel = wheelGap = 0;
    pointing = 0;
    pointer = vec2(0);
}

void Input::Deliver() {
    back.went = back.came = pointerDown = pointerReleased = false;
    if (World::Current().Around().window) {
        SDL_Event event;
        while (SDL_PollEvent(&event)) Take(event);
        Screen::NoticeSize();
    }
    TurnWheel();
    if (Device::InBackground()) LeaveScreen();
    if (backSteps > 0) TakeKey(SDLK_ESCAPE, --backSteps % 2 == 1);
    isModal = widgets.isModal && widgets.isModal();
    if (isModal && back.went) Alert::Decline();

    Choose();
    FindPinch();
    for (const News& news : std::vector(now)) ::Deliver(news);
    for (Hand& hand : hands)
        if (hand.isDown && !hand.hadNews) {
            hand.finger.movement = vec2(0);
            Tell(hand, onFingerStationary, nullptr);
        }
    TellPinch();
    typed = std::exchange(typing, {});
    Overlay::TakeInput(pointer, hands[pointing].isDown, typed);
}

bool Input::PointerDown() { return pointerDown; }
bool Input::PointerHeld() { return hands[pointing].isDown && !hands[pointing].isKept; }
bool Input::PointerReleased() { return pointerReleased; }
vec2 Input::Pointer() { return pointer; }
bool Input::BackDown() { return back.went && !isModal; }
bool Input::BackReleased() { return back.came && !isModal; }
const std::string& Input::Typed() { return typed; }

void Input::Press(vec2 position, int finger) { Add(News::What::Down, finger, position); }
void Input::Move(vec2 position, int finger) { Add(News::What::Move, finger, position); }
void Input::Release(int finger) {
    vec2 position = hands[finger].finger.position;
    for (const News& news : coming)
        if (news.finger == finger) position = news.position;
    Add(News::What::Up, finger, position);
}

void Input::PinchTo(vec2 position, float gap) {
    const auto isComing = [](const News& news) { return news.finger == PINCHING && news.what == News::What::Down; };
    const bool begins = !hands[PINCHING].isDown && std::none_of(coming.begin(), coming.end(), isComing);
    for (const int side : {0, 1})
        Add(begins ? News::What::Down : News::What::Move, PINCHING + side,
            position + vec2(gap * (float(side) - 0.5f), 0));
}

void Input::EndPinch() {
    Release(PINCHING);
    Release(PINCHING + 1);
}

void Input::Turn(float notches) { wheel += notches * WHEEL_STEP; }

void Input::Back() { backSteps += 2; }

void Input::Type(std::string_view text) { typing += text; }
