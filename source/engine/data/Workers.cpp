/*
 * Runs queued functions on a few shared threads, which start with the first added function and
 * take work from the front of one queue under a mutex.
 */
#include "engine/data/Workers.h"

#include <SDL.h>

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

namespace {
constexpr unsigned MAX_WORKERS = 4;

class ThreadPool {
public:
    static ThreadPool& Get() {
        static ThreadPool pool;
        return pool;
    }
    void Add(std::function<void()> work) {
        {
            const std::lock_guard lock(mutex_);
            queue_.push_back(std::move(work));
        }
        workAdded_.notify_one();
    }

private:
    ThreadPool() {
        // An unknown processor count is reported as 0 and still gives one thread; 6 gives 3, and
        // 16 gives 4.
        const unsigned count = std::clamp(std::thread::hardware_concurrency() / 2, 1u, MAX_WORKERS);
        for (unsigned i = 0; i < count; ++i) threads_.emplace_back([this](const std::stop_token& stop) { Run(stop); });
    }
    void Run(const std::stop_token& stop) {
        std::unique_lock lock(mutex_);
        // After a stop request, this stays true until the queue is empty, so work that was already
        // added still runs.
        while (workAdded_.wait(lock, stop, [this] { return !queue_.empty(); })) {
            std::function<void()> work = std::move(queue_.front());
            queue_.pop_front();
            lock.unlock();
            work();
            work = nullptr;    // frees the data of the function, which may be large
            SDL_TLSCleanup();  // frees SDL's data of this thread, such as its last error
            lock.lock();
        }
    }

    std::mutex mutex_;
    std::condition_variable_any workAdded_;
    std::deque<std::function<void()>> queue_;
    // Must stay the last member: it is destroyed first, which stops and joins the threads while
    // the members they use still exist.
    std::vector<std::jthread> threads_;
};
}  // namespace

void Workers::Add(std::function<void()> work) { ThreadPool::Get().Add(std::move(work)); }
