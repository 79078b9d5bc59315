// A folder as full as people have them after some years, worked as a person does it. For the table
// of speeds it holds a hundred thousand messages, and each step tells for how long the window was
// deaf.
#include <atomic>
#include <thread>

#include "suite/postview/mailbox/message_list_ctrl.h"
#include "suite/postview/widgets/find_dialog.h"
#include "tests/bench/speed.h"
#include "tests/servers/mail_servers/pop3_server.h"
#include "tests/suite/postview/mailbox_window.h"
#include "tests/suite/postview/message_window.h"

namespace {

using platform::test::pressKey;
using Clock = std::chrono::steady_clock;

// Asks this thread again and again whether it listens. A WindowWatch would wait for it at its end,
// while it waits for the WindowWatch.
class DeafTimes : public CWnd {
 public:
  // The window is never shown; it exists so that this thread has a queue to post to. It belongs to
  // the thread that constructs it, and that thread's message loop is the one being measured. The
  // handle is copied into the lambda, so the asking thread doesn't touch the CWnd object for it.
  DeafTimes() {
    CreateEx(0, "#32770", "", WS_POPUP, CRect(0, 0, 0, 0), nullptr, 0);
    m_asker = std::thread([this, window = m_hWnd] {
      for (;;) {
        // Cleared before m_isOver is read, because the destructor sets the two the other way
        // round. If its answer() comes before this line, m_isOver is already true and the loop
        // ends below; if it comes after, the wait returns at once. In the reverse order the last
        // answer could be wiped out and join() would hang.
        m_isAnswered = false;
        if (m_isOver) return;
        const auto asked = Clock::now();
        ::PostMessage(window, WM_APP, 0, 0);
        m_isAnswered.wait(false);
        m_longest = std::max(m_longest.load(), Clock::now() - asked);
        // Without this pause a window that answers quickly would be flooded with messages, and the
        // measuring itself would slow it down.
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
      }
    });
  }
  // No message loop runs while the destructor does, so the posted question would stay unanswered;
  // answer() is called by hand to release the thread. The join comes before DestroyWindow because
  // the thread posts to the handle until it ends.
  ~DeafTimes() override {
    m_isOver = true;
    answer();
    m_asker.join();
    DestroyWindow();
  }
  // In seconds, since the last look.
  double takeLongest() { return std::chrono::duration<double>(m_longest.exchange({})).count(); }

 protected:
  // This runs when the owning thread dispatches its messages, so the time from the post to here is
  // the time in which the window could react to nothing.
  LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
    if (message == WM_APP) answer();
    return CWnd::WindowProc(message, wParam, lParam);
  }

 private:
  void answer() {
    m_isAnswered = true;
    m_isAnswered.notify_one();
  }

  std::thread m_asker;
  std::atomic<bool> m_isOver = false, m_isAnswered = false;
  // Written by the asking thread and emptied by the window's thread.
  std::atomic<Clock::duration> m_longest{};
};

