#include "platform/html/engine/shown_picture.h"

#include <QBuffer>
#include <QImageReader>
#include <QtEndian>

namespace platform::html {

namespace {

// The engine keeps what scripts paint of a drawing with such a part to itself.
constexpr char foreignPart[] = "<foreignObject width=\"1\" height=\"1\"/>";

// The toolkit reads neither of these two kinds.
QSize sizeInWebp(const QByteArray& picture) {
  constexpr qsizetype header = 30;
  if (picture.size() < header || !picture.startsWith("RIFF")) return {};
  const auto number = [&](qsizetype at) {
    return static_cast<int>(qFromLittleEndian<quint32>(picture.constData() + at));
  };
  constexpr int in14Bits = 0x3FFF, in24Bits = 0xFFFFFF;
  const QByteArray kind = picture.mid(12, 4);
  if (kind == "VP8 ") return {number(26) & in14Bits, number(26) >> 16 & in14Bits};
  if (kind == "VP8L") return {(number(21) & in14Bits) + 1, (number(21) >> 14 & in14Bits) + 1};
  if (kind == "VP8X") return {(number(24) & in24Bits) + 1, (number(26) >> 8 & in24Bits) + 1};
  return {};
}
QSize sizeInAvif(const QByteArray& picture) {
  const qsizetype box = picture.indexOf("ispe");
  if (box < 0 || picture.size() < box + 16) return {};
  const auto number = [&](qsizetype at) {
    return static_cast<int>(qFromBigEndian<quint32>(picture.constData() + at));
  };
  return {number(box + 8), number(box + 12)};
}

QSize sizeOf(QByteArray picture, const QByteArray& type) {
  if (type == "image/webp") return sizeInWebp(picture);
  if (type == "image/avif") return sizeInAvif(picture);
  QBuffer buffer(&picture);
  const QImageReader reader(&buffer);
  const QSize size = reader.size();
  return reader.transformation() & QImageIOHandler::TransformationRotate90 ? size.transposed()
                                                                           : size;
}

}  // namespace

QByteArray shownPicture(const QByteArray& picture, const QByteArray& type) {
  if (type == "image/svg+xml") {
    const qsizetype end = picture.lastIndexOf("</svg>");
    return end < 0 ? QByteArray() : picture.left(end) + foreignPart + picture.mid(end);
  }
  const QSize size = sizeOf(picture, type);
  if (size.isEmpty()) return {};
  const QByteArray area = " width=\"" + QByteArray::number(size.width()) + "\" height=\"" +
                          QByteArray::number(size.height()) + "\"";
  return "<svg xmlns=\"http://www.w3.org/2000/svg\"" + area + ">" + foreignPart + "<image" + area +
         " href=\"data:" + type + ";base64," + picture.toBase64() + "\"/></svg>";
}

}  // namespace platform::html
