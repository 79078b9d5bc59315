/*
 * Drives the POP3 client through its C-style calls, against a real server and against servers
 * whose lines a test writes itself, and compares results, stored letters and the commands that
 * went out. A scripted test hands its answers to Dialog, whose thread replies line by line while
 * the test makes its calls; end() closes the client, waits for the thread and returns what was
 * heard. Variables that a thread fills are read after it was joined. Several tests measure with
 * GetTickCount that a cancelled or timed out connection still ends quickly.
 */
#include "platform/mailstore/pop3.h"

#include "platform/internet/sockets.h"
#include "tests/platform/internet/local_server.h"
#include "tests/platform/mailstore/support.h"
#include "tests/servers/mail_servers/pop3_server.h"

namespace {

// A client that is connected to a server whose side the test plays: it says what is in `answers` in
// turn, each after a line from the client.
class Dialog {
 public:
  // By default the question for the server's abilities is refused, so the client has to manage
  // with the basic commands. A test that needs more passes a list of its own.
  explicit Dialog(std::vector<std::string> answers, const std::string& abilities = "-ERR\r\n")
      : server_([this, abilities, answers = std::move(answers)] {
          Peer peer = listener_.accept();
          peer.send("+OK hello\r\n");
          peer.receive('\n');  // what else the server can do
          peer.send(abilities);
          for (const std::string& answer : answers) {
            const std::string line = peer.receive('\n');
            if (line.empty()) return;
            // The question for the abilities is not recorded, so heard_ begins with the first
            // command after the connection was made.
            heard_ += line.substr(0, line.find('\r')) + ";";
            if (answer == "(hangs up)") return;
            peer.send(answer);
          }
          // Reading on until the client closes keeps the connection open after the last answer.
          // Without this loop the client would meet a broken connection instead of a silent
          // server.
          while (!peer.receive('\n').empty()) {
          }
        }) {
    EXPECT_EQ(POP3_OpenConnection(client, "127.0.0.1", listener_.port()), 0);
  }
  ~Dialog() { end(); }
  // What the client said.
  std::string end() {
    // Closing the client comes first because the thread leaves its last loop when the connection
    // ends; a join before that could wait for ever. After the join heard_ is complete. The
    // destructor calls this again when a test already did, hence the check before joining.
    POP3_Destroy(client);
    if (server_.joinable()) server_.join();
    return heard_;
  }

  const int client = POP3_Create();

