/*
 * Turns a text into a key for comparison. ASCII is only put into lower case; other text goes
 * through ICU's NFKC case folding, or through foldCase when ICU can't supply its tables.
 */
#include "platform/kernel/searching.h"

#include <unicode/bytestream.h>
#include <unicode/normalizer2.h>

#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"

namespace platform {

std::string searchKey(std::string_view text) {
  if (isAscii(text)) return lowerCase(text);
  UErrorCode error = U_ZERO_ERROR;
  const icu::Normalizer2* const forms = icu::Normalizer2::getNFKCCasefoldInstance(error);
  if (U_FAILURE(error)) return foldCase(text);
  // Bytes that aren't valid UTF-8 become letters first, so the normalizer gets well-formed text.
  const std::string letters = cleanUtf8(text);
  std::string key;
  key.reserve(letters.size());
  icu::StringByteSink<std::string> sink(&key);
  forms->normalizeUTF8(0, {letters.data(), static_cast<int32_t>(letters.size())}, sink, nullptr,
                       error);
  return key;
}

}  // namespace platform
