/*
 * Fetches texts into memory and files onto the end of what is already on disk, through one curl
 * handle that is used again for each request. A fetch sets take_, which receives the bytes, and
 * the options of its own request; perform then runs it, and once more after a successful logon.
 * Exceptions from the callbacks wait in fault_ until curl has returned, and failures of curl or
 * the server become Trouble. As take_, fault_ and the handle are shared, a Transfer can do one
 * request at a time.
 */
#include "platform/updates/transfer.h"

#include <curl/curl.h>
#include <openssl/ssl.h>

#include "platform/internet/known_hosts.h"
#include "platform/kernel/kernel.h"
#include "platform/updates/files.h"
#include "platform/updates/signature.h"
#include "platform/updates/trouble.h"

namespace updates {
namespace {

constexpr long patience = 60;      // seconds without a byte
constexpr long longestText = 600;  // seconds, for a server that sends one byte after the other

// curl calls this for a new TLS context, so the authority's certificates join those that curl has
// loaded and don't replace them.
CURLcode trustAuthority(CURL*, void* context, void* trust) {
  addAuthority(SSL_CTX_get_cert_store(static_cast<SSL_CTX*>(context)),
               static_cast<const Trust*>(trust)->authority);
  return CURLE_OK;
}

// The global set-up must be finished before a handle is made; call_once makes other threads wait
// for it.
CURL* newTransfer() {
  static std::once_flag once;
  std::call_once(once, [] { curl_global_init(CURL_GLOBAL_DEFAULT); });
  CURL* const made = curl_easy_init();
  if (!made) throw std::bad_alloc();
  return made;
}

// Time-outs land in the default. HTTP errors don't come here: perform reports them with their
// status.
WORD noticeOf(CURLcode code) {
  switch (code) {
    case CURLE_UNSUPPORTED_PROTOCOL:
    case CURLE_URL_MALFORMAT:
      return updateChannelUnknown;
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_RESOLVE_PROXY:
      return updateServerUnknown;
    case CURLE_COULDNT_CONNECT:
      return updateServerSilent;
    case CURLE_PEER_FAILED_VERIFICATION:
      return updateAnswerDamaged;
    default:
      return updateConnectionLost;
  }
}

// Three bytes become four characters, rounded up, and EVP_EncodeBlock adds a closing zero. For 5
// bytes that is 4 * 2 + 1 = 9, cut to the 8 it returns.
std::string base64(std::string_view bytes) {
  std::string text(4 * ((bytes.size() + 2) / 3) + 1, '\0');
  const int size = EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                                   reinterpret_cast<const unsigned char*>(bytes.data()),
                                   static_cast<int>(bytes.size()));
  text.resize(static_cast<std::size_t>(size));
  return text;
}

// What the server calls the place that it guards.
std::string realmOf(CURL* curl) {
  curl_header* header = nullptr;
  if (curl_easy_header(curl, "WWW-Authenticate", 0, CURLH_HEADER, -1, &header) != CURLHE_OK)
    return {};
  // Copied, because curl's header is valid only until the handle is used again. In `Basic
  // realm="files"` the match is at 6 and the name starts at 6 + 7 = 13. Without a closing quote
  // the rest of the header is taken.
  const std::string text = header->value;
  const std::size_t begin = text.find("realm=\"");
  if (begin == std::string::npos) return {};
  const std::size_t start = begin + std::size("realm=\"") - 1;
  return text.substr(start, text.find('"', start) - start);
}

// Open for writing at its end.
class Appended {
 public:
  explicit Appended(const std::string& path)
      : file_(CreateFile(path.c_str(), GENERIC_WRITE, FILE_SHARE_READ, nullptr, OPEN_ALWAYS, 0,
                         HANDLE())) {
    if (file_ == INVALID_HANDLE_VALUE) failToWrite();
    SetFilePointer(file_, 0, nullptr, FILE_END);
  }
  ~Appended() { CloseHandle(file_); }
  Appended(const Appended&) = delete;
  Appended& operator=(const Appended&) = delete;

  // SetEndOfFile cuts the file where the pointer stands, so the pointer goes to the start first,
  // and the next write begins there.
  void clear() {
    SetFilePointer(file_, 0, nullptr, FILE_BEGIN);
    SetEndOfFile(file_);
  }
  void write(std::string_view bytes) {
    DWORD written = 0;
    if (!WriteFile(file_, bytes.data(), static_cast<DWORD>(bytes.size()), &written, nullptr))
      failToWrite();
  }

 private:
  const HANDLE file_;
};

}  // namespace

// Sets what holds for all requests of the handle. curl keeps the addresses of this object and of
// trust_, so the object can't be copied, and trust_ is declared before curl_ to outlive it.
Transfer::Transfer(const Callbacks& callbacks, Arrived arrived)
    : callbacks_(callbacks), arrived_(std::move(arrived)), curl_(newTransfer(), curl_easy_cleanup) {
  CURL* const curl = curl_.get();
  curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "https");
  // From status 400 on, curl fails without passing on the body, so an error page doesn't end up in
  // a text or file.
  curl_easy_setopt(curl, CURLOPT_FAILONERROR, 1L);
  curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);  // a look-up that hangs holds nobody up
  curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, patience);
  curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
  curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, patience);
  curl_easy_setopt(curl, CURLOPT_USERAGENT, "Quorvanta/5.0");
  curl_easy_setopt(curl, CURLOPT_CONNECT_TO, platform::knownHosts());
  // As every program that uses the host's own authorities.
  if (const char* const authorities = getenv("SSL_CERT_FILE"))
    curl_easy_setopt(curl, CURLOPT_CAINFO, authorities);
  curl_easy_setopt(curl, CURLOPT_SSL_CTX_FUNCTION, trustAuthority);
  curl_easy_setopt(curl, CURLOPT_SSL_CTX_DATA, &trust_);
  curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, onBytes);
  curl_easy_setopt(curl, CURLOPT_WRITEDATA, this);
  // curl calls the progress function only when this is off.
  curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
  curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, onProgress);
  curl_easy_setopt(curl, CURLOPT_XFERINFODATA, this);
}

