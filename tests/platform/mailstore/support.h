// A store in the desktop's drive C:, its messages and its files.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/kernel.h"
#include "platform/mailstore/store.h"

// A file that can't be read gives a fixed text instead of an error, so a failed comparison shows
// in its output that the file was missing.
inline std::string contentOf(const std::string& path) {
  return platform::readHostFile(platform::hostPath(path)).value_or("(no such file)");
}

inline std::string writeFile(const std::string& path, const std::string& content) {
  platform::replaceHostFile(platform::hostPath(path), content, 0600);
  return path;
}

// The size counts only the letters x of the body, not the header lines or the line end after them:
// mailNumber(3, 5) is headed "Letter 3" and its body is "xxxxx" and a line end.
inline std::string mailNumber(int number, std::size_t size = 0) {
  return "From: Ann <ann@example.org>\r\nTo: bob@example.org\r\nSubject: Letter " +
         std::to_string(number) + "\r\nDate: Mon, 14 May 2001 18:03:27 +0200\r\n\r\n" +
         std::string(size, 'x') + "\r\n";
}

// Owns one session for its whole life. Copying is deleted because two owners would close the same
// session twice.
class Store {
 public:
  explicit Store(const std::string& folder = "C:\\Mail") : folder_(folder) {
    CreateDirectory(folder.c_str(), nullptr);
    const int opened = MailStore_OpenStore(session, folder.c_str());
    // Only this result leads to a new store, so a second Store for the same folder opens what the
    // first one left there. Another error fails the test instead.
    if (opened == MAILSTORE_NO_STORE) {
      EXPECT_EQ(MailStore_CreateStore(session, folder.c_str()), 0);
      EXPECT_EQ(MailStore_OpenStore(session, folder.c_str()), 0);
    } else {
      EXPECT_EQ(opened, 0);
    }
  }
  ~Store() { MailStore_CloseSession(session); }
  Store(const Store&) = delete;
  Store& operator=(const Store&) = delete;

  DWORD addFolder(const std::string& path, DWORD wanted = 0) {
    const BYTE userData[mailFolderUserDataSize] = {7};
    DWORD folder = 0;
    EXPECT_EQ(MailStore_CreateFolder(session, path.c_str(), userData, &folder, wanted), 0) << path;
    return folder;
  }
  void open(DWORD folder) { EXPECT_EQ(MailStore_OpenFolder(session, folder), 0) << folder; }
  DWORD add(const std::string& mail, DWORD flags = 0x10) {
    DWORD message = 0;
    // Each call overwrites the same file, so it never holds more than the latest mail.
    const std::string file = writeFile("C:\\new.eml", mail);
    EXPECT_EQ(MailStore_AddMessage(session, file.c_str(), &message, flags), 0);
    return message;
  }
  // The library fills in the name of the file it wrote, which goes once its content is read. A
  // failure comes back as text such as "result 5", so that a test can compare it like a mail.
  std::string extract(DWORD message) {
    char file[MAX_PATH] = "";
    const int result = MailStore_ExtractMessage(session, message, file);
    if (result != 0) return "result " + std::to_string(result);
    const std::string mail = contentOf(file);
    DeleteFile(file);
    return mail;
  }
  std::vector<DWORD> messages(int walkMode = 0) {
    std::vector<DWORD> found;
    MailStore_SetWalkMode(session, walkMode);
    DWORD message = 0;
    for (int end = MailStore_MoveFirst(session, &message); end != MAILSTORE_END;
         end = MailStore_MoveNext(session, &message)) {
      EXPECT_EQ(end, 0);
      // An error other than the end has to leave the loop too, or one that kept coming back would
      // never let it finish.
      if (end != 0) break;
      found.push_back(message);
    }
    return found;
  }
  std::string subjectOf(DWORD message) {
    MAILSTORE_ENVELOPE* envelope = nullptr;
    const int result = MailStore_GetEnvelope(session, message, &envelope);
    if (result != 0) return "result " + std::to_string(result);
    // The subject is copied into a string before the envelope that holds it is freed.
    const std::string subject = envelope->subject ? envelope->subject : "(none)";
    MailStore_FreeEnvelope(envelope);
    return subject;
  }
  std::string file(const char* name) const { return folder_ + "\\" + name; }

  MailStoreSession* const session = MailStore_OpenSession();

 private:
  const std::string folder_;
};
