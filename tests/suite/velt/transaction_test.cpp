#include "platform/internet/sockets.h"
#include "platform/kernel/kernel.h"
#include "platform/windows/manager/test.h"
#include "suite/basekit/suite_version.h"
#include "tests/suite/velt/scripted_server.h"
#include "tests/suite/velt/subscriber.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using Lines = std::vector<std::string>;

// What comes behind the client's own introduction, one line each.
std::string spoken(ScriptedServer& server) {
  std::string text;
  for (const std::string& line : server.lines())
    if (!line.starts_with("CID=")) text += line + "\n";
  return text;
}

void fillIn(CProfile& profile) {
  profile.SetSTR(CProfile::PrimEmailID, "joe");
  profile.SetSTR(CProfile::PW2, "secret", TRUE);
  profile.SetSTR(CProfile::Domain, "x.test");
  profile.SetSTR(CProfile::RegNo1, "R1");
}

constexpr char login[] =
    "SETMANYFIELDS=AUTHTYPE=EMail\nSETMANYFIELDS=USERNAME=joe\nSETMANYFIELDS=PASSWORD=secret\n"
    "SETMANYFIELDS=DOMAIN=x.test\nCEND\n";

const std::string client = std::string("VERSION=WinNT=") + suiteVersion + "=Q5-CLIENT=R1\n";

TEST(Transaction, RetrievesAnAccount) {
  ScriptedServer server({{"GETALLFIELDS",
                          "field=FIRSTNAME=Jo\r\n\r\nFIELD=MINITIAL=\rTIME=12:00\r\n"
                          "FIELD=MAILBOX=pop://kid:pw@x.test\r\nOk\r\n"},
                         {"GETINTERNETFIELDS", "FIELD=HOME=http://x.test/=joe\r\nOK\r\n"}});
  Subscriber joe(server.port());
  fillIn(joe.profile);
  joe.profile.SetSTR(CProfile::MName, "Q", TRUE);
  EXPECT_EQ(joe.run(MT_RETRIEVE_ACCOUNT_NOLISTS), 0);
  EXPECT_EQ(spoken(server),
            client + login +
                "AUTHORIZE\nREAD\nGETALLFIELDS\nSETMANYFIELDS=REGISTRATIONNO=R1\nCEND\n"
                "GETINTERNETFIELDS\nCLOSE\n");

  EXPECT_STREQ(joe.profile.GetSTR(CProfile::FName, TRUE), "Jo");
  EXPECT_STREQ(joe.profile.GetSTR(CProfile::MName, TRUE), "");
  EXPECT_STREQ(joe.profile.GetSTR(CProfile::Homepage), "http://x.test/=joe");
  ASSERT_EQ(joe.profile.m_mailboxes.GetCount(), 1);
  const CProfile& kid = *joe.profile.m_mailboxes.GetAt(joe.profile.m_mailboxes.GetHeadPosition());
  EXPECT_STREQ(kid.GetSTR(CProfile::EmailAddress), "kid@x.test");
  EXPECT_STREQ(kid.GetSTR(CProfile::PrimEmailID), "kid");
  EXPECT_STREQ(kid.GetSTR(CProfile::Domain), "x.test");
  EXPECT_STREQ(kid.GetSTR(CProfile::PW2, TRUE), "pw");
  EXPECT_TRUE(kid.GetBOOL(CProfile::Mailbox));
  EXPECT_THAT(Told::lines(),
              ElementsAre("Finding Registration Server...",
                          "Registration Server Found, waiting for reply...",
                          "Retrieving existing account...", "done 2 00000000 ||0|0"));
}

TEST(Transaction, TracesNoPassword) {
  ScriptedServer server(
      {{"GETALLFIELDS",
        "FIELD=PASSWORD=open1\r\nFIELD=TRYPASSWORD=open2\r\nFIELD=CITY=Reno\r\n"
        "FIELD=SERVICEURLS=NEWS=news://n:open3@x.test|MAILBOX=pop://k:open4@x.test\r\nOK\r\n"},
       {"GETINTERNETFIELDS", "FIELD=ACCESS=http://u:open5@h\r\nOK\r\n"},
       {"CLOSE", "FIELD=PASSWORD=open6\r\n"}});
  const TraceReader traces;
  Subscriber joe(server.port());
  fillIn(joe.profile);
  EXPECT_EQ(joe.run(MT_RETRIEVE_ACCOUNT_NOLISTS), 0);
  EXPECT_THAT(TraceReader::text(), HasSubstr("Field = 'CITY', Value = 'Reno'"));
  EXPECT_THAT(TraceReader::text(), Not(HasSubstr("open")));
  EXPECT_THAT(TraceReader::text(), Not(HasSubstr("secret")));
}

