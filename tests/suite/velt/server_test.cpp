#include "platform/kernel/kernel.h"
#include "tests/bench/speed.h"
#include "tests/suite/velt/registration_server.h"
#include "tests/suite/velt/subscriber.h"

namespace {

using testing::HasSubstr;

void signIn(CProfile& profile, const char* name, const char* password) {
  profile = CProfile();
  profile.SetSTR(CProfile::PrimEmailID, name);
  profile.SetSTR(CProfile::PW2, password, TRUE);
  profile.SetSTR(CProfile::Domain, "quorvanta.example");
  profile.SetSTR(CProfile::RegNo1, "10500");
}

void order(const char* product) {
  CProductList products;
  CProductData data(("ITEM=" + std::string(product) + "|REGISTRATIONNO=10500").c_str());
  products.Add(data);
  products.Save();
}

// What the files of a list must hold behind their first line: all that answered such requests.
std::string listSent(const std::string& session, const std::string& request) {
  std::istringstream lines(session);
  std::string list;
  bool wanted = false;
  for (std::string line; std::getline(lines, line);) {
    if (line.starts_with("C")) wanted = line.find(" GET=" + request) != std::string::npos;
    if (!wanted || line.find('=') > 10 || line.starts_with("C")) continue;
    list += line.substr(line.find('=', line.find('=') + 1) + 1) + "\r\n";
  }
  return list;
}

std::string withoutFirstLine(const std::string& text) { return text.substr(text.find('\n') + 1); }

class ServerSession : public testing::TestWithParam<LONG> {};

TEST_P(ServerSession, GivesAnAccountWithItsLists) {
  const RegistrationServer server;
  Subscriber ann(server.port());
  signIn(ann.profile, "ann", "p:a%ss|w@rd/1=2");
  ASSERT_EQ(ann.run(MT_RETRIEVE_ACCOUNT | GetParam()), 0);
  EXPECT_STREQ(ann.profile.GetSTR(CProfile::LName, TRUE), "Müller");
  EXPECT_STREQ(ann.profile.GetSTR(CProfile::InServer), "mail.quorvanta.example");
  EXPECT_EQ(ann.profile.GetDWORD(CProfile::InServerPort), 110u);
  EXPECT_STREQ(ann.profile.GetSTR(CProfile::FtpDir), "members/ann");
  for (const auto password : {CProfile::PW1, CProfile::PW2, CProfile::PW4, CProfile::PW5})
    EXPECT_STREQ(ann.profile.GetSTR(password, TRUE), "p:a%ss|w@rd/1=2") << password;
  ASSERT_EQ(ann.profile.m_mailboxes.GetCount(), 2);

  const std::string phones = listSent(server.endedSession(1), "POPS=ALL");
  EXPECT_THAT(phones, HasSubstr("|LOS ANGELES|"));
  EXPECT_EQ(withoutFirstLine(readFile(installFolder + "phones.txt")), phones);
  EXPECT_EQ(withoutFirstLine(readFile(installFolder + "phonemsgs.txt")),
            listSent(server.endedSession(1), "MESSAGES"));
}

TEST_P(ServerSession, SignsUpAtOnce) {
  const RegistrationServer server;
  Subscriber eve(server.port());
  signIn(eve.profile, "eve", "first1");
  eve.profile.SetSTR(CProfile::CCType, "Visa");
  eve.profile.SetSTR(CProfile::No1, "4111111111111111", TRUE);
  eve.profile.SetSTR(CProfile::CCExp, "08/2030");
  eve.profile.SetSTR(CProfile::FName, "Eve", TRUE);
  eve.profile.SetSTR(CProfile::LName, "Long", TRUE);
  order("MONTHLY");
  const DWORD start = GetTickCount();
  ASSERT_EQ(eve.run(MT_CREATE_ACCOUNT | GetParam()), 0);
  const DWORD taken = GetTickCount() - start;
  EXPECT_LT(taken, 10'000u);  // without a wait of two seconds at each step
  speed::reportWait("a new member signed up", taken / 1000.0, 1);
  EXPECT_STREQ(eve.profile.GetSTR(CProfile::EmailAddress), "eve@quorvanta.example");

  // Another password, and a mailbox.
  eve.profile.SetSTR(CProfile::PW8, "second2", TRUE);
  eve.profile.m_lLoginChanged = 1;
  EXPECT_EQ(eve.run(MT_UPDATE_ACCOUNT | GetParam()), 0);
  signIn(eve.profile, "eve", "first1");
  EXPECT_EQ(eve.run(MT_RETRIEVE_ACCOUNT_NOLISTS | GetParam()), -6);
  signIn(eve.profile, "eve", "second2");
  eve.profile.SetSTR(CProfile::SubEmailID, "kid");
  eve.profile.SetSTR(CProfile::PW3, "third3", TRUE);
  order("MAILBOX");
  EXPECT_EQ(eve.run(MT_CREATE_MAILBOX | GetParam()), 0) << server.session(4);
  signIn(eve.profile, "eve", "second2");
  EXPECT_EQ(eve.run(MT_RETRIEVE_ACCOUNT_NOLISTS | GetParam()), 0);
  EXPECT_STREQ(eve.profile.GetSTR(CProfile::FName, TRUE), "Eve");
  EXPECT_EQ(eve.profile.m_mailboxes.GetCount(), 1) << server.session(5);
}

INSTANTIATE_TEST_SUITE_P(Server, ServerSession, testing::Values(0, MT_FLAG_ENCRYPT),
                         [](const auto& test) { return test.param ? "Enciphered" : "Plain"; });

TEST(Server, GivesListsToAnybody) {
  const RegistrationServer server({"--enciphered"});
  Subscriber joe(server.port());
  int session = 0;
  for (const LONG action :
       {MT_GET_PHONE_LIST, MT_GET_PREFERRED_PHONE_LIST, MT_GET_ALL_LISTS, MT_GET_ALL_LISTS_MB}) {
    EXPECT_EQ(joe.run(action | MT_FLAG_ENCRYPT), 0) << server.session(++session);
  }
  const std::string offers = server.endedSession(3);
  EXPECT_EQ(withoutFirstLine(readFile(installFolder + "products.txt")),
            listSent(offers, "DEALINFO") + listSent(offers, "OTHERDEALS") +
                listSent(offers, "INCREMENTALDEALS"));
}

TEST(Server, AsksTheUser) {
  const RegistrationServer server;
  Subscriber joe(server.port());
  signIn(joe.profile, "sleepy", "secret");
  EXPECT_EQ(joe.run(MT_RETRIEVE_ACCOUNT_NOLISTS), 0) << server.session(1);
  EXPECT_THAT(server.endedSession(1), HasSubstr("C RESULT=1\n"));

  // A greeting in place of a question changes nothing.
  signIn(joe.profile, "greeted", "secret");
  EXPECT_EQ(joe.run(MT_RETRIEVE_ACCOUNT_NOLISTS), 0);
  EXPECT_THAT(Told::lines(), testing::Contains(testing::StartsWith("2: ")));
  EXPECT_STRNE(joe.profile.GetSTR(CProfile::LName, TRUE), "") << server.endedSession(2);
}

struct Fault {
  const char* name;
  const char* fault;
  bool accountGoesOn = false;
};

class FaultyServer : public testing::TestWithParam<Fault> {};

TEST_P(FaultyServer, NeitherSucceedsNorHarmsAList) {
  const auto& [name, fault, accountGoesOn] = GetParam();
  const RegistrationServer server({"--fault", fault});
  ASSERT_NE(server.port(), 0);
  Subscriber joe(server.port());
  writeFile(installFolder + "phones.txt", "old list\r\n");
  signIn(joe.profile, "joe", "secret");
  EXPECT_EQ(joe.run(MT_RETRIEVE_ACCOUNT | MT_FLAG_ENCRYPT) == 0, accountGoesOn)
      << server.session(1);
  EXPECT_EQ(readFile(installFolder + "phones.txt"), "old list\r\n");
  EXPECT_THAT(installedFiles(), testing::Not(HasSubstr("OH5")));
}

INSTANTIATE_TEST_SUITE_P(
    Server, FaultyServer,
    testing::Values(Fault{"ClosesAtOnce", "all*close"}, Fault{"Resets", "reset@GETALLFIELDS"},
                    Fault{"CutsTheAccount", "cut@GETALLFIELDS:3"},
                    Fault{"CutsTheList", "cut@GET=POPS:3"},
                    Fault{"RefusesTheRestOfTheList", "cut@GET=POPS:3,ERROR=9=Sorry", true},
                    Fault{"BreaksOffInALine", "half@GET=POPS"},
                    Fault{"NeverEndsALine", "endless@GETALLFIELDS"},
                    Fault{"DamagesAnswers", "damaged@AUTHORIZE"},
                    Fault{"LosesTheKey", "wrong-cipher@GETALLFIELDS"}),
    [](const auto& test) { return std::string(test.param.name); });

TEST(Server, ASilentOneCanBeLeft) {
  const RegistrationServer server({"--fault", "silence@GETALLFIELDS"});
  Subscriber joe(server.port());
  signIn(joe.profile, "joe", "secret");
  joe.start(MT_RETRIEVE_ACCOUNT);
  for (int i = 0; i < 1000 && server.session(1).find("GETALLFIELDS") == std::string::npos; ++i)
    SleepAndDispatch(10);
  const DWORD start = GetTickCount();
  joe.velt->Stop();
  const DWORD taken = GetTickCount() - start;
  EXPECT_LT(taken, 20'000u);  // and not after six minutes
  speed::reportWait("a silent registration server left", taken / 1000.0, 2);
  EXPECT_EQ(joe.finish(), -1);
}

}  // namespace
