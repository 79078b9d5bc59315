/*
 * Rewrites headers so that their encoded words are whole and in UTF-8. tidyHeader() walks from one
 * "=?" to the next, decodes the words to bytes, joins neighbours, converts them and writes them as
 * one new Base64 word; the text between them goes through bytesInUtf8(). Bytes are joined before
 * they are converted, because a letter may be cut between two words. replaceCharset() works apart
 * from this: it swaps the character set named in a parameter, within the caller's string.
 */
#include "platform/mailstore/mime/header_text.h"

#include <glib.h>

#include <algorithm>
#include <optional>

#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"
#include "platform/mailstore/mime/mime_text.h"

namespace platform::mail {
namespace {

constexpr std::string_view blanks = " \t\r\n";

// "=?charset?B?text?="
struct EncodedWord {
  std::string charset;
  char encoding;
  // Still encoded, and a view into the header, which must outlive it.
  std::string_view text;
  std::size_t end;  // behind it, in the header
};

std::optional<EncodedWord> encodedWordAt(std::string_view header, std::size_t begin) {
  constexpr std::size_t longestCharset = 60;
  const std::string_view rest = header.substr(begin + 2);
  // Looks only at the first 60 bytes, so that a "=?" without a word behind it costs little.
  const std::size_t mark = rest.substr(0, longestCharset).find('?');
  if (mark == std::string_view::npos || mark + 2 >= rest.size() || rest[mark + 2] != '?') return {};
  // Clearing this bit makes small letters large: "q" (0x71) becomes "Q" (0x51).
  const char encoding = static_cast<char>(rest[mark + 1] & ~0x20);
  // The search starts behind the third "?". In "=?utf-8?Q?=E9?=" that mark and the "=" after it
  // would otherwise pass for the end.
  const std::size_t text = mark + 3, end = rest.find("?=", text);
  if ((encoding != 'B' && encoding != 'Q') || end == std::string_view::npos) return {};
  const std::string_view charset = rest.substr(0, mark);  // a language may follow it
  return EncodedWord{std::string(charset.substr(0, charset.find('*'))), encoding,
                     rest.substr(text, end - text), begin + 2 + end + 2};
}

// Also without the signs that should fill up its end.
std::string fromBase64(std::string_view text) {
  std::string result;
  unsigned bits = 0;
  int count = 0;
  for (const char sign : text) {
    constexpr std::string_view signs =
        "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    const std::size_t value = signs.find(sign);
    // Drops bits left over from before the filling, so that a second piece behind it starts
    // afresh: "6Q==6Q==" gives 0xE9 twice.
    if (sign == '=') count = 0;
    if (value == std::string_view::npos) continue;
    bits = bits << 6 | static_cast<unsigned>(value);
    count += 6;
    if (count < 8) continue;
    count -= 8;
    // "6Q" is 58 and 16, together 12 bits with the value 3728. Shifted right by the 4 that are
    // left over, this gives 0xE9. Older bits above the byte are masked away.
    result += static_cast<char>(bits >> count & 0xFF);
  }
  return result;
}

std::string fromQuotedPrintable(std::string_view text) {
  std::string result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    // Both digits must be there; otherwise the "=" stays as it is.
    const int high = i + 2 < text.size() ? g_ascii_xdigit_value(text[i + 1]) : -1;
    const int low = high < 0 ? -1 : g_ascii_xdigit_value(text[i + 2]);
    if (text[i] == '=' && low >= 0) {
      result += static_cast<char>(high << 4 | low);
      i += 2;
    } else {
      result += text[i] == '_' ? ' ' : text[i];
    }
  }
  return result;
}

std::string encoded(std::string_view utf8) {
  gchar* const text = g_base64_encode(reinterpret_cast<const guchar*>(utf8.data()), utf8.size());
  const std::string word = "=?utf-8?B?" + std::string(text) + "?=";
  g_free(text);
  return word;
}

std::string bytesInUtf8(std::string_view bytes, const char* charset) {
  // Must come before the test for UTF-8: text in ISO-2022-JP consists of ASCII bytes and would
  // pass it.
  if (bytes.find("\x1B$") != std::string_view::npos) return plainTextFrom(bytes, "iso-2022-jp");
  return isUtf8(bytes) ? std::string(bytes) : plainTextFrom(bytes, charset);
}

// Where the name's first piece begins: "name*=…" or "name*0*=…".
std::size_t encodedParameter(std::string_view header, std::string_view name) {
  // Only the header is put in lower case, so the name has to come in lower case.
  const std::string lower = lowerCase(header);
  for (const std::string_view mark : {"*=", "*0*="}) {
    const std::string begin = std::string(name) + std::string(mark);
    for (std::size_t at = lower.find(begin); at != std::string::npos;
         at = lower.find(begin, at + 1)) {
      // Keeps "name" from being found at the end of "filename".
      if (at == 0 || (blanks.find(lower[at - 1]) != std::string_view::npos || lower[at - 1] == ';'))
        return at + begin.size();
    }
  }
  return std::string_view::npos;
}

}  // namespace

