// The MailBox window of a test's shell: what it shows, and mail to show.
#pragma once

#include "suite/skinframe/frames/tool_bar_child.h"
#include "tests/suite/postview/mail_shell.h"

// A letter with these headers and this body; lines end as they do on the wire.
inline CString letter(const char* from, const char* subject, const char* date, const char* body,
                      const char* more = "") {
  CString mail;
  // An empty line ends the headers. What is given as more comes right before it and must therefore
  // end its own lines with \r\n, or the empty line is lost and the body is read as headers.
  mail.Format(
      "From: %s\r\nTo: Ann Lee <ann@example.org>\r\nSubject: %s\r\nDate: %s\r\n"
      "MIME-Version: 1.0\r\n%s\r\n%s",
      from, subject, date, more, body);
  return mail;
}

// Nine letters: plain text, HTML, encoded names and subjects, a thread, an overlong subject and an
// attachment. Their dates rise from the first to the last, so in a list with the newest on top
// "The pictures" is row 0 and "Sunday" row 8. Tests rely on the rows and the number, so a new
// letter shifts them.
inline void fillWithMailOfAllKinds(DWORD folder) {
  const char* const html = "Content-Type: text/html; charset=utf-8\r\n";
  // The boundary has to agree with the --x lines in the body of the last letter.
  const char* const mixed = "Content-Type: multipart/mixed; boundary=\"x\"\r\n";
  const CString mails[] = {
      letter("Bob Miller <bob@example.org>", "Sunday", "Mon, 14 May 2001 18:03:27 +0000",
             "Dear Ann,\r\n\r\nthe garden is in bloom. Come on Sunday, and bring the children.\r\n"
             "The train at http://trains.example/10 is the best one.\r\n\r\nBob\r\n"),
      letter("\"The Garden Weekly\" <news@garden.example>", "Ten roses for a small garden",
             "Tue, 15 May 2001 06:00:00 +0000",
             "<html><body style='font-family:sans-serif'><table width=600><tr><td "
             "bgcolor='#3465A4'><font color=white size=5>The Garden Weekly</font></td></tr><tr><td>"
             "<h3>Ten roses for a small garden</h3><p>Most of them flower until October. <a "
             "href='http://garden.example/roses'>Read on</a></p></td></tr></table></body></html>",
             html),
      letter("=?UTF-8?B?16nXnNeV150=?= <shalom@example.org>",
             "=?UTF-8?B?16nXnNeV150g16LXldec150=?=", "Tue, 15 May 2001 09:00:00 +0000",
             "Hello\r\n"),
      letter("=?ISO-2022-JP?B?GyRCO3NFRBsoQg==?= <yamada@example.jp>",
             "=?ISO-2022-JP?B?GyRCRnxLXBsoQg==?= trip", "Tue, 15 May 2001 10:00:00 +0000",
             "Hello\r\n"),
      letter("Grace Murray <grace@example.org>", "Plans", "Wed, 16 May 2001 08:00:00 +0000",
             "Shall we?\r\n"),
      letter("Bob Miller <bob@example.org>", "Re: Plans", "Wed, 16 May 2001 09:12:00 +0000",
             "> Shall we?\r\n\r\nWe shall.\r\n"),
      letter("Grace Murray <grace@example.org>", "Re: Re: Plans", "Wed, 16 May 2001 10:40:00 +0000",
             "> > Shall we?\r\n> We shall.\r\n\r\nGood.\r\n"),
      letter("A Very Long Name Of A Person In A Very Large Department <long@example.org>",
             "A subject that somebody wrote who had a lot to say, and who said most of it here and "
             "not below, where there would have been room for all of it, and for some more",
             "Thu, 17 May 2001 11:00:00 +0000", "See above.\r\n"),
      letter("Zoe <zoe@example.org>", "The pictures", "Fri, 18 May 2001 12:00:00 +0000",
             "--x\r\nContent-Type: text/plain\r\n\r\nHere they are.\r\n--x\r\n"
             "Content-Type: image/gif; name=\"sea.gif\"\r\nContent-Disposition: attachment; "
             "filename=\"sea.gif\"\r\nContent-Transfer-Encoding: base64\r\n\r\n"
             "R0lGODlhAQABAIAAAAUEBAAAACwAAAAAAQABAAACAkQBADs=\r\n--x--\r\n",
             mixed)};
  for (const CString& mail : mails) MailShell::add(folder, mail);
}

