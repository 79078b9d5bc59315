// The shell with the mail client in it, worked as a person does.
#pragma once

#include "suite/mfcplus/mfcplus.h"
#include "suite/postprefs/component_ids.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/resource.h"
#include "tests/suite/browser/shell_program.h"
#include "tests/suite/postcore/mailbox.h"

// prepare() comes before the constructor, because the settings and the registration it writes are
// what the shell starts with. The static helpers work on the mail client's global managers, so
// they need a shell that is already running.
class MailShell : public Shell {
 public:
  // An account whose mail lies on this computer's ports.
  static void prepare(WORD popPort = 110, WORD smtpPort = 25) {
    // Questions, sounds and additions to the address book are off by default. A test that needs
    // one of them loads the profile again and turns it on between prepare() and the constructor.
    makeProfile(popPort, smtpPort);
    CMail mail;
    mail.Load(profileName);
    mail.SetCheckDefaultMailClient(FALSE);
    mail.SetPlaySound(0);
    mail.SetAutoAddToAddressBook(FALSE);
    mail.Save();
    Program("dialhub.exe /RegServer").exitCode();
    // Being static, the manager keeps running after prepare() returns; emplace() discards the one
    // of an earlier test before it starts the next.
    static std::optional<Program> manager;
    manager.emplace("dialhub.exe");
    EXPECT_TRUE(waitFor(managerRuns));
    const HINSTANCE component = GetModuleHandle("postview.dll");
    // GetModuleHandle doesn't load anything, so postview.dll has to be in the process already.
    reinterpret_cast<BOOL (*)()>(GetProcAddress(component, "RegisterDocComponent"))();
  }

  explicit MailShell(const char* commandLine = "") : Shell(commandLine) {
    EXPECT_TRUE(started);
    EXPECT_EQ(GetMailEngine().ProfileIsOpen(), profileOpened);
    GetMailCommunicator().SetConnectedState(TRUE);
  }

  template <class Function>
  static Function* entry(const char* name) {
    return reinterpret_cast<Function*>(GetProcAddress(GetModuleHandle("postview.dll"), name));
  }

  static DWORD inbox() { return GetMailFolderTree().GetInboxFolderID(); }
  static DWORD add(DWORD folder, const CString& mail) {
    CTempFileCreator files;
    const CString file = files.CreateTempFile();
    RewriteFile(file, mail);
    DWORD message = 0;
    EXPECT_TRUE(GetMessageMgr().AddMessageToFolder(file, folder, message));
    return message;
  }

  // As it comes from the server.
  static void receive(const CString& mail) {
    CTempFileCreator files;
    const CString file = files.CreateTempFile();
    RewriteFile(file, mail);
    UserResponseType answer = answerNo;
    CString id;
    SYSTEMTIME received;
    EXPECT_TRUE(GetMessageMgr().MessageReceived(file, 0, answer, id, received));
  }

  // Idles before each look at the condition, because what the condition waits for often arrives as
  // window messages of this very thread.
  static bool idleUntil(const std::function<bool()>& condition) {
    return waitFor([&] {
      idle();
      return condition();
    });
  }

  // The window of a document's kind that was opened last; null: there is none.
  static CBaseMDIChildWnd* windowOf(UINT kind) {
    auto* const documents = CBaseMultiDocTemplate::GetDocTemplate(kind);
    CBaseMDIChildWnd* last = nullptr;
    // Documents are listed in the order of their opening, so the last pass decides.
    for (POSITION place = documents->GetFirstDocPosition(); place;)
      last = dynamic_cast<CBaseMDIChildWnd*>(
          dynamic_cast<CBaseDocument*>(documents->GetNextDoc(place))->GetActiveFrame());
    return last;
  }
};
