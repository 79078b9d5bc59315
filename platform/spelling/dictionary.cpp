/*
 * Decides whether a word is spelt right by asking a Hunspell dictionary for the user's language
 * and a set of added words. Each Dictionary has its own added words, while the loaded language
 * dictionary is shared and guarded by a lock. Words arrive as UTF-8 and are converted to the
 * character set of the dictionary; suggestions are converted back. Added words can also be read
 * from a list file or appended to one.
 */
#include "platform/spelling/dictionary.h"

#include <iconv.h>
#include <unicode/uscript.h>
#include <unistd.h>

#include <algorithm>
#include <clocale>
#include <fstream>
#include <hunspell/hunspell.hxx>
#include <mutex>

#include "platform/kernel/characters.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/unicode.h"

namespace platform::spelling {

namespace {

constexpr char dictionaryFolder[] = "/usr/share/hunspell/";
constexpr char usualLanguage[] = "en_US";
constexpr char americanEnglish[] = "#LID 24941\r\n";

// "de_DE" of "de_DE.UTF-8".
std::string languageOfUser() {
  // The first variable that is set and not empty decides, even if no dictionary exists for its
  // language.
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
    // Both files must be readable. A language with a slash is passed over, so that the path stays
    // directly in the folder.
    if (!language.empty() && language.find('/') == std::string::npos &&
        access((path + ".dic").c_str(), R_OK) == 0 && access((path + ".aff").c_str(), R_OK) == 0)
      return path;
  }
  return {};
}

// Between UTF-8 and the character set of a dictionary.
class CharacterSet {
 public:
  explicit CharacterSet(std::string name) {
    constexpr std::string_view maker = "microsoft-";
    // "microsoft-cp1251" becomes "cp1251", a name that iconv knows.
    if (name.starts_with(maker)) name.erase(0, maker.size());
    to_ = iconv_open(name.c_str(), "UTF-8");
    from_ = iconv_open("UTF-8", name.c_str());
  }
  ~CharacterSet() {
    for (const iconv_t each : {to_, from_})
      if (each != none()) iconv_close(each);
  }
  CharacterSet(const CharacterSet&) = delete;
  CharacterSet& operator=(const CharacterSet&) = delete;

  // Empty for a word with letters that the other side lacks.
  std::string encoded(const std::string& text) const { return converted(to_, text); }
  std::string decoded(const std::string& bytes) const { return converted(from_, bytes); }

 private:
  static iconv_t none() { return reinterpret_cast<iconv_t>(-1); }
  static std::string converted(iconv_t conversion, std::string text) {
    // Without a conversion only ASCII passes, unchanged; other text counts as not convertible.
    if (conversion == none()) return isAscii(text) ? text : std::string();
    std::string result(text.size() * 4 + 8, '\0');
    char *from = text.data(), *to = result.data();
    std::size_t left = text.size(), room = result.size();
    // Puts the descriptor back into its first state, as an earlier failed word may have left it in
    // the middle.
    iconv(conversion, nullptr, nullptr, nullptr, nullptr);
    // A count above zero means that letters were replaced by similar ones, which is refused like
    // an error.
    if (iconv(conversion, &from, &left, &to, &room) != 0) return {};
    // The last letter is held back in sets where marks may follow it.
    iconv(conversion, nullptr, nullptr, &to, &room);
    result.resize(result.size() - room);
    return result;
  }

  iconv_t to_;
  iconv_t from_;
};

}  // namespace

// Those that the language of a dictionary is written in.
std::vector<UScriptCode> scriptsOf(const std::string& path) {
  constexpr int32_t most = 8;
  std::vector<UScriptCode> scripts(most);
  UErrorCode error = U_ZERO_ERROR;
  const std::string language = path.substr(path.rfind('/') + 1);
  const int32_t count = uscript_getCode(language.c_str(), scripts.data(), most, &error);
  // An unknown language, or one with more than eight scripts, gives an empty list, with which no
  // word is turned away.
  scripts.resize(U_SUCCESS(error) ? static_cast<std::size_t>(count) : 0);
  return scripts;
}

