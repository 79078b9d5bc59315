#include "suite/velt/line_connection.h"
#include "suite/velt/profile_fields.h"
#include "suite/velt/server_session.h"
#include "suite/velt/url_parts.h"
#include "tests/platform/internet/local_server.h"

namespace {

TEST(Fields, HoldAccountsAsUrls) {
  const struct {
    const char* url;
    const char* parts;
  } cases[] = {
      {"QVAACCESS://joe%40x.test:pa%2Fss@r.test", "QVAACCESS|joe@x.test|pa/ss|r.test|0|"},
      {"ftp://u:p@h:2121/a//b/c/", "ftp|u|p|h|2121|a/b/c"},
      {"pop://joe:k%FCche%801@h", "pop|joe|küche€1|h|0|"},
      {"pop://joe:100%@h", "pop|joe|100%|h|0|"},
      {"pop://joe:a%3Ab:c%4@h", "pop|joe|a:b:c%4|h|0|"},
      {"smtp://mail.x.test:25", "smtp|||mail.x.test|25|"},
      {"nothing", "||||0|"},
      {"http://@", "http||||0|"},
      {"", "||||0|"},
  };
  for (const auto& [url, parts] : cases) {
    const UrlParts found{CString(url)};
    CString text;
    text.Format("%s|%s|%s|%s|%d|%s", found.scheme, found.user, found.password, found.host,
                found.port, found.path);
    EXPECT_STREQ(text, parts) << url;
  }
}

TEST(Fields, SeveralServicesComeTogether) {
  CProfile profile;
  EXPECT_EQ(SetRegFields(profile, "ServiceUrls",
                         "HOME=http://h/||news://|NEWS=news://n:pw@news.test:119|"
                         "SERVICEURLS=HOME=x|RECEIVEDMAIL=pop://joe:s@pop.test|TRYPASSWORD=x"),
            0);
  EXPECT_STREQ(profile.GetSTR(CProfile::Homepage), "http://h/");
  EXPECT_STREQ(profile.GetSTR(CProfile::NewsServer), "news.test");
  EXPECT_STREQ(profile.GetSTR(CProfile::PW5, TRUE), "pw");
  EXPECT_EQ(profile.GetDWORD(CProfile::NewsPort), 119u);
  EXPECT_STREQ(profile.GetSTR(CProfile::PrimEmailID), "joe");
  EXPECT_STREQ(profile.GetSTR(CProfile::PW2, TRUE), "s");
}

TEST(Session, ClientsMakeThemselvesKnown) {
  EXPECT_STREQ(clientIdentity("TAG1", 0x7F000001, "SESSION42"),
               "VEFHMTdmMDAwMDAxPW2CyTveJFUUHlj8c2QkmqY=");
}

TEST(Session, AServerWithoutANameIsFoundByItsAddress) {
  const LocalSocket silentNameServer(SOCK_DGRAM);
  platform::setNameServer("127.0.0.1:" + std::to_string(silentNameServer.port()));
  LocalServer server;
  std::thread first([&] { server.accept().send("\r\nSID=1\r\nOK\r\nTIME=2\r\nOK"); });
  CLineConnection lines({.lookUp = 50});
  EXPECT_EQ(lines.EstablishSocketConnection({"register.example", server.port(), "127.0.0.1"}), 0);
  first.join();
  CServerSession session(lines, {});
  std::string codes;
  int code = -1;
  for (CString data; code != replyNone && session.GetServerCommand(code, data) == 0;)
    codes += std::to_string(code) + data.GetString() + " ";
  EXPECT_EQ(codes, "121 10 112 0 ");
}

TEST(Session, ASilentServerIsGivenUp) {
  LocalServer server;
  CLineConnection lines({.silence = 5, .silentRounds = 2});
  EXPECT_EQ(lines.EstablishSocketConnection({"127.0.0.1", server.port(), ""}), WSAETIMEDOUT);
  EXPECT_FALSE(lines.IsOpen());
}

}  // namespace
