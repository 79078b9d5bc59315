/*
 * Wraps system image lists in objects and passes loading, drawing and dragging on to the ImageList
 * functions. FromHandle gives out a temporary object, kept by the thread's state, that merely
 * borrows its handle. Create attaches a list it has just loaded, which the object then owns.
 */
#include "platform/windows/framework/controls/image_lists.h"

#include "platform/classlib/module.h"
#include "platform/windows/framework/thread_state.h"
#include "platform/windows/framework/wnd.h"

IMPLEMENT_DYNCREATE(CImageList, CObject)

CImageList* CImageList::FromHandle(HIMAGELIST list) {
  if (!list) return nullptr;
  const auto make = [list] {
    auto made = std::make_unique<CImageList>();
    made->Attach(list);
    return made;
  };
  // The callback takes the handle out of the old object first; otherwise its destructor would
  // destroy a list that belongs to someone else.
  return platform::threadState().lent.lend<CImageList>(RUNTIME_CLASS(CImageList), list.number(),
                                                       make, [](CImageList& old) { old.Detach(); });
}

BOOL CImageList::Attach(HIMAGELIST list) {
  if (!list) return FALSE;
  m_hImageList = list;
  return TRUE;
}

BOOL CImageList::Create(LPCSTR bitmap, int width, int grow, COLORREF mask) {
  // A failed load yields a null handle, which Attach turns into FALSE without touching the member.
  return Attach(
      ImageList_LoadBitmap(AfxFindResourceHandle(bitmap, RT_BITMAP), bitmap, width, grow, mask));
}

BOOL CImageList::Draw(CDC* context, int index, POINT at, UINT style) {
  return ImageList_Draw(m_hImageList, index, context->m_hDC, at.x, at.y, style);
}
BOOL CImageList::DragEnter(CWnd* lock, POINT at) {
  // The position counts from the window's upper left corner, border and title included, not from
  // its client area.
  return ImageList_DragEnter(lock ? lock->m_hWnd : HWND(), at.x, at.y);
}
BOOL CImageList::DragLeave(CWnd* lock) { return ImageList_DragLeave(lock ? lock->m_hWnd : HWND()); }
