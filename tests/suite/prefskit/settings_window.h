// A settings window with one component's pages, which a test works as a person does.
#pragma once

#include <gmock/gmock.h>

#include "platform/windows/manager/test.h"
#include "suite/basekit/basekit.h"
#include "suite/prefskit/settings_tabs.h"
#include "suite/skinframe/resource.h"
#include "tests/suite/prefskit/settings_window_ids.h"
#include "tests/support/message_box.h"
#include "tests/support/pictures.h"

// The constructor does all the work: it gets the tabs from the library's InitConfig, then stays in
// DoModal until the window closes. Afterwards the tabs and controls are gone, but m_pageTitle,
// m_answer and the component's name can still be read.
class SettingsWindow : public CSettingsDlg {
 public:
  using InitConfig = LONG(CETabCtrl** tabs, int* iconId, int* textId);

  // `work` runs once the first page shows; then the window closes.
  SettingsWindow(LPCSTR library, LPCSTR profile, std::function<void(SettingsWindow&)> work,
                 bool signedOn = true)
      : CSettingsDlg(IDD_SETTINGS_WINDOW, nullptr), m_work(std::move(work)), m_profile(profile) {
    m_bSingleProfile = signedOn;
    CETabCtrl* tabs = nullptr;
    int iconId = 0, textId = 0;
    const auto initialize =
        reinterpret_cast<InitConfig*>(GetProcAddress(LoadLibrary(library), "InitConfig"));
    EXPECT_EQ(initialize(&tabs, &iconId, &textId), 0);
    EXPECT_TRUE(LoadIcon(AfxFindResourceHandle(MAKEINTRESOURCE(iconId), RT_GROUP_ICON),
                         MAKEINTRESOURCE(iconId)));
    m_name.LoadString(static_cast<UINT>(textId));
    // The component hands its tabs over, and they belong to this window from here on.
    m_tabs.reset(static_cast<CSettingsTabCtrl*>(tabs));
    DoModal();
  }

  CSettingsTabCtrl& Tabs() { return *m_tabs; }
  const CString& ComponentName() const { return m_name; }
  // Looks on the active page only, so a test has to turn to the page first.
  CWnd& Control(int id) { return *GetActivePage()->GetDlgItem(id); }
  CString Text(int id) {
    CString text;
    Control(id).GetWindowText(text);
    return text;
  }
  void Type(int id, LPCSTR text) { Control(id).SetWindowText(text); }
  void Click(int id) {
    platform::test::click(Control(id).m_hWnd);
    platform::test::pump();
  }
  void Choose(int id, LPCSTR item) {
    CWnd& box = Control(id);
    const int index = static_cast<int>(box.SendMessage(CB_FINDSTRINGEXACT, static_cast<WPARAM>(-1),
                                                       reinterpret_cast<LPARAM>(item)));
    // CB_SETCURSEL tells the page nothing, so the change is reported by hand below. An item that
    // isn't in the list gives -1, which clears the choice.
    box.SendMessage(CB_SETCURSEL, static_cast<WPARAM>(index));
    GetActivePage()->SendMessage(WM_COMMAND, MAKEWPARAM(id, CBN_SELCHANGE), box.m_hWnd.number());
  }
  bool Applies() {
    // Cleared first, because a page that refuses in OnApply leaves the flag as it was.
    m_bApplied = FALSE;
    Apply();
    return m_bApplied != 0;
  }
  void SavePicture(const std::string& name) {
    platform::test::pump();
    savePicture(m_hWnd, name);
  }

  void SetPageTitle(const char* title) override { m_pageTitle = title; }
  CETabPage* GetActivePage() override { return m_tabs->GetPage(m_tabs->GetActivePageID()); }
  void Apply() override {
    if (!GetActivePage()->OnApply()) return;
    // m_bApplied says that the page agreed, m_answer what the component returned on saving.
    m_answer = m_tabs->SaveProfile(m_profile);
    m_bApplied = TRUE;
    SetModified(FALSE);
  }

  CString m_pageTitle;
  LONG m_answer = 0;  // of the component

 protected:
  BOOL OnInitDialog() override {
    CSettingsDlg::OnInitDialog();
    m_tabs->Init(this, IDC_FRAME, CETabCtrl::tabsOnTop);
    m_tabs->LoadProfile(m_profile);
    m_tabs->CreatePages();
    m_tabs->ShowHeader(SW_SHOW);
    m_tabs->ActivatePage(0);
    // DoModal doesn't return until the window closes, so the work is left with answer() to run
    // meanwhile.
    platform::test::answer("Manage Profiles", [this](HWND) {
      m_work(*this);
      // The work may have closed the window already, and then there is none left to end.
      if (m_hWnd) EndDialog(IDCANCEL);
    });
    return TRUE;
  }
  void OnDestroy() override {
    // The pages go while their parent window still exists.
    m_tabs.reset();
    CSettingsDlg::OnDestroy();
  }

 private:
  std::function<void(SettingsWindow&)> m_work;
  const CString m_profile;
  CString m_name;
  std::unique_ptr<CSettingsTabCtrl> m_tabs;
};

// The theme that all windows of the suite need.
class SettingsWindowTest : public testing::Test {
 protected:
  SettingsWindowTest() {
    InitGuiDLL();
    EXPECT_TRUE(InitGuiData("SK001.DLL", themeBesideProgram, FALSE));
  }
};
