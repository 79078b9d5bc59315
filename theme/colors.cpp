/*
 * Reads a theme's text file into a map from name to colour. In each line the first word is the
 * name and the second the colour, while "title" takes the rest of its line. Blank lines and those
 * beginning with # are skipped.
 */
#include "theme/colors.h"

#include <fstream>
#include <sstream>
#include <stdexcept>

Colors::Colors(const std::filesystem::path& file) {
  std::ifstream in(file);
  if (!in) throw std::runtime_error("cannot read " + file.string());
  for (std::string line; std::getline(in, line);) {
    std::istringstream words(line);
    std::string name, value;
    if (!(words >> name) || name[0] == '#') continue;
    if (name == "title") {
      std::getline(words >> std::ws, title_);
      continue;
    }
    words >> value;
    // A missing value stays empty, which is no valid colour, so it is reported too.
    const QColor color(QString::fromStdString(value));
    if (!color.isValid())
      throw std::runtime_error(file.string() + ": \"" + value + "\" is no colour for " + name);
    // If a name occurs twice, the later line wins.
    colors_[name] = color;
  }
}

QColor Colors::operator[](const std::string& name) const {
  const auto color = colors_.find(name);
  if (color == colors_.end())
    throw std::runtime_error("the theme tells no colour \"" + name + "\"");
  return color->second;
}
