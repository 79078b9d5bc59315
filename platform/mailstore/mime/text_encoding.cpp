/*
 * Chooses an encoding for the text of a mail, and makes quoted-printable texts and encoded words
 * for headers. The choice and the quoted-printable encoder walk through the lines in the same way
 * and both look out for the mailbox mark, so a change to one concerns the other.
 */
#include "platform/mailstore/mime/text_encoding.h"

#include <glib.h>

#include <algorithm>

#include "platform/kernel/characters.h"
#include "platform/kernel/unicode.h"

namespace platform::mail {
namespace {

// Servers refuse lines of more than 998 characters; some break them earlier.
constexpr std::size_t usualLine = 78;
constexpr std::size_t encodedLine = 76;

// Mailboxes of other systems write ">From" in its place.
constexpr std::string_view mailboxMark = "From ";

bool isPlain(unsigned char byte) { return (byte >= ' ' && byte < 0x7F) || byte == '\t'; }

template <class Function>
void forEachLine(std::string_view text, const Function& function) {
  // A line end at the very end opens no further line: "a\n" is one line, "a\n\nb" is three.
  for (std::size_t begin = 0; begin < text.size();) {
    const std::size_t end = std::min(text.find('\n', begin), text.size());
    function(text.substr(begin, end - begin));
    begin = end + 1;
  }
}

void appendEncoded(std::string& result, std::string_view line) {
  std::size_t length = 0;
  for (std::size_t i = 0; i < line.size(); ++i) {
    const auto byte = static_cast<unsigned char>(line[i]);
    const bool isLast = i + 1 == line.size();
    // A blank at the end of a line could get lost on the way. The mark is coded anywhere, as
    // "=46rom ", because a break may put it at the start of a line.
    const bool isCoded = !isPlain(byte) || byte == '=' ||
                         (isLast && (byte == ' ' || byte == '\t')) ||
                         line.substr(i).starts_with(mailboxMark);
    const std::size_t size = isCoded ? 3 : 1;
    // All but the last one leave room for the sign that the line goes on.
    if (length + size + !isLast > encodedLine) {
      result += "=\n";
      length = 0;
    }
    constexpr char digits[] = "0123456789ABCDEF";
    if (isCoded)
      ((result += '=') += digits[byte >> 4]) += digits[byte & 15];
    else
      result += line[i];
    length += size;
  }
}

}  // namespace

TextEncoding encodingFor(std::string_view text) {
  const auto strange = static_cast<std::size_t>(std::ranges::count_if(
      text, [](char byte) { return !isPlain(static_cast<unsigned char>(byte)) && byte != '\n'; }));
  // Quoted-printable adds two characters for each strange byte, so at a sixth the text grows by a
  // third, as with base64. Of 60 bytes, 11 strange ones are too many.
  if (strange > text.size() / 6) return TextEncoding::base64;
  bool isShort = true;
  forEachLine(text, [&](std::string_view line) {
    isShort = isShort && line.size() <= usualLine && !line.starts_with(mailboxMark);
  });
  return strange > 0 || !isShort ? TextEncoding::quotedPrintable : TextEncoding::none;
}

std::string quotedPrintable(std::string_view text) {
  std::string result;
  result.reserve(text.size() + text.size() / 8);
  forEachLine(text, [&](std::string_view line) {
    appendEncoded(result, line);
    result += '\n';
  });
  // Each line got a line end, also a last one that had none in the text.
  if (!text.ends_with('\n') && !result.empty()) result.pop_back();
  return result;
}

std::string headerWords(std::string_view text, std::size_t before) {
  constexpr std::size_t longestWord = 75, frame = std::string_view(
                                                      "=?utf-8?B?"
                                                      "?=")
                                                      .size();
  // ASCII with "=?" in it is encoded too, or a reader could take it for an encoded word.
  if (isAscii(text) && text.find("=?") == std::string_view::npos) return std::string(text);
  std::string words;
  while (!text.empty()) {
    // Four letters of base64 carry three bytes: 75 - 12 leaves 63, which is 15 groups or 45 bytes.
    // With a `before` of 20 it is 30 bytes, for the first word only.
    const std::string_view piece = cutToSize(text, (longestWord - frame - before) / 4 * 3);
    gchar* const coded =
        g_base64_encode(reinterpret_cast<const guchar*>(piece.data()), piece.size());
    words += (words.empty() ? "=?utf-8?B?" : " =?utf-8?B?") + std::string(coded) + "?=";
    g_free(coded);
    text.remove_prefix(piece.size());
    before = 0;
  }
  return words;
}

}  // namespace platform::mail
