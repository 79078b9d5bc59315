/*
 * Fetches an address into a file, from the net through curl or by copying a local file. Both ways
 * write to a Draft beside the target and move it into place at the end, so a failed download
 * leaves an existing target as it was. localPath chooses the way, and fetchFromNet runs fetch and
 * marks the result as coming from outside. A download for a person borrows the cookies of the
 * current CookieStore and gives back the changes; one for nobody has no cookies and narrower rules
 * on where it may go.
 */
#include "platform/internet/downloads.h"

#include <curl/curl.h>

#include <algorithm>
#include <cstdio>
#include <memory>
#include <mutex>

#include "platform/internet/addresses.h"
#include "platform/internet/cookie_store.h"
#include "platform/internet/known_hosts.h"
#include "platform/internet/near_hosts.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/origin.h"
#include "platform/kernel/letters.h"
#include "platform/registry/registry.h"

using namespace platform;

namespace {

constexpr long patience = 60;  // seconds without a byte

struct CurlEnd {
  void operator()(CURL* transfer) const { curl_easy_cleanup(transfer); }
};
using Transfer = std::unique_ptr<CURL, CurlEnd>;

// A file beside the target that takes its place once it is complete.
class Draft {
 public:
  // The draft lies in the target's own folder, so that the final move stays on one volume: for
  // "C:\a\b.htm" that is "C:\a\". GetTempFileName with 0 creates the file as well; if it fails,
  // path_ stays empty, and open and finish report failure.
  explicit Draft(const std::string& target) : target_(target) {
    const std::size_t slash = target.find_last_of("\\/:");
    const std::string folder = slash == std::string::npos ? "." : target.substr(0, slash + 1);
    char name[MAX_PATH] = {};
    if (GetTempFileName(folder.c_str(), "URL", 0, name)) path_ = name;
  }
  // Closes before deleting. After a successful finish both members are empty and nothing is left
  // to do.
  ~Draft() {
    if (file_) std::fclose(file_);
    if (!path_.empty()) DeleteFile(path_.c_str());
  }
  Draft(const Draft&) = delete;
  Draft& operator=(const Draft&) = delete;

  const std::string& path() const { return path_; }
  std::FILE* open() {
    // The "e" closes the file in programs started meanwhile, which would otherwise inherit it.
    if (!path_.empty()) file_ = std::fopen(hostPath(path_).c_str(), "wbe");
    return file_;
  }
  bool finish() {
    // fclose writes out the last bytes and can fail, for example on a full disk, so its result
    // decides whether the draft may replace the target. The exchange keeps the destructor from
    // closing twice. A draft that was never opened, as for a local copy, skips this.
    if (file_ && std::fclose(std::exchange(file_, nullptr)) != 0) return false;
    if (path_.empty() || !MoveFileEx(path_.c_str(), target_.c_str(), MOVEFILE_REPLACE_EXISTING))
      return false;
    path_.clear();
    return true;
  }

