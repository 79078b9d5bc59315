/*
 * Lists the account summary under a Finish button and lets the member save or print it. FillList
 * loads the default profile and fills the list box when the page opens. OnSave and OnPrint both
 * use WriteSummary, which reads the lines back from the list, so nothing is written when the list
 * is empty.
 */
#include "suite/enrollwiz/pages/summary_page.h"

#include "platform/shell/host_settings.h"
#include "platform/shell/shell.h"
#include "suite/basekit/basekit.h"
#include "suite/enrollwiz/account/summary.h"
#include "suite/mfcplus/whole_lines.h"

IMPLEMENT_DYNCREATE(CPrintPage, CWizardPage)

namespace {
constexpr std::uint64_t lastError = 32;  // of ShellExecute
// In dialog units, four of which make an average character: 33 / 4 is a little over eight.
constexpr int tabWidth = 33;             // eight characters, as on paper
}  // namespace

BEGIN_MESSAGE_MAP(CPrintPage, CWizardPage)
ON_BN_CLICKED(IDC_SAVE, &CPrintPage::OnSave)
ON_BN_CLICKED(IDC_PRINT, &CPrintPage::OnPrint)
END_MESSAGE_MAP()

void CPrintPage::SetWizardButtons(int keep) {
  CWizardPage::SetWizardButtons(keep);
  ShowWizardButton(ID_WIZBACK, SW_HIDE, nullptr);
  ShowWizardButton(IDCANCEL, SW_HIDE, nullptr);
  // Finish is the Next button under another caption, which is why OnWizardCancel posts ID_WIZNEXT.
  ShowWizardButton(ID_WIZNEXT, SW_SHOW, "&Finish");
  CETabPage::SetWizardButtons(1);
}

// There is nothing left to cancel.
BOOL CPrintPage::OnWizardCancel() {
  // Posted rather than sent, so that this handler has returned before Finish is dealt with.
  GetParent()->PostMessage(WM_COMMAND, ID_WIZNEXT);
  return FALSE;
}

int CPrintPage::Tell(UINT textId, UINT type) {
  CString title;
  GetWindowText(title);
  return MessageBox(CString(MAKEINTRESOURCE(int(textId))), title, type);
}

BOOL CPrintPage::OnInitDialog() {
  CWizardPage::OnInitDialog();
  SetText(IDC_SUMMARY_DESCRIPTION, IDS_SUMMARY_DESCRIPTION);
  int stop = tabWidth;
  static_cast<CListBox*>(GetDlgItem(IDC_SUMMARY))->SetTabStops(1, &stop);
  if (!FillList()) Tell(IDS_SUMMARY_FAILED, MB_OK | MB_ICONWARNING);
  return TRUE;
}

// False if the profile can't be loaded or summed up; the list is then left untouched.
bool CPrintPage::FillList() {
  if (Profile().Load(CProfile::GetDefault()) != 0) return false;
  CStringArray lines;
  if (!makeAccountSummary(*this, Profile(), lines)) return false;
  auto& list = *static_cast<CListBox*>(GetDlgItem(IDC_SUMMARY));
  for (int i = 0; i < lines.GetSize(); ++i) list.AddString(lines[i]);
  // SetTabStops took dialog units, but the width handed on here is in pixels, so it is converted
  // first.
  CRect tab(0, 0, tabWidth, 0);
  MapDialogRect(&tab);
  showWholeLines(list, tab.Width());
  return true;
}

HBRUSH CPrintPage::OnCtlColor(CDC* dc, CWnd* control, UINT type) {
  const HBRUSH usual = CWizardPage::OnCtlColor(dc, control, type);
  if (control->GetDlgCtrlID() != IDC_SUMMARY) return usual;
  dc->SetBkColor(GetSysColor(COLOR_WINDOW));
  // A system brush, which nobody may delete.
  return GetSysColorBrush(COLOR_WINDOW);
}

// False for an empty path, an empty list or a failed write. The failure is reported here, so
// callers need not tell the member again.
bool CPrintPage::WriteSummary(const CString& path) {
  auto& list = *static_cast<CListBox*>(GetDlgItem(IDC_SUMMARY));
  if (path.IsEmpty() || list.GetCount() == 0) return false;
  CStringArray lines;
  for (int i = 0; i < list.GetCount(); ++i) {
    CString line;
    list.GetText(i, line);
    lines.Add(line);
  }
  try {
    rewriteTextFile(path, lines);
  } catch (CException* failure) {
    failure->ReportError();
    failure->Delete();
    return false;
  }
  return true;
}

// ---- Saving and printing -----------------------------------------------------------------------

void CPrintPage::OnSave() {
  // A '%' in the resource stands for the separator: "Text%*.txt%%" becomes "Text|*.txt||".
  CString filter(MAKEINTRESOURCE(IDS_SUMMARY_FILTER));
  filter.Replace('%', '|');
  CString name = m_strPath;
  // Until a save has succeeded, a name in the documents folder is suggested; after that, the path
  // used last.
  if (!m_bSaved) {
    char documents[MAX_PATH] = "";
    if (!SHGetSpecialFolderPath(m_hWnd, documents, CSIDL_PERSONAL, TRUE))
      lstrcpyn(documents, "C:\\My Documents", sizeof documents);
    name = documents;
    QvaPathAppend(name, summaryFileName(Profile()) + ".TXT");
  }
  CFileDialog dialog(FALSE, "TXT", name, OFN_OVERWRITEPROMPT | OFN_HIDEREADONLY, filter, this);
  // The dialog keeps only a pointer to the title, so this string must live until DoModal returns.
  const CString title(MAKEINTRESOURCE(IDS_SAVE_SUMMARY));
  dialog.m_ofn.lpstrTitle = title;
  if (dialog.DoModal() != IDOK) return;
  m_strPath = dialog.GetPathName();
  m_bSaved = WriteSummary(m_strPath);
}

void CPrintPage::OnPrint() {
  CPrintDialog printer(FALSE, PD_ALLPAGES | PD_NOPAGENUMS | PD_NOSELECTION | PD_HIDEPRINTTOFILE,
                       this);
  // Fails when there is no default printer.
  if (!printer.GetDefaults()) return OfferPrinter();
  const CWaitCursor wait;
  const CString path = unusedSummaryFile(Profile());
  if (!WriteSummary(path)) return;
  const HINSTANCE accepted = ShellExecute(m_hWnd, "print", path, nullptr, nullptr, SW_HIDE);
  DeleteFile(path);
  // ShellExecute reports success with a value above 32.
  if (accepted.number() <= lastError) return;
  SetForegroundWindow();
  Tell(IDS_SENT_TO_PRINTER, MB_OK | MB_ICONINFORMATION);
}

// Only Windows 98 and NT get the offer to install a printer; elsewhere, or if the setup doesn't
// open, the member is told that one is needed. Finish is enabled whatever the outcome.
void CPrintPage::OfferPrinter() {
  if (!IsWin98() && !WindowsNT()) {
    Tell(IDS_PRINTER_NEEDED, MB_OK | MB_ICONINFORMATION);
  } else if (Tell(IDS_INSTALL_PRINTER, MB_YESNO | MB_ICONQUESTION) == IDYES) {
    if (!platform::openPrinterSetup()) Tell(IDS_PRINTER_NEEDED, MB_OK | MB_ICONINFORMATION);
  }
  GetParent()->GetDlgItem(ID_WIZNEXT)->EnableWindow();
}
