#include "suite/postview/message/message_source_dialog.h"

#include "suite/postview/message/message_ids.h"

BEGIN_MESSAGE_MAP(CViewMessageSourceDlg, CEDialog)
ON_WM_SIZE()
ON_COMMAND(ID_BODY_COPY, &CViewMessageSourceDlg::OnCopy)
ON_COMMAND(ID_BODY_SELECT_ALL, &CViewMessageSourceDlg::OnSelectAll)
END_MESSAGE_MAP()

CViewMessageSourceDlg::CViewMessageSourceDlg(const CString& file, CWnd* parent)
    : CEDialog(IDD_MESSAGE_SOURCE, parent), m_strFile(file), m_source(this) {
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = IDD_MESSAGE_SOURCE;
}

BOOL CViewMessageSourceDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  ModifyStyle(0, WS_THICKFRAME | WS_MAXIMIZEBOX);
  m_source.SubclassDlgItem(IDC_SOURCE, this);
  CRect whole, source;
  GetWindowRect(&whole);
  m_source.GetWindowRect(&source);
  m_margins.SetRect(source.left - whole.left, source.top - whole.top, whole.right - source.right,
                    whole.bottom - source.bottom);
  m_source.SetReadOnly();
  m_source.DisplayFile(m_strFile);
  m_bPlaced = TRUE;
  // With the focus, but not all of it selected.
  m_source.SetFocus();
  m_source.SetSel(0, 0);
  return FALSE;
}

void CViewMessageSourceDlg::OnSize(UINT kind, int width, int height) {
  CEDialog::OnSize(kind, width, height);
  if (!m_bPlaced || kind == SIZE_MINIMIZED) return;
  CRect area;
  GetWindowRect(&area);
  area.DeflateRect(m_margins);
  ScreenToClient(&area);
  m_source.MoveWindow(&area);
}
