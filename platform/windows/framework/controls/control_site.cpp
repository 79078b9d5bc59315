#include "platform/windows/framework/controls/control_site.h"

namespace platform {
namespace {

struct Makers {
  std::mutex lock;
  std::map<CLSID, ControlMaker> all;
};
Makers& makers() {
  static auto& known = *new Makers;
  return known;
}

ControlMaker makerOf(REFCLSID classId) {
  const std::lock_guard guard(makers().lock);
  const auto found = makers().all.find(classId);
  return found == makers().all.end() ? ControlMaker() : found->second;
}

}  // namespace

void registerControl(REFCLSID classId, ControlMaker make) {
  const std::lock_guard guard(makers().lock);
  makers().all[classId] = std::move(make);
}

bool fireControlEvent(HWND window, DISPID event, const DISPPARAMS& arguments) {
  const UINT id = LOWORD(static_cast<DWORD>(GetDlgCtrlID(window)));
  for (HWND above = GetParent(window); above; above = GetParent(above)) {
    CWnd* const object = CWnd::FromHandlePermanent(above);
    if (object && object->OnEvent(id, event, arguments)) return true;
  }
  CWnd* const own = CWnd::FromHandlePermanent(window);
  return own && own->OnEvent(id, event, arguments);
}

}  // namespace platform

BOOL CWnd::CreateControl(REFCLSID classId, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent,
                         UINT id, CFile*, BOOL, BSTR) {
  const platform::ControlMaker make = platform::makerOf(classId);
  if (!make || !CWnd::Create(nullptr, text, style | WS_CHILD | WS_CLIPCHILDREN, rect, parent, id))
    return FALSE;
  m_pControl.Attach(make(m_hWnd));
  if (!m_pControl) {
    DestroyWindow();
    return FALSE;
  }
  m_pControl.QueryInterface(&m_pControlDispatch.p);
  return TRUE;
}

IDispatch* CWnd::ControlDispatch() const { return m_pControlDispatch; }

BOOL CWnd::OnAmbientProperty(CWnd*, DISPID, VARIANT*) { return FALSE; }
