#pragma once

#include <functional>
#include <future>
#include <memory>
#include <type_traits>
#include <utility>

/// Runs functions on threads in the background, for example to read and decode files. These functions must not use
/// anything that the game may change at the same time, not even the log.
namespace Workers {

/// Adds a function to the queue. Functions are started in the order in which they were added.
void Add(std::function<void()> work);

/// Adds a function whose result is needed. The returned future receives the function's return value or exception.
template <class Work>
std::future<std::invoke_result_t<Work>> Submit(Work work) {
    auto task = std::make_shared<std::packaged_task<std::invoke_result_t<Work>()>>(std::move(work));
    auto result = task->get_future();
    Add([task] { (*task)(); });
    return result;
}

}  // namespace Workers
