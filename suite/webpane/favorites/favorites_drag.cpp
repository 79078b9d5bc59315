#include "suite/webpane/favorites/favorites_drag.h"

#include "suite/webpane/favorites/favorites_change.h"
#include "suite/webpane/resource.h"

namespace {

constexpr COLORREF holes = RGB(255, 0, 255);

UINT dragFormat() {
  static const UINT format = RegisterClipboardFormat("FAVORITES DRAG AND DROP FORMAT");
  return format;
}

DraggedFavorites draggedIn(const COleDataObject& data) {
  const HGLOBAL memory = data.GetGlobalData(dragFormat());
  if (!memory) return DraggedFavorites::none;
  const auto* const value = static_cast<const DraggedFavorites*>(GlobalLock(memory));
  const DraggedFavorites dragged = value ? *value : DraggedFavorites::none;
  GlobalUnlock(memory);
  GlobalFree(memory);
  return dragged;
}

}  // namespace

DROPEFFECT CFavoritesDropTarget::OnDragEnter(CWnd* window, COleDataObject* data, DWORD keys,
                                             CPoint point) {
  return m_target.OnDragEnter(window, draggedIn(*data), keys, point);
}
DROPEFFECT CFavoritesDropTarget::OnDragOver(CWnd* window, COleDataObject* data, DWORD keys,
                                            CPoint point) {
  return m_target.OnDragOver(window, draggedIn(*data), keys, point);
}
BOOL CFavoritesDropTarget::OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect,
                                  CPoint point) {
  return m_target.OnDrop(window, draggedIn(*data), effect, point);
}

void beginFavoritesDrag(CWnd& window, DraggedFavorites dragged, int picture) {
  const HGLOBAL memory = GlobalAlloc(GHND, sizeof dragged);
  *static_cast<DraggedFavorites*>(GlobalLock(memory)) = dragged;
  GlobalUnlock(memory);
  auto data = std::make_unique<COleDataSource>();
  data->CacheGlobalData(dragFormat(), memory);
  if (window.PostMessage(WM_FAVORITES_BEGINDRAG, reinterpret_cast<WPARAM>(data.get()), picture))
    data.release();
}

void CFavoritesDragImage::Drag(COleDataSource* data, int picture, CPoint hotSpot,
                               DROPEFFECT allowed) {
  const std::unique_ptr<COleDataSource> owned(data);
  constexpr int width = 40, grow = 8;
  m_images.DeleteImageList();
  m_images.Create(UINT{IDB_DRAGGED}, width, grow, holes);
  m_images.BeginDrag(picture, hotSpot);
  data->DoDragDrop(allowed);
  Leave();
  CImageList::EndDrag();
}

void CFavoritesDragImage::Enter(CWnd& window, CPoint client) {
  window.ClientToScreen(&client);
  const Hidden hidden;
  CImageList::DragEnter(CWnd::GetDesktopWindow(), client);
}
void CFavoritesDragImage::Move(CWnd& window, CPoint client) {
  window.ClientToScreen(&client);
  CImageList::DragMove(client);
}
void CFavoritesDragImage::Leave() { CImageList::DragLeave(CWnd::GetDesktopWindow()); }