TEST(Transaction, SignsUpWithAnOrder) {
  ScriptedServer server({{"CEND", ""},
                         {"CEND", ""},
                         {"CEND", ""},
                         {"CEND", ""},
                         {"CEND", ""},
                         {"CEND", "MESSAGE=Order Accepted\r\nFIELD=ACCOUNTNUMBER=77\r\nOK\r\n"}});
  Subscriber joe(server.port());
  fillIn(joe.profile);
  joe.profile.SetSTR(CProfile::CCType, "Visa");
  joe.profile.SetSTR(CProfile::CCExp, "08/2003");
  joe.profile.SetSTR(CProfile::No1, "4111\rUPDATE", TRUE);
  joe.profile.SetSTR(CProfile::LName, "Doe", TRUE);
  joe.profile.SetSTR(CProfile::ComputerID, "{C}");
  joe.profile.SetDWORD(CProfile::CountryID, 1);
  CProductList products;
  CProductData basic("ITEM=A1|REGISTRATIONNO=10500");
  products.Add(basic);
  products.Save();

  EXPECT_EQ(joe.run(MT_CREATE_ACCOUNT), 0);
  EXPECT_EQ(
      spoken(server),
      client +
          "SETMANYFIELDS=CREDITCARDNAME=Visa\nSETMANYFIELDS=CREDITCARDNUMBER=4111\n"
          "SETMANYFIELDS=EXPIRATIONDATE=08/03\nSETMANYFIELDS=ABANUMBER=\n"
          "SETMANYFIELDS=BANKACCOUNTNUMBER=\nSETMANYFIELDS=BANKACCOUNTTYPE=\nCEND\n"
          "AUTHORIZE\n" +
          std::string(login) +
          "SETMANYFIELDS=SERIALNO=\nSETMANYFIELDS=REGISTRATIONNO=R1\nCEND\n"
          "SETMANYFIELDS=TRACKINGNO=\nSETMANYFIELDS=REFEREE=\nCEND\n"
          "SETMANYFIELDS=FIRSTNAME=\nSETMANYFIELDS=LASTNAME=Doe\nSETMANYFIELDS=MINITIAL=\n"
          "SETMANYFIELDS=ADDRESS1=\nSETMANYFIELDS=CITY=\nSETMANYFIELDS=STATE=\n"
          "SETMANYFIELDS=ZIP=00000\nSETMANYFIELDS=DAYPHONE=\nSETMANYFIELDS=HOMEPHONE=\n"
          "SETMANYFIELDS=COMPANYNAME=\nSETMANYFIELDS=COUNTRY=1\nSETMANYFIELDS=COMPUTERID={C}\n"
          "SETMANYFIELDS=DOMAIN=x.test\nCEND\n"
          "ORDER=1=A1=1=NA=10500\nCEND\nGETINTERNETFIELDS\nCLOSE\n");
  EXPECT_STREQ(joe.profile.GetSTR(CProfile::AccountNumber), "77");
  EXPECT_THAT(Told::lines(), Not(testing::Contains(HasSubstr("Accepted"))));
}

TEST(Transaction, AnUpdateSendsOnlyWhatHasChanged) {
  ScriptedServer server;
  Subscriber joe(server.port());
  setDownloadLists(FALSE);
  fillIn(joe.profile);
  joe.profile.SetSTR(CProfile::PW8, "newer", TRUE);
  joe.profile.m_lLoginChanged = 1;
  EXPECT_EQ(joe.run(MT_UPDATE_ACCOUNT), 0);
  EXPECT_EQ(spoken(server), client + login +
                                "AUTHORIZE\nREAD\n"
                                "SETMANYFIELDS=PASSWORD=newer\nSETMANYFIELDS=DOMAIN=x.test\nCEND\n"
                                "UPDATE\nRESET\n"
                                "SETMANYFIELDS=USERNAME=joe\nSETMANYFIELDS=PASSWORD=newer\n"
                                "SETMANYFIELDS=DOMAIN=x.test\nSETMANYFIELDS=AUTHTYPE=EMail\nCEND\n"
                                "AUTHORIZE\nREAD\nSETMANYFIELDS=REGISTRATIONNO=R1\nCEND\n"
                                "GETINTERNETFIELDS\nCLOSE\n");
}

// --- Refusals, messages and questions ---

struct Refusal {
  const char* name;
  std::string reply;
  LONG result;
  Lines told;  // behind the progress texts
};

class Refused : public testing::TestWithParam<Refusal> {};

TEST_P(Refused, TellsTheUserWhy) {
  const auto& [name, reply, result, told] = GetParam();
  ScriptedServer server({{"AUTHORIZE", reply}});
  Subscriber joe(server.port());
  fillIn(joe.profile);
  EXPECT_EQ(joe.run(MT_RETRIEVE_ACCOUNT_NOLISTS), result);
  EXPECT_THAT(Lines(Told::lines().begin() + 3, Told::lines().end()),
              testing::ElementsAreArray(told));
}

