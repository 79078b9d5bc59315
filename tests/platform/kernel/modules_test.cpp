/*
 * Loads, searches and frees small test libraries through the Windows module calls, then does the
 * same with system libraries that are registered as tables. Exports are reached by name or number
 * through a helper that gives them a type. Loads are counted, so a library stays until each
 * LoadLibrary has its FreeLibrary, and several tests count on that. An object made by a library is
 * let go before the library's last FreeLibrary.
 */
#include "platform/kernel/modules/modules.h"

#include <gmock/gmock.h>

#include <fstream>

#include "platform/kernel/kernel.h"
#include "tests/platform/modules/colour.h"

using namespace platform;
using testing::EndsWith;

namespace {

// Function must be the export's true signature, as the cast checks nothing. A missing export gives
// a null pointer, so call the result at once only where the export is known to exist.
template <class Function>
Function* find(HMODULE module, LPCSTR nameOrNumber) {
  return reinterpret_cast<Function*>(GetProcAddress(module, nameOrNumber));
}

// Export number 1 makes the object in each library used here, and the caller owns the result.
std::unique_ptr<AnyColour> makeColour(HMODULE module) {
  return std::unique_ptr<AnyColour>(find<AnyColour*()>(module, MAKEINTRESOURCE(1))());
}

// A null module means the running program. The buffer starts empty, so a failed call gives an
// empty string.
std::string fileNameOf(HMODULE module) {
  char path[MAX_PATH] = "";
  GetModuleFileName(module, path, MAX_PATH);
  return path;
}

std::string readText(const std::string& path) {
  std::ifstream in(hostPath(path));
  return {std::istreambuf_iterator<char>(in), {}};
}

std::size_t residentKilobytes() {
  std::ifstream in("/proc/self/status");
  // "VmRSS:" has six characters; stoul skips the blanks after it and stops before the unit.
  // Without such a line the result is 0.
  for (std::string line; std::getline(in, line);)
    if (line.starts_with("VmRSS:")) return std::stoul(line.substr(6));
  return 0;
}

}  // namespace

TEST(Modules, AreFoundBesideTheProgramInAnyLetterCase) {
  const HMODULE module = LoadLibrary("TEST-Paint");
  ASSERT_TRUE(module) << GetLastError();
  const std::string path = fileNameOf(module);
  EXPECT_THAT(path, EndsWith("\\test-paint.dll"));
  EXPECT_TRUE(path.starts_with("C:\\Program Files\\")) << path;
  EXPECT_EQ(module, GetModuleHandle("test-paint.DLL"));
  // Loading by the full path gives the same handle and raises the count to two. The first
  // FreeLibrary therefore leaves the library usable, and only the second one removes it.
  EXPECT_EQ(module, LoadLibrary(path.c_str()));
  EXPECT_TRUE(FreeLibrary(module));
  EXPECT_EQ("paint", makeColour(module)->name());
  EXPECT_EQ(module, find<HMODULE()>(module, "ModuleAtFirst")());
  // The file of a loaded library can't be deleted.
  EXPECT_FALSE(DeleteFile(path.c_str()));
  EXPECT_TRUE(FreeLibrary(module));
  EXPECT_FALSE(GetModuleHandle("test-paint.dll"));
  EXPECT_FALSE(FreeLibrary(module));
}

TEST(Modules, WithClassesOfOneNameDoNotMix) {
  const HMODULE paint = LoadLibrary("test-paint.dll"), print = LoadLibrary("test-print.dll");
  ASSERT_TRUE(paint && print);
  // Both objects live at once, so a class taken from the wrong library would show in the names.
  const auto first = makeColour(paint), second = makeColour(print);
  EXPECT_EQ("paint", first->name());
  EXPECT_EQ("print ###", second->name());
  EXPECT_STREQ("paint", find<const char*()>(paint, "NameOfColour")());
  EXPECT_STREQ("print", find<const char*()>(print, MAKEINTRESOURCE(3))());
}

