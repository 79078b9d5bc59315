// The text of an INI file: reading and changing it line by line, so that comments, order and
// repeated keys survive. Knows nothing of files.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

class IniText {
 public:
  IniText() = default;
  explicit IniText(std::string_view content);
  std::string content() const;

  std::vector<std::string> sectionNames() const;
  bool hasSection(std::string_view section) const;
  // The section's lines as they stand, but for blank ones and blanks around them.
  std::vector<std::string> lines(std::string_view section) const;
  std::vector<std::string> keys(std::string_view section) const;
  // Without blanks and a pair of quotes around it.
  std::optional<std::string> value(std::string_view section, std::string_view key) const;

  void setValue(std::string_view section, std::string_view key, std::string_view value);
  void setLines(std::string_view section, const std::vector<std::string>& lines);
  // False: there was nothing to remove.
  bool removeKey(std::string_view section, std::string_view key);
  bool removeSection(std::string_view section);

 private:
  // Lines from `begin` up to `end` belong to the section; its heading stands before them.
  struct Range {
    std::size_t begin;
    std::size_t end;
  };
  std::optional<Range> find(std::string_view section) const;
  Range findOrAdd(std::string_view section);
  std::optional<std::size_t> findKey(std::string_view section, std::string_view key) const;

  std::vector<std::string> lines_;
  std::string lineEnd_ = "\r\n";
};

}  // namespace platform
