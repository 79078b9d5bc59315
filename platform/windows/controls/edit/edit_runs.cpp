#include "platform/windows/controls/edit/edit_runs.h"

#include <algorithm>

namespace platform {

std::size_t FormatRuns::indexOf(int position) const {
  const auto after =
      std::upper_bound(runs_.begin(), runs_.end(), position,
                       [](int wanted, const Run& run) { return wanted < run.start; });
  return after == runs_.begin() ? 0 : static_cast<std::size_t>(after - runs_.begin()) - 1;
}

int FormatRuns::endOf(int position, int textSize) const {
  const std::size_t next = indexOf(position) + 1;
  return next < runs_.size() ? runs_[next].start : textSize;
}

// The run that begins exactly here.
std::size_t FormatRuns::split(int position) {
  const std::size_t index = indexOf(position);
  if (runs_[index].start == position) return index;
  runs_.insert(runs_.begin() + static_cast<long>(index) + 1, {position, runs_[index].format});
  return index + 1;
}

void FormatRuns::merge() {
  runs_.erase(std::unique(runs_.begin(), runs_.end(),
                          [](const Run& a, const Run& b) { return a.format == b.format; }),
              runs_.end());
}

void FormatRuns::set(int from, int to, int format, int textSize) {
  if (from >= to && from < textSize) return;  // at the end it holds for what will come
  if (to < textSize) split(to);
  const std::size_t first = split(from);
  auto last = runs_.begin() + static_cast<long>(first) + 1;
  while (last != runs_.end() && (last->start < to || to >= textSize)) ++last;
  runs_.erase(runs_.begin() + static_cast<long>(first) + 1, last);
  runs_[first].format = format;
  merge();
}

void FormatRuns::replaced(int from, int removed, int added, int format, int newSize) {
  if (runs_.size() == 1 && runs_.front().format == format) return;
  if (added == newSize) {
    runs_ = {{0, format}};
    return;
  }
  const int oldSize = newSize - added + removed;
  if (from + removed < oldSize) split(from + removed);
  const std::size_t first = split(from);
  auto last = runs_.begin() + static_cast<long>(first);
  while (last != runs_.end() && (last->start < from + removed || from + removed >= oldSize)) ++last;
  auto next = runs_.erase(runs_.begin() + static_cast<long>(first), last);
  for (auto each = next; each != runs_.end(); ++each) each->start += added - removed;
  if (added > 0 || runs_.empty())
    runs_.insert(runs_.begin() + static_cast<long>(first), {from, format});
  runs_.front().start = 0;
  merge();
}

std::vector<FormatRuns::Run> FormatRuns::copy(int from, int to) const {
  std::vector<Run> part;
  for (std::size_t i = indexOf(from); i < runs_.size() && (part.empty() || runs_[i].start < to);
       ++i)
    part.push_back({std::max(0, runs_[i].start - from), runs_[i].format});
  return part;
}

void FormatRuns::paste(int at, int length, const std::vector<Run>& runs, int textSize) {
  for (std::size_t i = 0; i < runs.size(); ++i) {
    const int end = i + 1 < runs.size() ? std::min(length, runs[i + 1].start) : length;
    if (runs[i].start < end) set(at + runs[i].start, at + end, runs[i].format, textSize);
  }
}

}  // namespace platform
