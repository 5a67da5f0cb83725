#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

/// Sends forms to servers without holding anything up.
namespace Web {

struct Request {
    std::string address;
    std::vector<std::pair<std::string, std::string>> form;  // sent in this order
};
struct Answer {
    bool arrived = false;  // false: no network, no such server, or the server refused
    std::string text;
};

/// Posts a form over HTTPS; the answer comes with the news of a later frame, exactly once.
void Post(Request request, std::function<void(const Answer&)> then);

/// Tests answer in the server's place. Without a window nothing else ever answers.
void Answerer(std::function<Answer(const Request&)> answerer);

}  // namespace Web
