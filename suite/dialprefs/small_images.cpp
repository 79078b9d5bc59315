#include "suite/dialprefs/small_images.h"

#include "suite/dialprefs/resource.h"

void loadSmallImages(CImageList& images, UINT stripId) {
  constexpr int size = 16;
  constexpr COLORREF ground = RGB(255, 255, 255);
  CBitmap strip;
  images.Create(size, size, ILC_COLOR8 | ILC_MASK, 8, 1);
  if (strip.LoadBitmap(stripId)) images.Add(&strip, ground);
}

CImageList& smallImages() {
  static CImageList images;
  if (!images.GetSafeHandle()) loadSmallImages(images, IDB_SMALL_IMAGES);
  return images;
}

int imageOf(const CDevice& device) {
  if (device.IsWirelessModem()) return imageWirelessModem;
  if (device.Type() == CDevice::typeNetworkAdapter) return imageNetworkAdapter;
  return device.Type() == CDevice::typeDialUpDevice ? imageModem : imageOtherDevice;
}
