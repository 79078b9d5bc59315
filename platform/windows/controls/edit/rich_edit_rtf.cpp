/*
 * Turns text with formats into RTF and back. Writing goes through the text once, puts format words
 * before the letters they apply to and gathers the fonts and colors used, whose tables then go in
 * front of that body. Reading is done by a small machine: braces save and restore a state, words
 * change the state, and letters go wherever the state sends them. Both sides share the RichText
 * form, in which each part holds from its start to the next part, with starts counted in bytes of
 * UTF-8. The font and color tables have to come before the text that uses them, because the reader
 * looks numbers up as it meets them.
 */
#include "platform/windows/controls/edit/rich_edit_rtf.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <map>

#include "platform/kernel/characters.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"
#include "platform/kernel/windows1252.h"

namespace platform {

namespace {

// Bounds the stack of saved states. With 200 groups open, a further brace ends the reading, and
// the text gathered so far is still handed out.
constexpr std::size_t deepestGroup = 200;

// ---- Writing ------------------------------------------------------------------------------

template <class Value>
int numberIn(std::vector<Value>& list, const Value& value) {
  // The place in the list becomes the number in the RTF table, so values are only ever appended. A
  // value seen before gets its earlier number again.
  const auto found = std::find(list.begin(), list.end(), value);
  if (found != list.end()) return static_cast<int>(found - list.begin());
  list.push_back(value);
  return static_cast<int>(list.size()) - 1;
}

// Writes a byte as two hex digits: 0xE9 becomes \'e9. Without the unsigned step, bytes from 0x80
// up could give a negative index into the digits.
void appendByte(std::string& rtf, char byte) {
  static constexpr char digits[] = "0123456789abcdef";
  const auto code = static_cast<unsigned char>(byte);
  rtf += "\\'";
  rtf += digits[code >> 4];
  rtf += digits[code & 15];
}

// These three letters have a meaning in RTF and need a backslash; readSymbol() takes it off again.
void appendLetter(std::string& rtf, char32_t letter) {
  if (letter == '\\' || letter == '{' || letter == '}') {
    rtf += '\\';
    rtf += static_cast<char>(letter);
  } else if (letter == '\t') {
    // The space ends the word and is not text. Without it, letters that follow would be read as
    // part of the word.
    rtf += "\\tab ";
  } else if (letter >= ' ' && letter < 0x7F) {
    rtf += static_cast<char>(letter);
  } else if (letter < 0x80) {
    appendByte(rtf, static_cast<char>(letter));
  } else {
    // Each unit has the letter that readers without Unicode take in its place.
    std::string utf8;
    appendCode(utf8, letter);
    for (const char16_t unit : toUtf16(utf8)) {
      rtf += "\\u" + std::to_string(static_cast<std::int16_t>(unit));
      appendByte(rtf, toWindows1252(letter));
    }
  }
}

// \pard sets everything back first, so only what differs from a plain paragraph has to follow.
std::string paragraphWords(const PARAFORMAT& format) {
  std::string words = "\\pard";
  if (format.wAlignment == PFA_CENTER) words += "\\qc";
  if (format.wAlignment == PFA_RIGHT) words += "\\qr";
  const auto add = [&](const char* word, LONG value) {
    if (value) words += word + std::to_string(value);
  };
  // RTF counts the first line from the left indent, while PARAFORMAT counts the other lines from
  // the first. A start of 360 with an offset of 360 becomes \li720\fi-360, and note() turns it
  // back.
  add("\\li", format.dxStartIndent + format.dxOffset);
  add("\\fi", -format.dxOffset);
  add("\\ri", format.dxRightIndent);
  for (int i = 0; i < std::min<int>(format.cTabCount, MAX_TAB_STOPS); ++i)
    add("\\tx", format.rgxTabs[i]);
  // Readers that don't know the starred group pass over it. Our own drops its letters too, but
  // still obeys \pnlvlblt inside it.
  if (format.wNumbering == PFN_BULLET) words += "{\\*\\pn\\pnlvlblt\\pnf0{\\pntxtb\\'B7}}";
  return words + ' ';
}

// The words that switch one effect on and off. Underline has a word of its own for off, the others
// take a 0.
struct EffectWord {
  DWORD effect;
  const char* on;
  const char* off;
};
constexpr EffectWord effectWords[] = {{CFE_BOLD, "b", "b0"},
                                      {CFE_ITALIC, "i", "i0"},
                                      {CFE_UNDERLINE, "ul", "ulnone"},
                                      {CFE_STRIKEOUT, "strike", "strike0"},
                                      {CFE_PROTECTED, "protect", "protect0"}};

// Heights are in twips and RTF wants half points: 200 twips give \fs20, which is 10 points. Very
// small heights still give at least 1.
std::string letterWords(const CHARFORMAT2& format, int font, int color) {
  std::string words = "\\f" + std::to_string(font) + "\\fs" +
                      std::to_string(std::max(1, format.yHeight / 10)) + "\\cf" +
                      std::to_string(color);
  // Every effect is written, also when off, because nothing resets the letters between parts.
  // Otherwise the bold of one part would run on into the next.
  for (const EffectWord& each : effectWords)
    words += std::string("\\") + (format.dwEffects & each.effect ? each.on : each.off);
  return words + ' ';
}

}  // namespace

// The body is made first, since only then is it known which fonts and colors the tables must list.
std::string writeRtf(const RichText& text) {
  std::vector<std::string> fonts;
  std::vector<COLORREF> colors{CLR_INVALID};  // 0: the automatic one
  std::string body;
  std::size_t letters = 0, paragraphs = 0;
  // Runs one step past the last byte, so that formats starting at the very end are written too, as
  // for an empty text.
  for (std::size_t i = 0; i <= text.bytes.size();) {
    const int at = static_cast<int>(i);
    // A start inside a letter of several bytes is never met exactly; comparing with <= lets it
    // take effect at the next letter.
    if (paragraphs < text.paragraphs.size() && text.paragraphs[paragraphs].start <= at)
      body += paragraphWords(text.paragraphs[paragraphs++].format);
    if (letters < text.letters.size() && text.letters[letters].start <= at) {
      const CHARFORMAT2& format = text.letters[letters++].format;
      // Automatic color maps to CLR_INVALID, which is already entry 0, so it comes out as \cf0
      // whatever crTextColor holds.
      const COLORREF color = format.dwEffects & CFE_AUTOCOLOR ? CLR_INVALID : format.crTextColor;
      body += letterWords(format, numberIn(fonts, std::string(format.szFaceName)),
                          numberIn(colors, color));
    }
    if (i == text.bytes.size()) break;
    const char32_t letter = nextCode(text.bytes, i);
    // Of CR LF only the LF writes a \par, so the pair makes one paragraph end. A lone CR or LF
    // makes one too.
    if (letter == '\r' && i < text.bytes.size() && text.bytes[i] == '\n') continue;
    if (letter == '\n' || letter == '\r')
      body += "\\par\r\n";
    else
      appendLetter(body, letter);
  }
  std::string rtf = "{\\rtf1\\ansi\\ansicpg1252\\deff0{\\fonttbl";
  for (std::size_t i = 0; i < fonts.size(); ++i)
    rtf += "{\\f" + std::to_string(i) + "\\fnil " + fonts[i] + ";}";
  // The lone semicolon is the empty entry 0, the automatic color. That is why the loop below
  // starts at 1.
  rtf += "}\r\n{\\colortbl ;";
  // A COLORREF has red in its lowest byte: 0x00FF8000 gives \red0\green128\blue255.
  for (std::size_t i = 1; i < colors.size(); ++i)
    rtf += "\\red" + std::to_string(colors[i] & 0xFF) + "\\green" +
           std::to_string(colors[i] >> 8 & 0xFF) + "\\blue" +
           std::to_string(colors[i] >> 16 & 0xFF) + ";";
  return rtf + "}\r\n" + body + "}\r\n";
}

// ---- Reading ------------------------------------------------------------------------------

namespace {

// Reads RTF in one pass. read() splits the input, use() and readSymbol() change state_ or produce
// letters, and take() sends each letter to the text, a table or nowhere. An object serves for one
// read(), which moves the result out.
class RtfReader {
 public:
  RtfReader(std::string_view rtf, const CHARFORMAT2& plain) : rtf_(rtf), plain_(plain) {
    state_.letters = plain;
    state_.paragraph = emptyParagraph();
  }