 private:
  const std::string target_;
  std::string path_;
  std::FILE* file_ = nullptr;
};

// What the user's pages say of themselves.
std::string userAgent() {
  constexpr char key[] = "Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings";
  char text[512] = {};
  // One byte less than the buffer, so that a text stored without its closing zero still ends. The
  // type stays 0 if the value can't be read, which leads to the fallback below.
  DWORD size = sizeof text - 1, type = 0;
  HKEY settings;
  if (RegOpenKeyEx(HKEY_CURRENT_USER, key, 0, KEY_READ, &settings) == ERROR_SUCCESS) {
    RegQueryValueEx(settings, "User Agent", nullptr, &type, reinterpret_cast<BYTE*>(text), &size);
    RegCloseKey(settings);
  }
  return type == REG_SZ && *text ? text : "Mozilla/4.0 (compatible)";
}

// Curl hands out its cookies as cookies.txt lines, which cookieFromLine understands; the list
// belongs to the caller and must be freed.
std::vector<Cookie> cookiesOf(CURL* transfer) {
  std::vector<Cookie> cookies;
  curl_slist* lines = nullptr;
  curl_easy_getinfo(transfer, CURLINFO_COOKIELIST, &lines);
  for (const curl_slist* line = lines; line; line = line->next)
    if (auto cookie = cookieFromLine(line->data)) cookies.push_back(std::move(*cookie));
  curl_slist_free_all(lines);
  return cookies;
}
std::vector<Cookie> lendCookies(CURL* transfer, CookieStore& store) {
  curl_easy_setopt(transfer, CURLOPT_COOKIEFILE, "");
  for (const Cookie& cookie : store.all())
    curl_easy_setopt(transfer, CURLOPT_COOKIELIST, cookieLine(cookie).c_str());
  // Reads the cookies back from curl instead of returning the store's: a line has no place for
  // `sameSite`, and curl may drop some. takeCookies then compares like with like, and an untouched
  // cookie isn't written back without its `sameSite`.
  return cookiesOf(transfer);
}
// Only what the server has changed: others may have changed the rest meanwhile.
void takeCookies(CURL* transfer, CookieStore& store, const std::vector<Cookie>& lent) {
  const std::vector<Cookie> now = cookiesOf(transfer);
  // A lent key that curl no longer has was removed during the transfer. The second loop stores
  // cookies that are new or differ in some field.
  for (const Cookie& cookie : lent)
    if (std::ranges::none_of(now, [&](const auto& each) { return each.key() == cookie.key(); }))
      store.remove(cookie);
  for (const Cookie& cookie : now)
    if (std::ranges::find(lent, cookie) == lent.end()) store.put(cookie);
}

HRESULT resultOf(CURLcode code) {
  switch (code) {
    case CURLE_OK:
      return S_OK;
    case CURLE_ABORTED_BY_CALLBACK:
      return E_ABORT;
    case CURLE_UNSUPPORTED_PROTOCOL:
      return INET_E_UNKNOWN_PROTOCOL;
    case CURLE_URL_MALFORMAT:
      return INET_E_INVALID_URL;
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_RESOLVE_PROXY:
      return INET_E_RESOURCE_NOT_FOUND;
    case CURLE_COULDNT_CONNECT:
      return INET_E_CANNOT_CONNECT;
    case CURLE_OPERATION_TIMEDOUT:
      return INET_E_CONNECTION_TIMEOUT;
    // FAILONERROR in fetch turns a status of 400 or more into this code, so a 404 ends as "not
    // found".
    case CURLE_HTTP_RETURNED_ERROR:
    case CURLE_REMOTE_FILE_NOT_FOUND:
      return INET_E_OBJECT_NOT_FOUND;
    case CURLE_PEER_FAILED_VERIFICATION:
    case CURLE_SSL_CONNECT_ERROR:
    case CURLE_SSL_CACERT_BADFILE:
      return INET_E_SECURITY_PROBLEM;
    default:
      return INET_E_DOWNLOAD_FAILURE;
  }
}

int tellProgress(void* callback, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) {
  auto* const told = static_cast<IBindStatusCallback*>(callback);
  // The callback takes 32 bits, so 5 GB is told as 0xFFFFFFFF. Only E_ABORT stops the transfer:
  // curl then ends with CURLE_ABORTED_BY_CALLBACK, which resultOf turns back into E_ABORT.
  constexpr curl_off_t most = 0xFFFFFFFF;
  return told->OnProgress(static_cast<ULONG>(std::min(now, most)),
                          static_cast<ULONG>(std::min(total, most)), BINDSTATUS_DOWNLOADINGDATA,
                          nullptr) == E_ABORT;
}

enum class Who { person, nobody };

// The net can't see the router and the camera at home. Whoever is only sent there, by a name or by
// another server, is turned away, too.
curl_socket_t openForNobody(void*, curlsocktype, curl_sockaddr* place) {
  // Curl asks here with the address already resolved, before it connects, so the test sees where a
  // name really leads and runs again for a new connection after a redirect. A refusal counts as a
  // failed connection.
  if (isClosedToStrangers(place->addr)) return CURL_SOCKET_BAD;
  return ::socket(place->family, place->socktype | SOCK_CLOEXEC, place->protocol);
}

HRESULT fetch(const std::string& address, Who asks, std::FILE* file,
              IBindStatusCallback* callback) {
  static std::once_flag once;
  // Curl's global set-up must be done before the first handle and need not be safe in several
  // threads at once.
  std::call_once(once, [] { curl_global_init(CURL_GLOBAL_DEFAULT); });
  const Transfer transfer(curl_easy_init());
  if (!transfer) return E_OUTOFMEMORY;
  CURL* const curl = transfer.get();
  // Curl copies the texts it is given, so temporaries will do here and for the user agent. It
  // doesn't copy the list for CONNECT_TO, which must last until the transfer is over.
  curl_easy_setopt(curl, CURLOPT_URL, encodedAddress(address).c_str());
  curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR,
                   asks == Who::person ? "http,https,ftp" : "http,https");
  // A redirect may not lead to ftp, even for a person, who may only start there.
  curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
  curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 20L);
  // Without this the server's error page would be saved as the file.
  curl_easy_setopt(curl, CURLOPT_FAILONERROR, 1L);
  // Keeps curl from using signals for its timeouts, which don't go well with threads.
  curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(curl, CURLOPT_ACCEPT_ENCODING, "");
  curl_easy_setopt(curl, CURLOPT_USERAGENT, userAgent().c_str());
  curl_easy_setopt(curl, CURLOPT_CONNECT_TO, knownHosts());
  curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, patience);
  // Less than one byte a second for 60 seconds ends the transfer; there is no limit on the whole
  // time, so large files may take long.
  curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
  curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, patience);
  // No write function is set, so curl's own one writes to this FILE.
  curl_easy_setopt(curl, CURLOPT_WRITEDATA, file);
  // As every program that uses the host's own authorities.
  if (const char* const authorities = getenv("SSL_CERT_FILE"))
    curl_easy_setopt(curl, CURLOPT_CAINFO, authorities);
  if (callback) {
    // Curl makes no progress calls unless this is switched off.
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, callback);
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, tellProgress);
  }
  // An address that others have written may hold a name and a password, too.
  if (asks == Who::nobody) {
    curl_easy_setopt(curl, CURLOPT_DISALLOW_USERNAME_IN_URL, 1L);
    curl_easy_setopt(curl, CURLOPT_OPENSOCKETFUNCTION, openForNobody);
  }
  const auto cookies = asks == Who::person ? CookieStore::current() : nullptr;
  const std::vector<Cookie> lent = cookies ? lendCookies(curl, *cookies) : std::vector<Cookie>();
  const CURLcode code = curl_easy_perform(curl);
  // Also after a failure, since an answer may have set cookies before the transfer broke off.
  if (cookies) takeCookies(curl, *cookies, lent);
  return resultOf(code);
}

