// The list of messages while much happens in its folder.
#include <map>
#include <random>
#include <thread>

#include "suite/postview/mailbox/message_list_ctrl.h"
#include "tests/suite/postview/mailbox_window.h"

namespace {

using Marks = std::pair<DWORD, bool>;  // type, unread

// Picks at random from what is there.
class Changes {
 public:
  Changes(unsigned seed, DWORD first, DWORD second, int most)
      : m_random(seed), m_folders{first, second}, m_nMost(most) {}

  // Both ends are included: upTo(1) is 0 or 1, upTo(9) has ten outcomes. A most of -1 would divide
  // by zero; the smallest distance in some() is 1, so 0 is the least it passes.
  int upTo(int most) { return static_cast<int>(m_random() % static_cast<unsigned>(most + 1)); }

  // One draw of seven: 0 to 4 have an action each, 5 and 6 both move messages, so moving is twice
  // as likely. The folder is drawn first, and 1 - from gives the other one as the target of a
  // move.
  void makeOne() {
    const int from = upTo(1);
    const DWORD folder = m_folders[from], other = m_folders[1 - from];
    CMessageMgr& messages = GetMessageMgr();
    switch (upTo(6)) {
      case 0:
        // The subject is a running number of this object, so two Changes working at the same time
        // may use the same subjects.
        return MailShell::receive(letter("Zoe <zoe@example.org>",
                                         std::to_string(++m_nReceived).c_str(),
                                         "Wed, 23 May 2001 08:00:00 +0000", "Hello\r\n"));
      case 1:
        messages.CopyMultipleMessages(folder, some(folder), folder, nullptr);
        return;
      case 2:
        messages.DeleteMultipleMessages(folder, some(folder), nullptr);
        return;
      case 3:
        messages.MarkMultipleMessages(folder, some(folder), upTo(1), nullptr);
        return;
      case 4:
        // The folder may be empty at this moment, and GetHead needs a list with something in it.
        if (const CMessageIDs one = some(folder, 1); !one.IsEmpty())
          messages.PermanentlyDeleteMessage(folder, one.GetHead());
        return;
      default:
        messages.MoveMultipleMessages(folder, some(folder), other, nullptr);
    }
  }

 private:
  // Three draws of four take at most 20 messages, the fourth as many as m_nMost allows.
  CMessageIDs some(DWORD folder) { return some(folder, upTo(3) ? 20 : m_nMost); }
  // The latest ones, or from anywhere.
  CMessageIDs some(DWORD folder, int most) {
    // Distance 1 takes the newest ones in a row, counted back from the tail. Otherwise the picks
    // are spread over the folder: with 5000 messages and most = 400 the distance is 5000 / 400 + 1
    // = 13, the start is one of 0 to 12, and at most 385 are chosen. An empty folder gives an
    // empty list.
    CMessageIDs all, chosen;
    GetMailFolderTree().GetMessageIDs(folder, all);
    const int distance = upTo(1) ? 1 : static_cast<int>(all.GetCount()) / most + 1;
    for (int place = upTo(distance - 1); place < all.GetCount() && chosen.GetCount() < most;
         place += distance) {
      chosen.AddTail(all.GetAt(all.FindIndex(all.GetCount() - 1 - place)));
    }
    return chosen;
  }

  std::mt19937 m_random;
  const DWORD m_folders[2];
  const int m_nMost;  // at once
  int m_nReceived = 0;
};

class List {
 public:
  // Holds references only, so the mailbox window and its list control must outlive this object.
  explicit List(const MailboxWindow& mailbox)
      : m_mailbox(mailbox),
        m_list(*static_cast<CMessageListCtrl*>(CWnd::FromHandlePermanent(mailbox.list))) {}

  // Sends the parent the notice that a click on a column header causes, so the sorting runs
  // through the program's own handler.
  void sortBy(int column) {
    NMLISTVIEW notice{};
    notice.hdr = {m_mailbox.list, IDC_MESSAGE_LIST, LVN_COLUMNCLICK};
    notice.iSubItem = column;
    SendMessage(GetParent(m_mailbox.list), WM_NOTIFY, IDC_MESSAGE_LIST,
                reinterpret_cast<LPARAM>(&notice));
  }

