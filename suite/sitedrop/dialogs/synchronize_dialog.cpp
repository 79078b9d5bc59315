/*
 * Asks in which directions a local and a remote folder are to be synchronised, and with which
 * options. The default profile gives the first choices, which go into the check boxes. From then
 * on the boxes lead: m_choices is read from them at a click on either direction and again at OK,
 * which also stores them in the profile.
 */
#include "suite/sitedrop/dialogs/synchronize_dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/sitedrop/resource.h"
#include "suite/siteprefs/ftp.h"

BEGIN_MESSAGE_MAP(CSynchronizeDlg, CEDialog)
ON_BN_CLICKED(IDC_UPDATE_REMOTE, &CSynchronizeDlg::OnChange)
ON_BN_CLICKED(IDC_UPDATE_LOCAL, &CSynchronizeDlg::OnChange)
END_MESSAGE_MAP()

CSynchronizeDlg::CSynchronizeDlg(const CString& localFolder, const CString& remoteFolder,
                                 CWnd* owner)
    : CEDialog(IDD_SYNCHRONIZE, owner), m_strLocal(localFolder), m_strRemote(remoteFolder) {
  m_strHelpFile = "Webspace.hlp";
  m_nHelpID = IDD_SYNCHRONIZE;
}

BOOL CSynchronizeDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  CFtp settings;
  settings.Load(CProfileReg::GetDefaultProfileName());
  // Nothing is deleted as long as the user can't see that choice.
  m_choices.updateRemote = settings.GetSynchRemote();
  m_choices.updateLocal = settings.GetSynchLocal();
  m_choices.subfolders = settings.GetSynchIncludeSubFolders();
  m_choices.confirmOverwrites = settings.GetConfirmOverwrite();
  CheckDlgButton(IDC_UPDATE_REMOTE, m_choices.updateRemote != FALSE);
  CheckDlgButton(IDC_UPDATE_LOCAL, m_choices.updateLocal != FALSE);
  CheckDlgButton(IDC_INCLUDE_SUBFOLDERS, m_choices.subfolders != FALSE);
  CheckDlgButton(IDC_CONFIRM_OVERWRITES, m_choices.confirmOverwrites != FALSE);
  SetDlgItemText(IDC_LOCAL_FOLDER, m_strLocal);
  SetDlgItemText(IDC_REMOTE_FOLDER, m_strRemote);
  // The labels get a bold copy of the dialog's own font. It has to be a member, since a control
  // doesn't take over the font it is given and goes on using it.
  LOGFONT font{};
  GetFont()->GetLogFont(&font);
  font.lfWeight = FW_BOLD;
  m_fontBold.CreateFontIndirect(&font);
  for (const int label : {IDC_LOCAL_LABEL, IDC_REMOTE_LABEL})
    GetDlgItem(label)->SetFont(&m_fontBold);
  // No click has come yet, so the state of the OK button must be set once for the loaded choices.
  OnChange();
  return TRUE;
}

void CSynchronizeDlg::ReadControls() {
  m_choices.updateRemote = IsDlgButtonChecked(IDC_UPDATE_REMOTE) != 0;
  m_choices.updateLocal = IsDlgButtonChecked(IDC_UPDATE_LOCAL) != 0;
  m_choices.subfolders = IsDlgButtonChecked(IDC_INCLUDE_SUBFOLDERS) != 0;
  m_choices.confirmOverwrites = IsDlgButtonChecked(IDC_CONFIRM_OVERWRITES) != 0;
}

// Serves the two direction boxes only. The other two don't affect the OK button, and OnOK reads
// them in any case.
void CSynchronizeDlg::OnChange() {
  ReadControls();
  GetDlgItem(IDOK)->EnableWindow(m_choices.updateRemote || m_choices.updateLocal);
}

void CSynchronizeDlg::OnOK() {
  ReadControls();
  const CString profile = CProfileReg::GetDefaultProfileName();
  CFtp settings;
  // Loaded again before the changes, so that saving leaves the profile's other settings as they
  // are stored.
  settings.Load(profile);
  settings.SetSynchRemote(m_choices.updateRemote);
  settings.SetSynchLocal(m_choices.updateLocal);
  settings.SetSynchIncludeSubFolders(m_choices.subfolders);
  settings.SetConfirmOverwrite(m_choices.confirmOverwrites);
  static_cast<void>(settings.Save(profile));  // else it proposes the former ones the next time
  CEDialog::OnOK();
}
