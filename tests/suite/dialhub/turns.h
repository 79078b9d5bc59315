// Several client programs that dial and hang up in turn while all of them listen: what a day of use
// does to the connection manager.
#pragma once

#include "tests/suite/dialhub/support.h"

namespace dialtest {

// What the connection manager's process holds.
struct Usage {
  long kilobytes = 0;
  long threads = 0;
  long files = 0;
};
inline Usage usageOf(DWORD process) {
  namespace fs = std::filesystem;
  const fs::path folder = "/proc/" + std::to_string(process);
  const auto wordOf = [](const fs::path& file, std::string_view name) {
    std::ifstream lines(file);
    for (std::string line; std::getline(lines, line);)
      if (line.starts_with(name)) return line.substr(name.size());
    return std::string();
  };
  Usage usage;
  std::error_code ignored;
  usage.kilobytes = std::atol(wordOf(folder / "status", "VmRSS:").c_str());
  for (const auto& thread : fs::directory_iterator(folder / "task", ignored)) {
    // The screen keeps some helpers, and makes them only when it needs them.
    const std::string name = wordOf(thread.path() / "comm", "");
    if (!name.empty() && name != "Thread (pooled)") ++usage.threads;
  }
  for (const auto& file : fs::directory_iterator(folder / "fd", ignored)) {
    static_cast<void>(file);
    ++usage.files;
  }
  return usage;
}

// Once the last dial's threads have ended.
inline Usage settledUsageOf(DWORD process) {
  Usage least = usageOf(process);
  for (int i = 0; i < 20; ++i) {
    SleepAndDispatch(10);
    const Usage now = usageOf(process);
    least.threads = std::min(least.threads, now.threads);
    least.files = std::min(least.files, now.files);
  }
  return least;
}

struct Turns {
  bool complete = false;  // every client saw every change of the connection exactly once
  Usage early, late;
};
inline Turns dialInTurns(Manager& manager, int clients, int dials, int warmUp) {
  Listener listener;
  std::vector<std::unique_ptr<Program>> programs;
  for (int i = 0; i < clients; ++i) {
    CString command;
    command.Format("test-dialclient.exe /turns %d %d %d", i, clients, dials);
    programs.push_back(std::make_unique<Program>(command));
  }
  const auto ended = [&](int count) {
    return waitFor([&] { return listener.count(noticeState, stateDisconnected) >= count; },
                   static_cast<DWORD>(20000 + count * 1000));
  };
  Turns turns;
  turns.complete = ended(warmUp);
  turns.early = settledUsageOf(manager.program().id());
  turns.complete = turns.complete && ended(dials);
  for (const auto& program : programs) turns.complete = program->exitCode() == 0 && turns.complete;
  turns.late = settledUsageOf(manager.program().id());
  return turns;
}

}  // namespace dialtest
