// Downloads that make room for the user's other programs.
#include "platform/updates/managed_line.h"

#include "tests/updates/support.h"

using namespace updates_test;

namespace {

// Others first have 100 of 7000, about 1.4 percent, then 3000 of 7000, about 43 percent, against a
// limit of 15. In the last round all traffic is theirs, but 100 is too little to count as use.
TEST(LineMeter, SeesWhetherOthersUseTheLine) {
  updates::LineMeter meter;
  for (int i = 0; i < 10; ++i) meter.addSecond(7000, 6900);
  EXPECT_FALSE(meter.othersUse(15)) << "the download is alone";
  for (int i = 0; i < 10; ++i) meter.addSecond(7000, 4000);
  EXPECT_TRUE(meter.othersUse(15));
  for (int i = 0; i < 20; ++i) meter.addSecond(100, 0);
  EXPECT_FALSE(meter.othersUse(15)) << "an idle line";
}

TEST(ManagedLine, TellsOfTheLineAndMakesRoom) {
  Provider provider;
  provider.publish({{"a", "one"}});
  Caller caller(provider.address());
  char name[] = "/tmp/quorvanta-network-XXXXXX";
  const std::string folder = mkdtemp(name);
  // The destination 00000000 marks the default route. Writing the file without this line plays a
  // lost connection.
  const std::string route = "Iface Destination\neth0 00000000 0102A8C0\n";
  writeHost(folder + "/route", route);
  writeHost(folder + "/dev", "  eth0: 1000 1\n    lo: 99999 9\n");
  updates::ManagedLine& line = updates::ManagedLine::shared();
  line.readNetworkFrom(folder);
  // Atomic, since the callback may come from another thread. The start value -1 is neither answer,
  // so hears can't succeed before something was told.
  std::atomic<int> told = -1;
  ManagedUpdates mode;
  mode.threshold = 15;
  mode.userData = &told;
  mode.lineChanged = [](int isUsable, void* answer) {
    *static_cast<std::atomic<int>*>(answer) = isUsable;
  };
  const auto hears = [&](int answer) { return eventually([&] { return told == answer; }); };
  EXPECT_EQ(mrbManagedStart(&mode), 0);
  writeHost(folder + "/route", "Iface Destination\n");
  EXPECT_TRUE(hears(0));
  writeHost(folder + "/route", route);
  EXPECT_TRUE(hears(1));
  // The counter leaps from 1000 to 90001000, traffic that no download of ours explains.
  writeHost(folder + "/dev", "  eth0: 90001000 1\n");  // somebody else's download
  EXPECT_TRUE(eventually([&] { return line.isTooBusy(); }));
  EXPECT_EQ(caller.update(), updateLineTooBusy);
  mrbManagedStop();
  // The faked counters are unchanged, but with the managed mode stopped they no longer hold up the
  // update.
  EXPECT_EQ(caller.update(), updateDownloaded);
  std::filesystem::remove_all(folder);
}

}  // namespace
