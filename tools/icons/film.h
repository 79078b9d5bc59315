// A short film for windows that are at work.
#pragma once

#include <QImage>
#include <filesystem>

#include "tools/icons/icon_list.h"

namespace makeicons {

// A spark goes round the icon, three times in all. It begins behind the icon, so that the first
// picture is the icon at rest.
void writeFilm(const std::filesystem::path& file, const QImage& icon, const Entry& entry);

}  // namespace makeicons
