// A store whose program is killed, or whose disk runs full, at each single step of what it does.
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <set>

#include "tests/platform/mailstore/disk_steps.h"
#include "tests/platform/mailstore/support.h"

namespace {

using disk_steps::End;

// These rest on the order in which `SetUp` adds the folders, as they are numbered from 1.
constexpr DWORD inbox = 1, trash = 2, family = 3;

// Number 5 is the large one, so that adding it writes far more than the letters that are there
// already.
std::string letter(int number) { return mailNumber(number, number == 5 ? 300'000 : 0); }

// What a person finds in a folder.
std::vector<std::string> lettersIn(Store& store, DWORD folder) {
  std::vector<std::string> letters;
  // A folder that is gone counts as empty, so the same view serves before and after its deletion.
  if (MailStore_OpenFolder(store.session, folder) != 0) return letters;
  for (const DWORD message : store.messages()) {
    DWORD flags = 0;
    MailStore_Seek(store.session, message, &flags);
    const std::string subject = store.subjectOf(message);
    // The subject tells which letter it should be: "Letter 3" is compared with `letter(3)`, byte
    // for byte. Damage becomes part of the text, so it shows as a difference between two views.
    const bool isWhole =
        store.extract(message) == letter(atoi(subject.c_str() + std::strlen("Letter ")));
    letters.push_back(subject + (isWhole ? " " : " (damaged) ") + std::to_string(flags));
  }
  return letters;
}

std::string everything(Store& store) {
  std::string found;
  MailStore_EnumFolders(
      store.session,
      [](const char* path, DWORD, const BYTE* userData, void* all) {
        *static_cast<std::string*>(all) += path + (" " + std::to_string(userData[0])) + "; ";
        return 0;
      },
      &found);
  for (const DWORD folder : {inbox, trash, family}) {
    found += "\n" + std::to_string(folder) + ": ";
    for (const std::string& each : lettersIn(store, folder)) found += each + "; ";
  }
  return found;
}

// Each is in one folder, whichever.
std::string lettersAnywhere(Store& store) {
  // Folders and order are left out, but a letter that is in two folders is listed twice. So a move
  // that broke off halfway passes, while one that lost or doubled a letter doesn't.
  std::multiset<std::string> letters;
  for (const DWORD folder : {inbox, trash, family})
    for (const std::string& each : lettersIn(store, folder)) letters.insert(each);
  return testing::PrintToString(letters);
}

struct Operation {
  const char* name;
  int (*run)(MailStoreSession* session);           // with the inbox open
  std::string (*view)(Store& store) = everything;  // which is as before or as afterwards
};
void PrintTo(const Operation& operation, std::ostream* out) { *out << operation.name; }

class EveryStep : public testing::TestWithParam<Operation> {
 protected:
  void SetUp() override {
    // Lies outside the store and is written before any steps are counted; adding and composing
    // read it.
    writeFile("C:\\5.eml", letter(5));
    Store store;
    for (const char* path : {"Qvnt\\Inbox", "Qvnt\\Trash", "Qvnt\\Inbox\\Family"})
      store.addFolder(path);
    // The inbox comes last and so stays open for the deletion below. That leaves letters 1 and 3
    // in it, and a gap for compacting and repairing to deal with.
    for (const DWORD folder : {family, inbox}) {
      store.open(folder);
      for (int number = 1; number <= 3; ++number) store.add(letter(number));
    }
    MailStore_DeleteMessage(store.session, 2);
    before = GetParam().view(store);
  }

  // Lets the operation run in a program of its own, in a new copy of the store. 0: it was done.
  int runUntil(int step, End end, int* steps = nullptr) {
    // Each run starts from the same state: the operation changes the copy, never the store that
    // `SetUp` made.
    std::filesystem::remove_all(copy);
    std::filesystem::copy(platform::hostPath("C:\\Mail"), copy);
    int ends[2];
    if (pipe(ends) != 0) return -1;
    const pid_t program = fork();
    if (program == 0) {
      Store store("C:\\Copy");
      store.open(inbox);
      // Counting starts after the store and the inbox are open, so step 1 is the operation's own
      // first change.
      disk_steps::endAt(step, end);
      const int result = GetParam().run(store.session);
      const int taken = disk_steps::taken();
      // `_exit` skips the destructors, which could change the store after the operation. The
      // status is 0 only if the operation reported success and the count got through the pipe; a
      // killed child gives the signal instead.
      _exit(write(ends[1], &taken, sizeof taken) == sizeof taken && result == 0 ? 0 : 1);
    }
    // With this end still open here, `read` would wait for ever when the child was killed before
    // it wrote.
    close(ends[1]);
    int taken = 0, status = -1;
    if (read(ends[0], &taken, sizeof taken) == sizeof taken && steps) *steps = taken;
    close(ends[0]);
    waitpid(program, &status, 0);
    return status;
  }

  std::string found() {
    // Opens the store anew in a process that doesn't count, so whatever opening puts right can run
    // to its end.
    Store store("C:\\Copy");
    return GetParam().view(store);
  }

  // Nothing that broke off is in the way of what comes next.
  void goOn() {
    Store store("C:\\Copy");
    store.open(inbox);
    // The folder must still take a letter, give it back unchanged and let itself be compacted.
    EXPECT_EQ(store.extract(store.add(letter(3))), letter(3));
    MailStore_CloseFolder(store.session);
    EXPECT_EQ(MailStore_CompactFolder(store.session, inbox), 0);
  }

  std::string before;
  const std::string copy = platform::hostPath("C:\\") + "/Copy";
};

TEST_P(EveryStep, LeavesTheStoreWholeWhenItIsTheLast) {
  int steps = 0;
  // So high a step is never reached: this run does the whole operation, to learn the number of its
  // steps and the state afterwards.
  ASSERT_EQ(runUntil(1'000'000, End::killed, &steps), 0);
  const std::string after = found();
  ASSERT_GT(steps, 0);
  for (int step = 1; step <= steps; ++step) {
    EXPECT_NE(runUntil(step, End::killed), 0);
    // Whoever opens it then may be killed too.
    const pid_t next = fork();
    if (next == 0) {
      // The second program dies at step 1 to 5 of its opening and reading: after step 4 of the
      // operation at its step 5, after step 5 at its step 1. If it takes fewer steps, it ends by
      // itself.
      disk_steps::endAt(1 + step % 5, End::killed);
      found();
      _exit(0);
    }
    waitpid(next, nullptr, 0);
    // The killed program couldn't say how far it got, so either state is right, but nothing
    // between them.
    ASSERT_THAT(found(), testing::AnyOf(before, after)) << "killed at step " << step;
    if (step % 4 == 0) goOn();
  }
  for (const auto& [end, name] : {std::pair{End::full, "full"},
                                  {End::fullForChanges, "full for changes"},
                                  {End::failing, "failing"}}) {
    for (int step = 1; step <= steps; ++step) {
      const bool isDone = runUntil(step, end) == 0;
      // Here the program lived to report, so its result must agree with the store: success means
      // the new state, an error the old one. Success is possible in spite of the refusal, since
      // deleting or cutting a file is never refused.
      ASSERT_EQ(found(), isDone ? after : before) << name << " at step " << step;
      if (step % 4 == 0) goOn();
    }
  }
}

INSTANTIATE_TEST_SUITE_P(
    MailStore, EveryStep,
    testing::Values(
        Operation{"OfAdding",
                  [](MailStoreSession* session) {
                    DWORD message = 0;
                    return MailStore_AddMessage(session, "C:\\5.eml", &message, 0x10);
                  }},
        Operation{"OfComposing",
                  [](MailStoreSession* session) {
                    MAILSTORE_ATTACHMENT file{"C:\\5.eml", "5.eml", nullptr, 0, nullptr};
                    const MAILSTORE_BIN draft{nullptr, nullptr,    &file, "text",
                                              nullptr, "Letter 5", {},    nullptr};
                    DWORD message = 0;
                    return MailStore_AddBINMessage(session, &draft, &message);
                  }},
        Operation{"OfMarking",
                  [](MailStoreSession* session) { return MailStore_SetFlags(session, 3, 0x111); }},
        Operation{"OfDeleting",
                  [](MailStoreSession* session) {
                    // The two that `SetUp` left in the inbox.
                    const DWORD messages[] = {1, 3};
                    return MailStore_DeleteMessages(session, messages, 2);
                  }},
        Operation{"OfMoving",
                  [](MailStoreSession* session) {
                    const DWORD messages[] = {1, 3};
                    DWORD copies[2];
                    return MailStore_MoveMessages(session, messages, 2, trash, copies);
                  },
                  lettersAnywhere},
        Operation{"OfCompacting",
                  [](MailStoreSession* session) {
                    // `runUntil` opened the inbox for each operation; compacting wants it closed.
                    MailStore_CloseFolder(session);
                    return MailStore_CompactFolder(session, inbox);
                  }},
        Operation{"OfRepairing",
                  [](MailStoreSession* session) {
                    MailStore_CloseFolder(session);
                    return MailStore_RepairFolder(session, inbox);
                  }},
        Operation{"OfMakingAFolder",
                  [](MailStoreSession* session) {
                    const BYTE userData[mailFolderUserDataSize] = {7};
                    DWORD folder = 0;
                    return MailStore_CreateFolder(session, "Qvnt\\New", userData, &folder);
                  }},
        Operation{"OfRenamingAFolder",
                  [](MailStoreSession* session) {
                    return MailStore_RenameFolder(session, "Qvnt\\Inbox", "Qvnt\\Post");
                  }},
        Operation{
            "OfDeletingAFolder",
            [](MailStoreSession* session) { return MailStore_DeleteFolder(session, family); }}),
    [](const auto& operation) { return operation.param.name; });

}  // namespace
