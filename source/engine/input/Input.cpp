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
constexpr int FINGER_COUNT = 12;
// The last two fingers are simulated. They make the pinches of the mouse wheel and of `PinchTo`.
constexpr int FIRST_SIMULATED_FINGER = FINGER_COUNT - 2;
constexpr float WHEEL_PINCH_START_GAP = 400, WHEEL_PIXELS_PER_NOTCH = 24;  // pixels
constexpr float WHEEL_FRACTION_PER_FRAME = 0.3f;  // how much of the remaining pixels the wheel moves
constexpr float MAX_TAP_MOVEMENT = 10.0f / 768;   // fraction of the screen's height
constexpr float PALM_EDGE_WIDTH = 0.02f;          // fraction of the screen's width; fingers there count as palms
constexpr float UNREPORTED_PINCH_GAP = -1;        // the gap of a pinch whose start has not been reported yet
constexpr vec2 OFF_SCREEN_OFFSET{-10000, -10000};

struct TouchEvent {
    enum class Type : std::uint8_t { Down, Move, Up } type;
    int finger;
    vec2 position;
};

struct TrackedFinger {
    Finger finger;
    Lease<Object> pressedObject;  // the object that the finger came down on
    bool isDown = false;
    // Nobody receives its events, because it belongs to a pinch, came down on the overlay, or came down outside of the
    // interface during a pinch.
    bool isIgnored = false;
    bool isDownOutsideInterface = false;  // whether the finger is down, and came down outside of the interface
    // The game receives none of its events, because it came down on the overlay or while an alert was open.
    bool isHiddenFromGame = false;
    bool hadEvent = false;           // in this frame
    bool waitsForNextFrame = false;  // its further events belong to the next frame
};

struct KeyState {
    bool wasPressed = false, isDown = false, wasReleased = false;
};

std::vector<TouchEvent> queuedEvents, frameEvents;
std::array<TrackedFinger, FINGER_COUNT> trackedFingers;
std::array<std::optional<SDL_FingerID>, FIRST_SIMULATED_FINGER> systemFingers;
std::optional<Pinch> currentPinch;
std::pair<int, int> pinchFingers;
KeyState backKey;
int queuedBackEvents = 0;  // simulated presses and releases that are still to come
int pointerFinger = 0;
vec2 pointerPosition{0};
bool wasPointerPressed = false, wasPointerReleased = false;
std::string nextTypedText, typedText;  // text for the next call of `Deliver`, and text of this frame
bool isAlertOpen = false;              // when the frame began
float wheelPixels = 0;                 // pixels still to scroll
float wheelPinchGap = 0;               // between the two fingers of the simulated pinch; 0 without one

void QueueTouch(TouchEvent::Type type, int finger, vec2 position) { queuedEvents.push_back({type, finger, position}); }

// ---- events of the system

/// Converts a position of the mouse in the window to screen pixels.
vec2 FromWindow(int x, int y) {
    int width = 1, height = 1;
    SDL_GetWindowSize(Renderer::Window(), &width, &height);
    return Screen::FromWindowFraction(float(x) / float(width), float(y) / float(height));
}

/// Queues an event of the touch screen. Numbers the fingers from 0: a finger that comes down gets the lowest free
/// number.
void HandleSystemFinger(const SDL_TouchFingerEvent& event, TouchEvent::Type type) {
    // `systemFingers[2]` is the system's ID of finger 2, or empty if the number 2 is free. For a new finger, search the
    // first empty entry, otherwise the entry with the finger's ID.
    const std::optional<SDL_FingerID> emptyEntry = std::nullopt, systemId = event.fingerId;
    const bool isNew = type == TouchEvent::Type::Down;
    const auto entry = std::find(systemFingers.begin(), systemFingers.end(), isNew ? emptyEntry : systemId);
    if (entry == systemFingers.end()) return;  // too many fingers, or this one was released by `ReleaseAllFingers`
    *entry = type == TouchEvent::Type::Up ? emptyEntry : systemId;
    const int fingerNumber = static_cast<int>(entry - systemFingers.begin());
    QueueTouch(type, fingerNumber, Screen::FromWindowFraction(event.x, event.y));
}

