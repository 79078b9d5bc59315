// A day of use: three programs dial and hang up in turn. "dials_bench 1000" (the default) tells
// what the connection manager held early and in the end, and fails when it grew.
#include "platform/kernel/processes/processes.h"
#include "tests/dialhub/turns.h"
#include "tests/support/desktop.h"

namespace {

constexpr int clients = 3;
constexpr long mostGrowth = 1024;  // kilobytes

void print(const char* when, const dialtest::Usage& usage) {
  std::printf("%s: %ld KB, %ld threads, %ld files\n", when, usage.kilobytes, usage.threads,
              usage.files);
}

int measure(int dials) {
  dialtest::prepareComputer();
  dialtest::Manager manager;
  const DWORD start = GetTickCount();
  const dialtest::Turns turns = dialtest::dialInTurns(manager, clients, dials, dials / 5);
  std::printf("%d dials in %.1f s, %s\n", dials, (GetTickCount() - start) / 1000.0,
              turns.complete ? "all heard once by all" : "NOT all heard once by all");
  print("early", turns.early);
  print("late", turns.late);
  const bool grew = turns.late.threads > turns.early.threads ||
                    turns.late.files > turns.early.files ||
                    turns.late.kilobytes > turns.early.kilobytes + mostGrowth;
  return turns.complete && !grew ? 0 : 1;
}

}  // namespace

int main(int argc, char** argv) {
  if (!TestDesktop::enter()) return 2;
  platform::enterProgram();
  const int result = measure(argc > 1 ? std::atoi(argv[1]) : 1000);
  TestDesktop::remove();
  return result;
}