 private:
  LocalServer listener_;
  std::string heard_;
  // Must stay the last member: its thread uses listener_ and heard_ as soon as it starts.
  std::thread server_;
};

// Changes `mail` on success alone, so a test can tell that a broken-off fetch handed over nothing.
// The file is deleted whatever the result, as a failed fetch may have named one too.
int fetch(int client, int number, std::string& mail) {
  char file[MAX_PATH] = "";
  const int result = POP3_RetrieveMessage(client, number, file);
  if (result == 0) mail = contentOf(file);
  if (*file) DeleteFile(file);
  return result;
}

TEST(Pop3, FetchesFromARealServer) {
  Pop3Server server;
  // The second letter is too large for one read, and the third has lines that begin with dots,
  // which the protocol doubles on the way, and no line end at its close.
  const std::string mails[] = {mailNumber(1), mailNumber(2, 600'000),
                               "Subject: dots\r\n\r\n.\r\n..\r\n.x\r\nend without a line end"};
  for (const std::string& mail : mails) server.deliver("ann", mail);

  const int client = POP3_Create();
  std::string replies;
  POP3_SetProgressCallback(
      client,
      [](const char* text, int kind, DWORD, DWORD, void* context) {
        if (kind == POP3_PROGRESS_REPLY) *static_cast<std::string*>(context) = text;
        return 0;
      },
      &replies);
  ASSERT_EQ(POP3_OpenConnection(client, "localhost", server.port()), 0);
  EXPECT_EQ(POP3_Login(client, "ann", "wrong"), POP3_REFUSED);
  EXPECT_THAT(replies, testing::StartsWith("-ERR"));
  ASSERT_EQ(POP3_Login(client, "ann", "secret"), 0);
  int count = 0;
  DWORD size = 0;
  EXPECT_EQ(POP3_GetStatus(client, &count, &size), 0);
  EXPECT_EQ(count, 3);

  POP3_UIDL* ids = nullptr;
  ASSERT_EQ(POP3_GetUIDLList(client, &ids), 0);
  char id[100];
  // Goes in as the size of the buffer and comes back as the length of the text without its final
  // zero.
  DWORD length = sizeof id;
  EXPECT_EQ(POP3_GetUIDL(client, 2, id, &length), 0);
  EXPECT_STREQ(ids->next->uniqueId, id);
  EXPECT_EQ(length, std::strlen(id));
  POP3_FreeUIDLList(ids);
  POP3_MESSAGE* sizes = nullptr;
  ASSERT_EQ(POP3_GetMessageList(client, &sizes), 0);
  EXPECT_EQ(sizes->next->size, mails[1].size());
  POP3_FreeMessageList(sizes);

  for (int number = 1; number <= 3; ++number) {
    std::string mail;
    EXPECT_EQ(fetch(client, number, mail), 0);
    // Compares just the beginning, since the third letter may come back with a line end added.
    EXPECT_EQ(mail.substr(0, mails[number - 1].size()), mails[number - 1]);
  }
  char top[MAX_PATH] = "";
  EXPECT_EQ(POP3_GetMessageTop(client, 1, 0, top), 0);
  EXPECT_THAT(contentOf(top), testing::HasSubstr("Subject: Letter 1\r\n"));
  EXPECT_EQ(POP3_DeleteMessage(client, 1), 0);
  EXPECT_EQ(POP3_DeleteMessage(client, 9), POP3_REFUSED);
  // A deletion takes effect when the session ends with QUIT, so the count falls from 3 to 2 after
  // POP3_Quit and not before.
  EXPECT_EQ(server.mailsOf("ann"), 3);
  EXPECT_EQ(POP3_Quit(client), 0);
  EXPECT_EQ(server.mailsOf("ann"), 2);
  POP3_Destroy(client);
}

// Written by hand or by a stranger: the server passes it on as it is.
TEST(Pop3, TakesALetterWholeWhateverItsLineEndsAre) {
  // The dot between two bare line feeds is text; the letter ends at the dot between full line
  // ends. "..Two" still loses one dot although a bare line feed stands before it.
  Dialog dialog({"+OK\r\n1 10\r\n.\r\n", "+OK\r\nSubject: x\r\n\r\nOne\n.\n+OK\n..Two\r\n.\r\n",
                 "+OK gone\r\n"});
  std::string mail;
  EXPECT_EQ(fetch(dialog.client, 1, mail), 0);
  EXPECT_EQ(mail, "Subject: x\r\n\r\nOne\n.\n+OK\n.Two\r\n");
  EXPECT_EQ(POP3_DeleteMessage(dialog.client, 1), 0);
}

TEST(Pop3, TellsRefusalsAndNonsenseApart) {
  struct Case {
    std::string answer;
    int result;
  };
  // The million plus signs have no line end, so the client must give up on a line that grows too
  // long. When the server hangs up, the socket error comes through instead of a POP3 code.
  const Case cases[] = {
      {"-ERR [IN-USE] locked\r\n", POP3_REFUSED},
      {"HTTP/1.1 400 Bad Request\r\n", POP3_BAD_REPLY},
      {"+OK many\r\n", POP3_BAD_REPLY},
      {std::string(1'000'000, '+'), POP3_BAD_REPLY},
      {"(hangs up)", WSAECONNRESET},
      {"+OK 2 320\r\n", 0},
  };
  for (const Case& next : cases) {
    const Dialog dialog({next.answer});
    int count = 0;
    DWORD size = 0;
    EXPECT_EQ(POP3_GetStatus(dialog.client, &count, &size), next.result)
        << next.answer.substr(0, 40);
  }
}

// Some providers have passwords in their old code page.
TEST(Pop3, TriesBothWritingsOfAPassword) {
  // The four answers belong to USER, PASS, USER and PASS. After the refusal the name is sent
  // again, and the ä that was two bytes in UTF-8 goes out as the single byte E4.
  Dialog dialog({"+OK\r\n", "-ERR no\r\n", "+OK\r\n", "+OK welcome\r\n"});
  EXPECT_EQ(POP3_Login(dialog.client, "ann", "Bär"), 0);
  EXPECT_EQ(dialog.end(), "USER ann;PASS Bär;USER ann;PASS B\xE4r;");
}

TEST(Pop3, HidesThePasswordWhereTheServerWantsIt) {
  // CRAM-MD5 among the abilities makes the client answer a challenge with a keyed digest, so
  // neither USER nor PASS may appear in what was heard.
  Dialog dialog({"+ PDE4OTYuNjk3MTcwOTUyQHBvc3RvZmZpY2UucmVzdG9uLm1jaS5uZXQ+\r\n", "+OK\r\n"},
                "+OK\r\nUIDL\r\nSASL CRAM-MD5\r\n.\r\n");
  EXPECT_EQ(POP3_Login(dialog.client, "tim", "tanstaaftanstaaf"), 0);
  EXPECT_EQ(dialog.end(), "AUTH CRAM-MD5;dGltIGI5MTNhNjAyYzdlZGE3YTQ5NWI0ZTZlNzMzNGQzODkw;");
}

TEST(Pop3, LogsInWhereNoPasswordMayBeSent) {
  Pop3Server server("auth_mechanisms = cram-md5\n");
  server.deliver("ann", mailNumber(1));
  const int client = POP3_Create();
  ASSERT_EQ(POP3_OpenConnection(client, "localhost", server.port()), 0);
  EXPECT_EQ(POP3_Login(client, "ann", "wrong"), POP3_REFUSED);
  EXPECT_EQ(POP3_Login(client, "ann", "secret"), 0);
  int count = 0;
  DWORD size = 0;
  EXPECT_EQ(POP3_GetStatus(client, &count, &size), 0);
  EXPECT_EQ(count, 1);
  POP3_Quit(client);
  POP3_Destroy(client);
}

// Nobody relies on encryption that is only offered.
TEST(Pop3, GoesOnWhenOfferedEncryptionFails) {
  LocalServer listener;
  std::thread server([&] {
    // The first connection closes right after agreeing to STLS, so the handshake breaks. The
    // client must connect again and skip STLS: the line read after the abilities is then its QUIT.
    for (const bool fails : {true, false}) {
      Peer peer = listener.accept();
      peer.send("+OK\r\n");
      peer.receive('\n');
      peer.send("+OK\r\nSTLS\r\n.\r\n");
      peer.receive('\n');
      peer.send("+OK\r\n");
      if (!fails) peer.receive('\n');
    }
  });
  const int client = POP3_Create();
  EXPECT_EQ(POP3_OpenConnection(client, "127.0.0.1", listener.port()), 0);
  EXPECT_EQ(POP3_Quit(client), 0);
  POP3_Destroy(client);
  server.join();
}

TEST(Pop3, GivesUpOnASilentServer) {
  const Dialog dialog({"+OK and now\r\nfor a long"});
  POP3_SetTimeout(dialog.client, 1);
  POP3_UIDL* ids = nullptr;
  EXPECT_EQ(POP3_GetUIDLList(dialog.client, &ids), POP3_TIMED_OUT);
  EXPECT_EQ(ids, nullptr);
  // Raised so that the quick end of POP3_Quit below can't be owed to the short limit. The unsigned
  // difference of two tick counts stays right when the counter wraps.
  POP3_SetTimeout(dialog.client, 60);
  const DWORD begin = GetTickCount();
  EXPECT_NE(POP3_Quit(dialog.client), 0);  // nobody waits for the rest of that answer
  EXPECT_LT(GetTickCount() - begin, 1900u);
}

// The person stops a fetch in the middle of a message: what was stored before is deleted on the
// server, the message that was broken off is not lost.
TEST(Pop3, EndsInTimeWhenCancelledAndLeavesTheServerInOrder) {
  // The rest of letter 2 comes with the answer to QUIT, so the client has to read past the lone
  // dot to find "+OK bye".
  Dialog dialog({"+OK\r\n", "+OK\r\n1 100\r\n2 2000000\r\n.\r\n", "+OK\r\nSubject: half",
                 " a mail\r\n.\r\n+OK bye\r\n"});
  EXPECT_EQ(POP3_DeleteMessage(dialog.client, 1), 0);
  DWORD ended = 0;
  std::thread worker([&] {
    std::string mail;
    EXPECT_EQ(fetch(dialog.client, 2, mail), POP3_CANCELLED);
    // Fails without a word to the server: no DELE 2 is heard. QUIT still goes out, since without
    // it the deletion of letter 1 would be lost.
    EXPECT_EQ(POP3_DeleteMessage(dialog.client, 2), POP3_CANCELLED);
    EXPECT_EQ(POP3_Quit(dialog.client), POP3_CANCELLED);
    ended = GetTickCount();
  });
  Sleep(300);
  const DWORD asked = GetTickCount();
  POP3_Cancel(dialog.client);
  worker.join();
  EXPECT_LT(ended - asked, 2000u);
  EXPECT_EQ(dialog.end(), "DELE 1;LIST;RETR 2;QUIT;");
}

TEST(Pop3, EndsInTimeWhateverTheServerDoes) {
  // Here the rest of the letter never comes, so POP3_Quit has to stop waiting by itself.
  Dialog dialog({"+OK\r\n1 100\r\n.\r\n", "+OK\r\nSubject: half"});
  std::thread stopper([&] {
    Sleep(200);
    POP3_Cancel(dialog.client);
  });
  std::string mail;
  EXPECT_EQ(fetch(dialog.client, 1, mail), POP3_CANCELLED);
  const DWORD stopped = GetTickCount();
  EXPECT_EQ(POP3_Quit(dialog.client), POP3_CANCELLED);
  EXPECT_LT(GetTickCount() - stopped, 1900u);
  stopper.join();
}

// It never stops sending, and never takes a breath either.
TEST(Pop3, EndsInTimeWhenTheServerTalksWithoutEnd) {
  LocalServer listener;
  std::thread server([&] {
    Peer peer = listener.accept();
    // Sent in one go without waiting for the client: the greeting, a refusal to tell abilities,
    // the list, and the start of a letter that the bare line feeds never end.
    peer.send("+OK\r\n-ERR\r\n+OK\r\n1 100\r\n.\r\n+OK\r\n");
    const std::string lines(1 << 20, '\n');
    // MSG_NOSIGNAL turns a closed connection into an error that ends the loop; otherwise the
    // signal would end the test program. So the client is destroyed before the join.
    while (::send(peer.number(), lines.data(), lines.size(), MSG_NOSIGNAL) > 0) {
    }
  });
  const int client = POP3_Create();
  EXPECT_EQ(POP3_OpenConnection(client, "127.0.0.1", listener.port()), 0);
  POP3_SetProgressCallback(
      client,
      [](const char*, int, DWORD current, DWORD, void*) {
        return static_cast<int>(current > 2'000'000);
      },
      nullptr);
  std::string mail;
  EXPECT_EQ(fetch(client, 1, mail), POP3_CANCELLED);
  const DWORD asked = GetTickCount();
  EXPECT_EQ(POP3_Quit(client), POP3_CANCELLED);
  EXPECT_LT(GetTickCount() - asked, 1900u);
  POP3_Destroy(client);
  server.join();
}

TEST(Pop3, LetsAServerSendWithoutAPauseWhatIsAnnounced) {
  const std::string mail = "+OK\r\nSubject: x\r\n\r\n.\r\n";
  // The ten answers follow the order of the commands heard below. The refusal belongs to DELE 1,
  // which goes out after RETR 2 although the test deletes letter 1 before it fetches letter 2.
  // POP3_DeleteMessage has returned 0 by then, so the refusal comes to light in POP3_Quit.
  Dialog dialog({"+OK\r\n1 10\r\n2 10\r\n3 900000\r\n4 10\r\n.\r\n", mail, mail,
                 "-ERR read only\r\n", "+OK\r\n", mail, mail, "+OK\r\n", "+OK\r\n", "+OK bye\r\n"},
                "+OK\r\nUIDL\r\nPIPELINING\r\n.\r\n");
  const int numbers[] = {1, 2, 3, 4};
  ASSERT_EQ(POP3_AnnounceMessages(dialog.client, numbers, 4), 0);
  for (const int number : numbers) {
    std::string fetched;
    EXPECT_EQ(fetch(dialog.client, number, fetched), 0);
    EXPECT_EQ(fetched, "Subject: x\r\n\r\n");
    EXPECT_EQ(POP3_DeleteMessage(dialog.client, number), 0);
  }
  EXPECT_EQ(POP3_Quit(dialog.client), POP3_REFUSED);  // the first one is still there
  EXPECT_EQ(dialog.end(), "LIST;RETR 1;RETR 2;DELE 1;DELE 2;RETR 3;RETR 4;DELE 3;DELE 4;QUIT;");
}

TEST(Pop3, AnswersOfTheCallbackCancelToo) {
  Dialog dialog({"+OK\r\n1 100\r\n.\r\n", "+OK\r\nSubject: x\r\n\r\ny\r\n.\r\n"});
  POP3_SetProgressCallback(
      dialog.client,
      [](const char*, int kind, DWORD current, DWORD total, void*) {
        // The total is the 100 from the list, not the length of what really arrives.
        EXPECT_TRUE(kind != POP3_PROGRESS_BYTES || total == 100) << total;
        return static_cast<int>(kind == POP3_PROGRESS_BYTES && current > 0);
      },
      nullptr);
  std::string mail;
  EXPECT_EQ(fetch(dialog.client, 1, mail), POP3_CANCELLED);
  EXPECT_EQ(mail, "");
}

TEST(Pop3, KnowsItsClientsByNumber) {
  const int client = POP3_Create();
  POP3_Destroy(client);
  POP3_Cancel(client);
  EXPECT_EQ(POP3_Quit(client), WSAENOTSOCK);
}

}  // namespace
