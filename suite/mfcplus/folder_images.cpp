/*
 * Loads one bitmap as a row of pictures 16 pixels wide, in which magenta becomes transparent.
 */
#include "suite/mfcplus/folder_images.h"

#include "suite/mfcplus/resource.h"

void mfcplus::loadFolderImages(CImageList& images) {
  constexpr int width = 16;
  constexpr COLORREF background = RGB(255, 0, 255);
  // Frees an earlier list first, so that loading can be repeated.
  images.DeleteImageList();
  images.Attach(ImageList_LoadBitmap(platform::thisModule(), MAKEINTRESOURCE(IDB_FOLDERS), width, 0,
                                     background));
}
