// A settings window that is closed leaves behind what was chosen in it, and nothing else.
#include "tests/suite/dialprefs/computer.h"
#include "tests/support/registry_content.h"

using namespace dialprefs_test;

namespace {

// Opens each settings window, goes through its pages, ends it with OK or Cancel and compares the
// registry from before and after. A SettingsWindowCase says which dialog appears, what opens it
// and how its pages are reached. ChangesBy sets up the actions first and opens the window
// afterwards, because they run while the dialog is up. Looking and pressing OK must change as
// little as changing everything and pressing Cancel: nothing at all.
bool isCheckBox(HWND control) {
  const auto* const button = dynamic_cast<const CEButton*>(CWnd::FromHandlePermanent(control));
  // The dialog code sorts out radio buttons, where a click also clears the others of the group.
  return button && button->IsChoice() &&
         !(SendMessage(control, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON);
}

// Like a person who tries out what a page offers.
void changeEverything(HWND page) {
  for (HWND control = GetWindow(page, GW_CHILD); control;
       control = GetWindow(control, GW_HWNDNEXT)) {
    // Asked anew for each control, since a click further up can hide or disable those that follow.
    if (!IsWindowVisible(control) || !IsWindowEnabled(control)) continue;
    char kind[50] = "", text[200] = "";
    GetClassName(control, kind, sizeof kind);
    // Pages are dialogs inside the dialog, and #32770 is the window class of dialogs, so their
    // controls are reached by descending.
    if (std::string(kind) == "#32770") {
      changeEverything(control);
    } else if (isCheckBox(control)) {
      SendMessage(control, BM_CLICK, 0, 0);
    } else if (_stricmp(kind, "Edit") == 0 && !(GetWindowLong(control, GWL_STYLE) & ES_READONLY)) {
      GetWindowText(control, text, sizeof text);
      // Digits at the start decide: "404" becomes "405" and "555-1212" becomes "556". Other text,
      // an empty field and "0" give zero and get an "x" appended.
      const int number = std::atoi(text);
      SetWindowText(
          control, number ? std::to_string(number + 1).c_str() : (std::string(text) + "x").c_str());
    }
    pump();
  }
}

CETabCtrl* shownTabs(HWND dialog) {
  for (HWND child = GetWindow(dialog, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
    auto* const tabs = dynamic_cast<CETabCtrl*>(CWnd::FromHandlePermanent(child));
    // Sets of tabs that are hidden or empty don't count. With none left, the window is treated as
    // a single page.
    if (tabs && IsWindowVisible(child) && tabs->GetSize() > 0) return tabs;
  }
  return nullptr;
}

using Visit = std::function<void(const Window&)>;

// The last first: what is chosen on the first one can disable the others.
void visitPages(const Window& window, const Visit& visit) {
  CETabCtrl* const tabs = shownTabs(window);
  if (!tabs) return visit(window);
  for (int page = tabs->GetSize() - 1; page >= 0; --page) {
    EXPECT_EQ(tabs->ActivatePage(page), 0) << window.caption() << page;
    pump();
    visit(window);
  }
}

void visitSources(const Window& window, const Visit& visit) {
  for (int source = 0; source < window.rows(IDC_SOURCES); ++source) {
    window.select(IDC_SOURCES, source);
    visitPages(window, visit);
  }
}

struct SettingsWindowCase {
  const char* name;
  // Must be the dialog that open shows, since the actions wait for this one.
  int dialog;
  void (*open)();
  void (*visitAll)(const Window& window, const Visit& visit);
};

class SettingsWindows : public DialPrefs, public testing::WithParamInterface<SettingsWindowCase> {
 protected:
  // All of this is stored before ChangesBy takes its first picture of the registry, so none of it
  // counts as a change.
  SettingsWindows() {
    for (const char* const library : {"postprefs.dll", "webprefs.dll", "siteprefs.dll"})
      reinterpret_cast<BOOL (*)()>(GetProcAddress(LoadLibrary(library), "RegisterCfgComponent"))();
    dialtest::saveLocation("Hotel", {dialtest::accessNumber("555", "1212", 7)});
    CLocation hotel("Hotel");
    hotel.m_entry.m_strAreaCode = "212";
    hotel.Save();
    CLocation office;
    office.m_entry.m_strName = "Office";
    office.SetDevice(device(networkCard, CDevice::typeNetworkAdapter));
    office.Save();
    CLocation::SetDefault("Atlanta");
    // The suite's shell is mail program and browser.
    const CString shell = CString(installFolder) + "\\BROWSER.EXE";
    FileCopy(dialtest::programFolder() + "\\test-mail-program.exe", shell);
    NotifyCfgComponents(ann, TRUE);
    CProfileReg settings(ann);
    settings.WriteProfileString("Mail", "RegClient", "Quorvanta MailBox");
    settings.WriteProfileString("Browser", "DefClient", "Quorvanta Browser");
  }
  static std::vector<std::string> ChangesBy(int button, const Visit& visit) {
    const RegistryContent before = registryContent();
    work(GetParam().dialog, [&](const Window& window) {
      GetParam().visitAll(window, visit);
      window.end(button);
    });
    GetParam().open();
    EXPECT_THAT(unanswered(), IsEmpty());
    return registryChanges(before, registryContent());
  }
};

TEST_P(SettingsWindows, ChangeNothingByThemselves) {
  const Visit look = [](const Window&) {};
  EXPECT_THAT(ChangesBy(IDOK, look), IsEmpty());
}

TEST_P(SettingsWindows, KeepNothingThatIsCancelled) {
  answerBox("affect all email servers");
  EXPECT_THAT(ChangesBy(IDCANCEL, [](const Window& window) { changeEverything(window); }),
              IsEmpty());
}

// Only the profile window has its list of sources gone through. The number lies in area 404: near
// for Atlanta, far for Hotel with its 212, while Office connects through a network adapter.
INSTANTIATE_TEST_SUITE_P(
    All, SettingsWindows,
    testing::Values(SettingsWindowCase{"Profiles", IDD_PROFILE_SETTINGS,
                                       [] { ProfileSettings(HWND(), ann, FALSE); }, visitSources},
                    SettingsWindowCase{"Locations", IDD_MANAGE_LOCATIONS,
                                       [] { ConnectSettings(""); }, visitPages},
                    SettingsWindowCase{"LocationWithNumberNearby", IDD_LOCATION_PROPERTIES,
                                       [] { LocationProperties("Atlanta"); }, visitPages},
                    SettingsWindowCase{"LocationFarFromItsNumbers", IDD_LOCATION_PROPERTIES,
                                       [] { LocationProperties("Hotel"); }, visitPages},
                    SettingsWindowCase{"NetworkLocation", IDD_LOCATION_PROPERTIES,
                                       [] { LocationProperties("Office"); }, visitPages},
                    SettingsWindowCase{"Numbers", IDD_PHONE_NUMBERS,
                                       [] { AddPhoneNumber("Atlanta"); }, visitPages}),
    [](const auto& each) { return each.param.name; });

}  // namespace
