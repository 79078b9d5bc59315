/*
 * Keeps lists of equally sized masked pictures and draws them into device contexts. Bitmaps are
 * cut into pictures side by side and icons are fitted to the list's size; both then go through
 * append, while replace swaps a single picture. The drawing calls end in ImageList_DrawIndirect,
 * which works on a copy of the picture: it cuts out a part, blends it, fills its holes, and puts
 * an overlay on top. A list's lock guards its pictures, background and overlays, and is held
 * briefly rather than during drawing. In a mask, black is solid and anything else is a hole.
 */
#include "platform/windows/painting/image_list.h"

#include <array>

#include "platform/windows/painting/icon_objects.h"
#include "platform/windows/painting/icons.h"
#include "platform/windows/painting/image_list_object.h"
#include "platform/windows/painting/surface.h"

namespace platform::painting {

HandleTable<ImageList>& imageLists() {
  static auto* table = new HandleTable<ImageList>;
  return *table;
}

std::shared_ptr<ImageList> findImageList(HIMAGELIST handle) {
  auto list = imageLists().find(handle.number());
  if (!list) SetLastError(ERROR_INVALID_HANDLE);
  return list;
}

// Gives a copy, so callers may change it and go on after the lock is released. An index outside
// the list, -1 included, gives nothing; ImageList_DrawIndirect counts on that when there is no
// overlay.
std::optional<MaskedPicture> ImageList::picture(int index) const {
  const std::lock_guard guard(lock);
  if (index < 0 || index >= static_cast<int>(pictures.size())) return {};
  return pictures[static_cast<std::size_t>(index)];
}

}  // namespace platform::painting

using namespace platform::painting;

