/*
 * Edits a profile's list of attachment filters as plain text, together with the setting for the
 * warning on opening attachments. The list lives in a file in the profile's folder and the setting
 * among the profile's own entries. Both are read when the dialog opens and written only with OK,
 * the file first.
 */
#include "suite/postprefs/attachment_filters_dialog.h"

#include "suite/postprefs/resource.h"

BEGIN_MESSAGE_MAP(CAttachmentFiltersDlg, CEDialog)
ON_BN_CLICKED(IDC_RESTORE_DEFAULTS, &CAttachmentFiltersDlg::OnRestoreDefaults)
END_MESSAGE_MAP()

namespace {

constexpr char section[] = "Mail", dontWarnEntry[] = "Don't warn on opening attachment";
constexpr UINT longestList = 128'000;

}  // namespace

CAttachmentFiltersDlg::CAttachmentFiltersDlg(const CString& profile, CWnd* parent)
    : CEDialog(IDD_ATTACHMENT_FILTERS, parent),
      m_settings(profile),
      m_strFolder(GetProfileDir(profile)),
      m_strFile(m_strFolder) {
  QvaPathAppend(m_strFile, "Attachment_Filters.dat");
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = IDD_ATTACHMENT_FILTERS;
}

BOOL CAttachmentFiltersDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  SendDlgItemMessage(IDC_FILTER_LIST, EM_LIMITTEXT, longestList);
  ShowList();
  CheckDlgButton(IDC_DONT_WARN, m_settings.GetProfileInt(section, dontWarnEntry, 0) != 0);
  return TRUE;
}

void CAttachmentFiltersDlg::ShowList() {
  // A missing file is no error and leaves the list empty. One that exists but can't be opened is
  // remembered, for OnOK to spare it.
  m_bUnreadable = FALSE;
  if (!FileExists(m_strFile)) return;
  CFile file;
  if (!file.Open(m_strFile, CFile::modeRead | CFile::shareExclusive)) {
    m_bUnreadable = TRUE;
    EMessageBox(IDS_FILTERS_UNREADABLE, MB_OK | MB_ICONEXCLAMATION);
    return;
  }
  // The extra char stays 0, so the text is terminated even when the read fills all 128,000.
  std::vector<char> text(longestList + 1);
  file.Read(text.data(), longestList);
  SetDlgItemText(IDC_FILTER_LIST, text.data());
}

// The file follows with OK.
void CAttachmentFiltersDlg::OnRestoreDefaults() {
  const LPCSTR name = MAKEINTRESOURCE(IDR_USUAL_FILTERS);
  const HINSTANCE module = AfxFindResourceHandle(name, "FILE");
  const HRSRC resource = FindResource(module, name, "FILE");
  const void* const text = resource ? LockResource(LoadResource(module, resource)) : nullptr;
  if (!text) return;
  // The length is passed along because the data of a resource needn't end with a zero.
  SetDlgItemText(IDC_FILTER_LIST, CString(static_cast<const char*>(text),
                                          static_cast<int>(SizeofResource(module, resource))));
}

void CAttachmentFiltersDlg::OnOK() {
  CString list;
  GetDlgItemText(IDC_FILTER_LIST, list);
  // An unreadable list stays unless the user has typed another one.
  if (!m_bUnreadable || !list.IsEmpty()) {
    try {
      // The folder must exist before the file can be written.
      CreateDirectoryPath(m_strFolder);
      RewriteFile(m_strFile, list);
    } catch (CFileException* exception) {
      exception->Delete();
      EMessageBox(IDS_FILTERS_NOT_SAVED, MB_OK | MB_ICONEXCLAMATION);
      // Leaves the dialog open with the typed list in it, and the setting for the warning isn't
      // written either.
      return;
    }
  }
  m_settings.WriteProfileInt(section, dontWarnEntry, IsDlgButtonChecked(IDC_DONT_WARN));
  CEDialog::OnOK();
}
