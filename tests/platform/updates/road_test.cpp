// The whole road of an update: published by the provider, fetched and installed by the updater, and
// taken back by the user.
#include "platform/kernel/processes/host_environment.h"
#include "platform/kernel/processes/pace.h"
#include "platform/windows/manager/test.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/update_objects.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/skinframe/skinframe.h"
#include "suite/update/patchcore/patchcore.h"
#include "tests/platform/updates/support.h"

using namespace updates_test;
using platform::test::pumpUntil;

namespace {

constexpr char components[] = "SOFTWARE\\Quorvanta Network\\5.0\\Components";
constexpr char file[] = "C:\\Apps\\Demo\\a.txt";
// The same text is installed as DEMO.CFG and published later, so a.txt is the only file that
// differs between the versions.
const std::string script =
    "[Misc Values]\r\nUniqueName=Demo\r\nTitle=Demo\r\n[Files]\r\n"
    "a.txt=CD,5,{USER_DIR},{SRC_DIR}\\Demo,,IDX\r\n";

void set(LPCSTR name, const char* value) {
  basekit::writeValue(HKEY_LOCAL_MACHINE, CString(components) + "\\Demo", name, CString(value));
}

// As an installation medium leaves it.
void installDemo() {
  CreateDirectoryPath("C:\\Apps\\Demo");
  write("C:\\Apps\\Demo\\DEMO.CFG", script);
  write(file, "older");
  // Nine hours back, so that the installed file is older than the published one by its time as
  // well as by its content.
  std::filesystem::last_write_time(
      platform::hostPath(file),
      std::filesystem::file_time_type::clock::now() - std::chrono::hours(9));
  CUpdateObject* const client = CreateUpdateObject();
  InitCD(nullptr, client, "C:\\Quorvanta\\Update", "Demo", "");
  AddFile(file, "D:\\Demo\\a.txt", nullptr, client, "");
  DeleteUpdateObject(client);
}

TEST(Road, FromTheProviderToTheComponentAndBack) {
  Provider provider;
  // OpenSSL reads its default roots from the file named here. The test server has its certificate
  // from an authority of its own.
  platform::setHostVariable("SSL_CERT_FILE", WebServer::authorityFile());
  platform::hurryTime(200);
  InitGuiDLL();
  InitGuiData("SK001.DLL", themeBesideProgram, TRUE);
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir",
                      CString("C:\\Quorvanta"));
  basekit::writeValue(HKEY_LOCAL_MACHINE, components, "Transmitters",
                      CString(provider.server.secureAddress().c_str()));
  // The installation and its registry values have to stand before the manager starts, as its
  // single channel comes from them.
  installDemo();
  set("", "DEMO.CFG");
  set("UserDir", "C:\\Apps\\Demo");
  set("URL", provider.address("demo").c_str());
  set("Name", "Demo");
  provider.publish({{"DEMO.CFG", script}, {"a.txt", "newer"}}, "demo");

  CUpdateMng::SetConnected(TRUE);
  CUpdateMng manager;
  manager.Start();
  // The channel appears only while messages are pumped, and index 0 may not be used before that.
  ASSERT_TRUE(pumpUntil([&] { return manager.GetChannelCount() == 1; }));
  // Both conditions are needed. The channel also waits before the action has begun, and the action
  // alone does not say that it is over. The status is fetched anew in each round.
  const auto does = [&](CChThread::LastAction action) {
    return pumpUntil([&] {
      const CChThread::Status status = manager.GetChannel(0)->GetStatus();
      return status.lastAction == action && status.state == channelWaits;
    });
  };
  manager.StartUpdateNow(0);
  ASSERT_TRUE(does(CChThread::actionUpdateNow)) << manager.GetChannel(0)->GetStatus().state;
  EXPECT_EQ(read(file), "newer");
  EXPECT_TRUE(manager.GetChannel(0)->GetStatus().canUndo);
  // The registry said "Demo" before the update, while Provider::publish writes Name=Core into its
  // settings, so the name must have come with the new list.
  EXPECT_STREQ(manager.GetChannel(0)->GetStatus().name, "Core") << "as the provider says now";
  // Works on what the update above has kept, so it can only follow that update. The old content
  // has to come back.
  manager.UndoNow(0);
  ASSERT_TRUE(does(CChThread::actionUndo)) << manager.GetChannel(0)->GetStatus().state;
  EXPECT_EQ(read(file), "older");
}

}  // namespace
