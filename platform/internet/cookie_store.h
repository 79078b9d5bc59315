// The cookies of one folder. Those with a date are shared by all programs of the user; the others
// last as long as the program and are its own.
#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <tuple>
#include <vector>

#include "platform/internet/shared_log.h"
#include "platform/internet/web_address.h"

namespace platform {

struct Cookie {
  std::string name;
  std::string value;
  std::string domain;     // a host
  bool isForAll = false;  // also for the hosts below it
  std::string path = "/";
  std::int64_t expires = 0;  // seconds since 1970; 0: with the program
  bool isSecure = false;
  bool isHidden = false;  // from scripts
  // Whether it goes with what other sites ask for: "Strict", "Lax", "None"; empty: it didn't say.
  std::string sameSite = {};

  bool operator==(const Cookie&) const = default;
  // A host may have one of its own beside the one for all hosts of its domain.
  std::tuple<std::string, std::string, std::string> key() const {
    return {isForAll ? "." + domain : domain, path, name};
  }
  bool hasExpired() const;
  bool isFor(const WebAddress& address) const;
};

// "NAME=VALUE; expires=…; path=…; domain=…; secure" from an address. Nothing: it isn't allowed
// there.
std::optional<Cookie> parseCookie(std::string_view text, const WebAddress& from);

// The seven fields of a line in a cookies.txt, which many programs read. They have no place for
// `sameSite`: in our own files it stands before them, which hides the line from who doesn't know
// it.
std::string cookieLine(const Cookie& cookie);
std::optional<Cookie> cookieFromLine(std::string_view line);

class CookieStore {
 public:
  // Of the folder that the registry names now; the same object for the same folder.
  static std::shared_ptr<CookieStore> current();
  explicit CookieStore(const std::string& hostFolder);

  // Takes the place of one with the same key; an expired one only removes it.
  bool put(const Cookie& cookie);
  bool remove(const Cookie& cookie);
  std::vector<Cookie> all();
  // In the order in which a request names them.
  std::vector<Cookie> cookiesFor(const WebAddress& address);
  const std::string& folder() const { return folder_; }

 private:
  using Cookies = std::map<std::tuple<std::string, std::string, std::string>, Cookie>;
  void refresh();
  SharedLog::Reader reader();
  void shortenLog();

  const std::string folder_;
  std::mutex lock_;
  SharedLog log_;
  Cookies lasting_;
  Cookies own_;
};

}  // namespace platform
