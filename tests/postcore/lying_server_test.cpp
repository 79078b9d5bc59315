// Mail from servers whose answers are garbled, whose lines break off, and who give the IDs of
// deleted mail again.
#include <map>
#include <random>
#include <set>

#include "tests/internet/local_server.h"
#include "tests/postcore/mailbox.h"

namespace {

std::string mailNumber(int number) {
  std::string mail = "From: a@x.org\r\nSubject: mail " + std::to_string(number) +
                     "\r\nMessage-ID: <" + std::to_string(number) + "@x.org>\r\n\r\n";
  for (int line = 0; line < 3 + number % 9; ++line)
    mail += "Line " + std::to_string(line) + " of " + std::to_string(number) + "\r\n";
  return mail;
}

class LyingServer {
 public:
  explicit LyingServer(unsigned seed) : random_(seed) {
    thread_ = std::thread([this] {
      for (;;) {
        Peer peer = listener_.accept();
        if (peer.number() < 0) return;
        // A client that waits for a line that never comes is soon alone.
        const timeval patience{0, 150'000};
        setsockopt(peer.number(), SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        serve(peer);
      }
    });
  }
  ~LyingServer() {
    listener_.close();
    thread_.join();
  }
  WORD port() const { return listener_.port(); }
  void deliver(int number) {
    const std::lock_guard guard(lock_);
    int id = 1;  // the lowest that is free
    while (std::ranges::any_of(mails_, [&](const Mail& mail) { return mail.id == id; })) ++id;
    mails_.push_back({id, number});
  }
  std::set<int> left() {
    const std::lock_guard guard(lock_);
    std::set<int> numbers;
    for (const Mail& mail : mails_) numbers.insert(mail.number);
    return numbers;
  }
  std::atomic<int> lies = 0;  // in how many of a hundred places

 private:
  struct Mail {
    int id;
    int number;
  };

  bool isLie() { return static_cast<int>(random_() % 100) < lies; }
  // One of the things that happen to lines. Nobody can know of a changed letter in a mail.
  std::string garbled(std::string line, bool isMail) {
    if (!isLie()) return line;
    switch (random_() % (isMail ? 4 : 5)) {
      case 0:
        return "";
      case 1:
        return line + line;
      case 2:
        return line.substr(0, random_() % line.size()) + "\r\n";
      case 3:
        return ".\r\n";
      default:
        line[random_() % (line.size() - 1)] = static_cast<char>('0' + random_() % 10);
        return line;
    }
  }
  bool send(Peer& peer, const std::string& text, bool isMail = false) {
    std::string answer;
    for (std::size_t begin = 0; begin < text.size();) {
      const std::size_t end = text.find('\n', begin) + 1;
      answer += garbled(text.substr(begin, end - begin), isMail && begin > 0);
      begin = end;
    }
    const bool breaks = isLie() && random_() % 4 == 0;
    peer.send(breaks ? answer.substr(0, random_() % (answer.size() + 1)) : answer);
    return !breaks;
  }

  void serve(Peer& peer) {
    const std::lock_guard guard(lock_);
    std::vector<Mail> all = mails_;
    std::set<int> deleted;
    const auto list = [&](const std::function<std::string(const Mail&)>& describe) {
      std::string text = "+OK\r\n";
      for (std::size_t i = 0; i < all.size(); ++i)
        if (!deleted.contains(static_cast<int>(i)))
          text += std::to_string(i + 1) + " " + describe(all[i]) + "\r\n";
      return text + ".\r\n";
    };
    if (!send(peer, "+OK hello\r\n")) return;
    for (std::string line; !(line = peer.receive('\n')).empty();) {
      const std::string command = line.substr(0, 4);
      const std::size_t index = static_cast<std::size_t>(std::atoi(line.c_str() + 4)) - 1;
      const bool isThere = index < all.size() && !deleted.contains(static_cast<int>(index));
      std::string answer = "+OK\r\n";
      if (command == "CAPA") answer = "+OK\r\nPIPELINING\r\nUIDL\r\n.\r\n";
      if (command == "STAT") answer = "+OK " + std::to_string(all.size()) + " 1000\r\n";
      if (command == "UIDL")
        answer = list([](const Mail& mail) { return std::to_string(mail.id); });
      if (command == "LIST") {
        answer =
            list([](const Mail& mail) { return std::to_string(mailNumber(mail.number).size()); });
      }
      if (command == "RETR" || command == "TOP " || command == "DELE") {
        if (!isThere) answer = "-ERR no such message\r\n";
      }
      if (isThere && command == "RETR") answer += mailNumber(all[index].number) + ".\r\n";
      if (isThere && command == "TOP ") {
        const std::string mail = mailNumber(all[index].number);
        answer += mail.substr(0, mail.find("\r\n\r\n") + 4) + ".\r\n";
      }
      if (isThere && command == "DELE") deleted.insert(static_cast<int>(index));
      if (command == "QUIT") {
        std::erase_if(mails_, [&](const Mail& mail) {
          return std::ranges::any_of(deleted, [&](int gone) {
            return all[static_cast<std::size_t>(gone)].number == mail.number;
          });
        });
      }
      if (!send(peer, answer, command == "RETR") || command == "QUIT") return;
    }
  }

  std::mutex lock_;
  std::mt19937 random_;
  std::vector<Mail> mails_;
  LocalServer listener_;
  std::thread thread_;
};

// By hand: some hundred.
int rounds() {
  const char* const wanted = getenv("QUORVANTA_TEST_LIES");
  return wanted ? atoi(wanted) : 4;
}

TEST(LyingServer, MakesNoMailDisappear) {
  makeProfile();
  Mailbox mailbox;
  CMailCommunicator& communicator = mailbox.engine.GetMailCommunicator();
  communicator.SetConnectedState(TRUE);
  const auto check = [&] {
    communicator.ReceiveNow(FALSE, FALSE);
    EXPECT_TRUE(platform::test::pumpUntil([&] { return !communicator.IsCommunicating(); }));
  };
  int number = 0, lost = 0, twice = 0, damaged = 0;
  for (int round = 0; round < rounds(); ++round) {
    LyingServer server(static_cast<unsigned>(round));
    CMail settings;
    settings.Load(profileName);
    settings.SetInServerPort(server.port());
    settings.Save();
    const int first = number + 1;
    for (const int lies : {0, 10, 3, 30, 10, 3, 10, 0, 0, 0}) {
      server.lies = lies;
      for (int i = 0; i < 4 && lies; ++i) server.deliver(++number);
      check();
    }
    const std::set<int> left = server.left();
    std::map<int, int> whole, any;
    CList<DWORD, DWORD> messages;
    mailbox.engine.GetMailFolderTree().GetMessageIDs(1, messages);
    while (!messages.IsEmpty()) {
      const DWORD id = messages.RemoveHead();
      CMessageInfo* info = nullptr;
      CString file;
      if (!mailbox.engine.GetMessageMgr().GetRawMessageInfo(1, id, info, file)) continue;
      const int found = atoi(info->m_strSubject.Mid(5));
      ++any[found];
      whole[found] += contentOf(file) == CString(mailNumber(found));
      delete info;
      DeleteFile(file);
      mailbox.engine.GetMessageMgr().PermanentlyDeleteMessage(1, id);
    }
    for (int mail = first; mail <= number; ++mail) {
      if (left.contains(mail)) continue;
      lost += any[mail] == 0;
      damaged += any[mail] > 0 && whole[mail] == 0;
      twice += whole[mail] > 1;
    }
  }
  printf("%d mails: %d lost, %d damaged, %d twice\n", number, lost, damaged, twice);
  EXPECT_EQ(lost, 0);
  EXPECT_EQ(damaged, 0);
}

}  // namespace
