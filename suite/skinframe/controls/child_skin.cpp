#include "suite/skinframe/controls/child_skin.h"

namespace {

struct Skinning {
  const CWnd& window;
  const CSize offset;
  ButtonList& buttons;
};

bool isOfClass(HWND window, const char* name) {
  char found[32] = "";
  GetClassName(window, found, sizeof found);
  return lstrcmpi(found, name) == 0;
}

bool canBeSkinned(HWND control) {
  return isOfClass(control, "Button") &&
         CEButton::CanSkin(static_cast<DWORD>(GetWindowLong(control, GWL_STYLE)));
}

void moveBy(HWND control, HWND parent, CSize offset) {
  CRect area;
  GetWindowRect(control, &area);
  MapWindowPoints(nullptr, parent, &area);
  SetWindowPos(control, nullptr, area.left + offset.cx, area.top + offset.cy, 0, 0,
               SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

BOOL skinControl(HWND control, LPARAM parameter) {
  const Skinning& skinning = *reinterpret_cast<const Skinning*>(parameter);
  const HWND parent = GetParent(control);
  // What lies inside a control moves with it.
  if (parent == skinning.window.m_hWnd) moveBy(control, parent, skinning.offset);
  if (canBeSkinned(control)) {
    skinning.buttons.push_back(std::make_unique<CEButton>());
    skinning.buttons.back()->Init(CWnd::FromHandle(parent),
                                  static_cast<UINT>(GetDlgCtrlID(control)), nullptr);
  }
  return TRUE;
}

}  // namespace

void skinControls(CWnd& window, CSize offset, ButtonList& buttons) {
  const Skinning skinning{window, offset, buttons};
  EnumChildWindows(window, skinControl, reinterpret_cast<LPARAM>(&skinning));
}