const std::string taken =
    "The username you have chosen is invalid or already in use by another Quorvanta Network "
    "member.\nPlease choose a different username.";
const std::string unexpected =
    "An unexpected error has occurred during communication.\nPlease try connecting again.\n"
    "If this error continues to occur, contact Quorvanta Network\nTechnical Support at "
    "1-800-555-0100.";

INSTANTIATE_TEST_SUITE_P(
    Transaction, Refused,
    testing::Values(
        Refusal{"ByANumber",
                "ERROR=8=\r\n",
                -6,
                {"400002: " + taken, "done 2 80004005 " + taken + "|QUORVANTA.HLP|105|0"}},
        Refusal{"ByANumberBeforeTheServerGoes",
                "ERROR=8=\r\n<close>",
                -6,
                {"400002: " + taken, "done 2 80004005 " + taken + "|QUORVANTA.HLP|105|0"}},
        Refusal{"InTheServersWords",
                "ERROR=4=Who?\r\n",
                -6,
                {"100002: Who?", "done 2 80004005 Who?|QUORVANTA.HLP|0|0"}},
        Refusal{"Silently", "ERROR=14=x\r\n", -6, {"done 2 80070005 x|QUORVANTA.HLP|0|0"}},
        Refusal{"ByNonsense",
                "FIELD=PASSWORD=abc\r\n",
                -4,
                {"done 2 80004005 " + unexpected + "|QUORVANTA.HLP|106|0"}}),
    [](const auto& test) { return std::string(test.param.name); });

TEST(Transaction, AsksTheUserForTheServer) {
  for (const auto& [answer, sent] : {std::pair(S_OK, "RESULT=1"), std::pair(S_FALSE, "RESULT=0")}) {
    ScriptedServer server({{"AUTHORIZE", "YESNO=Sure?\r\n"}, {"AUTHORIZE", "OK\r\n"}});
    Subscriber joe(server.port());
    fillIn(joe.profile);
    Told::answer() = answer;
    EXPECT_EQ(joe.run(MT_RETRIEVE_ACCOUNT_NOLISTS), 0);
    EXPECT_THAT(spoken(server), HasSubstr("AUTHORIZE\n" + std::string(sent) + "\nAUTHORIZE\nREAD"));
    EXPECT_THAT(Told::lines(), testing::Contains("6: Sure?"));
  }
}

TEST(Transaction, AsksForAFreeUserNameWhenOneIsTaken) {
  ScriptedServer server({{"CEND", ""},
                         {"CEND", ""},
                         {"CEND", ""},
                         {"CEND", ""},
                         {"CEND", "ERROR=8=Taken\r\n"},
                         {"GETFIELD", "FIELD=TRYUSERNAME=joe2\r\nOK\r\n"}});
  Subscriber joe(server.port());
  fillIn(joe.profile);
  CProductList products;
  CProductData basic("ITEM=A1");
  products.Add(basic);
  products.Save();
  EXPECT_EQ(joe.run(MT_CREATE_MAILBOX), -6);
  EXPECT_STREQ(joe.profile.GetSTR(CProfile::TryUsername), "joe2");
  EXPECT_THAT(Told::lines(), testing::Contains("400002: Taken"));
  EXPECT_THAT(spoken(server), HasSubstr("SETMANYFIELDS=CREDITCARDNUMBER=TESTCARD\n"));
}

// --- A server that fails ---

std::string repeated(const std::string& text, int times) {
  std::string all;
  for (int i = 0; i < times; ++i) all += text;
  return all;
}

struct Failure {
  const char* name;
  ScriptedServer::Answer answer;
  LONG result;
  int connections;
};

class FailingServer : public testing::TestWithParam<Failure> {};

TEST_P(FailingServer, IsNoSuccess) {
  const auto& [name, answer, result, connections] = GetParam();
  ScriptedServer server({answer});
  Subscriber joe(server.port());
  fillIn(joe.profile);
  EXPECT_EQ(joe.run(MT_RETRIEVE_ACCOUNT_NOLISTS), result);
  EXPECT_THAT(Told::lines().back(), testing::StartsWith("done 2 80004005 An "));
  server.lines();
  EXPECT_EQ(server.connections(), connections);
}

