#include "suite/setup/stagerun/install_pages.h"

#include "platform/shell/shell.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/files/folders.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/setup/stagerun/install_texts.h"
#include "suite/setup/stagerun/resource.h"
#include "suite/setup/stagerun/stagerun.h"
#include "suite/skinframe/dialogs/text_room.h"

void preparePageMenu(CWnd& page) {
  CMenu* menu = page.GetSystemMenu(FALSE);
  if (!menu) return;
  menu->EnableMenuItem(SC_MAXIMIZE, MF_BYCOMMAND | MF_GRAYED);
  menu->AppendMenu(MF_SEPARATOR);
  menu->AppendMenu(MF_STRING, ID_ABOUT, installTextOf(IDS_ABOUT, "Quorvanta"));
}

void showAbout(CWnd& page) {
  COHAboutBox(AfxGetApp()->LoadIcon(IDI_ABOUT), "Quorvanta 5.0", &page).DoModal();
}

static void setPageIcon(CWnd& page, HICON icon) {
  page.SetIcon(icon, TRUE);
  page.SendDlgItemMessage(IDC_PAGE_ICON, STM_SETICON, static_cast<WPARAM>(icon.number()));
}

// --- Welcome ---

CWelcomeDlg::CWelcomeDlg(CSetupCfg& script, CWnd* parent)
    : CDialog(IDD_WELCOME, parent), m_script(script) {}

static bool hasSound() {
  const BoundLibrary library("WINMM.DLL");
  UINT (*countDevices)() = nullptr;
  return library.find("waveOutGetNumDevs", countDevices) && countDevices() > 0;
}

// The suite's own setup greets with a clip where the computer can play it.
static bool greetsWithClip(const char* script) {
  CString name = script;
  PathCutPath(name);
  return name.CompareNoCase("SETUP.CFG") == 0 && hasSound() && !GetDisableMedia() &&
         DisplayableColors() > 16 && VerifyMediaControlDevice("avivideo");
}

BOOL CWelcomeDlg::OnInitDialog() {
  CDialog::OnInitDialog();
  CString text;
  if (greetsWithClip(m_script.GetFile()) || !m_script.GetWelcomeText(text, FALSE) ||
      text.IsEmpty()) {
    EndDialog(pageSkipped);
    return TRUE;
  }
  CString caption;
  GetWindowText(caption);
  caption.Replace("%s", m_script.GetTitle());
  SetWindowText(caption);
  SetDlgItemText(IDC_PAGE_TEXT, text);
  makeRoomForText(*this, IDC_PAGE_TEXT);
  CenterWindow();
  setPageIcon(*this, AfxGetApp()->LoadIcon(IDI_INSTALL));
  preparePageMenu(*this);
  return TRUE;
}

void CWelcomeDlg::OnCancel() {
  if (ExitMessageBox(this, m_script.GetTitle())) EndDialog(IDCANCEL);
}

void CWelcomeDlg::OnSysCommand(UINT id, LPARAM lParam) {
  if (id == ID_ABOUT)
    showAbout(*this);
  else
    CDialog::OnSysCommand(id, lParam);
}

// --- Licence ---

BEGIN_MESSAGE_MAP(CLicenseDlg, CEDialog)
ON_BN_CLICKED(IDYES, &CLicenseDlg::OnYes)
ON_BN_CLICKED(IDNO, &CLicenseDlg::OnCancel)
ON_BN_CLICKED(IDC_BACK, &CLicenseDlg::OnBack)
END_MESSAGE_MAP()

CLicenseDlg::CLicenseDlg(CSetupCfg& script, bool allowsBack, CWnd* parent)
    : CEDialog(IDD_LICENSE, parent), m_script(script), m_bAllowsBack(allowsBack) {}

BOOL CLicenseDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  CString text;
  if (!m_script.GetLicenseText(text, FALSE) || text.IsEmpty()) {
    EndDialog(pageSkipped);
    return TRUE;
  }
  const char* title = m_script.GetTitle();
  SetWindowText(installText(IDS_LICENSE_TITLE, title));
  const bool settingUp = m_script.GetSetupData()->GetMajorStatus() != 0;
  SetDlgItemText(IDC_ACCEPTANCE,
                 installText(settingUp ? IDS_ACCEPT_INSTALL : IDS_ACCEPT_ACCOUNT, title));
  SetDlgItemText(IDC_LICENSE_TEXT, text);
  setPageIcon(*this, AfxGetApp()->LoadIcon(IDI_INSTALL));
  GetDlgItem(IDC_BACK)->ShowWindow(m_bAllowsBack ? SW_SHOW : SW_HIDE);
  preparePageMenu(*this);
  // The text is there to be read: its keys work at once, and nothing in it is selected.
  GetDlgItem(IDC_LICENSE_TEXT)->SetFocus();
  SendDlgItemMessage(IDC_LICENSE_TEXT, EM_SETSEL, 0, 0);
  return FALSE;
}

void CLicenseDlg::OnCancel() {
  if (ExitMessageBox(this, m_script.GetTitle())) EndDialog(IDNO);
}

void CLicenseDlg::OnBack() { EndDialog(pageBack); }

void CLicenseDlg::OnSysCommand(UINT id, LPARAM lParam) {
  if (id == ID_ABOUT)
    showAbout(*this);
  else
    CEDialog::OnSysCommand(id, lParam);
}

// --- Destination ---

BEGIN_MESSAGE_MAP(CDestinationDlg, CEDialog)
ON_BN_CLICKED(IDC_BACK, &CDestinationDlg::OnBack)
ON_BN_CLICKED(IDC_BROWSE, &CDestinationDlg::OnBrowse)
END_MESSAGE_MAP()

