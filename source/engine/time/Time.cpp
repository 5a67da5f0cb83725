/*
 * Keeps the game's time in one shared set of clocks, which `Clock` writes and `Time` reads.
 * `Clock::Open` resets them, then `Clock::Advance` moves them once per frame, so that the times
 * and deltas read during a frame stay the same. Game time is real time multiplied by the scale.
 * The calendar either reads the system's clock or adds the real time since the start to a fixed
 * date.
 */
#include "engine/time/Time.h"

#include <algorithm>
#include <chrono>
#include <ctime>

#include "engine/time/Clock.h"

namespace {
using SteadyClock = std::chrono::steady_clock;

constexpr float MAX_FRAME_SECONDS = 0.1f;

struct Clocks {
    // Sums are kept as doubles, because adding small frame times to a large float would lose
    // precision. `Time::Now` and `Time::RealNow` round only the result.
    double now = 0, realNow = 0;
    float delta = 0, realDelta = 0;
    float scale = 1;
    std::uint64_t frame = 0;
    SteadyClock::time_point frameStart;
    int targetFrameRate = 60;
    DateTime startDateTime;
    bool followsSystemTime = false;
} clocks;

/// Returns the local date and time of the system.
DateTime SystemDateTime() {
    const auto now = std::chrono::system_clock::now();
    const std::time_t seconds = std::chrono::system_clock::to_time_t(now);
    std::tm local{};
    localtime_r(&seconds, &local);
    const auto sinceEpoch = std::chrono::duration_cast<std::chrono::milliseconds>(now.time_since_epoch()).count();
    return {local.tm_year + 1900,
            local.tm_mon + 1,
            local.tm_mday,
            local.tm_hour,
            local.tm_min,
            local.tm_sec,
            static_cast<int>(sinceEpoch % 1000)};
}

/// Returns the date and time that is this number of seconds after `start`.
DateTime AddSeconds(const DateTime& start, double seconds) {
    using namespace std::chrono;
    const sys_days day = year{start.year} / start.month / start.day;
    // The sum carries over into minutes, hours and days: 23:59:59.500 plus 0.75 seconds gives
    // 00:00:00.250 on the next day. Fractions of a millisecond are cut off.
    const auto moment = day + hours(start.hour) + minutes(start.minute) + std::chrono::seconds(start.second) +
                        milliseconds(start.millisecond + static_cast<std::int64_t>(seconds * 1000));
    // `floor` rounds down even before 1970, so the time of day is never negative.
    const sys_days date = floor<days>(moment);
    const year_month_day ymd(date);
    const hh_mm_ss time(moment - date);
    return {static_cast<int>(ymd.year()),
            static_cast<int>(static_cast<unsigned>(ymd.month())),
            static_cast<int>(static_cast<unsigned>(ymd.day())),
            static_cast<int>(time.hours().count()),
            static_cast<int>(time.minutes().count()),
            static_cast<int>(time.seconds().count()),
            static_cast<int>(time.subseconds().count())};
}
}  // namespace

void Clock::Open(const DateTime& startDateTime, bool followSystemTime) {
    // This also resets the scale to 1 and the target frame rate to 60, so set them after this
    // call.
    clocks = {};
    clocks.startDateTime = startDateTime;
    clocks.followsSystemTime = followSystemTime;
}

/// Begins a new frame. A very long frame counts as MAX_FRAME_SECONDS, so that nothing in the game jumps.
void Clock::Advance(float seconds) {
    // A negative time counts as 0. For example, 0.25 seconds at scale 0.5 give a real delta of 0.1
    // and a game delta of 0.05.
    clocks.realDelta = std::clamp(seconds, 0.0f, MAX_FRAME_SECONDS);
    clocks.delta = clocks.realDelta * clocks.scale;
    clocks.realNow += static_cast<double>(clocks.realDelta);
    clocks.now += static_cast<double>(clocks.delta);
    ++clocks.frame;
    clocks.frameStart = SteadyClock::now();  // for `MillisecondsIntoFrame`
}

double Clock::Now(bool realTime) { return realTime ? clocks.realNow : clocks.now; }
int Clock::MillisecondsIntoFrame() {
    return static_cast<int>(
        std::chrono::duration_cast<std::chrono::milliseconds>(SteadyClock::now() - clocks.frameStart).count());
}

float Time::Now() { return static_cast<float>(clocks.now); }
float Time::RealNow() { return static_cast<float>(clocks.realNow); }
float Time::Delta() { return clocks.delta; }
float Time::RealDelta() { return clocks.realDelta; }
float Time::Scale() { return clocks.scale; }
// Takes effect at the next `Clock::Advance`; the current frame keeps its delta.
void Time::Scale(float scale) { clocks.scale = std::max(scale, 0.0f); }
std::uint64_t Time::Frame() { return clocks.frame; }
int Time::TargetFrameRate() { return clocks.targetFrameRate; }
void Time::TargetFrameRate(int framesPerSecond) { clocks.targetFrameRate = framesPerSecond; }
DateTime Time::Calendar() {
    return clocks.followsSystemTime ? SystemDateTime() : AddSeconds(clocks.startDateTime, clocks.realNow);
}
