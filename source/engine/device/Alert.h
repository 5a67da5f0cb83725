#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// Shows dialogs in front of everything else, one after the other. `Show` returns at once, and the callback of the
/// pressed button is called in a later frame. While an alert is open, the game receives no touches, and the back key
/// calls `Decline`.
///
///     Alert::Show("Quit Game", "Would you like to quit the game?", {{"YES", [] { World::Quit(); }}, {"NO"}});
namespace Alert {

/// The meaning of a button, which decides its color. With `ByOrder`, the meaning depends on the number of buttons: a
/// single button is `Yes`, and two buttons are `Yes` and `No`. Of three or more, the last is `No`, the others are
/// `Other`.
enum class Look { ByOrder, Yes, No, Other };
struct Button {
    std::string text;
    std::function<void()> onPressed;  // if empty, the button only closes the alert
    Look look = Look::ByOrder;
};
void Show(std::string title, std::string message, std::vector<Button> buttons);

/// Shows a message with an OK button. All texts are translated if `SetTranslator` has been called.
void ShowMessage(const std::string& title, const std::string& message);
/// Sets the function that translates the texts of `ShowMessage`. Without such a function, they are not translated.
void SetTranslator(std::function<std::string(const std::string&)> translate);

/// Returns whether an alert is on the screen or waiting for its turn.
bool IsOpen();
/// The texts of one alert.
struct Content {
    std::string title, message;
    std::vector<std::string> buttons;
};
/// Returns the texts of all alerts that the player has not answered yet. The first one is on the screen.
std::vector<Content> Unanswered();
/// Presses the button with this text in the alert on the screen. Returns false if there is no such button.
bool Press(std::string_view buttonText);
/// Presses the button that means `No`, or the last button if there is none. The back key does this.
void Decline();

/// Forgets all alerts without calling their callbacks. Called when the game ends.
void Close();

/// Returns how many alerts have been shown since the start of the game.
std::size_t ShownCount();
/// Whether an alert with this text in its title or message has been shown. If `sinceCount` is an earlier result of
/// `ShownCount`, only newer alerts count.
bool WasShown(std::string_view text, std::size_t sinceCount = 0);

}  // namespace Alert
