/*
 * Frames the attachment list: draws a narrow band above it, gives it the remaining space and hands
 * it the focus. Notices from the list are passed on to the parent, whose answer goes back.
 */
#include "suite/postview/attach/attach_ctrl.h"

#include "suite/postview/message/message_ids.h"

BEGIN_MESSAGE_MAP(CAttachCtrl, CWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_PAINT()
ON_MESSAGE(WM_ATTACHMENT_ADDED, &CAttachCtrl::OnAdded)
ON_MESSAGE(WM_ATTACHMENT_REMOVED, &CAttachCtrl::OnRemoved)
ON_COMMAND(ID_ATTACH_FILE, &CAttachCtrl::AddFiles)
ON_COMMAND(ID_SAVE_ATTACHMENTS, &CAttachCtrl::SaveAll)
END_MESSAGE_MAP()

namespace {
constexpr int bandHeight = 3;
}

bool CAttachCtrl::Create(CWnd* parent, UINT childID) {
  // Starts hidden and without a size; the owner has to place and show it.
  return CWnd::Create(nullptr, "", WS_CHILD | WS_CLIPCHILDREN, CRect(0, 0, 0, 0), parent, childID);
}

int CAttachCtrl::OnCreate(LPCREATESTRUCT description) {
  if (CWnd::OnCreate(description) == -1) return -1;
  // -1 makes the creation of this window fail if the list can't be made.
  return m_list.Create(WS_CHILD | WS_VISIBLE | WS_TABSTOP, CRect(0, 0, 0, 0), this, m_list.id) ? 0
                                                                                               : -1;
}

void CAttachCtrl::OnSize(UINT kind, int width, int height) {
  CWnd::OnSize(kind, width, height);
  // A height of 100 leaves 97 for the list, a height of 2 leaves 0.
  if (m_list.m_hWnd) m_list.MoveWindow(0, bandHeight, width, std::max(height - bandHeight, 0));
}

void CAttachCtrl::OnSetFocus(CWnd*) { m_list.SetFocus(); }

bool CAttachCtrl::HasFocus() const {
  const CWnd* const focus = CWnd::GetFocus();
  // Usually the list has the focus, not this window, so children count too.
  return focus && m_hWnd && (focus == this || IsChild(focus));
}

void CAttachCtrl::OnPaint() {
  CPaintDC context(this);
  CRect band;
  GetClientRect(&band);
  band.bottom = bandHeight;
  context.FillSolidRect(&band, GetSysColor(COLOR_BTNFACE));
  context.Draw3dRect(&band, RGB(255, 255, 255), RGB(128, 128, 128));
}

LRESULT CAttachCtrl::OnAdded(WPARAM, LPARAM) {
  return GetParent()->SendMessage(WM_ATTACHMENT_ADDED);
}
LRESULT CAttachCtrl::OnRemoved(WPARAM, LPARAM) {
  return GetParent()->SendMessage(WM_ATTACHMENT_REMOVED);
}
