#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

/// Sends forms to servers. The game continues while it waits for the answers.
namespace Web {

struct Request {
    std::string address;
    std::vector<std::pair<std::string, std::string>> form;  // names and values of the fields, in the order of sending
};
struct Answer {
    bool hasArrived = false;  // false after any failure: no network, no such server, an error such as 404
    std::string text;
};

/// Posts a form over HTTPS. `onAnswered` is called once, in a later frame, unless the game ends first.
void Post(Request request, std::function<void(const Answer&)> onAnswered);

/// Sets a function that answers all requests instead of a server, for tests. In tests without such a function, all
/// requests fail.
void SetTestServer(std::function<Answer(const Request&)> answerRequest);

}  // namespace Web
