/*
 * Orders texts with ICU's collator for the host's default locale. One function compares two texts
 * directly, the other turns a text into a key for cheap repeated comparison. Both share a collator
 * that is opened at the first call and kept, and without one both fall back to ignoring letter
 * case.
 */
#include "platform/windows/controls/lists/sorting.h"

#include <unicode/ucol.h>
#include <unicode/uloc.h>

#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"

namespace platform {
namespace {

// Null on a host without such data.
const UCollator* languageOrder() {
  static const UCollator* const order = [] {
    UErrorCode error = U_ZERO_ERROR;
    // Whoever has chosen no language would get the order of the bytes.
    const bool hasLanguage = std::string_view(uloc_getDefault()) != "en_US_POSIX";
    UCollator* const made = ucol_open(hasLanguage ? nullptr : "", &error);
    if (made) ucol_setStrength(made, UCOL_SECONDARY);
    return made;
  }();
  return order;
}

}  // namespace

int compareForSorting(std::string_view first, std::string_view second) {
  UErrorCode error = U_ZERO_ERROR;
  if (!languageOrder()) return compareIgnoringCase(first, second);
  return ucol_strcollUTF8(languageOrder(), first.data(), static_cast<int32_t>(first.size()),
                          second.data(), static_cast<int32_t>(second.size()), &error);
}

std::string sortKey(std::string_view text) {
  if (!languageOrder()) return foldCase(text);
  const std::u16string wide = toUtf16(text);
  // The size is a guess: 10 units get 52 bytes. ICU returns the size needed even if the buffer is
  // too small, so a second run happens only then, after the key has grown.
  std::string key(wide.size() * 2 + 32, '\0');
  const auto fill = [&] {
    return static_cast<std::size_t>(
        ucol_getSortKey(languageOrder(), wide.data(), static_cast<int32_t>(wide.size()),
                        reinterpret_cast<uint8_t*>(key.data()), static_cast<int32_t>(key.size())));
  };
  const std::size_t size = fill();
  const bool fits = size <= key.size();
  key.resize(size);
  if (!fits) fill();
  return key;
}

}  // namespace platform
