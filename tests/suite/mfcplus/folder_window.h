// A window around one control, as the dialogs that show folders are. It notes what the control
// tells it and takes or refuses what a person types.
#pragma once

#include "platform/windows/framework/framework.h"
#include "suite/basekit/basekit.h"
#include "tests/platform/windows/test_window.h"

class FolderWindow : public CWnd {
 public:
  FolderWindow() {
    CreateEx(0, "#32770", "Favorites", WS_POPUP | WS_VISIBLE, CRect(40, 40, 340, 300), nullptr, 0);
  }
  ~FolderWindow() override { DestroyWindow(); }

  int told(UINT code) const { return static_cast<int>(std::ranges::count(codes, code)); }

  std::vector<UINT> codes;
  bool takesNames = true;

 protected:
  BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override {
    const UINT code = reinterpret_cast<const NMHDR*>(lParam)->code;
    codes.push_back(code);
    if (code != TVN_ENDLABELEDIT) return CWnd::OnNotify(wParam, lParam, result);
    *result = takesNames;
    return TRUE;
  }
};

inline const CRect& controlPlace() {
  static const CRect place(10, 10, 290, 250);
  return place;
}
