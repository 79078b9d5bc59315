/*
 * Packs facts about the computer, the window and the browser into an array of words and writes
 * them as text for a request header or the user agent string. The constructor and Refresh fill the
 * words read from the system, and SetViewSize fills the one for the page area. The texts are built
 * from the words as they stand at the call, so whoever sends one must have reported the latest
 * changes first.
 */
#include "suite/webpane/view/client_description.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/basekit/suite_version.h"
#include "suite/connclient/connclient.h"
#include "suite/pathkit/pathkit.h"
#include "suite/webpane/browser_component.h"

namespace {

constexpr char marker[] = "QVABR50";
// As servers know it: major, minor and build in one number.
DWORD browserVersion() {
  unsigned major = 5, minor = 0, build = 0;
  // A partly read version keeps the major number it found, or 5, and drops the rest. With
  // "5.2.300" the result is 0x0502012C.
  if (std::sscanf(suiteVersion, "%u.%u.%u", &major, &minor, &build) != 3) minor = build = 0;
  return (minor | major << 8) << 16 | build;
}

DWORD connectionKind() {
  constexpr DWORD dialUpOrNone = 0, network = 5;
  return CConnectionHelper::IsConnectedToNetwork(FALSE) &&
                 !CConnectionHelper::IsDialupConnection(FALSE)
             ? network
             : dialUpOrNone;
}

DWORD fontSize() {
  const DWORD size = BrowserSettings().GetFontSize();
  return size >= 1 && size <= 3 ? size : 2;
}

DWORD colorDepth() {
  const HDC screen = GetDC(nullptr);
  const int bits = screen ? GetDeviceCaps(screen, BITSPIXEL) : 8;
  if (screen) ReleaseDC(nullptr, screen);
  return static_cast<DWORD>(bits);
}

DWORD sizeWord(int width, int height) {
  // The masks keep a negative or oversized height out of the width's half. 1024 by 768 gives
  // 0x04000300.
  return static_cast<DWORD>(width & 0xFFFF) << 16 | static_cast<DWORD>(height & 0xFFFF);
}

// The system's own, with the Windows family in place of a general name.
CString systemUserAgent() {
  CString agent = basekit::readText(
      HKEY_CURRENT_USER, "Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings",
      "User Agent", CRegistry::permissionRead);
  OSVERSIONINFO system{};
  system.dwOSVersionInfoSize = sizeof system;
  if (!GetVersionEx(&system)) return agent;
  const char* family = nullptr;
  if (system.dwPlatformId == VER_PLATFORM_WIN32_WINDOWS)
    family = system.dwMinorVersion == 0 ? "Windows 95" : "Windows 98";
  if (system.dwPlatformId == VER_PLATFORM_WIN32_NT) family = "Windows NT";
  if (family) agent.Replace("Win32", family);
  return agent;
}

}  // namespace

CPSPHeader::CPSPHeader() { Refresh(); }

void CPSPHeader::Refresh() {
  constexpr DWORD layout = 1;
  // The fields share one word, so none may outgrow its bits. Network 5, layout 1, font size 2 and
  // 32 bits of colour give 0x8115.
  m_words[0] = connectionKind() | layout << 4 | fontSize() << 7 | colorDepth() << 10;
  m_words[1] = sizeWord(GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN));
  m_words[4] = browserVersion();
}

void CPSPHeader::SetViewSize(int width, int height) { m_words[2] = sizeWord(width, height); }

CString CPSPHeader::GetText() const {
  CString text;
  for (const DWORD word : m_words) text.AppendFormat("%08x", word);
  return text;
}

CString CPSPHeader::BuildClientHeader() const { return CString(marker) + ": " + GetText() + "\r"; }

CString CPSPHeader::BuildUserAgent() const {
  return systemUserAgent() + "::" + marker + "::" + GetText();
}