namespace {

constexpr int mostPictures = 0x10000;

// Pictures stand side by side in a bitmap. What the mask's colour decides comes along.
std::vector<MaskedPicture> cut(const MaskedPicture& strip, int width, int height) {
  std::vector<MaskedPicture> pictures;
  // A rest narrower than one picture is dropped: a strip 70 wide holds four pictures of 16, and 6
  // columns are left over. The width must be positive or the loop would not end, which
  // ImageList_Create sees to.
  for (int x = 0; x + width <= strip.width(); x += width) {
    pictures.push_back(strip.part(QRect(x, 0, width, height)));
  }
  return pictures;
}

MaskedPicture stripOf(Bitmap& bitmap, const std::shared_ptr<Bitmap>& mask) {
  MaskedPicture strip{bitmap.copy(), {}};
  strip.picture.monochrome = false;
  // The strip starts out solid, and stays so without a mask or where the mask is smaller than the
  // bitmap.
  strip.setOpaque();
  if (!mask) return strip;
  const PixelBlock holes = mask->copy();
  for (int y = 0; y < std::min(strip.height(), holes.height); ++y) {
    for (int x = 0; x < std::min(strip.width(), holes.width); ++x) {
      strip.mask.at(x, y) = holes.at(x, y) ? white : black;
      // The colour under a hole is cleared, so what the bitmap had there does not travel with the
      // picture.
      if (holes.at(x, y)) strip.picture.at(x, y) = black;
    }
  }
  strip.picture.fine.reset();  // the mask has no more dots
  strip.mask.fine.reset();
  return strip;
}

// Adds the whole batch or nothing, and gives the index of its first picture: three pictures added
// to a list of five give 5. It takes the list's lock itself, so callers must not hold it.
int append(ImageList& list, std::vector<MaskedPicture> pictures) {
  const std::lock_guard guard(list.lock);
  const auto first = static_cast<int>(list.pictures.size());
  if (pictures.empty() || first + static_cast<int>(pictures.size()) > mostPictures) return -1;
  for (MaskedPicture& picture : pictures) {
    // A list made without ILC_MASK has no holes, whatever mask its pictures come with.
    if (!(list.flags & ILC_MASK)) picture.setOpaque();
    list.pictures.push_back(std::move(picture));
  }
  return first;
}

bool replace(ImageList& list, int index, MaskedPicture picture) {
  // The index is checked under the same lock as the change, as another thread could shorten the
  // list in between. Here -1 is not accepted; ImageList_ReplaceIcon deals with it before.
  const std::lock_guard guard(list.lock);
  if (index < 0 || index >= static_cast<int>(list.pictures.size())) return false;
  if (!(list.flags & ILC_MASK)) picture.setOpaque();
  list.pictures[static_cast<std::size_t>(index)] = std::move(picture);
  return true;
}

// Mixes each solid pixel with a colour, or with what lies behind it from `corner` on.
void blend(MaskedPicture& picture, Pixel color, const PixelBlock& behind, QPoint corner,
           int quarters) {
  // Mixes one colour channel, the one at shift, in quarters. From 200 to 100, one quarter gives
  // (200 * 3 + 100) / 4 = 175 and two give 150.
  const auto mix = [&](Pixel a, Pixel b, int shift) {
    const auto from = static_cast<int>(a >> shift & 0xFF);
    const auto to = static_cast<int>(b >> shift & 0xFF);
    return static_cast<Pixel>((from * (4 - quarters) + to * quarters) / 4) << shift;
  };
  for (int y = 0; y < picture.height(); ++y) {
    for (int x = 0; x < picture.width(); ++x) {
      if (picture.mask.at(x, y)) continue;
      Pixel& pixel = picture.picture.at(x, y);
      // corner is where behind starts within the picture: with (5, 0), the picture's pixel (7, 0)
      // lies over (2, 0) of behind. Pixels that behind does not cover use the colour, and with an
      // empty behind that is the whole picture.
      const QPoint at = QPoint(x, y) - corner;
      const bool known = QRect(0, 0, behind.width, behind.height).contains(at);
      const Pixel other = known ? behind.at(at.x(), at.y()) : color;
      pixel = mix(pixel, other, 16) | mix(pixel, other, 8) | mix(pixel, other, 0);
    }
  }
  // The finer version gets the same treatment, with behind and corner enlarged to its dots, and
  // must be stored again with setFine.
  if (auto dots = picture.fine()) {
    const int each = platform::dotsPerPixel();
    blend(*dots, color, scaled(behind, behind.width * each, behind.height * each), corner * each,
          quarters);
    picture.setFine(std::move(*dots));
  }
}

void fillHoles(MaskedPicture& picture, Pixel color) {
  for (std::size_t i = 0; i < picture.mask.pixels.size(); ++i) {
    if (picture.mask.pixels[i]) picture.picture.pixels[i] = color;
  }
  if (auto dots = picture.fine()) {
    fillHoles(*dots, color);
    picture.setFine(std::move(*dots));
  }
  // This comes last, since the loop above still needs the mask to find the holes.
  picture.setOpaque();
}

}  // namespace

// The last two arguments, which would plan the list's growth, are not used; the list grows as
// pictures are added.
HIMAGELIST ImageList_Create(int width, int height, UINT flags, int, int) {
  if (width <= 0 || height <= 0) return {};
  auto list = std::make_shared<ImageList>();
  list->width = width;
  list->height = height;
  list->flags = flags;
  return HIMAGELIST(imageLists().add(std::move(list)));
}

BOOL ImageList_Destroy(HIMAGELIST list) {
  // This drops the table's hold on the list; a call that has already found it can finish with it.
  return imageLists().remove(list.number()) ? TRUE : invalidHandle(FALSE);
}

int ImageList_GetImageCount(HIMAGELIST handle) {
  const auto list = findImageList(handle);
  if (!list) return 0;
  const std::lock_guard guard(list->lock);
  return static_cast<int>(list->pictures.size());
}

int ImageList_Add(HIMAGELIST handle, HBITMAP image, HBITMAP mask) {
  const auto list = findImageList(handle);
  const auto bitmap = findGdiObject<Bitmap>(image);
  if (!list || !bitmap) return -1;
  // Without a mask bitmap the pictures are solid. append returns -1 if the bitmap is narrower than
  // one picture.
  return append(*list,
                cut(stripOf(*bitmap, findGdiObject<Bitmap>(mask)), list->width, list->height));
}

