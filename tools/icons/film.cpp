/*
 * Draws an icon with a spark circling it and writes the pictures as an AVI film with 256 colours
 * and run-length coding. Each picture is painted, flattened to the mask colour and turned into
 * indexes of one palette, and only its differences from the picture before are stored. The palette
 * serves the whole film, so all pictures are drawn before the first is encoded. The chunks are
 * then put together from the inside out, since each one begins with its size.
 */
#include "tools/icons/film.h"

#include <QPainter>
#include <cmath>
#include <fstream>
#include <map>
#include <numbers>

#include "tools/icons/bytes.h"
#include "tools/icons/flat_pictures.h"

namespace makeicons {
namespace {

// An entry's pictures are shared among these rounds: 108 pictures make 36 a round and last three
// seconds.
constexpr int rounds = 3;
constexpr int picturesPerSecond = 36;

// The spark at a moment of its round (0 to 1), with what it leaves behind. Its path is a leaning
// circle around the icon, seen from the side.
void drawSpark(QPainter& painter, QSizeF cell, double moment, bool inFront) {
  constexpr int trail = 9;
  const double radius = cell.width() / 2 - 2;
  painter.save();
  painter.translate(cell.width() / 2, cell.height() / 2);
  painter.rotate(-25);
  // From the oldest dot to the newest, so that the bright head lies on top of its trail.
  for (int i = trail; i >= 0; --i) {
    // Each dot lags 0.012 of a round behind the next. The quarter turn taken off puts moment 0 at
    // the top of the path, where the sine is -1 and the spark is behind the icon.
    const double angle = 2 * std::numbers::pi * (moment - 0.012 * i) - std::numbers::pi / 2;
    // The lower half of the path counts as in front. Each dot thus appears in just one of the two
    // calls made for a picture.
    if ((std::sin(angle) > 0) != inFront) continue;
    QColor color(0xF5, 0x79, 0x00);
    color.setAlphaF(static_cast<float>(1 - 0.08 * i));
    painter.setBrush(color);
    // A radius: in a cell 36 wide it shrinks from 2.6 at the head to 0.8 at the end of the trail.
    const double size = cell.width() / 18 * (1.3 - 0.1 * i);
    painter.drawEllipse(QPointF(radius * std::cos(angle), 0.3 * radius * std::sin(angle)), size,
                        size);
  }
  painter.restore();
}

QImage drawPicture(const QImage& icon, const Entry& entry, int index) {
  QImage picture(entry.cell, QImage::Format_ARGB32);
  picture.fill(Qt::transparent);
  QPainter painter(&picture);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  // With 36 pictures a round takes 12, so picture 13 comes to 1.083 and is at 0.083 of its round.
  const double moment = std::fmod(static_cast<double>(index) * rounds / entry.pictures, 1.0);
  // The order gives the depth: the far dots, the icon over them, then the near dots.
  drawSpark(painter, entry.cell, moment, false);
  painter.drawImage((entry.cell.width() - icon.width()) / 2,
                    (entry.cell.height() - icon.height()) / 2, icon);
  drawSpark(painter, entry.cell, moment, true);
  // Painting must have ended before the pixels are read.
  painter.end();
  return flatten(picture, entry, State::normal);
}

// The colours that occur most, the ground of the film first; others get the nearest of them.
QList<QRgb> commonColors(const std::vector<QImage>& pictures, QRgb ground) {
  std::map<QRgb, int> counts;
  for (const QImage& picture : pictures)
    for (int y = 0; y < picture.height(); ++y)
      for (int x = 0; x < picture.width(); ++x) ++counts[picture.pixel(x, y)];
  // The ground gets index 0 however often it occurs, so it must not come up again among the
  // others.
  counts.erase(ground);
  std::vector<std::pair<int, QRgb>> order;
  // Negative counts sort the most frequent first; equal counts go by colour value, so the same
  // pictures give the same palette.
  for (const auto& [color, count] : counts) order.emplace_back(-count, color);
  std::sort(order.begin(), order.end());
  QList<QRgb> colors{ground};
  for (const auto& [count, color] : order)
    if (colors.size() < 256) colors.append(color);
  return colors;
}

int nearest(const QList<QRgb>& colors, QRgb wanted) {
  int best = 0, bestDistance = 1 << 30;
  // Stops at an exact match. The starting distance is beyond the largest possible one, 3 * 255 *
  // 255 = 195075.
  for (int i = 0; i < colors.size() && bestDistance > 0; ++i) {
    const int red = qRed(colors[i]) - qRed(wanted), green = qGreen(colors[i]) - qGreen(wanted),
              blue = qBlue(colors[i]) - qBlue(wanted);
    const int distance = red * red + green * green + blue * blue;
    // Only the ground itself may become transparent.
    if (distance < bestDistance && (i > 0 || distance == 0)) {
      best = i;
      bestDistance = distance;
    }
  }
  return best;
}

using Indexes = std::vector<std::uint8_t>;  // the lowest row first

// What changed since the picture before, as runs of one colour and leaps over what stays.
std::string encode(const Indexes& now, const Indexes& before, int width) {
  const auto size = static_cast<int>(now.size());
  // The first picture has none before it, so nothing counts as the same and it is stored whole.
  const auto same = [&](int at) {
    return !before.empty() &&
           now[static_cast<std::size_t>(at)] == before[static_cast<std::size_t>(at)];
  };
  Bytes out;
  int column = 0, row = 0;  // where a reader stands
  for (int at = 0; at < size;) {
    if (same(at)) {
      ++at;
      continue;
    }
    const int x = at % width, y = at / width;
    // Leaps go only right and up. From column 10 in row 2 to column 4 in row 5, the reader first
    // goes to the start of row 3, then leaps by 4 and 2.
    if (y > row && x < column) {
      out.add(0, 2);  // the next row
      column = 0;
      ++row;
    }
    if (x > column || y > row) {
      // Becomes the bytes 0 and 2. Each distance has one byte, so a film may be at most 255 pixels
      // wide and high.
      out.add(0x0200, 2);  // leap
      out.add(static_cast<std::uint32_t>(x - column), 1);
      out.add(static_cast<std::uint32_t>(y - row), 1);
    }
    const std::uint8_t color = now[static_cast<std::size_t>(at)];
    int length = 0;
    // A run ends with its row and may cover unchanged pixels of the same colour, which does no
    // harm. It is at least 1 long; a length of 0 would mark a command.
    while (x + length < width && length < 255 &&
           now[static_cast<std::size_t>(at + length)] == color)
      ++length;
    out.add(static_cast<std::uint32_t>(length), 1);
    out.add(color, 1);
    at += length;
    column = x + length;
    row = y;
  }
  // A picture without changes consists of these two bytes alone.
  out.add(0x0100, 2);  // the end
  return out.data();
}

// The size leaves out the filling byte that makes the length even: a body of 5 bytes is stored
// with size 5 and takes 14 in all.
std::string chunk(const std::string& name, const std::string& body) {
  Bytes size;
  size.add(static_cast<std::uint32_t>(body.size()), 4);
  return name + size.data() + body + (body.size() % 2 ? std::string(1, '\0') : std::string());
}

template <class... Numbers>
std::string numbers(Numbers... values) {
  Bytes out;
  (out.add(static_cast<std::uint32_t>(values), 4), ...);
  return out.data();
}

}  // namespace

void writeFilm(const std::filesystem::path& file, const QImage& icon, const Entry& entry) {
  std::vector<QImage> pictures;
  for (int i = 0; i < entry.pictures; ++i) pictures.push_back(drawPicture(icon, entry, i));
  const QList<QRgb> colors = commonColors(pictures, entry.mask.rgb());
  const int width = entry.cell.width(), height = entry.cell.height();

  // Remembers the index for each colour, with -1 for one not yet looked up, as the search through
  // the palette is slow.
  std::map<QRgb, int> known;
  std::string frames;
  Indexes before;
  for (const QImage& picture : pictures) {
    Indexes now;
    for (int y = height - 1; y >= 0; --y)
      for (int x = 0; x < width; ++x) {
        const QRgb color = picture.pixel(x, y);
        const auto found = known.try_emplace(color, -1).first;
        if (found->second < 0) found->second = nearest(colors, color);
        now.push_back(static_cast<std::uint8_t>(found->second));
      }
    frames += chunk("00dc", encode(now, before, width));
    before = now;
  }

  std::string palette;
  // Lowest byte first, this gives blue, green, red and a zero, the order of a bitmap's palette.
  for (const QRgb color : colors) palette += numbers(color & 0xFFFFFF);
  constexpr int microseconds = 1'000'000 / picturesPerSecond, runLength = 1;
  // The fourth number packs two of 16 bits: 1 plane and 8 bits for a pixel.
  const std::string format =
      numbers(40, width, height, 1 | 8 << 16, runLength, width * height, 0, 0, colors.size(), 0) +
      palette;
  const std::string stream =
      "vidsmrle" + numbers(0, 0, 0, 1, picturesPerSecond, 0, pictures.size(), 0, 0, 0, 0, 0);
  const std::string head = chunk("avih", numbers(microseconds, 0, 0, 0, pictures.size(), 0, 1, 0,
                                                 width, height, 0, 0, 0, 0)) +
                           chunk("LIST", "strl" + chunk("strh", stream) + chunk("strf", format));
  const std::string film =
      chunk("RIFF", "AVI " + chunk("LIST", "hdrl" + head) + chunk("LIST", "movi" + frames));
  std::ofstream out(file, std::ios::binary);
  // Flushing within the test also reports errors that show only when the buffer is written out.
  if (!out.write(film.data(), static_cast<std::streamsize>(film.size())).flush())
    throw std::runtime_error("cannot write " + file.string());
}

}  // namespace makeicons
