/*
 * Works the installed suite from outside, as a person would: starts its programs, finds their
 * windows and sends them commands, clicks and keys. The programs answer in their own time, so
 * steps are repeated or waited for until a title, a control or a file shows the effect.
 * installSuite and becomeSubscriber come before signing on; pressSignOn then gives the shell
 * window that the mail, web space and sign-off functions work on. answersMail needs a message
 * already open, as readsMail leaves it.
 */
#include "tests/journeys/desk.h"

#include "platform/windows/framework/command_ids.h"
#include "suite/basekit/registry/profile_settings.h"
#include "suite/browser/commands.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/resource.h"

namespace journey {

// A failed ASSERT leaves only this function; the calling test goes on with its next line.
void installSuite() {
  ASSERT_EQ(Program(setup_test::ownFolder() + "\\insert.exe", "install").exitCode(), 0u);
}

void becomeSubscriber(const Provider& provider, const CString& user, const CString& password) {
  const CString program = installed("subscribe.exe");
  // The program is needed in the suite's folder just for this call, so it is copied there, over
  // any earlier copy, and deleted afterwards.
  CopyFile(setup_test::ownFolder() + "\\subscribe.exe", program, FALSE);
  EXPECT_EQ(Program(program, CString(provider.services().c_str()) + " " + user + " " + password)
                .exitCode(),
            0u);
  DeleteFile(program);
}

// --- Signing on and off ---

// Sign On has other controls of its names than the mailbox.
static constexpr int signOnButton = 182, passwordField = 109;

Window pressSignOn(const std::string& password) {
  HWND shell;
  // Each round does what the desktop allows at that moment: it closes the tip, or clicks the
  // button once that is enabled. It still returns false then, so that a later round sees whether
  // the shell has come. A shell that is there but disabled does not count.
  EXPECT_TRUE(waitFor([&] {
    shell = FindWindow("QuorvantaBrowserMainframe", nullptr);
    if (IsWindowVisible(shell) && IsWindowEnabled(shell)) return true;
    if (const HWND tip = FindWindow(nullptr, "Tip of the Day"); IsWindowEnabled(tip))
      Window(tip).chooses(IDC_TIP_OK);
    const HWND dialog = FindWindow(nullptr, "Quorvanta 5.0 - Sign On");
    if (!IsWindowVisible(dialog) || !IsWindowEnabled(dialog)) return false;
    const std::optional<Window::Control> button = Window(dialog).control(signOnButton);
    if (button && button->isEnabled) person::clicks(center(button->handle));
    // Once more if the dialog was still reading the account.
    const std::optional<Window::Control> field = Window(dialog).control(passwordField);
    // Only an empty field is filled, so a password already there is not replaced.
    if (!password.empty() && button && !button->isEnabled && field && field->text.empty())
      SendMessage(field->handle, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(password.c_str()));
    return false;
  })) << openWindows();
  EXPECT_TRUE(Window(shell).showsTitle("Welcome to Quorvanta")) << titleOf(shell);
  return Window(shell);
}

Window signOn() {
  const Program program(installed("Quorvanta.exe"));
  const Window shell = pressSignOn();
  // The starting program has to end by itself while the shell stays open.
  EXPECT_TRUE(program.ends());
  return shell;
}

void signOff(const Window& shell) {
  shell.chooses(ID_SHELL_SIGN_OFF);
  waitForWindow(nullptr, "Exit").chooses(IDOK);
}

// --- Mail ---

// The next message of the list, from its top over and over again.
static void opensNext(const Window& shell, int& row) {
  constexpr int header = 22, rowHeight = 17, rows = 4;
  const std::optional<Window::Control> list = shell.control(IDC_MESSAGE_LIST);
  RECT area;
  if (!list || !GetWindowRect(list->handle, &area)) return;
  // Row 0 is clicked at 22 + 0 + 8 = 30 below the top of the list; a row of 5 wraps to 1 and gives
  // 22 + 17 + 8 = 47. The caller keeps the count, which does not move while the list is missing.
  person::clicks(POINT{area.left + 60, area.top + header + rowHeight * (row++ % rows) + 8});
  shell.chooses(ID_MAIL_READ);
}

void readsMail(const Window& shell, const std::string& subject) {
  constexpr std::chrono::seconds look(2);
  shell.chooses(ID_OPEN_MAILBOX);
  EXPECT_TRUE(shell.showsTitle("MailBox")) << titleOf(shell);
  shell.chooses(ID_CHECK_MAIL);
  int row = 0;
  // The position of the message is not known. Each round opens one row, gives the title two
  // seconds to change and, if another subject shows, returns to the mailbox for the next row. The
  // inner waits may fail, as the outer one tries again.
  EXPECT_TRUE(waitFor([&] {
    if (titleOf(shell).starts_with("MailBox")) {
      opensNext(shell, row);
      waitFor([&] { return !titleOf(shell).starts_with("MailBox"); }, look);
    }
    if (titleOf(shell).starts_with(subject)) return true;
    shell.chooses(ID_OPEN_MAILBOX);
    waitFor([&] { return titleOf(shell).starts_with("MailBox"); }, look);
    return false;
  })) << titleOf(shell);
}

static void types(const Window& window, int field, const std::string& text) {
  std::optional<Window::Control> control;
  ASSERT_TRUE(waitFor([&] { return (control = window.control(field)).has_value(); }))
      << window.describe();
  person::clicks(center(control->handle));
  person::types(text);
  const auto content = [&] {
    // What the window does not fill stays zero, so the text is searched for and not compared as a
    // whole. At most 4999 characters fit.
    std::string all(5000, '\0');
    SendMessage(control->handle, WM_GETTEXT, all.size(), reinterpret_cast<LPARAM>(all.data()));
    return all;
  };
  EXPECT_TRUE(waitFor([&] { return content().find(text) != std::string::npos; })) << content();
}

void answersMail(const Window& shell, const std::string& subject, const std::string& text) {
  constexpr int writtenText = 7058;
  shell.chooses(ID_MESSAGE_REPLY);
  EXPECT_TRUE(shell.showsTitle("RE: " + subject)) << titleOf(shell);
  types(shell, writtenText, text);
  person::looks("answer");
  shell.chooses(ID_MESSAGE_SEND);
}

// --- Web space ---

void putsUpAPage(const Window& shell, const Provider& provider, const std::string& content,
                 const std::string& user) {
  constexpr int upload = 9014;
  constexpr std::chrono::seconds transfer(5);
  shell.chooses(openWebSpace);
  ASSERT_TRUE(shell.showsTitle("WebSpace")) << titleOf(shell);
  CString site;
  // The folder's name may reach the profile before the folder itself exists, so both are waited
  // for.
  ASSERT_TRUE(waitFor([&] {
    site = CProfileReg().GetProfileString("sitedrop", "SiteFolder", "");
    return !site.IsEmpty() && PathExists(site);
  }));
  setup_test::write(site + "\\first.htm", content);
  const std::string page = provider.folder() + "/webspace/" + user + "/first.htm";
  const auto isDone = [&] {
    // The page of another day may be there.
    if (const auto question = dialogSaying("do you want to overwrite it?"))
      question->chooses(IDYES);
    // A page that cannot be read yet compares as unequal. The upload window must be gone too, or
    // the next step would meet it still open.
    return platform::readHostFile(page) == content && !FindWindow(nullptr, "Uploading...");
  };
  // Until then the lists are still being filled.
  EXPECT_TRUE(waitFor([&] {
    // Select and upload are repeated every five seconds until the page has arrived, since a
    // command given too early finds nothing to send.
    shell.chooses(ID_EDIT_SELECT_ALL);
    shell.chooses(upload);
    return waitFor(isDone, transfer);
  })) << openWindows();
}

bool isStored(const std::string& text) {
  // With an error code, a folder that cannot be opened gives an empty walk, and so false, instead
  // of an exception. A mail file that cannot be read counts as empty.
  std::error_code changed;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(
           platform::hostPath(setup_test::folder.GetString()), changed))
    if (entry.path().extension() == ".msf" &&
        platform::readHostFile(entry.path()).value_or("").find(text) != std::string::npos)
      return true;
  return false;
}

}  // namespace journey
