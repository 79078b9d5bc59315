// What a module's list of icons asks for; main.cpp tells how such a list is written.
#pragma once

#include <QColor>
#include <QSize>
#include <filesystem>
#include <stdexcept>
#include <string>
#include <vector>

namespace makeicons {

// An icon of the theme, or a picture file beside the list, and what is put on it.
struct Drawing {
  std::string name;  // empty: nothing is drawn
  std::string emblem;
};

struct Entry {
  std::string id;
  std::vector<Drawing> drawings;
  QSize cell;  // empty: the entry is an icon, else a strip of cells
  int iconSize = 0;
  int pictures = 0;  // of a film; 0: the entry is none
  QColor mask = QColor(255, 0, 255);
  QColor ground = QColor(0xEE, 0xEE, 0xEC);  // what soft edges melt into
  std::string hotId;
  std::string disabledId;
};

// Throws a std::runtime_error that names the file and the line.
std::vector<Entry> readIconList(const std::filesystem::path& file);

}  // namespace makeicons
