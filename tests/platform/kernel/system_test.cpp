/*
 * Checks the Windows version shown to programs, environment variables, text conversion, error
 * texts, MulDiv, the person's desktop and the removal of the system's files. The version and the
 * variables are state of the whole process, so later steps build on what earlier ones set. The
 * removal test goes through giving up, keeping and removing in a fixed order, since each step
 * depends on what the previous one left recorded.
 */
#include "platform/kernel/system.h"

#include "platform/kernel/files/host_file.h"
#include "platform/kernel/processes/given_up_system.h"
#include "platform/kernel/processes/host_environment.h"
#include "platform/kernel/processes/session.h"
#include "tests/platform/kernel/file_helpers.h"

namespace {

TEST(System, WindowsVersionCanBeChosen) {
  OSVERSIONINFO version{};
  version.dwOSVersionInfoSize = sizeof version;
  ASSERT_TRUE(GetVersionEx(&version));
  EXPECT_EQ(version.dwPlatformId, VER_PLATFORM_WIN32_NT);
  EXPECT_EQ(version.dwMajorVersion, 5u);
  platform::setDesktopWindowsVersion(platform::WindowsVersion::WindowsMe);
  GetVersionEx(&version);
  EXPECT_EQ(version.dwMinorVersion, 90u);
  platform::setWindowsVersion(platform::WindowsVersion::Windows98);
  GetVersionEx(&version);
  EXPECT_EQ(version.dwPlatformId, VER_PLATFORM_WIN32_WINDOWS);
  EXPECT_EQ(version.dwMinorVersion, 10u);
  // In this family of versions the high word repeats the version number, so only the low word is
  // the build.
  EXPECT_EQ(LOWORD(version.dwBuildNumber), 1998);
}

TEST(System, EnvironmentKeepsWindowsAndHostApart) {
  const std::string hostPath = getenv("PATH");
  EXPECT_TRUE(SetEnvironmentVariable("Path", "C:\\Windows;C:\\März"));
  char buffer[64];
  // ä takes two bytes, which makes 19. When the buffer is too small, the result is 20 instead,
  // because it then counts the closing zero.
  EXPECT_EQ(GetEnvironmentVariable("PATH", buffer, sizeof buffer), 19u);
  EXPECT_STREQ(buffer, "C:\\Windows;C:\\März");
  EXPECT_EQ(getenv("PATH"), hostPath);
  EXPECT_EQ(GetEnvironmentVariable("PATH", buffer, 5), 20u) << "the needed size";
  EXPECT_EQ(GetEnvironmentVariable("no such variable", buffer, 5), 0u);

  SetEnvironmentVariable("who", "Ann");
  // An unknown name stays with its percent signs, and its closing sign may open the next one. In
  // the second case " of " is no variable; if its closing sign were used up, the pairs would shift
  // and %who% would not be found.
  const struct {
    const char* text;
    const char* expanded;
  } cases[] = {{"%WHO%'s %windir%\\x", "Ann's C:\\Windows\\x"},
               {"100% of %nothing% for %who%", "100% of %nothing% for Ann"},
               {"%", "%"}};
  for (const auto& known : cases) {
    const DWORD needed = ExpandEnvironmentStrings(known.text, buffer, sizeof buffer);
    EXPECT_STREQ(buffer, known.expanded);
    EXPECT_EQ(needed, std::strlen(known.expanded) + 1);
  }
}

// They need no lock for it, and do it on threads of their own.
TEST(System, TheEnvironmentGrowsWhileLibrariesReadIt) {
  SetEnvironmentVariable("Reader", "begins");
  // A library may still be walking this array while variables are added, so growing must leave the
  // old array and its entries in place.
  char** const seen = environ;
  const std::vector<char*> before(seen, seen + 3);
  for (int i = 0; i < 200; ++i) SetEnvironmentVariable(("Next" + std::to_string(i)).c_str(), "x");
  EXPECT_EQ(std::vector<char*>(seen, seen + 3), before);
  EXPECT_STREQ(getenv("Next199"), "x");
}

TEST(System, TextIsUtf8) {
  EXPECT_EQ(GetACP(), UINT{CP_UTF8});
  char word[] = "ÄRGER Ж Σ";
  // The length is in bytes, and the small letters here take as many as the capitals, so the text
  // can change in place.
  CharLowerBuff(word, lstrlen(word));
  EXPECT_STREQ(word, "ärger ж σ");
  EXPECT_EQ(lstrcmpi("STRAßE Ö", "straße ö"), 0);
  EXPECT_LT(lstrcmpi("a", "B"), 0);

  char16_t wide[8];
  // One unit each for € and 5, two for the emoji and one for the end make 5.
  EXPECT_EQ(MultiByteToWideChar(CP_ACP, 0, "€5😀", -1, wide, 8), 5);
  EXPECT_EQ(std::u16string(wide), u"€5😀");
  EXPECT_EQ(MultiByteToWideChar(CP_ACP, 0, "caf\xE9", -1, wide, 8), 5);
  EXPECT_EQ(std::u16string(wide), u"café") << "no UTF-8, so the older code page";
  EXPECT_EQ(MultiByteToWideChar(CP_ACP, MB_ERR_INVALID_CHARS, "caf\xE9", -1, wide, 8), 0);
  EXPECT_EQ(GetLastError(), ERROR_NO_UNICODE_TRANSLATION);
  char text[16];
  EXPECT_EQ(WideCharToMultiByte(CP_ACP, 0, u"€Ж😀", -1, text, 16, nullptr, nullptr), 10);
  EXPECT_STREQ(text, "€Ж😀");
  BOOL lost = FALSE;
  // The emoji is two units in UTF-16 but one character, so it gets a single replacement: €, blank,
  // two underscores and the end make 5.
  EXPECT_EQ(WideCharToMultiByte(1252, 0, u"€ Ж😀", -1, text, 16, "_", &lost), 5);
  EXPECT_STREQ(text, "\x80 __");
  EXPECT_TRUE(lost);
}

TEST(System, ErrorsHaveTexts) {
  char text[100];
  // An HRESULT that wraps a Windows error finds the text of that error, here number 5. A text that
  // doesn't fit is refused, not cut.
  EXPECT_EQ(FormatMessage(FORMAT_MESSAGE_FROM_SYSTEM, nullptr, 0x80070005, 0, text, 100, nullptr),
            19u);
  EXPECT_STREQ(text, "Access is denied.\r\n");
  EXPECT_EQ(FormatMessage(FORMAT_MESSAGE_FROM_SYSTEM, nullptr, 5, 0, text, 5, nullptr), 0u);
  EXPECT_EQ(FormatMessage(FORMAT_MESSAGE_FROM_SYSTEM, nullptr, 77777, 0, text, 100, nullptr), 0u);
}

TEST(System, MulDivRoundsAndRefuses) {
  // Halves are rounded away from zero: 2.5 gives 3 and -2.5 gives -3. The product may exceed 32
  // bits on the way, but a result that does, like a division by zero, gives -1.
  EXPECT_EQ(MulDiv(5, 1, 2), 3);
  EXPECT_EQ(MulDiv(-5, 1, 2), -3);
  EXPECT_EQ(MulDiv(100000, 100000, 200000), 50000);
  EXPECT_EQ(MulDiv(1, 1, 0), -1);
  EXPECT_EQ(MulDiv(0x7FFFFFFF, 4, 2), -1);
}

// What starts anew after an update is told where the desktop lies.
TEST(Session, ThePersonsDesktopIsHisWhetherItIsNamedOrNot) {
  const std::string before = getenv("QUORVANTA_DESKTOP");
  const std::string usual = platform::hostData("quorvanta/desktop");
  platform::setHostVariable("QUORVANTA_DESKTOP", usual);
  EXPECT_TRUE(platform::isPersonsDesktop());
  platform::setHostVariable("QUORVANTA_DESKTOP", usual + "-of-a-test");
  EXPECT_FALSE(platform::isPersonsDesktop());
  platform::setHostVariable("QUORVANTA_DESKTOP", before);
}

}  // namespace

