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
    bool hasArrived = false;  // false if there is no network or no such server, or if the server has refused
    std::string text;
};

/// Posts a form over HTTPS. `onAnswered` is called exactly once, in a later frame.
void Post(Request request, std::function<void(const Answer&)> onAnswered);

/// Sets a function that answers all requests instead of a server, for tests. If there is neither such a function nor a
/// window, every request fails.
void SetTestServer(std::function<Answer(const Request&)> answerRequest);

}  // namespace Web