Transfer::~Transfer() = default;

std::size_t Transfer::onBytes(const char* bytes, std::size_t size, std::size_t count, void* self) {
  Transfer& transfer = *static_cast<Transfer*>(self);
  try {
    // The bytes are stored before they are counted, so progress doesn't include any that take_
    // refused.
    transfer.take_({bytes, size * count});
    transfer.arrived_(size * count);
    return size * count;
  } catch (...) {  // it can't pass through the library
    transfer.fault_ = std::current_exception();
    return CURL_WRITEFUNC_ERROR;
  }
}

int Transfer::onProgress(void* self, std::int64_t, std::int64_t, std::int64_t, std::int64_t) {
  Transfer& transfer = *static_cast<Transfer*>(self);
  try {
    // Zero bytes are reported so that the caller can end a transfer in which nothing arrives.
    // After a fault it isn't asked again, which keeps the first exception.
    if (!transfer.fault_) transfer.arrived_(0);
  } catch (...) {
    transfer.fault_ = std::current_exception();
  }
  return transfer.fault_ ? 1 : 0;
}

int Transfer::status() const {
  long code = 0;
  curl_easy_getinfo(curl_.get(), CURLINFO_RESPONSE_CODE, &code);
  return static_cast<int>(code);
}

void Transfer::perform(const std::string& address) {
  curl_easy_setopt(curl_.get(), CURLOPT_URL, address.c_str());
  for (;;) {
    fault_ = nullptr;
    const CURLcode code = curl_easy_perform(curl_.get());
    // Goes first, because curl's own code would only say that a callback ended the transfer.
    if (fault_) std::rethrow_exception(fault_);
    // Redirections aren't errors to curl, so a 302 comes with CURLE_OK and is refused below by its
    // status.
    if (code == CURLE_OK && status() < 300) return;
    if (code != CURLE_OK && code != CURLE_HTTP_RETURNED_ERROR) throw Trouble{noticeOf(code)};
    if (status() != 401 || !logOn(address))
      throw Trouble{updateServerRefuses, std::to_string(status())};
  }
}

// Works at most once per Transfer, so a second 401 ends the loop in perform. The callbacks are
// reached only for an https address among the account hosts. Empty credentials leave isLoggedOn_
// unset, and a later request may ask again.
bool Transfer::logOn(const std::string& address) {
  if (isLoggedOn_ || !trust_.includes(address) || !callbacks_.ask(updateServerRefuses, "401"))
    return false;
  const std::string credentials = callbacks_.credentials(realmOf(curl_.get()));
  if (credentials.empty()) return false;
  isLoggedOn_ = true;
  curl_easy_setopt(curl_.get(), CURLOPT_HTTPAUTH, CURLAUTH_BASIC);
  curl_easy_setopt(curl_.get(), CURLOPT_USERPWD, credentials.c_str());
  return true;
}

std::string Transfer::fetchText(const std::string& address, std::size_t limit,
                                std::string_view login) {
  std::string text;
  take_ = [&](std::string_view bytes) {
    // Checked before appending, so the text can't outgrow the limit: with a limit of 10 and 8
    // bytes here, 3 more are refused.
    if (text.size() + bytes.size() > limit) throw Trouble{updateAnswerDamaged};
    text += bytes;
  };
  // curl doesn't copy the list, so it has to live until perform is done.
  const std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> header(
      login.empty() || !trust_.includes(address)
          ? nullptr
          : curl_slist_append(nullptr, ("Update-Login: " + base64(login)).c_str()),
      curl_slist_free_all);
  curl_easy_setopt(curl_.get(), CURLOPT_HTTPHEADER, header.get());
  // An earlier fetchFile may have left its range on the handle.
  curl_easy_setopt(curl_.get(), CURLOPT_RANGE, nullptr);
  curl_easy_setopt(curl_.get(), CURLOPT_TIMEOUT, longestText);
  perform(address);
  curl_easy_setopt(curl_.get(), CURLOPT_HTTPHEADER, nullptr);
  return text;
}

void Transfer::fetchFile(const std::string& address, const std::string& path, std::int64_t size) {
  std::int64_t have = std::max<std::int64_t>(sizeOf(path), 0);
  Appended file(path);
  bool isFirst = true;
  take_ = [&](std::string_view bytes) {
    constexpr int part = 206;
    // With 1000 bytes here, "1000-" is asked for. Status 206 brings the rest, which is appended;
    // with another status the body starts from the beginning, so the old bytes are dropped. The
    // first piece is early enough to decide, as the status comes before the body.
    if (std::exchange(isFirst, false) && have > 0 && status() != part) {
      file.clear();
      have = 0;
    }
    have += static_cast<std::int64_t>(bytes.size());
    if (have > size) throw Trouble{updateAnswerDamaged};
    file.write(bytes);
  };
  const std::string range = std::to_string(have) + "-";
  // A large file may take as long as it needs; the low-speed limit still ends one that stalls.
  curl_easy_setopt(curl_.get(), CURLOPT_TIMEOUT, 0L);
  curl_easy_setopt(curl_.get(), CURLOPT_RANGE, have > 0 ? range.c_str() : nullptr);
  perform(address);
}

}  // namespace updates