/// Notes that the back key has been pressed or released, and handles the few other keys that the game uses.
void HandleKey(SDL_Keycode key, bool isDown) {
    // The escape key of a keyboard is the back key of a phone.
    if (key == SDLK_ESCAPE || key == SDLK_AC_BACK) {
        backKey.wasPressed |= isDown && !backKey.isDown;
        backKey.wasReleased |= !isDown && backKey.isDown;
        backKey.isDown = isDown;
    }
    if (key == SDLK_F11 && isDown) Screen::ToggleFullScreen();
    // The system reports typed letters as text, but these two only as keys.
    if (key == SDLK_BACKSPACE && isDown) nextTypedText += '\b';
    if (key == SDLK_RETURN && isDown) nextTypedText += '\n';
}

/// Pauses the game while its window is minimised, or has lost the focus in full screen.
void HandleWindowEvent(const SDL_WindowEvent& window) {
    const bool isFullScreen = SDL_GetWindowFlags(SDL_GetWindowFromID(window.windowID)) & SDL_WINDOW_FULLSCREEN;
    switch (window.event) {
        case SDL_WINDOWEVENT_MINIMIZED:
            return Device::InBackground(true);
        case SDL_WINDOWEVENT_FOCUS_LOST:
            if (isFullScreen) Device::InBackground(true);
            return;
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_MAXIMIZED:
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            return Device::InBackground(false);
        default:
            return;
    }
}

void HandleSystemEvent(const SDL_Event& event) {
    switch (event.type) {
        case SDL_QUIT:
            return World::Quit();
        case SDL_WINDOWEVENT:
            return HandleWindowEvent(event.window);
        case SDL_AUDIODEVICEREMOVED:
            // 0: not the device in use
            if (event.adevice.which != 0 && !event.adevice.iscapture) Sound::HandleLostCard();
            return;
        case SDL_APP_DIDENTERBACKGROUND:
        case SDL_APP_DIDENTERFOREGROUND:
            return Device::InBackground(event.type == SDL_APP_DIDENTERBACKGROUND);
        case SDL_RENDER_DEVICE_RESET:
            return Renderer::MarkTexturesLost();
        case SDL_FINGERDOWN:
            return HandleSystemFinger(event.tfinger, TouchEvent::Type::Down);
        case SDL_FINGERMOTION:
            return HandleSystemFinger(event.tfinger, TouchEvent::Type::Move);
        case SDL_FINGERUP:
            return HandleSystemFinger(event.tfinger, TouchEvent::Type::Up);
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (event.button.button != SDL_BUTTON_LEFT) return;
            return QueueTouch(event.type == SDL_MOUSEBUTTONDOWN ? TouchEvent::Type::Down : TouchEvent::Type::Up, 0,
                              FromWindow(event.button.x, event.button.y));
        case SDL_MOUSEMOTION:
            return QueueTouch(TouchEvent::Type::Move, 0, FromWindow(event.motion.x, event.motion.y));
        case SDL_MOUSEWHEEL:
            return Input::TurnWheel(event.wheel.preciseY);
        case SDL_TEXTINPUT:
            nextTypedText += event.text.text;
            return;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            if (!event.key.repeat) HandleKey(event.key.keysym.sym, event.type == SDL_KEYDOWN);
            return;
        default:
            return;
    }
}

