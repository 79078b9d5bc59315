#include "suite/webpane/favorites/favorites_dialog.h"

#include "suite/webpane/local_pages.h"

CFavoritesDialog::CFavoritesDialog(UINT templateId, CWnd* parent) : CEDialog(templateId, parent) {
  m_strHelpFile = localPagePath("Browser.hlp");
  m_nHelpID = templateId;
}

BOOL CFavoritesDialog::OnInitDialog() {
  CEDialog::OnInitDialog();
  EnableToolTips();
  return TRUE;
}

CString CFavoritesDialog::GetText(int control) const {
  CString text;
  GetDlgItemText(control, text);
  return text;
}

int CFavoritesDialog::Report(UINT textId, const CString& name, UINT type) {
  CString text;
  text.Format(textId, name);
  return EMessageBox(text, type, textId);
}
