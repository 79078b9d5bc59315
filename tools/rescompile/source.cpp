/*
 * Turns resource text into one flat list of tokens. Each file loses its comments, has its
 * continued lines joined and is then handled line by line: # lines change the definitions or the
 * stack of conditions, and other lines are cut into tokens and expanded if the current part is
 * read. An #include reads its file on the spot, so its tokens land in order in the same list.
 * Definitions from outside must be made before read, which gives the list away at its end. After
 * that find still serves the parser for files that resources name.
 */
#include "tools/rescompile/source.h"

#include <cctype>
#include <fstream>

#include "platform/kernel/files/files.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"
#include "platform/kernel/windows1252.h"
#include "tools/rescompile/tokens.h"

namespace rescompile {
namespace {

// Bounds both includes and definitions within definitions. Too deep an include is an error; too
// deep a definition just leaves the name standing.
constexpr int deepestNesting = 32;

// The cast matters for bytes above 0x7F: a negative char is not allowed in the character tests.
bool startsWord(char character) {
  return std::isalpha(static_cast<unsigned char>(character)) || character == '_';
}
bool continuesWord(char character) {
  return std::isalnum(static_cast<unsigned char>(character)) || character == '_';
}

std::string readText(const std::filesystem::path& file) {
  std::ifstream in(file, std::ios::binary);
  std::string text{std::istreambuf_iterator<char>(in), {}};
  // Left in, the mark would stand before a # on the first line and hide it.
  if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
  // From here on the text is UTF-8, whichever way it was stored.
  return platform::isUtf8(text) ? text : platform::fromWindows1252(text);
}

// Blanks in place of comments; line ends stay, so lines keep their numbers.
std::string withoutComments(std::string text) {
  bool quoted = false;
  for (std::size_t place = 0; place < text.size(); ++place) {
    // Steps over the next character, so \" does not end the text. A line end behind a backslash is
    // skipped too, and the text stays open on the continued line.
    if (text[place] == '\\' && quoted) {
      ++place;
    } else if (text[place] == '"') {
      quoted = !quoted;
    } else if (text[place] == '\n') {
      quoted = false;
    } else if (!quoted && text.compare(place, 2, "//") == 0) {
      for (; place < text.size() && text[place] != '\n'; ++place) text[place] = ' ';
    } else if (!quoted && text.compare(place, 2, "/*") == 0) {
      const std::size_t end = std::min(text.find("*/", place + 2), text.size() - 2) + 2;
      for (; place < end; ++place)
        if (text[place] != '\n') text[place] = ' ';
      // The outer loop adds one again; otherwise the character behind the comment would be missed.
      --place;
    }
  }
  return text;
}

// Callers test for a hexadecimal digit first. The result can still be too large for their base, as
// b is 11, and that ends a decimal number.
int digitValue(char digit) {
  return std::isdigit(static_cast<unsigned char>(digit)) ? digit - '0'
                                                         : platform::lowerCase(digit) - 'a' + 10;
}

// Cuts one line. All methods move the same at_: each starts on the first character of its piece
// and leaves at_ just behind it. The line is a view and must live until cut returns; the tokens
// hold copies.
class LineCutter {
 public:
  LineCutter(std::string_view line, const Place& place) : line_(line), place_(place) {}

  std::vector<Token> cut() {
    std::vector<Token> tokens;
    for (;;) {
      const std::size_t before = at_;
      while (at_ < line_.size() && std::isspace(static_cast<unsigned char>(line_[at_]))) ++at_;
      if (at_ == line_.size()) return tokens;
      const std::size_t start = at_;
      Token token = next();
      // The first token counts as standing behind a blank even at the very start of the line,
      // because the line end parts it from what came before.
      token.afterBlank = start == 0 || start > before;
      token.raw = line_.substr(start, at_ - start);
      token.place = place_;
      tokens.push_back(std::move(token));
    }
  }