  // Compares only the counts, which is much cheaper than difference() and so goes first in the
  // conditions that wait.
  bool isComplete() const {
    return GetMailFolderTree().GetTotalMessageCount(m_list.GetFolderID()) ==
           static_cast<DWORD>(m_mailbox.count());
  }
  // Empty: it shows what is stored.
  std::string difference() const {
    // Each row shown strikes its message off the stored ones. A message that is shown twice is
    // therefore not found the second time, and whatever is left at the end is missing from the
    // list.
    std::map<DWORD, Marks> stored;
    CMessageIDs ids;
    GetMailFolderTree().GetMessageIDs(m_list.GetFolderID(), ids);
    std::vector<DWORD> numbers;
    for (POSITION place = ids.GetHeadPosition(); place;) numbers.push_back(ids.GetNext(place));
    for (const auto& each : GetMessageMgr().GetMessageInfos(m_list.GetFolderID(), numbers))
      stored[each->m_dwMessageID] = {each->m_eType, each->m_bUnread};
    // The rows below are read by index, so both counts have to agree first.
    if (m_mailbox.count() != m_list.GetItemCount()) return "the control has other rows";
    for (int row = 0; row < m_list.GetItemCount(); ++row) {
      const CMessageInfo& shown = m_list.GetMessage(row);
      const std::string name = "message " + std::to_string(shown.m_dwMessageID);
      const auto found = stored.find(shown.m_dwMessageID);
      if (found == stored.end()) return name + " is gone, or there twice";
      if (found->second != Marks(shown.m_eType, shown.m_bUnread)) return name + " looks otherwise";
      stored.erase(found);
    }
    return stored.empty() ? ""
                          : std::to_string(stored.size()) + " missing, the first is " +
                                std::to_string(stored.begin()->first);
  }