INSTANTIATE_TEST_SUITE_P(
    Transaction, FailingServer,
    testing::Values(
        Failure{"ClosesAtOnce", {"<connected>", "<close>"}, WSAECONNRESET, 11},
        Failure{"DiesInMidStep", {"GETALLFIELDS", "FIELD=CITY=X\r\n<close>"}, -4, 1},
        Failure{"BreaksOff", {"READ", "<reset>"}, WSAECONNRESET, 1},
        Failure{"SendsAnEndlessLine", {"READ", std::string(3'000'000, 'x')}, -4, 1},
        Failure{"SendsDamagedLines", {"READ", std::string("\0\xFF=\x01=\r\n", 7)}, -4, 1},
        Failure{"SendsEndlessFields",
                {"GETALLFIELDS", repeated("FIELD=MAILBOX=pop://a:b@h\r\n", 20'000)},
                -4,
                1},
        Failure{"SendsNothingButLineEnds", {"READ", repeated("\r\n", 1'000'000)}, -4, 1},
        Failure{"NamesAFolderElsewhere",
                {"GETALLFIELDS", "FIELD=DOMAIN=x\\..\\..\\My Documents\r\nOK\r\n"},
                -3,
                1},
        Failure{"NamesAMailboxElsewhere",
                {"GETALLFIELDS", "FIELD=MAILBOX=pop://..%5Cann:b@h\r\nOK\r\n"},
                -3,
                1},
        Failure{"SendsAnUnusableAccount",
                {"GETALLFIELDS", "FIELD=ACCESS=http://u:p@h\r\nOK\r\n"},
                -3,
                1}),
    [](const auto& test) { return std::string(test.param.name); });

// --- Stopping ---

class StoppedTransaction : public testing::TestWithParam<const char*> {};

TEST_P(StoppedTransaction, EndsSoonAndIsReportedAsCancelled) {
  const std::string silence = GetParam();
  const LocalSocket silentNameServer(SOCK_DGRAM);
  ScriptedServer server({{silence, ""}});
  Subscriber joe(server.port(), silence == "look-up" ? "server.example" : "127.0.0.1");
  fillIn(joe.profile);
  joe.start(MT_RETRIEVE_ACCOUNT);
  ASSERT_TRUE(platform::test::pumpUntil([&] {
    return silence == "look-up"       ? !Told::lines().empty()
           : silence == "<connected>" ? server.connections() > 0
                                      : server.hasSeen(silence);
  }));
  const DWORD start = GetTickCount();
  EXPECT_EQ(joe.velt->Stop(), S_OK);
  EXPECT_LT(GetTickCount() - start, 20'000u);  // what it waits for takes longer
  EXPECT_EQ(joe.finish(), -1);
  EXPECT_EQ(Told::lines().back(), "done 2 80004004 ||0|0");

  // The same object serves again.
  ScriptedServer other;
  joe.connectTo(other.port());
  EXPECT_EQ(joe.run(MT_NONE), 0);
}

INSTANTIATE_TEST_SUITE_P(Transaction, StoppedTransaction,
                         testing::Values("look-up", "<connected>", "READ"),
                         [](const auto& test) { return std::to_string(test.index); });

TEST(Transaction, EndsWithItsObject) {
  ScriptedServer server({{"READ", ""}});
  Subscriber joe(server.port());
  fillIn(joe.profile);
  joe.start(MT_RETRIEVE_ACCOUNT);
  ASSERT_TRUE(platform::test::pumpUntil([&] { return server.hasSeen("READ"); }));
  LONG thread = 0;
  joe.velt->GetThread(&thread);
  HANDLE copy;
  DuplicateHandle(GetCurrentProcess(), HANDLE(thread), GetCurrentProcess(), &copy, 0, FALSE,
                  DUPLICATE_SAME_ACCESS);
  joe.velt.Release();
  EXPECT_EQ(WaitForSingleObject(copy, 0), WAIT_OBJECT_0);
  CloseHandle(copy);
  CoFreeUnusedLibraries();
  EXPECT_FALSE(GetModuleHandle("velt.dll"));
}

TEST(Transaction, NeedsAProgressClassThatIsThere) {
  ScriptedServer server;
  Subscriber joe(server.port());
  ASSERT_TRUE(joe.profile.SerializeEx(0));
  ASSERT_EQ(CoCreateInstance(CLSID_Velt, CLSCTX_ALL, &joe.velt), S_OK);
  SAFEARRAY* const unknown = platform::newByteArray("0123456789abcdef", 16);
  platform::test::answer("CoCreateInstance failed for {33323130-3534-3736-3839-616263646566}.",
                         IDOK);
  EXPECT_EQ(joe.velt->Start(MT_GET_PHONE_LIST, unknown), S_OK);
  SafeArrayDestroy(unknown);
  EXPECT_NE(joe.finish(), 0);

  SAFEARRAY* const tooShort = platform::newByteArray("0123", 4);
  EXPECT_EQ(joe.velt->Start(MT_GET_PHONE_LIST, tooShort), E_INVALIDARG);
  SafeArrayDestroy(tooShort);
  CProfile::DeleteStdArchive();
  EXPECT_EQ(joe.velt->Start(MT_GET_PHONE_LIST, nullptr), E_FAIL);
}

}  // namespace