 private:
  Token next() {
    const char first = line_[at_];
    if (first == '"') return text(false);
    // Must come before the test for words, which would take the L as a word and leave a plain text
    // behind.
    if ((first == 'L' || first == 'l') && line_.substr(at_ + 1, 1) == "\"") {
      ++at_;
      return text(true);
    }
    if (std::isdigit(static_cast<unsigned char>(first))) return number();
    Token token;
    if (startsWord(first)) {
      token.kind = Token::Kind::word;
      while (at_ < line_.size() && continuesWord(line_[at_])) token.text += line_[at_++];
      return token;
    }
    token.kind = Token::Kind::mark;
    // Pairs go first, or <= would become two marks. Any other character is a mark of its own, so
    // every call takes at least one and the loop in cut comes to an end.
    for (const std::string_view pair : {"&&", "||", "==", "!=", "<=", ">=", "<<", ">>"})
      if (line_.substr(at_, 2) == pair) token.text = pair;
    if (token.text.empty()) token.text = first;
    at_ += token.text.size();
    return token;
  }

  // 0x1F gives 1 * 16 + 15 = 31. A leading zero changes nothing, so 010 is ten. Larger values wrap
  // at 32 bits.
  Token number() {
    Token token;
    token.kind = Token::Kind::number;
    int base = 10;
    if (line_.substr(at_, 2) == "0x" || line_.substr(at_, 2) == "0X") {
      base = 16;
      at_ += 2;
    }
    while (at_ < line_.size() && std::isxdigit(static_cast<unsigned char>(line_[at_])) &&
           digitValue(line_[at_]) < base)
      token.number = token.number * static_cast<std::uint32_t>(base) +
                     static_cast<std::uint32_t>(digitValue(line_[at_++]));
    // A U is just skipped; an L makes the number four bytes long in raw data.
    for (; at_ < line_.size() && std::strchr("lLuU", line_[at_]); ++at_)
      token.isLong = token.isLong || line_[at_] == 'l' || line_[at_] == 'L';
    return token;
  }

  // Starts on the opening quote. A wide text keeps the same bytes here and is merely marked; raw
  // data turns it into UTF-16 later.
  Token text(bool wide) {
    Token token;
    token.kind = Token::Kind::text;
    token.isLong = wide;
    for (++at_; at_ < line_.size();) {
      const char character = line_[at_++];
      if (character == '\\') {
        token.text += escaped();
      } else if (character != '"') {
        token.text += character;
      } else if (line_.substr(at_, 1) == "\"") {
        token.text += line_[at_++];  // two quotes are one that is meant
      } else {
        return token;
      }
    }
    throw SourceError(place_, "the text has no closing quote");
  }

  char escaped() {
    if (at_ == line_.size()) return '\\';
    const char code = line_[at_++];
    // The two strings belong together by position, so a new code needs its value at the same
    // place.
    constexpr std::string_view codes = "ntrabfv\\\"'", values = "\n\t\r\a\b\f\v\\\"'";
    if (const std::size_t known = codes.find(code); known != codes.npos) return values[known];
    const int base = code == 'x' || code == 'X' ? 16 : 8;
    int value = 0, digits = 0;
    // An octal escape has no letter in front, so the character just taken is its first digit and
    // must be read again. \101 gives (1 * 8 + 0) * 8 + 1 = 65, the same as \x41. With \9 no digit
    // fits, which is the error below.
    if (base == 8) --at_;
    const int most = base == 16 ? 2 : 3;
    for (; digits < most && at_ < line_.size() &&
           std::isxdigit(static_cast<unsigned char>(line_[at_])) && digitValue(line_[at_]) < base;
         ++digits)
      value = value * base + digitValue(line_[at_++]);
    if (digits == 0) throw SourceError(place_, std::string("unknown escape \\") + code);
    return static_cast<char>(value);
  }

