#include "platform/kernel/files/origin.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <array>

#include "platform/kernel/files/file_notes.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/modules/elf.h"

namespace platform {
namespace {

// Browsers of the host note there from which address a file is.
constexpr char originNote[] = "user.xdg.origin.url";

// By those who may read it.
void setRightToRun(const std::string& host, bool mayRun) {
  constexpr mode_t read = S_IRUSR | S_IRGRP | S_IROTH, run = S_IXUSR | S_IXGRP | S_IXOTH;
  struct stat status;
  if (stat(host.c_str(), &status) != 0) return;
  const mode_t mode = status.st_mode & 07777;
  const mode_t wanted = mayRun ? mode | (mode & read) >> 2 : mode & ~run;
  if (wanted != mode) chmod(host.c_str(), wanted);
}

// Links keep the time at which somebody last read their target: this look doesn't count.
bool isProgram(const std::string& host) {
  const Descriptor file(open(host.c_str(), O_RDONLY | O_NOATIME | O_CLOEXEC));
  std::array<BYTE, 4> start{};
  return file && read(file.number(), start.data(), start.size()) == ssize_t{4} && isElf(start);
}

}  // namespace

bool isFromOutside(const std::string& host) { return noteOf(host, originNote).has_value(); }

void markAsFromOutside(const std::string& host) {
  if (!isFromOutside(host)) keepNote(host, originNote, "about:internet");
  setRightToRun(host, false);  // it may have been written over a program
}

void markFileFromOutside(const std::string& path) { markAsFromOutside(hostPath(path)); }
bool isFileFromOutside(const std::string& path) { return isFromOutside(hostPath(path)); }

void trustFile(const std::string& host) {
  if (isFromOutside(host)) forgetNote(host, originNote);
}

void allowFileToRun(const std::string& path) {
  const std::string host = hostPath(path);
  trustFile(host);
  if (isProgram(host)) setRightToRun(host, true);
}

void passOrigin(const std::string& fromHost, const std::string& toHost) {
  isFromOutside(fromHost) ? markAsFromOutside(toHost) : trustFile(toHost);
}

void passRightToRun(const std::string& fromHost, const std::string& toHost) {
  struct stat program;
  if (stat(fromHost.c_str(), &program) == 0 && S_ISREG(program.st_mode) &&
      program.st_mode & S_IXUSR)
    setRightToRun(toHost, true);
}

}  // namespace platform
