#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/data/Space.h"
#include "engine/scene/Event.h"
#include "engine/scene/Object.h"

struct Surroundings;

/// A finger, or the mouse, on the screen. Places are screen pixels from the lower left corner.
struct Finger {
    int index = 0;
    vec2 position{0};
    vec2 start{0};
    vec2 movement{0};    // since the last frame
    Ref<Object> object;  // what the main camera shows there in front that has a collider, or none
    vec3 ground{0};      // the place of the ground there, at height 0 whatever stands on it
};

struct Pinch {
    enum class Phase { Started, Updated, Ended };
    Phase phase = Phase::Started;
    vec2 position{0};  // the middle between the fingers
    float gap = 0;     // pixels between them
    float change = 0;  // of the gap, since the last frame
};

/// Touches and keys. A touch goes first to whoever listens here, then to the widgets, and only then comes the next
/// touch. Fingers of a pinch send no finger events. A finger that comes and goes within one frame goes in the next.
/// When the game goes to the background, every finger leaves the screen over its edge.
/// An object of the ground that is tapped is called by name: "OnTap".
namespace Input {

void Open(const Surroundings& surroundings);
void Close();
/// Step 2 of a frame: takes what has come in and tells everybody.
void Deliver();

extern Event<const Finger&> onFingerDown;
extern Event<const Finger&> onFingerMove;
extern Event<const Finger&> onFingerStationary;
extern Event<const Finger&> onFingerUp;
extern Event<const Pinch&> onPinch;

/// How the interface hears of touches; the interface kit fills this in.
struct Widgets {
    /// Whether something of the interface lies there. A finger that lands on it takes no part in a pinch.
    bool (*cover)(vec2 position) = nullptr;
    /// Whether something took it: the game may have put it there only when it heard of the finger.
    bool (*press)(const Finger&) = nullptr;
    void (*move)(const Finger&) = nullptr;
    void (*release)(const Finger&) = nullptr;
    /// The mouse's wheel turns there. Whether something of the interface took it; else it makes a pinch.
    bool (*scroll)(vec2 position, float pixels) = nullptr;
    /// Whether an alert waits for its answer: then touches reach nobody but the interface, and the back key nobody.
    bool (*isModal)() = nullptr;
};
extern Widgets widgets;

// ---- the state of this frame
/// The first finger that is no palm at the edge, or the mouse's main button.
bool PointerDown();  // went down in this frame
bool PointerHeld();
bool PointerReleased();  // went up in this frame
vec2 Pointer();          // where it is or was last
bool BackDown();         // the back key went down in this frame
bool BackReleased();
/// What was typed since the last frame; "\b" takes a letter away, "\n" ends. For developers only.
const std::string& Typed();

// ---- touching from the program, for tests, scenarios and demonstrations; delivered with the next frame
void Press(vec2 position, int finger = 0);
void Move(vec2 position, int finger = 0);
void Release(int finger = 0);
/// Two fingers around a point; the first call begins the pinch, `EndPinch` ends it.
void PinchTo(vec2 position, float gap);
void EndPinch();
/// Turns the mouse's wheel, away from the hand if positive.
void Turn(float notches);
/// Presses the back key and lets go of it.
void Back();
void Type(std::string_view text);

}  // namespace Input