  // Ends at the close of the outermost group, so what follows it is ignored. A closing brace
  // without an opening one ends the reading as well.
  RichText read() {
    while (at_ < rtf_.size()) {
      const char letter = rtf_[at_++];
      if (letter == '{') {
        if (groups_.size() >= deepestGroup) break;
        groups_.push_back(state_);
      } else if (letter == '}') {
        if (groups_.empty()) break;
        // A font entry may lack its semicolon. It has to be stored before the old state returns,
        // as the target is then no longer known.
        if (state_.target == Target::fonts) endFont();
        state_ = groups_.back();
        groups_.pop_back();
        if (groups_.empty()) break;
      } else if (letter == '\\') {
        // Bare line breaks in the input mean nothing and are dropped below, which lets writeRtf()
        // break its lines freely.
        readWord();
      } else if (letter != '\r' && letter != '\n') {
        take(fromWindows1252(letter));
      }
    }
    return std::move(text_);
  }

 private:
  // Where letters go. It is part of the state, so the end of a group also ends its font table or
  // hidden part.
  enum class Target { text, fonts, colors, nothing };
  // All that a closing brace brings back. What must outlast a group, such as the tables and the
  // count of letters to skip, lives in the reader itself.
  struct State {
    CHARFORMAT2 letters{};
    PARAFORMAT paragraph{};
    // The indents are kept as RTF gives them; note() works out the PARAFORMAT values from both.
    LONG leftIndent = 0;
    LONG firstIndent = 0;
    Target target = Target::text;
    int skipAfterUnicode = 1;
  };

