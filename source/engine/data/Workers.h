#pragma once

#include <functional>
#include <future>
#include <memory>
#include <type_traits>
#include <utility>

/// Threads that read and decode files beside the game. What they run must not touch the game, its log neither.
namespace Workers {

/// Older work goes first.
void Add(std::function<void()> work);

/// The same for work that answers something, or throws.
template <class Work>
std::future<std::invoke_result_t<Work>> Ask(Work work) {
    auto task = std::make_shared<std::packaged_task<std::invoke_result_t<Work>()>>(std::move(work));
    auto answer = task->get_future();
    Add([task] { (*task)(); });
    return answer;
}

}  // namespace Workers
