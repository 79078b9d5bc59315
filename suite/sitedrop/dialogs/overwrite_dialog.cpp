#include "suite/sitedrop/dialogs/overwrite_dialog.h"

#include "suite/sitedrop/resource.h"

BEGIN_MESSAGE_MAP(CPromptOverwriteDlg, CEDialog)
ON_COMMAND_RANGE(IDYES, IDNO, &CPromptOverwriteDlg::OnAnswer)
ON_COMMAND_RANGE(IDC_YES_TO_ALL, IDC_NO_TO_ALL, &CPromptOverwriteDlg::OnAnswer)
END_MESSAGE_MAP()

CPromptOverwriteDlg::CPromptOverwriteDlg(const CString& question, const char* caption, CWnd* owner)
    : CEDialog(IDD_OVERWRITE, owner), m_strQuestion(question) {
  m_strTitle = caption;
}

BOOL CPromptOverwriteDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  SetDlgItemText(IDC_OVERWRITE_TEXT, m_strQuestion);
  return TRUE;
}

COverwriteQuestions::Answer COverwriteQuestions::Ask(const CString& name) {
  if (m_forAll) return *m_forAll;
  CString question;
  question.Format(CString(MAKEINTRESOURCE(IDS_OVERWRITE)), name.GetString());
  switch (CPromptOverwriteDlg(question, "Warning").DoModal()) {
    case IDYES:
      return replace;
    case IDNO:
      return skip;
    case IDC_YES_TO_ALL:
      return m_forAll.emplace(replace);
    case IDC_NO_TO_ALL:
      return m_forAll.emplace(skip);
    default:
      return m_forAll.emplace(cancel);
  }
}