// Opens the mailbox through the shell and then works its controls by messages, mouse and keys. It
// does not own the window: the window stays open when the object goes, and once the window is
// closed the handles are of no use and a new object is needed.
class MailboxWindow {
 public:
  MailboxWindow() {
    EXPECT_TRUE(MailShell::entry<BOOL()>("OpenMailbox")());
    frame = MailShell::windowOf(IDR_MAILBOX);
    EXPECT_TRUE(frame);
    list = find(frame->m_hWnd, IDC_MESSAGE_LIST);
    tree = find(frame->m_hWnd, IDC_FOLDER_TREE);
    // Folders and messages are filled in after the window opens. The folder shown first must hold
    // at least one message, or this waits in vain.
    EXPECT_TRUE(MailShell::idleUntil([this] { return !folders().empty() && !subjects().empty(); }));
  }

  // Searches in depth: a child, then what is below it, then the next child. The first match
  // counts, hidden windows included; the result is null if there is none.
  static HWND find(HWND parent, int id) {
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
      if (GetDlgCtrlID(child) == id) return child;
      if (const HWND below = find(child, id)) return below;
    }
    return {};
  }

  int count() const { return static_cast<int>(SendMessage(list, LVM_GETITEMCOUNT, 0, 0)); }
  std::string text(int row, int column) const {
    // A longer text is cut off at 499 characters.
    char buffer[500] = "";
    LVITEM item{};
    item.iSubItem = column;
    item.pszText = buffer;
    item.cchTextMax = sizeof buffer;
    SendMessage(list, LVM_GETITEMTEXT, static_cast<WPARAM>(row), reinterpret_cast<LPARAM>(&item));
    return buffer;
  }
  std::vector<std::string> subjects() const {
    std::vector<std::string> all;
    // At most 50 rows are read, which keeps this quick when a test has made thousands. Use count()
    // for the number of messages.
    for (int row = 0; row < std::min(count(), 50); ++row) all.push_back(text(row, 1));
    return all;
  }
  std::vector<std::string> selected() const {
    std::vector<std::string> all;
    // The search begins after the given row, so -1 includes row 0, and each find is the start for
    // the next until -1 comes back.
    for (LRESULT row = -1;
         (row = SendMessage(list, LVM_GETNEXTITEM, static_cast<WPARAM>(row), LVNI_SELECTED)) >= 0;)
      all.push_back(text(static_cast<int>(row), 1));
    return all;
  }
  std::vector<std::string> folders() const {
    std::vector<std::string> all;
    // The permanent map gives the object that the application made for this handle, not a
    // temporary wrapper, so the cast to its real type works.
    const auto& folders = *dynamic_cast<CTreeCtrl*>(CWnd::FromHandlePermanent(tree));
    // A std::function, because the lambda has to call itself for the children.
    const std::function<void(HTREEITEM)> visit = [&](HTREEITEM item) {
      for (; item; item = folders.GetNextSiblingItem(item)) {
        all.emplace_back(folders.GetItemText(item).GetString());
        visit(folders.GetChildItem(item));
      }
    };
    visit(folders.GetRootItem());
    return all;
  }
  void select(std::initializer_list<int> rows) {
    // Keys pressed afterwards go to the window with the focus, so selecting also prepares the list
    // for them.
    SetFocus(list);
    auto& control = *dynamic_cast<CListCtrl*>(CWnd::FromHandlePermanent(list));
    // -1 stands for all rows, so an earlier selection is gone before the new one is made.
    control.SetItemState(-1, 0, LVIS_SELECTED);
    // Each row takes the focus from the one before: after {2, 3} both are selected and row 3 has
    // it.
    for (const int row : rows)
      control.SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    MailShell::idle();
  }
  // Waits for it: names and counts follow the work that goes on in the background.
  bool showsFolder(const std::string& folder) const {
    return MailShell::idleUntil([&] { return !areaOf(folder).IsRectEmpty(); });
  }
  POINT placeOf(const std::string& folder) const {
    EXPECT_TRUE(showsFolder(folder)) << folder << " in " << testing::PrintToString(folders());
    CPoint middle = areaOf(folder).CenterPoint();
    ClientToScreen(tree, &middle);
    return middle;
  }
  void open(const std::string& folder) {
    platform::test::click(placeOf(folder));
    MailShell::idle();
  }
  void chooseFor(const std::string& folder, const std::string& item) {
    // The choice is set up before the click, because the menu is open and waiting for it while the
    // click is still being handled.
    platform::test::chooseFromMenu(item);
    platform::test::click(placeOf(folder), platform::test::MouseButton::right);
    MailShell::idle();
  }
  // The selected messages, by the first of them.
  void dragTo(const std::string& folder) {
    auto& control = *dynamic_cast<CListCtrl*>(CWnd::FromHandlePermanent(list));
    CRect row;
    control.GetItemRect(control.GetNextItem(-1, LVNI_SELECTED), row, LVIR_BOUNDS);
    m_pressedAt = m_pressedAt == 60 ? 100 : 60;  // two presses at one place are a double click
    CPoint from(row.left + m_pressedAt, row.CenterPoint().y);
    control.ClientToScreen(&from);
    // Found before the button goes down, since looking for the folder may wait and handle
    // messages, which should not happen in the middle of a drag.
    const POINT to = placeOf(folder);
    platform::test::moveMouse(from);
    platform::test::pressMouse();
    // A small step first, far enough from the press to count as dragging and not as a click. The
    // folder is reached with the drag already under way.
    platform::test::moveMouse({from.x - 10, from.y + 10});
    platform::test::moveMouse(to);
    platform::test::releaseMouse();
    MailShell::idle();
  }
  std::string status(int pane) const {
    return dynamic_cast<CStatusBar*>(frame->GetMessageBar())->GetPaneText(pane).GetString();
  }
  HWND toolBar() const {
    const HWND bar = find(frame->m_hWnd, CBaseMDIChildWnd::toolBarBand);
    EXPECT_TRUE(bar);
    return bar;
  }
  bool showsTool(int command) const {
    return SendMessage(toolBar(), TB_ISBUTTONHIDDEN, static_cast<WPARAM>(command), 0) == 0;
  }
  void command(UINT id) {
    // Sent and not posted, so the command has been carried out when this returns; idling then lets
    // the window catch up with it.
    frame->SendMessage(WM_COMMAND, id);
    MailShell::idle();
  }

  CBaseMDIChildWnd* frame = nullptr;
  HWND list;
  HWND tree;

 private:
  CRect areaOf(const std::string& folder) const {
    auto& shown = *dynamic_cast<CTreeCtrl*>(CWnd::FromHandlePermanent(tree));
    CRect area(0, 0, 0, 0);
    const std::function<void(HTREEITEM)> visit = [&](HTREEITEM item) {
      for (; item; item = shown.GetNextSiblingItem(item)) {
        // TRUE asks for the area of the label alone, so that its middle is a place to click on. Of
        // several folders with the same label the last one counts, and without a match the area
        // stays empty, which is what showsFolder waits on.
        if (shown.GetItemText(item) == folder.c_str()) shown.GetItemRect(item, area, TRUE);
        visit(shown.GetChildItem(item));
      }
    };
    visit(shown.GetRootItem());
    return area;
  }

  // How far from the left end of the row the last drag was begun. It goes from 0 to 60, then to
  // 100 and back to 60.
  int m_pressedAt = 0;
};
