#include "engine/device/Web.h"

#include <curl/curl.h>

#include <list>
#include <memory>
#include <thread>

#include "engine/World.h"
#include "engine/data/Log.h"
#include "engine/device/Device.h"
#include "engine/device/WebTransport.h"

namespace {
constexpr long SECONDS_TO_CONNECT = 15, SECONDS_IN_ALL = 60;
constexpr std::size_t LONGEST_ANSWER = 1 << 20;

struct Transfer {
    std::atomic<bool> cancelled = false, over = false;
    std::thread thread;
};
std::list<Transfer> transfers;
std::function<Web::Answer(const Web::Request&)> standIn;

bool IsThisMachine(const std::string& address) {
    return address.starts_with("http://127.0.0.1:") || address.starts_with("http://localhost:");
}

std::size_t Receive(const char* data, std::size_t size, std::size_t count, void* text) {
    std::string& answer = *static_cast<std::string*>(text);
    if (answer.size() + size * count > LONGEST_ANSWER) return 0;  // cancels the transfer
    answer.append(data, size * count);
    return size * count;
}

int GoOn(void* cancelled, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
    return *static_cast<const std::atomic<bool>*>(cancelled) ? 1 : 0;
}
}  // namespace

Web::Answer Web::Send(const Request& request, const std::atomic<bool>& cancelled) {
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl(curl_easy_init(), &curl_easy_cleanup);
    if (ready != CURLE_OK || !curl) return {};

    std::string body;
    const auto escaped = [&curl](const std::string& text) {
        char* escape = curl_easy_escape(curl.get(), text.data(), static_cast<int>(text.size()));
        std::string safe = escape ? escape : "";
        curl_free(escape);
        return safe;
    };
    for (const auto& [name, value] : request.form)
        body += (body.empty() ? "" : "&") + escaped(name) + "=" + escaped(value);

    Answer answer;
    curl_easy_setopt(curl.get(), CURLOPT_URL, request.address.c_str());
    curl_easy_setopt(curl.get(), CURLOPT_PROTOCOLS_STR, IsThisMachine(request.address) ? "http" : "https");
    curl_easy_setopt(curl.get(), CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
    curl_easy_setopt(curl.get(), CURLOPT_POSTFIELDS, body.c_str());
    curl_easy_setopt(curl.get(), CURLOPT_FAILONERROR, 1L);
    curl_easy_setopt(curl.get(), CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl.get(), CURLOPT_CONNECTTIMEOUT, SECONDS_TO_CONNECT);
    curl_easy_setopt(curl.get(), CURLOPT_TIMEOUT, SECONDS_IN_ALL);
    curl_easy_setopt(curl.get(), CURLOPT_WRITEFUNCTION, &Receive);
    curl_easy_setopt(curl.get(), CURLOPT_WRITEDATA, &answer.text);
    curl_easy_setopt(curl.get(), CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(curl.get(), CURLOPT_XFERINFOFUNCTION, &GoOn);
    curl_easy_setopt(curl.get(), CURLOPT_XFERINFODATA, &cancelled);
    answer.arrived = curl_easy_perform(curl.get()) == CURLE_OK;
    if (!answer.arrived) answer.text.clear();
    return answer;
}

void Web::Post(Request request, std::function<void(const Answer&)> then) {
    if (!then) then = [](const Answer&) {};
    if (standIn || !World::Current().Around().window) {
        Answer answer = standIn ? standIn(request) : Answer();
        Device::Tell([then = std::move(then), answer = std::move(answer)] { then(answer); });
        return;
    }
    transfers.remove_if([](Transfer& transfer) {
        const bool over = transfer.over;  // read only once, because the thread may finish at any moment
        if (over) transfer.thread.join();
        return over;
    });
    Transfer& transfer = transfers.emplace_back();
    transfer.thread = std::thread([&transfer, request = std::move(request), then = std::move(then)] {
        Answer answer = Send(request, transfer.cancelled);
        if (!transfer.cancelled) Device::Tell([then, answer = std::move(answer)] { then(answer); });
        transfer.over = true;
    });
}

void Web::Answerer(std::function<Answer(const Request&)> answerer) { standIn = std::move(answerer); }

void Web::Close() {
    for (Transfer& transfer : transfers) transfer.cancelled = true;
    for (Transfer& transfer : transfers) transfer.thread.join();
    transfers.clear();
    standIn = nullptr;
}
