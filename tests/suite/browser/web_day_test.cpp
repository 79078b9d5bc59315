// What people do with the browser in the shell, with the keyboard alone where they can.
#include "suite/postprefs/mail.h"
#include "suite/skinframe/resource.h"
#include "suite/webprefs/browser.h"
#include "tests/servers/web_server/web_server.h"
#include "tests/suite/browser/shell_program.h"

using platform::test::answer;
using platform::test::control;
using platform::test::pressKey;
using platform::test::type;

namespace {

// Plays one long session in the shell: a person reads a page from a local server, searches it,
// changes text size and theme, looks at the source, mails the link and changes the profile. Person
// drives the shell by keys and commands, then polls window titles and counts dark pixels, since
// the page is drawn in its own time. Answers to dialogs are registered before the step that opens
// them. The steps build on each other: each one needs the window that the one before left active.
constexpr int defaultBrowserQuestion = 3518, openDialog = 3539, settingsDialog = 12015;
constexpr int settingsSources = 12064, fontSize = 13016;
constexpr UINT source = 4009, sendLink = 4018;

// Calls the library's registration function by its exported name and keeps the library loaded. A
// failed ASSERT leaves only this function, so the test itself goes on, marked as failed.
void registerModule(LPCSTR library, LPCSTR function) {
  const HMODULE module = LoadLibrary(library);
  ASSERT_TRUE(module) << library;
  reinterpret_cast<BOOL (*)()>(GetProcAddress(module, function))();
}

// Each settings object is loaded, changed and saved by itself; a change without its Save would be
// lost. Both checks for the default program are turned off, so that they don't add questions to
// the session.
void prepareProfile(const char* name, CBrowser::FontSize size) {
  saveProfile(name);
  CProfile profile(name);
  profile.SetSTR(CProfile::EmailAddress, "ann@isp.example");
  profile.SetBOOL(CProfile::SavePW, TRUE);
  profile.Save();
  CreateDirectoryPath(GetProfileDir(name));
  CBrowser browser;
  browser.Load(name);
  browser.SetClient("Quorvanta Browser");
  browser.SetCheckDefaultBrowser(FALSE);
  browser.SetFontSize(size);
  browser.Save();
  CMail mail;
  mail.Load(name);
  mail.SetClient("Quorvanta MailBox");
  mail.SetCheckDefaultMailClient(FALSE);
  mail.Save();
}

// Searches at every depth, where GetDlgItem would see direct children only: a page's controls lie
// deeper than the dialog. Gives the first match, or null if there is none.
HWND descendant(HWND window, int id) {
  struct Search {
    int id;
    HWND found;
  } search{id, {}};
  EnumChildWindows(
      window,
      [](HWND child, LPARAM parameter) -> BOOL {
        // The pointer to the local search is good here, as EnumChildWindows returns only after the
        // last callback.
        auto& wanted = *reinterpret_cast<Search*>(parameter);
        if (GetDlgCtrlID(child) == wanted.id) wanted.found = child;
        return !wanted.found;
      },
      reinterpret_cast<LPARAM>(&search));
  return search.found;
}

// Keeps a reference to the shell and so must not outlive it.
class Person {
 public:
  explicit Person(Shell& shell) : shell_(shell) {}

