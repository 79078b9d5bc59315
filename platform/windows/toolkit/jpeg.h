// Reads JPEG pictures.
#pragma once

#include "platform/windows/framework/framework.h"

class SECJpeg {
 public:
  // Null: no picture that can be read. The caller frees the bitmap.
  static HBITMAP CreateBitmap(const BYTE* data, DWORD size);
  static HBITMAP CreateBitmapFromResource(HINSTANCE module, LPCSTR name, LPCSTR type);
};
