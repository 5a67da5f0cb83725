#pragma once

#include <functional>
#include <future>
#include <memory>
#include <type_traits>
#include <utility>

/// Threads that read and decode files in the background. The functions that they run must not use any other part of the
/// game, not even its log.
namespace Workers {

/// Adds a function to the queue. Functions are started in the order in which they were added.
void Add(std::function<void()> work);

/// Adds a function that returns a value or throws. The future receives the result.
template <class Work>
std::future<std::invoke_result_t<Work>> Submit(Work work) {
    auto task = std::make_shared<std::packaged_task<std::invoke_result_t<Work>()>>(std::move(work));
    auto result = task->get_future();
    Add([task] { (*task)(); });
    return result;
}

}  // namespace Workers