  static PARAFORMAT emptyParagraph() {
    PARAFORMAT paragraph{};
    paragraph.cbSize = sizeof paragraph;
    // The mask names each field that the words below can set, so that zeros count as given values
    // too.
    paragraph.dwMask = PFM_ALIGNMENT | PFM_STARTINDENT | PFM_OFFSET | PFM_RIGHTINDENT |
                       PFM_TABSTOPS | PFM_NUMBERING;
    paragraph.wAlignment = PFA_LEFT;
    return paragraph;
  }

  void take(char32_t letter) {
    if (toSkip_ > 0) {
      --toSkip_;
      return;
    }
    switch (state_.target) {
      case Target::text:
        note();
        appendCode(text_.bytes, letter);
        break;
      case Target::fonts:
        if (letter == ';')
          endFont();
        else
          appendCode(name_, letter);
        break;
      case Target::colors:
        if (letter != ';') break;
        // An entry without any color part is the automatic color. Its place must still be filled,
        // or later numbers would be off by one.
        colors_.push_back(colorGiven_ ? color_ : CLR_INVALID);
        color_ = 0;
        colorGiven_ = false;
        break;
      case Target::nothing:
        break;
    }
  }

  void endFont() {
    // Both the semicolon and the closing brace come here. The name is empty the second time, so
    // the entry stays as it was.
    if (!name_.empty()) fonts_[font_] = name_;
    name_.clear();
  }

