// The whole road: a provider signs and publishes a channel, a web server offers it, and the
// component on this computer follows, whatever happens meanwhile.
#include <random>

#include "platform/kernel/processes/host_environment.h"
#include "suite/basekit/programs/other_programs.h"
#include "suite/interfaces/connection_manager.h"
#include "suite/skinframe/skinframe.h"
#include "suite/update/patchcore/patchcore.h"
#include "tests/platform/updates/support.h"
#include "tests/suite/setup/power.h"

using namespace setup_test;
using updates_test::Files;
using updates_test::Provider;

namespace {

constexpr char key[] = "SOFTWARE\\Quorvanta Network\\5.0\\Components\\Demo";
constexpr int files = 30;
constexpr DWORD hurry = 50;

CString installedFile(int number) {
  CString path;
  path.Format("C:\\Apps\\Demo\\file%d.txt", number);
  return path;
}

class Channel : public testing::Test {
 protected:
  Channel() {
    platform::setHostVariable("SSL_CERT_FILE", WebServer::authorityFile());  // for the tray program
    CreateDirectoryPath("C:\\Apps\\Demo");
    basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir",
                        CString("C:\\Quorvanta"));
    basekit::writeValue(HKEY_LOCAL_MACHINE, CString(key).Left(CString(key).ReverseFind('\\')),
                        "Transmitters", CString(provider.address("").c_str()));
    set("", CString("DEMO.CFG"));
    set("UserDir", CString("C:\\Apps\\Demo"));
    set("URL", CString(provider.address("demo").c_str()));
    set("Name", CString("Demo"));
    set("Subscribed", DWORD{1});
  }
  template <class Value>
  static void set(LPCSTR name, const Value& value) {
    basekit::writeValue(HKEY_LOCAL_MACHINE, key, name, value);
  }
  static DWORD get(LPCSTR name) { return basekit::readNumber(key, name); }

  // Each version has all its files changed.
  void publish(int version) {
    std::string script = "[Misc Values]\r\nUniqueName=Demo\r\nTitle=Demo\r\n[Files]\r\n";
    Files content;
    for (int number = 0; number < files; ++number) {
      const std::string name = "file" + std::to_string(number) + ".txt";
      content[name] = contentOf(version);
      script += name + "=CD,2000,{USER_DIR},{SRC_DIR}\\Demo,,ALL IDX\r\n";
    }
    script += "DEMO.CFG=CD,100,{USER_DIR},{SRC_DIR}\\Demo,,ALL\r\n";
    content["DEMO.CFG"] = script;
    provider.publish(content, "demo");
    set("ExpireTime", CTime(1));
  }
  static std::string contentOf(int version) {
    return std::string(2000, static_cast<char>('a' + version % 26));
  }
  static bool isInstalled(int version) {
    for (int number = 0; number < files; ++number)
      if (updates_test::read(installedFile(number).GetString()) != contentOf(version)) return false;
    return get("Installing") == 0;
  }

  Provider provider;
};

TEST_F(Channel, BringsAVersionAndTakesItBack) {
  platform::hurryTime(hurry);
  InitGuiDLL();
  InitGuiData("SK001.DLL", themeBesideProgram, TRUE);
  set("Subscribed", DWORD{0});
  CUpdateMng::SetConnected(TRUE);
  CUpdateMng manager;
  manager.Start();
  ASSERT_TRUE(waitFor([&] { return manager.GetChannelCount() == 1; }));
  for (const int version : {1, 2}) {
    publish(version);
    manager.StartUpdateNow(0);
    EXPECT_TRUE(waitFor([&] { return isInstalled(version); }))
        << "version " << version << ", state " << manager.GetChannel(0)->GetStatus().state
        << ", error " << get("Err");
    EXPECT_TRUE(waitFor([&] { return manager.GetChannel(0)->GetStatus().state == channelWaits; }));
  }
  EXPECT_TRUE(waitFor([&] { return manager.GetChannel(0)->GetStatus().canUndo; }));
  manager.UndoNow(0);
  EXPECT_TRUE(waitFor([] { return isInstalled(1); }));
  EXPECT_TRUE(waitFor([] { return get("LastAction") == CChThread::actionUndo; }));
}

