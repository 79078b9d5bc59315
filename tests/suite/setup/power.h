// What runs on this computer, how it ends at once, and the next start of Windows.
#pragma once

#include <thread>

#include "tests/suite/setup/programs.h"
#include "tests/support/desktop.h"
#include "tools/nextstart/next_start.h"

namespace setup_test {

// By their names, without this one.
inline std::multimap<std::string, DWORD> runningPrograms() {
  std::multimap<std::string, DWORD> programs;
  const HANDLE snapshot = CreateToolhelp32Snapshot(TH32CS_SNAPPROCESS, 0);
  PROCESSENTRY32 entry{};
  entry.dwSize = sizeof entry;
  for (BOOL more = Process32First(snapshot, &entry); more; more = Process32Next(snapshot, &entry))
    if (entry.th32ProcessID != GetCurrentProcessId())
      programs.emplace(entry.szExeFile, entry.th32ProcessID);
  CloseHandle(snapshot);
  return programs;
}

inline void endAtOnce(DWORD program) {
  const HANDLE process = OpenProcess(PROCESS_TERMINATE, FALSE, program);
  TerminateProcess(process, 9);
  WaitForSingleObject(process, patience);  // its files are in use until then
  CloseHandle(process);
}
inline void cutPower() { TestDesktop::endPrograms(); }

// Also as often as what runs then asks for it. The person agrees to everything.
inline void restart() {
  int starts = 0;
  do {
    ASSERT_LT(starts++, 5) << "there is always another restart";
    cutPower();
    std::atomic<bool> isUp = false;
    std::thread computer([&] {
      platform::nextStart();
      isUp = true;
    });
    waitFor([&] {
      for (const Dialog& dialog : openDialogs())
        for (const int button : {IDYES, IDOK}) press(dialog.window, button);
      return isUp.load();
    });
    computer.join();
  } while (platform::restartRequest().requested);
}

}  // namespace setup_test
