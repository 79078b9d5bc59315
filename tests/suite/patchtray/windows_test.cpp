// The windows of the update manager, as a person uses them.
#include "platform/kernel/system.h"
#include "platform/shell/shell.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/connclient/connclient.h"
#include "suite/skinframe/skinframe.h"
#include "suite/update/patchtray/main_frame.h"
#include "suite/update/patchtray/resource.h"
#include "tests/platform/windows/test_window.h"
#include "tests/suite/patchcore/update_server.h"
#include "tests/support/dialog_layout.h"
#include "tests/support/message_box.h"

using platform::test::answer;
using platform::test::pumpUntil;

namespace {

constexpr char components[] = "SOFTWARE\\Quorvanta Network\\5.0\\Components\\";

void addChannel(const char* component, const char* name, DWORD type, bool isSubscribed) {
  const CString key = CString(components) + component;
  const auto set = [&](LPCSTR value, const auto& data) {
    basekit::writeValue(HKEY_LOCAL_MACHINE, key, value, data);
  };
  set("URL", CString("https://updates.quorvanta.example/") + component);
  set("Name", CString(name));
  set("Type", type);
  set("Subscribed", DWORD{isSubscribed});
  set("ExpireTime", CTime(2030, 5, 17, 9, 30, 0));
  set("UserDir", CString("C:\\Apps\\") + component);
  set("", CString(component) + ".CFG");
}

class UpdateManager : public testing::Test {
 protected:
  UpdateManager() {
    platform::hurryTime(100);
    platform::setSystemTime({2030, 5, 3, 1, 12, 0, 0, 0});
    UpdateServer::install();
    InitGuiDLL();
    InitGuiData("SK001.DLL", themeBesideProgram, TRUE);
    basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir",
                        CString("C:\\Quorvanta"));
    addChannel("Quorvanta5", "Quorvanta Software", 1, true);
    basekit::writeValue(HKEY_LOCAL_MACHINE, CString(components) + "Quorvanta5", "Info",
                        CString("Mail, browser, web space and the programs that connect you."));
    basekit::writeValue(HKEY_LOCAL_MACHINE, CString(components) + "Quorvanta5", "LastTime",
                        CTime(2029, 12, 24, 18, 0, 0));
    basekit::writeValue(HKEY_LOCAL_MACHINE, CString(components) + "Quorvanta5", "LastAction",
                        DWORD{CChThread::actionUpdate});
    addChannel("Spelling", "Spelling Dictionaries", 1, false);
    basekit::writeValue(HKEY_LOCAL_MACHINE, CString(components) + "Spelling", "Err", DWORD{1002});
    addChannel("Phones", "Phone Numbers", 0, true);
  }
  void open() {
    frame = new CMainFrame;
    ASSERT_TRUE(frame->LoadFrame(IDR_MAINFRAME, WS_OVERLAPPEDWINDOW));
    CUpdateMng::SetConnected(TRUE);
    ASSERT_EQ(platform::test::trayIcons().size(), 1u);
  }
  ~UpdateManager() override {
    if (!frame) return;
    const HWND window = *frame;
    frame->SendMessage(WM_COMMAND, ID_EXIT_UPDATER);
    EXPECT_TRUE(pumpUntil([=] { return !IsWindow(window); }));
    EXPECT_TRUE(platform::test::trayIcons().empty());
  }
  static void doubleClickIcon() {
    platform::test::sendTrayMessage(platform::test::trayIcons()[0], WM_LBUTTONDBLCLK);
  }
  // Runs on the list of channels, which is closed afterwards.
  void useChannels(const std::function<void(HWND dialog)>& use) {
    bool isDone = false;
    answer(IDD_CHANNELS, [&](HWND dialog) {
      EXPECT_TRUE(pumpUntil([&] { return rows(dialog) >= 2; }));
      use(dialog);
      SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
      isDone = true;
    });
    doubleClickIcon();
    EXPECT_TRUE(pumpUntil([&] { return isDone; }));
  }
  static int rows(HWND dialog) {
    return static_cast<int>(SendDlgItemMessage(dialog, IDC_CHANNELS, LVM_GETITEMCOUNT, 0, 0));
  }
  static std::string cell(HWND dialog, int row, int column) {
    char text[200] = "";
    LVITEM item{};
    item.iSubItem = column;
    item.pszText = text;
    item.cchTextMax = sizeof text;
    SendDlgItemMessage(dialog, IDC_CHANNELS, LVM_GETITEMTEXT, static_cast<WPARAM>(row),
                       reinterpret_cast<LPARAM>(&item));
    return text;
  }
  static void select(HWND dialog, int row) {
    LVITEM item{};
    item.state = item.stateMask = LVIS_SELECTED | LVIS_FOCUSED;
    SendDlgItemMessage(dialog, IDC_CHANNELS, LVM_SETITEMSTATE, static_cast<WPARAM>(row),
                       reinterpret_cast<LPARAM>(&item));
  }
  static bool isEnabled(HWND dialog, int button) {
    return IsWindowEnabled(GetDlgItem(dialog, button));
  }
  static void press(HWND dialog, int button) {
    SendMessage(dialog, WM_COMMAND, static_cast<WPARAM>(button), 0);
  }

  CWinApp program{"Test"};
  CMainFrame* frame = nullptr;
};

