/*
 * Reads a header line from left to right and splits it into people. Plain signs gather in text_,
 * while quoted strings, comments and bracketed addresses are taken in one go. A comma, a
 * semicolon, the end of the line or a second bracketed address calls finish(), which settles name
 * and address, stores them and clears the state for the next person. Without brackets, readWords()
 * has to tell names from addresses, and may store people itself.
 */
#include "platform/mailstore/mime/address_list.h"

#include <algorithm>
#include <utility>

#include "platform/kernel/letters.h"

namespace platform::mail {
namespace {

constexpr std::string_view blanks = " \t\r\n";

std::string_view trimmed(std::string_view text, std::string_view signs = blanks) {
  const std::size_t begin = text.find_first_not_of(signs);
  return begin == std::string_view::npos
             ? std::string_view()
             : text.substr(begin, text.find_last_not_of(signs) + 1 - begin);
}

// Within quotation marks these signs have no meaning.
constexpr std::pair<char, char> quotedSigns[] = {{' ', '\x01'}, {'@', '\x02'}};
// Blank and "@" are swapped for control signs here and brought back by unquoted(), so the searches
// in between see only those that separate something.
void quote(std::string& text) {
  for (const auto& [sign, quoted] : quotedSigns) std::ranges::replace(text, sign, quoted);
}
std::string unquoted(std::string_view quotedText) {
  std::string text(quotedText);
  for (const auto& [sign, quoted] : quotedSigns) std::ranges::replace(text, quoted, sign);
  return text;
}

constexpr std::string_view schemes[] = {"mailto:", "smtp:"};

// Without what senders write around it: "<mailto:a@b.c>", "[SMTP:a@b.c]", "<@relay:a@b.c>".
std::string bareAddress(std::string_view text) {
  text = trimmed(text, " \t\r\n<>");
  if (text.starts_with('[') && text.ends_with(']')) text = text.substr(1, text.size() - 2);
  // More than two signs, as a lone apostrophe would count as both ends.
  if (text.size() > 2 && text.starts_with('\'') && text.ends_with('\''))
    text = text.substr(1, text.size() - 2);
  for (const std::string_view scheme : schemes)
    if (equalIgnoringCase(text.substr(0, scheme.size()), scheme)) text.remove_prefix(scheme.size());
  const std::size_t route = text.starts_with('@') ? text.rfind(':') : std::string_view::npos;
  if (route != std::string_view::npos) text.remove_prefix(route + 1);
  const std::size_t at = text.find('@');
  if (at == std::string_view::npos) return unquoted(text);
  const std::string_view host = trimmed(text.substr(at + 1));
  return unquoted(trimmed(text.substr(0, at))) + "@" +
         std::string(host.substr(0, host.find_last_not_of('.') + 1));
}

// As archives of mailing lists write it: "bob at example.org". Empty: it is none.
std::string archivedAddress(std::string_view text) {
  constexpr std::string_view at = " at ";
  const std::size_t end = text.find(' ');
  if (end == std::string_view::npos || text.substr(end, at.size()) != at) return {};
  const std::string_view host = text.substr(end + at.size());
  // The dot keeps phrases out: "meet at noon" gives no address.
  const bool isHost = host.find('.') != host.npos && host.find_first_of(" @") == host.npos;
  return isHost ? std::string(text.substr(0, end)) + "@" + std::string(host) : std::string();
}

// A mail can hold millions of signs that never find their other half, so that none is looked for
// once it is missing.
class AddressReader {
 public:
  explicit AddressReader(std::string_view line) : line_(line) {}

  std::vector<WrittenAddress> read() {
    while (place_ < line_.size()) readSign();
    finish();
    return std::move(found_);
  }

 private:
  void readSign() {
    const char sign = line_[place_];
    // Both leave place_ alone when the other half is missing. The sign is then stepped over: a
    // quotation mark is dropped, a "(" becomes text.
    if ((sign == '"' && readQuoted()) || (sign == '(' && readComment())) return;
    ++place_;
    if (sign == '<') {
      readBrackets();
    } else if (sign == ',' || sign == ';') {
      finish();
    } else if (sign == ':' && isGroup()) {
      text_.clear();
    } else if (sign != '"' && sign != '>') {
      text_ += sign;
      hasAt_ = hasAt_ || sign == '@';
    }
  }

  // What stands before this colon is the name of several people.
  bool isGroup() const {
    const std::string_view before = text_;
    return !hasAt_ && std::ranges::none_of(schemes, [&](std::string_view scheme) {
      const std::size_t size = scheme.size() - 1;
      return before.size() >= size &&
             equalIgnoringCase(before.substr(before.size() - size), scheme.substr(0, size));
    });
  }

