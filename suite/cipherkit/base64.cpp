/*
 * Converts between bytes and Base64 text, three bytes to four characters at a time, by way of a
 * 24-bit group. Both functions build the result apart and assign it last, so DecodeBase64 can be
 * given the same string as in and out.
 */
#include "suite/cipherkit/base64.h"

#include <array>

namespace {

constexpr std::string_view alphabet =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr char pad = '=';

constexpr auto values = [] {
  std::array<BYTE, 256> table{};
  for (std::size_t i = 0; i < alphabet.size(); ++i) {
    table[static_cast<BYTE>(alphabet[i])] = static_cast<BYTE>(i);
  }
  return table;
}();

// Four characters make three bytes, less one for each of at most two pads: "TWE=" gives 3 - 1 = 2.
std::size_t decodedLength(std::string_view text) {
  std::size_t length = 3 * text.size() / 4;
  for (int i = 0; i < 2 && text.ends_with(pad) && length > 0; ++i) {
    text.remove_suffix(1);
    --length;
  }
  return length;
}

}  // namespace

void DecodeBase64(const CString& in, CString& out) {
  std::string_view text = in.view();
  std::string bytes(decodedLength(text), '\0');
  for (std::size_t place = 0; place < bytes.size(); place += 3) {
    const std::string_view group = text.substr(0, 4);
    text.remove_prefix(group.size());
    std::uint32_t bits = 0;
    int shift = 18;
    // Stops at the first pad and leaves the other bits 0. "TWE=" has the values 19, 22 and 4,
    // which make 0x4D6100; the length of 2 then keeps 0x4D and 0x61.
    for (const char character : group.substr(0, group.find(pad))) {
      bits |= static_cast<std::uint32_t>(values[static_cast<BYTE>(character)]) << shift;
      shift -= 6;
    }
    for (std::size_t i = 0; i < 3 && place + i < bytes.size(); ++i) {
      bytes[place + i] = static_cast<char>(bits >> (16 - 8 * i));
    }
  }
  out = CString(std::move(bytes));
}

void EncodeBase64(const void* bytes, unsigned length, CString& out) {
  const auto* const source = static_cast<const BYTE*>(bytes);
  std::string text;
  text.reserve((length + std::size_t{2}) / 3 * 4);
  for (std::size_t place = 0; place < length; place += 3) {
    const std::size_t count = std::min<std::size_t>(3, length - place);
    std::uint32_t bits = 0;
    for (std::size_t i = 0; i < count; ++i) {
      bits |= static_cast<std::uint32_t>(source[place + i]) << (16 - 8 * i);
    }
    for (std::size_t i = 0; i < 4; ++i) {
      // A group of n bytes fills n + 1 characters and the rest are pads: the single byte 0x4D
      // becomes "TQ==".
      text += i <= count ? alphabet[bits >> (18 - 6 * i) & 0x3F] : pad;
    }
  }
  out = CString(std::move(text));
}
