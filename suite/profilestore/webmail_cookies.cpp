#include "suite/profilestore/webmail_cookies.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/internet/cookie_file.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/cipherkit/cipherkit.h"
#include "suite/profilestore/profile.h"

namespace {

constexpr char signOnCookie[] = "PSP20";
constexpr char markerCookie[] = "QVAMAIL";
constexpr char shellFoldersKey[] =
    "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders";

struct Cookie {
  CString name;
  CString value;
};

// The account in clear: it only tells whose cookies these are.
CString markerOf(const CProfile& profile) {
  const CString account = profile.GetSTR(CProfile::EmailAddress);
  CString text;
  EncodeBase64(account.GetString(), static_cast<unsigned>(account.GetLength()), text);
  return text;
}

// Account and password, for nobody but the provider.
CString signOnOf(const CProfile& profile) {
  Ccipherkit cipher;
  CString key, text;
  cipher.GetCryptEnableString(key);
  cipher.Encrypt(
      profile.GetSTR(CProfile::EmailAddress) + "\n" + profile.GetSTR(CProfile::PW2, TRUE), text);
  return key + "." + text;
}

bool isAnyUser() {
  char name[UNLEN + 1] = "";
  DWORD size = sizeof name;
  return !GetUserName(name, &size) || !*name || CString(name).CompareNoCase("anyuser") == 0;
}

CString hostOf(const CString& address) {
  const int scheme = address.Find("://");
  return (scheme < 0 ? address : address.Mid(scheme + 3)).SpanExcluding("/:?");
}

// --- The system's store ---

void writeToSystem(const CString& address, const Cookie& cookie, const CTime& expiry) {
  using SetCookie = BOOL(LPCSTR address, LPCSTR name, LPCSTR data);
  const BoundLibrary internet("WININET.DLL");
  SetCookie* setCookie;
  if (!internet.find("InternetSetCookieA", setCookie)) return;
  setCookie(address, cookie.name,
            cookie.value + "; expires=" + expiry.FormatGmt("%a, %d-%b-%Y %H:%M:%S GMT") +
                "; path=/; secure");
}

// All cookies for the address: "name=value; name=value". Nothing without a store.
std::optional<CString> readFromSystem(const CString& address) {
  using GetCookie = BOOL(LPCSTR address, LPCSTR name, LPSTR data, DWORD * size);
  const BoundLibrary internet("WININET.DLL");
  GetCookie* getCookie;
  if (!internet.find("InternetGetCookieA", getCookie)) return std::nullopt;
  DWORD size = 0;
  if (!getCookie(address, nullptr, nullptr, &size) || size == 0) return CString();
  std::vector<char> data(size + 1);
  return getCookie(address, nullptr, data.data(), &size) ? CString(data.data()) : CString();
}

CString valueIn(const CString& cookies, LPCSTR name) {
  CString cookie;
  for (int i = 0; AfxExtractSubString(cookie, cookies, i, ';'); ++i) {
    cookie.Trim();
    const int sign = cookie.Find('=');
    if (sign >= 0 && cookie.Left(sign) == name) return cookie.Mid(sign + 1);
  }
  return CString();
}

// --- Netscape's files ---

bool isLineOf(const CString& line, const CString& host, const CString& name) {
  CString lineHost, lineName;
  return AfxExtractSubString(lineHost, line, 0, '\t') &&
         AfxExtractSubString(lineName, line, 5, '\t') && lineHost.CompareNoCase(host) == 0 &&
         lineName == name;
}

void writeToFile(const CString& path, const CString& host, std::span<const Cookie> cookies,
                 const CTime& expiry) {
  if (!FileExists(path)) return;
  try {
    const CString content = readFileContent(path);
    const CString lineEnd = content.Find("\r\n") >= 0 ? "\r\n" : "\n";
    CString changed = basekit::withoutCookies(content, [&](const CString& line) {
      return std::any_of(cookies.begin(), cookies.end(),
                         [&](const Cookie& cookie) { return isLineOf(line, host, cookie.name); });
    });
    if (!changed.IsEmpty() && changed[changed.GetLength() - 1] != '\n') changed += lineEnd;
    for (const Cookie& cookie : cookies) {
      changed += host + "\tFALSE\t/\tTRUE\t" + CString(std::to_string(expiry.GetTime())) + "\t" +
                 cookie.name + "\t" + cookie.value + lineEnd;
    }
    RewriteFile(path, changed);
  } catch (CFileException* exception) {
    exception->Delete();  // a browser that runs keeps its cookies
  }
}

// --- The profile's own copies ---

void copyCookieFiles(const char* profile, const CString& host) {
  CString source =
      basekit::readText(HKEY_CURRENT_USER, shellFoldersKey, "Cookies", CRegistry::permissionRead);
  CString target = GetProfileDir(profile);
  QvaPathAppend(target, "Cookies");
  if (source.IsEmpty() || !CreateDirectoryPath(target)) return;
  QvaPathAppend(source, "*@" + host + "*");
  CFileFind files;
  for (BOOL more = files.FindFile(source); more;) {
    more = files.FindNextFile();
    CString copy = target;
    // Without it the person signs on to the web mail by hand.
    static_cast<void>(FileCopy(files.GetFilePath(), QvaPathAppend(copy, files.GetFileName())));
  }
}

}  // namespace

void WriteCookies(const char* profile, int force, int copy) {
  const CString address = getWebMailAddress();
  CProfile account;
  if (address.IsEmpty() || account.Load(profile) != 0 ||
      account.GetSTR(CProfile::EmailAddress).IsEmpty() ||
      account.GetSTR(CProfile::PW2, TRUE).IsEmpty()) {
    return;
  }
  if (force || isAnyUser()) RemoveQvaMailCookies();

  const Cookie cookies[] = {{signOnCookie, signOnOf(account)}, {markerCookie, markerOf(account)}};
  const CTime expiry = CTime::GetCurrentTime() + CTimeSpan(365, 0, 0, 0);
  const CString host = hostOf(address);
  for (const Cookie& cookie : cookies) writeToSystem(address, cookie, expiry);
  CStringArray files;
  getNetscapeCookieFiles(files);
  for (const CString& file : files) writeToFile(file, host, cookies, expiry);
  if (copy) copyCookieFiles(profile, host);
}

// Where they can't be kept, nobody should try to write them at each sign-on.
int QvaCookieFound(const char* profile, int ofThisAccount) {
  const CString address = getWebMailAddress();
  const auto cookies = address.IsEmpty() ? std::nullopt : readFromSystem(address);
  if (!cookies) return TRUE;
  const CString marker = valueIn(*cookies, markerCookie);
  if (valueIn(*cookies, signOnCookie).IsEmpty() || marker.IsEmpty()) return FALSE;
  return !ofThisAccount || marker == markerOf(CProfile(profile));
}