TEST(Modules, OfferOnlyTheirOwnExports) {
  const HMODULE print = LoadLibrary("test-print.dll");
  EXPECT_EQ(40, find<int()>(print, "UseInk")());
  EXPECT_FALSE(GetProcAddress(print, "InkLevel"));  // of a library that it uses
  EXPECT_EQ(ERROR_PROC_NOT_FOUND, GetLastError());
  // Names of exports must match in case, unlike names of modules.
  EXPECT_FALSE(GetProcAddress(print, "useink"));
  // Numbers may have gaps: this library answers to 1 and 3, but not to 2.
  EXPECT_FALSE(GetProcAddress(print, MAKEINTRESOURCE(2)));
  // Nothing here loads test-ink.dll by name; it came in with the library that uses it.
  EXPECT_TRUE(GetProcAddress(GetModuleHandle("test-ink.dll"), "InkLevel"));
}

TEST(Modules, ThrowToTheirCallers) {
  const HMODULE paint = LoadLibrary("test-paint.dll");
  // The handler catches only if the type thrown inside the library is the same BadColour that this
  // program knows.
  try {
    find<void()>(paint, "Refuse")();
    FAIL() << "nothing was thrown";
  } catch (const BadColour& bad) {
    EXPECT_EQ("paint has run out", bad.reason);
  }
}

TEST(Modules, AttachAndDetachWithEachLoad) {
  // Static, because the callback is not taken back here and may still count after the test has
  // returned.
  static int gone;
  onModuleGone([](HMODULE) { ++gone; });
  for (int round = 0; round < 2; ++round) {
    const HMODULE module = LoadLibrary("test-paint.dll");
    // A second load only raises the count. Each round thus attaches and detaches once, which makes
    // four words in the log and two calls of the callback after two rounds.
    LoadLibrary("test-paint.dll");
    // Each load finds the module's statics as new.
    EXPECT_EQ(1000, find<int()>(module, "CountAttached")());
    makeColour(module);
    FreeLibrary(module);
    FreeLibrary(module);
  }
  EXPECT_EQ("attach detach attach detach ", readText("C:\\paint.log"));
  EXPECT_EQ(2, gone);
}

TEST(Modules, AThousandLoadsLeaveNothingBehind) {
  SetEnvironmentVariable("PAINT_QUIET", "1");
  const auto load = [] {
    const HMODULE module = LoadLibrary("test-paint.dll");
    ASSERT_TRUE(module);
    EXPECT_EQ(1000, find<int()>(module, "CountAttached")());
    const HRSRC place = FindResource(module, MAKEINTRESOURCE(301), RT_BITMAP);
    const HGLOBAL picture = LoadResource(module, place);
    EXPECT_TRUE(LockResource(picture));
    std::string text;
    EXPECT_TRUE(loadResourceString(module, 300, text));
    EXPECT_TRUE(FreeLibrary(module));
    // Once the library is gone, its handle and the resource loaded from it must give null, not
    // memory that is no longer there.
    EXPECT_FALSE(FindResource(module, MAKEINTRESOURCE(301), RT_BITMAP));
    EXPECT_FALSE(LockResource(picture));
  };
  // The first hundred rounds let one-time allocations happen before the measurement. The thousand
  // that follow may add less than 400 kB, so even a leak of half a kilobyte per load would fail.
  for (int round = 0; round < 100; ++round) load();
  const std::size_t before = residentKilobytes();
  for (int round = 0; round < 1000; ++round) load();
#if !defined __SANITIZE_ADDRESS__ && !defined __SANITIZE_THREAD__  // they keep records of their own
  EXPECT_LT(residentKilobytes(), before + 400);
#else
  static_cast<void>(before);
#endif
}

TEST(Modules, MayRefuseToBeLoaded) {
  EXPECT_FALSE(LoadLibrary("test-refuser.dll"));
  EXPECT_EQ(ERROR_DLL_INIT_FAILED, GetLastError());
  // A library that refuses must not stay listed as loaded.
  EXPECT_FALSE(GetModuleHandle("test-refuser.dll"));
}

TEST(Modules, FailWithTheReason) {
  std::ofstream(hostPath("C:\\letter.dll")) << "Dear Sir";
  // The second name is a full path, so the test-paint.dll beside the program must not be taken in
  // its place.
  const struct {
    const char* name;
    DWORD error;
  } cases[] = {{"C:\\letter.dll", ERROR_BAD_EXE_FORMAT},
               {"C:\\Nowhere\\test-paint.dll", ERROR_MOD_NOT_FOUND},
               {"missing.dll", ERROR_MOD_NOT_FOUND},
               {"", ERROR_MOD_NOT_FOUND}};
  for (const auto& [name, error] : cases) {
    EXPECT_FALSE(LoadLibrary(name));
    EXPECT_EQ(error, GetLastError()) << name;
  }
}

