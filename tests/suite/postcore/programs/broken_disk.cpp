// A mail client without windows that does one thing, while its disk breaks off at some step of it:
// OPERATION STEP END. It tells how many steps there were.
#include <cstring>

#include "platform/windows/manager/test.h"
#include "suite/basekit/basekit.h"
#include "suite/postcore/mail_engine.h"
#include "tests/platform/mailstore/disk_steps.h"

namespace {

enum Folder : DWORD { inbox = 1, outbox = 2, trash = 3, drafts = 5, family = 8 };

// ReceiveNow and SendNow return while the transfer still runs. Without this wait the steps would
// be counted before it is done.
void waitFor(CMailEngine& engine) {
  while (engine.GetMailCommunicator().IsCommunicating()) Sleep(1);
}

CMessageIDs allOf(CMailEngine& engine, DWORD folder) {
  CMessageIDs messages;
  engine.GetMailFolderTree().GetMessageIDs(folder, messages);
  return messages;
}

// The new draft is made first, and the old one goes only if that succeeded, so a failure in
// between costs no draft. The folder must not be empty, as GetHead needs an entry.
void saveAgain(CMailEngine& engine) {
  const DWORD old = allOf(engine, drafts).GetHead();
  CMessageInfo header;
  header.m_strSubject = "draft";
  CString text = "and more", none;
  CAttachmentList noFiles;
  DWORD id = 0;
  if (engine.GetMessageMgr().CreateDraftInFolder(&header, text, none, noFiles, drafts, id, ""))
    engine.GetMessageMgr().PermanentlyDeleteMessage(drafts, old);
}

const struct {
  const char* name;
  void (*run)(CMailEngine& engine);
} operations[] = {
    {"receive",
     [](CMailEngine& engine) {
       engine.GetMailCommunicator().ReceiveNow(FALSE, FALSE);
       waitFor(engine);
     }},
    {"send",
     [](CMailEngine& engine) {
       engine.GetMailCommunicator().SendNow();
       waitFor(engine);
     }},
    {"move",
     [](CMailEngine& engine) {
       engine.GetMessageMgr().MoveMultipleMessages(inbox, allOf(engine, inbox), family, nullptr);
     }},
    {"delete",
     [](CMailEngine& engine) {
       engine.GetMessageMgr().DeleteMultipleMessages(inbox, allOf(engine, inbox), nullptr);
     }},
    {"empty", [](CMailEngine& engine) { engine.GetMessageMgr().EmptyTrash(nullptr); }},
    {"compact", [](CMailEngine& engine) { engine.CompactFolders(); }},
    {"save", saveAgain},
    {"open",
     [](CMailEngine& engine) {
       engine.CloseProfile();
       engine.OpenProfile(CProfileReg::GetDefaultProfileName());
     }},
};

}  // namespace

int main(int, char** arguments) {
  platform::test::watch();
  platform::test::setPatience(std::chrono::milliseconds(50));
  CMailEngine& engine = *new CMailEngine;
  if (engine.OpenProfile(CProfileReg::GetDefaultProfileName()) != profileOpened) return 255;
  engine.GetMailCommunicator().SetConnectedState(TRUE);
  for (const auto& [name, run] : operations) {
    if (std::strcmp(arguments[1], name) != 0) continue;
    // Set only after the profile is open, so that the step belongs to the operation and not to the
    // start.
    disk_steps::endAt(std::atoi(arguments[2]),
                      static_cast<disk_steps::End>(std::atoi(arguments[3])));
    run(engine);
    // Read before endAt is called again and before the report is written, so that writing it can't
    // add to the count.
    const int steps = disk_steps::taken();
    disk_steps::endAt(0, disk_steps::End::full);
    // Nothing is written for another END, so the file keeps the count of the last run with END 0.
    if (std::atoi(arguments[3]) == 0) RewriteFile("C:\\steps", std::to_string(steps).c_str());
  }
  // Ends without destructors or exit handlers. The engine is never deleted either, so no orderly
  // closing touches the disk after the operation.
  _exit(0);  // as it is
}
