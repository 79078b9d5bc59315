// A channel on its way from the provider's web server to this computer.
#include "suite/provider/provider.h"
#include "tests/platform/updates/support.h"

using namespace updates_test;

namespace {

// Large enough that the tunnels below, which break after 500'000 or 600'000 bytes, break in the
// middle of the file.
std::string large(char letter) { return std::string(1'000'000, letter); }

TEST(Download, BringsASignedChannelOnce) {
  Provider provider;
  // The texts have 6, 4 and 0 bytes, which gives the 10 in the notices. The empty file adds
  // nothing to the sum but must arrive as well.
  const Files files = {{"SETUP.CFG", "script"}, {"media/clip.swf", "clip"}, {"empty", ""}};
  provider.publish(files);
  {
    // This session ends with the block, so the next one knows about the channel only from what was
    // left on the computer.
    Caller caller(provider.address());
    EXPECT_EQ(caller.isAvailable(), 1);
    EXPECT_EQ(caller.notices.back(), std::pair(WORD{updateSize}, std::string("0/10")));
    // Properties come with the channel's list, so they can be read before a file has been fetched.
    EXPECT_STREQ(mrbGetPublishedProperty(caller.session, "long", ""), "180") << "not here yet";
    EXPECT_EQ(caller.update(), updateDownloaded);
    // Published with a slash, reported with a backslash.
    EXPECT_TRUE(caller.heard(updateFetchesFile, "media\\clip.swf"));
    EXPECT_TRUE(caller.heard(updateBytes, "10/10"));
    // Guards the negative indexes below. The order matters: done is told after the signature has
    // been found good, and that after the last percentage.
    ASSERT_GE(caller.notices.size(), 4u);
    const auto end = caller.notices.end();
    EXPECT_EQ(end[-3], std::pair(WORD{updatePercent}, std::string("100%")));
    EXPECT_EQ(end[-2].first, updateSignatureGood);
    EXPECT_EQ(end[-1].first, updateDone);
    EXPECT_EQ(caller.content(), files);
    EXPECT_STREQ(mrbGetPublishedProperty(caller.session, "long", ""), "180");
    EXPECT_STREQ(mrbGetPublishedProperty(caller.session, "Info", "none"), "none");
    EXPECT_EQ(mrbVerifyEx(caller.session, updateVerifies), 0);
    std::map<std::string, std::string> issuer;
    for (int i = 0; i < mrbGetCertFieldCount(caller.session, updateIssuerFields); ++i) {
      char name[256], value[256];
      mrbGetCertFieldByIndex(caller.session, updateIssuerFields, i, name, 256, value, 256);
      issuer[name] = value;
    }
    EXPECT_EQ(issuer["O"], provider::updateAuthorityName);
  }
  Caller later(provider.address());
  // Downloaded is enough: a version that waits in the folder to be installed is not offered again.
  EXPECT_EQ(later.isAvailable(), 0);
  EXPECT_EQ(later.last(), updateNothingNew);
  later.install();
  EXPECT_EQ(mrbVerifyEx(later.session, updateVerifies), 0) << "the installed files may go";
  EXPECT_EQ(later.isAvailable(), 0);
}

TEST(Download, OffersNothingThatSetupHasInstalled) {
  Provider provider;
  Caller caller(provider.address());
  // Does what setup does for a file: puts it in its place and tells the client where that is.
  const auto setupInstalls = [&](const Files& files) {
    for (const auto& [name, text] : files) {
      write("C:\\Q\\" + name, text);
      mrbSetLocation(caller.session, name.c_str(), ("C:\\Q\\" + name).c_str());
    }
  };
  // Setup tells no place of a file that updates leave alone.
  provider.publish({{"SETUP.CFG", "script"}, {"a.dll", "one"}, {"Sites.dat", "sites"}});
  setupInstalls({{"SETUP.CFG", "script"}, {"a.dll", "one"}});
  // Sites.dat was published but has no told place, and it doesn't count as missing.
  EXPECT_EQ(caller.isAvailable(), 0);
  EXPECT_EQ(caller.last(), updateNothingNew);
  provider.publish({{"SETUP.CFG", "script"}, {"a.dll", "two"}, {"Sites.dat", "sites"}});
  EXPECT_EQ(caller.isAvailable(), 1);
  ASSERT_EQ(caller.update(), updateDownloaded);
  caller.install();
  provider.publish({{"SETUP.CFG", "script"}, {"a.dll", "three"}, {"Sites.dat", "sites"}});
  EXPECT_EQ(caller.isAvailable(), 1);
  // Setup replaces a.dll behind the client's back. The client must look at the file itself,
  // because its own record still speaks of "two".
  setupInstalls({{"a.dll", "three"}});
  EXPECT_EQ(caller.isAvailable(), 0);
}

TEST(Download, FetchesOnlyWhatHasChanged) {
  Provider provider;
  provider.publish({{"a.dll", "one"}, {"b.dll", "two"}, {"old.dll", "old"}});
  // As the installation medium leaves it.
  Caller caller(provider.address());
  write("C:\\Q\\b.dll", "two");
  mrbSetLocation(caller.session, "b.dll", "C:\\Q\\b.dll");
  // Names are looked up without regard to case.
  EXPECT_STREQ(mrbGetLocation(caller.session, "B.DLL"), "C:\\Q\\b.dll");
  EXPECT_EQ(caller.isAvailable(), 1);
  // Three files of 3 bytes make 9, and the 3 of b.dll are already here.
  EXPECT_EQ(caller.notices.back().second, "3/9");
  EXPECT_EQ(caller.update(), updateDownloaded);
  // a.dll and old.dll were sent. The count runs on, so the 3 further down means that the second
  // update fetched just the new a.dll.
  EXPECT_TRUE(provider.hasSent(2));
  caller.install();

  provider.publish({{"a.dll", "new"}, {"b.dll", "two"}});
  EXPECT_EQ(caller.update(), updateDownloaded);
  EXPECT_TRUE(provider.hasSent(3));
  EXPECT_TRUE(caller.heard(updateRemovesFile, "old.dll"));
  // The folder holds the whole version, including b.dll, which was not fetched.
  EXPECT_EQ(caller.content(), (Files{{"a.dll", "new"}, {"b.dll", "two"}}));
}

TEST(Download, GoesOnWhereItWasCut) {
  Provider provider;
  provider.publish({{"a", large('a')}});
  Tunnel tunnel(provider.server);
  const std::string url = tunnel.address("/core");
  Caller caller(url);
  tunnel.breakAfter(600'000, Tunnel::Then::Cut);
  EXPECT_EQ(caller.update(), updateFailed);
  EXPECT_EQ(caller.last(), updateConnectionLost);
  // The 600'000 bytes that came are kept out of the folder until the file is whole.
  EXPECT_TRUE(caller.content().empty());
  // The tunnel is still broken, so the question can't be answered: -1, neither yes nor no.
  EXPECT_EQ(caller.isAvailable(), -1);
  tunnel.mend();
  EXPECT_EQ(caller.update(), updateDownloaded);
  EXPECT_EQ(caller.content(), (Files{{"a", large('a')}}));
  // 206 is Partial Content: the last request asked for the rest of the file, not for the file
  // again. The server may note it a little after the client is done, hence the waiting.
  EXPECT_TRUE(eventually([&] { return provider.server.requests().back().status == 206; }));
}

TEST(Download, StopsOnADeadLine) {
  Provider provider;
  provider.publish({{"a", large('a')}});
  Tunnel tunnel(provider.server);
  Caller caller(tunnel.address("/core"));
  tunnel.breakAfter(500'000, Tunnel::Then::Silence);
  // A nonzero answer stops the update. It is given once the line is dead, so the client has to go
  // on asking while no bytes arrive.
  caller.answer = [&](WORD) { return tunnel.isBroken() ? 1 : 0; };
  EXPECT_EQ(caller.update(), updateWasStopped);
  EXPECT_EQ(caller.last(), updateStopped);
  EXPECT_EQ(caller.isAvailable(), -1) << "not even the list arrives";
}

TEST(Download, WaitsForRoomOnTheDisk) {
  platform::defineDrive({.letter = 'S', .totalBytes = 9'000'000, .freeBytes = 2'500'000});
  write("S:\\ballast", "");
  // The ballast takes 1'000'000 of the 2'500'000 free bytes. What is left holds one of the two
  // files below, but not both.
  const HANDLE ballast = CreateFile("S:\\ballast", GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, 0, {});
  DWORD written;
  WriteFile(ballast, large('b').data(), 1'000'000, &written, nullptr);
  CloseHandle(ballast);
  Provider provider;
  provider.publish({{"a", large('a')}, {"b", large('c')}});
  Caller caller(provider.address(), "S:\\Core");
  // Answering the full disk with nonzero gives up, and nothing of the half-finished version stays
  // in the folder.
  caller.answer = [](WORD code) { return code == updateDiskFull; };
  EXPECT_EQ(caller.update(), updateWasStopped);
  EXPECT_TRUE(caller.heard(updateDiskFull));
  EXPECT_TRUE(caller.content().empty());
  // Here the caller makes room and answers 0, on which the client tries again within the same
  // update.
  caller.answer = [](WORD code) {
    if (code == updateDiskFull)
      platform::defineDrive({.letter = 'S', .totalBytes = 9'000'000, .freeBytes = 5'000'000});
    return 0;
  };
  EXPECT_EQ(caller.update(), updateDownloaded);
  EXPECT_EQ(caller.content().size(), 2u);
}

TEST(Download, TenChannelsAtOnce) {
  Provider provider;
  std::vector<std::thread> workers;
  // Publishing is finished before a worker starts, so the threads share a provider that no longer
  // changes.
  for (char letter = 'a'; letter < 'k'; ++letter) {
    const std::string name(1, letter);
    provider.publish({{name, large(letter)}}, name);
  }
  // The name is a copy, because letter moves on while the threads run. The provider is a
  // reference, so the threads must be joined before it goes.
  for (char letter = 'a'; letter < 'k'; ++letter)
    workers.emplace_back([&, name = std::string(1, letter)] {
      Caller caller(provider.address(name), "C:\\Q\\Update\\" + name);
      EXPECT_EQ(caller.update(), updateDownloaded);
      EXPECT_EQ(caller.content()[name].substr(0, 3), std::string(3, name[0]));
    });
  for (std::thread& worker : workers) worker.join();
}

TEST(Download, TellsTheAccountOnlyToItsHosts) {
  Provider provider;
  provider.publish({{"a", "one"}}, "secret/core");
  const std::string url = provider.address("secret/core");
  Caller caller(url);
  EXPECT_EQ(caller.update("who I am"), updateDownloaded);
  EXPECT_TRUE(caller.heard(updateServerRefuses, "401"));
  // Waits for exactly this many requests, so one too many fails as well as one too few.
  const auto asked = [&](std::size_t count) {
    EXPECT_TRUE(eventually([&] { return provider.server.requests().size() == count; }));
    return provider.server.requests();
  };
  EXPECT_EQ(asked(4).front().login, "d2hvIEkgYW0=");
  EXPECT_EQ(asked(4).back().user, "anne");

  Tunnel stranger(provider.server);  // another port
  // Behind the tunnel is the same server with the same channel, but the address has a different
  // port and counts as a stranger. The request goes out without login or user and ends with the
  // 401.
  Caller other(stranger.address("/secret/core"), "C:\\Q\\Update\\Other");
  EXPECT_EQ(other.update("who I am"), updateFailed);
  EXPECT_EQ(other.notices.back(), std::pair(WORD{updateServerRefuses}, std::string("401")));
  EXPECT_EQ(asked(5).back().user, "-");
  EXPECT_EQ(asked(5).back().login, "-");
}

}  // namespace
