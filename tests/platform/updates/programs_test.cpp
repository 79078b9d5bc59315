// The suite's programs and the update client.
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/update_objects.h"
#include "suite/basekit/registry/stored_value.h"
#include "tests/platform/updates/support.h"

using namespace updates_test;

namespace {

// The suite's programs end; the files of the last update are as before.
TEST(UndoProgram, PutsTheInstalledFilesBack) {
  Provider provider;
  constexpr char component[] = "SOFTWARE\\Quorvanta Network\\5.0\\Components\\Core";
  // undo.exe gets no arguments, so the folder and the channel's address have to be in the registry
  // before it starts.
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir", CString("C:\\Q"));
  basekit::writeValue(HKEY_LOCAL_MACHINE, component, "URL", CString(provider.address().c_str()));
  basekit::writeValue(HKEY_LOCAL_MACHINE, component, "LastAction", DWORD{5001});
  basekit::writeValue(HKEY_LOCAL_MACHINE, component, "LastTime", CTime(1'000'000));
  provider.publish({{"a.dll", "one"}, {"own.ini", "one"}, {"same", "same"}});
  {
    Caller caller(provider.address());
    ASSERT_EQ(caller.update(), updateDownloaded);
    caller.install();
    // Changes two files, adds new.dll and leaves same alone, so that the undo meets these cases in
    // one run.
    provider.publish({{"a.dll", "two"}, {"own.ini", "two"}, {"new.dll", "two"}, {"same", "same"}});
    ASSERT_EQ(caller.update(), updateDownloaded);
    caller.install();
  }
  // The text now matches neither version. The undo must leave such a file as it is, while it puts
  // a.dll back.
  write("C:\\Q\\own.ini", "as the user likes it");
  CString program;
  GetModulePath(program);
  STARTUPINFO startup{};
  startup.cb = sizeof startup;
  PROCESS_INFORMATION process{};
  ASSERT_TRUE(CreateProcess(nullptr, program + "\\undo.exe", nullptr, nullptr, FALSE, 0, nullptr,
                            nullptr, &startup, &process));
  // The files may be read only after the program has ended.
  EXPECT_EQ(WaitForSingleObject(process.hProcess, patience), WAIT_OBJECT_0);
  CloseHandle(process.hThread);
  CloseHandle(process.hProcess);
  EXPECT_EQ(read("C:\\Q\\a.dll"), "one");
  // read answers with this text for a file that isn't there: the undo has removed what the update
  // added.
  EXPECT_EQ(read("C:\\Q\\new.dll"), "(missing)");
  EXPECT_EQ(read("C:\\Q\\same"), "same");
  EXPECT_EQ(read("C:\\Q\\own.ini"), "as the user likes it");
}

TEST(UpdateObjects, TellTheClientWhereFilesLie) {
  CUpdateObject* const object = CreateUpdateObject();
  ASSERT_TRUE(object);
  InitCD(nullptr, object, "C:\\Q\\Update", "Core", "");
  // The client's name for the file is put together from the folder "sub" and the file name, not
  // from the source path on D:.
  AddFile("C:\\Q\\a.dll", "D:\\x\\a.dll", nullptr, object, "sub");
  DeleteUpdateObject(object);
  // A new session without an address finds the place, so it was stored beyond the life of the
  // update object.
  Caller caller("");
  EXPECT_STREQ(mrbGetLocation(caller.session, "sub\\a.dll"), "C:\\Q\\a.dll");
}

}  // namespace