/// Spreads a turn of the mouse wheel over several frames. Scrolls the widget under the pointer, or zooms by a pinch of
/// two simulated fingers. Called in every frame.
void AdvanceWheel() {
    const bool isPinching = wheelPinchGap != 0;  // the distance between the simulated fingers
    if (wheelPixels == 0 && !isPinching) return;

    // Stop when nothing is left to scroll, or when the player touches something.
    const auto isPressByPlayer = [](const TouchEvent& event) {
        return event.finger < FIRST_SIMULATED_FINGER && event.type == TouchEvent::Type::Down;
    };
    const bool isDone = std::abs(wheelPixels) < 1;
    const bool isPlayerTouching =
        trackedFingers[pointerFinger].isDown || std::ranges::any_of(queuedEvents, isPressByPlayer);
    if (isDone || isPlayerTouching) {
        wheelPixels = wheelPinchGap = 0;
        if (isPinching) Input::EndPinch();
        return;
    }

    // Scroll the widget under the pointer, unless a pinch has begun.
    const float step = wheelPixels * WHEEL_FRACTION_PER_FRAME;
    const bool isScrolledByWidget =
        !isPinching && Input::widgets.scroll && Input::widgets.scroll(pointerPosition, step);
    if (isScrolledByWidget) {
        wheelPixels -= step;
        return;
    }

    // Zoom. The first frame of a pinch only puts the two fingers down.
    if (isPinching) {
        wheelPixels -= step;
        wheelPinchGap = std::max(wheelPinchGap + step, 1.0f);  // not 0, which means no pinch
    } else {
        wheelPinchGap = WHEEL_PINCH_START_GAP;
    }
    Input::PinchTo(pointerPosition, wheelPinchGap);
}

/// Releases all fingers, because the system does not tell a game in the background when they are lifted. They are
/// released far outside of the screen, so that they touch nothing.
void ReleaseAllFingers() {
    queuedEvents.clear();
    systemFingers = {};
    wheelPixels = wheelPinchGap = 0;
    for (int finger = 0; finger < FINGER_COUNT; ++finger)
        if (trackedFingers[finger].isDown)
            QueueTouch(TouchEvent::Type::Up, finger, trackedFingers[finger].finger.position + OFF_SCREEN_OFFSET);
}

// ---- events of this frame

/// Moves the events of this frame from `queuedEvents` to `frameEvents`. Each finger has at most two events in a frame:
/// first a movement, then one event of another type, such as `Up`. Its further events wait for the next frame.
void SelectFrameEvents() {
    frameEvents.clear();
    for (TrackedFinger& trackedFinger : trackedFingers)
        trackedFinger.hadEvent = trackedFinger.waitsForNextFrame = false;

    // Returns whether the event leaves the queue.
    const auto selectEvent = [](const TouchEvent& event) {
        TrackedFinger& trackedFinger = trackedFingers[event.finger];
        if (trackedFinger.waitsForNextFrame) return false;
        if (event.type == TouchEvent::Type::Move) {
            // Join the movement with an earlier one. An earlier event of this finger is always a movement, because
            // after any other event the finger waits for the next frame.
            const auto earlierMove = std::find_if(frameEvents.begin(), frameEvents.end(), [&](auto& earlierEvent) {
                return earlierEvent.finger == event.finger;
            });
            if (earlierMove != frameEvents.end())
                earlierMove->position = event.position;
            else
                frameEvents.push_back(event);
            return true;
        }

        trackedFinger.waitsForNextFrame = true;
        frameEvents.push_back(event);
        return true;
    };
    std::erase_if(queuedEvents, selectEvent);
}

// ---- delivery

/// Finds out which object and which point of the ground are under the finger.
void LocateInWorld(Finger& finger) {
    finger.object = nullptr;
    finger.ground = vec3(0);
    const Camera* camera = Camera::Main();
    if (!camera) return;
    finger.object = Contacts::Pick(*camera, finger.position).object;
    const Ray ray = camera->RayThrough(finger.position);
    if (ray.direction.y == 0) return;  // the ray never reaches the ground
    finger.ground = ray.origin - ray.direction * (ray.origin.y / ray.direction.y);
    finger.ground.y = 0;  // exactly, without a rounding error
}

/// Reports what a finger does: first to the game by an event, and then to the widgets of the interface.
void ReportFinger(TrackedFinger& trackedFinger, Event<const Finger&>& gameEvent,
                  void (*reportToWidgets)(const Finger&)) {
    if (trackedFinger.isIgnored) return;
    LocateInWorld(trackedFinger.finger);
    const Finger finger = trackedFinger.finger;              // a copy, so that all handlers receive the same values
    if (!trackedFinger.isHiddenFromGame) gameEvent(finger);  // an alert hides new touches from the game
    if (reportToWidgets) reportToWidgets(finger);
}

