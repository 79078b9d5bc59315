// A day of use: three programs dial and hang up in turn, 1,000 times or as often as the argument
// says. What the connection manager holds may not grow with it.
#include "platform/kernel/processes/processes.h"
#include "tests/bench/speed.h"
#include "tests/suite/dialhub/turns.h"
#include "tests/support/desktop.h"

namespace {

constexpr int clients = 3;

int measure(int dials) {
  dialtest::prepareComputer();
  dialtest::Manager manager;
  const dialtest::Turns turns = dialtest::dialInTurns(manager, clients, dials, dials / 5);
  const auto& [early, late] = std::tie(turns.early, turns.late);
  if (!turns.complete || late.threads > early.threads || late.files > early.files) {
    std::printf("%s, threads %ld to %ld, files %ld to %ld\n",
                turns.complete ? "all were heard" : "not all were heard once by all", early.threads,
                late.threads, early.files, late.files);
    return 1;
  }
  speed::report({"memory that " + std::to_string(dials) + " dials leave behind",
                 1024.0 * std::max(late.kilobytes - early.kilobytes, 0L), "at most", 1e6, 1,
                 speed::size});
  return speed::result();
}

}  // namespace

int main(int argc, char** argv) {
  TestDesktop::enter();
  platform::enterProgram();
  const int result = measure(argc > 1 ? std::atoi(argv[1]) : 1000);
  TestDesktop::remove();
  return result;
}
