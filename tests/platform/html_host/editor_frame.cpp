/*
 * Hosts the DHTML editing control in a frame and passes the menu's formatting commands to it.
 * Creating the frame makes the control and keeps its interface, on which the command and update
 * handlers rely. The menu ids are the control's own DECMD numbers, so they are cast and need no
 * table.
 */
#include "tests/platform/html_host/editor_frame.h"

#include "tests/platform/html_host/resource.h"

BEGIN_MESSAGE_MAP(CEditorFrame, CFrameWnd)
ON_WM_SETFOCUS()
ON_COMMAND_RANGE(DECMD_BOLD, DECMD_UNORDERLIST, &CEditorFrame::OnEditCommand)
ON_UPDATE_COMMAND_UI_RANGE(DECMD_BOLD, DECMD_UNORDERLIST, &CEditorFrame::OnUpdateEditCommand)
END_MESSAGE_MAP()

CEditorFrame::CEditorFrame() {
  Create(nullptr, "New page", WS_OVERLAPPEDWINDOW, CRect(60, 60, 660, 460), nullptr,
         MAKEINTRESOURCE(IDR_EDITOR));
}

BOOL CEditorFrame::OnCreateClient(LPCREATESTRUCT, CCreateContext*) {
  if (!m_wndEditor.CreateControl(CLSID_DHTMLEdit, "", WS_VISIBLE, CRect(0, 0, 0, 0), this,
                                 AFX_IDW_PANE_FIRST))
    return FALSE;
  m_pEditor = CComQIPtr<IDHTMLEdit>(m_wndEditor.GetControlUnknown());
  return SUCCEEDED(m_pEditor->put_DocumentHTML(CComBSTR("")));
}

void CEditorFrame::RecalcLayout(BOOL) {
  CRect area;
  GetClientRect(area);
  if (m_wndEditor.m_hWnd) m_wndEditor.MoveWindow(area);
}

void CEditorFrame::OnEditCommand(UINT command) {
  m_pEditor->ExecCommand(static_cast<DHTMLEDITCMDID>(command), OLECMDEXECOPT_DODEFAULT, nullptr,
                         nullptr);
}
void CEditorFrame::OnUpdateEditCommand(CCmdUI* item) {
  DHTMLEDITCMDF status{};
  m_pEditor->QueryStatus(static_cast<DHTMLEDITCMDID>(item->m_nID), &status);
  // DECMDF_ENABLED has two bits, so both must be compared: disabled is 1 and fails, while latched
  // is 7 and counts as enabled.
  item->Enable((status & DECMDF_ENABLED) == DECMDF_ENABLED);
  item->SetCheck(status == DECMDF_LATCHED);
}
