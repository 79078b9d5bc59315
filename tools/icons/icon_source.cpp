/*
 * Turns an icon name and a size into a square ARGB picture with a transparent ground. draw() gets
 * the icon from load(), fits and centres it, and with an emblem goes through load() a second time
 * for the smaller picture. load() returns whatever size it found, so its result has to pass
 * through scaled() before use. Along the way it collects the module's own files in ownFiles_.
 */
#include "tools/icons/icon_source.h"

#include <QImageReader>
#include <QPainter>

namespace makeicons {
namespace {

// The longer side becomes `size`, so a picture that isn't square comes out narrower or lower than
// the square.
QImage scaled(const QImage& picture, int size) {
  if (picture.width() == size && picture.height() == size) return picture;
  return picture.scaled(size, size, Qt::KeepAspectRatio, Qt::SmoothTransformation);
}

// A thin gap around an emblem sets it off from what lies below.
void cutAround(QImage& picture, const QImage& emblem, QPoint corner) {
  QPainter painter(&picture);
  // Erases wherever the emblem is opaque; the nine shifted copies widen the hole by one pixel on
  // each side.
  painter.setCompositionMode(QPainter::CompositionMode_DestinationOut);
  for (const int dx : {-1, 0, 1})
    for (const int dy : {-1, 0, 1}) painter.drawImage(corner + QPoint(dx, dy), emblem);
}

std::filesystem::path find(const std::filesystem::path& folder, const std::string& name) {
  for (const char* const kind : {"actions", "apps", "categories", "devices", "emblems", "emotes",
                                 "mimetypes", "places", "status"}) {
    const auto file = folder / kind / name;
    if (std::filesystem::exists(file)) return file;
  }
  return {};
}

}  // namespace

QImage IconSource::load(const std::string& name, int size) {
  if (name.find('.') != name.npos) {
    const auto file = folder_ / name;
    // Noted before reading, and a set, so a picture used by several entries counts once.
    ownFiles_.insert(file);
    const QImage own(QString::fromStdString(file.string()));
    if (own.isNull()) throw std::runtime_error("cannot read " + file.string());
    return own.convertToFormat(QImage::Format_ARGB32);
  }
  // The size itself, else a larger one that is made smaller, else the drawing. Few have none.
  const auto pictureOf = [&](int stored) {
    const std::string folder = std::to_string(stored) + "x" + std::to_string(stored);
    const auto file = find(theme_ / folder, name + ".png");
    return QImage(QString::fromStdString(file.string())).convertToFormat(QImage::Format_ARGB32);
  };
  // Ascending, so the least shrinking wins: size 18 tries 22, 24, then 32. Size 48 skips the loop.
  for (const int stored : {16, 22, 24, 32})
    if (stored >= size)
      if (const QImage picture = pictureOf(stored); !picture.isNull()) return picture;
  QImageReader drawing(QString::fromStdString(find(theme_ / "scalable", name + ".svg").string()));
  drawing.setScaledSize({size, size});
  if (const QImage drawn = drawing.read(); !drawn.isNull())
    return drawn.convertToFormat(QImage::Format_ARGB32);
  for (const int stored : {32, 24, 22, 16})
    if (const QImage picture = pictureOf(stored); !picture.isNull()) return picture;
  throw std::runtime_error("the icon theme has no \"" + name + "\"");
}

QImage IconSource::draw(const Drawing& drawing, int size) {
  QImage picture(size, size, QImage::Format_ARGB32);
  picture.fill(Qt::transparent);
  if (drawing.name.empty()) return picture;

  const QImage icon = scaled(load(drawing.name, size), size);
  // The temporary painter ends with this statement; cutAround() needs that, as an image takes one
  // painter at a time.
  QPainter(&picture).drawImage((size - icon.width()) / 2, (size - icon.height()) / 2, icon);
  if (!drawing.emblem.empty()) {
    // Size 16 gives 18 * 9 / 16 = 10, size 32 gives 19.
    const int small = (size + 2) * 9 / 16;
    const QImage emblem = scaled(load(drawing.emblem, small), small);
    const QPoint corner(size - emblem.width(), size - emblem.height());
    cutAround(picture, emblem, corner);
    QPainter(&picture).drawImage(corner, emblem);
  }
  return picture;
}

}  // namespace makeicons