int ImageList_AddMasked(HIMAGELIST handle, HBITMAP image, COLORREF mask) {
  const auto list = findImageList(handle);
  const auto bitmap = findGdiObject<Bitmap>(image);
  if (!list || !bitmap) return -1;
  // CLR_NONE means there is no colour for holes, so the pictures are added solid.
  if (mask == CLR_NONE) return ImageList_Add(handle, image, {});
  PixelBlock strip = bitmap->copy();
  // CLR_DEFAULT takes the top left pixel of the whole strip as the colour of the holes, not that
  // of each picture.
  const Pixel hole = mask == CLR_DEFAULT ? strip.at(0, 0) : pixelOf(mask & 0xFFFFFF);
  return append(*list, cut(withHoles(strip, hole), list->width, list->height));
}

int ImageList_AddIcon(HIMAGELIST list, HICON icon) { return ImageList_ReplaceIcon(list, -1, icon); }

int ImageList_ReplaceIcon(HIMAGELIST handle, int index, HICON iconHandle) {
  const auto list = findImageList(handle);
  const auto icon = findIcon(iconHandle);
  if (!list || !icon) return -1;
  // The icon is brought to the list's size, so the pictures stay equal in size whatever icon comes
  // in.
  MaskedPicture picture = icon->fitting(list->width, list->height);
  // An index of -1 appends and returns the new index; otherwise the given index comes back on
  // success.
  if (index == -1) return append(*list, {std::move(picture)});
  return replace(*list, index, std::move(picture)) ? index : -1;
}

BOOL ImageList_Remove(HIMAGELIST handle, int index) {
  const auto list = findImageList(handle);
  if (!list) return FALSE;
  const std::lock_guard guard(list->lock);
  if (index < -1 || index >= static_cast<int>(list->pictures.size())) return FALSE;
  if (index == -1) {
    list->pictures.clear();
  } else {
    // The pictures behind it move down by one: after removing 1, the former 2 is found at 1.
    list->pictures.erase(list->pictures.begin() + index);
  }
  return TRUE;
}

BOOL ImageList_RemoveAll(HIMAGELIST list) { return ImageList_Remove(list, -1); }

HIMAGELIST ImageList_Merge(HIMAGELIST firstHandle, int firstIndex, HIMAGELIST secondHandle,
                           int secondIndex, int x, int y) {
  const auto first = findImageList(firstHandle);
  const auto second = findImageList(secondHandle);
  // Both pictures are copied one after the other, so two locks are not held at once and a list can
  // be merged with itself.
  const auto below = first ? first->picture(firstIndex) : std::nullopt;
  const auto above = second ? second->picture(secondIndex) : std::nullopt;
  if (!below || !above) return {};
  const QRect lower(0, 0, below->width(), below->height());
  const QRect upper(x, y, above->width(), above->height());
  // The result spans both pictures, and x and y may be negative. With two pictures of 16 x 16 and
  // an offset of (8, -4) it is 24 x 20 and starts at (0, -4), so the upper one's corner lands at
  // (8, 0).
  const QRect all = lower | upper;
  MaskedPicture merged = below->part(all);
  for (int row = 0; row < above->height(); ++row) {
    for (int column = 0; column < above->width(); ++column) {
      // Holes of the upper picture leave the lower one as it is; its solid pixels also close holes
      // below them.
      if (above->mask.at(column, row)) continue;
      merged.picture.at(column + x - all.x(), row + y - all.y()) = above->picture.at(column, row);
      merged.mask.at(column + x - all.x(), row + y - all.y()) = black;
    }
  }
  const HIMAGELIST result =
      ImageList_Create(all.width(), all.height(), ILC_COLOR32 | ILC_MASK, 1, 1);
  append(*findImageList(result), {std::move(merged)});
  return result;
}

