// A computer on which the suite is installed, with two accounts, some locations and a list of
// access numbers; and the ways in which a person works its settings windows.
#pragma once

#include <gmock/gmock.h>

#include "platform/telephony/ras.h"
#include "platform/windows/manager/test.h"
#include "suite/dialjournal/dialjournal.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/dialprefs/resource.h"
#include "suite/skinframe/resource.h"
#include "suite/skinframe/skinframe.h"
#include "tests/suite/dialhub/support.h"
#include "tests/support/dialog_layout.h"
#include "tests/support/full_disk.h"
#include "tests/support/pictures.h"

namespace dialprefs_test {

using namespace platform::test;
using testing::HasSubstr;
using testing::IsEmpty;

inline constexpr char ann[] = "ann@isp.example";
inline constexpr char bob[] = "bob@isp.example";
inline constexpr char modem[] = "Standard 56000 bps Modem";
inline constexpr char networkCard[] = "Ethernet Adapter";
inline constexpr char installFolder[] = "C:\\Quorvanta";

// Sets up MFC and the skin for a test's lifetime. The windows need both, so it must be made before
// any of them opens and go after the last has closed.
class SkinnedProgram : public CWinApp {
 public:
  explicit SkinnedProgram(const char* theme) : CWinApp("Test") {
    AfxWinInit(GetModuleHandle(nullptr), nullptr, const_cast<LPSTR>(""), SW_SHOWNORMAL);
    InitGuiDLL();
    EXPECT_TRUE(InitGuiData(theme, themeBesideProgram, FALSE));
  }
  ~SkinnedProgram() override { AfxWinTerm(); }
};

inline void saveAccount(const char* name, const char* firstName, const char* lastName) {
  CProfile profile;
  profile.SetName(name);
  // The personal fields and passwords are set with TRUE as the third argument, the ones further
  // down without it.
  const auto secret = [&](CProfile::ProfileStringEncodeEnum id, const char* text) {
    profile.SetSTR(id, text, TRUE);
  };
  secret(CProfile::FName, firstName);
  secret(CProfile::LName, lastName);
  secret(CProfile::Address, "1 Main Street");
  secret(CProfile::City, "Los Angeles");
  secret(CProfile::State, "CA");
  secret(CProfile::Zip, "90001");
  secret(CProfile::DayNo, "2135551212");
  secret(CProfile::PW1, "secret1");
  secret(CProfile::PW2, "Secret2");
  profile.SetDWORD(CProfile::CountryID, 1);
  profile.SetSTR(CProfile::EmailAddress, name);
  profile.SetSTR(CProfile::PrimEmailID, CString(name).SpanExcluding("@"));
  profile.SetSTR(CProfile::Domain, "isp.example");
  profile.SetSTR(CProfile::AccessID, CString(name).SpanExcluding("@"));
  profile.SetSTR(CProfile::Theme, "SK001.DLL");
  profile.Save();
}

inline CDevice device(const char* name, BYTE type) {
  CDevice device;
  device.SetName(name);
  device.SetType(type);
  // A network adapter gets the subtype usableAdapter; other types get 1.
  device.SetSubType(type == CDevice::typeNetworkAdapter ? usableAdapter : 1);
  return device;
}

// Replaces the whole list. Each row needs the 16 fields of the heading in the same order, an empty
// one included, and ends with CR LF.
inline void writeNumbers(const std::string& rows) {
  CFile file(CString(installFolder) + "\\phones.txt", CFile::modeCreate | CFile::modeWrite);
  const std::string text =
      "COLUMNS=COUNTRY|STATE|CITY|AREACODE|EXCHANGE|NUMBER|SERVICES|BILL|ID|SPEED|SCRIPT|DISPLAY|"
      "STATUS|MIGRATION|SHORTMSG|SELMSG\r\n" +
      rows;
  file.Write(text.data(), static_cast<UINT>(text.size()));
}

// Seven numbers: two in Atlanta, two elsewhere in Georgia, one in California, one nationwide
// without a state and one in Canada. The ninth field is the ID; 7 is the number that the location
// tests use.
inline constexpr char usualNumbers[] =
    "1|GA|ATLANTA|404|555|1212|56K V.90|1|7|56|0|Y||0|0|0\r\n"
    "1|GA|ATLANTA|404|555|1313|56K V.90|1|8|56|0|Y||0|0|0\r\n"
    "1|GA|MARIETTA|770|555|1414|56K V.90, ISDN|1|9|56|0|Y||0|0|0\r\n"
    "1|GA|SAVANNAH|912|555|1515|33.6K|1|10|33|0|Y||0|0|0\r\n"
    "1|CA|LOS ANGELES|213|555|1616|56K V.90|1|11|56|0|Y||0|0|0\r\n"
    "1||NATIONWIDE|800|555|1717|56K V.90|1|12|56|0|Y||0|0|0\r\n"
    "107|ON|TORONTO|416|555|1818|56K V.90|1|13|56|0|Y||0|0|0\r\n";

// Load returns 0 when the profile could be read.
inline bool isProfile(const CString& name) { return CProfile().Load(name) == 0; }

// Answers the suite's next message box, which must hold such a text, with one of its buttons.
inline void answerBox(const std::string& text, int button = 0) {
  // Text and button are captured by value, since the box appears after this function has returned.
  answer(IDD_MESSAGE_BOX, [=](HWND box) {
    char said[1000] = {};
    GetDlgItemText(box, IDC_MESSAGE_TEXT, said, sizeof said);
    EXPECT_THAT(said, HasSubstr(text));
    // Buttons are numbered on from IDC_MESSAGE_BUTTON, so 0 is the first. The message looks to the
    // box like a click.
    SendMessage(box, WM_COMMAND, static_cast<WPARAM>(IDC_MESSAGE_BUTTON + button), 0);
  });
}

// A dialog as a person sees it: its controls are found on its pages too.
class Window {
 public:
  // Keeps the bare handle and owns nothing; it is of use while the dialog is open.
  explicit Window(HWND window) : window_(window) {}
  operator HWND() const { return window_; }

