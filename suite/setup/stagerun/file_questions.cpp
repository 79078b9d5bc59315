/*
 * Two modal dialogs for what FileCopier can't decide alone. The first yields a folder: OnBrowse
 * only fills the edit field and OnOK reads it, so typed and browsed folders go the same way. The
 * second shows both files with their dates and ends with the ID of the pressed button, which
 * ReplacesNewer evaluates.
 */
#include "suite/setup/stagerun/file_questions.h"

#include "suite/basekit/basekit.h"
#include "suite/setup/stagerun/resource.h"

BEGIN_MESSAGE_MAP(CLocateFileDlg, CEDialog)
ON_BN_CLICKED(IDC_BROWSE, &CLocateFileDlg::OnBrowse)
END_MESSAGE_MAP()

CLocateFileDlg::CLocateFileDlg(CWnd* parent, const CString& text, const char* folder,
                               const char* file, const char* title)
    : CEDialog(IDD_LOCATE_FILE, parent),
      m_strText(text),
      m_strFolder(folder),
      m_strFile(file),
      m_strTitle(title) {}

BOOL CLocateFileDlg::OnInitDialog() {
  const BOOL result = CEDialog::OnInitDialog();
  SetDlgItemText(IDC_PAGE_TEXT, m_strText);
  SendDlgItemMessage(IDC_SOURCE_FOLDER, EM_LIMITTEXT, 255);
  SetDlgItemText(IDC_SOURCE_FOLDER, m_strFolder);
  return result;
}

void CLocateFileDlg::OnBrowse() {
  CString folder;
  GetDlgItemText(IDC_SOURCE_FOLDER, folder);
  CFileDialog dialog(TRUE, nullptr, m_strFile,
                     OFN_PATHMUSTEXIST | OFN_FILEMUSTEXIST | OFN_HIDEREADONLY, nullptr, this);
  // Only a pointer is stored, so folder has to live until DoModal returns.
  dialog.m_ofn.lpstrInitialDir = folder;
  if (dialog.DoModal() != IDOK) return;
  CString chosen = dialog.GetPathName();
  // The name of the chosen file is dropped, because FindSource appends the one from the script.
  PathCutFileName(chosen);
  SetDlgItemText(IDC_SOURCE_FOLDER, chosen);
}

void CLocateFileDlg::OnOK() {
  // The folder isn't checked here: FindSource looks for the file in it and opens the dialog again
  // if it is missing.
  GetDlgItemText(IDC_SOURCE_FOLDER, m_strFolder);
  EndDialog(IDOK);
}

void CLocateFileDlg::OnCancel() {
  // If the user doesn't confirm, the dialog stays open.
  if (ExitMessageBox(this, m_strTitle)) EndDialog(IDCANCEL);
}

// The range from 5 to 8 takes in IDYES (6) and IDNO (7) too, so OnButton handles all four answers.
BEGIN_MESSAGE_MAP(CReplaceFileDlg, CEDialog)
ON_COMMAND_RANGE(IDC_NO_TO_ALL, IDC_YES_TO_ALL, &CReplaceFileDlg::OnButton)
END_MESSAGE_MAP()

CReplaceFileDlg::CReplaceFileDlg(CWnd* parent, const char* source, const char* target)
    : CEDialog(IDD_REPLACE_FILE, parent), m_strSource(source), m_strTarget(target) {}

BOOL CReplaceFileDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  ShowFile(IDC_SOURCE_FILE, IDC_SOURCE_DATE, m_strSource);
  ShowFile(IDC_TARGET_FILE, IDC_TARGET_DATE, m_strTarget);
  // Enter then keeps the newer file. Returning FALSE stops Windows from moving the focus to the
  // first control.
  GetDlgItem(IDNO)->SetFocus();
  return FALSE;
}

// "Thursday, May 4, 2000, 3:30 PM"; empty for a file that can't tell.
static CString modificationTime(const char* path) {
  CFileStatus status;
  if (!CFile::GetStatus(path, status)) return {};
  SYSTEMTIME time{};
  if (!status.m_mtime.GetAsSystemTime(time)) return {};
  char date[100] = "", hour[100] = "";
  GetDateFormat(LOCALE_USER_DEFAULT, DATE_LONGDATE, &time, nullptr, date, sizeof date);
  GetTimeFormat(LOCALE_USER_DEFAULT, TIME_NOSECONDS, &time, nullptr, hour, sizeof hour);
  CString text;
  text.Format("%s, %s", date, hour);
  return text;
}

void CReplaceFileDlg::ShowFile(UINT nameId, UINT dateId, CString path) {
  SetDlgItemText(static_cast<int>(dateId), modificationTime(path));
  path.MakeLower();
  CWnd* name = GetDlgItem(static_cast<int>(nameId));
  CRect area;
  name->GetClientRect(area);
  CClientDC context(name);
  // Measured in the font of the dialog, so that the shortened path fits as it is drawn.
  CFont* former = context.SelectObject(GetFont());
  PathShortenFileNameRect(path, context, area);
  context.SelectObject(former);
  name->SetWindowText(path);
}
