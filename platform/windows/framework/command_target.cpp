#include "platform/windows/framework/command_target.h"

#include "platform/windows/framework/app.h"
#include "platform/windows/framework/frames/menu.h"
#include "platform/windows/framework/wnd.h"

IMPLEMENT_DYNAMIC(CCmdTarget, CObject)

const AFX_MSGMAP* CCmdTarget::GetThisMessageMap() {
  static const AFX_MSGMAP_ENTRY none{0, 0, 0, 0, nullptr, nullptr};
  static const AFX_MSGMAP map{nullptr, &none};
  return &map;
}
const AFX_MSGMAP* CCmdTarget::GetMessageMap() const { return GetThisMessageMap(); }

namespace {

// What a handler found in a map is called with.
platform::MessageCall callFor(UINT message, int code, UINT id, void* extra) {
  platform::MessageCall call{message, id, 0, 0};
  if (message == WM_NOTIFY || message == WM_NOTIFY + WM_REFLECT_BASE) {
    const auto* const notify = static_cast<AFX_NOTIFY*>(extra);
    call.lParam = reinterpret_cast<LPARAM>(notify->pNMHDR);
    call.result = *notify->pResult;
  } else if (code == CN_UPDATE_COMMAND_UI || code == 0xFFFF) {
    call.lParam = reinterpret_cast<LPARAM>(extra);
  }
  return call;
}

bool dispatch(CCmdTarget* target, const AFX_MSGMAP_ENTRY& entry, int code, UINT id, void* extra) {
  platform::MessageCall call = callFor(entry.nMessage, code, id, extra);
  if (code == CN_UPDATE_COMMAND_UI) {
    auto* const item = static_cast<CCmdUI*>(extra);
    item->m_bContinueRouting = FALSE;
    const BOOL handled = entry.pfn(target, call) && !item->m_bContinueRouting;
    item->m_bContinueRouting = FALSE;
    return handled;
  }
  const BOOL handled = entry.pfn(target, call);
  if (call.message == WM_NOTIFY || call.message == WM_NOTIFY + WM_REFLECT_BASE)
    *static_cast<AFX_NOTIFY*>(extra)->pResult = call.result;
  return handled;
}

}  // namespace

BOOL CCmdTarget::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handler) {
  UINT message = WM_COMMAND;
  if (code != CN_UPDATE_COMMAND_UI) {
    const auto packed = static_cast<DWORD>(code);
    if (HIWORD(packed)) message = HIWORD(packed);
    code = LOWORD(packed);
  }
  for (const AFX_MSGMAP* map = GetMessageMap(); map;
       map = map->pfnGetBaseMap ? map->pfnGetBaseMap() : nullptr) {
    for (const AFX_MSGMAP_ENTRY* entry = map->lpEntries; entry->pfn; ++entry) {
      if (entry->nMessage != message || entry->nCode != static_cast<UINT>(code) ||
          id < entry->nID || id > entry->nLastID)
        continue;
      if (!handler) return dispatch(this, *entry, code, id, extra);
      handler->pTarget = this;
      handler->pmf = entry->pfn;
      return TRUE;
    }
  }
  return FALSE;
}

BOOL CCmdTarget::OnEvent(UINT id, DISPID event, const DISPPARAMS& arguments) {
  for (const AFX_EVENTSINKMAP* map = GetEventSinkMap(); map;
       map = map->pfnGetBaseMap ? map->pfnGetBaseMap() : nullptr) {
    for (const AFX_EVENTSINKMAP_ENTRY* entry = map->lpEntries; entry->pfn; ++entry) {
      if (entry->nCtrlID == id && entry->dispid == event) return entry->pfn(this, arguments);
    }
  }
  return FALSE;
}

void CCmdUI::Enable(BOOL on) {
  if (m_pMenu) {
    if (m_pSubMenu) return;  // a popup itself stays usable
    m_pMenu->EnableMenuItem(m_nIndex, MF_BYPOSITION | (on ? MF_ENABLED : MF_DISABLED | MF_GRAYED));
  } else {
    // Nothing that can't be used keeps the focus.
    if (!on && GetFocus() == m_pOther->m_hWnd)
      ::SendMessage(GetParent(m_pOther->m_hWnd), WM_NEXTDLGCTL, 0, FALSE);
    m_pOther->EnableWindow(on);
  }
  m_bEnableChanged = TRUE;
}

void CCmdUI::SetCheck(int check) {
  if (m_pMenu) {
    if (!m_pSubMenu)
      m_pMenu->CheckMenuItem(m_nIndex, MF_BYPOSITION | (check ? MF_CHECKED : MF_UNCHECKED));
  } else if (m_pOther->SendMessage(WM_GETDLGCODE) & DLGC_BUTTON) {
    m_pOther->SendMessage(BM_SETCHECK, static_cast<WPARAM>(check));
  }
}

void CCmdUI::SetRadio(BOOL on) {
  SetCheck(on != FALSE);
  if (!m_pMenu || m_pSubMenu) return;
  MENUITEMINFO info{};
  info.cbSize = sizeof info;
  info.fMask = MIIM_FTYPE;
  m_pMenu->GetMenuItemInfo(m_nIndex, &info, TRUE);
  info.fType |= MFT_RADIOCHECK;
  m_pMenu->SetMenuItemInfo(m_nIndex, &info, TRUE);
}

void CCmdUI::SetText(LPCSTR text) {
  if (m_pMenu) {
    if (m_pSubMenu) return;
    const UINT state =
        m_pMenu->GetMenuState(m_nIndex, MF_BYPOSITION) & ~(MF_BITMAP | MF_OWNERDRAW | MF_SEPARATOR);
    m_pMenu->ModifyMenu(m_nIndex, MF_BYPOSITION | MF_STRING | state, m_nID, text);
  } else {
    CString before;
    m_pOther->GetWindowText(before);
    if (before != text) m_pOther->SetWindowText(text);
  }
}

BOOL CCmdUI::DoUpdate(CCmdTarget* target, BOOL disableIfNoHandler) {
  if (m_nID == 0 || LOWORD(m_nID) == 0xFFFF) return TRUE;
  m_bEnableChanged = FALSE;
  const BOOL handled = target->OnCmdMsg(m_nID, CN_UPDATE_COMMAND_UI, this, nullptr);
  if (disableIfNoHandler && !m_bEnableChanged) {
    AFX_CMDHANDLERINFO info;
    Enable(target->OnCmdMsg(m_nID, CN_COMMAND, this, &info));
  }
  return handled;
}

namespace {
// A thread that has no program object shows the hourglass all the same.
void waitCursor(int code) {
  if (CWinApp* const app = AfxGetApp())
    app->DoWaitCursor(code);
  else
    SetCursor(LoadCursor(nullptr, code < 0 ? IDC_ARROW : IDC_WAIT));
}
}  // namespace

CWaitCursor::CWaitCursor() { waitCursor(1); }
CWaitCursor::~CWaitCursor() { waitCursor(-1); }
void CWaitCursor::Restore() { waitCursor(0); }
