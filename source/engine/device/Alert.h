#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// Dialogs in front of everything else. `Show` returns at once, and the callback of the pressed button is called in a
/// later frame. Alerts are shown one after the other. While one is open, the game receives neither touches nor the back
/// key. The back key then presses the button that says no.
///
///     Alert::Show("Quit Game", "Would you like to quit the game?", {{"YES", [] { World::Quit(); }}, {"NO"}});
namespace Alert {

/// The look of a button. With `ByOrder` it depends on the order: a single button says yes. Of several buttons the last
/// one says no. The first one says yes if there are only two.
enum class Look { ByOrder, Yes, No, Other };
struct Button {
    std::string text;
    std::function<void()> onPressed;  // optional; without it the button only closes the alert
    Look look = Look::ByOrder;
};
void Show(std::string title, std::string message, std::vector<Button> buttons);

/// Shows a message of the engine with an OK button. It is translated if the game has set a translator.
void ShowMessage(const std::string& title, const std::string& message);
void SetTranslator(std::function<std::string(const std::string&)> translate);

/// Returns whether an alert is open or waiting.
bool IsOpen();
struct Content {
    std::string title, message;
    std::vector<std::string> buttons;
};
/// Returns all alerts that have no answer yet. The first one is on the screen.
std::vector<Content> Unanswered();
/// Presses a button of the alert on the screen. Returns false if it has no such button.
bool Press(std::string_view buttonText);
/// Presses the button that says no, or the last one if none does. Called for the back key.
void Decline();

/// Discards all alerts.
void Close();

/// Returns how many alerts have been shown since the start.
std::size_t ShownCount();
/// Returns whether an alert with this text in its title or message has been shown since `ShownCount` returned
/// `ignoredCount`.
bool WasShown(std::string_view text, std::size_t ignoredCount = 0);

}  // namespace Alert