  // One that shows, if there is one.
  HWND control(int id) const {
    // Pages may share a control number, so the one on the visible page wins. The hidden one is
    // still returned, so that visible() and enabled() can be asked about it.
    const HWND found = find(window_, id, true);
    return found ? found : find(window_, id, false);
  }
  std::string text(int id) const {
    char text[2000] = "";
    GetWindowText(control(id), text, sizeof text);
    return text;
  }
  std::string caption() const {
    char text[500] = "";
    GetWindowText(window_, text, sizeof text);
    return text;
  }
  void type(int id, const char* text) const { SetWindowText(control(id), text); }
  // Fails the test on a button that a person couldn't press. The click is sent, not posted: boxes
  // and dialogs it opens run before this returns, so their answers must be arranged first.
  void press(int id) const {
    const HWND button = control(id);
    EXPECT_TRUE(button && IsWindowEnabled(button) && IsWindowVisible(button)) << id;
    SendMessage(button, BM_CLICK, 0, 0);
    pump();
  }
  bool enabled(int id) const { return IsWindowEnabled(control(id)) != 0; }
  bool visible(int id) const { return IsWindowVisible(control(id)) != 0; }
  bool isChecked(int id) const {
    return SendMessage(control(id), BM_GETCHECK, 0, 0) == BST_CHECKED;
  }
  bool hasFocus(int id) const {
    // Lets waiting messages move the focus first.
    pump();
    const HWND focus = GetFocus(), wanted = control(id);
    // In a combo box the focus may be in the edit field inside it.
    return focus == wanted || IsChild(wanted, focus);
  }
  // Takes the first entry that begins with the text, in any letter case; -1 starts the search at
  // the top.
  void choose(int id, const char* item) const {
    const HWND box = control(id);
    const LRESULT index =
        SendMessage(box, CB_FINDSTRING, static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(item));
    EXPECT_GE(index, 0) << item;
    SendMessage(box, CB_SETCURSEL, static_cast<WPARAM>(index), 0);
    // CB_SETCURSEL doesn't notify the parent, so the message that a person's choice would cause is
    // sent by hand.
    SendMessage(GetParent(box), WM_COMMAND, MAKEWPARAM(id, CBN_SELCHANGE), box.number());
    pump();
  }
  // Goes straight to the dialog and, unlike press, doesn't look whether the button is enabled.
  // Nothing is pumped afterwards.
  void end(int button) const { SendMessage(window_, WM_COMMAND, static_cast<WPARAM>(button), 0); }

