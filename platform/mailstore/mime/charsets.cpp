/*
 * Finds the conversion library's name for a character set's label, and converts text of such a set
 * to UTF-8 with iconv. charsetNamed() tidies the label and looks it up in a fixed table; a name
 * that isn't there counts if iconv can open it. CharsetConversion owns one iconv handle from
 * constructor to destructor. Opening can fail, so its bool has to be asked before toUtf8() is
 * called.
 */
#include "platform/mailstore/mime/charsets.h"

#include <algorithm>
#include <cerrno>

#include "platform/kernel/letters.h"

namespace platform::mail {
namespace {

// A blank stands on both sides of a label, also of the first and last, so that charsetNamed() can
// search for " name " and hit whole labels: "latin1" isn't found within "csisolatin1".
struct Charset {
  const char* name;         // that the conversion library knows
  std::string_view labels;  // between blanks
};

// The Encoding Standard's labels, and some that only mails have. Who names a small set writes in
// the one that Windows made of it.
constexpr Charset charsets[] = {
    {"utf-8", " unicode-1-1-utf-8 unicode11utf8 unicode20utf8 utf-8 utf8 x-unicode20utf8 "},
    {"ibm866", " 866 cp866 csibm866 ibm866 "},
    {"iso-8859-2",
     " csisolatin2 iso-8859-2 iso-ir-101 iso8859-2 iso88592 iso_8859-2 iso_8859-2:1987 l2 "
     "latin2 "},
    {"iso-8859-3",
     " csisolatin3 iso-8859-3 iso-ir-109 iso8859-3 iso88593 iso_8859-3 iso_8859-3:1988 l3 "
     "latin3 "},
    {"iso-8859-4",
     " csisolatin4 iso-8859-4 iso-ir-110 iso8859-4 iso88594 iso_8859-4 iso_8859-4:1988 l4 "
     "latin4 "},
    {"iso-8859-5",
     " csisolatincyrillic cyrillic iso-8859-5 iso-ir-144 iso8859-5 iso88595 iso_8859-5 "
     "iso_8859-5:1988 "},
    {"iso-8859-6",
     " arabic asmo-708 csiso88596e csiso88596i csisolatinarabic ecma-114 iso-8859-6 "
     "iso-8859-6-e iso-8859-6-i iso-ir-127 iso8859-6 iso88596 iso_8859-6 iso_8859-6:1987 "},
    {"iso-8859-7",
     " csisolatingreek ecma-118 elot_928 greek greek8 iso-8859-7 iso-ir-126 iso8859-7 iso88597 "
     "iso_8859-7 iso_8859-7:1987 sun_eu_greek "},
    {"iso-8859-8",
     " csiso88598e csisolatinhebrew hebrew iso-8859-8 iso-8859-8-e iso-ir-138 iso8859-8 "
     "iso88598 iso_8859-8 iso_8859-8:1988 visual csiso88598i iso-8859-8-i logical "},
    {"iso-8859-10", " csisolatin6 iso-8859-10 iso-ir-157 iso8859-10 iso885910 l6 latin6 "},
    {"iso-8859-13", " iso-8859-13 iso8859-13 iso885913 "},
    {"iso-8859-14", " iso-8859-14 iso8859-14 iso885914 "},
    {"iso-8859-15", " csisolatin9 iso-8859-15 iso8859-15 iso885915 iso_8859-15 l9 "},
    {"iso-8859-16", " iso-8859-16 "},
    {"koi8-r", " cskoi8r koi koi8 koi8-r koi8_r "},
    {"koi8-u", " koi8-ru koi8-u "},
    {"macintosh", " csmacintosh mac macintosh x-mac-roman "},
    {"cp874", " dos-874 iso-8859-11 iso8859-11 iso885911 tis-620 windows-874 "},
    {"cp1250", " cp1250 windows-1250 x-cp1250 "},
    {"cp1251", " cp1251 windows-1251 x-cp1251 "},
    {"windows-1252",
     " ansi_x3.4-1968 ascii cp1252 cp819 csisolatin1 ibm819 iso-8859-1 iso-ir-100 iso8859-1 "
     "iso88591 iso_8859-1 iso_8859-1:1987 l1 latin1 us-ascii windows-1252 x-cp1252 "},
    {"cp1253", " cp1253 windows-1253 x-cp1253 "},
    {"cp1254",
     " cp1254 csisolatin5 iso-8859-9 iso-ir-148 iso8859-9 iso88599 iso_8859-9 iso_8859-9:1989 "
     "l5 latin5 windows-1254 x-cp1254 "},
    {"cp1255", " cp1255 windows-1255 x-cp1255 "},
    {"cp1256", " cp1256 windows-1256 x-cp1256 "},
    {"cp1257", " cp1257 windows-1257 x-cp1257 "},
    {"cp1258", " cp1258 windows-1258 x-cp1258 "},
    {"mac-cyrillic", " x-mac-cyrillic x-mac-ukrainian "},
    {"gb18030",
     " chinese csgb2312 csiso58gb231280 gb2312 gb_2312 gb_2312-80 gbk iso-ir-58 x-gbk gb18030 "},
    {"big5-hkscs", " big5 big5-hkscs cn-big5 csbig5 x-x-big5 "},
    {"euc-jp-ms",
     " cseucpkdfmtjapanese euc-jp x-euc-jp csiso2022jp iso-2022-jp iso-2022-jp-ms cp50220 "
     "cp50221 "},
    {"cp932", " csshiftjis ms932 ms_kanji shift-jis shift_jis sjis windows-31j x-sjis "},
    {"cp949",
     " cseuckr csksc56011987 euc-kr iso-ir-149 korean ks_c_5601-1987 ks_c_5601-1989 ksc5601 "
     "ksc_5601 windows-949 "},
    {"utf-16be", " unicodefffe utf-16be "},
    {"utf-16le", " csunicode iso-10646-ucs-2 ucs-2 unicode unicodefeff utf-16le utf-16 "},
    {"utf-7", " unicode-1-1-utf-7 utf-7 "}};

}  // namespace

std::string charsetNamed(std::string_view label) {
  constexpr std::string_view around = " \t\r\n\f\"'";
  // A label of nothing but these signs gives npos, with which substr() would throw. The label's
  // size gives an empty name instead.
  const std::size_t begin = std::min(label.find_first_not_of(around), label.size());
  const std::string name =
      lowerCase(label.substr(begin, label.find_last_not_of(around) + 1 - begin));
  if (name.empty()) return {};
  const auto* const known = std::ranges::find_if(charsets, [&](const Charset& charset) {
    return charset.labels.find(" " + name + " ") != std::string_view::npos;
  });
  if (known != std::end(charsets)) return known->name;
  // Opens a conversion just to see whether iconv knows the name; it is closed again at the end of
  // the statement.
  return CharsetConversion(name) ? name : std::string();
}

// A failed iconv_open() gives -1 cast to iconv_t, the value that operator bool looks for.
CharsetConversion::CharsetConversion(const std::string& charset)
    : library_(iconv_open("UTF-8", charset.c_str())) {}

CharsetConversion::~CharsetConversion() {
  // A handle that was never opened must not be closed.
  if (*this) iconv_close(library_);
}

// Though const, this changes the state that iconv keeps in the handle, so two threads must not use
// one object at the same time.
std::string CharsetConversion::toUtf8(std::string_view text) const {
  std::string result;
  // iconv wants a pointer to non-const text, but only reads from it.
  char* from = const_cast<char*>(text.data());
  std::size_t left = text.size();
  const auto convert = [&](char** source, std::size_t* size) {
    char buffer[4096];
    char* to = buffer;
    std::size_t room = sizeof buffer;
    // Moves the source pointer forward and lowers the size by what it has read, so the next call
    // goes on from there.
    const std::size_t done = iconv(library_, source, size, &to, &room);
    // Also after a failure: what came before the bad byte is converted already.
    result.append(buffer, sizeof buffer - room);
    // E2BIG only means that the buffer is full. It counts as success, and the loop calls again
    // with an empty one.
    return done != static_cast<std::size_t>(-1) || errno == E2BIG;
  };
  // The last letter is held back in sets where marks may follow it.
  const auto finish = [&] { convert(nullptr, nullptr); };
  while (left > 0) {
    if (convert(&from, &left)) continue;
    // A letter still held back has to come out before the "?". This also sets the handle back to
    // its initial state.
    finish();
    result += '?';
    // Only one byte is given up, then reading starts again: in UTF-8, "a", 0xFF, "b" becomes
    // "a?b". A letter cut off at the end of the text goes the same way.
    ++from;
    --left;
  }
  // Leaves the handle in its initial state for the next text, too.
  finish();
  return result;
}

}  // namespace platform::mail
