/*
 * Turns addresses between the form the network uses and the one a person reads. For the network a
 * host's letters are encoded by ICU's IDNA rules. For reading, a host is decoded and then tested
 * for letters that imitate others, and the percent codes behind it are decoded where they stand
 * for letters or digits. What can't be converted comes back as it was given, so callers get a
 * usable text and no error.
 */
#include "platform/internet/host_names.h"

#include <unicode/uidna.h>
#include <unicode/uspoof.h>

#include <algorithm>
#include <charconv>

#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"

namespace platform {
namespace {

// Bytes. A name in the DNS has at most 253 characters, so this leaves ample room, and a result
// that doesn't fit counts as failed.
constexpr int32_t longestHost = 1024;

using Conversion = int32_t (*)(const UIDNA*, const char*, int32_t, char*, int32_t, UIDNAInfo*,
                               UErrorCode*);

// Serves both directions, as ICU's two functions have the same signature. Problems of a label,
// such as a forbidden letter, are reported in `info.errors` and not in `error`, so both are looked
// at.
std::string converted(std::string_view host, Conversion convert) {
  UErrorCode error = U_ZERO_ERROR;
  // Opened once and shared by all calls. Nontransitional rules keep "ß" as a letter of its own
  // instead of turning it into "ss", which could be another host.
  static const UIDNA* const rules = [&] {
    return uidna_openUTS46(UIDNA_NONTRANSITIONAL_TO_ASCII | UIDNA_NONTRANSITIONAL_TO_UNICODE,
                           &error);
  }();
  std::string result(longestHost, '\0');
  UIDNAInfo info = UIDNA_INFO_INITIALIZER;
  const int32_t size = rules ? convert(rules, host.data(), static_cast<int32_t>(host.size()),
                                       result.data(), longestHost, &info, &error)
                             : 0;
  if (!rules || U_FAILURE(error) || info.errors) return std::string(host);
  return result.substr(0, static_cast<std::size_t>(size));
}

// Letters of several scripts in one name, or such that look like Latin ones.
bool looksLikeAnother(const std::string& host) {
  UErrorCode error = U_ZERO_ERROR;
  static USpoofChecker* const checker = [&] {
    USpoofChecker* const made = uspoof_open(&error);
    // At this level Latin letters may stand beside Chinese or Japanese ones, but not beside
    // Cyrillic or Greek.
    if (made) uspoof_setRestrictionLevel(made, USPOOF_HIGHLY_RESTRICTIVE);
    if (made) uspoof_setChecks(made, USPOOF_RESTRICTION_LEVEL | USPOOF_INVISIBLE, &error);
    return made;
  }();
  const auto size = static_cast<int32_t>(host.size());
  // Doubt counts as a likeness: without a checker the answer is true, and an error of this check
  // stays in `error` until the last line.
  if (!checker || uspoof_check2UTF8(checker, host.data(), size, nullptr, &error) != 0) return true;
  // The skeleton can be longer than the name, as "m" becomes "rn" in it.
  std::string shape(4 * longestHost, '\0');
  const int32_t length = uspoof_getSkeletonUTF8(checker, 0, host.data(), size, shape.data(),
                                                static_cast<int32_t>(shape.size()), &error);
  // The skeleton puts one common shape in place of letters that look alike. Cyrillic "аре" becomes
  // ASCII "ape" and is refused, while the "ü" of "müller" keeps its mark and passes.
  return U_FAILURE(error) || isAscii(std::string_view(shape).substr(0, std::size_t(length)));
}

std::string readableHost(std::string_view host) {
  const std::string letters = converted(host, uidna_nameToUnicodeUTF8);
  return isAscii(letters) || looksLikeAnother(letters) ? std::string(host) : letters;
}

// Nothing but letters: other signs could have a meaning in the address.
std::string withLetters(std::string_view text) {
  std::string result;
  for (std::size_t place = 0; place < text.size();) {
    std::string bytes;
    std::size_t end = place;
    // Gathers a run of codes from 80 up, the bytes of letters beyond ASCII. Of "%C3%BC%2F" it
    // takes C3 and BC and stops at 2F, so an encoded slash stays encoded.
    for (unsigned code = 0; end + 2 < text.size() && text[end] == '%'; end += 3) {
      const auto* const digits = &text[end + 1];
      if (std::from_chars(digits, digits + 2, code, 16).ptr != digits + 2 || code < 0x80) break;
      bytes += static_cast<char>(code);
    }
    std::size_t size = 0;
    const char32_t letter = bytes.empty() ? invalidUtf8 : nextUtf8(bytes, size);
    if (letter < invalidUtf8 && isLetterOrDigit(letter)) {
      result.append(bytes, 0, size);
      // Each byte took three characters in the text: the two of "ü" move the place by 6. Only the
      // first letter of the run is used, and the next round reads the others anew.
      place += 3 * size;
    } else {
      // One character is copied as it is, so the loop moves on even where a code is broken or cut
      // off.
      result += text[place++];
    }
  }
  return result;
}

}  // namespace

std::string hostForNetwork(std::string_view host) {
  return isAscii(host) ? std::string(host) : converted(host, uidna_nameToASCII_UTF8);
}

std::string mailAddressForNetwork(const std::string& address) {
  // Without "@" this is npos + 1, which is 0, and the whole text is taken for a host. The last "@"
  // counts, as a quoted name before it may hold another.
  const std::size_t at = address.rfind('@') + 1;
  return address.substr(0, at) + hostForNetwork(std::string_view(address).substr(at));
}

std::string readableAddress(std::string_view address) {
  const std::size_t scheme = address.find("://");
  if (scheme == std::string_view::npos) return std::string(address);
  const std::size_t host = scheme + 3;
  // The host also ends at "@", so in an address with a user's name that name is treated as the
  // host, and an "xn--" host behind it stays encoded.
  const std::size_t end = std::min(address.find_first_of(":/?#@", host), address.size());
  return std::string(address.substr(0, host)) + readableHost(address.substr(host, end - host)) +
         withLetters(address.substr(end));
}

std::string briefAddress(std::string_view address) {
  constexpr std::size_t longest = 50;  // letters
  const std::string text = readableAddress(address);
  // Without "://" `host` wraps round to 2, which does no harm, as the next line returns before it
  // is used.
  const std::size_t host = text.find("://") + 3, end = text.find_first_of("/?#", host);
  if (text.find("://") == std::string::npos) return text;
  // Counted in letters and not in bytes, so that the cut can't split one. A port or user's name
  // counts too, since only "/", "?" or "#" ends this part. Of 60 letters the last 50 are shown
  // behind "…", and the path follows in full.
  const std::u32string name = toUtf32(text.substr(host, end - host));
  if (name.size() <= longest) return text;
  std::string shown = text.substr(0, host) + "…";
  for (const char32_t letter : name.substr(name.size() - longest)) appendCode(shown, letter);
  return end == std::string::npos ? shown : shown + text.substr(end);
}

}  // namespace platform