  // The active frame is the active child window, or the main frame if there is none. So the title
  // tells which window is in front, too.
  std::string title() const {
    CString text;
    shell_.frame().GetActiveFrame()->GetWindowText(text);
    return text.GetString();
  }
  // Idles in each round, since the shell runs in this thread and couldn't get on with its work
  // otherwise. A failure prints the title that was there instead.
  testing::AssertionResult sees(const std::string& wanted) const {
    const bool shown = waitFor([&] {
      Shell::idle();
      return title() == wanted;
    });
    return shown ? testing::AssertionSuccess() : testing::AssertionFailure() << title();
  }
  // For windows outside the shell's frame: FindWindow compares the whole title of top-level
  // windows.
  testing::AssertionResult seesWindow(LPCSTR name) const {
    const bool shown = waitFor([&] {
      Shell::idle();
      return static_cast<bool>(FindWindow(nullptr, name));
    });
    return shown ? testing::AssertionSuccess() : testing::AssertionFailure() << name;
  }
  void opens(const std::string& address) const {
    // The answer must be there before the key opens the dialog. It holds the address by reference,
    // so the dialog has to come up within this call.
    answer(openDialog, [&address](HWND) { type(address + "\r"); });
    pressKey('O', control);
    Shell::idle();
  }
  void chooses(UINT command) const {
    // Sent, not posted: when this returns, the command is done, including a modal dialog that it
    // opened.
    shell_.frame().SendMessage(WM_COMMAND, command);
    Shell::idle();
  }
  // A single point near the upper edge. It shows that the theme changed, not which one it is.
  QRgb captionColor() const { return platform::test::screenshot(shell_.frame()).pixel(300, 5); }
  // The letters' ink on the page.
  int ink() const { return inkOn(*shell_.frame().GetActiveFrame()->GetActiveView(), {}); }
  // Counts pixels with a grey below 100, where 0 is black and 255 white. The margins are distances
  // from the four edges, not a rectangle's corners: with {10, 215, 60, 40} a picture of 600 by 400
  // is read from x 10 to 539 and y 215 to 359. If the margins leave nothing over, the count is 0.
  static int inkOn(const CWnd& window, const RECT& margins) {
    Shell::idle();
    const QImage picture = platform::test::screenshot(window.m_hWnd);
    int dark = 0;
    for (int y = margins.top; y < picture.height() - margins.bottom; ++y)
      for (int x = margins.left; x < picture.width() - margins.right; ++x)
        dark += qGray(picture.pixel(x, y)) < 100;
    return dark;
  }

 private:
  Shell& shell_;
};

// As in the settings window that Configure opens.
void chooseLargeTextAndATheme(HWND dialog) {
  const HWND list = GetDlgItem(dialog, settingsSources);
  const int count = static_cast<int>(SendMessage(list, LVM_GETITEMCOUNT, 0, 0));
  // Goes down the list until a page with the size control has appeared, so the test needn't know
  // which row it belongs to.
  for (int i = 0; i < count && !descendant(dialog, fontSize); ++i) {
    LVITEM item{};
    item.state = item.stateMask = LVIS_SELECTED | LVIS_FOCUSED;
    SendMessage(list, LVM_SETITEMSTATE, static_cast<WPARAM>(i), reinterpret_cast<LPARAM>(&item));
    // Lets the dialog react to the selection before the control is looked for again.
    platform::test::pump();
  }
  const HWND sizes = descendant(dialog, fontSize);
  ASSERT_TRUE(sizes);
  // The last entry, taken as the largest: with five entries it is index 4.
  SendMessage(sizes, CB_SETCURSEL, SendMessage(sizes, CB_GETCOUNT, 0, 0) - 1, 0);
  // CB_SETCURSEL doesn't tell the parent about the change, so the notice that a person's choice
  // would cause is sent by hand.
  SendMessage(GetParent(sizes), WM_COMMAND, MAKEWPARAM(fontSize, CBN_SELCHANGE), sizes.number());
  savePicture(dialog, "web_day_settings");
  CString theme("SK002.DLL");  // as the page of the themes does it
  SetCurrentTheme(theme);
  EXPECT_TRUE(InitGuiData(GetCurrentTheme(), themeSwitch, TRUE));
  // Ends the dialog, so it has to come last.
  SendMessage(dialog, WM_COMMAND, IDOK, 0);
}

}  // namespace

