// The open mailbox of a profile, a window that hears of its changes, and ready-made mails.
#pragma once

#include <atomic>
#include <memory>

#include "platform/windows/framework/framework.h"
#include "platform/windows/manager/test.h"
#include "suite/basekit/basekit.h"
#include "suite/postcore/mail_engine.h"
#include "suite/skinframe/library.h"
#include "suite/skinframe/resource.h"

inline constexpr char profileName[] = "ann@example.org";

// The next question has this text in it, and is answered with that button. The result becomes true
// then.
inline std::shared_ptr<std::atomic<bool>> answerTo(const std::string& text, int button) {
  // The callback holds a copy of this pointer, so the flag lives on even when the caller ignores
  // the result and the question comes later.
  const auto isAnswered = std::make_shared<std::atomic<bool>>(false);
  platform::test::answer("Quorvanta 5.0", [=](HWND box) {
    char question[1024] = "";
    GetDlgItemText(box, IDC_MESSAGE_TEXT, question, sizeof question);
    EXPECT_THAT(question, testing::HasSubstr(text));
    // Buttons are counted from 0: sayYesTo presses button 0, and a test that wants a no passes 1.
    SendMessage(box, WM_COMMAND, static_cast<WPARAM>(IDC_MESSAGE_BUTTON + button), 0);
    *isAnswered = true;
  });
  return isAnswered;
}
inline std::shared_ptr<std::atomic<bool>> sayYesTo(const std::string& text) {
  return answerTo(text, 0);
}

// Sets up the registry and a profile whose servers are both on this computer, so that played
// servers can take their place on the given ports. It has to return void, since a failed ASSERT
// leaves just this function and the caller goes on.
inline void makeProfile(WORD popPort = 110, WORD smtpPort = 25) {
  InitGuiDLL();
  ASSERT_TRUE(InitGuiData("", themeBesideProgram, FALSE));
  CRegistry registry;
  ASSERT_TRUE(registry.Connect(CRegistry::keyLocalMachine));
  ASSERT_TRUE(registry.CreateKey("SOFTWARE\\Quorvanta Network\\5.0"));
  ASSERT_TRUE(registry.SetValue("InstallDir", "C:\\Quorvanta"));
  CProfile ann;
  ann.SetSTR(CProfile::FName, "Ann", TRUE);
  ann.SetSTR(CProfile::LName, "Lee", TRUE);
  ann.SetSTR(CProfile::EmailAddress, profileName);
  ann.SetSTR(CProfile::PrimEmailID, "ann");
  ann.SetSTR(CProfile::PW2, "secret", TRUE);
  ann.SetSTR(CProfile::InServer, "127.0.0.1");
  ann.SetSTR(CProfile::OutServer, "127.0.0.1");
  ann.SetDWORD(CProfile::InServerPort, popPort);
  ann.SetDWORD(CProfile::OutServerPort, smtpPort);
  EXPECT_EQ(ann.Save(profileName), 0);
  // The saved profile becomes the default one. Mailbox relies on this to see whether a profile was
  // made before.
  EXPECT_STREQ(CProfileReg::GetDefaultProfileName(), profileName);
  CMail mail;
  mail.Load(profileName);
  mail.SetClient("Other Mail Client");  // so that nothing begins by itself
  mail.SetSignature("");
  mail.SetDontConfirmDelivery(TRUE);
  EXPECT_EQ(mail.Save(), 0);
}

inline CString contentOf(const CString& path) {
  // A missing file gives a text of its own, so that a comparison does not mistake it for an empty
  // one.
  return FileExists(path) ? readFileContent(path) : CString("(no such file)");
}

inline CString mailFrom(const char* sender, const char* subject, const char* body = "Hello\r\n") {
  // The message ID is made from the subject, so two mails with the same subject also share their
  // ID.
  CString mail;
  mail.Format(
      "From: %s\r\nTo: ann@example.org\r\nMessage-ID: <%s@example.org>\r\nSubject: %s\r\n"
      "Date: Mon, 14 May 2001 18:03:27 +0000\r\n\r\n%s",
      sender, subject, subject, body);
  return mail;
}

// Hands out the engine's notices and notes those that it gets itself.
class MailWindow : public CWnd {
 public:
  // The newest window becomes the engine's consumer in place of any earlier one. The engine must
  // outlive the window, so declare the window after it.
  explicit MailWindow(CMailEngine& engine) : engine_(engine) {
    CreateEx(0, "#32770", "MailBox", WS_POPUP, CRect(0, 0, 10, 10), nullptr, 0);
    engine.SetWmConsumer(m_hWnd, WM_MAIL_CONSUME);
  }
  ~MailWindow() override {
    // The engine is told first, so that it does not call on a window that is already destroyed.
    engine_.SetWmConsumer(HWND{}, 0);
    DestroyWindow();
  }
  // "13633 1:5" for message 5 of folder 1, "13643 2" for a number.
  std::vector<std::string> takeNews() {
    // Notices wait in the message queue until they are pumped. The list is handed over and left
    // empty, so each call reports just what came since the last one.
    platform::test::pump();
    return std::exchange(news_, {});
  }
  CString password;   // that it gives when it is asked
  int questions = 0;  // for one

