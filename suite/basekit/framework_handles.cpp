#include "suite/basekit/framework_handles.h"

#include <utility>

#include "platform/classlib/module.h"

#if __has_include("platform/windows/framework/framework.h")
#include "platform/windows/framework/framework.h"

HWND handleOf(const CWnd* window) { return window ? window->m_hWnd : HWND(); }
HWND handleOf(const CComboBox& combo) { return combo.m_hWnd; }
HDC handleOf(const CDC& context) { return context.m_hDC; }
RECT& rectangleOf(CRect& rectangle) { return rectangle; }

DWORD applicationThread() {
  const CWinApp* application = AfxGetAppModuleState()->m_pCurrentWinApp;
  return application ? application->m_nThreadID : 0;
}
#else
#include "platform/kernel/threads.h"

HWND handleOf(const CWnd*) { return nullptr; }
HWND handleOf(const CComboBox&) { return nullptr; }
HDC handleOf(const CDC&) { return nullptr; }
RECT& rectangleOf(CRect& rectangle) { return reinterpret_cast<RECT&>(rectangle); }
DWORD applicationThread() { return GetCurrentThreadId(); }
#endif
