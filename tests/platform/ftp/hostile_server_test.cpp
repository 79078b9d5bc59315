// The FTP client with a server that means no good.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "platform/internet/ftp_client.h"
#include "tests/platform/internet/local_server.h"

using platform::FtpClient;

namespace {

// Answers commands by the book, up to the one that it closes the connection at. Its lists are what
// the test says; `isEndless` repeats them for ever.
class ScriptedFtpServer {
 public:
  explicit ScriptedFtpServer(int commands, std::string list = {}, bool isEndless = false)
      : commands_(commands), list_(std::move(list)), isEndless_(isEndless) {
    // The thread accepts, because the client connects from the test's own thread. It starts in the
    // body, when the members that it uses are complete.
    thread_ = std::thread([this] { talk(server_.accept()); });
  }
  ~ScriptedFtpServer() {
    // Closed before the join, so that a thread still waiting in accept() can end.
    server_.close();
    data_.close();
    thread_.join();
  }
  std::string address() const { return "127.0.0.1:" + std::to_string(server_.port()); }

 private:
  void talk(Peer client) {
    client.send("220 ready\r\n");
    for (int i = 0; i < commands_; ++i) {
      // Four characters tell the commands apart, hence the blank in "CWD ". Nothing received means
      // that the client has gone.
      const std::string command = client.receive('\n').substr(0, 4);
      if (command.empty()) return;
      if (command == "USER") client.send("331 password\r\n");
      if (command == "PASS") client.send("230 welcome\r\n");
      if (command == "FEAT") client.send("500 what?\r\n");
      if (command == "TYPE" || command == "CWD ") client.send("200 yes\r\n");
      if (command == "EPSV") client.send("229 (|||" + std::to_string(data_.port()) + "|)\r\n");
      if (command != "LIST" && command != "RETR") continue;
      client.send("150 here it comes\r\n");
      // The client knows this port from the answer to EPSV. The list serves as the content for
      // RETR too.
      Peer listener = data_.accept();
      // Sent at least once. An endless list goes on while the client is connected and silent: then
      // recv() gives -1 with EAGAIN, whereas a closed connection gives 0 and ends the loop.
      do listener.send(list_);
      while (isEndless_ && ::recv(listener.number(), &ignored_, 1, MSG_DONTWAIT) < 0 &&
             errno == EAGAIN);
      // In a transfer like this the end of the data connection marks the end of the data, so it is
      // let go before the 226.
      listener = Peer(-1);
      client.send("226 done\r\n");
    }
  }

  const int commands_;
  const std::string list_;
  const bool isEndless_;
  char ignored_ = 0;
  LocalServer server_, data_;
  std::thread thread_;
};

constexpr int allCommands = 100;

}  // namespace

TEST(HostileFtpServer, MayCloseAtAnyCommand) {
  // With 0 to 7 commands some step fails, and the client must know that it is no longer connected.
  // With 8 and 9 all three steps succeed, which makes 2.
  int completed = 0;
  for (int commands = 0; commands < 10; ++commands) {
    ScriptedFtpServer server(commands, "-rw-r--r-- 1 a b 5 Jan 1 2026 page\r\n");
    FtpClient client;
    std::vector<platform::FtpEntry> entries;
    std::string content;
    const auto take = [&](std::string_view block) { return !(content += block).empty(); };
    const bool done = client.open(server.address(), "ann", "secret") == 0 &&
                      client.list(entries) == 0 && client.download("page", 0, take) == 0;
    EXPECT_TRUE(done || !client.isOpen()) << commands;
    completed += done;
  }
  EXPECT_EQ(completed, 2) << "eight commands are needed";
}

TEST(HostileFtpServer, MayListForEver) {
  const std::string lines = [] {
    std::string text;
    for (int i = 0; i < 1000; ++i) text += "-rw-r--r-- 1 a b 5 Jan 1 99999999999 page\r\n";
    return text;
  }();
  ScriptedFtpServer server(allCommands, lines, true);
  FtpClient client;
  ASSERT_EQ(client.open(server.address(), "ann", "secret"), 0u);
  std::vector<platform::FtpEntry> entries;
  // The list has no end, so the client must give up by itself, and it keeps none of the lines read
  // so far.
  EXPECT_EQ(client.list(entries), ERROR_INTERNET_INTERNAL_ERROR);
  EXPECT_TRUE(entries.empty());
}
