/*
 * Turns percent codes back into the bytes they stand for, in one pass, and leaves incomplete codes
 * as they are.
 */
#include "platform/kernel/percent_codes.h"

namespace platform {

static int digitOf(char character) {
  if (character >= '0' && character <= '9') return character - '0';
  // Setting this bit makes capitals small: 'C' (0x43) becomes 'c' (0x63), which gives 12.
  const char letter = static_cast<char>(character | 0x20);
  return letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : -1;
}

std::string withoutPercentCodes(std::string_view text) {
  std::string result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const int high = text[i] == '%' && i + 2 < text.size() ? digitOf(text[i + 1]) : -1;
    const int low = high >= 0 ? digitOf(text[i + 2]) : -1;
    // A zero would end the text for its reader.
    if (low < 0 || high + low == 0) {
      result += text[i];
    } else {
      result += static_cast<char>(high * 16 + low);
      // Skips both digits, so "%2541" becomes "%41" and isn't decoded again.
      i += 2;
    }
  }
  return result;
}

}  // namespace platform
