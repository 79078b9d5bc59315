// The words of a language, with those that the person or the program has added. The system's
// dictionary is read once for all.
#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

namespace platform::spelling {

class LanguageDictionary;

class Dictionary {
 public:
  Dictionary();

  bool isThere() const { return language_ != nullptr; }  // else every word counts as right
  bool knows(const std::string& word) const;
  std::vector<std::string> suggestionsFor(const std::string& word) const;

  // A text file with a word a line, after a line that begins with "#".
  void addWordList(const std::string& path);
  void addWord(const std::string& word) { ownWords_.insert(word); }

 private:
  bool isOwnWord(const std::string& word) const;

  const std::shared_ptr<LanguageDictionary> language_;
  std::set<std::string> ownWords_;
};

// Behind the words of such a file, which is made when it isn't there.
bool appendToWordList(const std::string& path, const std::string& word);

}  // namespace platform::spelling
