/*
 * Moves text between the small dialogs' controls and their public members, where the caller reads
 * it after OK. The address is checked while it is typed, not when the dialog closes.
 */
#include "suite/import/notify/small_dialogs.h"

#include "suite/basekit/basekit.h"

BEGIN_MESSAGE_MAP(CAddAddressDlg, CEDialog)
ON_EN_CHANGE(IDC_ADDRESS, &CAddAddressDlg::OnAddressEdited)
END_MESSAGE_MAP()

void CAddAddressDlg::DoDataExchange(CDataExchange* exchange) {
  CEDialog::DoDataExchange(exchange);
  DDX_Text(exchange, IDC_NAME, m_strName);
  DDX_Text(exchange, IDC_ADDRESS, m_strAddress);
}

void CAddAddressDlg::OnAddressEdited() {
  CString ignored;
  UpdateData(TRUE);
  // The text that the check hands back isn't shown; the disabled button is the sole sign of a bad
  // address.
  GetDlgItem(IDOK)->EnableWindow(IsValidNotifyEmailAddress(m_strAddress, ignored));
}

void CEditMessageDlg::DoDataExchange(CDataExchange* exchange) {
  CEDialog::DoDataExchange(exchange);
  DDX_Text(exchange, IDC_MESSAGE, m_strText);
}

BOOL CEditMessageDlg::OnInitDialog() {
  constexpr int points = 10;
  CEDialog::OnInitDialog();
  const CClientDC screen(this);
  LOGFONT font{};
  // A negative height means the characters without their leading. At 96 dots per inch, 10 points
  // give -13.
  font.lfHeight = -MulDiv(points, screen.GetDeviceCaps(LOGPIXELSY), 72);
  lstrcpyn(font.lfFaceName, "Arial", LF_FACESIZE);
  m_font.CreateFontIndirect(&font);
  // Nothing is selected: the first letter that is typed would replace the whole text.
  CWnd* const editor = GetDlgItem(IDC_MESSAGE);
  editor->SetFont(&m_font);
  editor->SetFocus();
  editor->SendMessage(EM_SETSEL, 0, 0);
  // TRUE would let the dialog move the focus set above.
  return FALSE;
}

BOOL CRemoveAddressDlg::OnInitDialog() {
  CDontShowDlg::OnInitDialog();
  SetDlgItemText(IDC_REMOVE_TEXT, CString(MAKEINTRESOURCE(IDS_REMOVE_QUESTION)));
  return TRUE;
}
