// A button of the toolbar.
#pragma once

#include "suite/dockbar/bar/button_holder.h"

// Shows the link at its place in the holder's folder. A click opens it; dragged elsewhere it moves
// to another place or folder. Frees itself with its window.
class CABarButton : public CButton {
 public:
  enum OpenMark { closed = 0, open = 1, openDark = -1 };

  bool Create(CWndBtnHolder& holder, int position);
  int GetPosition() const;
  CABarLink* GetLink() const { return m_pHolder->GetLink(GetPosition()); }
  // While the folder's links show; its frame changes when it blinks.
  int GetOpenMark() const { return m_nOpenMark; }
  void SetOpenMark(int mark);

  void DrawItem(LPDRAWITEMSTRUCT item) override;

 protected:
  void OnMouseMove(UINT keys, CPoint point) override;
  void OnLButtonDown(UINT keys, CPoint point) override;
  void OnLButtonUp(UINT keys, CPoint point) override;
  void OnLButtonDblClk(UINT keys, CPoint point) override;
  void OnRButtonDown(UINT keys, CPoint point) override;
  void OnCaptureChanged(CWnd* window) override;
  void PostNcDestroy() override { delete this; }
  DECLARE_MESSAGE_MAP()

 private:
  bool IsInside(CPoint point) const;
  void DrawGround(CDC& dc, CRect place) const;
  void ChooseFromMenu(UINT command);

  CWndBtnHolder* m_pHolder = nullptr;
  BOOL m_bPressed = FALSE;
  int m_nOpenMark = closed;
  DWORD m_dwLastRelease = 0;
  BOOL m_bWasReleased = FALSE;
};
