/*
 * Decodes JPEG bytes through QImage, from memory or a module's resource, into a bitmap made from
 * 32-bit RGB pixels, and gives a null handle when decoding fails.
 */
#include "platform/windows/toolkit/jpeg.h"

#include "platform/kernel/files/files.h"
#include "platform/windows/painting/surface.h"

namespace {
HBITMAP bitmapOf(const QImage& image) {
  return image.isNull() ? HBITMAP()
                        : platform::createBitmap(image.convertToFormat(QImage::Format_RGB32));
}
}  // namespace

HBITMAP SECJpeg::CreateBitmap(const BYTE* data, DWORD size) {
  return bitmapOf(QImage::fromData(data, static_cast<int>(size), "JPG"));
}

HBITMAP SECJpeg::CreateBitmapFromResource(HINSTANCE module, LPCSTR name, LPCSTR type) {
  const HRSRC found = ::FindResource(module, name, type);
  if (!found) return nullptr;
  // Resource memory belongs to the module, so nothing is freed here.
  const auto* const data = static_cast<const BYTE*>(::LockResource(::LoadResource(module, found)));
  return data ? CreateBitmap(data, ::SizeofResource(module, found)) : HBITMAP();
}