  std::string_view line_;
  Place place_;
  std::size_t at_ = 0;
};

}  // namespace

std::vector<Token> cutLine(std::string_view line, const Place& place) {
  return LineCutter(line, place).cut();
}

void Source::define(const std::string& name, const std::string& value) {
  // The tokens have no place yet; expand gives them that of the name they replace. A later
  // definition replaces an earlier one.
  values_[name] = cutLine(value, {});
}

std::vector<Token> Source::read(const std::filesystem::path& file) {
  readFile(file, 0);
  Token end;
  // Takes the last token's place, so that an error about a missing rest points to the end of what
  // was written.
  end.place =
      tokens_.empty() ? Place{std::make_shared<std::string>(file), 1} : tokens_.back().place;
  if (!conditions_.empty()) throw SourceError(end.place, "an #if has no #endif");
  tokens_.push_back(end);
  return std::move(tokens_);
}

// The first folder that has the file wins, beginning with that of the file that names it. So from
// must have a file. Each hit is noted for the build.
std::filesystem::path Source::find(const std::string& wanted, const Place& from) {
  std::string name = wanted;
  // Lets paths written with backslashes work where the slash parts folders.
  std::replace(name.begin(), name.end(), '\\', '/');
  std::vector<std::filesystem::path> folders = includeFolders_;
  folders.insert(folders.begin(), std::filesystem::path(*from.file).parent_path());
  for (const std::filesystem::path& folder : folders)
    if (const auto path = (folder / name).lexically_normal();
        std::filesystem::is_regular_file(path)) {
      files_.insert(path);
      return path;
    }
  throw SourceError(from, "there is no file " + name);
}

void Source::readFile(const std::filesystem::path& file, int depth) {
  const auto name = std::make_shared<const std::string>(file);
  // The outermost file has depth 0, so 32 levels of includes pass and the 33rd fails.
  if (depth > deepestNesting) throw SourceError({name, 1}, "files include each other");
  if (readOnce_.contains(file)) return;
  if (!std::filesystem::is_regular_file(file)) throw SourceError({}, "there is no file " + *name);
  files_.insert(file);
  // Headers are for the C++ code too: only their # lines count.
  const bool isHeader = file.extension() == ".h";
  const std::string text = withoutComments(readText(file));
  Place place{name, 0};
  for (std::size_t start = 0; start < text.size();) {
    std::string line;
    ++place.line;
    // A joined line belongs to its first line, while place counts on through the others.
    const Place first = place;
    for (bool more = true; more;) {
      const std::size_t end = std::min(text.find('\n', start), text.size());
      line.append(text, start, end - start);
      start = end + 1;
      if (line.ends_with('\r')) line.pop_back();
      // Comments are blank by now, so a backslash at the end of a // comment joins nothing. One at
      // the very end of the file does not either.
      more = line.ends_with('\\') && start < text.size();
      if (more) {
        // A blank in place of the backslash keeps the words of both lines apart.
        line.back() = ' ';
        ++place.line;
      }
    }
    const std::size_t begin = line.find_first_not_of(" \t");
    // These lines are looked at in skipped parts too, or the #endif of a skipped part would never
    // be seen.
    if (begin != line.npos && line[begin] == '#')
      readDirective(std::string_view(line).substr(begin + 1), first, depth);
    else if (reading() && !isHeader)
      expand(cutLine(line, first), tokens_, 0);
  }
}

void Source::readDirective(std::string_view line, const Place& place, int depth) {
  const std::size_t start = std::min(line.find_first_not_of(" \t"), line.size());
  std::size_t end = start;
  while (end < line.size() && continuesWord(line[end])) ++end;
  const std::string name(line.substr(start, end - start));
  const std::string_view rest = line.substr(end);
  // Comes before the test of reading, so that nested conditions in a skipped part are still
  // counted.
  if (name.starts_with("if") || name.starts_with("el") || name == "endif")
    return readCondition(name, rest, place);
  if (!reading()) return;
  if (name == "pragma") {
    if (rest.find("once") != rest.npos) readOnce_.insert(*place.file);
  } else if (name == "include") {
    const std::size_t open = rest.find_first_of("\"<"), close = rest.find_last_of("\">");
    if (open == rest.npos || close <= open) throw SourceError(place, "#include needs a file name");
    readFile(find(std::string(rest.substr(open + 1, close - open - 1)), place), depth + 1);
  } else if (name == "define" || name == "undef") {
    std::size_t nameEnd = rest.find_first_not_of(" \t");
    // If nothing but blanks follows, this is the end of the line: the name stays empty and gives
    // the error below.
    const std::size_t nameStart = std::min(nameEnd, rest.size());
    for (nameEnd = nameStart; nameEnd < rest.size() && continuesWord(rest[nameEnd]);) ++nameEnd;
    const std::string defined(rest.substr(nameStart, nameEnd - nameStart));
    if (defined.empty()) throw SourceError(place, "#" + name + " needs a name");
    // The bracket counts just when it touches the name: #define A (1) gives A a value, #define
    // A(x) is passed over.
    if (name == "undef")
      values_.erase(defined);
    else if (rest.substr(nameEnd, 1) != "(")  // those with parameters are for the C++ code
      values_[defined] = cutLine(rest.substr(nameEnd), place);
  } else if (name == "error") {
    throw SourceError(place, std::string(rest));
  } else if (!name.empty()) {
    throw SourceError(place, "unknown line #" + name);
  }
}

void Source::readCondition(const std::string& name, std::string_view rest, const Place& place) {
  const auto isDefined = [&] {
    const auto tokens = cutLine(rest, place);
    if (tokens.empty()) throw SourceError(place, "#" + name + " needs a name");
    return values_.contains(tokens[0].text);
  };
  if (name.starts_with("if")) {
    // Must be asked before the new condition is pushed, since it is about the part around this
    // one.
    const bool outside = reading();
    // In a skipped part the expression is not even read, so errors in it don't matter there.
    const bool holds = outside && (name == "ifdef"    ? isDefined()
                                   : name == "ifndef" ? !isDefined()
                                                      : evaluate(rest, place));
    conditions_.push_back({holds, holds, outside});
    return;
  }
  if (conditions_.empty()) throw SourceError(place, "#" + name + " without an #if");
  Condition& condition = conditions_.back();
  if (name == "endif") {
    conditions_.pop_back();
  } else {
    // For #if 0, #elif 1, #else the second part becomes active and sets answered, which keeps the
    // third one out.
    condition.active =
        condition.outside && !condition.answered && (name == "else" || evaluate(rest, place));
    condition.answered = condition.answered || condition.active;
  }
}

bool Source::evaluate(std::string_view text, const Place& place) {
  std::vector<Token> tokens;
  const std::vector<Token> line = cutLine(text, place);
  for (std::size_t index = 0; index < line.size(); ++index) {
    // Names behind defined must be kept from expand, which would put their values in place before
    // they could be looked up.
    if (line[index].text != "defined") {
      expand({line[index]}, tokens, 0);
      continue;
    }
    const bool inBrackets = index + 1 < line.size() && line[index + 1].text == "(";
    // Moves to the name, past the bracket if there is one; the closing one is skipped at the end
    // of the round.
    index += inBrackets ? 2 : 1;
    if (index >= line.size()) throw SourceError(place, "defined needs a name");
    Token answer = line[index];
    answer.kind = Token::Kind::number;
    answer.number = values_.contains(line[index].text);
    tokens.push_back(answer);
    index += inBrackets;
  }
  // A word's number was never set and is still 0, so changing the kind is enough.
  for (Token& token : tokens)  // what nobody defined counts as 0
    if (token.kind == Token::Kind::word) token.kind = Token::Kind::number;
  Token end;
  end.place = place;
  tokens.push_back(end);
  Tokens stream(std::move(tokens));
  return stream.expression() != 0;
}

void Source::expand(const std::vector<Token>& tokens, std::vector<Token>& out, int depth) const {
  for (const Token& token : tokens) {
    const auto value = token.kind == Token::Kind::word ? values_.find(token.text) : values_.end();
    // A name defined as nothing stays in the text as it is, though defined and #ifdef still find
    // it.
    if (value == values_.end() || value->second.empty() || depth > deepestNesting) {
      out.push_back(token);
      continue;
    }
    // An index and not a pointer, since out may move while it grows. The value isn't empty here,
    // so there is a token at this index afterwards.
    const std::size_t first = out.size();
    expand(value->second, out, depth + 1);
    // Errors should name the line where the name is used, and the parser skips LANGUAGE by these
    // line numbers.
    for (std::size_t index = first; index < out.size(); ++index) out[index].place = token.place;
    // The value's own first token usually stood behind a blank in its #define line. Left so, it
    // would break a file name without quotes in two.
    out[first].afterBlank = token.afterBlank;
    if (out.size() == first + 1) out[first].raw = token.raw;  // it may be part of a file name
  }
}

}  // namespace rescompile