TEST(WebInTheShell, ServesAPersonForADay) {
  WebServer server;
  server.write("garden.htm", "<title>Garden</title><p>The roses are in bloom.<p>Roses are red.");
  server.write("house.htm", "<title>House</title>The roof");
  Shell::prepare();
  prepareProfile("Home", CBrowser::fontSmall);
  prepareProfile("Anna", CBrowser::fontSmall);
  // Set before the shell is made, so that the session begins as Home and can change to Anna later.
  CProfile("Home").SetDefault();
  for (const LPCSTR library : {"webpane.dll", "postview.dll"})
    registerModule(library, "RegisterDocComponent");
  for (const LPCSTR library : {"webprefs.dll", "postprefs.dll"})
    registerModule(library, "RegisterCfgComponent");
  answer(defaultBrowserQuestion, IDCANCEL);
  Shell shell("-nohome");
  ASSERT_TRUE(shell.started);
  // The test plays the connection manager: no line is dialed, the shell just hears that there is
  // one.
  shell.send("QuorvantaConnectionManager", noticeState, stateConnected);
  const Person person(shell);
  shell.frame().SendMessage(WM_COMMAND, 550);  // Web
  Shell::idle();

  person.opens(server.address("/garden.htm"));
  ASSERT_TRUE(person.sees("Web - Garden"));
  pressKey('F', control);
  ASSERT_TRUE(person.seesWindow("Find"));
  type("roses\r");
  Shell::idle();
  pressKey(VK_ESCAPE);
  Shell::idle();
  EXPECT_FALSE(FindWindow(nullptr, "Find"));
  EXPECT_TRUE(waitFor([&] { return person.ink() > 0; }));
  savePicture(shell.frame(), "web_day_found");

  // Both are measured before the settings change, as the later checks only compare: from 1000 dark
  // pixels the larger text must come to more than 1200.
  const int smallInk = person.ink();
  const QRgb captionBefore = person.captionColor();
  answer(settingsDialog, chooseLargeTextAndATheme);
  person.chooses(ID_SHELL_CONFIGURE);
  EXPECT_TRUE(waitFor([&] { return person.ink() > smallInk * 1.2; }))
      << smallInk << ", " << person.ink();
  EXPECT_NE(person.captionColor(), captionBefore) << "another theme";
  savePicture(shell.frame(), "web_day_large");

  const std::string garden = server.address("/garden.htm");
  person.chooses(source);
  // The source has a window of its own with the page's address as its title.
  ASSERT_TRUE(person.seesWindow(garden.c_str()));
  const HWND text = FindWindow(nullptr, garden.c_str());
  savePicture(text, "web_day_source");
  SendMessage(text, WM_CLOSE, 0, 0);
  Shell::idle();

  person.opens(server.address("/house.htm"));
  EXPECT_TRUE(person.sees("Web - House"));
  person.chooses(sendLink);
  EXPECT_TRUE(person.sees("Mail Message"));
  // Taken once the title is right; earlier it would be the frame of the web page.
  const CFrameWnd& message = *shell.frame().GetActiveFrame();
  EXPECT_TRUE(waitFor(
      [&] {
        // The margins keep the upper 215 rows and the other edges out, so that dark pixels there
        // can't pass for the address in the text.
        return Person::inkOn(message, {10, 215, 60, 40}) > 0;
      },
      8000))
      << "the address isn't in the message";
  savePicture(shell.frame(), "web_day_link");
  shell.frame().GetActiveFrame()->SendMessage(WM_CLOSE);

  // The order counts: the shell is asked whether it agrees, then the default is changed, and only
  // then is it told to change over.
  EXPECT_EQ(shell.send("OHQueryChangeProfile"), TRUE);
  CProfile("Anna").SetDefault();
  shell.send("OHChangeProfile");
  CString mainTitle;
  shell.frame().GetWindowText(mainTitle);
  EXPECT_THAT(mainTitle.GetString(), testing::HasSubstr("(Anna) - Quorvanta 5.0"));
  savePicture(shell.frame(), "web_day_anna");
  // Whether to leave although the mail is still being checked; that depends on the time.
  answer(IDD_MESSAGE_BOX, [](HWND box) { SendMessage(box, WM_COMMAND, IDC_MESSAGE_BUTTON, 0); });
}
