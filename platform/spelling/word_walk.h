// Goes through a text word by word and finds what may be wrong. Texts are UTF-8; places are offsets
// in their bytes.
#pragma once

#include <optional>
#include <set>
#include <string>

#include "platform/spelling/dictionary.h"
#include "platform/spelling/spelling.h"

namespace platform::spelling {

struct Checks {
  bool doubleWords = false;
  bool capitals = false;
  bool mixedCase = false;
  bool digits = false;
  bool skipsAbbreviations = false;
};

struct Problem {
  SpellingEvent kind = SPELL_UNKNOWN_WORD;
  std::size_t place = 0;
  std::string word;
  std::string replacement;
};

class WordWalk {
 public:
  void setText(std::string text);
  const std::string& text() const { return text_; }

  std::optional<Problem> next(const Dictionary& dictionary, const Checks& checks);
  void goTo(std::size_t place);
  // Back to a word that was changed, when it repeats the one before it now.
  void goToRepeated(std::size_t place);
  void ignoreAll(const std::string& word) { ignored_.insert(word); }

  // Later words keep their places' meaning.
  void replace(std::size_t place, std::size_t length, const std::string& text);
  // The next occurrence as a whole word, letter case as given.
  std::optional<std::size_t> find(const std::string& word, std::size_t from) const;

 private:
  struct Word {
    std::size_t begin = 0;
    std::size_t end = 0;
  };
  std::optional<Word> nextWord(std::size_t from) const;
  bool isWithinAddress(const Word& word) const;
  bool isRepeated(const Word& word) const;
  std::optional<Problem> look(const Word& word, const Dictionary& dictionary,
                              const Checks& checks) const;

  std::string text_;
  std::size_t place_ = 0;
  std::set<std::string> ignored_;
};

}  // namespace platform::spelling