 protected:
  LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
    // The engine asks here to have its waiting notices handed out. ConsumeMessages sends them on
    // to the windows they are for, which may be this one.
    if (message == WM_MAIL_CONSUME) {
      engine_.ConsumeMessages();
      return 0;
    }
    if (message == WM_MAIL_ASK_PASSWORD) {
      ++questions;
      // The parameter points to an array of strings whose third one takes the password. An empty
      // password returns 0, as if the person had declined.
      reinterpret_cast<CString*>(lParam)[2] = password;
      return !password.IsEmpty();
    }
    if (message < WM_MAIL_FOLDER || message > WM_MAIL_SERVER_HEADERS_DONE)
      return CWnd::WindowProc(message, wParam, lParam);
    std::string line = std::to_string(message);
    if (message >= WM_MAIL_INSERT_MESSAGE && message <= WM_MAIL_MESSAGE_READ_STATE_CHANGED) {
      // The receiver owns the key of a message notice and has to free it. The folder information
      // of the notices below is just read and stays with its owner.
      const std::unique_ptr<TMessageKey> key(reinterpret_cast<TMessageKey*>(lParam));
      line += " " + std::to_string(key->m_dwFolderID) + ":" + std::to_string(key->m_dwMessageID);
    } else if (message == WM_MAIL_FOLDER || message == WM_MAIL_INSERT_FOLDER ||
               message == WM_MAIL_RENAME_FOLDER) {
      line += " " + std::string(reinterpret_cast<TFolderInfo*>(lParam)->m_strName);
    } else {
      line += " " + std::to_string(lParam);
    }
    news_.push_back(line);
    return 0;
  }

 private:
  CMailEngine& engine_;
  std::vector<std::string> news_;
};

// Opens the profile on construction and wraps the engine's calls so that a test can state its
// expectation in one line. Failures of the wrapped calls that fill a mailbox are reported here.
class Mailbox {
 public:
  // Of the profile that was made before, or of a new one with these servers.
  explicit Mailbox(WORD popPort = 110, WORD smtpPort = 25) {
    // When a profile exists already, the ports given here have no effect. A test that wants other
    // ports or settings calls makeProfile first.
    if (CProfileReg::GetDefaultProfileName().IsEmpty()) makeProfile(popPort, smtpPort);
    EXPECT_EQ(engine.OpenProfile(profileName), profileOpened);
  }

  DWORD add(DWORD folder, const CString& mail) {
    const CString file = files_.CreateTempFile();
    RewriteFile(file, mail);
    DWORD message = 0;
    // The mail goes straight into the folder, without the rules and checks that receive() sets
    // off.
    EXPECT_TRUE(engine.GetMessageMgr().AddMessageToFolder(file, folder, message));
    return message;
  }
  // As the receiver does it.
  void receive(const CString& mail) {
    const CString file = files_.CreateTempFile();
    RewriteFile(file, mail);
    UserResponseType answer = answerYes;
    CString messageID;
    SYSTEMTIME received{};
    // This is the way on which rules, blocked senders and the address book take part, so the mail
    // may end up in another folder or in none. Its file must be gone afterwards.
    EXPECT_TRUE(engine.GetMessageMgr().MessageReceived(file, FALSE, answer, messageID, received));
    EXPECT_FALSE(FileExists(file));
  }
  std::vector<std::string> subjectsIn(DWORD folder) {
    std::vector<std::string> subjects;
    CList<const CMessageInfo*, const CMessageInfo*> list;
    engine.GetMessageMgr().EnumerateMessagesInFolder(folder, nullptr, list);
    while (!list.IsEmpty()) {
      // The list hands over objects that the caller must free.
      const std::unique_ptr<const CMessageInfo> info(list.RemoveHead());
      subjects.emplace_back(info->m_strSubject.view());
    }
    return subjects;
  }
  std::string countsOf(DWORD folder) {
    DWORD total = 0, unread = 0;
    // These are the counts as they are kept, as "total/unread". Nothing is listed for them, so a
    // wrong count stays visible.
    engine.GetMailFolderTree().GetMessageCounts(folder, total, unread);
    return std::to_string(total) + "/" + std::to_string(unread);
  }
  DWORD firstIn(DWORD folder) {
    CList<DWORD, DWORD> messages;
    engine.GetMailFolderTree().GetMessageIDs(folder, messages);
    // 0 means an empty folder; real IDs start at 1.
    return messages.IsEmpty() ? 0 : messages.GetHead();
  }
  DWORD addFolder(DWORD parent, const char* name) {
    TFolderInfo* info = nullptr;
    // 0 means that the folder was refused, for example for its name or its depth.
    return engine.GetMailFolderTree().CreateNewFolder(parent, name, info) ? info->m_dwFolderID : 0;
  }

  CMailEngine engine;

 private:
  CTempFileCreator files_;
};

inline CMessageIDs these(std::initializer_list<DWORD> messages) {
  CMessageIDs list;
  for (const DWORD message : messages) list.AddTail(message);
  return list;
}
