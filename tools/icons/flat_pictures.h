// Strips are drawn without half-transparent pixels: a drawing is flattened before a module gets it.
#pragma once

#include <QImage>
#include <filesystem>
#include <vector>

#include "tools/icons/icon_list.h"

namespace makeicons {

enum class State { normal, hot, disabled };

// Soft edges melt into the ground; what is more than half transparent becomes the mask.
QImage flatten(const QImage& drawing, const Entry& entry, State state);

// The drawings are one icon in several sizes. They keep their soft edges.
void writeIcon(const std::filesystem::path& file, const std::vector<QImage>& drawings);

}  // namespace makeicons
