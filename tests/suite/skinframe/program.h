// A program with the suite's look, for one test.
#pragma once

#include "platform/windows/manager/test.h"
#include "suite/basekit/basekit.h"
#include "suite/skinframe/skinframe.h"
#include "tests/support/pictures.h"

class SkinnedProgram : public CWinApp {
 public:
  explicit SkinnedProgram(const char* theme = "SK001.DLL") : CWinApp("Test") {
    AfxWinInit(GetModuleHandle(nullptr), nullptr, const_cast<LPSTR>(""), SW_SHOWNORMAL);
    InitGuiDLL();
    EXPECT_TRUE(!theme || InitGuiData(theme, themeBesideProgram, FALSE));
  }
  ~SkinnedProgram() override { AfxWinTerm(); }
};

// Everything that waits for this thread, with the keys that windows take first.
inline void settle() {
  MSG message;
  while (PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE))
    if (!AfxGetThread()->PumpMessage()) return;
}
