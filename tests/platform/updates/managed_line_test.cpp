// Downloads that make room for the user's other programs.
#include "platform/updates/managed_line.h"

#include "platform/kernel/processes/pace.h"
#include "tests/platform/updates/support.h"

using namespace updates_test;

namespace {

TEST(LineMeter, SeesWhetherDownloadsAreInTheWay) {
  updates::LineMeter meter;
  // Feeds the same second several times and then asks for the verdict. The meter remembers, so the
  // lines below are one story and can't be reordered.
  const auto pass = [&](int seconds, int all, int downloaded, bool isDownloading = true) {
    for (int i = 0; i < seconds; ++i) meter.addSecond(all, downloaded, isDownloading);
    return meter.isTooBusy(15);
  };
  EXPECT_FALSE(pass(600, 4000, 0, false)) << "a quiet line, whose speed nobody knows";
  EXPECT_FALSE(pass(1, 4000, 0)) << "a download begins";
  // Others have 50'000 of 500'000 bytes here, a tenth. In the next line it is 200'000, two fifths.
  EXPECT_FALSE(pass(60, 500'000, 450'000)) << "it has the line for itself";
  EXPECT_TRUE(pass(60, 500'000, 300'000)) << "somebody else downloads";
  EXPECT_FALSE(pass(1, 200'000, 0, false)) << "the download has made room";
  // Three seconds are too few for a new verdict, though the numbers are those of the busy line.
  EXPECT_FALSE(pass(3, 500'000, 300'000)) << "and tries again";
}

TEST(ManagedLine, TellsOfTheLineAndMakesRoom) {
  Provider provider;
  provider.publish({{"a", std::string(100'000, 'a')}});
  Tunnel tunnel(provider.server);
  Caller caller(tunnel.address("/core"));
  const ScratchFolder scratch("network");
  const std::string& folder = scratch.path();
  const std::string route = "Iface Destination\neth0 00000000 0102A8C0\n";
  writeHost(folder + "/route", route);
  writeHost(folder + "/dev", "  eth0: 1000 1\n    lo: 99999 9\n");
  updates::ManagedLine& line = updates::ManagedLine::shared();
  line.readNetworkFrom(folder);
  // Starts at -1, which is neither answer, so hears can't succeed before the first call. It is
  // atomic because the call may come from another thread.
  std::atomic<int> told = -1;
  ManagedUpdates mode;
  mode.threshold = 15;
  mode.userData = &told;
  mode.lineChanged = [](int isUsable, void* answer) {
    *static_cast<std::atomic<int>*>(answer) = isUsable;
  };
  const auto hears = [&](int answer) { return eventually([&] { return told == answer; }); };
  platform::hurryTime(20);  // it looks seldom while nothing is downloaded
  EXPECT_EQ(mrbManagedStart(&mode), 0);
  // Without the default route the line counts as unusable.
  writeHost(folder + "/route", "Iface Destination\n");
  EXPECT_TRUE(hears(0));
  writeHost(folder + "/route", route);
  EXPECT_TRUE(hears(1));
  platform::hurryTime(1);
  // While somebody else has the whole line, nothing arrives.
  tunnel.breakAfter(50'000, Tunnel::Then::Silence);
  // Each notice adds 100'000 bytes to the counter of eth0 while the tunnel is silent, so the
  // traffic looks like somebody else's.
  caller.answer = [&, received = 0](WORD) mutable {
    writeHost(folder + "/dev", "  eth0: " + std::to_string(received += 100'000) + " 1\n");
    return 0;
  };
  EXPECT_EQ(caller.update(), updateLineTooBusy);
  tunnel.mend();
  // Ends the calls that write to told, a local variable. With the managing over, the same update
  // is no longer held back.
  mrbManagedStop();
  EXPECT_EQ(caller.update(), updateDownloaded);
  std::filesystem::remove_all(folder);
}

}  // namespace
