/*
 * Walks through a text word by word and reports the next one that looks wrong, with its kind and a
 * proposed replacement. next takes a word from nextWord, leaves out those inside addresses and has
 * look judge the rest by the dictionary and the switches. The place reached is kept between calls
 * as a byte offset, and a replacement moves it along, so that the walk can go on after a change.
 */
#include "platform/spelling/word_walk.h"

#include <algorithm>

#include "platform/kernel/characters.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"

namespace platform::spelling {

namespace {

bool isDigit(char32_t letter) { return letter >= '0' && letter <= '9'; }
bool isApostrophe(char32_t letter) { return letter == '\'' || letter == U'\u2019'; }
bool isBlank(char32_t letter) {
  return letter == ' ' || letter == '\t' || letter == '\r' || letter == '\n' ||
         letter == U'\u00A0' || letter == U'\u3000';
}
// True only for a letter that has another form in lower case; digits and scripts without case are
// neither upper nor lower.
bool isUpper(char32_t letter) { return lowerCase(letter) != letter; }
bool isLower(char32_t letter) { return upperCase(letter) != letter; }

// Zero beyond the end; it is no letter, digit or blank, so callers need no check of their own.
char32_t letterAt(std::string_view text, std::size_t place) {
  return place < text.size() ? nextCode(text, place) : U'\0';
}
char32_t letterBefore(std::string_view text, std::size_t place) {
  return place > 0 ? letterAt(text, previousCharacter(text, place)) : U'\0';
}

std::string capitalized(const std::string& word) {
  const std::string_view lower = word;
  const std::size_t first = nextCharacter(lower, 0);
  return upperCase(lower.substr(0, first)) + lowerCase(lower.substr(first));
}

bool isAbbreviation(const std::string& word) {
  return toUtf32(word).size() > 1 && lowerCase(word) != word && upperCase(word) == word;
}
// "Word" and "word" aren't, "wOrd" and "WOrd" are.
bool isMixedCase(const std::string& word) {
  const std::u32string letters = toUtf32(word);
  // The first letter is skipped, so the word must not be empty.
  return std::any_of(letters.begin() + 1, letters.end(), isUpper) && !isAbbreviation(word);
}
// "2nd", "MP3" and "B52" are as they should be; "he11o" isn't.
bool hasStrayDigit(const std::u32string& word) {
  const auto digit = std::ranges::find_if(word, isDigit);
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
  // Moves only backwards, and only when a word starts exactly here and repeats the one before it.
  if (place < place_ && word && word->begin == place && isRepeated(*word)) place_ = place;
}

// Starts at the first letter or digit from `from` on. An apostrophe stays inside when a letter
// follows: "don't" is one word, but "dogs' tails" gives "dogs" first.
std::optional<WordWalk::Word> WordWalk::nextWord(std::size_t from) const {
  std::optional<Word> word;
  for (std::size_t place = from; place < text_.size();) {
    const std::size_t begin = place;
    const char32_t letter = nextCode(text_, place);
    if (isLetterOrDigit(letter)) {
      if (!word) word = Word{begin, place};
      word->end = place;
    } else if (word && !(isApostrophe(letter) && isLetter(letterAt(text_, place)))) {
      break;
    }
  }
  return word;
}

// Of a page, a person or a file: "www.example.org", "ann@example.org", "C:\\a.txt".
bool WordWalk::isWithinAddress(const Word& word) const {
  // Widens the word to the blanks around it, since the signs of an address lie outside the word.
  std::size_t begin = word.begin, end = word.end;
  while (begin > 0 && !isBlank(letterBefore(text_, begin))) begin = previousCharacter(text_, begin);
  while (end < text_.size() && !isBlank(letterAt(text_, end))) end = nextCharacter(text_, end);
  const std::string_view piece = std::string_view(text_).substr(begin, end - begin);
  if (piece.find_first_of("@\\") != std::string_view::npos ||
      piece.find("://") != std::string_view::npos)
    return true;
  for (std::size_t dot = piece.find('.'); dot != std::string_view::npos;
       dot = piece.find('.', dot + 1)) {
    const char32_t next = letterAt(piece, dot + 1);
    // "a.txt" counts, but "end.Next" doesn't: a capital behind the dot is taken as a new sentence
    // with the blank missing.
    if (isLetterOrDigit(letterBefore(piece, dot)) && isLetterOrDigit(next) && !isUpper(next))
      return true;
  }
  return false;
}

bool WordWalk::isRepeated(const Word& word) const {
  const std::size_t length = word.end - word.begin;
  std::size_t end = word.begin;
  while (end > 0 && isBlank(letterBefore(text_, end))) end = previousCharacter(text_, end);
  if (end == word.begin || end < length) return false;
  const std::size_t begin = end - length;
  const char32_t before = letterBefore(text_, begin);
  // In "bathe the" the last three letters match, but the "a" before them shows that they are only
  // part of a word.
  return equalIgnoringCase(std::string_view(text_).substr(begin, length),
                           std::string_view(text_).substr(word.begin, length)) &&
         !isLetterOrDigit(before) && !isApostrophe(before) && before != '-';
}

std::optional<Problem> WordWalk::look(const Word& place, const Dictionary& dictionary,
                                      const Checks& checks) const {
  const std::string word = text_.substr(place.begin, place.end - place.begin);
  const auto problem = [&](SpellingEvent kind, const std::string& replacement) {
    return Problem{kind, place.begin, word, replacement};
  };
  const std::u32string letters = toUtf32(word);
  if (std::ranges::none_of(letters, isLetter) || ignored_.contains(word)) return std::nullopt;
  // Comes before the dictionary, which would pass a doubled word as right.
  if (checks.doubleWords && isRepeated(place)) return problem(SPELL_DOUBLE_WORD, "");
  if (std::ranges::any_of(letters, isDigit)) {
    if (!checks.digits || !hasStrayDigit(letters)) return std::nullopt;
    return problem(SPELL_WORD_WITH_DIGITS, word);
  }
  if (checks.skipsAbbreviations && isAbbreviation(word)) return std::nullopt;
  if (dictionary.knows(word)) return std::nullopt;
  // "paris" is unknown but "Paris" is known, which makes it a matter of capitals; "tHe" has mixed
  // case. With the switch for its kind off, the word ends up as unknown.
  for (const std::string& other : {lowerCase(word), capitalized(word), upperCase(word)}) {
    if (other == word || !dictionary.knows(other)) continue;
    if (checks.mixedCase && isMixedCase(word)) return problem(SPELL_MIXED_CASE, other);
    if (checks.capitals && !isMixedCase(word)) return problem(SPELL_CAPITALS, other);
  }
  return problem(SPELL_UNKNOWN_WORD, word);
}

std::optional<Problem> WordWalk::next(const Dictionary& dictionary, const Checks& checks) {
  while (const auto word = nextWord(place_)) {
    // Moved before the word is judged, so the next call goes on behind a reported one.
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
  // With the walk at 7, three bytes at 4 replaced by five move it to 9. A place inside the
  // replaced piece goes to the end of the new text, and one before it stays.
  if (place_ >= end)
    place_ = place_ - length + text.size();
  else if (place_ > place)
    place_ = place + text.size();
}

std::optional<std::size_t> WordWalk::find(const std::string& word, std::size_t from) const {
  // Whole words in the same case only.
  for (auto found = nextWord(std::min(from, text_.size())); found; found = nextWord(found->end))
    if (text_.compare(found->begin, found->end - found->begin, word) == 0) return found->begin;
  return std::nullopt;
}

}  // namespace platform::spelling