/// Returns whether a finger lies at the left or right edge of the screen, where players hold the device.
bool IsPalm(int finger) {
    const float x = trackedFingers[finger].finger.position.x / static_cast<float>(Screen::Width());
    return finger < FIRST_SIMULATED_FINGER && (x < PALM_EDGE_WIDTH || x > 1 - PALM_EDGE_WIDTH);
}

/// Returns whether the finger of this event is the pointer. The finger becomes the pointer if the old pointer is not
/// down, or if the finger comes down while the old pointer is a palm.
bool AssignPointer(const TouchEvent& event) {
    const bool replacesPalm = event.type == TouchEvent::Type::Down && IsPalm(pointerFinger);
    if (event.finger < FIRST_SIMULATED_FINGER && (replacesPalm || !trackedFingers[pointerFinger].isDown))
        pointerFinger = event.finger;
    return event.finger == pointerFinger;
}

/// Updates a finger, and reports the event to the game and to the widgets. Also detects taps on objects.
void DeliverTouch(const TouchEvent& event) {
    TrackedFinger& trackedFinger = trackedFingers[event.finger];
    Finger& finger = trackedFinger.finger;
    finger.index = event.finger;
    const bool isPointer = AssignPointer(event);
    if (isPointer && !Device::InBackground()) pointerPosition = event.position;
    if (event.type == TouchEvent::Type::Down) {
        if (trackedFinger.isDown) return;
        trackedFinger.isDown = trackedFinger.hadEvent = true;
        trackedFinger.isHiddenFromGame = isAlertOpen || Overlay::Covers(event.position);
        finger.position = finger.start = event.position;
        finger.movement = vec2(0);
        wasPointerPressed |= isPointer && !trackedFinger.isHiddenFromGame;
        ReportFinger(trackedFinger, Input::onFingerDown, /*reportToWidgets=*/nullptr);
        trackedFinger.pressedObject = Lease<Object>(finger.object);
        const bool isTakenByWidget = !trackedFinger.isIgnored && Input::widgets.press && Input::widgets.press(finger);
        if (isTakenByWidget) trackedFinger.isDownOutsideInterface = false;
        return;
    }
    if (!trackedFinger.isDown) return;
    finger.movement = event.position - finger.position;
    finger.position = event.position;
    if (event.type == TouchEvent::Type::Move) {
        if (finger.movement == vec2(0)) return;
        trackedFinger.hadEvent = true;
        return ReportFinger(trackedFinger, Input::onFingerMove, Input::widgets.move);
    }
    wasPointerReleased |= isPointer && !trackedFinger.isHiddenFromGame;
    ReportFinger(trackedFinger, Input::onFingerUp, Input::widgets.release);
    const float movedDistance = glm::distance(finger.start, finger.position) / static_cast<float>(Screen::Height());
    const bool isTap = trackedFinger.isDownOutsideInterface && !trackedFinger.isIgnored && !isAlertOpen &&
                       movedDistance <= MAX_TAP_MOVEMENT;
    // A tap also counts if the object has moved away from under the finger.
    if (isTap && trackedFinger.pressedObject) trackedFinger.pressedObject->Call("OnTap");
    trackedFinger.isDown = trackedFinger.isIgnored = trackedFinger.isDownOutsideInterface = false;
}

