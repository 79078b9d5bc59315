/*
 * Reads the list of icons, where an entry has an id and options before a colon and the names of
 * its drawings after it. readIconList() first joins indented lines to the entry above, then
 * readEntry() takes each entry apart and checks it as a whole. Whatever is thrown below gets the
 * file and the entry's first line added there.
 */
#include "tools/icons/icon_list.h"

#include <cctype>
#include <fstream>
#include <functional>
#include <map>
#include <sstream>

namespace makeicons {
namespace {

QColor readColor(const std::string& value) {
  const QColor color(QString::fromStdString(value));
  if (!color.isValid()) throw std::runtime_error("\"" + value + "\" is no colour");
  return color;
}

QSize readSize(const std::string& value) {
  int width = 0, height = 0;
  char cross = 0;
  std::istringstream in(value);
  // The stream must be at its end after the height, so "16x16px" is refused. Each side may have 1
  // to 1024 pixels.
  if (!(in >> width >> cross >> height) || cross != 'x' || !in.eof() || width < 1 || height < 1 ||
      width > 1024 || height > 1024)
    throw std::runtime_error("\"" + value + "\" is no size; write 16x16");
  return {width, height};
}

// A cell of 30x24 has room for 24. The result is never below 16, even in a smaller cell.
int largestIconIn(QSize cell) {
  const int room = std::min(cell.width(), cell.height());
  int best = 16;
  for (const int size : {22, 24, 32})
    if (size <= room) best = size;
  return best;
}

void readOption(Entry& entry, const std::string& option) {
  const std::map<std::string, std::function<void(const std::string&)>> known = {
      {"icon", [&](const std::string& value) { entry.iconSize = std::stoi(value); }},
      {"film", [&](const std::string& value) { entry.pictures = std::stoi(value); }},
      {"mask", [&](const std::string& value) { entry.mask = readColor(value); }},
      {"on", [&](const std::string& value) { entry.ground = readColor(value); }},
      {"hot", [&](const std::string& value) { entry.hotId = value; }},
      {"disabled", [&](const std::string& value) { entry.disabledId = value; }}};
  // A word without "=" is the size of the cell. Others are split at the first "=", so a value may
  // contain more of them.
  const std::size_t equals = option.find('=');
  if (equals == option.npos) {
    entry.cell = readSize(option);
    return;
  }
  const auto setter = known.find(option.substr(0, equals));
  if (setter == known.end()) throw std::runtime_error("unknown option \"" + option + "\"");
  setter->second(option.substr(equals + 1));
}

// "-" gives an empty drawing, "a+b" one with the two names "a" and "b", and "a" one whose second
// name is empty.
Drawing readDrawing(const std::string& text) {
  if (text == "-") return {};
  const std::size_t plus = text.find('+');
  if (plus == text.npos) return {text, {}};
  return {text.substr(0, plus), text.substr(plus + 1)};
}

Entry readEntry(const std::string& line) {
  const std::size_t colon = line.find(':');
  if (colon == line.npos) throw std::runtime_error("a colon is missing between id and icons");
  Entry entry;
  std::istringstream head(line.substr(0, colon));
  head >> entry.id;
  for (std::string option; head >> option;) readOption(entry, option);
  std::istringstream names(line.substr(colon + 1));
  for (std::string name; names >> name;) entry.drawings.push_back(readDrawing(name));

  // Checked only after everything is read, because the options may come in any order and depend on
  // the drawings.
  if (entry.id.empty()) throw std::runtime_error("the id is missing");
  if (entry.drawings.empty()) throw std::runtime_error(entry.id + " has no icon");
  if (entry.cell.isEmpty() && entry.drawings.size() > 1)
    throw std::runtime_error(entry.id + " is a strip; tell the size of its cells, such as 16x16");
  if (entry.pictures && (entry.cell.isEmpty() || entry.drawings.size() > 1))
    throw std::runtime_error(entry.id + " is a film; it needs a size and one icon");
  constexpr int widestFilm = 255;  // its format tells distances in one byte
  if (entry.pictures && std::max(entry.cell.width(), entry.cell.height()) > widestFilm)
    throw std::runtime_error(entry.id + " is too large for a film");
  // Comes last, as the cell may be given after other options; a size set by "icon=" stays.
  if (entry.iconSize == 0 && !entry.cell.isEmpty()) entry.iconSize = largestIconIn(entry.cell);
  return entry;
}

}  // namespace

std::vector<Entry> readIconList(const std::filesystem::path& file) {
  std::ifstream in(file);
  if (!in) throw std::runtime_error("cannot read " + file.string());
  struct Line {
    int number;
    std::string text;
  };
  std::vector<Line> lines;
  int number = 0;
  for (std::string text; std::getline(in, text);) {
    // Skipped lines count too, so that messages give the true line of the file.
    ++number;
    // With "\r" in the set, an empty line with a Windows ending counts as blank.
    const std::size_t first = text.find_first_not_of(" \t\r");
    if (first == text.npos || text[first] == '#') continue;
    // The indentation is kept and separates the words of both lines. A blank line or remark
    // between them does not end the entry, and an indented line with no entry above begins one.
    if (first > 0 && !lines.empty()) {
      lines.back().text += text;  // an indented line goes on with the one above
    } else {
      lines.push_back({number, text});
    }
  }

  std::vector<Entry> entries;
  for (const Line& line : lines) {
    try {
      entries.push_back(readEntry(line.text));
    } catch (const std::exception& error) {
      throw std::runtime_error(file.string() + ":" + std::to_string(line.number) + ": " +
                               error.what());
    }
  }
  return entries;
}

}  // namespace makeicons