// The tray program, killed with the object.
class Tray {
 public:
  Tray() : program_(ownFolder() + "\\patchtray.exe", "/NOCM") {}

  bool hasEnded() const { return !program_.runs(); }
  // Tells it that the computer is on line until the condition holds.
  static bool worksUntil(const std::function<bool()>& condition) {
    return waitFor([&] {
      PostMessage(FindWindow(nullptr, "Quorvanta Update Manager 5.0"),
                  RegisterWindowMessage("QuorvantaConnectionManager"), noticeState, stateConnected);
      return condition();
    });
  }

 private:
  const Program program_;
};

TEST_F(Channel, ReplacesAFileInUseAtTheNextStart) {
  platform::hurryTime(hurry);
  publish(1);
  {
    const Tray tray;
    ASSERT_TRUE(Tray::worksUntil([] { return isInstalled(1); }));
  }
  CFile inUse(installedFile(3), CFile::modeRead | CFile::shareDenyWrite);
  publish(2);
  {
    const Tray tray;
    ASSERT_TRUE(Tray::worksUntil([&] { return tray.hasEnded(); }));
  }
  EXPECT_EQ(get("Installing"), 1u);
  answer("Quorvanta 5.0 Setup", IDOK);  // the restart
  EXPECT_TRUE(waitFor([] { return platform::restartRequest().requested; }));
  EXPECT_FALSE(isInstalled(2));
  inUse.Close();
  platform::nextStart();
  EXPECT_TRUE(waitFor([] { return isInstalled(2); }));
  EXPECT_TRUE(waitFor([] { return basekit::askProgramsToEnd(); }));
  EXPECT_TRUE(waitFor([] { return !basekit::isHeld("Q50_patchtray_Mutex"); }));
}

TEST_F(Channel, IsWholeAfterAnyCrash) {
  platform::hurryTime(hurry);
  std::mt19937 random(7);
  int broken = 0;
  for (int version = 1; version <= 6; ++version) {
    publish(version);
    {
      const Tray tray;
      const bool atOnce = version % 3 == 0;
      Tray::worksUntil([&] { return atOnce || get("Installing") != 0; });
      Sleep(static_cast<DWORD>(random() % 60) * hurry);
    }
    broken += get("Installing") != 0;
    for (int number = 0; version > 1 && number < files; ++number) {
      const std::string found = updates_test::read(installedFile(number).GetString());
      EXPECT_TRUE(found == contentOf(version) || found == contentOf(version - 1)) << number;
    }
    const Tray tray;
    ASSERT_TRUE(Tray::worksUntil([&] { return isInstalled(version); })) << "version " << version;
  }
  EXPECT_GT(broken, 0) << "no kill fell into an installation";
}

// The power fails while the files of an update wait for the restart, and in that restart.
TEST_F(Channel, IsWholeAfterPowerCutsAroundARestart) {
  platform::hurryTime(hurry);
  std::mt19937 random(3);
  const auto someTime = [&] { return std::chrono::milliseconds(random() % 1500); };
  publish(1);
  {
    const Tray tray;
    ASSERT_TRUE(Tray::worksUntil([] { return isInstalled(1); }));
  }
  int waited = 0;
  for (int version = 2; version <= 5; ++version) {
    publish(version);
    {
      const CFile inUse(installedFile(version), CFile::modeRead | CFile::shareDenyWrite);
      const Tray tray;
      Tray::worksUntil([] { return get("Installing") != 0; });
      waitFor([] { return false; }, someTime());
      cutPower();
      waited += updates_test::read(installedFile(version).GetString()) != contentOf(version);
    }
    std::atomic<bool> hasEnded = false;
    std::thread start([&] {
      platform::nextStart();
      hasEnded = true;
    });
    waitFor([] { return false; }, someTime());
    waitFor([&] {
      cutPower();
      return hasEnded.load();
    });
    start.join();
    restart();
    // The restart helper starts it only where there is a connection manager.
    std::optional<Tray> tray;
    const auto isDone = [&] {
      if ((!tray || tray->hasEnded()) && !basekit::isHeld("Q50_patchtray_Mutex")) tray.emplace();
      return isInstalled(version);
    };
    ASSERT_TRUE(Tray::worksUntil(isDone)) << "version " << version;
    cutPower();
  }
  EXPECT_GT(waited, 0);
}

}  // namespace
