/*
 * Keeps an off-screen window whose maximised and minimised style bits follow the main frame. A
 * system command that reaches it goes to the frame first and is then reflected in its own style;
 * size messages that arrive in OnFrameSized end in Mirror as well.
 */
#include "suite/browser/owner_window.h"

#include "suite/browser/resource.h"
#include "suite/skinframe/frames/custom_drawn_mdi_frame.h"

BEGIN_MESSAGE_MAP(CInvisibleWnd, CWnd)
ON_WM_SYSCOMMAND()
ON_MESSAGE(WM_FRAME_SIZE_CHANGED, &CInvisibleWnd::OnFrameSized)
END_MESSAGE_MAP()

bool CInvisibleWnd::Create() {
  const CString className(AfxRegisterWndClass(0, LoadCursor(nullptr, IDC_ARROW),
                                              HBRUSH(GetStockObject(LTGRAY_BRUSH)),
                                              AfxGetApp()->LoadIcon(IDR_SHELL)));
  CString title;
  title.LoadString(IDS_SHELL);
  constexpr DWORD style = WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_MINIMIZEBOX | WS_MAXIMIZEBOX;
  constexpr int outside = 10000;
  return CreateEx(0, className, title, style, outside, 1000, 0, 0, HWND(), HMENU());
}

void CInvisibleWnd::Mirror(UINT state) {
  const DWORD style = state == SIZE_MAXIMIZED   ? WS_MAXIMIZE
                      : state == SIZE_MINIMIZED ? WS_MINIMIZE
                                                : 0;
  // Both bits are cleared before one is set, so they never stand together. This changes the style
  // alone and doesn't move or size the window.
  ModifyStyle(WS_MAXIMIZE | WS_MINIMIZE, style);
}

// What is asked of this window is meant for the frame.
void CInvisibleWnd::OnSysCommand(UINT id, LPARAM lParam) {
  if (m_pFrame) m_pFrame->SendMessage(WM_SYSCOMMAND, id, lParam);
  // Windows uses the low four bits itself, so they are masked off before comparing.
  switch (id & 0xFFF0) {
    case SC_MAXIMIZE:
      return Mirror(SIZE_MAXIMIZED);
    case SC_MINIMIZE:
      return Mirror(SIZE_MINIMIZED);
    case SC_RESTORE:
      return Mirror(SIZE_RESTORED);
    default:
      return;
  }
}

LRESULT CInvisibleWnd::OnFrameSized(WPARAM type, LPARAM) {
  // Lets 0 to 2 through: restored, minimised, maximised. The higher SIZE_* values tell of other
  // windows.
  if (type <= SIZE_MAXIMIZED) Mirror(static_cast<UINT>(type));
  return 0;
}
