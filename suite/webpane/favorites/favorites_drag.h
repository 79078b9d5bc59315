// Dragging favourites and folders inside the browser.
#pragma once

#include "platform/windows/framework/framework.h"

// What is dragged, as the data of the drag tells it.
enum class DraggedFavorites : LONG { none = -1, folder = 0, favorites = 1 };

// Who takes drops in one of its windows. Points are client coordinates.
class CDropTarget {
 public:
  virtual DROPEFFECT OnDragEnter(CWnd* window, DraggedFavorites dragged, DWORD keys,
                                 CPoint point) = 0;
  virtual DROPEFFECT OnDragOver(CWnd* window, DraggedFavorites dragged, DWORD keys,
                                CPoint point) = 0;
  virtual void OnDragLeave(CWnd* window) = 0;
  virtual BOOL OnDrop(CWnd* window, DraggedFavorites dragged, DROPEFFECT effect, CPoint point) = 0;

 protected:
  ~CDropTarget() = default;
};

// Hands what the system tells a window about drags to the CDropTarget.
class CFavoritesDropTarget : public COleDropTarget {
 public:
  explicit CFavoritesDropTarget(CDropTarget& target) : m_target(target) {}

  DROPEFFECT OnDragEnter(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) override;
  DROPEFFECT OnDragOver(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) override;
  void OnDragLeave(CWnd* window) override { m_target.OnDragLeave(window); }
  BOOL OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point) override;

 private:
  CDropTarget& m_target;
};

// Posts WM_FAVORITES_BEGINDRAG to the window, which owns the data from then on.
void beginFavoritesDrag(CWnd& window, DraggedFavorites dragged, int picture);

// The picture under the mouse for the length of a drag.
class CFavoritesDragImage {
 public:
  enum Picture { folder, favorite, favorites };

  // Follows the mouse until the drop; takes the data over.
  void Drag(COleDataSource* data, int picture, CPoint hotSpot, DROPEFFECT allowed);
  bool IsShown() const { return static_cast<bool>(m_images.GetSafeHandle()); }
  void Enter(CWnd& window, CPoint client);
  void Move(CWnd& window, CPoint client);
  void Leave();

  // Windows below the picture change only while it is hidden.
  class Hidden {
   public:
    Hidden() { CImageList::DragShowNolock(FALSE); }
    ~Hidden() { CImageList::DragShowNolock(TRUE); }
    Hidden(const Hidden&) = delete;
    Hidden& operator=(const Hidden&) = delete;
  };

 private:
  CImageList m_images;
};
