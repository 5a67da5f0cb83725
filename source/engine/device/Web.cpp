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
constexpr long WEB_CONNECT_TIMEOUT_SECONDS = 15, WEB_TOTAL_TIMEOUT_SECONDS = 60;
constexpr std::size_t MAX_ANSWER_BYTES = 1 << 20;

struct Transfer {
    std::atomic<bool> cancelled = false, isFinished = false;
    std::thread thread;
};
std::list<Transfer> transfers;
std::function<Web::Answer(const Web::Request&)> testServer;

bool IsLocalServer(const std::string& address) {
    return address.starts_with("http://127.0.0.1:") || address.starts_with("http://localhost:");
}

/// Called by curl for each part of the answer.
std::size_t AppendReceived(const char* data, std::size_t size, std::size_t count, void* answerText) {
    std::string& answer = *static_cast<std::string*>(answerText);
    if (answer.size() + size * count > MAX_ANSWER_BYTES) return 0;  // cancels the transfer
    answer.append(data, size * count);
    return size * count;
}

/// Called by curl again and again. Anything but 0 cancels the transfer.
int CancelIfRequested(void* cancelled, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
    return *static_cast<const std::atomic<bool>*>(cancelled) ? 1 : 0;
}
}  // namespace

/// Posts the form with the curl library and waits for the answer. Stops soon after `cancelled` becomes true.
Web::Answer Web::Send(const Request& request, const std::atomic<bool>& cancelled) {
    static const CURLcode curlState = curl_global_init(CURL_GLOBAL_DEFAULT);
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl(curl_easy_init(), &curl_easy_cleanup);
    if (curlState != CURLE_OK || !curl) return {};

    // The text of the form: "name=value&name=value".
    std::string body;
    const auto urlEncoded = [&curl](const std::string& text) {
        char* encoded = curl_easy_escape(curl.get(), text.data(), static_cast<int>(text.size()));
        std::string copy = encoded ? encoded : "";
        curl_free(encoded);
        return copy;
    };
    for (const auto& [name, value] : request.form)
        body += (body.empty() ? "" : "&") + urlEncoded(name) + "=" + urlEncoded(value);

    Answer answer;
    curl_easy_setopt(curl.get(), CURLOPT_URL, request.address.c_str());
    // Only a server on this computer may be reached without encryption.
    curl_easy_setopt(curl.get(), CURLOPT_PROTOCOLS_STR, IsLocalServer(request.address) ? "http" : "https");
    curl_easy_setopt(curl.get(), CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
    curl_easy_setopt(curl.get(), CURLOPT_POSTFIELDS, body.c_str());
    curl_easy_setopt(curl.get(), CURLOPT_FAILONERROR, 1L);  // an HTTP error such as 404 counts as no answer
    curl_easy_setopt(curl.get(), CURLOPT_NOSIGNAL, 1L);     // because this runs on a thread of its own
    curl_easy_setopt(curl.get(), CURLOPT_CONNECTTIMEOUT, WEB_CONNECT_TIMEOUT_SECONDS);
    curl_easy_setopt(curl.get(), CURLOPT_TIMEOUT, WEB_TOTAL_TIMEOUT_SECONDS);
    curl_easy_setopt(curl.get(), CURLOPT_WRITEFUNCTION, &AppendReceived);
    curl_easy_setopt(curl.get(), CURLOPT_WRITEDATA, &answer.text);
    curl_easy_setopt(curl.get(), CURLOPT_NOPROGRESS, 0L);  // otherwise curl would not call `CancelIfRequested`
    curl_easy_setopt(curl.get(), CURLOPT_XFERINFOFUNCTION, &CancelIfRequested);
    curl_easy_setopt(curl.get(), CURLOPT_XFERINFODATA, &cancelled);
    answer.hasArrived = curl_easy_perform(curl.get()) == CURLE_OK;
    if (!answer.hasArrived) answer.text.clear();
    return answer;
}

/// Sends the request on a thread of its own, and calls `onAnswered` in a later frame. Tests, which have no window,
/// never reach a real server.
void Web::Post(Request request, std::function<void(const Answer&)> onAnswered) {
    if (!onAnswered) onAnswered = [](const Answer&) {};
    if (testServer || !World::Current().Environment().hasWindow) {
        Answer answer = testServer ? testServer(request) : Answer();
        Device::RunOnMainThread(
            [onAnswered = std::move(onAnswered), answer = std::move(answer)] { onAnswered(answer); });
        return;
    }

    // Remove earlier transfers that have finished.
    transfers.remove_if([](Transfer& transfer) {
        const bool isFinished = transfer.isFinished;  // read only once, because the thread may finish at any moment
        if (isFinished) transfer.thread.join();
        return isFinished;
    });

    Transfer& transfer = transfers.emplace_back();
    transfer.thread = std::thread([&transfer, request = std::move(request), onAnswered = std::move(onAnswered)] {
        Answer answer = Send(request, transfer.cancelled);
        if (!transfer.cancelled)
            Device::RunOnMainThread([onAnswered, answer = std::move(answer)] { onAnswered(answer); });
        transfer.isFinished = true;
    });
}

void Web::SetTestServer(std::function<Answer(const Request&)> answerRequest) { testServer = std::move(answerRequest); }

/// Cancels all requests and waits for their threads.
void Web::Close() {
    for (Transfer& transfer : transfers) transfer.cancelled = true;
    for (Transfer& transfer : transfers) transfer.thread.join();
    transfers.clear();
    testServer = nullptr;
}
