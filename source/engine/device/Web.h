#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

/// Sends forms to servers. Frames do not wait for the answers.
namespace Web {

struct Request {
    std::string address;
    std::vector<std::pair<std::string, std::string>> form;  // sent in this order
};
struct Answer {
    bool arrived = false;  // false if there is no network or no such server, or if the server has refused
    std::string text;
};

/// Posts a form over HTTPS. `then` is called exactly once, in a later frame.
void Post(Request request, std::function<void(const Answer&)> then);

/// Sets a function that answers in the server's place, for tests. Without it and without a window every request fails.
void Answerer(std::function<Answer(const Request&)> answerer);

}  // namespace Web
