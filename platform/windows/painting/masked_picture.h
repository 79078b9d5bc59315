// A picture with holes, as icons, cursors and image lists have them.
#pragma once

#include <QImage>
#include <optional>

#include "platform/windows/painting/context.h"

namespace platform::painting {

struct MaskedPicture {
  PixelBlock picture;
  PixelBlock mask;  // as large; white: the target shows through, inverted where the picture is set

  int width() const { return picture.width; }
  int height() const { return picture.height; }
  bool empty() const { return picture.empty(); }
  MaskedPicture scaled(int width, int height) const;  // nearest pixel
  MaskedPicture part(const QRect& area) const;        // what lies outside is a hole
  void setOpaque();

  // The same with more dots, if there is such a picture.
  std::optional<MaskedPicture> fine() const;
  void setFine(MaskedPicture dots);
};

PixelBlock scaled(const PixelBlock& block, int width, int height);

// The pixels of one colour become holes.
MaskedPicture withHoles(const PixelBlock& block, Pixel color);

enum class Show { both, mask, picture };
void drawMasked(const DeviceContext& context, const QRect& to, const MaskedPicture& picture,
                Show show = Show::both);

QImage toImage(const MaskedPicture& picture);         // Format_ARGB32
MaskedPicture fromImage(const QImage& image);         // less than half opaque: a hole
MaskedPicture withoutSoftEdges(const QImage& image);  // they melt into the face of dialogs

}  // namespace platform::painting
