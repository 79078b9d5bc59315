// Programs that show windows of their own, and the person who answers them.
#pragma once

#include <gmock/gmock.h>

#include <chrono>
#include <fstream>
#include <set>

#include "platform/kernel/kernel.h"
#include "platform/kernel/processes/pace.h"
#include "platform/messages/messages.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "tests/support/patience.h"

namespace setup_test {

// By the host's clock: Windows may run faster.
inline bool waitFor(const std::function<bool()>& condition,
                    std::chrono::milliseconds longest = std::chrono::milliseconds(patience)) {
  const auto end = std::chrono::steady_clock::now() + longest;
  while (!condition()) {
    if (std::chrono::steady_clock::now() > end) return false;
    SleepAndDispatch(20);
  }
  return true;
}

// Ended with the object.
class Program {
 public:
  explicit Program(const CString& path, const CString& arguments = "") {
    STARTUPINFO startup{};
    startup.cb = sizeof startup;
    EXPECT_TRUE(CreateProcess(nullptr, '"' + path + "\" " + arguments, nullptr, nullptr, FALSE, 0,
                              nullptr, nullptr, &startup, &process_))
        << path;
  }
  Program(const Program&) = delete;
  Program& operator=(const Program&) = delete;
  ~Program() {
    if (runs()) TerminateProcess(process_.hProcess, 9);
    WaitForSingleObject(process_.hProcess, patience);  // it holds its mutex until then
    CloseHandle(process_.hThread);
    CloseHandle(process_.hProcess);
  }
  bool runs() const { return WaitForSingleObject(process_.hProcess, 0) == WAIT_TIMEOUT; }
  bool ends() const {
    return waitFor([this] { return !runs(); });
  }
  DWORD exitCode() const {
    DWORD code = 0xFFFFFFFF;
    if (ends()) GetExitCodeProcess(process_.hProcess, &code);
    return code;
  }

 private:
  PROCESS_INFORMATION process_{};
};

inline CString ownFolder() {
  CString folder;
  GetModulePath(folder);
  return folder;
}

// Where the suite's setup puts it.
inline CString folder = "C:\\Program Files\\Quorvanta";
inline CString installed(const std::string& name) { return folder + "\\" + name.c_str(); }

// The dialogs and message boxes that wait for an answer.
struct Dialog {
  HWND window;
  std::string title;
};
inline std::vector<Dialog> openDialogs() {
  std::vector<Dialog> dialogs;
  EnumWindows(
      [](HWND window, LPARAM list) -> BOOL {
        char kind[20] = "", title[200] = "";
        GetClassName(window, kind, sizeof kind);
        GetWindowText(window, title, sizeof title);
        if (IsWindowVisible(window) && IsWindowEnabled(window) && std::string(kind) == "#32770")
          reinterpret_cast<std::vector<Dialog>*>(list)->push_back({window, title});
        return TRUE;
      },
      reinterpret_cast<LPARAM>(&dialogs));
  return dialogs;
}

inline std::string titlesOf(const std::vector<Dialog>& dialogs) {
  std::string titles;
  for (const Dialog& dialog : dialogs) titles += "\n  " + dialog.title;
  return titles;
}

inline void press(HWND window, int button) {
  PostMessage(window, WM_COMMAND, static_cast<WPARAM>(button), 0);
}

// Waits for a dialog with this title that wasn't answered yet.
inline void answer(const std::string& title, int button) {
  static std::set<DWORD> answered;
  const bool found = waitFor([&] {
    for (const Dialog& dialog : openDialogs()) {
      if (dialog.title != title || !answered.insert(dialog.window.number()).second) continue;
      press(dialog.window, button);
      return true;
    }
    return false;
  });
  EXPECT_TRUE(found) << title << " isn't among" << titlesOf(openDialogs());
}

inline void write(const CString& path, const std::string& text) {
  std::ofstream(platform::hostPath(path.GetString()), std::ios::binary) << text;
}
inline std::string read(const CString& path) {
  if (!FileExists(path)) return "(missing)";
  return std::string(readFileContent(path).view());
}

inline CString registryText(LPCSTR key, LPCSTR name) {
  return basekit::readText(HKEY_LOCAL_MACHINE, key, name);
}

inline constexpr char uninstallKey[] = "SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall";

}  // namespace setup_test
