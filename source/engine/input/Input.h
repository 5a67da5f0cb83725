#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/data/Space.h"
#include "engine/scene/Event.h"
#include "engine/scene/Object.h"

struct HostEnvironment;

/// A finger, or the mouse, on the screen. Positions are screen pixels from the lower left corner.
struct Finger {
    int index = 0;
    vec2 position{0};
    vec2 start{0};       // where the finger came down
    vec2 movement{0};    // how far the finger has moved since the last frame, in pixels
    Ref<Object> object;  // what the finger touches in the game world: the object in front at this position, or null
    vec3 ground{0};      // the point of the ground under the finger; its height is 0
};

/// Two fingers that move apart or together.
struct Pinch {
    enum class Phase { Started, Updated, Ended };
    Phase phase = Phase::Started;
    vec2 position{0};  // the middle between the fingers
    float gap = 0;     // the distance between the fingers, in pixels
    float change = 0;  // by how many pixels the gap has grown since the last frame; negative if it has shrunk
};

/// Handles touches and keys. Each touch is passed to the game first, through the events below, and then to the widgets
/// of the interface. If the player taps an object in the game world, the function `OnTap` of the object's behaviours is
/// called.
///
/// When two fingers pinch, only `onPinch` is raised for them. `onFingerMove` and `onFingerUp` are not raised for these
/// fingers, even if one of them stays down after the pinch.
///
/// If a finger comes down and is lifted within one frame, `onFingerUp` is raised in the next frame.
///
/// When the game goes to the background, all fingers are treated as lifted, at a position far outside of the screen.
namespace Input {

void Open(const HostEnvironment& environment);
void Close();
/// Reads touches and keys from the system, and passes them to the game and its interface. Called once a frame.
void Deliver();

extern Event<const Finger&> onFingerDown;
extern Event<const Finger&> onFingerMove;
extern Event<const Finger&> onFingerStationary;
extern Event<const Finger&> onFingerUp;
extern Event<const Pinch&> onPinch;

/// The callbacks through which the interface receives touches. `UITouch::ConnectToInput` sets them.
struct Widgets {
    /// Returns whether a widget lies at this position. A finger that comes down on a widget takes no part in a pinch.
    bool (*hasWidgetAt)(vec2 position) = nullptr;
    /// Tells the widgets that a finger has come down. Returns whether a widget has taken the touch. Called after the
    /// handlers of `onFingerDown`, because they may have created new widgets.
    bool (*press)(const Finger&) = nullptr;
    void (*move)(const Finger&) = nullptr;
    void (*release)(const Finger&) = nullptr;
    /// Scrolls the content under the mouse when the wheel turns. `pixels` is positive if the wheel is turned away from
    /// the user. Returns false if the interface does not use the wheel here. The wheel then simulates a pinch.
    bool (*scroll)(vec2 position, float pixels) = nullptr;
    /// Returns whether a dialog of `Alert` is open. While it is open, the game receives no new touches, and the back
    /// key calls `Alert::Decline`.
    bool (*isAlertOpen)() = nullptr;
};
extern Widgets widgets;

// ---- the state of this frame
/// Returns whether the pointer was pressed in this frame. The pointer is the mouse or the first finger on the screen.
/// If that finger lies at the left or right edge, where players hold the device, the next finger becomes the pointer.
///
/// `PointerDown`, `PointerHeld` and `PointerReleased` ignore touches that began while a dialog of `Alert` was open.
bool PointerDown();
bool PointerHeld();
/// Returns whether the pointer, which is the mouse or the first finger, was lifted in this frame.
bool PointerReleased();
/// Returns the position of the mouse or of the first finger, in screen pixels from the lower left corner. After the
/// finger has been lifted, returns its last position.
vec2 Pointer();
/// Returns whether the back key was pressed in this frame. Always false while a dialog of `Alert` is open, because the
/// key then declines that dialog.
bool BackDown();
bool BackReleased();
/// Returns the text that was typed since the last frame. "\b" is the backspace key, "\n" the enter key. Only the tools
/// for developers read it.
const std::string& Typed();

// ---- simulated input for tests, scenarios and demonstrations. It is delivered in the next frame
void Press(vec2 position, int finger = 0);
void Move(vec2 position, int finger = 0);
void Release(int finger = 0);
/// Simulates two fingers, `gap` pixels apart, with `position` in the middle between them. The first call begins a
/// pinch, and `EndPinch` ends it.
void PinchTo(vec2 position, float gap);
void EndPinch();
/// Simulates a turn of the mouse wheel. Positive numbers turn it away from the user.
void TurnWheel(float notches);
/// Simulates a press of the back key that lasts one frame.
void PressBack();
void TypeText(std::string_view text);

}  // namespace Input