class FullFolder : public testing::Test {
 protected:
  // Some letters and their copies, and one that is older than half of them.
  void fill(DWORD folder) const {
    const COleDateTime first(2001, 1, 1, 0, 0, 0);
    const auto add = [&](const char* sender, const char* subject, double day, const char* text) {
      const CString date = COleDateTime(first.m_dt + day).Format("%a, %d %b %Y %H:%M:%S +0000");
      MailShell::add(folder, letter(sender, subject, date, text));
    };
    // 7919 is prime and divides neither count of letters, so the products modulo m_nLetters give
    // each number once, but out of order. With 300 letters, i = 0, 1, 2 become 0000, 0119, 0238.
    // Sorting by subject therefore has real work to do, since the letters are added in order of
    // date.
    for (int i = 0; i < m_nLetters; ++i) {
      CString subject, sender;
      subject.Format("Letter %04d", i * 7919 % m_nLetters);
      sender.Format("Writer %03d <w%d@example.org>", i % 977, i % 977);
      add(sender, subject, i, "Hay\r\n");
    }
    // Added last, so that its ID is at the tail of the list below and can be taken out before the
    // copying. Its text must stay unique for the search.
    add("Zoe <zoe@example.org>", "Hay", m_nLetters / 2, "A needle\r\n");
    CMessageIDs messages;
    GetMailFolderTree().GetMessageIDs(folder, messages);
    messages.RemoveTail();  // the needle
    messages.RemoveHead();  // the one that welcomes
    // Copies the whole set until fewer are left, then trims it. With 1000 mails and 300 letters,
    // left is 699, 399 and 99, so 300, 300 and 99 copies are made. Together with the letters, the
    // needle and the welcome that is 1001, the number the test counts on.
    for (int left = m_nMails - m_nLetters - 1; left > 0; left -= m_nLetters) {
      while (messages.GetCount() > left) messages.RemoveTail();
      EXPECT_TRUE(GetMessageMgr().CopyMultipleMessages(folder, messages, folder, nullptr));
    }
  }

  // As the tree shows it, with the number of unread messages.
  std::string labelOf(const std::string& name, DWORD folder) const {
    // The unread count is asked for again at each try, since it can change while the tree catches
    // up. The label has to match exactly, as in "Work (895)", or without brackets when nothing is
    // unread. If the wait fails, the last label tried is returned.
    std::string label;
    expectSoon(
        [&] {
          const DWORD unread = GetMailFolderTree().GetUnreadMessageCount(folder);
          label = unread ? name + " (" + std::to_string(unread) + ")" : name;
          return std::ranges::count(m_pMailbox->folders(), label) == 1;
        },
        name.c_str());
    return label;
  }
  CMessageListCtrl& list() const {
    return *static_cast<CMessageListCtrl*>(CWnd::FromHandlePermanent(m_pMailbox->list));
  }
  bool isSelectedAlone(DWORD message) const {
    return list().GetSelectedCount() == 1 &&
           list().GetMessage(list().GetFirstSelectedRow()).m_dwMessageID == message;
  }
  // The row is scrolled into view before its rectangle is read, because the click goes to a place
  // on the screen and a hidden row has none there.
  void clickRow(int row) {
    CRect place;
    list().EnsureVisible(row, FALSE);
    list().GetItemRect(row, place, LVIR_BOUNDS);
    list().ClientToScreen(&place);
    m_nClickedAt = m_nClickedAt == 70 ? 110 : 70;  // two clicks at one place are a double click
    platform::test::click({place.left + m_nClickedAt, place.CenterPoint().y});
    MailShell::idle();
  }
  void clickColumn(int column) const {
    CRect place;
    CHeaderCtrl& header = *list().GetHeaderCtrl();
    header.GetItemRect(column, &place);
    header.ClientToScreen(&place);
    platform::test::click(place.CenterPoint());
  }

  // The first takeLongest throws away what was measured between the steps. The two values are
  // initialised from left to right, so the second look comes after the work has ended. The work
  // and its checks run without a table too; then nothing is printed.
  void step(const std::string& name, const std::function<void()>& work) {
    m_pDeafTimes->takeLongest();
    const double all = speed::secondsOf(work), deaf = m_pDeafTimes->takeLongest();
    if (!speed::tableFile()) return;
    speed::reportWait("window deaf, 100,000 mails: " + name, deaf);
    std::printf("  in all %s\n", speed::time(all).c_str());
  }
  void expectSoon(const std::function<bool()>& condition, const char* what) const {
    EXPECT_TRUE(MailShell::idleUntil(condition)) << what;
  }

  // An ordinary run uses the small folder and still goes through the same steps. Both numbers have
  // to stay well above the row and block sizes that the steps use.
  const int m_nMails = speed::tableFile() ? 100'000 : 1000;
  const int m_nLetters = speed::tableFile() ? 2000 : 300;  // the others are copies of them
  int m_nClickedAt = 0;
  std::unique_ptr<DeafTimes> m_pDeafTimes;
  std::unique_ptr<MailboxWindow> m_pMailbox;
};

}  // namespace

