// Stands in for the setup program: copies the programs and libraries of its own folder to the
// user's drive C: and registers them there. May run again after every build; what the user has set
// stays. Prints the new folder and, in a second line, the name of the account that is used.
//   installed
#include <unistd.h>

#include <cstdio>
#include <filesystem>

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/installdata/installdata.h"
#include "suite/profilestore/profilestore.h"

namespace {

constexpr char suiteName[] = "Quorvanta5";
constexpr char programsFolder[] = "C:\\Program Files\\Quorvanta";

struct Registration {
  LPCSTR library;
  LPCSTR function;
};
constexpr Registration registrations[] = {
    {"velt.dll", "DllRegisterServer"},          {"itemstore.dll", "DllRegisterServer"},
    {"netscapemarks.dll", "DllRegisterServer"}, {"iemarks.dll", "DllRegisterServer"},
    {"ownmarks.dll", "DllRegisterServer"},      {"netscapecards.dll", "DllRegisterServer"},
    {"wabcards.dll", "DllRegisterServer"},      {"owncards.dll", "DllRegisterServer"},
    {"aolmarks.dll", "DllRegisterServer"},      {"aolcards.dll", "DllRegisterServer"},
    {"expressmail.dll", "DllRegisterServer"},   {"mailsender.dll", "DllRegisterServer"},
    {"webprefs.dll", "RegisterCfgComponent"},   {"postprefs.dll", "RegisterCfgComponent"},
    {"siteprefs.dll", "RegisterCfgComponent"},  {"webpane.dll", "RegisterDocComponent"},
    {"postview.dll", "RegisterDocComponent"},   {"sitedrop.dll", "RegisterDocComponent"}};

bool registerLibrary(const CString& folder, const Registration& registration) {
  const CString path = folder + "\\" + registration.library;
  if (!FileExists(path)) return true;  // not a part of this build
  const BoundLibrary library(path.GetString());
  int (*enter)() = nullptr;
  if (!library.find(registration.function, enter)) return false;
  const int result = enter();
  return CString(registration.function) == "DllRegisterServer" ? result >= 0 : result != 0;
}

// Those that are newer, with what they need beside them. Users' files in the folder stay.
bool copyPrograms(const std::filesystem::path& source) {
  using enum std::filesystem::copy_options;
  const std::filesystem::path target = platform::hostPath(programsFolder);
  try {
    std::filesystem::create_directories(target);
    for (const auto& entry : std::filesystem::directory_iterator(source)) {
      const std::filesystem::path name = entry.path().filename();
      const std::string kind = name.extension();
      if (kind != ".exe" && kind != ".dll" && kind != ".so" && name != "quorvanta-desktop" &&
          kind != ".tlx" && kind != ".hlp" && kind != ".tip" && name != "FTPSites.dat" &&
          name != "SrvcUrls.txt" && name != "CONVERT.CFG" && name != "AccountSummary.txt" &&
          name != "signup.cfg")
        continue;
      if (exists(target / name) && last_write_time(target / name) >= entry.last_write_time())
        continue;
      remove(target / name);  // an old one may still run
      copy_file(entry, target / name);
    }
    if (exists(source / "media")) copy(source / "media", target / "media", update_existing);
  } catch (const std::filesystem::filesystem_error& error) {
    std::fprintf(stderr, "installed: %s\n", error.what());
    return false;
  }
  return true;
}

// Its name tells the programs whether they are installed, its lists what the registration wizard
// does.
bool writeScript(const CString& folder) {
  if (!CopyFile(folder + "\\signup.cfg", folder + "\\SETUP.CFG", FALSE)) return false;
  return CSetupData().SetComponentInstalled(suiteName, TRUE) != 0;
}

bool writeCommands(const CString& folder) {
  const std::pair<LPCSTR, CString> values[] = {
      {"InstallDir", folder},
      {"BrowserClient", '"' + folder + "\\browser.exe\""},
      {"MailClient", '"' + folder + "\\browser.exe\" /o:mailbox"}};
  for (const auto& [name, text] : values)
    if (!basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, name, text)) return false;
  return true;
}

// After these the connection manager dials again, by itself.
bool writeRedialCodes() {
  const std::pair<LPCSTR, DWORD> codes[] = {
      {"Busy", 676}, {"Voice answer", 677}, {"No answer", 678}, {"No carrier", 679}};
  for (const auto& [name, code] : codes)
    if (!basekit::writeValue(HKEY_LOCAL_MACHINE, CString(basekit::dialerKey) + "\\RedialCodes",
                             name, code))
      return false;
  return true;
}

bool fail(const char* what) {
  std::fprintf(stderr, "installed: %s could not be registered\n", what);
  return false;
}

bool registerAll(const CString& folder) {
  if (!writeCommands(folder) || !writeRedialCodes() || !writeScript(folder))
    return fail("the suite");
  DWORD result = 1;
  if (!CreateOHProcess(folder + "\\dialhub.exe", "/RegServer", TRUE, &result) || result != 0)
    return fail("dialhub.exe");
  for (const Registration& registration : registrations)
    if (!registerLibrary(folder, registration)) return fail(registration.library);
  return true;
}

}  // namespace

int main(int, char** argv) {
  CString folder;
  GetModulePath(folder);
  if (folder.CompareNoCase(programsFolder) != 0) {
    if (!copyPrograms(platform::hostPath(folder.GetString()))) return 1;
    execv((platform::hostPath(programsFolder) + "/installed.exe").c_str(), argv);
    return 1;
  }
  if (!registerAll(folder)) return 1;
  std::printf("%s\n%s\n", platform::hostPath(programsFolder).c_str(),
              CProfile::GetDefault().GetString());
  return 0;
}