HIMAGELIST ImageList_LoadImage(HINSTANCE module, LPCSTR name, int width, int, COLORREF mask,
                               UINT type, UINT flags) {
  if (type != IMAGE_BITMAP) return {};
  const HBITMAP bitmap(LoadImage(module, name, type, 0, 0, flags));
  BITMAP size{};
  if (!bitmap || !GetObject(bitmap, sizeof size, &size)) return {};
  // Without a mask colour the list gets no ILC_MASK, and its pictures are solid.
  const UINT masked = mask == CLR_NONE ? 0 : UINT{ILC_MASK};
  // Without a width the pictures are square: a bitmap of 96 x 16 gives six of 16 x 16.
  const HIMAGELIST list = ImageList_Create(width > 0 ? width : size.bmHeight, size.bmHeight,
                                           ILC_COLOR32 | masked, 0, 0);
  // The list takes copies of the pixels, so the bitmap can go right after.
  ImageList_AddMasked(list, bitmap, mask);
  DeleteObject(bitmap);
  return list;
}

HIMAGELIST ImageList_LoadBitmap(HINSTANCE module, LPCSTR name, int width, int grow, COLORREF mask) {
  return ImageList_LoadImage(module, name, width, grow, mask, IMAGE_BITMAP, 0);
}

COLORREF ImageList_SetBkColor(HIMAGELIST handle, COLORREF color) {
  const auto list = findImageList(handle);
  if (!list) return CLR_NONE;
  const std::lock_guard guard(list->lock);
  // The old colour is returned and the new one set under one lock. It is what drawing uses when
  // asked for CLR_DEFAULT.
  return std::exchange(list->background, color);
}

BOOL ImageList_SetOverlayImage(HIMAGELIST handle, int index, int overlay) {
  const auto list = findImageList(handle);
  if (!list) return FALSE;
  const std::lock_guard guard(list->lock);
  const bool known = index >= 0 && index < static_cast<int>(list->pictures.size());
  // Overlays are numbered from 1, because 0 in a drawing style means that there is none.
  if (!known || overlay < 1 || overlay >= static_cast<int>(list->overlays.size())) return FALSE;
  // The index is kept, not the picture, so replacing that picture later changes the overlay too.
  list->overlays[static_cast<std::size_t>(overlay)] = index;
  return TRUE;
}

BOOL ImageList_GetIconSize(HIMAGELIST handle, int* width, int* height) {
  const auto list = findImageList(handle);
  if (!list || !width || !height) return FALSE;
  const std::lock_guard guard(list->lock);
  *width = list->width;
  *height = list->height;
  return TRUE;
}

HICON ImageList_GetIcon(HIMAGELIST handle, int index, UINT) {
  const auto list = findImageList(handle);
  const auto picture = list ? list->picture(index) : std::nullopt;
  if (!picture) return {};
  // The new icon is a copy without drawings, so it is drawn from its crisp picture. The style
  // argument has no effect on it.
  Icon icon;
  icon.picture = *picture;
  icon.hotspot = {picture->width() / 2, picture->height() / 2};
  return addIcon(std::move(icon));
}

HICON ImageList_ExtractIcon(HINSTANCE, HIMAGELIST list, int index) {
  return ImageList_GetIcon(list, index, ILD_NORMAL);
}

BOOL ImageList_Draw(HIMAGELIST list, int index, HDC context, int x, int y, UINT style) {
  // A size of 0 draws the whole picture; the default colours stand for the list's background and
  // the system's highlight colour.
  return ImageList_DrawEx(list, index, context, x, y, 0, 0, CLR_DEFAULT, CLR_DEFAULT, style);
}

BOOL ImageList_DrawEx(HIMAGELIST list, int index, HDC context, int x, int y, int width, int height,
                      COLORREF background, COLORREF foreground, UINT style) {
  IMAGELISTDRAWPARAMS parameters{};
  parameters.cbSize = sizeof parameters;
  parameters.himl = list;
  parameters.i = index;
  parameters.hdcDst = context;
  parameters.x = x;
  parameters.y = y;
  parameters.cx = width;
  parameters.cy = height;
  parameters.rgbBk = background;
  parameters.rgbFg = foreground;
  parameters.fStyle = style;
  parameters.dwRop = SRCCOPY;
  return ImageList_DrawIndirect(&parameters);
}

