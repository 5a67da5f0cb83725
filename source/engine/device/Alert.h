#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// Shows dialogs in front of everything else. `Show` returns at once, and the callback of the pressed button is called
/// in a later frame. Alerts are shown one after the other. While one is open, the game receives neither touches nor the
/// back key. The back key then presses the button that says no.
///
///     Alert::Show("Quit Game", "Would you like to quit the game?", {{"YES", [] { World::Quit(); }}, {"NO"}});
namespace Alert {

/// Whether a button looks like a yes or a no. `ByOrder` decides by the position of the button: a single button looks
/// like a yes, the last one of several like a no, and the first one of two like a yes.
enum class Look { ByOrder, Yes, No, Other };
struct Button {
    std::string text;
    std::function<void()> onPressed;  // optional; without it the button only closes the alert
    Look look = Look::ByOrder;
};
void Show(std::string title, std::string message, std::vector<Button> buttons);

/// Shows a message with an OK button. Title and message are translated if `SetTranslator` has been called.
void ShowMessage(const std::string& title, const std::string& message);
/// Sets the function that translates the texts of `ShowMessage`.
void SetTranslator(std::function<std::string(const std::string&)> translate);

/// Returns whether an alert is on the screen or waiting for its turn.
bool IsOpen();
/// The texts of an alert.
struct Content {
    std::string title, message;
    std::vector<std::string> buttons;
};
/// Returns the texts of all alerts that the player has not answered yet. The first one is on the screen.
std::vector<Content> Unanswered();
/// Presses the button with this text in the alert on the screen. Returns false if there is no such button.
bool Press(std::string_view buttonText);
/// Presses the button that looks like a no, or the last one if there is none. Called for the back key.
void Decline();

/// Discards all alerts.
void Close();

/// Returns how many alerts have been shown since the start of the game.
std::size_t ShownCount();
/// Returns whether an alert with this text in its title or message has been shown. Leaves out the first `ignoredCount`
/// alerts since the start of the game.
bool WasShown(std::string_view text, std::size_t ignoredCount = 0);

}  // namespace Alert
