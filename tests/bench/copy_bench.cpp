// How long the suite takes to copy a file of 1 GB with its progress told, beside the host's cp in
// the same run. It may take at most 1.2 times as long, and no more memory than for a small file.
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <string>
#include <vector>

#include "platform/kernel/files/files.h"
#include "suite/basekit/files/files.h"
#include "tests/bench/own_desktop.h"
#include "tests/bench/speed.h"

namespace {

constexpr std::size_t fileSize = std::size_t{1} << 30;

void makeSource() {
  std::vector<char> block(1 << 20);
  unsigned number = 1;
  for (char& byte : block) byte = static_cast<char>((number = number * 1103515245 + 12345) >> 16);
  CFile file("C:\\source", CFile::modeCreate | CFile::modeWrite);
  for (std::size_t size = 0; size < fileSize; size += block.size())
    file.Write(block.data(), static_cast<UINT>(block.size()));
}

template <class Copy>
double secondsOf(Copy copy) {
  DeleteFile("C:\\target");
  bool done = false;
  const double time = speed::secondsOf([&] { done = copy(); });
  if (!done) {
    std::puts("The copy failed.");
    DeleteFile("C:\\source");
    std::exit(1);
  }
  return time;
}

DWORD CALLBACK count(DWORD, DWORD, void* calls) {
  ++*static_cast<int*>(calls);
  return 0;
}

bool copyBySuite() {
  int calls = 0;
  return FileCopyEx("C:\\source", "C:\\target", count, &calls, 0) == 0 &&
         calls == fileSize / 4096 + 1;
}

bool copyByHost() {
  std::string source = platform::hostPath("C:\\source"), target = platform::hostPath("C:\\target");
  char name[] = "cp";
  char* arguments[] = {name, source.data(), target.data(), nullptr};
  pid_t process = 0;
  int status = 1;
  return posix_spawnp(&process, name, nullptr, nullptr, arguments, environ) == 0 &&
         waitpid(process, &status, 0) == process && status == 0;
}

long memoryInKilobytes() {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  return usage.ru_maxrss;
}

}  // namespace

int main() {
  const OwnDesktop desktop;
  makeSource();
  copyByHost();  // both find the source in memory
  const long before = memoryInKilobytes();
  double suite = 1e9, host = 1e9;
  for (int run = 0; run < 5; ++run) {
    suite = std::min(suite, secondsOf(copyBySuite));
    host = std::min(host, secondsOf(copyByHost));
  }
  const long grown = memoryInKilobytes() - before;
  DeleteFile("C:\\source");
  DeleteFile("C:\\target");
  speed::report({"a file of 1 GB copied, with progress", suite, "cp", host, 1.2});
  speed::report({"- memory that this takes", 1024.0 * static_cast<double>(grown), "at most", 4e6, 1,
                 speed::size});
  return speed::result();
}