// As a broken download or a full disk leaves them.
TEST(Modules, CutOffOnesAreRefusedAndHarmNobody) {
  const HMODULE whole = LoadLibrary("test-paint.dll");
  const std::string content = readText(fileNameOf(whole));
  // Keeps the cuts distinct and in rising order: a quarter of 10,000 bytes is still far above the
  // fixed 20 and 100.
  ASSERT_GT(content.size(), 10'000u);
  for (const std::size_t size : {std::size_t{20}, std::size_t{100}, content.size() / 4,
                                 content.size() / 2, content.size() * 3 / 4, content.size() - 1}) {
    for (const char* const name : {"C:\\cut.dll", "C:\\cut.exe"}) {
      // The temporary stream closes at the end of the statement, so the file is complete before it
      // is loaded.
      std::ofstream(hostPath(name), std::ios::binary) << content.substr(0, size);
    }
    EXPECT_FALSE(LoadLibrary("C:\\cut.dll")) << size;
    EXPECT_EQ(GetLastError(), ERROR_BAD_EXE_FORMAT) << size;
    EXPECT_FALSE(CreateProcess("C:\\cut.exe", nullptr, nullptr, nullptr, FALSE, 0, nullptr, nullptr,
                               nullptr, nullptr));
    EXPECT_EQ(GetLastError(), ERROR_BAD_EXE_FORMAT) << size;
  }
}

TEST(SystemLibraries, AreTablesThatATestCanTakeAway) {
  const HMODULE kernel = LoadLibrary("kernel32");
  ASSERT_TRUE(kernel);
  EXPECT_EQ(kernel, GetModuleHandle("KERNEL32.DLL"));
  using Snapshot = HANDLE(DWORD, DWORD);
  const HANDLE snapshot = find<Snapshot>(kernel, "CreateToolhelp32Snapshot")(TH32CS_SNAPMODULE, 0);
  MODULEENTRY32 entry{};
  // Module32First needs the size filled in beforehand. The first entry is the program itself,
  // whose path a null module also gives.
  entry.dwSize = sizeof entry;
  ASSERT_TRUE(Module32First(snapshot, &entry));
  EXPECT_EQ(fileNameOf(nullptr), entry.szExePath);
  EXPECT_TRUE(GetProcAddress(kernel, "MoveFileExA"));
  setSystemFunctionAbsent("KERNEL32", "Module32First", true);
  EXPECT_FALSE(GetProcAddress(kernel, "Module32First"));
  EXPECT_TRUE(GetProcAddress(kernel, "Module32Next"));
  // The new library has one export, which can be found by its number 4.
  registerSystemLibrary("ARDIAG32", {systemExport("Measure", GetCurrentProcessId, 4)});
  EXPECT_TRUE(GetProcAddress(LoadLibrary("ardiag32.dll"), MAKEINTRESOURCE(4)));
  static constexpr SystemMessage messages[] = {{12007, "The server name could not be resolved"}};
  registerSystemMessages("ARDIAG32", messages);
  // With both flags the module's own messages come first. 12007 is in the table above; 5 is not,
  // so its text comes from the system. The line end in the first result is added to the registered
  // text.
  constexpr DWORD sources = FORMAT_MESSAGE_FROM_HMODULE | FORMAT_MESSAGE_FROM_SYSTEM;
  char text[100] = "";
  FormatMessage(sources, GetModuleHandle("ARDIAG32.DLL"), 12007, 0, text, sizeof text, nullptr);
  EXPECT_STREQ("The server name could not be resolved\r\n", text);
  FormatMessage(sources, GetModuleHandle("ARDIAG32.DLL"), 5, 0, text, sizeof text, nullptr);
  EXPECT_STREQ("Access is denied.\r\n", text);
  // Taking the library away also blocks its full path in the system folder.
  setSystemLibraryAbsent("ARDIAG32", true);
  EXPECT_FALSE(LoadLibrary("C:\\WINDOWS\\SYSTEM32\\ardiag32.dll"));
}