// The steps depend on their order: the part is cut out first, so the later ones touch no more than
// is drawn, and blending comes before the holes are filled. Success is also reported when nothing
// of the picture lies within the asked part.
BOOL ImageList_DrawIndirect(IMAGELISTDRAWPARAMS* parameters) {
  if (!parameters) return FALSE;
  const auto list = findImageList(parameters->himl);
  const auto context = findContext(parameters->hdcDst);
  auto picture = list ? list->picture(parameters->i) : std::nullopt;
  if (!picture || !context) return FALSE;
  const UINT style = parameters->fStyle;
  // The overlay's number sits in bits 8 to 11 of the style, so 0x200 means overlay 2.
  const int overlay = static_cast<int>((style & ILD_OVERLAYMASK) >> 8);
  const QRect whole(0, 0, picture->width(), picture->height());
  // The asked part is clipped to the picture: with 16 x 16, a start of 4 and no width, columns 4
  // to 15 are drawn.
  const QRect part = whole & QRect(parameters->xBitmap, parameters->yBitmap,
                                   parameters->cx > 0 ? parameters->cx : whole.width(),
                                   parameters->cy > 0 ? parameters->cy : whole.height());
  if (part.isEmpty()) return TRUE;
  // The position goes through the context's mapping but the size does not, so the picture is not
  // stretched.
  const QRect to(context->devicePoint(parameters->x, parameters->y), part.size());
  *picture = picture->part(part);

  COLORREF background = parameters->rgbBk;
  COLORREF listBackground = CLR_NONE;
  int overlayIndex = -1;
  {
    // Both values are taken out together and the lock is released before the picture of the
    // overlay is asked for, since that call locks again.
    const std::lock_guard guard(list->lock);
    listBackground = list->background;
    if (overlay > 0) overlayIndex = list->overlays[static_cast<std::size_t>(overlay)];
  }
  if (background == CLR_DEFAULT) background = listBackground;

  if (style & (ILD_BLEND25 | ILD_BLEND50)) {
    const int quarters = style & ILD_BLEND50 ? 2 : 1;
    QRect area = to;
    // With CLR_NONE the picture is mixed with what the context already shows. grab gets its own
    // copy of the target, and the difference between the two corners tells blend where the grabbed
    // pixels begin.
    const PixelBlock behind = parameters->rgbFg == CLR_NONE ? grab(*context, area) : PixelBlock();
    const COLORREF color = parameters->rgbFg == CLR_DEFAULT || parameters->rgbFg == CLR_NONE
                               ? GetSysColor(COLOR_HIGHLIGHT)
                               : parameters->rgbFg;
    blend(*picture, pixelOf(color), behind, area.topLeft() - to.topLeft(), quarters);
  }
  // A raster operation treats the whole rectangle alike, so the mask has no influence here. The
  // overlay still follows below.
  if ((style & ILD_ROP) && parameters->dwRop != SRCCOPY) {
    Canvas::Transfer job;
    job.to = to;
    job.from = QRect(QPoint(0, 0), part.size());
    job.code = rasterCode(parameters->dwRop);
    Canvas(*context).put(picture->picture, job, Ink(black));
  } else {
    const bool solid = !(style & (ILD_TRANSPARENT | ILD_MASK)) && background != CLR_NONE;
    // Filling after blending keeps the background pure: blend skips holes, but once filled they
    // would count as solid and be mixed as well.
    if (solid) fillHoles(*picture, pixelOf(background));
    drawMasked(*context, to, *picture,
               style & ILD_MASK    ? Show::mask
               : style & ILD_IMAGE ? Show::picture
                                   : Show::both);
  }
  // The overlay is cut to the same part so that it lines up with the picture. It is neither
  // blended nor filled, and its holes show the picture below.
  if (const auto above = list->picture(overlayIndex)) {
    drawMasked(*context, to, above->part(part));
  }
  return TRUE;
}
