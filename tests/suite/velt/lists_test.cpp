#include <sys/inotify.h>

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/files/origin.h"
#include "platform/kernel/kernel.h"
#include "suite/accessbook/accessbook.h"
#include "suite/velt/list_file.h"
#include "tests/suite/velt/scripted_server.h"
#include "tests/suite/velt/subscriber.h"

namespace {

using testing::HasSubstr;
using testing::MatchesRegex;

const std::string phones = installFolder + "phones.txt";
constexpr char numbers[] = "DATA=POPS=1|CA|=x\r\nDATA=OTHER=x\r\nusa#=pops=2|NV\r\nOK\r\n";

TEST(Lists, ReplaceTheOldOnesAndKeepABackup) {
  ScriptedServer server({{"GET=POPS=ALL", numbers},
                         {"GET=MESSAGES=000000000000=ALL", "DATA=MESSAGES=7|Busy\r\nOK\r\n"}});
  Subscriber joe(server.port());
  SYSTEMTIME newYear{2001, 1, 1, 1, 8, 5, 0, 0};
  platform::setTimeZone("UTC");
  platform::setSystemTime(newYear);
  writeFile(phones, "old list");
  SetFileAttributes(phones.c_str(), FILE_ATTRIBUTE_READONLY);

  EXPECT_EQ(joe.run(MT_GET_PHONE_LIST), 0);
  const std::string list = "***** Expiration Date=200101010805\r\n1|CA|=x\r\n2|NV\r\n";
  EXPECT_EQ(readFile(phones), list);
  EXPECT_TRUE(platform::isFileFromOutside(phones)) << "nothing protected it on its way";
  EXPECT_TRUE(GetFileAttributes(phones.c_str()) & FILE_ATTRIBUTE_READONLY);
  EXPECT_EQ(readFile(installFolder + "phones.bak"), "old list");
  EXPECT_EQ(readFile(installFolder + "phonemsgs.txt"),
            "***** Expiration Date=200101010805\r\n7|Busy\r\n");

  // The server hears how old the list is, and has nothing new.
  EXPECT_EQ(joe.run(MT_GET_PHONE_LIST), 0);
  EXPECT_EQ(readFile(installFolder + "phones.bak"), list);
  EXPECT_EQ(installedFiles(), "SETUP.ILG phonemsgs.txt phones.bak phones.txt ");
  EXPECT_EQ(readFile(installFolder + "SETUP.ILG"), "2,C:\\Suite\\phones.bak\r\n");
  EXPECT_THAT(server.lines(), testing::Contains("GET=MESSAGES=200101010805=ALL"));
  platform::useHostClock();
}

struct Broken {
  const char* name;
  std::string reply;
  bool accountGoesOn;
};

std::string endlessList() {
  std::string list;
  while (list.size() < 17u << 20) list += "DATA=POPS=" + std::string(50'000, 'x') + "\r\n";
  return list;
}

class BrokenDownload : public testing::TestWithParam<Broken> {};

TEST_P(BrokenDownload, LeavesTheOldListAsItWas) {
  const auto& [name, reply, accountGoesOn] = GetParam();
  for (const LONG action : {MT_GET_PHONE_LIST, MT_RETRIEVE_ACCOUNT}) {
    ScriptedServer server({{"GET=POPS=ALL", reply}});
    Subscriber joe(server.port());
    writeFile(phones, "old list");
    EXPECT_EQ(joe.run(action) == 0, accountGoesOn && action == MT_RETRIEVE_ACCOUNT);
    EXPECT_EQ(readFile(phones), "old list");
    EXPECT_EQ(installedFiles(), "phones.txt ");
  }
}

INSTANTIATE_TEST_SUITE_P(
    Lists, BrokenDownload,
    testing::Values(Broken{"Refused", "DATA=POPS=1|CA\r\nERROR=9=Sorry\r\n", true},
                    Broken{"CutShort", "DATA=POPS=1|CA\r\nDATA=POPS=2|N<close>", false},
                    Broken{"Endless", endlessList(), false}),
    [](const auto& test) { return std::string(test.param.name); });

TEST(Lists, AskForTheNumbersNearTheUser) {
  CLocation home;
  home.m_entry.m_strName = "Home";
  home.m_strLocalNumber = "4155550123";
  CDevice device;
  device.SetName("Modem");
  device.SetType(CDevice::typeDialUpDevice);
  home.SetDevice(device);
  ASSERT_EQ(home.Save(), 0);
  ASSERT_EQ(home.SetDefault(), 0);
  ScriptedServer server;
  Subscriber joe(server.port());
  joe.profile.SetSTR(CProfile::RegNo1, "R1");
  EXPECT_EQ(joe.run(MT_GET_ALL_LISTS | MT_FLAG_ENCRYPT), 0);
  std::string requests;
  for (const std::string& line : server.lines()) requests += line.substr(0, 31) + "\n";
  EXPECT_THAT(requests, HasSubstr("SETMANYFIELDS=REGISTRATIONNO=R1\n"
                                  "CEND\n"
                                  "GET=POPS=ALL,COLUMNS=(COUNTRY,S\n"
                                  "GET=POPS=NEAR=PHONE:415555,COUN\n"
                                  "GET=DEALINFO=R1\nGET=OTHERDEALS=R1\nGET=INCREMENTALDEALS=R1\n"
                                  "GET=MESSAGES=000000000000=ALL\nCLOSE\n"));
}

TEST(Lists, StayWhenTheNewOneCannotTakeTheirPlace) {
  const Subscriber joe(0);
  writeFile(phones, "old list");
  CListFile file;
  ASSERT_TRUE(file.SetTarget("phones.txt"));
  ASSERT_TRUE(file.WriteLine("new"));
  {
    const CFile reader(phones.c_str(), CFile::modeRead | CFile::shareDenyWrite);
    EXPECT_FALSE(file.Commit());
  }
  EXPECT_EQ(readFile(phones), "old list");
  EXPECT_EQ(installedFiles(), "SETUP.ILG phones.bak phones.txt ");
}

// The host tells whenever the name leads to no file.
TEST(Lists, AreNeverMissingWhileTheyAreReplaced) {
  const Subscriber joe(0);
  writeFile(phones, "old list");
  const platform::Descriptor notices(::inotify_init1(IN_NONBLOCK));
  ::inotify_add_watch(notices.number(), platform::hostPath(installFolder).c_str(),
                      IN_MOVED_FROM | IN_DELETE);
  CListFile file;
  ASSERT_TRUE(file.SetTarget("phones.txt"));
  ASSERT_TRUE(file.WriteLine("new"));
  ASSERT_TRUE(file.Commit());
  EXPECT_EQ(readFile(phones), "new\r\n");
  alignas(inotify_event) char buffer[4096];
  const ssize_t size = ::read(notices.number(), buffer, sizeof buffer);
  for (ssize_t place = 0; place < size;) {
    const auto& event = *reinterpret_cast<const inotify_event*>(buffer + place);
    EXPECT_STRNE(event.name, "phones.txt");
    place += static_cast<ssize_t>(sizeof event + event.len);
  }
}

}  // namespace