TEST_F(UpdateManager, ListsTheChannels) {
  open();
  useChannels([](HWND dialog) {
    savePicture(dialog, "channels");
    EXPECT_THAT(layoutFaults(dialog), testing::IsEmpty());
    EXPECT_EQ(rows(dialog), 2);
    EXPECT_EQ(cell(dialog, 0, 0), "Quorvanta Software");
    EXPECT_EQ(cell(dialog, 0, 1), "Subscribed");
    EXPECT_EQ(cell(dialog, 0, 3), "12/24/2029 18:00");
    EXPECT_EQ(cell(dialog, 0, 4), "Update");
    EXPECT_EQ(cell(dialog, 1, 1), "Unsubscribed");
    EXPECT_THAT(cell(dialog, 1, 2), testing::EndsWith(" - 1002"));
    char details[500] = "";
    GetDlgItemText(dialog, IDC_DETAILS, details, sizeof details);
    EXPECT_THAT(details, testing::EndsWith("The next scheduled update is: 05/17/2030 09:30"));
    EXPECT_TRUE(isEnabled(dialog, IDC_UNSUBSCRIBE));
    EXPECT_FALSE(isEnabled(dialog, IDC_SUBSCRIBE));
    EXPECT_FALSE(isEnabled(dialog, IDC_UNDO));

    press(dialog, IDC_UNSUBSCRIBE);
    EXPECT_EQ(cell(dialog, 0, 1), "Unsubscribed");
    EXPECT_TRUE(isEnabled(dialog, IDC_SUBSCRIBE));
    doubleClickIcon();
    EXPECT_TRUE(IsWindow(dialog));

    platform::test::holdKey(VK_CONTROL);
    EXPECT_TRUE(pumpUntil([] { return GetKeyState(VK_CONTROL) < 0; }));
    press(dialog, IDC_HELP_BUTTON);
    EXPECT_EQ(rows(dialog), 3) << "the silent one too";
    platform::test::releaseKey(VK_CONTROL);
    EXPECT_TRUE(pumpUntil([] { return GetKeyState(VK_CONTROL) >= 0; }));
    press(dialog, IDC_HELP_BUTTON);
    ASSERT_FALSE(platform::helpRequests().empty());
    EXPECT_EQ(platform::helpRequests().back().data, 0x20000u + IDD_CHANNELS);
  });
}

TEST_F(UpdateManager, UpdatesNowAndShowsIt) {
  open();
  UpdateServer& server = UpdateServer::instance();
  {
    const std::lock_guard guard(server.lock);
    server.offered = {{"Quorvanta5.CFG", "[Misc Values]\r\nUniqueName=Quorvanta5\r\n"}};
  }
  useChannels([&](HWND dialog) {
    answerBox("Would you like to download this update now?");
    constexpr int installQuestion = 1001;
    answer(installQuestion, IDCANCEL);
    press(dialog, IDC_UPDATE_NOW);
    EXPECT_FALSE(isEnabled(dialog, IDC_UPDATE_NOW));
    const HWND list = GetDlgItem(dialog, IDC_CHANNELS);
    constexpr WPARAM state = 2;
    EXPECT_TRUE(pumpUntil([&] {
      const CString text = cell(dialog, 0, state).c_str();
      EXPECT_GT(
          SendMessage(list, LVM_GETCOLUMNWIDTH, state, 0),
          SendMessage(list, LVM_GETSTRINGWIDTH, 0, reinterpret_cast<LPARAM>(text.GetString())))
          << text;
      return isEnabled(dialog, IDC_UPDATE_NOW);
    }));
  });
}

TEST_F(UpdateManager, DoesNotBringBackWhatWasUndone) {
  UpdateServer& server = UpdateServer::instance();
  {
    const std::lock_guard guard(server.lock);
    server.before = {{"Quorvanta5.CFG", "[Misc Values]\r\nUniqueName=Quorvanta5\r\n"}};
  }
  open();
  useChannels([&](HWND dialog) {
    ASSERT_TRUE(pumpUntil([&] {
      for (const int row : {1, 0}) select(dialog, row);
      return isEnabled(dialog, IDC_UNDO);
    }));
    answerBox("Your Quorvanta software has updated successfully.");
    press(dialog, IDC_UNDO);
    EXPECT_EQ(cell(dialog, 0, 1), "Unsubscribed");
    EXPECT_TRUE(pumpUntil([&] { return cell(dialog, 0, 4) == "Undo"; }));
    EXPECT_TRUE(pumpUntil([&] { return isEnabled(dialog, IDC_SUBSCRIBE); }));
  });
}

TEST_F(UpdateManager, HasHelpForEveryError) {
  for (const WORD code :
       {updateSignatureMissing, updateSignatureBad, updateCertificateBad, updateServerRefuses,
        updateServerUnknown, updateServerSilent, updateChannelUnknown, updateConnectionLost,
        updateDiskFull, updateFolderNotWritable, updateAnswerDamaged})
    EXPECT_TRUE(WinHelp(HWND(), "PATCHTRAY.HLP", HELP_CONTEXTPOPUP, 0x30000u + code)) << code;
}

TEST_F(UpdateManager, TellsWhatItIs) {
  open();
  answer("About", [](HWND box) {
    savePicture(box, "update_about");
    SendMessage(box, WM_COMMAND, IDOK, 0);
  });
  platform::test::chooseFromMenu("About Update Manager...");
  platform::test::sendTrayMessage(platform::test::trayIcons()[0], WM_RBUTTONUP);
  EXPECT_TRUE(pumpUntil([] { return platform::test::opened().size() == 2; }));
}

}  // namespace