std::optional<std::string> replaceCharset(std::string& header, std::string_view name,
                                          std::string_view charset) {
  std::size_t begin = encodedParameter(header, name);
  if (begin == std::string::npos) return {};
  if (header.substr(begin, 1) == "\"") ++begin;
  // The set's name ends at the first apostrophe. If another of these signs comes first, none is
  // named and the header stays unchanged.
  const std::size_t end = header.find_first_of("';\"%", begin);
  if (end == std::string::npos || header[end] != '\'') return {};
  // For "name*=iso-8859-1''%E9" this is "iso-8859-1". Before "''%E9" alone it is an empty string,
  // which is not the same as no result.
  const std::string replaced = header.substr(begin, end - begin);
  header.replace(begin, end - begin, charset);
  return replaced;
}

std::string tidyHeader(std::string_view header, const char* charset) {
  // bytes holds decoded words in bytesCharset that aren't converted yet; words holds UTF-8 that
  // waits to be written as one encoded word.
  std::string result, words, bytes, bytesCharset;
  const auto convertBytes = [&] {
    words += plainTextFrom(bytes, bytesCharset.c_str());
    bytes.clear();
  };
  const auto finishWords = [&] {
    convertBytes();
    if (!words.empty()) result += encoded(words);
    words.clear();
  };
  std::size_t done = 0;
  for (std::size_t at = header.find("=?"); at != std::string_view::npos;) {
    const std::optional<EncodedWord> word = encodedWordAt(header, at);
    if (!word) {
      // Nothing ends behind here: it needn't be looked for again.
      if (header.find("?=", at + 2) == std::string_view::npos) break;
      at = header.find("=?", at + 2);
      continue;
    }
    const std::string_view between = header.substr(done, at - done);
    // Blanks between two encoded words are dropped and the words joined. Before the first word
    // even blanks are kept.
    if (done == 0 || between.find_first_not_of(blanks) != std::string_view::npos) {
      finishWords();
      result += bytesInUtf8(between, charset);
    } else if (!equalIgnoringCase(word->charset, bytesCharset)) {
      // Another set begins: the old bytes are converted under their own set, before bytesCharset
      // changes below. Both still end up in one word.
      convertBytes();
    }
    bytesCharset = word->charset;
    // In UTF-8, "ww==" and "qQ==" from two words are 0xC3 and 0xA9. Only together do they make
    // "é".
    bytes += word->encoding == 'B' ? fromBase64(word->text) : fromQuotedPrintable(word->text);
    done = word->end;
    at = header.find("=?", done);
  }
  // The last words are still waiting and belong before the rest of the header.
  finishWords();
  return result + bytesInUtf8(header.substr(done), charset);
}

}  // namespace platform::mail
