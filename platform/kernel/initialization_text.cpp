/*
 * Keeps an INI text as a list of lines and searches them anew for each question, so there is no
 * index that a change could leave stale. headingOf and keyOf decide what a line means; find turns
 * a section's name into a range of line numbers, findKey a key into one line, and the public
 * methods read or edit there. Such numbers hold only until lines_ changes. Names are looked up
 * without regard to case, and the first match counts.
 */
#include "platform/kernel/initialization_text.h"

#include "platform/kernel/letters.h"

namespace platform {
namespace {

std::string_view trimmed(std::string_view text) {
  constexpr std::string_view blanks = " \t\r\v\f";
  const std::size_t first = text.find_first_not_of(blanks);
  if (first == std::string_view::npos) return {};
  return text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

// Takes off one pair only, and both ends must bear the same sign; a lone quote stays.
std::string_view withoutQuotes(std::string_view text) {
  const bool quoted = text.size() >= 2 && (text.front() == '"' || text.front() == '\'') &&
                      text.front() == text.back();
  return quoted ? text.substr(1, text.size() - 2) : text;
}

// Blanks inside the brackets belong to the name.
std::optional<std::string_view> headingOf(std::string_view line) {
  line = trimmed(line);
  if (line.empty() || line[0] != '[') return {};
  line.remove_prefix(1);
  // A missing bracket is forgiven: "[Fonts" names Fonts, and what follows a "]" is ignored. "[]"
  // is a heading with an empty name, which differs from no heading.
  return line.substr(0, line.find(']'));
}

// Empty for blank lines and comments. A line without "=" is a key as a whole.
std::string_view keyOf(std::string_view line) {
  line = trimmed(line);
  return line.empty() || line[0] == ';' ? std::string_view()
                                        : trimmed(line.substr(0, line.find('=')));
}

}  // namespace

IniText::IniText(std::string_view content) {
  // Only a text with LF and no CR at all keeps LF; a mixed one is written with CRLF throughout.
  if (content.find('\n') != std::string_view::npos && content.find('\r') == std::string_view::npos)
    lineEnd_ = "\n";
  while (!content.empty()) {
    const std::size_t end = content.find('\n');
    std::string_view line = content.substr(0, end);
    if (line.ends_with('\r')) line.remove_suffix(1);
    lines_.emplace_back(line);
    // A line break at the very end starts no further line. As content() ends each line, a last one
    // without a break gains one: "a\nb" comes back as "a\nb\n".
    content.remove_prefix(end == std::string_view::npos ? content.size() : end + 1);
  }
}

std::string IniText::content() const {
  std::string result;
  for (const std::string& line : lines_) result += line + lineEnd_;
  return result;
}

std::optional<IniText::Range> IniText::find(std::string_view section) const {
  for (std::size_t i = 0; i < lines_.size(); ++i) {
    const auto heading = headingOf(lines_[i]);
    if (!heading || !equalIgnoringCase(*heading, section)) continue;
    std::size_t end = i + 1;
    while (end < lines_.size() && !headingOf(lines_[end])) ++end;
    return Range{i + 1, end};
  }
  return {};
}

IniText::Range IniText::findOrAdd(std::string_view section) {
  if (const auto range = find(section)) return *range;
  lines_.push_back("[" + std::string(section) + "]");
  return {lines_.size(), lines_.size()};
}

std::optional<std::size_t> IniText::findKey(std::string_view section, std::string_view key) const {
  const auto range = find(section);
  // An empty key would match comments and blank lines, for which keyOf gives an empty text too.
  if (!range || trimmed(key).empty()) return {};
  for (std::size_t i = range->begin; i < range->end; ++i)
    if (equalIgnoringCase(keyOf(lines_[i]), trimmed(key))) return i;
  return {};
}

std::vector<std::string> IniText::sectionNames() const {
  std::vector<std::string> names;
  for (const std::string& line : lines_)
    if (const auto heading = headingOf(line)) names.emplace_back(*heading);
  return names;
}

bool IniText::hasSection(std::string_view section) const { return find(section).has_value(); }

std::vector<std::string> IniText::lines(std::string_view section) const {
  std::vector<std::string> result;
  if (const auto range = find(section))
    for (std::size_t i = range->begin; i < range->end; ++i)
      if (const auto line = trimmed(lines_[i]); !line.empty()) result.emplace_back(line);
  return result;
}

std::vector<std::string> IniText::keys(std::string_view section) const {
  std::vector<std::string> result;
  for (const std::string& line : lines(section))
    if (const auto key = keyOf(line); !key.empty()) result.emplace_back(key);
  return result;
}

std::optional<std::string> IniText::value(std::string_view section, std::string_view key) const {
  const auto line = findKey(section, key);
  if (!line) return {};
  const std::string_view text = lines_[*line];
  const std::size_t sign = text.find('=');
  // keys() lists such a line, but it has no value.
  if (sign == std::string_view::npos) return {};
  return std::string(withoutQuotes(trimmed(text.substr(sign + 1))));
}

void IniText::setValue(std::string_view section, std::string_view key, std::string_view value) {
  const std::string line = std::string(trimmed(key)) + "=" + std::string(value);
  if (const auto old = findKey(section, key)) {
    lines_[*old] = line;
    return;
  }
  const Range range = findOrAdd(section);
  // A new key goes before the blank lines that end the section: with [A], x=1, a blank line and
  // [B] the range is 1 to 3, and the key is inserted at 2.
  std::size_t place = range.end;
  while (place > range.begin && trimmed(lines_[place - 1]).empty()) --place;
  lines_.insert(lines_.begin() + static_cast<std::ptrdiff_t>(place), line);
}

void IniText::setLines(std::string_view section, const std::vector<std::string>& lines) {
  // The iterators are taken only after this, as adding a heading may move the lines.
  const Range range = findOrAdd(section);
  const auto begin = lines_.begin() + static_cast<std::ptrdiff_t>(range.begin);
  const auto rest = lines_.erase(begin, lines_.begin() + static_cast<std::ptrdiff_t>(range.end));
  lines_.insert(rest, lines.begin(), lines.end());
}

bool IniText::removeKey(std::string_view section, std::string_view key) {
  const auto line = findKey(section, key);
  if (line) lines_.erase(lines_.begin() + static_cast<std::ptrdiff_t>(*line));
  return line.has_value();
}

bool IniText::removeSection(std::string_view section) {
  const auto range = find(section);
  // One less than `begin` takes the heading along; find never gives a `begin` below 1.
  if (range)
    lines_.erase(lines_.begin() + static_cast<std::ptrdiff_t>(range->begin) - 1,
                 lines_.begin() + static_cast<std::ptrdiff_t>(range->end));
  return range.has_value();
}

}  // namespace platform
