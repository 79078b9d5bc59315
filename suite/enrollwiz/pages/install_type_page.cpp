#include "suite/enrollwiz/pages/install_type_page.h"

#include "platform/shell/shell.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/files/folders.h"

IMPLEMENT_DYNCREATE(CInstallTypePage, CWizardPage)

BEGIN_MESSAGE_MAP(CInstallTypePage, CWizardPage)
ON_EN_CHANGE(IDC_DESTINATION, &CInstallTypePage::OnDestinationChanged)
ON_BN_CLICKED(IDC_BROWSE, &CInstallTypePage::OnBrowse)
ON_CONTROL(STN_CLICKED, IDI_PAGE, &CInstallTypePage::OnSkipNetwork)
ON_WM_RBUTTONDBLCLK()
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

namespace {

constexpr int rootLength = 3;  // "C:\"

LONGLONG requiredSpace() {
  constexpr LONGLONG megabyte = 1'048'576;
  return theApp.GetConfiguration().GetReqSpace() * megabyte;
}

LONGLONG freeSpace(char drive) {
  constexpr LONGLONG kilobyte = 1024;
  LONGLONG free = 0;
  GetDiskSpace(static_cast<unsigned char>(drive), nullptr, &free);
  return free * kilobyte;
}

bool isLocal(char drive) {
  constexpr UINT localTypes = 0x3;
  return GetDriveType(CString(drive) + ":\\") & localTypes;
}

bool hasRoot(const CString& path) {
  return path.GetLength() >= rootLength && path[1] == ':' && path[2] == '\\';
}

}  // namespace

BOOL CInstallTypePage::OnInitDialog() {
  CWizardPage::OnInitDialog();
  CString destination = theApp.GetSetupData().GetInstallDir();
  if (destination.IsEmpty()) destination = theApp.GetConfiguration().GetDefaultInstallDir();
  if (theApp.GetConfiguration().GetDisableCustomInstall()) {
    Show({IDC_EXPERT}, false);
    SetDlgItemText(IDC_TYPICAL, "Install");
  }
  CheckRadioButton(IDC_TYPICAL, IDC_EXPERT, IDC_TYPICAL);
  for (const int id : {IDC_TYPICAL, IDC_EXPERT}) GetDlgItem(id)->SetFont(&GetBoldFont());
  if (requiredSpace() > 0) {
    CString size, text;
    FormatDiskSpaceString(size, requiredSpace());
    AfxFormatString1(text, IDS_SPACE_REQUIRED, size);
    SetDlgItemText(IDC_SPACE_REQUIRED, text);
    if (!MoveToDriveWithRoom(destination)) {
      tellUser(this, IDS_NO_SPACE_ANYWHERE, MB_OK | MB_ICONINFORMATION);
      GetParent()->PostMessage(WM_COMMAND, idCloseWithoutAsking);
      return TRUE;
    }
  }
  SetDlgItemText(IDC_DESTINATION, destination);
  ShowAvailableSpace();
  return TRUE;
}

bool CInstallTypePage::MoveToDriveWithRoom(CString& destination) {
  if (hasRoot(destination) && freeSpace(destination[0]) >= requiredSpace()) return true;
  for (char drive = 'c'; drive <= 'z'; ++drive) {
    if (!isLocal(drive) || freeSpace(drive) <= requiredSpace()) continue;
    if (!destination.IsEmpty()) destination.SetAt(0, drive);
    return true;
  }
  return false;
}

void CInstallTypePage::ShowAvailableSpace() {
  const CString destination = GetText(IDC_DESTINATION);
  CString text;
  if (hasRoot(destination)) {
    CString total, free;
    GetDiskSpace(static_cast<unsigned char>(destination[0]), total, free);
    text.Format(IDS_SPACE_AVAILABLE, destination.Left(1).MakeUpper()[0], free);
  }
  SetDlgItemText(IDC_SPACE_AVAILABLE, text);
  m_drive = destination[0];
}

void CInstallTypePage::OnDestinationChanged() {
  const CString destination = GetText(IDC_DESTINATION);
  if (hasRoot(destination) && destination[0] != m_drive) ShowAvailableSpace();
}

void CInstallTypePage::OnBrowse() {
  CString destination = GetText(IDC_DESTINATION);
  if (FolderBrowser(this, destination, nullptr) != 0) return;
  SetDlgItemText(IDC_DESTINATION, destination);
  OnDestinationChanged();
}

int CInstallTypePage::ValidatePage(CString& message) {
  const CString destination = GetText(IDC_DESTINATION);
  if (!IsValidPath(destination, message)) return IDC_DESTINATION;
  if (!DiskExists(static_cast<unsigned char>(destination[0])))
    return Refuse(message, IDS_NO_SUCH_DRIVE, IDC_DESTINATION);
  if (freeSpace(destination[0]) < requiredSpace()) {
    message.Format(IDS_NO_SPACE_ON_DRIVE, destination.Left(rootLength));
    return IDC_DESTINATION;
  }
  if (destination.GetLength() <= rootLength ||
      CString(destination).MakeUpper().Find(basekit::windowsFolder().MakeUpper()) >= 0)
    return Refuse(message, IDS_INVALID_DESTINATION, IDC_DESTINATION);
  const bool isExpert = IsChecked(IDC_EXPERT);
  if (isExpert && PathExists(destination) &&
      tellUser(this, IDS_OVERWRITE_FOLDER, MB_YESNO | MB_ICONQUESTION) != IDYES)
    return IDC_DESTINATION;
  CSetupData& setup = theApp.GetSetupData();
  setup.SetCustomSetupMode(isExpert);
  setup.SetInstallDir(destination);
  setup.SetUserDir(destination);
  return 0;
}

// For those who try the wizard out.
void CInstallTypePage::OnSkipNetwork() {
  if (theApp.m_bSkipNetwork) {
    theApp.m_bSkipNetwork = FALSE;
    MessageBeep(MB_ICONINFORMATION);
  } else {
    theApp.m_bSkipNetwork = tellUser(this, IDS_SKIP_NETWORK, MB_YESNO | MB_ICONQUESTION) == IDYES;
  }
}

void CInstallTypePage::OnRButtonDblClk(UINT, CPoint) { OnSkipNetwork(); }
