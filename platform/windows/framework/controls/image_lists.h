// A list of equally large pictures, which goes with the object unless it is detached.
#pragma once

#include "platform/windows/framework/gdi_objects.h"

// Holds one list handle and destroys it in the destructor. Copying is forbidden because two
// objects would then destroy the same list.
class CImageList : public CObject {
  DECLARE_DYNCREATE(CImageList)
 public:
  CImageList() = default;
  ~CImageList() override { DeleteImageList(); }
  CImageList(const CImageList&) = delete;
  CImageList& operator=(const CImageList&) = delete;

  static CImageList* FromHandle(HIMAGELIST list);  // lent until the thread is idle
  static CImageList* FromHandlePermanent(HIMAGELIST) { return nullptr; }
  operator HIMAGELIST() const { return m_hImageList; }
  HIMAGELIST GetSafeHandle() const { return m_hImageList; }
  // Takes over the handle without destroying one already held, so call DeleteImageList before
  // reusing an object.
  BOOL Attach(HIMAGELIST list);
  HIMAGELIST Detach() { return std::exchange(m_hImageList, HIMAGELIST()); }
  // Detaches before destroying, so the member is empty afterwards even if the call fails. A second
  // call, or the destructor after it, finds nothing and returns FALSE.
  BOOL DeleteImageList() { return m_hImageList && ImageList_Destroy(Detach()); }

  BOOL Create(int width, int height, UINT flags, int initial, int grow) {
    return Attach(ImageList_Create(width, height, flags, initial, grow));
  }
  // A strip of pictures from the chain of modules.
  BOOL Create(LPCSTR bitmap, int width, int grow, COLORREF mask);
  BOOL Create(UINT bitmapId, int width, int grow, COLORREF mask) {
    return Create(MAKEINTRESOURCE(static_cast<int>(bitmapId)), width, grow, mask);
  }
  // Makes a new list from one picture of each source, the second shifted by x and y. Both sources
  // keep their own lists.
  BOOL Create(CImageList& first, int firstIndex, CImageList& second, int secondIndex, int x,
              int y) {
    return Attach(ImageList_Merge(first, firstIndex, second, secondIndex, x, y));
  }

  int Add(CBitmap* image, CBitmap* mask) {
    return ImageList_Add(m_hImageList, *image, mask ? HBITMAP(*mask) : HBITMAP());
  }
  // Pixels in the mask colour become transparent. The system changes them in the given bitmap too,
  // so don't reuse it as the original picture.
  int Add(CBitmap* image, COLORREF mask) { return ImageList_AddMasked(m_hImageList, *image, mask); }
  int Add(HICON icon) { return ImageList_AddIcon(m_hImageList, icon); }
  // Later pictures move down: after removing 1 from a list of three, the old picture 2 has index
  // 1. An index of -1 empties the list.
  BOOL Remove(int index) { return ImageList_Remove(m_hImageList, index); }
  int Replace(int index, HICON icon) { return ImageList_ReplaceIcon(m_hImageList, index, icon); }
  // The icon is a new one, which the caller must destroy.
  HICON ExtractIcon(int index) { return ImageList_ExtractIcon(nullptr, m_hImageList, index); }
  COLORREF SetBkColor(COLORREF color) { return ImageList_SetBkColor(m_hImageList, color); }
  BOOL Draw(CDC* context, int index, POINT at, UINT style);

  // Starts a drag, and DragEnter then shows the picture. End with DragLeave and EndDrag. The other
  // steps are static because the system keeps a single drag image, not one for each list.
  BOOL BeginDrag(int index, POINT hotspot) {
    return ImageList_BeginDrag(m_hImageList, index, hotspot.x, hotspot.y);
  }
  static void EndDrag() { ImageList_EndDrag(); }
  static BOOL DragMove(POINT at) { return ImageList_DragMove(at.x, at.y); }
  static BOOL DragEnter(class CWnd* lock, POINT at);  // null: the whole screen
  static BOOL DragLeave(CWnd* lock);
  static BOOL DragShowNolock(BOOL show) { return ImageList_DragShowNolock(show); }

  HIMAGELIST m_hImageList;
};