  // The formats of what comes next, where they differ from those before.
  void note() {
    // Must run before the letter is appended, so that the part starts at that letter.
    const int here = static_cast<int>(text_.bytes.size());
    if (text_.letters.empty() ||
        std::memcmp(&text_.letters.back().format, &state_.letters, sizeof(CHARFORMAT2)) != 0)
      text_.letters.push_back({here, state_.letters});
    // Worked out only here because \li and \fi may come in either order.
    state_.paragraph.dxStartIndent = state_.leftIndent + state_.firstIndent;
    state_.paragraph.dxOffset = -state_.firstIndent;
    if (text_.paragraphs.empty() ||
        std::memcmp(&text_.paragraphs.back().format, &state_.paragraph, sizeof(PARAFORMAT)) != 0)
      text_.paragraphs.push_back({here, state_.paragraph});
  }

  void endLine() {
    if (state_.target != Target::text) return;
    // Notes the formats even if the line has no letters, so that an empty paragraph keeps its own.
    note();
    text_.bytes += "\r\n";
  }

  // Starts behind the backslash. A word is letters, then an optional number, then at most one
  // space that belongs to it: \fs20 followed by a space gives "fs" and 20.
  void readWord() {
    if (at_ >= rtf_.size()) return;
    const char first = rtf_[at_];
    if (lowerCase(first) < 'a' || lowerCase(first) > 'z') {
      ++at_;
      readSymbol(first);
      return;
    }
    const std::size_t start = at_;
    while (at_ < rtf_.size() &&
           ((rtf_[at_] >= 'a' && rtf_[at_] <= 'z') || (rtf_[at_] >= 'A' && rtf_[at_] <= 'Z')))
      ++at_;
    const std::string_view word = rtf_.substr(start, at_ - start);
    int value = 0;
    const char* const numbers = rtf_.data() + at_;
    // Takes a minus sign as well. A number too large for an int is passed over and counts as given
    // with the value 0.
    const auto parsed = std::from_chars(numbers, rtf_.data() + rtf_.size(), value);
    const bool given = parsed.ptr != numbers;
    at_ += static_cast<std::size_t>(parsed.ptr - numbers);
    if (at_ < rtf_.size() && rtf_[at_] == ' ') ++at_;
    use(word, given, value);
  }

  void readSymbol(char symbol) {
    switch (symbol) {
      case '\'': {
        int code = 0;
        // Both places are passed over even if they hold no hex digits; at the end of the input
        // there may be fewer than two.
        const std::size_t end = std::min(rtf_.size(), at_ + 2);
        std::from_chars(rtf_.data() + at_, rtf_.data() + end, code, 16);
        at_ = end;
        take(fromWindows1252(static_cast<char>(code)));
        break;
      }
      case '*':  // what follows may be left out by whom it means nothing to
        // Only letters are dropped; words in the group are still obeyed, and one that sets a
        // target replaces this one.
        state_.target = Target::nothing;
        break;
      case '\r':
      case '\n':
        endLine();
        break;
      case '~':
        take(U'\u00A0');
        break;
      case '_':
        take('-');
        break;
      case '-':
        break;
      // Also gives back the escaped backslash and braces that appendLetter() writes.
      default:
        take(fromWindows1252(symbol));
        break;
    }
  }

  void setEffect(DWORD effect, bool on) {
    state_.letters.dwEffects =
        on ? state_.letters.dwEffects | effect : state_.letters.dwEffects & ~effect;
  }

  void useColor(int number) {
    const auto index = static_cast<std::size_t>(number);
    // Numbers outside the table and empty entries both mean the automatic color.
    const bool known = number >= 0 && index < colors_.size() && colors_[index] != CLR_INVALID;
    setEffect(CFE_AUTOCOLOR, !known);
    state_.letters.crTextColor = known ? colors_[index] : 0;
  }

  void useFont(int number) {
    // Inside the font table \f names the entry being described; elsewhere it picks one. An unknown
    // number leaves the font as it is.
    if (state_.target == Target::fonts) {
      font_ = number;
      return;
    }
    const auto found = fonts_.find(number);
    if (found == fonts_.end()) return;
    // note() compares whole structs byte by byte, so remains of a longer name behind the new one
    // would make equal formats look different.
    std::memset(state_.letters.szFaceName, 0, LF_FACESIZE);
    copyToBuffer(found->second, state_.letters.szFaceName, LF_FACESIZE);
  }

