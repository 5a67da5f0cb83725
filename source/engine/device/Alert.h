#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// Questions in front of everything. Showing one returns at once; its answer comes with the news of a later frame.
/// They are shown one after the other, and while one is up neither touches nor the back key, which says no, reach the
/// game.
///
///     Alert::Show("Quit Game", "Would you like to quit the game?", {{"YES", [] { World::Quit(); }}, {"NO"}});
namespace Alert {

/// How a button looks. By its place the first of two says yes, and the last says no.
enum class Look { ByPlace, Yes, No, Other };
struct Button {
    std::string text;
    std::function<void()> pressed;  // may be left out: the button then only closes the alert
    Look look = Look::ByPlace;
};
void Show(std::string title, std::string message, std::vector<Button> buttons);

/// What the engine itself has to say to the player, in their language if the game translates it.
void Notice(const std::string& title, const std::string& message);
void Translator(std::function<std::string(const std::string&)> translate);

/// Is one up or waiting?
bool IsUp();
struct Question {
    std::string title, message;
    std::vector<std::string> buttons;
};
/// Those that have no answer yet; the first is the one on the screen.
std::vector<Question> Open();
/// Presses a button of the one on the screen; false if it has no such button.
bool Press(std::string_view button);
/// What the back key does: presses the button that says no, or the last one if none does.
void Decline();

/// Forgets them all.
void Close();

/// How many have been shown since the start.
std::size_t Shown();
/// Has one been shown since the given count whose title or message contains the text?
bool WasShown(std::string_view text, std::size_t since = 0);

}  // namespace Alert