  bool readQuoted() {
    std::string quoted;
    std::size_t end = place_ + 1;
    while (!isQuoteOpen_ && end < line_.size() && line_[end] != '"') {
      // A backslash takes the next sign as it is, even a quotation mark.
      if (line_[end] == '\\' && end + 1 < line_.size()) ++end;
      quoted += line_[end++];
    }
    isQuoteOpen_ = isQuoteOpen_ || end >= line_.size();
    if (isQuoteOpen_) return false;
    place_ = end + 1;
    quote(quoted);
    // Directly before an "@" the marks belong to the address and stay, as in "a b"@c.d; otherwise
    // they are dropped.
    text_ += line_.substr(place_, 1) == "@" ? '"' + quoted + '"' : quoted;
    return true;
  }

  bool readComment() {
    std::size_t end = place_;
    for (int depth = 0; !isCommentOpen_ && end < line_.size(); ++end) {
      // Comments can nest: in "(a (b) c)" the depth goes 1, 2, 1, 0, and only the last ")" ends
      // it.
      depth += line_[end] == '(' ? 1 : line_[end] == ')' ? -1 : 0;
      if (depth == 0) break;
    }
    isCommentOpen_ = isCommentOpen_ || end >= line_.size();
    if (isCommentOpen_) return false;
    comment_ = line_.substr(place_ + 1, end - place_ - 1);
    place_ = end + 1;
    return true;
  }

  void readBrackets() {
    // Taken out before finish() runs, which would otherwise see the next person's name as text of
    // the former one. name_ is set afterwards, since finish() empties it.
    const std::string name = std::exchange(text_, {});
    if (!address_.empty()) finish();  // several people, without a comma between them
    name_ = name;
    // A comma or semicolon also ends the address, so that a missing ">" doesn't swallow the next
    // person. The sign found is left for readSign().
    const std::size_t end = std::min(line_.find_first_of(">,;", place_), line_.size());
    address_ = bareAddress(line_.substr(place_, end - place_));
    hasBrackets_ = true;
    place_ = end;
  }

  void finish() {
    const std::string text = std::exchange(text_, {});
    std::string name(trimmed(std::exchange(name_, {})));
    // The name before the brackets wins, then the text behind them, then the comment. Without
    // brackets readWords() also sets address_, so this must run before address_ is looked at.
    if (name.empty()) name = hasBrackets_ ? std::string(trimmed(text)) : readWords(trimmed(text));
    if (name.empty()) name = trimmed(comment_);
    // Empty places, as in ",,", store nobody.
    if (!name.empty() || !address_.empty()) found_.push_back({unquoted(name), address_});
    address_.clear();
    comment_.clear();
    hasBrackets_ = hasAt_ = false;
  }

  // Without brackets only the "@" tells an address from a name. Gives what is left of the name.
  std::string readWords(std::string_view text) {
    // Somebody on the same computer as the sender.
    if (text.find_first_of(" \t\r\n\x01") == std::string_view::npos && !text.starts_with("=?")) {
      // A single word is an address even without "@", like "root". An encoded word, or a quoted
      // name with a blank in it, doesn't get here.
      address_ = bareAddress(text);
      return {};
    }
    address_ = archivedAddress(text);
    if (!address_.empty()) return {};
    std::string name;
    // The text is trimmed before each round, so a word has at least one sign and the loop moves
    // on.
    for (; !text.empty(); text = trimmed(text)) {
      const std::string_view word = text.substr(0, text.find_first_of(blanks));
      text.remove_prefix(word.size());
      // An "@" at the very start makes no address: "@bob" stays in the name.
      if (word.find('@', 1) == std::string_view::npos) {
        (name += name.empty() ? "" : " ") += word;
        continue;
      }
      if (!address_.empty()) found_.push_back({unquoted(std::exchange(name, {})), address_});
      address_ = bareAddress(word);
    }
    return name;
  }

  const std::string_view line_;
  std::size_t place_ = 0;
  std::vector<WrittenAddress> found_;
  // These hold for the whole line, so finish() leaves them alone.
  bool isQuoteOpen_ = false, isCommentOpen_ = false;
  // Of the person that is being read.
  std::string text_, name_, comment_, address_;
  bool hasBrackets_ = false, hasAt_ = false;
};

}  // namespace

std::vector<WrittenAddress> readAddresses(std::string_view line) {
  return AddressReader(line).read();
}

}  // namespace platform::mail
