#include "suite/basekit/framework_handles.h"

#include "platform/windows/framework/framework.h"

HWND handleOf(const CWnd* window) { return window ? window->m_hWnd : HWND(); }
HWND handleOf(const CComboBox& combo) { return combo.m_hWnd; }
HDC handleOf(const CDC& context) { return context.m_hDC; }
RECT& rectangleOf(CRect& rectangle) { return rectangle; }

DWORD applicationThread() {
  const CWinApp* application = AfxGetAppModuleState()->m_pCurrentWinApp;
  return application ? application->m_nThreadID : 0;
}
