// The computer and its Windows: version, names, memory, processor.
#include <pwd.h>
#include <stdlib.h>
#include <sys/sysinfo.h>
#include <unistd.h>

#include <climits>

#include "platform/kernel/characters.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

struct Release {
  WindowsVersion version;
  std::string_view name;  // as the settings spell it
  DWORD major;
  DWORD minor;
  DWORD build;  // on 95, 98 and ME with the version in its upper half
  DWORD platform;
  const char* servicePack;
};
constexpr Release releases[] = {
    {WindowsVersion::Windows95, "95", 4, 0, 0x040003B6, VER_PLATFORM_WIN32_WINDOWS, ""},
    {WindowsVersion::Windows98, "98", 4, 10, 0x040A07CE, VER_PLATFORM_WIN32_WINDOWS, ""},
    {WindowsVersion::WindowsMe, "ME", 4, 90, 0x045A0BB8, VER_PLATFORM_WIN32_WINDOWS, ""},
    {WindowsVersion::Nt4, "NT4", 4, 0, 1381, VER_PLATFORM_WIN32_NT, "Service Pack 6"},
    {WindowsVersion::Windows2000, "2000", 5, 0, 2195, VER_PLATFORM_WIN32_NT, "Service Pack 4"},
};

const Release& releaseOf(WindowsVersion version) {
  return releases[static_cast<std::size_t>(version)];
}

const Release* releaseNamed(std::string_view name) {
  for (const Release& release : releases)
    if (equalIgnoringCase(release.name, name)) return &release;
  return nullptr;
}

const Release& currentRelease() {
  char chosen[16] = "";
  GetEnvironmentVariable("QUORVANTA_WINDOWS", chosen, sizeof chosen);
  const Release* release = releaseNamed(chosen);
  if (!release) release = releaseNamed(desktopSetting("Windows"));
  return release ? *release : releaseOf(WindowsVersion::Windows2000);
}

// The name calls want room for the closing zero too.
bool deliverName(const std::string& name, LPSTR buffer, LPDWORD size, DWORD lengthToReport) {
  const DWORD needed = static_cast<DWORD>(name.size()) + 1;
  const bool fits = buffer && *size >= needed;
  if (fits) std::memcpy(buffer, name.c_str(), needed);
  *size = fits ? lengthToReport : needed;
  if (!fits) SetLastError(ERROR_INSUFFICIENT_BUFFER);
  return fits;
}

}  // namespace

void setWindowsVersion(WindowsVersion version) {
  SetEnvironmentVariable("QUORVANTA_WINDOWS", std::string(releaseOf(version).name).c_str());
}

void setDesktopWindowsVersion(WindowsVersion version) {
  setDesktopSetting("Windows", std::string(releaseOf(version).name));
}

WindowsVersion windowsVersion() { return currentRelease().version; }

}  // namespace platform

using namespace platform;

BOOL GetVersionEx(LPOSVERSIONINFO information) {
  if (!information || information->dwOSVersionInfoSize < sizeof(OSVERSIONINFO)) {
    SetLastError(ERROR_INSUFFICIENT_BUFFER);
    return FALSE;
  }
  const Release& release = currentRelease();
  information->dwMajorVersion = release.major;
  information->dwMinorVersion = release.minor;
  information->dwBuildNumber = release.build;
  information->dwPlatformId = release.platform;
  lstrcpyn(information->szCSDVersion, release.servicePack, sizeof information->szCSDVersion);
  return TRUE;
}

BOOL GetComputerName(LPSTR buffer, LPDWORD size) {
  std::string name = desktopSetting("ComputerName");
  if (name.empty()) {
    char host[HOST_NAME_MAX + 1] = "";
    gethostname(host, sizeof host - 1);
    name = upperCase(std::string_view(host).substr(0, std::string_view(host).find('.')));
  }
  name = cutToSize(name, MAX_COMPUTERNAME_LENGTH);
  return deliverName(name, buffer, size, static_cast<DWORD>(name.size()));
}

BOOL GetUserName(LPSTR buffer, LPDWORD size) {
  std::string name = desktopSetting("UserName");
  if (name.empty()) {
    const passwd* user = getpwuid(geteuid());
    name = user ? std::string(user->pw_name) : std::to_string(geteuid());
  }
  return deliverName(name, buffer, size, static_cast<DWORD>(name.size()) + 1);
}

void GlobalMemoryStatus(LPMEMORYSTATUS status) {
  // Callers add to these numbers and show them with a sign.
  constexpr std::uint64_t largest = 0x7FFFFFFF;
  struct sysinfo memory {};
  sysinfo(&memory);
  const auto bytes = [&](std::uint64_t units) {
    return static_cast<DWORD>(std::min(units * memory.mem_unit, largest));
  };
  status->dwLength = sizeof *status;
  status->dwMemoryLoad =
      memory.totalram ? static_cast<DWORD>(100 - memory.freeram * 100 / memory.totalram) : 0;
  status->dwTotalPhys = bytes(memory.totalram);
  status->dwAvailPhys = bytes(memory.freeram);
  status->dwTotalPageFile = bytes(memory.totalram + memory.totalswap);
  status->dwAvailPageFile = bytes(memory.freeram + memory.freeswap);
  status->dwTotalVirtual = largest;
  status->dwAvailVirtual = largest;
}
