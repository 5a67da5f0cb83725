#pragma once

#include <functional>
#include <future>
#include <memory>
#include <type_traits>
#include <utility>

/// Threads that read and decode files in the background. Their work must not use anything of the game, not even its
/// log.
namespace Workers {

/// Adds work to the queue. Work is started in the order in which it was added.
void Add(std::function<void()> work);

/// Adds work that returns a value or throws. The future receives the result.
template <class Work>
std::future<std::invoke_result_t<Work>> Submit(Work work) {
    auto task = std::make_shared<std::packaged_task<std::invoke_result_t<Work>()>>(std::move(work));
    auto result = task->get_future();
    Add([task] { (*task)(); });
    return result;
}

}  // namespace Workers