class LanguageDictionary {
 public:
  // `path` has no ending. The character set is read from the loaded dictionary, so words_ must
  // stay declared before letters_.
  explicit LanguageDictionary(const std::string& path)
      : scripts_(scriptsOf(path)),
        words_((path + ".aff").c_str(), (path + ".dic").c_str()),
        letters_(words_.get_dict_encoding()) {}

  // The weak pointer lets the dictionary go with its last user, and a later call loads it again.
  // The lock is held while loading, so two threads can't load it twice. A search that finds
  // nothing is repeated at the next call.
  static std::shared_ptr<LanguageDictionary> get() {
    static std::mutex lock;
    static std::weak_ptr<LanguageDictionary> shared;
    const std::lock_guard guard(lock);
    std::shared_ptr<LanguageDictionary> dictionary = shared.lock();
    const std::string path = dictionary ? std::string() : findDictionary();
    if (!path.empty()) shared = dictionary = std::make_shared<LanguageDictionary>(path);
    return dictionary;
  }

  // A dictionary of English can say nothing about Greek.
  bool concerns(const std::string& word) const {
    // Only the first letter is looked at. Common and inherited characters, such as digits and
    // marks, belong to no one script and pass.
    std::size_t place = 0;
    UErrorCode error = U_ZERO_ERROR;
    const UScriptCode script =
        uscript_getScript(static_cast<UChar32>(nextCode(word, place)), &error);
    return scripts_.empty() || script <= USCRIPT_INHERITED ||
           std::ranges::find(scripts_, script) != scripts_.end();
  }
  bool knows(const std::string& word) {
    const std::lock_guard guard(lock_);
    const std::string written = encoded(word);
    return !written.empty() && words_.spell(written);
  }
  std::vector<std::string> suggestionsFor(const std::string& word) {
    const std::lock_guard guard(lock_);
    const std::string written = encoded(word);
    if (written.empty()) return {};
    std::vector<std::string> suggestions = words_.suggest(written);
    for (std::string& each : suggestions) each = letters_.decoded(each);
    // Those that could not be converted are empty by now.
    std::erase(suggestions, "");
    return suggestions;
  }

 private:
  // Dictionaries have the plain apostrophe.
  std::string encoded(const std::string& word) const {
    constexpr std::string_view apostrophe = "\u2019";
    std::string plain = cleanUtf8(word);
    for (std::size_t place = 0; (place = plain.find(apostrophe, place)) != std::string::npos;)
      plain.replace(place, apostrophe.size(), "'");
    return letters_.encoded(plain);
  }

  const std::vector<UScriptCode> scripts_;
  std::mutex lock_;
  Hunspell words_;
  const CharacterSet letters_;
};

Dictionary::Dictionary() : language_(LanguageDictionary::get()) {}

// As it was added, and also at the beginning of a sentence.
bool Dictionary::isOwnWord(const std::string& word) const {
  if (ownWords_.contains(word)) return true;
  const std::size_t first = nextCharacter(word, 0);
  // With "paris" added, "Paris" and "PARIS" are right too; with "Paris" added, "paris" and "PARIS"
  // are not.
  return ownWords_.contains(lowerCase(std::string_view(word).substr(0, first)) +
                            word.substr(first)) ||
         (upperCase(word) == word && ownWords_.contains(lowerCase(word)));
}

bool Dictionary::knows(const std::string& word) const {
  return word.empty() || !language_ || !language_->concerns(word) || isOwnWord(word) ||
         language_->knows(word);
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
    if (!line.empty() && line[0] != '#') addWord(cleanUtf8(line));
  }
}

bool appendToWordList(const std::string& path, const std::string& word) {
  const std::string host = hostPath(path);
  std::string last = "\n";
  {
    std::ifstream before(host, std::ios::binary | std::ios::ate);
    const bool isNew = !before || before.tellg() == std::streampos(0);
    // An empty `last` stands for a new or empty file, which gets the heading line first. Otherwise
    // it holds the last byte, which tells whether the final line still needs its end before the
    // word is added.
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
  // Closing writes what is still buffered, so a full disk shows in the result.
  file.close();
  return !file.fail();
}

}  // namespace platform::spelling