  // Lists.
  int rows(int id) const {
    return static_cast<int>(SendMessage(control(id), LVM_GETITEMCOUNT, 0, 0));
  }
  // The control must be a list: the cast isn't checked.
  std::string row(int id, int row, int column = 0) const {
    return static_cast<CListCtrl*>(CWnd::FromHandle(control(id)))
        ->GetItemText(row, column)
        .GetString();
  }
  void select(int id, int row) const {
    CListCtrl& list = *static_cast<CListCtrl*>(CWnd::FromHandle(control(id)));
    // Index -1 means all rows. Without this the old row would stay selected beside the new one in
    // a list that allows several.
    list.SetItemState(-1, 0, LVIS_SELECTED);
    list.SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    pump();
  }

  // Saves a picture under the name and expects no layout faults; the messages are pumped first so
  // that the window is painted as it will stay.
  void check(const std::string& name) const {
    pump();
    savePicture(window_, name);
    EXPECT_THAT(layoutFaults(window_), IsEmpty()) << name;
  }

 private:
  // Depth first. A control on a hidden page isn't visible either, so the search for visible ones
  // passes over it although it enters every page.
  static HWND find(HWND parent, int id, bool visible) {
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
      if (GetDlgCtrlID(child) == id && (!visible || IsWindowVisible(child))) return child;
      char name[20] = "";
      GetClassName(child, name, sizeof name);
      // "#32770" is the class of dialogs, which pages are. Other children, such as combo boxes,
      // aren't searched.
      if (std::string(name) == "#32770")
        if (const HWND found = find(child, id, visible)) return found;
    }
    return HWND();
  }
  HWND window_;
};

// The next dialog of this number.
inline void work(int dialog, std::function<void(const Window&)> actions) {
  // The actions are copied, but what they capture by reference must live until the dialog has run.
  answer(dialog, [=](HWND window) { actions(Window(window)); });
}

// The prepared computer for all settings tests. A test arranges its actions with work and
// answerBox, then calls the function that opens the window.
class DialPrefs : public testing::Test {
 protected:
  explicit DialPrefs(const char* theme = "SK001.DLL") : program_(theme) {
    dialtest::prepareComputer();
    // Keeps this profile out of the lists, which are to show the accounts saved below.
    CProfile().Delete("Home");
    platform::setDevices(
        {{platform::DeviceKind::modem, modem}, {platform::DeviceKind::networkCard, networkCard}});
    saveAccount(ann, "Ann", "Lee");
    saveAccount(bob, "Bob", "Stone");
    CProfile::SetDefault(ann);
    writeNumbers(usualNumbers);
    // Optional, so that it starts here and not with the members: accounts and access numbers are
    // in place by then.
    manager_.emplace();
    InitdialprefsDLL();
    setPatience(std::chrono::seconds(20));
  }
  // The request goes out while manager_ still exists, as members are destroyed after this body.
  ~DialPrefs() override { dialtest::Manager::ask(requestClose); }

  static CLocation location(const char* name) { return CLocation(name); }
  // Loads the location anew, so it gives what is saved and not what an open window shows.
  static std::vector<std::string> numbersOf(const char* name) {
    CLocation::Numbers numbers;
    CLocation(name).GetPhoneNumbers(numbers);
    std::vector<std::string> texts;
    for (const CPhoneNumber& number : numbers)
      texts.push_back(GetDisplayPhoneNumber(number).GetString());
    return texts;
  }

  // Declared first, so it is made before everything else and destroyed after manager_.
  SkinnedProgram program_;
  std::optional<dialtest::Manager> manager_;
};

}  // namespace dialprefs_test
