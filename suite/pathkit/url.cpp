#include "suite/pathkit/url.h"

#include "platform/kernel/kernel.h"
#include "platform/kernel/letters.h"
#include "suite/pathkit/path_parser.h"
#include "suite/pathkit/text_buffer.h"

using pathkit::viewOf;
using platform::equalIgnoringCase;

namespace {

constexpr char shortcutSection[] = "InternetShortcut";
constexpr DWORD longestAddress = 4096;
constexpr std::string_view http = "http://", https = "https://", ftp = "ftp://";
constexpr std::string_view mailTo = "mailto:";

bool startsWith(std::string_view text, std::string_view beginning) {
  return equalIgnoringCase(text.substr(0, beginning.size()), beginning);
}

bool containsAny(const char* text, std::initializer_list<std::string_view> parts) {
  const std::string lower = platform::lowerCase(viewOf(text));
  return std::any_of(parts.begin(), parts.end(),
                     [&](std::string_view part) { return lower.find(part) != std::string::npos; });
}

// Where the host begins; 0 for anything but a web address.
std::size_t hostOf(std::string_view url) {
  for (const std::string_view scheme : {http, https}) {
    if (startsWith(url, scheme)) return scheme.size();
  }
  return 0;
}

bool isLocalPath(std::string_view text) {
  return text.starts_with("\\\\") || (text.size() >= 2 && IsCharAlpha(text[0]) && text[1] == ':');
}

// "example.org:8080/index.html"
bool looksLikeHost(std::string_view text) {
  if (text.size() < 4) return false;
  std::string_view host = text.substr(0, text.find_first_of("/?#"));
  const std::size_t colon = host.find(':');
  if (colon != std::string_view::npos) {
    const std::string_view port = host.substr(colon + 1);
    if (port.empty() || port.find_first_not_of("0123456789") != std::string_view::npos)
      return false;
    host = host.substr(0, colon);
  }
  return !host.empty() && std::all_of(host.begin(), host.end(), [](char character) {
    return IsCharAlphaNumeric(character) || character == '.' || character == '-' ||
           character == '_';
  });
}

std::string_view schemeFor(std::string_view typed) {
  if (hostOf(typed) || startsWith(typed, ftp) || isLocalPath(typed)) return {};
  if (startsWith(typed, "ftp.")) return ftp;
  return startsWith(typed, "www.") || looksLikeHost(typed) ? http : std::string_view();
}

// What counts when two addresses are compared.
std::string_view coreOf(std::string_view url) {
  if (startsWith(url, http)) url.remove_prefix(http.size());
  if (url.ends_with('/')) url.remove_suffix(1);
  return url;
}

// "/eml:C:\\Kept.eml" and "/attach C:\\rose.jpg" are for another component.
bool isSwitch(std::string_view text) {
  const std::size_t end = text.find_first_of(" :");
  return text.starts_with('/') && end != std::string_view::npos && end > 1 &&
         std::ranges::all_of(text.substr(1, end - 1),
                             [](char letter) { return IsCharAlpha(letter); });
}

bool isPage(std::string_view extension) {
  for (const char* const page : {".htm", ".html", ".shtml"}) {
    if (equalIgnoringCase(extension, page)) return true;
  }
  return startsWith(extension, ".asp") || startsWith(extension, ".jsp");
}

}  // namespace

CURL::CURL(const char* path) : m_strPath(path) {
  CString extension;
  CPathParser::GetExt(m_strPath, extension);
  if (extension.IsEmpty()) m_strPath += ".url";
}

CString CURL::GetURL() {
  char url[longestAddress] = "";
  if (!GetPrivateProfileString(shortcutSection, "URL", "", url, sizeof url, m_strPath)) {
    GetPrivateProfileString("Channel", "CDFURL", "", url, sizeof url, m_strPath);
  }
  return url;
}

BOOL CURL::CreateURLFile(const char* url, DWORD) {
  CString line = url;
  // They would add lines of their own to the file.
  line.Remove('\r');
  line.Remove('\n');
  return WritePrivateProfileString(shortcutSection, "URL", line, m_strPath);
}

BOOL CURL::IsMailTo(const char* text) { return containsAny(text, {mailTo}); }

BOOL CURL::IsHttp(const char* text) { return containsAny(text, {http, https}); }

BOOL CURL::IsBrowserDocument(const char* text) {
  // Letters to recommend a page bring its address.
  const std::string_view address = viewOf(text);
  return !isSwitch(address) && !startsWith(address, mailTo) &&
         containsAny(text, {http, https, ftp, ".htm", ".gif", ".jpg", ".jpeg"});
}

BOOL CURL::IsBrambleDocument(const char* text) { return IsBrowserDocument(text) || IsMailTo(text); }

BOOL CURL::IsSameURL(const char* a, const char* b) {
  return equalIgnoringCase(coreOf(viewOf(a)), coreOf(viewOf(b)));
}

void CURL::MakeURL(const char* text, CString& out) {
  const std::string_view typed = viewOf(text);
  out = CString(std::string(schemeFor(typed)).append(typed));
}

char* CURL::ExtractMailAddress(char* buffer) {
  if (!buffer) return nullptr;
  std::string_view address = buffer;
  while (startsWith(address, mailTo)) address.remove_prefix(mailTo.size());
  const std::size_t end = address.find_first_of("?#");
  if (end != 0) address = address.substr(0, end);
  std::memmove(buffer, address.data(), address.size());
  buffer[address.size()] = '\0';
  return buffer;
}

char* CURL::GetURLRoot(char* url) {
  const std::size_t host = hostOf(viewOf(url));
  if (char* const path = host ? std::strchr(url + host, '/') : nullptr) *path = '\0';
  return url;
}

char* CURL::GetURLDirectory(char* url) {
  const std::size_t host = hostOf(viewOf(url));
  char* const file = host ? std::strrchr(url + host, '/') : nullptr;
  const char* const extension = file ? std::strchr(file, '.') : nullptr;
  if (extension && isPage(extension)) *file = '\0';
  return url;
}
