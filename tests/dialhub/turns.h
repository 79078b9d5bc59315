// Several client programs that dial and hang up in turn while all of them listen: what a day of use
// does to the connection manager.
#pragma once

#include "tests/dialhub/support.h"

namespace dialtest {

// What the connection manager's process holds.
struct Usage {
  long kilobytes = 0;
  long threads = 0;
  long files = 0;
};
inline Usage usageOf(DWORD process) {
  const std::filesystem::path folder = "/proc/" + std::to_string(process);
  Usage usage;
  std::ifstream status(folder / "status");
  for (std::string line; std::getline(status, line);) {
    if (line.starts_with("VmRSS:")) usage.kilobytes = std::atol(line.c_str() + 6);
    if (line.starts_with("Threads:")) usage.threads = std::atol(line.c_str() + 8);
  }
  std::error_code ignored;
  for (const auto& file : std::filesystem::directory_iterator(folder / "fd", ignored)) {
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
