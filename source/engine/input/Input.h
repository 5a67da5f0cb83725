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
    vec2 movement{0};    // since the last frame
    Ref<Object> object;  // the frontmost object with a collider that the main camera shows at this position, or null
    vec3 ground{0};      // the point of the ground at this position; its height is 0
};

struct Pinch {
    enum class Phase { Started, Updated, Ended };
    Phase phase = Phase::Started;
    vec2 position{0};  // the middle between the fingers
    float gap = 0;     // the distance between the fingers, in pixels
    float change = 0;  // of the gap, since the last frame
};

/// Handles touches and keys. Each touch first raises the events below and then goes to the widgets of the interface,
/// before the next touch is handled. Fingers of a pinch raise no finger events. If a finger comes down and is lifted
/// within one frame, it counts as lifted in the next frame. When the game goes to the background, all fingers are
/// released far outside of the screen. When an object on the ground is tapped, its operation "OnTap" is called by name.
namespace Input {

void Open(const HostEnvironment& environment);
void Close();
/// Step 2 of a frame: reads the events of the system and delivers touches and keys.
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
    /// Called when a finger comes down. Returns whether a widget has taken the touch. That widget may have been created
    /// by a handler of `onFingerDown` just before.
    bool (*press)(const Finger&) = nullptr;
    void (*move)(const Finger&) = nullptr;
    void (*release)(const Finger&) = nullptr;
    /// Called when the mouse wheel turns. Returns whether a widget has scrolled. If not, the wheel simulates a pinch.
    bool (*scroll)(vec2 position, float pixels) = nullptr;
    /// Returns whether an alert is waiting for its answer. In that case only the interface receives touches, and the
    /// back key declines the alert.
    bool (*isAlertOpen)() = nullptr;
};
extern Widgets widgets;

// ---- the state of this frame
/// The pointer is the first finger that is not a palm at the edge, or the mouse's main button.
bool PointerDown();  // went down in this frame
bool PointerHeld();
bool PointerReleased();  // went up in this frame
vec2 Pointer();          // its current or last position
bool BackDown();         // the back key went down in this frame
bool BackReleased();
/// Returns the text that was typed since the last frame. "\b" is the backspace key, "\n" the enter key. For developers
/// only.
const std::string& Typed();

// ---- simulated input for tests, scenarios and demonstrations. It is delivered in the next frame
void Press(vec2 position, int finger = 0);
void Move(vec2 position, int finger = 0);
void Release(int finger = 0);
/// Places two fingers around a point. The first call begins a pinch, and `EndPinch` ends it.
void PinchTo(vec2 position, float gap);
void EndPinch();
/// Turns the mouse wheel. Positive numbers turn it away from the user.
void TurnWheel(float notches);
/// Presses and releases the back key.
void PressBack();
void TypeText(std::string_view text);

}  // namespace Input