CDestinationDlg::CDestinationDlg(CSetupCfg& script, bool allowsBack, CWnd* parent)
    : CEDialog(IDD_DESTINATION, parent), m_script(script), m_bAllowsBack(allowsBack) {}

BOOL CDestinationDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  const char* title = m_script.GetTitle();
  CString caption;
  GetWindowText(caption);
  caption.Replace("%s", title);
  SetWindowText(caption);
  for (const int id : {IDC_PRODUCT, IDC_CHOOSE_FOLDER}) {
    CString text;
    GetDlgItemText(id, text);
    text.Replace("%s", title);
    SetDlgItemText(id, text);
  }
  if (m_titleFont.CreatePointFont(140, "Arial Black") || m_titleFont.CreatePointFont(140, "Arial"))
    GetDlgItem(IDC_PRODUCT)->SetFont(&m_titleFont);
  for (const int id : {IDC_PRODUCT, IDC_CHOOSE_FOLDER}) makeRoomForText(*this, id);
  const HICON icon = ExtractIconFromModule(m_script.GetIcon(), TRUE);
  setPageIcon(*this, icon ? icon : AfxGetApp()->LoadIcon(IDI_INSTALL));

  CString folder = m_script.GetDefaultInstallDir();
  if (folder.IsEmpty()) folder = m_script.GetSetupData()->GetUserDir();
  SetDlgItemText(IDC_FOLDER, folder);
  ShowDrives();
  GetDlgItem(IDC_BACK)->EnableWindow(m_bAllowsBack);
  preparePageMenu(*this);
  CenterWindow(GetDesktopWindow());
  GetDlgItem(IDC_FOLDER)->SetFocus();
  SendDlgItemMessage(IDC_FOLDER, EM_SETSEL, 0, -1);
  return FALSE;
}

void CDestinationDlg::ShowDrives() {
  CEntryList<CFileEntry> files;
  if (m_script.GetSetupFiles(files) == 0)
    for (POSITION position = files.GetHeadPosition(); position;)
      m_bytesNeeded += files.GetNext(position).GetSize();
  if (files.IsEmpty()) {
    GetDlgItem(IDC_DRIVES)->ShowWindow(SW_HIDE);
    GetDlgItem(IDC_SPACE_NEEDED)->ShowWindow(SW_HIDE);
    return;
  }
  CString letters, list, size;
  GetListOfDrives(letters, driveKindFixed);
  for (int i = 0; i < letters.GetLength(); ++i) {
    CString total, free;
    GetDiskSpace(static_cast<unsigned char>(letters[i]), total, free);
    list.AppendFormat("%c: %s\r\n", letters[i], free.GetString());
  }
  SendDlgItemMessage(IDC_DRIVES, EM_SETBKGNDCOLOR, 0, RGB(192, 192, 192));
  SetDlgItemText(IDC_DRIVES, list);
  FormatDiskSpaceString(size, m_bytesNeeded);
  CString text;
  GetDlgItemText(IDC_SPACE_NEEDED, text);
  text.Replace("%s", size);
  SetDlgItemText(IDC_SPACE_NEEDED, text);
}

UINT CDestinationDlg::WhyRefused(const CString& folder) const {
  if (folder.GetLength() < 3 || folder[0] < 'A' || folder[0] > 'Z' || folder[1] != ':' ||
      folder[2] != '\\')
    return IDS_BAD_PATH;
  LONGLONG total = 0, free = 0;
  GetDiskSpace(static_cast<unsigned char>(folder[0]), &total, &free);
  if (m_bytesNeeded && free * 1024 <= m_bytesNeeded) return IDS_NO_SPACE;
  if (folder.Find(basekit::windowsFolder().MakeUpper()) >= 0 || folder.Find("RECYCLED") >= 0 ||
      folder.GetLength() <= 3)
    return IDS_BAD_DESTINATION;
  return 0;
}

BOOL CDestinationDlg::Ask(UINT textId, UINT type) {
  const char* title = m_script.GetTitle();
  CString text = textId == IDS_BAD_PATH ? installTextOf(textId, title) : installText(textId);
  return ::EMessageBox(this, text, installText(IDS_SETUP_OF, title), type) != IDNO;
}

void CDestinationDlg::OnOK() {
  CString typed;
  GetDlgItemText(IDC_FOLDER, typed);
  typed.TrimLeft();
  typed.TrimRight();
  CString folder = typed;
  folder.MakeUpper();
  const UINT reason = WhyRefused(folder);
  if (reason) Ask(reason, MB_ICONINFORMATION);
  if (reason || (PathExists(typed) && !Ask(IDS_OVERWRITE, MB_YESNO | MB_ICONQUESTION))) {
    GetDlgItem(IDC_FOLDER)->SetFocus();
    return;
  }
  m_script.GetSetupData()->SetUserDir(typed);
  EndDialog(IDOK);
}

void CDestinationDlg::OnCancel() {
  if (ExitMessageBox(this, m_script.GetTitle()))
    EndDialog(IDCANCEL);
  else
    GetDlgItem(IDC_FOLDER)->SetFocus();
}

void CDestinationDlg::OnBack() { EndDialog(pageBack); }

void CDestinationDlg::OnBrowse() {
  CString folder;
  GetDlgItemText(IDC_FOLDER, folder);
  if (FolderBrowser(this, folder, nullptr) == 0) SetDlgItemText(IDC_FOLDER, folder);
}

void CDestinationDlg::OnSysCommand(UINT id, LPARAM lParam) {
  if (id == ID_ABOUT)
    showAbout(*this);
  else
    CEDialog::OnSysCommand(id, lParam);
}
