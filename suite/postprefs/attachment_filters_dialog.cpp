#include "suite/postprefs/attachment_filters_dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/pathkit/resource_util.h"
#include "suite/postprefs/resource.h"

BEGIN_MESSAGE_MAP(CAttachmentFiltersDlg, CEDialog)
ON_BN_CLICKED(IDC_RESTORE_DEFAULTS, &CAttachmentFiltersDlg::OnRestoreDefaults)
END_MESSAGE_MAP()

namespace {

constexpr char section[] = "Mail", dontWarnEntry[] = "Don't warn on opening attachment";
constexpr UINT longestList = 128'000;

}  // namespace

CAttachmentFiltersDlg::CAttachmentFiltersDlg(CWnd* parent)
    : CEDialog(IDD_ATTACHMENT_FILTERS, parent),
      m_strFile(GetProfileDir(CProfileReg::GetDefaultProfileName())) {
  QvaPathAppend(m_strFile, "Attachment_Filters.dat");
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = IDD_ATTACHMENT_FILTERS;
}

BOOL CAttachmentFiltersDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  SendDlgItemMessage(IDC_FILTER_LIST, EM_LIMITTEXT, longestList);
  ShowList();
  CheckDlgButton(IDC_DONT_WARN, CProfileReg().GetProfileInt(section, dontWarnEntry, 0) != 0);
  return TRUE;
}

void CAttachmentFiltersDlg::ShowList() {
  m_bUnreadable = FALSE;
  if (!FileExists(m_strFile)) return;
  CFile file;
  if (!file.Open(m_strFile, CFile::modeRead | CFile::shareExclusive)) {
    m_bUnreadable = TRUE;
    EMessageBox(IDS_FILTERS_UNREADABLE, MB_OK | MB_ICONEXCLAMATION);
    return;
  }
  std::vector<char> text(longestList + 1);
  file.Read(text.data(), longestList);
  SetDlgItemText(IDC_FILTER_LIST, text.data());
}

void CAttachmentFiltersDlg::OnRestoreDefaults() {
  if (CResourceUtil::Extract(MAKEINTRESOURCE(IDR_USUAL_FILTERS), "FILE", m_strFile,
                             AfxFindResourceHandle(MAKEINTRESOURCE(IDR_USUAL_FILTERS), "FILE")))
    ShowList();
}

void CAttachmentFiltersDlg::OnOK() {
  CString list;
  GetDlgItemText(IDC_FILTER_LIST, list);
  // An unreadable list stays unless the user has typed another one.
  if (!m_bUnreadable || !list.IsEmpty()) {
    try {
      RewriteFile(m_strFile, list);
    } catch (CFileException* exception) {
      exception->Delete();
      EMessageBox(IDS_FILTERS_NOT_SAVED, MB_OK | MB_ICONEXCLAMATION);
      return;
    }
  }
  CProfileReg().WriteProfileInt(section, dontWarnEntry, IsDlgButtonChecked(IDC_DONT_WARN));
  CEDialog::OnOK();
}
