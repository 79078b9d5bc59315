#include "platform/spelling/word_walk.h"

#include <algorithm>

#include "platform/kernel/ansi.h"

namespace platform::spelling {

namespace {

bool isDigit(char character) { return character >= '0' && character <= '9'; }
bool isLetter(char character) {
  return lowerCase(character) != upperCase(character) || character == '\xDF';
}
bool isApostrophe(char character) { return character == '\'' || character == '\x92'; }
bool isBlank(char character) {
  return character == ' ' || character == '\t' || character == '\r' || character == '\n' ||
         character == '\xA0';
}
bool isPartOfWord(char character) { return isLetter(character) || isDigit(character); }

bool isUpper(char character) { return lowerCase(character) != character; }
std::string capitalized(std::string word) {
  word = lowerCase(word);
  word[0] = upperCase(word[0]);
  return word;
}

bool isAbbreviation(const std::string& word) {
  return word.size() > 1 && lowerCase(word) != word && upperCase(word) == word;
}
// "Word" and "word" aren't, "wOrd" and "WOrd" are.
bool isMixedCase(const std::string& word) {
  return std::any_of(word.begin() + 1, word.end(), isUpper) && !isAbbreviation(word);
}
// "2nd", "MP3" and "B52" are as they should be; "he11o" isn't.
bool hasStrayDigit(const std::string& word) {
  const auto digit = std::ranges::find_if(word, isDigit);
  const auto isLower = [](char character) { return upperCase(character) != character; };
  return digit != word.end() && std::any_of(word.begin(), digit, isLower) &&
         std::any_of(digit, word.end(), isLower);
}

}  // namespace

void WordWalk::setText(std::string text) {
  text_ = std::move(text);
  place_ = 0;
}

void WordWalk::goTo(std::size_t place) { place_ = std::min(place, text_.size()); }

void WordWalk::goToRepeated(std::size_t place) {
  const auto word = nextWord(place);
  if (place < place_ && word && word->begin == place && isRepeated(*word)) place_ = place;
}

std::optional<WordWalk::Word> WordWalk::nextWord(std::size_t from) const {
  const auto first =
      std::find_if(text_.begin() + static_cast<std::ptrdiff_t>(from), text_.end(), isPartOfWord);
  if (first == text_.end()) return std::nullopt;
  auto last = first;
  while (last != text_.end() &&
         (isPartOfWord(*last) ||
          (isApostrophe(*last) && last + 1 != text_.end() && isLetter(last[1]))))
    ++last;
  return Word{static_cast<std::size_t>(first - text_.begin()),
              static_cast<std::size_t>(last - text_.begin())};
}

// Of a page, a person or a file: "www.example.org", "ann@example.org", "C:\\a.txt".
bool WordWalk::isWithinAddress(const Word& word) const {
  std::size_t begin = word.begin, end = word.end;
  while (begin > 0 && !isBlank(text_[begin - 1])) --begin;
  while (end < text_.size() && !isBlank(text_[end])) ++end;
  const std::string_view piece = std::string_view(text_).substr(begin, end - begin);
  if (piece.find_first_of("@\\") != std::string_view::npos ||
      piece.find("://") != std::string_view::npos)
    return true;
  for (std::size_t dot = piece.find('.'); dot != std::string_view::npos;
       dot = piece.find('.', dot + 1)) {
    if (dot > 0 && dot + 1 < piece.size() && isPartOfWord(piece[dot - 1]) &&
        isPartOfWord(piece[dot + 1]) && !isUpper(piece[dot + 1]))
      return true;
  }
  return false;
}

bool WordWalk::isRepeated(const Word& word) const {
  const std::size_t length = word.end - word.begin;
  std::size_t end = word.begin;
  while (end > 0 && isBlank(text_[end - 1])) --end;
  if (end == word.begin || end < length) return false;
  const std::size_t begin = end - length;
  return equalIgnoringCase(std::string_view(text_).substr(begin, length),
                           std::string_view(text_).substr(word.begin, length)) &&
         (begin == 0 || !(isPartOfWord(text_[begin - 1]) || isApostrophe(text_[begin - 1]) ||
                          text_[begin - 1] == '-'));
}

std::optional<Problem> WordWalk::look(const Word& place, const Dictionary& dictionary,
                                      const Checks& checks) const {
  const std::string word = text_.substr(place.begin, place.end - place.begin);
  const auto problem = [&](SpellingEvent kind, const std::string& replacement) {
    return Problem{kind, place.begin, word, replacement};
  };
  if (std::ranges::none_of(word, isLetter) || ignored_.contains(word)) return std::nullopt;
  if (checks.doubleWords && isRepeated(place)) return problem(SPELL_DOUBLE_WORD, "");
  if (std::ranges::any_of(word, isDigit)) {
    if (!checks.digits || !hasStrayDigit(word)) return std::nullopt;
    return problem(SPELL_WORD_WITH_DIGITS, word);
  }
  if (checks.skipsAbbreviations && isAbbreviation(word)) return std::nullopt;
  if (dictionary.knows(word)) return std::nullopt;
  for (const std::string& other : {lowerCase(word), capitalized(word), upperCase(word)}) {
    if (other == word || !dictionary.knows(other)) continue;
    if (checks.mixedCase && isMixedCase(word)) return problem(SPELL_MIXED_CASE, other);
    if (checks.capitals && !isMixedCase(word)) return problem(SPELL_CAPITALS, other);
  }
  return problem(SPELL_UNKNOWN_WORD, word);
}

std::optional<Problem> WordWalk::next(const Dictionary& dictionary, const Checks& checks) {
  while (const auto word = nextWord(place_)) {
    place_ = word->end;
    if (isWithinAddress(*word)) continue;
    if (auto problem = look(*word, dictionary, checks)) return problem;
  }
  place_ = text_.size();
  return std::nullopt;
}

void WordWalk::replace(std::size_t place, std::size_t length, const std::string& text) {
  const std::size_t end = place + length;
  text_.replace(place, length, text);
  if (place_ >= end)
    place_ = place_ - length + text.size();
  else if (place_ > place)
    place_ = place + text.size();
}

std::optional<std::size_t> WordWalk::find(const std::string& word, std::size_t from) const {
  for (auto found = nextWord(std::min(from, text_.size())); found; found = nextWord(found->end))
    if (text_.compare(found->begin, found->end - found->begin, word) == 0) return found->begin;
  return std::nullopt;
}

}  // namespace platform::spelling
