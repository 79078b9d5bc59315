// A subscriber takes the suite off the computer, in the middle of its use.
#include "tests/journeys/desk.h"

using namespace journey;

namespace {

constexpr char account[] = "joe@quorvanta.example";

// Upper case on both sides makes the comparison ignore case; Find gives -1 when the name isn't
// there.
bool namesSuite(const std::string& text) {
  return CString(text).MakeUpper().Find("QUORVANTA") >= 0;
}

// Keys and values that name the suite. The account's dial-up entry belongs to Windows, unless it
// leads to a file of the suite.
void findTraces(HKEY key, const std::string& path, std::vector<std::string>& traces) {
  // One pass goes over the values of this key, a second over the keys below it, each of which is
  // searched the same way before the next is taken.
  char name[256], text[4096];
  for (DWORD index = 0;; ++index) {
    // RegEnumValue overwrites both sizes with what it used, so they are set anew in each round.
    // One byte of text is held back for the zero added below, because a stored string needn't end
    // with one.
    DWORD nameSize = sizeof name, size = sizeof text - 1, type = 0;
    const LONG result = RegEnumValue(key, index, name, &nameSize, nullptr, &type,
                                     reinterpret_cast<LPBYTE>(text), &size);
    // A value that is too long for the buffers is passed over; ending the loop here would hide the
    // values after it.
    if (result == ERROR_MORE_DATA) continue;
    if (result != ERROR_SUCCESS) break;
    text[size] = 0;
    // Below RemoteAccess a text without a backslash is no path and may stay, while one that leads
    // to a file contains a backslash and counts as a trace.
    const bool isOfWindows = path.find("\\RemoteAccess") != path.npos && !std::strchr(text, '\\');
    if (type == REG_SZ && namesSuite(text) && !isOfWindows)
      traces.push_back(path + " " + name + "=" + text);
  }
  for (DWORD index = 0;; ++index) {
    DWORD size = sizeof name;
    if (RegEnumKeyEx(key, index, name, &size, nullptr, nullptr, nullptr, nullptr) != ERROR_SUCCESS)
      return;
    HKEY below;
    if (RegOpenKeyEx(key, name, 0, KEY_READ, &below) != ERROR_SUCCESS) continue;
    const std::string place = path + "\\" + name;
    if (namesSuite(name) && place.find("\\RemoteAccess\\") == place.npos) traces.push_back(place);
    findTraces(below, place, traces);
    RegCloseKey(below);
  }
}
std::vector<std::string> tracesInRegistry() {
  std::vector<std::string> traces;
  findTraces(HKEY_LOCAL_MACHINE, "HKLM", traces);
  findTraces(HKEY_CURRENT_USER, "HKCU", traces);
  return traces;
}

// But for the mail and settings of the account, and the system that the suite ran on.
std::vector<std::string> filesOfSuite() {
  std::vector<std::string> files;
  const std::filesystem::path disk = platform::hostPath("C:\\");
  for (const auto& entry : std::filesystem::recursive_directory_iterator(disk)) {
    const std::string file = std::filesystem::relative(entry.path(), disk);
    // The whole path below the disk is compared, so a file with a plain name counts, too, if a
    // folder above it names the suite.
    if (entry.is_regular_file() && namesSuite(file) && file.find(account) == file.npos &&
        !file.starts_with("Windows/System32/"))
      files.push_back(file);
  }
  return files;
}

// The parameter tells whether the user keeps the mail.
class Uninstalling : public Computer, public testing::WithParamInterface<bool> {};

}  // namespace

TEST_P(Uninstalling, LeavesWhatTheUserWantsToKeep) {
  const bool keeps = GetParam();
  installSuite();
  becomeSubscriber(provider, "joe", "secret");
  provider.deliver("joe", "ann", "Sunday", "Will you come?");
  setup_test::write("C:\\My Documents\\letter.txt", "Dear Ann");
  // The toolbar and the shell are still running when the remover starts, which brings up its
  // questions about running applications.
  const Program toolbar(installed("dockbar.exe"));
  const Window shell = signOn();
  readsMail(shell, "Sunday");

  {
    // The block ends the life of this object before the restart.
    const Program remover(installed("remover.exe"), "/U" + installed("SETUP.CFG"));
    answer("Are you sure you want to remove", IDYES);
    answer("other Quorvanta applications running", IDOK);
    answer("you quit the application now", firstButton);
    answer("It holds the mail", keeps ? IDYES : IDNO);
    answer("was successfully removed", IDOK);
    ASSERT_TRUE(remover.ends()) << openWindows();
  }
  EXPECT_TRUE(platform::restartRequest().requested);
  setup_test::restart();

  // Checked after the restart, since files that were in use may not disappear before it.
  EXPECT_THAT(runningPrograms(), testing::IsEmpty());
  EXPECT_THAT(tracesInRegistry(), testing::IsEmpty());
  EXPECT_THAT(filesOfSuite(), testing::IsEmpty());
  EXPECT_EQ(setup_test::read("C:\\My Documents\\letter.txt"), "Dear Ann");
  // The account's folder must be there exactly when the user chose to keep it.
  EXPECT_EQ(PathExists(installed(account)), keeps);
  if (!keeps) return;
  // Who comes back finds the mail.
  installSuite();
  becomeSubscriber(provider, "joe", "secret");
  // No second letter is delivered, so this is the one that was read before the removal.
  readsMail(signOn(), "Sunday");
}

// Bool runs the test twice, with false and with true.
INSTANTIATE_TEST_SUITE_P(Mail, Uninstalling, testing::Bool());
