// Finds the icons of the installed theme and draws them, with their emblems, in any size.
#pragma once

#include <QImage>
#include <filesystem>
#include <set>

#include "tools/icons/icon_list.h"

namespace makeicons {

class IconSource {
 public:
  // Pictures of the module's own lie in `folder`.
  IconSource(std::filesystem::path theme, std::filesystem::path folder)
      : theme_(std::move(theme)), folder_(std::move(folder)) {}

  // With its soft edges.
  QImage draw(const Drawing& drawing, int size);
  const std::set<std::filesystem::path>& ownFiles() const { return ownFiles_; }

 private:
  QImage load(const std::string& name, int size);

  std::filesystem::path theme_;
  std::filesystem::path folder_;
  std::set<std::filesystem::path> ownFiles_;
};

}  // namespace makeicons
