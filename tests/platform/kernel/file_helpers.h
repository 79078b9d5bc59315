// Files for the tests of this folder, by way of the layer's own calls.
#pragma once

#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <functional>
#include <iterator>
#include <string>
#include <vector>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"

inline constexpr DWORD shareAll = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;

inline HANDLE openFile(const std::string& path, DWORD access, DWORD share,
                       DWORD disposition = OPEN_EXISTING) {
  return CreateFile(path.c_str(), access, share, nullptr, disposition, 0, nullptr);
}

inline bool writeText(const std::string& path, const std::string& text) {
  const HANDLE file = openFile(path, GENERIC_WRITE, 0, CREATE_ALWAYS);
  DWORD written = 0;
  const bool done = file != INVALID_HANDLE_VALUE &&
                    WriteFile(file, text.data(), DWORD(text.size()), &written, nullptr);
  CloseHandle(file);
  return done && written == text.size();
}

inline std::string readText(const std::string& path) {
  const HANDLE file = openFile(path, GENERIC_READ, shareAll);
  if (file == INVALID_HANDLE_VALUE) return "error " + std::to_string(GetLastError());
  std::string text(GetFileSize(file, nullptr), '\0');
  DWORD read = 0;
  ReadFile(file, text.data(), DWORD(text.size()), &read, nullptr);
  CloseHandle(file);
  return text.substr(0, read);
}

inline bool exists(const std::string& path) {
  return GetFileAttributes(path.c_str()) != INVALID_FILE_ATTRIBUTES;
}

// 0, or the error of a call that returned FALSE.
inline DWORD errorOf(BOOL result) { return result ? 0 : GetLastError(); }

// 0, or the error of trying to open the file.
inline DWORD errorOfOpening(const std::string& path, DWORD access, DWORD share,
                            DWORD disposition = OPEN_EXISTING) {
  const HANDLE file = openFile(path, access, share, disposition);
  if (file == INVALID_HANDLE_VALUE) return GetLastError();
  CloseHandle(file);
  return 0;
}

// Another program that has done its work, unless nobody waits for that, and now waits to be killed.
class OtherProgram {
 public:
  explicit OtherProgram(const std::function<void()>& work, bool wait = true) {
    int ready[2];
    if (pipe(ready) != 0) return;
    process_ = fork();
    if (process_ == 0) {
      work();
      if (write(ready[1], "x", 1) != 1) _exit(1);
      for (;;) pause();
    }
    close(ready[1]);
    char signal;
    works_ = wait && read(ready[0], &signal, 1) == 1;
    close(ready[0]);
  }
  ~OtherProgram() { kill(); }
  bool works() const { return works_; }
  void kill() {
    if (process_ <= 0) return;
    ::kill(process_, SIGKILL);
    waitpid(process_, nullptr, 0);
    process_ = 0;
  }

 private:
  pid_t process_ = -1;
  bool works_ = false;
};