TEST_F(FullFolder, IsWorkedWithoutWaiting) {
  Pop3Server server;
  MailShell::prepare(server.port());
  CMail settings;
  settings.Load(profileName);
  // Saved into the profile before MailShell is made, so that it starts with this setting.
  settings.SetMarkAsRead(FALSE);
  settings.Save();
  MailShell shell;
  CMailFolderTree& folders = GetMailFolderTree();
  TFolderInfo* work = nullptr;
  ASSERT_TRUE(folders.CreateNewFolder(folders.GetRootFolderID(), "Work", work));
  fill(shell.inbox());
  // Welcome, letters, needle and copies: 1 + 300 + 1 + 699 = 1001 in the small folder.
  const int all = m_nMails + 1;  // with the one that welcomes
  const auto countIn = [&](DWORD folder) {
    return static_cast<int>(folders.GetTotalMessageCount(folder));
  };
  m_pDeafTimes = std::make_unique<DeafTimes>();

  step("open", [&] {
    m_pMailbox = std::make_unique<MailboxWindow>();
    expectSoon([&] { return list().GetItemCount() == all; }, "all messages");
  });
  MailboxWindow& mailbox = *m_pMailbox;
  step("scroll", [&] {
    clickRow(0);
    // Fifty turns of the wheel, then fifty pages down. Going idle after each lets the list handle
    // them one by one, as it would for a person, and not as one heap at the end.
    for (int i = 0; i < 100; ++i) {
      i < 50 ? platform::test::turnWheel(-3) : pressKey(VK_NEXT);
      shell.idle();
    }
    pressKey(VK_END);
    expectSoon([&] { return list().GetFirstSelectedRow() == all - 1; }, "the last message");
    pressKey(VK_HOME);
    expectSoon([&] { return list().GetFirstSelectedRow() == 0; }, "the first message");
  });
  step("sort", [&] {
    // The subject of the letter with the latest date, by the same formula as in fill(). With 300
    // letters it is 299 * 7919 % 300 = 181, so "Letter 0181"; with 2000 it is "Letter 0081".
    CString latest;
    latest.Format("Letter %04d", (m_nLetters - 1) * 7919 % m_nLetters);
    const struct {
      int column;
      int row, shownColumn;
      const char* text;
    } orders[] = {{1, 0, 1, "Hay"},
                  {1, 0, 1, "Welcome"},
                  {0, all - 1, 0, "Zoe"},
                  {2, all - 1, 1, latest},
                  {2, 0, 1, latest}};
    for (const auto& order : orders) {
      clickColumn(order.column);
      expectSoon([&] { return mailbox.text(order.row, order.shownColumn).starts_with(order.text); },
                 order.text);
    }
  });
  step("find", [&] {
    // Starts the search from the top. With the newest first, the needle lies near the middle, so a
    // row above 1 can't be the starting point. The answer to the dialog is prepared before the key
    // that opens it.
    clickRow(0);
    platform::test::answer(IDD_FIND_MESSAGE, [](HWND dialog) {
      SetDlgItemText(dialog, IDC_TEXT_TO_FIND, "needle");
      SendMessage(dialog, WM_COMMAND, IDOK, 0);
    });
    pressKey('F', platform::test::control);
    expectSoon([&] { return list().GetFirstSelectedRow() > 1 && !list().IsSearching(); },
               "the needle");
  });
  step("delete some", [&] {
    // Single mails, a few, then a tenth of the folder, always from a third of the way down. With
    // 1000 mails that is row 333 and a last block of 100, 106 deleted in all.
    for (const int count : {1, 1, 1, 3, m_nMails / 10}) {
      const int row = m_nMails / 3, left = list().GetItemCount() - count;
      clickRow(row);
      if (count > 1) {
        platform::test::holdKey(VK_SHIFT);
        clickRow(row + count - 1);
        platform::test::releaseKey(VK_SHIFT);
      }
      // Read before the deletion, while the row numbers still hold. With three rows from 333 on,
      // this is the mail in row 336, which must then be in row 333 and be the sole one selected.
      const DWORD next = list().GetMessage(row + count).m_dwMessageID;
      pressKey(VK_DELETE);
      expectSoon([&] { return list().GetItemCount() == left; }, "fewer messages");
      EXPECT_TRUE(isSelectedAlone(next)) << "after " << count;
      EXPECT_EQ(list().GetFirstSelectedRow(), row) << "after " << count;
    }
  });
  // 1001 - 106 = 895 in the small folder; the deleted ones are in the Trash.
  const int some = list().GetItemCount();
  const auto selectAll = [&](int wanted) {
    pressKey('A', platform::test::control);
    expectSoon([&] { return static_cast<int>(list().GetSelectedCount()) == wanted; }, "all");
    list().EnsureVisible(0, FALSE);
  };
  const auto show = [&](const char* name, DWORD folder, int wanted) {
    mailbox.open(labelOf(name, folder));
    expectSoon([&] { return list().GetItemCount() == wanted; }, "all of the folder");
  };
  step("select all", [&] { selectAll(some); });
  step("drag to a folder", [&] {
    mailbox.dragTo("Work");
    // Both are awaited: the count tells that the mails have reached the folder, the empty list
    // that the window has noticed.
    expectSoon([&] { return countIn(work->m_dwFolderID) == some && mailbox.count() == 0; },
               "moved");
  });
  step("delete all", [&] {
    show("Work", work->m_dwFolderID, some);
    selectAll(some);
    pressKey(VK_DELETE);
    expectSoon([&] { return countIn(work->m_dwFolderID) == 0 && mailbox.count() == 0; }, "deleted");
  });
  step("move back", [&] {
    // The Trash holds the mails deleted one by one and those deleted from Work, 106 + 895, so all
    // of them can go back to the Inbox.
    show("Trash", folders.GetTrashFolderID(), all);
    selectAll(all);
    mailbox.dragTo("Inbox");
    expectSoon([&] { return countIn(shell.inbox()) == all && mailbox.count() == 0; }, "moved");
    show("Inbox", shell.inbox(), all);
  });
  const int arriving = 300;
  // Delivered before the step begins, so that its time covers the receiving and not the filling of
  // the server.
  for (int i = 0; i < arriving; ++i)
    server.deliver("ann", letter("Zoe <zoe@example.org>", "news", "Wed, 23 May 2001 08:00:00 +0000",
                                 "Hello\r\n")
                              .GetString());
  step("answer while mail arrives", [&] {
    clickRow(5);
    // The reply is asked for right after the receiving has been started, without waiting, so the
    // window opens and takes the typing while mail comes in.
    mailbox.command(ID_RECEIVE_MAIL);
    pressKey('R', platform::test::control);
    expectSoon([&] { return shell.windowOf(IDR_WRITE_MAIL) != nullptr; }, "the answer");
    const MessageWindow answer(IDR_WRITE_MAIL);
    SetFocus(answer.find(subjectField));
    for (int i = 0; i < 50; ++i) {
      platform::test::type("yes ");
      shell.idle();
    }
    EXPECT_THAT(answer.text(subjectField), testing::HasSubstr("yes yes yes"));
    // Prepared first, because SendMessage doesn't return until the box that WM_CLOSE brings up has
    // been answered.
    answerBox("save this message", 0);
    answer.frame->SendMessage(WM_CLOSE);
    expectSoon([&] { return countIn(shell.inbox()) == all + arriving; }, "the new mail");
    expectSoon([&] { return list().GetItemCount() == all + arriving; }, "the new mail in the list");
    // The mails can all be in the list before the connection is closed; the test must not end in
    // the middle of a transfer.
    expectSoon([] { return !GetMailCommunicator().IsCommunicating(); }, "the end of the transfer");
  });
}