  void setColorPart(int shift, int value) {
    // Clamped so that no part spills into its neighbour. Parts add up in color_ until the
    // semicolon: red 255 and green 128 give 0x0080FF.
    color_ |= static_cast<COLORREF>(std::clamp(value, 0, 255)) << shift;
    colorGiven_ = true;
  }

  void useUnicode(int value) {
    // Brings negative numbers back: -10179 is 0xD83D, a first half that only waits. With 0xDE00
    // next, 0x10000 + (0x3D << 10) + 0x200 gives U+1F600.
    const char32_t unit = static_cast<char16_t>(value);
    const bool isFirstHalf = unit >= 0xD800 && unit < 0xDC00;
    const bool isSecondHalf = unit >= 0xDC00 && unit < 0xE000;
    if (isFirstHalf)
      firstHalf_ = unit;
    else
      take(isSecondHalf ? 0x10000 + ((firstHalf_ - 0xD800) << 10) + (unit - 0xDC00) : unit);
    toSkip_ = state_.skipAfterUnicode;
  }

  void use(std::string_view word, bool given, int value) {
    using Action = void (*)(RtfReader&, bool given, int value);
    // Effects are on without a number or with a nonzero one: \b and \b1 switch bold on, \b0
    // switches it off.
    static const std::map<std::string_view, Action> actions{
        {"par", [](RtfReader& r, bool, int) { r.endLine(); }},
        {"line", [](RtfReader& r, bool, int) { r.endLine(); }},
        {"tab", [](RtfReader& r, bool, int) { r.take('\t'); }},
        {"lquote", [](RtfReader& r, bool, int) { r.take(U'‘'); }},
        {"rquote", [](RtfReader& r, bool, int) { r.take(U'’'); }},
        {"ldblquote", [](RtfReader& r, bool, int) { r.take(U'“'); }},
        {"rdblquote", [](RtfReader& r, bool, int) { r.take(U'”'); }},
        {"bullet", [](RtfReader& r, bool, int) { r.take(U'•'); }},
        {"endash", [](RtfReader& r, bool, int) { r.take(U'–'); }},
        {"emdash", [](RtfReader& r, bool, int) { r.take(U'—'); }},
        {"b", [](RtfReader& r, bool g, int v) { r.setEffect(CFE_BOLD, !g || v); }},
        {"i", [](RtfReader& r, bool g, int v) { r.setEffect(CFE_ITALIC, !g || v); }},
        {"ul", [](RtfReader& r, bool g, int v) { r.setEffect(CFE_UNDERLINE, !g || v); }},
        {"ulnone", [](RtfReader& r, bool, int) { r.setEffect(CFE_UNDERLINE, false); }},
        {"strike", [](RtfReader& r, bool g, int v) { r.setEffect(CFE_STRIKEOUT, !g || v); }},
        {"protect", [](RtfReader& r, bool g, int v) { r.setEffect(CFE_PROTECTED, !g || v); }},
        {"f", [](RtfReader& r, bool, int v) { r.useFont(v); }},
        {"fs",
         [](RtfReader& r, bool, int v) { r.state_.letters.yHeight = std::clamp(v, 2, 3276) * 10; }},
        {"cf", [](RtfReader& r, bool, int v) { r.useColor(v); }},
        {"plain", [](RtfReader& r, bool, int) { r.state_.letters = r.plain_; }},
        {"pard",
         [](RtfReader& r, bool, int) {
           r.state_.paragraph = emptyParagraph();
           // The indents lie outside the PARAFORMAT, and note() would bring the old ones back if
           // they stayed.
           r.state_.leftIndent = r.state_.firstIndent = 0;
         }},
        {"ql", [](RtfReader& r, bool, int) { r.state_.paragraph.wAlignment = PFA_LEFT; }},
        {"qc", [](RtfReader& r, bool, int) { r.state_.paragraph.wAlignment = PFA_CENTER; }},
        {"qr", [](RtfReader& r, bool, int) { r.state_.paragraph.wAlignment = PFA_RIGHT; }},
        {"li", [](RtfReader& r, bool, int v) { r.state_.leftIndent = std::clamp(v, 0, 31680); }},
        {"fi",
         [](RtfReader& r, bool, int v) { r.state_.firstIndent = std::clamp(v, -31680, 31680); }},
        {"ri", [](RtfReader& r, bool,
                  int v) { r.state_.paragraph.dxRightIndent = std::clamp(v, 0, 31680); }},
        {"tx",
         [](RtfReader& r, bool, int v) {
           PARAFORMAT& paragraph = r.state_.paragraph;
           if (paragraph.cTabCount < MAX_TAB_STOPS) paragraph.rgxTabs[paragraph.cTabCount++] = v;
         }},
        {"fonttbl", [](RtfReader& r, bool, int) { r.state_.target = Target::fonts; }},
        {"colortbl", [](RtfReader& r, bool, int) { r.state_.target = Target::colors; }},
        {"red", [](RtfReader& r, bool, int v) { r.setColorPart(0, v); }},
        {"green", [](RtfReader& r, bool, int v) { r.setColorPart(8, v); }},
        {"blue", [](RtfReader& r, bool, int v) { r.setColorPart(16, v); }},
        {"uc", [](RtfReader& r, bool, int v) { r.state_.skipAfterUnicode = std::clamp(v, 0, 16); }},
        {"u", [](RtfReader& r, bool, int v) { r.useUnicode(v); }},
        {"pnlvlblt",
         [](RtfReader& r, bool, int) {
           // The bullet belongs to the paragraph, outside of the group that describes it.
           r.state_.paragraph.wNumbering = PFN_BULLET;
           // The closing braces restore saved states, so the bullet would be lost if it were set
           // in the current one only.
           for (State& each : r.groups_) each.paragraph.wNumbering = PFN_BULLET;
         }},
        {"bin", [](RtfReader& r, bool, int v) {
           // Raw data may contain braces and backslashes, so it is jumped over unread. A negative
           // length must not move the reader back.
           r.at_ = std::min(r.rtf_.size(), r.at_ + static_cast<std::size_t>(std::max(0, v)));
         }}};
    // Groups whose letters are not part of the running text. The target set here lasts until the
    // group closes.
    static constexpr std::string_view hidden[] = {"stylesheet", "info",   "pict",   "header",
                                                  "footer",     "object", "pntext", "footnote"};
    if (std::find(std::begin(hidden), std::end(hidden), word) != std::end(hidden)) {
      state_.target = Target::nothing;
      return;
    }
    const auto action = actions.find(word);
    // An unknown word does nothing, and the text around it is kept.
    if (action != actions.end()) action->second(*this, given, value);
  }

  std::string_view rtf_;
  const CHARFORMAT2 plain_;
  std::size_t at_ = 0;
  State state_;
  std::vector<State> groups_;
  std::map<int, std::string> fonts_;
  std::vector<COLORREF> colors_;
  COLORREF color_ = 0;
  bool colorGiven_ = false;
  int font_ = 0;
  std::string name_;
  int toSkip_ = 0;
  // The lowest first half, so that a second half coming alone still gives a code from 0x10000 up.
  char32_t firstHalf_ = 0xD800;  // of a letter that comes in two
  RichText text_;
};

}  // namespace

// The plain format holds for letters until a word changes it, and again after \plain.
RichText readRtf(std::string_view rtf, const CHARFORMAT2& plain) {
  return RtfReader(rtf, plain).read();
}

// Tests the very first bytes only; a blank in front makes it false.
bool looksLikeRtf(std::string_view text) { return text.starts_with("{\\rtf"); }

}  // namespace platform
