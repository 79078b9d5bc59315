// The shell with its WebSpace window and a real server.
#include "suite/sitedrop/resource.h"
#include "suite/siteprefs/ftp.h"
#include "tests/servers/ftp_servers/ftp_server.h"
#include "tests/suite/browser/shell_program.h"

using platform::test::pumpUntil;

namespace {

// Runs the WebSpace window in the shell: refused to a profile that may not use it, and otherwise
// listing and renaming files on an FTP server until the line goes. Both tests save their settings
// and register the component before they make the Shell, then report a connection to it. The
// window has more than one control with the id IDC_FILES, so findChild can pass over matches: with
// skip 1 the first match only lowers the count to 0, and the second is returned. Null means that
// there is no such control, which is also how the closing is noticed.
HWND findChild(HWND parent, int id, int skip = 0) {
  struct Search {
    int id, skip;
    HWND found;
  } search{id, skip, {}};
  EnumChildWindows(
      parent,
      [](HWND window, LPARAM data) {
        auto& wanted = *reinterpret_cast<Search*>(data);
        if (GetDlgCtrlID(window) == wanted.id && wanted.skip-- == 0) wanted.found = window;
        return BOOL(!wanted.found);
      },
      reinterpret_cast<LPARAM>(&search));
  return search.found;
}

int rowsOf(HWND list) { return static_cast<int>(SendMessage(list, LVM_GETITEMCOUNT, 0, 0)); }

// Of the default profile, before the shell starts.
void prepareWebSpace(CFtp& settings) {
  Shell::prepare();
  // Saved under the default profile's name after prepare, and before a shell is made that reads
  // it.
  settings.Save(CProfileReg::GetDefaultProfileName());
  const HINSTANCE component = LoadLibrary(programFolder() + "\\sitedrop.dll");
  ASSERT_TRUE(component);
  reinterpret_cast<BOOL (*)()>(GetProcAddress(component, "RegisterDocComponent"))();
}

}  // namespace

// The applications menu asks for its window, whatever the tool bar offers.
TEST(WebSpaceInTheShell, StaysClosedForThoseWhoMayNotUseIt) {
  CFtp settings;
  settings.SetRestrictFTP(TRUE);
  prepareWebSpace(settings);
  Shell shell;
  ASSERT_TRUE(shell.started);
  // Connected, so that a missing line can't be the reason for the refusal below.
  shell.send("QuorvantaConnectionManager", noticeState, stateConnected);
  shell.idle();
  CBaseMultiDocTemplate* const kind = CBaseMultiDocTemplate::GetDocTemplate("webspace");
  ASSERT_TRUE(kind);
  // Goes straight to the template, past menu and tool bar, so the refusal must come from the
  // opening itself.
  EXPECT_FALSE(kind->OpenDocumentFile(nullptr));
  EXPECT_EQ(kind->GetNumberOfDocumentsOpen(), 0);
}

TEST(WebSpaceInTheShell, OpensWhileConnectedAndClosesWithTheLine) {
  if (!FtpServer::canRun()) GTEST_SKIP() << "the server needs root";
  const FtpServer server;
  // Two files and the folder img lie at the top, which makes the 3 rows awaited below.
  for (const char* name : {"index.htm", "news.htm", "img/logo.gif"}) server.write(name, "content");
  CFtp settings;
  settings.SetAccount("ann");
  settings.SetPassword("secret");
  settings.SetFTPServer(server.address().c_str());
  prepareWebSpace(settings);

  Shell shell;
  ASSERT_TRUE(shell.started);
  shell.send("QuorvantaConnectionManager", noticeState, stateConnected);
  shell.idle();
  shell.frame().SendMessage(WM_COMMAND, IDR_WEBSPACE);
  // Looked up anew at each use: the list isn't there at first and is gone at the end, so a kept
  // handle would mislead.
  const auto remote = [&] { return findChild(shell.frame(), IDC_FILES, 1); };
  ASSERT_TRUE(pumpUntil([&] { return rowsOf(remote()) == 3; })) << rowsOf(remote());
  shell.idle();
  savePicture(shell.frame(), "shell-web-space");

  // In a name that is edited the shell's keys are the text's.
  LVITEM row{};
  row.state = row.stateMask = LVIS_SELECTED | LVIS_FOCUSED;
  SendMessage(remote(), LVM_SETITEMSTATE, 1, reinterpret_cast<LPARAM>(&row));
  SetFocus(remote());
  platform::test::pressKey(VK_F2);
  shell.idle();
  // Selects the whole old name in the edit field, so that the typing replaces it. If the shell
  // took the key, the new name would be wrong.
  platform::test::pressKey('A', platform::test::control);
  platform::test::type("start.htm\r");
  // Asks the server, not the list: the new name has to arrive there.
  EXPECT_TRUE(pumpUntil([&] {
    shell.idle();
    return server.has("start.htm");
  }));

  // Registered before the notice that brings the dialog up. The person stays offline, and the
  // window has to close.
  platform::test::answer(IDD_NOT_CONNECTED, [](HWND dialog) {
    CheckRadioButton(dialog, IDC_CONNECT, IDC_STAY_OFFLINE, IDC_STAY_OFFLINE);
    SendMessage(dialog, WM_COMMAND, IDOK, 0);
  });
  shell.send("QuorvantaConnectionManager", noticeState, stateDisconnected);
  EXPECT_TRUE(pumpUntil([&] { return !remote(); }));
}
