// Reads resource text: takes in included files, obeys the # lines, puts the defined values in place
// of their names, and cuts the rest into tokens that know where they stand.
#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace rescompile {

struct Place {
  std::shared_ptr<const std::string> file;
  int line = 0;
};

class SourceError : public std::runtime_error {
 public:
  SourceError(const Place& place, const std::string& what)
      : std::runtime_error(
            (place.file ? *place.file + ":" + std::to_string(place.line) + ": " : "") + what) {}
};

struct Token {
  enum class Kind { word, number, text, mark, end } kind = Kind::end;
  std::string text;  // a word, a mark, or a text without its quotes
  std::uint32_t number = 0;
  bool isLong = false;     // a number with an L, a text of wide characters
  bool afterBlank = true;  // a file name without quotes ends at the next of these
  std::string raw;         // as written
  Place place;
};

class Source {
 public:
  // Included files are searched beside the file that names them, then in these folders.
  explicit Source(std::vector<std::filesystem::path> includeFolders)
      : includeFolders_(std::move(includeFolders)) {}

  void define(const std::string& name, const std::string& value);
  // Ends with a token of kind `end`.
  std::vector<Token> read(const std::filesystem::path& file);
  // Everything that was read, for the build.
  const std::set<std::filesystem::path>& files() const { return files_; }
  std::filesystem::path find(const std::string& name, const Place& from);

 private:
  struct Condition {
    bool active;    // this part is read
    bool answered;  // one part was, so the other ones aren't
    bool outside;   // the whole is read
  };

  void readFile(const std::filesystem::path& file, int depth);
  void readDirective(std::string_view line, const Place& place, int depth);
  void readCondition(const std::string& name, std::string_view rest, const Place& place);
  bool evaluate(std::string_view text, const Place& place);
  void expand(const std::vector<Token>& tokens, std::vector<Token>& out, int depth) const;
  bool reading() const { return conditions_.empty() || conditions_.back().active; }

  std::vector<std::filesystem::path> includeFolders_;
  std::set<std::filesystem::path> files_;
  std::set<std::filesystem::path> readOnce_;
  std::map<std::string, std::vector<Token>> values_;
  std::vector<Condition> conditions_;
  std::vector<Token> tokens_;
};

std::vector<Token> cutLine(std::string_view line, const Place& place);

}  // namespace rescompile
