// Mail servers whose side the test plays: they do what real ones shouldn't.
#pragma once

#include <algorithm>
#include <atomic>
#include <functional>
#include <mutex>
#include <random>
#include <set>
#include <string>
#include <thread>
#include <vector>

#include "tests/platform/internet/local_server.h"

// A mail that can be known again, whole or not.
inline std::string mailNumber(int number) {
  std::string mail = "From: a@x.org\r\nSubject: mail " + std::to_string(number) +
                     "\r\nMessage-ID: <" + std::to_string(number) + "@x.org>\r\n\r\n";
  // Neighbours differ in length, from 3 to 11 lines: number 1 has 4, number 9 has 3. The same
  // number gives the same bytes each time, so LIST can tell the size of what RETR sends later.
  for (int line = 0; line < 3 + number % 9; ++line)
    mail += "Line " + std::to_string(line) + " of " + std::to_string(number) + "\r\n";
  return mail;
}

// What becomes of the lines of a server on their way.
class Liar {
 public:
  explicit Liar(unsigned seed) : random_(seed) {}
  std::atomic<int> lies = 0;  // in how many of a hundred places

 protected:
  bool isLie() { return static_cast<int>(random_() % 100) < lies; }
  // One of the things that happen to lines. Nobody can know of a changed letter in a mail.
  std::string garbled(std::string line, bool isMail) {
    if (!isLie()) return line;
    // The fifth case, a character turned into a digit, is left out for mail. The cut in case 2 may
    // leave nothing but the line end, and case 3 looks like the end of a list or mail.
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
  // A client that waits for a line that never comes is soon alone.
  static void waitLittle(const Peer& peer) {
    const timeval patience{0, 150'000};
    setsockopt(peer.number(), SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
  }

  std::mt19937 random_;
};

// Its answers are garbled, its lines break off, and it gives the IDs of deleted mail again.
class LyingServer : public Liar {
 public:
  explicit LyingServer(unsigned seed) : Liar(seed) {
    thread_ = std::thread([this] {
      for (;;) {
        Peer peer = listener_.accept();
        if (peer.number() < 0) return;
        if (lies || insteadOfTops) waitLittle(peer);
        serve(peer);
      }
    });
  }
  ~LyingServer() {
    // Closing comes first: accept then gives a peer with a negative number and the loop ends,
    // without which join would wait for ever. A connection still open has to end too, as serve
    // reads until it gets nothing.
    listener_.close();
    thread_.join();
  }
  WORD port() const { return listener_.port(); }
  std::atomic<const char*> insteadOfTops = nullptr;
  // Of the last connection.
  std::atomic<int> waits = 0;
  std::vector<std::string> heard() {
    const std::lock_guard guard(lock_);
    return heard_;
  }
  void deliver(int number) {
    const std::lock_guard guard(lock_);
    // With the IDs 1, 2 and 3 and the second mail removed, the next one gets 2 again, though it is
    // another mail.
    int id = 1;  // the lowest that is free
    while (std::ranges::any_of(mails_, [&](const Mail& mail) { return mail.id == id; })) ++id;
    mails_.push_back({id, number});
  }
  void clear() {  // as another client does
    const std::lock_guard guard(lock_);
    mails_.clear();
  }
  void remove(int number) {
    const std::lock_guard guard(lock_);
    std::erase_if(mails_, [=](const Mail& mail) { return mail.number == number; });
  }
  std::set<int> left() {
    const std::lock_guard guard(lock_);
    std::set<int> numbers;
    for (const Mail& mail : mails_) numbers.insert(mail.number);
    return numbers;
  }

 private:
  struct Mail {
    int id;
    int number;
  };

  // Splits the text into lines and garbles each for itself. The text has to end with a line feed,
  // insteadOfTops too: after a last line without one, find gives npos, end becomes 0 and the loop
  // starts over. False means that the answer broke off and the connection is to end.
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
    // Held for the whole connection, so deliver, clear, remove, left and heard wait until the
    // client has gone, and mails_ can't change under the message numbers.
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
    heard_.clear();
    if (!send(peer, "+OK hello\r\n")) return;
    for (std::string line; !(line = peer.receive('\n')).empty();) {
      const std::string command = line.substr(0, 4);
      heard_.push_back(line.substr(0, line.find('\r')));
      waits = peer.waits();
      // "TOP 1 0" and "RETR 1" both give index 0. Without a number atoi gives 0, and 0 - 1 wraps
      // round to the largest size_t, which is not below the count, so such a command finds no
      // message.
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
      if (command == "TOP " && insteadOfTops) answer = insteadOfTops;
      // Only noted here. mails_ changes at QUIT, so a connection that breaks off earlier deletes
      // nothing, and the other messages keep their numbers until then.
      if (isThere && command == "DELE") deleted.insert(static_cast<int>(index));
      if (command == "QUIT") {
        std::erase_if(mails_, [&](const Mail& mail) {
          return std::ranges::any_of(deleted, [&](int gone) {
            return all[static_cast<std::size_t>(gone)].number == mail.number;
          });
        });
      }
      // At QUIT the mails are gone before the answer is sent, so a client may lose the answer to a
      // deletion that was done.
      if (!send(peer, answer, command == "RETR") || command == "QUIT") return;
    }
  }

  std::mutex lock_;
  std::vector<Mail> mails_;
  std::vector<std::string> heard_;
  LocalServer listener_;
  std::thread thread_;
};

// Takes the letters of one connection after the other; those to Eve it refuses.
class PostOffice : public Liar {
 public:
  PostOffice()
      : Liar(1), thread_([this] {
          for (;;) {
            Peer peer = listener_.accept();
            if (peer.number() < 0) return;
            if (lies) waitLittle(peer);
            peer.send(garbled("220\r\n", false));
            serve(peer);
          }
        }) {}
  ~PostOffice() {
    listener_.close();
    thread_.join();
  }
  WORD port() const { return listener_.port(); }

  std::vector<std::string> subjects() {
    const std::lock_guard guard(lock_);
    return subjects_;
  }
  std::atomic<int> refused = 0;
  // Runs on the server's thread before the letter is answered, so the client still waits
  // meanwhile. No lock guards it: set it only while no letter is on its way.
  std::function<void()> onLetter = [] {};

 private:
  void serve(Peer& peer) {
    bool isText = false;
    std::string subject;
    for (std::string line; !(line = peer.receive('\n')).empty();) {
      // The nine characters of the name and the carriage return at the end go: "Subject: one\r"
      // has 13 characters, and 13 - 10 = 3 are left.
      if (isText && line.starts_with("Subject: ")) subject = line.substr(9, line.size() - 10);
      if (isText && line != ".\r") continue;
      const bool isRefused = line.starts_with("RCPT") && line.find("eve@") != std::string::npos;
      if (isText) {
        onLetter();
        const std::lock_guard guard(lock_);
        subjects_.push_back(subject);
      }
      isText = line.starts_with("DATA");
      refused += isRefused;
      if (isLie() && random_() % 4 == 0) return;
      peer.send(garbled(isText ? "354\r\n" : isRefused ? "550 No Eve here\r\n" : "250\r\n", false));
    }
  }

  std::mutex lock_;
  std::vector<std::string> subjects_;
  LocalServer listener_;
  // Has to stay the last member: the initialiser list starts it at once, and it uses what is
  // declared above.
  std::thread thread_;
};