TEST(GivenUpSystem, GoesWithItsLastApplicationAndLeavesTheFilesOfThePerson) {
  const std::string library = "C:\\Windows\\System32\\layer.so", letter = "C:\\letter.txt",
                    game = "C:\\Program Files\\game.exe",
                    key = platform::sessionFile("secrets.key");
  for (const std::string& file : {library, letter, game}) writeText(file, "x");
  platform::replaceHostFile(key, "x", 0600);
  const std::filesystem::path pages = platform::hostData("Quorvanta");
  std::filesystem::create_directories(pages / "QtWebEngine/ann@isp.example");
  // Tries the removal and then counts what is left of the library and the key: 2 is both, 0 is
  // neither.
  const auto remains = [&] {
    platform::removeGivenUpSystem();
    return exists(library) + std::filesystem::exists(key);
  };
  EXPECT_EQ(remains(), 2) << "nobody gave it up";
  platform::giveUpSystem();
  EXPECT_EQ(remains(), 2) << "another application needs it";
  // The attempt made while the game was there has cancelled the giving up, so deleting the game
  // now changes nothing until the system is given up again.
  DeleteFile(game.c_str());
  EXPECT_EQ(remains(), 2) << "and keeps it";
  platform::giveUpSystem();
  platform::keepSystem();
  EXPECT_EQ(remains(), 2) << "one came on another drive";
  platform::giveUpSystem();
  EXPECT_EQ(remains(), 0);
  EXPECT_FALSE(std::filesystem::exists(pages));
  EXPECT_TRUE(exists(letter));
}
