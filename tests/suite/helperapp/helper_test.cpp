// The helper's jobs, with stand-ins for the programs of other firms.
#include <gmock/gmock.h>

#include "tests/suite/dialhub/support.h"

using namespace dialtest;
using testing::ElementsAre;

namespace {

std::vector<std::string> linesOf(const char* path) {
  std::vector<std::string> lines;
  CStdioFile file;
  CString line;
  if (!file.Open(path, CFile::modeRead)) return lines;
  while (file.ReadString(line)) lines.emplace_back(line.GetString());
  return lines;
}
void forget() {
  for (const char* const path : {"C:\\started.txt", "C:\\commands.txt"}) DeleteFile(path);
}

void write(const CString& key, const char* name, const CString& text) {
  basekit::writeValue(HKEY_LOCAL_MACHINE, key, name, text);
}

CString place(const char* program) {
  const CString path = CString("C:\\Mail Programs\\") + program;
  CreateDirectoryPath("C:\\Mail Programs");
  CopyFile(programFolder() + "\\standin.exe", path, FALSE);
  return path;
}

class Helper : public testing::Test {
 protected:
  void SetUp() override {
    prepareComputer();
    write("SOFTWARE\\Qvahelper\\Qvahelper\\5.00.000", "Path", programFolder());
  }
};

constexpr char mailto[] = "SOFTWARE\\Classes\\mailto\\shell\\open\\command";

}  // namespace

TEST_F(Helper, StartsTheMailProgramOfTheSystem) {
  struct Case {
    const char* program;
    const char* arguments;  // of the handler
    const char* started;    // behind the program's path
  };
  for (const Case& each : {Case{"msimn.exe", " /mailurl:%1", ""}, Case{"other.exe", " %1", ""},
                           Case{"browser.exe", " %1", " /o:mailbox /checkmail"}}) {
    forget();
    const CString path = place(each.program);
    write(mailto, "", '"' + path + '"' + each.arguments);
    EXPECT_EQ(Program("helperapp.exe CheckMail").exitCode(), 0u);
    EXPECT_TRUE(waitFor([] { return !linesOf("C:\\started.txt").empty(); }));
    EXPECT_THAT(linesOf("C:\\started.txt"),
                ElementsAre(('"' + path + '"' + each.started).GetString()));
  }
}

TEST_F(Helper, HasAMailProgramSendAndReceiveOnceItIsThere) {
  write(mailto, "", '"' + place("eudora.exe") + '"');
  Program("helperapp.exe qvahelper:checkmail").exitCode();
  EXPECT_TRUE(waitFor([] { return !linesOf("C:\\commands.txt").empty(); }));
  EXPECT_THAT(linesOf("C:\\commands.txt"), ElementsAre("18004"));
}

TEST_F(Helper, StartsTheMailProgramForAnotherBrowser) {
  write(mailto, "", '"' + place("other.exe") + '"');
  ASSERT_EQ(Program("helperapp.exe").exitCode(), 0u);  // enters its class
  CLSID helper;
  ASSERT_EQ(CLSIDFromProgID(CComBSTR("Qvahelper.Application"), &helper), S_OK);
  CComPtr<IDispatch> object;
  ASSERT_EQ(object.CoCreateInstance(helper, nullptr, CLSCTX_LOCAL_SERVER), S_OK);
  const auto call = [&](DISPID method, std::vector<CComVariant> texts) {
    DISPPARAMS given{texts.data(), nullptr, static_cast<UINT>(texts.size()), 0};
    CComVariant result;
    EXPECT_EQ(
        object->Invoke(method, IID_NULL, 0, DISPATCH_METHOD, &given, &result, nullptr, nullptr),
        S_OK);
    return result.vt == VT_I2 ? result.iVal : 0;
  };
  EXPECT_EQ(call(1, {"any", "text"}), 1);
  call(2, {"qvahelper:checkmail"});
  EXPECT_TRUE(waitFor([] { return !linesOf("C:\\started.txt").empty(); }));
}

TEST_F(Helper, SetsUpItsProtocolAndLeavesTheOthersAlone) {
  const CString http = "SOFTWARE\\Classes\\http\\shell\\open\\command";
  const CString dde = "SOFTWARE\\Classes\\http\\shell\\open\\ddeexec\\Application";
  const CString longCommand("C:\\" + std::string(3000, 'x') + "\\b.exe");
  write(http, "", longCommand);
  write(dde, "", "IExplore");
  basekit::writeValue(HKEY_LOCAL_MACHINE, "SOFTWARE\\Netscape", "Version", CString("4"));
  EXPECT_EQ(Program("helperapp.exe SETUP").exitCode(), 0u);
  const auto read = [](const CString& key, const char* name = "") {
    return basekit::readText(HKEY_LOCAL_MACHINE, key, name);
  };
  EXPECT_STREQ(read(dde), "IExplore");
  char kept[4000] = "";
  DWORD size = sizeof kept;
  HKEY key;
  RegOpenKeyEx(HKEY_LOCAL_MACHINE, http, 0, KEY_READ, &key);
  RegQueryValueEx(key, "", nullptr, nullptr, reinterpret_cast<BYTE*>(kept), &size);
  RegCloseKey(key);
  EXPECT_STREQ(kept, longCommand);
  const CString protocol = "SOFTWARE\\Classes\\qvahelper";
  EXPECT_STREQ(read(protocol), "URL:qvahelper Protocol");
  EXPECT_STREQ(read(protocol + "\\shell\\open\\command"),
               '"' + programFolder() + "\\helperapp.exe\" \"%1\"");
}