 private:
  const MailboxWindow& m_mailbox;
  const CMessageListCtrl& m_list;
};

void choose(const MailboxWindow& mailbox, const char* folder) {
  auto& tree = *dynamic_cast<CTreeCtrl*>(CWnd::FromHandlePermanent(mailbox.tree));
  // Goes along the siblings and down into the children of each; a null item ends the recursion.
  const std::function<void(HTREEITEM)> visit = [&](HTREEITEM item) {
    for (; item; item = tree.GetNextSiblingItem(item)) {
      // Only the first four characters count, so anything that follows them in the item's text
      // doesn't matter. This is why callers pass "Inbo".
      if (tree.GetItemText(item).Left(4) == folder) tree.SelectItem(item);
      visit(tree.GetChildItem(item));
    }
  };
  visit(tree.GetRootItem());
}

// The least number of messages to start with, the changes the other thread makes in each round,
// and the most messages that one change takes.
struct Amount {
  int messages, changes, atOnce;
};

class MailboxList : public testing::TestWithParam<Amount> {};

// Another thread changes both folders while this one sorts, switches folders, deletes and handles
// messages in random order. When the thread is done, the list must come to show exactly what is
// stored.
TEST_P(MailboxList, ShowsWhatIsStoredWhateverHappened) {
  MailShell::prepare();
  MailShell shell;
  CMailFolderTree& folders = GetMailFolderTree();
  TFolderInfo* work = nullptr;
  ASSERT_TRUE(folders.CreateNewFolder(folders.GetRootFolderID(), "Work", work));
  fillWithMailOfAllKinds(shell.inbox());
  CMessageIDs messages;
  // Each pass copies the listed messages into their own folder, so it grows ever faster. The ids
  // are read before the copying, so the folder ends up larger than the count that stops the loop.
  // It must not start out empty, or the loop would never end.
  while (messages.GetCount() < GetParam().messages) {
    folders.GetMessageIDs(shell.inbox(), messages);
    GetMessageMgr().CopyMultipleMessages(shell.inbox(), messages, shell.inbox(), nullptr);
  }
  MailboxWindow mailbox;
  List list(mailbox);
  const unsigned seed = std::random_device{}();
  // A failure prints the seed, which brings back the same draws, though not the same timing of the
  // two threads.
  SCOPED_TRACE(seed);
  Changes person(seed, shell.inbox(), work->m_dwFolderID, GetParam().atOnce);
  for (int round = 0; round < 5; ++round) {
    // The thread uses this flag and other locals by reference, so it has to be joined before the
    // round ends.
    std::atomic<bool> isOver = false;
    std::thread others([&] {
      // Rounds 0 to 4 use seed + 1 to seed + 5, so no thread repeats the draws of person, which
      // has the seed itself.
      Changes changes(seed + static_cast<unsigned>(round) + 1, shell.inbox(), work->m_dwFolderID,
                      GetParam().atOnce);
      for (int i = 0; i < GetParam().changes; ++i) changes.makeOne();
      isOver = true;
    });
    while (!isOver) {
      switch (person.upTo(9)) {
        case 0:
          list.sortBy(person.upTo(2));
          break;
        case 1:
          choose(mailbox, person.upTo(1) ? "Inbo" : "Work");
          break;
        case 2:
          person.makeOne();
          break;
        case 3:
          // The two numbers lie in 0 to 9 and 10 to 19, so they differ and both rows exist. With
          // 30 rows or fewer the command meets whatever is selected already.
          if (mailbox.count() > 30) mailbox.select({person.upTo(9), 10 + person.upTo(9)});
          mailbox.command(ID_MAIL_DELETE);
          break;
        default:
          // Six draws of ten come here. AfxPumpMessage waits when the queue is empty, so a look
          // without removing anything comes first; otherwise this thread could hang after the
          // other has finished.
          for (int i = person.upTo(20); i > 0; --i) {
            MSG next;
            if (PeekMessage(&next, nullptr, 0, 0, PM_NOREMOVE)) AfxPumpMessage();
          }
      }
    }
    others.join();
    // The list may still be catching up after the join, so the comparison is repeated while
    // idling. If it never fits, the last difference is printed.
    EXPECT_TRUE(shell.idleUntil([&] { return list.isComplete() && list.difference().empty(); }))
        << list.difference();
  }
}

// News of a marking may still be under way when the list leaves the folder and comes back. Were it
// applied after the return, the rows would show the older mark while the store holds the newer
// one.
TEST(FolderShownAgain, TakesNoOlderNews) {
  MailShell::prepare();
  MailShell shell;
  fillWithMailOfAllKinds(shell.inbox());
  MailboxWindow mailbox;
  const List list(mailbox);
  ASSERT_TRUE(shell.idleUntil([&] { return list.isComplete() && list.difference().empty(); }));
  CMessageIDs messages;
  GetMailFolderTree().GetMessageIDs(shell.inbox(), messages);
  auto& control = *static_cast<CMessageListCtrl*>(CWnd::FromHandlePermanent(mailbox.list));
  const auto mark = [&](BOOL unread) {
    GetMessageMgr().MarkMultipleMessages(shell.inbox(), messages, unread, nullptr);
  };
  // Both directions are tried, so a list that happens to show one state by default can't pass.
  for (const BOOL unread : {FALSE, TRUE}) {
    mark(unread);
    shell.idle();
    mark(!unread);
    // No idling between the second marking and this switch: that would deliver the very news that
    // has to be late here.
    control.SetFolder(GetMailFolderTree().GetTrashFolderID());
    mark(unread);
    control.SetFolder(shell.inbox());
    shell.idle();
    EXPECT_EQ(list.difference(), "") << unread;
  }
}

// Few messages are listed at once, many are read and sorted in the background.
INSTANTIATE_TEST_SUITE_P(Of, MailboxList,
                         testing::Values(Amount{50, 60, 60}, Amount{5000, 12, 400}),
                         [](const auto& amount) {
                           // Gives names such as 50Messages. Names must be unique, so a further
                           // Amount needs a different number of messages.
                           return std::to_string(amount.param.messages) + "Messages";
                         });

}  // namespace
