// The named colours of one theme, as its text file tells them.
#pragma once

#include <QColor>
#include <filesystem>
#include <map>
#include <string>

class Colors {
 public:
  explicit Colors(const std::filesystem::path& file);  // throws what is wrong with the file

  const std::string& title() const { return title_; }
  QColor operator[](const std::string& name) const;

 private:
  std::string title_;
  std::map<std::string, QColor> colors_;
};