/// Starts a pinch when two fingers are down outside of the interface. These fingers then raise no events of their own,
/// not even when they are lifted. Palms at the edge of the screen do not count.
void StartPinchIfPossible() {
    const bool isPlayerPinching = currentPinch && pinchFingers.first < FIRST_SIMULATED_FINGER;
    // Find out which fingers come down outside of the interface in this frame. Only such fingers can pinch.
    for (const TouchEvent& event : frameEvents) {
        TrackedFinger& trackedFinger = trackedFingers[event.finger];
        // The mouse and the first finger have the same number. While one of them is down, a press of the other one is
        // ignored.
        if (event.type != TouchEvent::Type::Down || trackedFinger.isDown) continue;
        const bool isOnOverlay = Overlay::Covers(event.position);
        const bool isSimulated = event.finger >= FIRST_SIMULATED_FINGER;  // simulated fingers can also pinch on widgets
        const bool isOnWidget =
            !isSimulated && Input::widgets.hasWidgetAt && Input::widgets.hasWidgetAt(event.position);
        trackedFinger.isDownOutsideInterface = !isAlertOpen && !isOnOverlay && !isOnWidget;
        trackedFinger.finger.position = event.position;
        // While the player pinches with two fingers, a third one must not touch the game.
        const bool disturbsPinch = isPlayerPinching && trackedFinger.isDownOutsideInterface;
        trackedFinger.isIgnored = isOnOverlay || disturbsPinch;  // `Overlay::PassInput` handles touches of the overlay
    }
    if (currentPinch) return;
    // Start a pinch if there are two suitable fingers that are not lifted in this frame.
    const auto isBeingLifted = [](int finger) {
        return std::any_of(frameEvents.begin(), frameEvents.end(), [finger](const TouchEvent& event) {
            return event.finger == finger && event.type == TouchEvent::Type::Up;
        });
    };
    std::vector<int> suitableFingers;
    for (int i = 0; i < FINGER_COUNT; ++i)
        if (trackedFingers[i].isDownOutsideInterface && !isBeingLifted(i) && !IsPalm(i)) suitableFingers.push_back(i);
    if (suitableFingers.size() < 2) return;
    // The simulated fingers of the mouse wheel have the highest numbers. So if there are more than two fingers, the
    // last two pinch.
    pinchFingers = {suitableFingers[suitableFingers.size() - 2], suitableFingers.back()};
    for (const int finger : suitableFingers) trackedFingers[finger].isIgnored = true;  // also a third one
    currentPinch.emplace();
    currentPinch->gap = UNREPORTED_PINCH_GAP;
}

/// Reports whether the pinch has started, changed or ended in this frame.
void ReportPinch() {
    if (!currentPinch) return;
    const TrackedFinger &firstFinger = trackedFingers[pinchFingers.first],
                        &secondFinger = trackedFingers[pinchFingers.second];

    // Update the pinch.
    const bool hasJustStarted = currentPinch->gap == UNREPORTED_PINCH_GAP;
    const float gap = glm::distance(firstFinger.finger.position, secondFinger.finger.position);
    currentPinch->position = (firstFinger.finger.position + secondFinger.finger.position) * 0.5f;
    currentPinch->change = hasJustStarted ? 0 : gap - currentPinch->gap;
    currentPinch->gap = gap;
    const bool isFingerLifted = !firstFinger.isDown || !secondFinger.isDown;
    currentPinch->phase = hasJustStarted   ? Pinch::Phase::Started
                          : isFingerLifted ? Pinch::Phase::Ended
                                           : Pinch::Phase::Updated;

    // Report the pinch, unless nothing has changed.
    const Pinch reportedPinch = *currentPinch;
    if (reportedPinch.phase == Pinch::Phase::Ended) currentPinch.reset();
    const bool isUnchanged = reportedPinch.phase == Pinch::Phase::Updated && reportedPinch.change == 0;
    if (!isUnchanged) Input::onPinch(reportedPinch);
}
}  // namespace

void Input::Open(const HostEnvironment&) { Close(); }  // begins without handlers and input

/// Removes all handlers and forgets all input.
void Input::Close() {
    for (auto* event : {&onFingerDown, &onFingerMove, &onFingerStationary, &onFingerUp}) event->Clear();
    onPinch.Clear();
    widgets = {};
    queuedEvents.clear();
    trackedFingers = {};
    systemFingers = {};
    currentPinch.reset();
    backKey = {};
    queuedBackEvents = 0;
    nextTypedText = typedText = {};
    wasPointerPressed = wasPointerReleased = isAlertOpen = false;
    wheelPixels = wheelPinchGap = 0;
    pointerFinger = 0;
    pointerPosition = vec2(0);
}

