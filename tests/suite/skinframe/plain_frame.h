// A plain window that holds the controls under test.
#pragma once

#include "tests/suite/skinframe/program.h"

class PlainFrame : public CWnd {
 public:
  PlainFrame() {
    CreateEx(
        0,
        AfxRegisterWndClass(CS_DBLCLKS, ::LoadCursor(nullptr, IDC_ARROW), HBRUSH(COLOR_3DFACE + 1)),
        "Controls", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 50, 50, 500, 350, nullptr, nullptr);
  }
};
