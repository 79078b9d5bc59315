/*
 * Keeps the program's one Trust behind a mutex and decides which addresses may get the account's
 * data. Readers get a copy, so a later setTrust doesn't change what a running transfer relies on.
 */
#include "platform/updates/trust.h"

#include <curl/curl.h>

#include <sstream>

#include "platform/kernel/letters.h"

namespace updates {
namespace {

std::mutex lock;
Trust& current() {
  static Trust& trust = *new Trust;  // sessions may outlive static objects
  return trust;
}

std::string partOf(CURLU* address, CURLUPart part) {
  char* text = nullptr;
  if (curl_url_get(address, part, &text, CURLU_DEFAULT_PORT) != CURLUE_OK) return {};
  const std::unique_ptr<char, decltype(&curl_free)> owner(text, curl_free);
  return text;
}

}  // namespace

// Compares host and port together. An https address with host "files" and no port becomes
// "files:443", so an entry without a port doesn't match.
bool Trust::includes(const std::string& address) const {
  const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
  if (curl_url_set(parts.get(), CURLUPART_URL, address.c_str(), 0) != CURLUE_OK ||
      partOf(parts.get(), CURLUPART_SCHEME) != "https")
    return false;
  const std::string host =
      partOf(parts.get(), CURLUPART_HOST) + ":" + partOf(parts.get(), CURLUPART_PORT);
  return std::ranges::any_of(
      accountHosts, [&](const auto& each) { return platform::equalIgnoringCase(each, host); });
}

Trust currentTrust() {
  const std::lock_guard hold(lock);
  return current();
}

// Replaces the former trust as a whole: a null member leaves its part empty. The lock is taken
// only for the exchange.
void setTrust(const UpdateTrust& trust) {
  Trust made;
  if (trust.authority) made.authority = trust.authority;
  std::istringstream hosts(trust.accountHosts ? trust.accountHosts : "");
  for (std::string host; hosts >> host;) made.accountHosts.push_back(host);
  const std::lock_guard hold(lock);
  current() = std::move(made);
}

}  // namespace updates
