/*
 * Drives the mail window by mouse and menu commands until a letter with the wanted subject is the
 * one shown. Progress and success are both read from the window's title, so the loop goes back and
 * forth between the mailbox and an opened message.
 */
#include "tests/journeys/mail.h"

#include "suite/postview/resource.h"

using namespace journey;

namespace {

// The next message of the list, from its top over and over again.
void opensNext(const Window& shell, int& row) {
  constexpr int header = 22, rowHeight = 17, rows = 4;
  const std::optional<Window::Control> list = shell.control(IDC_MESSAGE_LIST);
  RECT area;
  if (!list || !GetWindowRect(list->handle, &area)) return;
  // With row at 5 the remainder is 1, and the click lands 22 + 17 + 8 = 47 pixels below the top of
  // the list.
  person::clicks(POINT{area.left + 60, area.top + header + rowHeight * (row++ % rows) + 8});
  shell.chooses(ID_MAIL_READ);
}

}  // namespace

void journey::readsMail(const Window& shell, const std::string& subject) {
  constexpr std::chrono::seconds look(2);
  shell.chooses(ID_OPEN_MAILBOX);
  EXPECT_TRUE(shell.showsTitle("MailBox")) << titleOf(shell);
  shell.chooses(ID_CHECK_MAIL);
  int row = 0;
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
