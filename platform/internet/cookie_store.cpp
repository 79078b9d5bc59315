/*
 * Reads cookies from text, decides which addresses they go to and keeps them. Those with a date
 * are in lasting_, which is built by replaying the lines of a shared log; those without one are in
 * own_, in memory. put and all take lock_ and refresh first, so they work on what other programs
 * have written by then. refresh, reader and shortenLog count on that lock being held, while remove
 * and cookiesFor must not take it: they call put and all, and a std::mutex can't be locked twice
 * by one thread.
 */
#include "platform/internet/cookie_store.h"

#include <curl/curl.h>

#include <algorithm>
#include <ctime>

#include "platform/kernel/letters.h"

namespace platform {

namespace {

std::string_view trimmed(std::string_view text) {
  const std::size_t start = text.find_first_not_of(" \t");
  if (start == std::string_view::npos) return {};
  return text.substr(start, text.find_last_not_of(" \t") - start + 1);
}

bool isWithin(std::string_view host, std::string_view domain) {
  return host == domain || (host.size() > domain.size() && host.ends_with(domain) &&
                            host[host.size() - domain.size() - 1] == '.');
}

// "/a/b.htm" gives "/a" without a slash at the end; "/b.htm" and an empty path give "/".
std::string folderOf(const std::string& path) {
  const std::size_t slash = path.rfind('/');
  return slash == 0 || slash == std::string::npos ? "/" : path.substr(0, slash);
}

constexpr std::string_view sameSiteMark = "#SameSite=";

std::string storedLine(const Cookie& cookie) {
  const std::string line = cookieLine(cookie) + "\n";
  return cookie.sameSite.empty() ? line : std::string(sameSiteMark) + cookie.sameSite + "\t" + line;
}

// Returns the usual spelling whatever the case of the text, so "lax" becomes "Lax"; an unknown
// word counts as nothing said.
std::string knownSameSite(std::string_view text) {
  for (const char* const known : {"Strict", "Lax", "None"})
    if (lowerCase(text) == lowerCase(known)) return known;
  return {};
}

// A tab or a line end within a cookie would shift the fields of its stored line or begin a new
// one. The cast keeps UTF-8 bytes from counting as negative and so as controls.
bool hasControls(std::string_view text) {
  return std::ranges::any_of(text, [](char each) { return static_cast<BYTE>(each) < ' '; });
}

}  // namespace

// The leading dot and the first TRUE both say that the hosts below are included; cookieFromLine
// drops the dot again, so `domain` is a bare host in memory. The line has no end; storedLine adds
// it.
std::string cookieLine(const Cookie& cookie) {
  const auto truth = [](bool is) { return is ? "TRUE\t" : "FALSE\t"; };
  return (cookie.isHidden ? "#HttpOnly_" : "") +
         (cookie.isForAll ? "." + cookie.domain : cookie.domain) + "\t" + truth(cookie.isForAll) +
         cookie.path + "\t" + truth(cookie.isSecure) + std::to_string(cookie.expires) + "\t" +
         cookie.name + "\t" + cookie.value;
}

std::optional<Cookie> cookieFromLine(std::string_view line) {
  constexpr std::string_view hidden = "#HttpOnly_";
  Cookie cookie;
  // The mark must be looked for before the test for '#' below, which takes other lines with that
  // sign for remarks.
  if (line.starts_with(sameSiteMark)) {
    const std::size_t end = line.find('\t');
    cookie.sameSite = knownSameSite(line.substr(0, end).substr(sameSiteMark.size()));
    if (cookie.sameSite.empty() || end == line.npos) return std::nullopt;
    line.remove_prefix(end + 1);
  }
  cookie.isHidden = line.starts_with(hidden);
  if (cookie.isHidden) line.remove_prefix(hidden.size());
  if (line.starts_with('#')) return std::nullopt;
  std::vector<std::string> fields;
  // Cuts at six tabs only; what is left is the value, even if it holds more tabs. Empty and
  // incomplete lines end with too few fields and give nothing.
  for (std::size_t tab; fields.size() < 6 && (tab = line.find('\t')) != std::string_view::npos;
       line.remove_prefix(tab + 1))
    fields.emplace_back(line.substr(0, tab));
  if (fields.size() < 6) return std::nullopt;
  cookie.domain = fields[0].starts_with('.') ? fields[0].substr(1) : fields[0];
  cookie.isForAll = fields[1] == "TRUE";
  cookie.path = fields[2];
  cookie.isSecure = fields[3] == "TRUE";
  cookie.expires = std::strtoll(fields[4].c_str(), nullptr, 10);
  cookie.name = fields[5];
  cookie.value = line;
  return cookie;
}

// Zero never expires here, while 1 lies in 1970 and has passed; put and remove use that 1 to mark
// a cookie as gone.
bool Cookie::hasExpired() const { return expires != 0 && expires <= std::time(nullptr); }

bool Cookie::isFor(const WebAddress& address) const {
  if (isSecure && !address.isSecure()) return false;
  if (isForAll ? !isWithin(address.host, domain) : address.host != domain) return false;
  // The path must end at a folder's border: "/a" fits "/a" and "/a/b" but not "/ab".
  return address.path.starts_with(path) &&
         (path.ends_with('/') || address.path.size() == path.size() ||
          address.path[path.size()] == '/');
}

std::optional<Cookie> parseCookie(std::string_view text, const WebAddress& from) {
  if (from.host.empty() || hasControls(text)) return std::nullopt;
  Cookie cookie;
  cookie.domain = from.host;
  cookie.path = folderOf(from.path);
  const std::size_t end = text.find(';');
  const std::string_view pair = text.substr(0, end);
  const std::size_t equals = pair.find('=');
  if (equals == std::string_view::npos) return std::nullopt;
  cookie.name = trimmed(pair.substr(0, equals));
  cookie.value = trimmed(pair.substr(equals + 1));
  // Each round drops the text up to the next semicolon, so the first one drops NAME=VALUE and
  // leaves the first attribute in front. If an attribute comes twice, the later one usually wins,
  // as it overwrites the field.
  while (text.find(';') != std::string_view::npos) {
    text.remove_prefix(text.find(';') + 1);
    const std::string_view part = text.substr(0, text.find(';'));
    const std::size_t sign = part.find('=');
    const std::string name = lowerCase(trimmed(part.substr(0, sign)));
    const std::string value(sign == std::string_view::npos ? "" : trimmed(part.substr(sign + 1)));
    if (name == "expires") {
      const std::time_t time = curl_getdate(value.c_str(), nullptr);
      // curl_getdate gives -1 for a date it can't read, and the cookie then stays without one. A
      // date of 0 is raised to 1, since 0 would mean "with the program" instead of long expired.
      if (time >= 0) cookie.expires = std::max<std::int64_t>(time, 1);
    } else if (name == "path") {
      if (value.starts_with('/')) cookie.path = value;
    } else if (name == "domain" && !value.empty()) {
      const std::string domain = lowerCase(value.starts_with('.') ? value.substr(1) : value);
      const bool isHost = domain == from.host;
      if (!isHost && (!isWithin(from.host, domain) || domain.find('.') == std::string::npos))
        return std::nullopt;
      cookie.domain = domain;
      cookie.isForAll = true;
    } else if (name == "secure") {
      cookie.isSecure = true;
    } else if (name == "httponly") {
      cookie.isHidden = true;
    } else if (name == "samesite") {
      cookie.sameSite = knownSameSite(value);
    }
  }
  return cookie;
}

std::shared_ptr<CookieStore> CookieStore::current() {
  static std::mutex lock;
  // The map is never destroyed, so a call while the program ends still finds it. One store for a
  // folder also means that all callers share the same own_ cookies.
  static auto& known = *new std::map<std::string, std::shared_ptr<CookieStore>>;
  const std::string folder = userFolder("Cookies");
  if (folder.empty()) return nullptr;
  const std::lock_guard guard(lock);
  auto& store = known[folder];
  if (!store) store = std::make_shared<CookieStore>(folder);
  return store;
}

CookieStore::CookieStore(const std::string& hostFolder)
    : folder_(hostFolder), log_(hostFolder + "/cookies.txt") {}

SharedLog::Reader CookieStore::reader() {
  // The first function empties the map for a fresh start, the second replays one line. A later
  // line for the same key wins, and one with a past date erases the cookie, so the order of the
  // lines matters.
  return {[this] { lasting_.clear(); },
          [this](std::string_view line) {
            const auto cookie = cookieFromLine(line);
            if (!cookie) return;
            if (cookie->hasExpired())
              lasting_.erase(cookie->key());
            else
              lasting_[cookie->key()] = *cookie;
          }};
}

void CookieStore::refresh() {
  log_.follow(reader());
  // Cookies also expire after their line was read, when no new line tells of it.
  std::erase_if(lasting_, [](const auto& each) { return each.second.hasExpired(); });
}

void CookieStore::shortenLog() {
  constexpr std::uint64_t usual = 300;  // bytes of a cookie
  // Rewriting waits until the log has 64 KB and four times the size its cookies should need: with
  // 100 cookies that is 100 * 300 * 4 = 120000 bytes.
  if (log_.size() < 65536 || log_.size() < lasting_.size() * usual * 4) return;
  log_.rewrite(reader(), [this] {
    std::string text;
    for (const auto& [key, cookie] : lasting_) text += storedLine(cookie);
    return text;
  });
}

bool CookieStore::put(const Cookie& cookie) {
  const std::lock_guard guard(lock_);
  refresh();
  const auto lasting = lasting_.find(cookie.key());
  const bool isOwn = cookie.expires == 0;
  // A key should be in one map only: a cookie without a date goes to own_, and one with a date, or
  // a removal, takes the own one away.
  if (isOwn)
    own_[cookie.key()] = cookie;
  else
    own_.erase(cookie.key());
  // Nothing needs writing if the log already holds the same cookie, or if it holds none and this
  // one is without a date or expired. A cookie without a date differs from a lasting one by its
  // `expires`, so that one still gets its removal line.
  if (lasting != lasting_.end() ? lasting->second == cookie : isOwn || cookie.hasExpired())
    return true;
  Cookie written = cookie;
  if (isOwn) written.expires = 1;  // the lasting one gives way
  const bool done = log_.append(storedLine(written));
  if (!done && !cookie.hasExpired()) own_[cookie.key()] = cookie;  // for as long as it can be
  // The new line comes back through the log instead of being put into lasting_ directly, so it
  // takes its place among the lines of other programs.
  refresh();
  shortenLog();
  return done;
}

bool CookieStore::remove(const Cookie& cookie) {
  Cookie gone = cookie;
  gone.expires = 1;
  return put(gone);
}

std::vector<Cookie> CookieStore::all() {
  const std::lock_guard guard(lock_);
  refresh();
  std::vector<Cookie> cookies;
  for (const Cookies* kind : {&lasting_, &own_})
    for (const auto& [key, cookie] : *kind) cookies.push_back(cookie);
  return cookies;
}

std::vector<Cookie> CookieStore::cookiesFor(const WebAddress& address) {
  std::vector<Cookie> cookies = all();
  std::erase_if(cookies, [&](const Cookie& cookie) { return !cookie.isFor(address); });
  // Longer paths come first, so "/a/b" goes before "/a". The stable sort leaves equal lengths in
  // the order of all: lasting ones, then own.
  std::ranges::stable_sort(
      cookies, [](const Cookie& a, const Cookie& b) { return a.path.size() > b.path.size(); });
  return cookies;
}

}  // namespace platform
