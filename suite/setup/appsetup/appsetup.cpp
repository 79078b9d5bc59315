/*
 * Runs the applications step for a calling wizard. IAppsProc checks the interface version and
 * passes on to offerApplications, which finds the script on a disk, then resumes an unfinished
 * run, installs the default choice without asking, or adds a page for the user to choose from.
 * Only when that page is added does goOn become 0.
 */
#include "suite/setup/appsetup/appsetup.h"

#include "platform/shell/shell.h"
#include "suite/basekit/basekit.h"
#include "suite/interfaces/wizard_messages.h"
#include "suite/setup/appsetup/resource.h"
#include "suite/setup/appsetup/select_applications_page.h"

namespace {

constexpr int nothingToOffer = 1003;

// Asks for the disk with the applications and tells where it can be ordered.
class InsertDiskDlg : public CEDialog {
 public:
  InsertDiskDlg(CWnd* parent, const CString& address)
      : CEDialog(IDD_INSERT_DISK, parent), m_strAddress(address) {}

 protected:
  BOOL OnInitDialog() override {
    const BOOL result = CEDialog::OnInitDialog();
    CSetupCfg setup;
    CString path = GetInstallDir();
    QvaPathAppend(path, "SETUP.CFG");
    // The caption changes only if the installed script can be read and has a title.
    if (setup.SetFile(path) == 0 && *setup.GetTitle()) SetWindowText(setup.GetTitle());
    CString text;
    AfxFormatString1(text, IDS_INSERT_DISK, "Quorvanta 5.0");
    // The second line leads to the address.
    if (m_strAddress.IsEmpty()) text = text.SpanExcluding("\n");
    SendDlgItemMessage(IDC_INSERT_ICON, STM_SETICON,
                       static_cast<WPARAM>(LoadIcon(HINSTANCE(), IDI_INFORMATION).number()));
    SetDlgItemText(IDC_INSERT_TEXT, text);
    // Ties the member to the dialog's tree control, which must be done before the calls below; the
    // address becomes its single item.
    m_link.SubclassDlgItem(IDC_ORDER_LINK, this);
    m_link.SetBkColor(RGB(192, 192, 192));
    m_link.SetTextColor(RGB(0, 0, 255));
    if (m_strAddress.IsEmpty())
      m_link.ShowWindow(SW_HIDE);
    else
      m_link.InsertItem(m_strAddress);
    return result;
  }
  BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override {
    const auto& notice = *reinterpret_cast<NMHDR*>(lParam);
    // Only a click on the address is handled here; other notices go to the base class.
    if (notice.idFrom != IDC_ORDER_LINK || notice.code != NM_CLICK)
      return CEDialog::OnNotify(wParam, lParam, result);
    ShellExecute(m_hWnd, "open", m_strAddress, nullptr, nullptr, SW_SHOWNORMAL);
    return TRUE;
  }

 private:
  CString m_strAddress;
  CTreeCtrl m_link;
};

CString orderAddress(CSetupData& setup) {
  CSetupCfg script;
  script.SetFile(setup.GetSetupCfgPath());
  return script.GetOrderURL();
}

// Empty when the user has no disk with them.
CString findScript(CWnd* parent, CSetupData& setup) {
  // Looks in the source folder, then for a disk in a drive, then asks for one, and starts over
  // after each change. Only leaving the dialog without OK gives an empty path.
  while (true) {
    CString path = setup.GetSourceDir();
    QvaPathAppend(path, "Access\\IAPPS.CFG");
    if (FileExists(path)) return path;
    CString root;
    if (GetQ5CDPath(root))
      setup.SetSourceDir(root);
    else if (InsertDiskDlg(parent, orderAddress(setup)).DoModal() != IDOK)
      return {};
  }
}

// After a restart: what is still to be installed.
void installPending(CWnd* parent, CSetupData& setup, const ApplicationList& applications,
                    bool settingUp) {
  Applications pending;
  // Works on a copy, because the list is constant and the check state changes.
  for (CCapsuleEntry each : applications.All()) {
    const DWORD state = PendingApplications::StateOf(each.GetName());
    if (!state) continue;
    // Keeps the low byte and so drops the mark of a try: 0x102 becomes 2.
    each.SetCheckState(static_cast<BYTE>(state));
    pending.push_back(each);
  }
  if (pending.empty()) {
    // Without this the left-over key would make the next call resume again.
    PendingApplications::End();
    return;
  }
  // Normal mode, so that the question about reinstalling isn't asked in a resumed run.
  ApplicationInstaller(parent, settingUp, true).Install(pending);
  setup.SetMajorStatus(0);
}

int offerApplications(CWnd* parent, int* goOn, bool normalMode, bool launchMode) {
  // This start has used up the launcher's entry; the installer makes a new one if it needs it.
  ResetAutoRun("LAUNCHER.EXE");
  CSetupData setup;
  // Read before anything below sets the status to 0, since it tells whether the suite's setup is
  // at work.
  const bool settingUp = setup.GetMajorStatus() != 0;
  const CString path = findScript(parent, setup);
  if (path.IsEmpty()) return nothingToOffer;
  CSetupCfg script;
  script.SetFile(path);
  const ApplicationList applications(script);
  if (applications.All().empty()) {
    // An unfinished run can't go on without applications, so its status and autostart entry are
    // cleared.
    if (PendingApplications::Exist()) {
      setup.SetMajorStatus(0);
      ResetAutoRun();
    }
    return nothingToOffer;
  }
  // Comes before both other ways, so that an unfinished run is completed before anything new is
  // offered.
  if (PendingApplications::Exist()) {
    installPending(parent, setup, applications, settingUp);
    return 0;
  }
  if (normalMode || !applications.HasVisible()) {
    ApplicationInstaller(parent, settingUp, true).Install(applications.Default());
    setup.SetMajorStatus(0);
    return 0;
  }
  auto* page = new CSelAppsDlg(applications, {parent, settingUp, launchMode});  // the wizard's now
  // The wizard must have the page before it can show it.
  parent->SendMessage(WM_WIZARD_ADDPAGE, reinterpret_cast<WPARAM>(page), 0);
  parent->SendMessage(WM_WIZARD_ACTIVATEPAGE, static_cast<WPARAM>(-2), 0);
  page->SetFocus();
  *goOn = 0;
  return 0;
}

}  // namespace

int IAppsProc(HWND parent, CProfile*, int* goOn, int version, BOOL normalMode, BOOL launchMode) {
  // A caller with another version gets 0, and its goOn stays untouched.
  if (version != applicationsVersion) return 0;
  *goOn = 1;
  CWnd* window = parent ? CWnd::FromHandle(parent) : nullptr;
  // Without a parent window there is no wizard to take the page, so the default choice is
  // installed.
  const int result = offerApplications(window, goOn, normalMode || !window, launchMode != 0);
  if (result != 0) *goOn = 1;
  return result;
}
