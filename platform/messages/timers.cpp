/*
 * Keeps the timers of a list in two forms: timers_ finds them by window and number, order_ sorts
 * them by due time. Both must change together, and `due` in a Timer has to equal the time in its
 * order_ entry, or that entry can't be found for erasing. next() tells when to wake, due() then
 * hands out what has run out.
 */
#include "platform/messages/timers.h"

namespace platform {
namespace {

// Shared by the lists of all threads, hence atomic.
std::atomic<std::int64_t> advanced = 0;  // milliseconds

}  // namespace

TimerList::Clock::time_point TimerList::now() {
  return Clock::now() + std::chrono::milliseconds(advanced.load(std::memory_order_relaxed));
}

void TimerList::advance(std::chrono::milliseconds time) { advanced += time.count(); }

UINT_PTR TimerList::set(HWND window, UINT_PTR id, std::chrono::milliseconds period,
                        TIMERPROC procedure) {
  // An unknown number without a window is replaced: in a new list, asking for 7 gives 1. Numbers
  // in use are skipped.
  if (!window && !timers_.contains({window, id})) {
    do ++lastNumber_;
    while (timers_.contains({window, lastNumber_}));
    id = lastNumber_;
  }
  const Key key{window, id};
  const auto [place, isNew] = timers_.try_emplace(key);
  // Must come before schedule() overwrites the old due time.
  if (!isNew) order_.erase({place->second.due, key});
  place->second.period = period;
  place->second.procedure = procedure;
  schedule(key, place->second, now() + period);
  return id;
}

// The caller has already erased the old entry from order_.
void TimerList::schedule(const Key& key, Timer& timer, Clock::time_point due) {
  timer.due = due;
  order_.emplace(due, key);
}

bool TimerList::kill(HWND window, UINT_PTR id) {
  const auto place = timers_.find({window, id});
  if (place == timers_.end()) return false;
  order_.erase({place->second.due, place->first});
  timers_.erase(place);
  return true;
}

void TimerList::killAll(HWND window) {
  // Keys sort by window first and 0 is the lowest number, so one window's timers stand together.
  const auto first = timers_.lower_bound({window, 0});
  auto last = first;
  for (; last != timers_.end() && last->first.first == window; ++last)
    order_.erase({last->second.due, last->first});
  timers_.erase(first, last);
}

bool TimerList::contains(TIMERPROC procedure) const {
  return std::any_of(timers_.begin(), timers_.end(), [procedure](const auto& entry) {
    return entry.second.procedure == procedure;
  });
}

std::optional<TimerList::Clock::time_point> TimerList::next() const {
  if (order_.empty()) return {};
  return order_.begin()->first;
}

std::optional<TimerList::Due> TimerList::due(const std::function<bool(HWND)>& wanted, bool take) {
  if (order_.empty()) return {};
  const auto time = now();
  // Earliest first, so the walk ends at the first timer still to come.
  for (auto place = order_.begin(); place != order_.end() && place->first <= time; ++place) {
    const Key key = place->second;
    if (wanted && !wanted(key.first)) continue;
    Timer& timer = timers_.at(key);
    if (take) {
      // Periods that nobody had time for are lost; they never pile up.
      const auto next = timer.due + timer.period;
      // `place` is invalid from here on; the copied key serves, and the loop is left below.
      order_.erase(place);
      // Due at 1000 with a period of 100: taken at 1030, it is next due at 1100; taken at 1350, at
      // 1450.
      schedule(key, timer, next > time ? next : time + timer.period);
    }
    return Due{key.first, key.second, timer.procedure};
  }
  return {};
}

}  // namespace platform
