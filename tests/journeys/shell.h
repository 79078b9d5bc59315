// The shell as its user sees it from outside, and how he gets there.
#pragma once

#include <gtest/gtest.h>

#include "suite/signon/resource.h"
#include "suite/skinframe/resource.h"
#include "tests/dialhub/support.h"
#include "tests/journeys/suite.h"

namespace shell_test {

inline constexpr DWORD longPatience = 90'000;  // programs start, pages load

// Programs of this desktop by their names, without this one.
inline std::map<std::string, DWORD> runningPrograms() {
  // Programs that run twice share one entry, which holds the id that came last in the snapshot.
  std::map<std::string, DWORD> programs;
  const HANDLE snapshot = CreateToolhelp32Snapshot(TH32CS_SNAPPROCESS, 0);
  PROCESSENTRY32 entry{};
  // Process32First refuses an entry whose size isn't filled in.
  entry.dwSize = sizeof entry;
  for (BOOL more = Process32First(snapshot, &entry); more; more = Process32Next(snapshot, &entry))
    if (entry.th32ProcessID != GetCurrentProcessId())
      programs[entry.szExeFile] = entry.th32ProcessID;
  CloseHandle(snapshot);
  return programs;
}
// SIGKILL leaves the program no chance to save or tidy up. The function returns when no program of
// that name is listed. A failed ASSERT leaves just this helper, and the calling test goes on.
inline void endAtOnce(const std::string& program) {
  const auto programs = runningPrograms();
  const auto found = programs.find(program);
  ASSERT_NE(found, programs.end()) << program;
  ::kill(static_cast<pid_t>(found->second), SIGKILL);
  EXPECT_TRUE(dialtest::waitFor([&] { return !runningPrograms().contains(program); })) << program;
}

// The update manager, for one, would go on after the test.
class Computer : public testing::Test {
 protected:
  // A base destructor runs after the test body and the members of a derived fixture are gone, so
  // what those end in an orderly way has ended before the rest is killed.
  ~Computer() override {
    for (const auto& [name, id] : runningPrograms()) ::kill(static_cast<pid_t>(id), SIGKILL);
  }
};

// The suite is installed, and Joe has fetched his account.
inline void becomeSubscriber() {
  ASSERT_EQ(dialtest::Program("insert.exe install").exitCode(), 0u);
  // The provider runs in the background just for the time of fetching. The loop waits until it has
  // written its file, and the exit code of subscribe.exe is put aside at once, because kill and
  // wait would replace it.
  const std::string fetch =
      "mkdir -p $P; " PROVIDER
      " --folder $P --told $P/told >/dev/null & "
      "until [ -e $P/told ]; do sleep 0.1; done; $B/bin/subscribe.exe $P/told joe secret; "
      "result=$?; kill $!; wait; exit $result";
  ASSERT_EQ(std::system(
                ("P=" + providerFolder() + "; B=" + buildFolder().string() + "; " + fetch).c_str()),
            0);
}

inline bool ends(Suite& suite) {
  return suite.ends(
      [](const auto& condition) { return dialtest::waitFor(condition, longPatience); });
}

// Text for failure messages. The callback of EnumWindows can't capture anything, so the address of
// the string travels as its LPARAM. Windows without a title are left out, since GetWindowText
// gives 0 for them.
inline std::string openWindows() {
  std::string all;
  EnumWindows(
      [](HWND window, LPARAM text) -> BOOL {
        char title[200] = "";
        if (IsWindowVisible(window) && GetWindowText(window, title, sizeof title))
          *reinterpret_cast<std::string*>(text) += std::string("\n  ") + title;
        return TRUE;
      },
      reinterpret_cast<LPARAM>(&all));
  return all;
}

// Null for the class or the title matches any. A window that a modal dialog has disabled isn't
// accepted yet. Running out of time fails the test but doesn't stop it, and the caller then gets
// what the last look found, which may be null.
inline HWND waitForWindow(LPCSTR windowClass, LPCSTR title) {
  HWND window;
  EXPECT_TRUE(dialtest::waitFor(
      [&] {
        window = FindWindow(windowClass, title);
        return window && IsWindowVisible(window) && IsWindowEnabled(window);
      },
      longPatience))
      << (title ? title : windowClass) << " isn't among" << openWindows();
  return window;
}
inline HWND shellWindow() { return waitForWindow("QuorvantaBrowserMainframe", nullptr); }

inline std::string titleOf(HWND window) {
  char title[500] = "";
  GetWindowText(window, title, sizeof title);
  return title;
}
inline bool shows(HWND window, const std::string& part, DWORD milliseconds = longPatience) {
  return dialtest::waitFor([&] { return titleOf(window).find(part) != std::string::npos; },
                           milliseconds);
}
// Posted and not sent, so the call returns before the command is carried out and a modal dialog
// that it opens doesn't block the test.
inline void chooses(HWND window, int command) {
  PostMessage(window, WM_COMMAND, static_cast<WPARAM>(command), 0);
}

inline void readTip() { chooses(waitForWindow(nullptr, "Tip of the Day"), IDC_TIP_OK); }

// With a saved password it may begin by itself.
inline void signOn() {
  EXPECT_TRUE(dialtest::waitFor(
      [] {
        if (IsWindowVisible(FindWindow("QuorvantaBrowserMainframe", nullptr))) return true;
        const HWND dialog = FindWindow(nullptr, "Quorvanta 5.0 - Sign On");
        Sleep(500);  // a person looks first
        // The dialog may have closed or been disabled during the pause, so its state is asked for
        // afterwards. If sign-on hasn't brought up the shell, the next round presses again.
        if (IsWindowVisible(dialog) && IsWindowEnabled(dialog)) chooses(dialog, IDC_SIGN_ON);
        return false;
      },
      longPatience))
      << openWindows();
}

}  // namespace shell_test
