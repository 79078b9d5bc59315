/*
 * Makes COM controls by class id and connects them with the windows around them. Makers are kept
 * in one table under a lock; CWnd::CreateControl looks one up, makes the window, then the control
 * in it. Events and ambient questions go the opposite way: they climb from the control's window
 * through its parents until an object answers.
 */
#include "platform/windows/framework/controls/control_site.h"

namespace platform {
namespace {

struct ControlKind {
  ControlMaker make;
  ControlWindowClass windowClass = nullptr;
};
struct Makers {
  std::mutex lock;
  std::map<CLSID, ControlKind> all;
};
Makers& makers() {
  // Never freed, so the table stays usable while other static objects are destroyed.
  static auto& known = *new Makers;
  return known;
}

ControlKind kindOf(REFCLSID classId) {
  const std::lock_guard guard(makers().lock);
  const auto found = makers().all.find(classId);
  // The entry is copied, so the maker runs later without the lock.
  return found == makers().all.end() ? ControlKind() : found->second;
}

}  // namespace

void registerControl(REFCLSID classId, ControlMaker make, ControlWindowClass windowClass) {
  const std::lock_guard guard(makers().lock);
  makers().all[classId] = {std::move(make), windowClass};
}

bool fireControlEvent(HWND window, DISPID event, const DISPPARAMS& arguments) {
  const UINT id = LOWORD(static_cast<DWORD>(GetDlgCtrlID(window)));
  for (HWND above = GetParent(window); above; above = GetParent(above)) {
    CWnd* const object = CWnd::FromHandlePermanent(above);
    if (object && object->OnEvent(id, event, arguments)) return true;
  }
  CWnd* const own = CWnd::FromHandlePermanent(window);
  // A class that always is the control itself can't know its number: it writes -1.
  return own && (own->OnEvent(id, event, arguments) ||
                 own->OnEvent(static_cast<UINT>(-1), event, arguments));
}

CComVariant ambientProperty(HWND window, DISPID property) {
  CWnd* const control = CWnd::FromHandlePermanent(window);
  for (HWND above = GetParent(window); above; above = GetParent(above)) {
    CComVariant value;
    CWnd* const object = CWnd::FromHandlePermanent(above);
    if (object && object->OnAmbientProperty(control, property, &value)) return value;
  }
  return CComVariant();
}

}  // namespace platform

BOOL CWnd::CreateControl(REFCLSID classId, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent,
                         UINT id, CFile*, BOOL, BSTR) {
  const platform::ControlKind kind = platform::kindOf(classId);
  const LPCSTR windowClass = kind.windowClass ? kind.windowClass() : nullptr;
  // An unregistered class id has no maker and fails before a window is made.
  if (!kind.make ||
      !CWnd::Create(windowClass, text, style | WS_CHILD | WS_CLIPCHILDREN, rect, parent, id))
    return FALSE;
  // Attach takes over the maker's one reference without adding another.
  m_pControl.Attach(kind.make(m_hWnd));
  if (!m_pControl) {
    DestroyWindow();
    return FALSE;
  }
  // A control without IDispatch leaves this null, and ControlDispatch then gives null.
  m_pControl.QueryInterface(&m_pControlDispatch.p);
  return TRUE;
}

IDispatch* CWnd::ControlDispatch() const { return m_pControlDispatch; }

BOOL CWnd::OnAmbientProperty(CWnd*, DISPID, VARIANT*) { return FALSE; }
