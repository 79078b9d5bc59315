// What all measurements share: times, and rows in the table that `ninja bench` prints. Tests that
// measure on the way use it too; outside of `ninja bench` they do so with less.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

namespace speed {

// The file that the rows are collected in; null: nobody asked for them.
inline const char* tableFile() { return std::getenv("QUORVANTA_SPEEDS"); }

template <class Work>
double secondsOf(Work&& work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}
// The work itself, whatever else the machine does meanwhile.
template <class Work>
double bestOf(int runs, Work&& work) {
  double best = secondsOf(work);
  while (--runs > 0) best = std::min(best, secondsOf(work));
  return best;
}
// The middle one, so that a short pause of a busy machine doesn't count.
inline double median(std::vector<double> times) {
  const auto middle = times.begin() + static_cast<std::ptrdiff_t>(times.size() / 2);
  std::nth_element(times.begin(), middle, times.end());
  return *middle;
}

inline std::string inUnits(double value,
                           std::initializer_list<std::pair<double, const char*>> units) {
  const auto* unit = units.begin();
  while (unit + 1 != units.end() && value < unit->first) ++unit;
  char text[40];
  std::snprintf(text, sizeof text, "%.3g %s", value / unit->first, unit->second);
  return text;
}
inline std::string time(double seconds) {
  return inUnits(seconds, {{1, "s "}, {1e-3, "ms"}, {1e-6, "us"}});
}
inline std::string size(double bytes) {
  return inUnits(bytes, {{1e9, "GB"}, {1e6, "MB"}, {1e3, "KB"}});
}

struct Row {
  std::string what;
  double value;
  std::string beside;  // who does the same in this run, or what sets the limit
  double other;
  double limit = 1;  // how many times the other value it may be
  std::string (*text)(double) = time;
};

// What a program that measures returns: 0 when it kept all limits so far.
inline int& result() {
  static int status = 0;
  return status;
}

inline void report(const Row& row) {
  const double ratio = row.value / row.other;
  const bool isKept = ratio <= row.limit;
  if (!isKept) result() = 1;
  char line[300];
  std::snprintf(line, sizeof line, "%-50s %9s   %-32s %9s %7.2f %6.2f  %s\n", row.what.c_str(),
                row.text(row.value).c_str(), row.beside.c_str(), row.text(row.other).c_str(), ratio,
                row.limit, isKept ? "kept" : "MISSED");
  std::fputs(line, stdout);
  std::fflush(stdout);
  if (std::FILE* const table = tableFile() ? std::fopen(tableFile(), "a") : nullptr) {
    std::fputs(line, table);
    std::fclose(table);
  }
}
// What a person doesn't take for a pause where a whole list comes at once.
inline constexpr double atOnce = 0.25;

// For what a person waits for, without anybody else to compare it with.
inline void reportWait(const std::string& what, double seconds, double longest = 0.1) {
  report({what, seconds, "at most", longest});
}

}  // namespace speed
