#include "platform/spelling/dictionary.h"

#include <unistd.h>

#include <algorithm>
#include <clocale>
#include <fstream>
#include <hunspell/hunspell.hxx>
#include <mutex>

#include "platform/kernel/ansi.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/utf8.h"

namespace platform::spelling {

namespace {

constexpr char dictionaryFolder[] = "/usr/share/hunspell/";
constexpr char usualLanguage[] = "en_US";
constexpr char americanEnglish[] = "#LID 24941\r\n";

// "de_DE" of "de_DE.UTF-8".
std::string languageOfUser() {
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* const value = getenv(name);
    if (value && *value)
      return std::string(value).substr(0, std::string(value).find_first_of(".@"));
  }
  return {};
}

std::string findDictionary() {
  for (const std::string& language : {languageOfUser(), std::string(usualLanguage)}) {
    const std::string path = dictionaryFolder + language;
    if (!language.empty() && language.find('/') == std::string::npos &&
        access((path + ".dic").c_str(), R_OK) == 0 && access((path + ".aff").c_str(), R_OK) == 0)
      return path;
  }
  return {};
}

}  // namespace

class LanguageDictionary {
 public:
  explicit LanguageDictionary(const std::string& path)
      : words_((path + ".aff").c_str(), (path + ".dic").c_str()),
        isUtf8_(words_.get_dict_encoding() == "UTF-8") {}

  static std::shared_ptr<LanguageDictionary> get() {
    static std::mutex lock;
    static std::weak_ptr<LanguageDictionary> shared;
    const std::lock_guard guard(lock);
    std::shared_ptr<LanguageDictionary> dictionary = shared.lock();
    const std::string path = dictionary ? std::string() : findDictionary();
    if (!path.empty()) shared = dictionary = std::make_shared<LanguageDictionary>(path);
    return dictionary;
  }

  bool knows(const std::string& word) {
    const std::lock_guard guard(lock_);
    return words_.spell(encoded(word));
  }
  std::vector<std::string> suggestionsFor(const std::string& word) {
    const std::lock_guard guard(lock_);
    std::vector<std::string> suggestions = words_.suggest(encoded(word));
    for (std::string& each : suggestions) each = isUtf8_ ? fromUtf8(each) : each;
    // What can't be written here would be a wrong word.
    std::erase_if(suggestions, [](const std::string& each) {
      return each.empty() || each.find('?') != std::string::npos;
    });
    return suggestions;
  }

 private:
  std::string encoded(const std::string& word) const {
    std::string plain = word;
    std::ranges::replace(plain, '\x92', '\'');
    return isUtf8_ ? toUtf8(plain) : plain;
  }

  std::mutex lock_;
  Hunspell words_;
  const bool isUtf8_;
};

Dictionary::Dictionary() : language_(LanguageDictionary::get()) {}

// As it was added, and also at the beginning of a sentence.
bool Dictionary::isOwnWord(const std::string& word) const {
  if (ownWords_.contains(word)) return true;
  std::string lower = word;
  lower[0] = lowerCase(lower[0]);
  return ownWords_.contains(lower) ||
         (upperCase(word) == word && ownWords_.contains(lowerCase(word)));
}

bool Dictionary::knows(const std::string& word) const {
  return word.empty() || !language_ || isOwnWord(word) || language_->knows(word);
}

std::vector<std::string> Dictionary::suggestionsFor(const std::string& word) const {
  return language_ ? language_->suggestionsFor(word) : std::vector<std::string>();
}

void Dictionary::addWordList(const std::string& path) {
  std::ifstream file(hostPath(path), std::ios::binary);
  for (std::string line; std::getline(file, line);) {
    while (!line.empty() && (line.back() == '\r' || line.back() == ' ' || line.back() == '\t'))
      line.pop_back();
    line = line.substr(0, line.find('\t'));
    if (!line.empty() && line[0] != '#') addWord(line);
  }
}

bool appendToWordList(const std::string& path, const std::string& word) {
  const std::string host = hostPath(path);
  std::string last = "\n";
  {
    std::ifstream before(host, std::ios::binary | std::ios::ate);
    const bool isNew = !before || before.tellg() == std::streampos(0);
    if (isNew) {
      last.clear();
    } else {
      before.seekg(-1, std::ios::end);
      last[0] = static_cast<char>(before.get());
    }
  }
  std::ofstream file(host, std::ios::binary | std::ios::app);
  if (last.empty()) file << americanEnglish;
  if (!last.empty() && last != "\n") file << "\r\n";
  file << word << "\r\n";
  file.close();
  return !file.fail();
}

}  // namespace platform::spelling
