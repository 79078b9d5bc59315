// What browsers keep for the suite: the cookies of the web mail, and Netscape's list of components.
#include "platform/kernel/files/files.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/internet/browsers.h"
#include "suite/basekit/internet/cookie_file.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/registry/subkeys.h"

using namespace basekit;

namespace {

constexpr LPCSTR cookies[] = {"PSP20", "PSP30", "QVAMAIL"};
constexpr char netscapeUsersKey[] = "SOFTWARE\\Netscape\\Netscape Navigator\\Users";
constexpr char netscape6Key[] = "SOFTWARE\\Netscape\\Netscape 6";

void removeFromSystem() {
  using SetCookie = BOOL(LPCSTR address, LPCSTR name, LPCSTR data);
  const CString address = getWebMailAddress();
  const BoundLibrary internet("WININET.DLL");
  SetCookie* setCookie;
  if (address.IsEmpty() || !internet.find("InternetSetCookieA", setCookie)) return;
  for (const LPCSTR cookie : cookies) {
    // With the path that they were written with; another one would miss them.
    setCookie(address, cookie, "; expires=Sat, 01-Jan-2000 00:00:00 GMT; path=/");
  }
}

bool isOurs(const CString& line) {
  CString name;
  return line[0] != '#' && AfxExtractSubString(name, line, 5, '\t') &&
         std::any_of(std::begin(cookies), std::end(cookies),
                     [&](LPCSTR cookie) { return name == cookie; });
}

void removeFromFile(const CString& path) {
  if (!FileExists(path)) return;
  try {
    const CString content = readFileContent(path);
    const CString kept = withoutCookies(content, isOurs);
    if (kept != content) RewriteFile(path, kept);
  } catch (CFileException* exception) {
    exception->Delete();  // a browser that runs keeps its cookies
  }
}

}  // namespace

CString getWebMailAddress() {
  return readText(HKEY_LOCAL_MACHINE, versionKey, "WebMailURL", CRegistry::permissionRead);
}

void getNetscapeCookieFiles(CStringArray& files) {
  for (const CString& user : subkeysOf(HKEY_LOCAL_MACHINE, netscapeUsersKey)) {
    CString folder = readText(HKEY_LOCAL_MACHINE, CString(netscapeUsersKey) + "\\" + user,
                              "DirRoot", CRegistry::permissionRead);
    QvaPathAppend(folder, "cookies.txt");
    if (!folder.IsEmpty()) files.Add(folder);
  }
}

void RemoveQvaMailCookies() {
  removeFromSystem();
  CStringArray files;
  getNetscapeCookieFiles(files);
  for (int i = 0; i < files.GetSize(); ++i) removeFromFile(files.GetAt(i));
}

void DeleteNS6ComponentDotReg() {
  const CString version =
      readText(HKEY_LOCAL_MACHINE, netscape6Key, "CurrentVersion", CRegistry::permissionRead);
  if (version.IsEmpty()) return;
  const CString folder =
      readText(HKEY_LOCAL_MACHINE, CString(netscape6Key) + "\\" + version + "\\Main",
               "Install Directory", CRegistry::permissionRead);
  if (!folder.IsEmpty()) DeleteFile(folder + "component.reg");
}