// The file that the address names; empty: it is one of the net.
std::string localPath(const std::string& address) {
  if (equalIgnoringCase(address.substr(0, 5), "file:")) {
    std::string path = address.substr(std::min(address.find_first_not_of('/', 5), address.size()));
    for (char& character : path)
      if (character == '/') character = '\\';
    int length = 0;
    const std::unique_ptr<char, decltype(&curl_free)> plain(
        curl_easy_unescape(nullptr, path.c_str(), static_cast<int>(path.size()), &length),
        curl_free);
    return std::string(plain.get(), static_cast<std::size_t>(length));
  }
  // Without "://" the text is taken for a path as it stands.
  return address.find("://") == std::string::npos ? address : std::string();
}

HRESULT fetchFromNet(const std::string& address, Who asks, const std::string& path,
                     IBindStatusCallback* callback) {
  Draft draft(path);
  std::FILE* const file = draft.open();
  if (!file) return INET_E_DOWNLOAD_FAILURE;
  const HRESULT result = fetch(address, asks, file, callback);
  if (FAILED(result)) return result;
  // Marked while still a draft, so the file doesn't appear at the target without its mark.
  markFileFromOutside(draft.path());
  return draft.finish() ? S_OK : INET_E_DOWNLOAD_FAILURE;
}

}  // namespace

HRESULT URLDownloadToFile(IUnknown*, LPCSTR address, LPCSTR path, DWORD,
                          IBindStatusCallback* callback) {
  if (!address || !path) return E_INVALIDARG;
  const std::string source = localPath(address);
  if (source.empty()) return fetchFromNet(address, Who::person, path, callback);
  Draft draft(path);
  // FALSE lets the copy overwrite the empty file that the draft has already created. This way
  // makes no calls to the callback.
  if (!CopyFile(source.c_str(), draft.path().c_str(), FALSE)) return INET_E_OBJECT_NOT_FOUND;
  // CopyFile brings the source's attributes along; a read-only one would get in the way of
  // replacing or deleting the file later.
  SetFileAttributes(draft.path().c_str(), FILE_ATTRIBUTE_NORMAL);
  return draft.finish() ? S_OK : INET_E_DOWNLOAD_FAILURE;
}

HRESULT platform::downloadAsNobody(const std::string& address, const std::string& path,
                                   IBindStatusCallback* callback) {
  // Paths and file: addresses are refused, so whoever supplied the address can't have a local file
  // copied.
  return localPath(address).empty() ? fetchFromNet(address, Who::nobody, path, callback)
                                    : INET_E_UNKNOWN_PROTOCOL;
}