/// Handles all input of a frame.
void Input::Deliver() {
    backKey.wasPressed = backKey.wasReleased = wasPointerPressed = wasPointerReleased = false;

    if (World::Current().Environment().hasWindow) {
        SDL_Event event;
        while (SDL_PollEvent(&event)) HandleSystemEvent(event);
        Screen::UpdateSize();
    }
    AdvanceWheel();
    if (Device::InBackground()) ReleaseAllFingers();

    // Deliver one simulated event of the back key.
    if (queuedBackEvents > 0) {
        const bool isPress = queuedBackEvents % 2 == 0;  // presses and releases alternate, and the last is a release
        --queuedBackEvents;
        HandleKey(SDLK_ESCAPE, isPress);
    }
    isAlertOpen = widgets.isAlertOpen && widgets.isAlertOpen();
    if (isAlertOpen && backKey.wasPressed) Alert::Decline();  // the back key means "no"

    SelectFrameEvents();
    StartPinchIfPossible();
    for (const TouchEvent& event : std::vector(frameEvents)) ::DeliverTouch(event);
    // Fingers that are down and have had no event are resting.
    for (TrackedFinger& trackedFinger : trackedFingers)
        if (trackedFinger.isDown && !trackedFinger.hadEvent) {
            trackedFinger.finger.movement = vec2(0);
            ReportFinger(trackedFinger, onFingerStationary, /*reportToWidgets=*/nullptr);
        }
    ReportPinch();

    typedText = std::exchange(nextTypedText, {});
    Overlay::PassInput(pointerPosition, trackedFingers[pointerFinger].isDown, typedText);
}

bool Input::PointerDown() { return wasPointerPressed; }
bool Input::PointerHeld() {
    return trackedFingers[pointerFinger].isDown && !trackedFingers[pointerFinger].isHiddenFromGame;
}
bool Input::PointerReleased() { return wasPointerReleased; }
vec2 Input::Pointer() { return pointerPosition; }
// While an alert is open, the back key only answers the alert.
bool Input::BackDown() { return backKey.wasPressed && !isAlertOpen; }
bool Input::BackReleased() { return backKey.wasReleased && !isAlertOpen; }
const std::string& Input::Typed() { return typedText; }

void Input::Press(vec2 position, int finger) { QueueTouch(TouchEvent::Type::Down, finger, position); }
void Input::Move(vec2 position, int finger) { QueueTouch(TouchEvent::Type::Move, finger, position); }
/// Lifts a finger where the last event has left it. That event may still be in the queue.
void Input::Release(int finger) {
    vec2 position = trackedFingers[finger].finger.position;
    for (const TouchEvent& event : queuedEvents)
        if (event.finger == finger) position = event.position;
    QueueTouch(TouchEvent::Type::Up, finger, position);
}

/// Moves the two simulated fingers to the left and right of this position. Puts them down if they are not down yet.
void Input::PinchTo(vec2 position, float gap) {
    const auto isQueuedStart = [](const TouchEvent& event) {
        return event.finger == FIRST_SIMULATED_FINGER && event.type == TouchEvent::Type::Down;
    };
    const bool isNewPinch = !trackedFingers[FIRST_SIMULATED_FINGER].isDown &&
                            std::none_of(queuedEvents.begin(), queuedEvents.end(), isQueuedStart);
    const TouchEvent::Type eventType = isNewPinch ? TouchEvent::Type::Down : TouchEvent::Type::Move;
    QueueTouch(eventType, FIRST_SIMULATED_FINGER, position + vec2(gap * -0.5f, 0));
    QueueTouch(eventType, FIRST_SIMULATED_FINGER + 1, position + vec2(gap * 0.5f, 0));
}

void Input::EndPinch() {
    Release(FIRST_SIMULATED_FINGER);
    Release(FIRST_SIMULATED_FINGER + 1);
}

void Input::TurnWheel(float notches) { wheelPixels += notches * WHEEL_PIXELS_PER_NOTCH; }

void Input::PressBack() { queuedBackEvents += 2; }

void Input::TypeText(std::string_view text) { nextTypedText += text; }
