// The mail store beside programs that people use for the same, in the same run: fetching 5,000
// mails from a real server and listing a folder of 100,000 may take no longer than they need, and
// the mails may take at most twice their own size on the disk.
#include <filesystem>
#include <random>
#include <string>

#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"
#include "platform/mailstore/pop3.h"
#include "platform/mailstore/store.h"
#include "tests/bench/own_desktop.h"
#include "tests/bench/speed.h"
#include "tests/servers/mail_servers/pop3_server.h"

namespace {

constexpr int fetchedMails = 5'000;
constexpr int listedMails = 100'000;

void require(bool done, const char* what) {
  if (done) return;
  std::printf("Failed: %s\n", what);
  std::exit(1);
}

// Of the sizes that people get: most short, a few long.
std::string mailNumber(int number) {
  // Seeded the same in each run, but it moves on with each call: the same number asked for twice
  // gives mails of different sizes. Whoever needs one mail in two places must keep the text.
  static std::mt19937 random;
  // Half of the bodies are below e^7.5, about 1,800 bytes, and about one in forty is above e^9.5,
  // some 13,000.
  std::lognormal_distribution<> size(7.5, 1.0);
  std::string mail =
      "Received: from mail.example.org by mx.example.com; Mon, 14 May 2001 18:03:40 +0200\r\n"
      "Message-ID: <" +
      std::to_string(number) +
      "@example.org>\r\n"
      "From: \"Writer " +
      std::to_string(number % 977) + "\" <w" + std::to_string(number % 977) +
      "@example.org>\r\nTo: ann@example.com\r\nSubject: Letter number " + std::to_string(number) +
      "\r\nDate: Mon, 14 May 2001 18:03:27 +0200\r\nMIME-Version: 1.0\r\n"
      "Content-Type: text/plain; charset=us-ascii\r\n\r\n";
  // Each line takes 72 bytes with its end, and the last one is written in full: 100 bytes become
  // two lines, 144 bytes, the first of the letter w and the second of c.
  for (auto left = static_cast<int>(size(random)); left > 0; left -= 72)
    mail.append(70, static_cast<char>('a' + left % 26)).append("\r\n");
  return mail;
}

// The store is left open with its one folder, which the callers open as number 1. They also close
// the session.
MailStoreSession* newStore(const char* folder) {
  MailStoreSession* const session = MailStore_OpenSession();
  CreateDirectory(folder, nullptr);
  const BYTE userData[mailFolderUserDataSize] = {};
  DWORD inbox = 0;
  require(MailStore_CreateStore(session, folder) == 0 &&
              MailStore_OpenStore(session, folder) == 0 &&
              MailStore_CreateFolder(session, "Inbox", userData, &inbox) == 0,
          "a store");
  return session;
}

// As the mail engine does it, message by message.
void fetchIntoStore(MailStoreSession* session, WORD port) {
  const int client = POP3_Create();
  require(POP3_OpenConnection(client, "127.0.0.1", port) == 0 &&
              POP3_Login(client, "ann", "secret") == 0,
          "the login");
  POP3_UIDL* ids = nullptr;
  POP3_GetUIDLList(client, &ids);
  std::vector<int> numbers;
  // The list is linked, but the announcement takes an array of numbers, so they're gathered first.
  for (const POP3_UIDL* id = ids; id; id = id->next) numbers.push_back(id->number);
  require(POP3_AnnounceMessages(client, numbers.data(), fetchedMails) == 0, "the list");
  int fetched = 0;
  for (const POP3_UIDL* id = ids; id; id = id->next) {
    char file[MAX_PATH];
    DWORD message = 0;
    BYTE userData[mailFolderUserDataSize];
    // The mail goes through a file whose name the retrieval fills in. The chain stops at the first
    // step that fails, so a mail is marked as deleted on the server only after the store has taken
    // it.
    require(POP3_RetrieveMessage(client, id->number, file) == 0 &&
                MailStore_OpenFolder(session, 1) == 0 &&
                MailStore_AddMessage(session, file, &message, 0x10) == 0 &&
                MailStore_GetFolderUserData(session, 1, userData) == 0 &&
                MailStore_SetFolderUserData(session, 1, userData) == 0 &&
                MailStore_CloseFolder(session) == 0 && DeleteFile(file) &&
                POP3_DeleteMessage(client, id->number) == 0,
            "a message");
    ++fetched;
  }
  POP3_FreeUIDLList(ids);
  // A POP3 server carries out the deletions at QUIT, so the fetching is complete only when that
  // has succeeded.
  require(POP3_Quit(client) == 0 && fetched == fetchedMails, "all messages");
  POP3_Destroy(client);
}

// The programs are unpacked into a folder rather than installed, so the shell must look there
// first for them and for their libraries. True means that the command ended with 0.
bool run(const std::string& programs, const std::string& command) {
  return std::system(("export PATH=" + programs + "/usr/bin:$PATH LD_LIBRARY_PATH=" + programs +
                      "/usr/lib/x86_64-linux-gnu; " + command)
                         .c_str()) == 0;
}

void measureFetching(const std::string& programs, const std::string& folder) {
  Pop3Server server;
  // Both programs empty the mailbox that they read, so each gets its own, with the same mails.
  for (int i = 0; i < fetchedMails; ++i) {
    const std::string mail = mailNumber(i);
    server.deliver("ann", mail);
    server.deliver("bob", mail);
  }
  MailStoreSession* const session = newStore("C:\\Fetched");
  const double store = speed::secondsOf([&] { fetchIntoStore(session, server.port()); });
  MailStore_CloseSession(session);

  const std::string maildir = folder + "/maildir";
  // The three folders that make up a maildir.
  for (const char* part : {"/cur", "/new", "/tmp"})
    std::filesystem::create_directories(maildir + part);
  // As on the store's side, the mails are removed from the server after fetching. The time
  // includes the start of a shell and of mpop.
  const double other = speed::secondsOf([&] {
    require(run(programs, "mpop --host=127.0.0.1 --port=" + std::to_string(server.port()) +
                              " --tls=off --auth=user --user=bob --passwordeval='echo secret'"
                              " --delivery=maildir," +
                              maildir + " --uidls-file=" + folder + "/uidls --keep=off >/dev/null"),
            "mpop");
  });
  speed::report({"5,000 mails fetched from dovecot", store, "mpop into a maildir", other});
}

void measureListing(const std::string& programs, const std::string& folder) {
  MailStoreSession* const session = newStore("C:\\Listed");
  const std::string maildir = folder + "/notmuch";
  std::filesystem::create_directories(maildir + "/cur");
  std::filesystem::create_directories(maildir + "/new");
  std::filesystem::create_directories(maildir + "/tmp");
  std::size_t size = 0;
  MailStore_OpenFolder(session, 1);
  for (int i = 0; i < listedMails; ++i) {
    // The ending is the maildir mark for a mail that has been seen.
    const std::string mail = mailNumber(i), name = maildir + "/cur/" + std::to_string(i) + ":2,S";
    size += mail.size();
    DWORD message = 0;
    // Both sides take the mail from this one file, which is replaced for each mail, so they hold
    // the same bytes.
    platform::replaceHostFile(platform::hostPath("C:\\mail"), mail, 0600);
    require(MailStore_AddMessage(session, "C:\\mail", &message) == 0, "a message");
    std::filesystem::copy_file(platform::hostPath("C:\\mail"), name);
  }
  // The files are measured with the store closed, and each timed run opens it anew.
  MailStore_CloseStore(session);
  std::size_t onDisk = 0;
  // Counts what lies directly in the folder, without going into folders below it.
  for (const auto& file : std::filesystem::directory_iterator(platform::hostPath("C:\\Listed")))
    onDisk += file.file_size();

  const std::string settings = "export NOTMUCH_CONFIG=" + folder + "/notmuch.conf; ";
  // The index is built here, outside the measured time; only the search is compared with the
  // listing.
  require(run(programs, settings + "printf '[database]\\npath=" + maildir +
                            "\\n[new]\\ntags=inbox\\n' >$NOTMUCH_CONFIG && notmuch new >/dev/null"),
          "notmuch");
  // Higher than any real time, so the first run replaces it. The best of three counts.
  double store = 1e9, other = 1e9;
  for (int i = 0; i < 3; ++i) {
    store = std::min(store, speed::secondsOf([&] {
                       std::vector<MAILSTORE_ENVELOPE*> envelopes;
                       MailStore_OpenStore(session, "C:\\Listed");
                       MailStore_OpenFolder(session, 1);
                       DWORD message = 0;
                       // A result other than 0 ends the walk. If that comes too early, the count
                       // below reveals it.
                       for (int end = MailStore_MoveFirst(session, &message); end == 0;
                            end = MailStore_MoveNext(session, &message)) {
                         // The new entry starts as null and the call fills it in. Its address
                         // holds only until the vector grows, so it's used at once.
                         MailStore_GetEnvelope(session, message, &envelopes.emplace_back());
                       }
                       require(envelopes.size() == listedMails, "the list");
                       // The envelopes are all held together until the walk is over, and freeing
                       // them belongs to the time.
                       for (MAILSTORE_ENVELOPE* const envelope : envelopes)
                         MailStore_FreeEnvelope(envelope);
                       MailStore_CloseStore(session);
                     }));
    other = std::min(
        other, speed::secondsOf([&] {
          // The asterisk finds all mails. Writing the list into a file keeps the speed of a
          // terminal out of the time.
          run(programs, settings + "notmuch search --sort=oldest-first '*' >" + folder + "/list");
        }));
  }
  MailStore_CloseSession(session);
  speed::report({"a folder of 100,000 mails listed", store, "notmuch", other});
  speed::report({"- what they take on the disk", static_cast<double>(onDisk), "their own size",
                 static_cast<double>(size), 2, speed::size});
}

}  // namespace

int main() {
  const OwnDesktop desktop;
  const std::string programs = ServerProcess::unpack(
      {"mpop", "libgsasl18", "libgssglue1", "libntlm0", "libsecret-1-0", "libsecret-common",
       "notmuch", "libnotmuch5", "libxapian30", "libsexp1", "libtalloc2"});
  const ScratchFolder folder("bench-mail");
  measureFetching(programs, folder);
  measureListing(programs, folder);
  return speed::result();
}
