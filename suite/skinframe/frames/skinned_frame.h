// What the theme makes of a frame window: a painted caption, borders and three caption buttons.
#pragma once

#include <array>

#include "platform/windows/framework/framework.h"

class CEDlgFrame;

// The part that the program's frame and the frames of documents share. Each of them is a toolkit
// window that still moves, sizes and closes as the system does; this base computes, paints and
// hit-tests the area around its contents. Without a theme the system's own frame stays.
// All rectangles count from the window's upper left corner.
class EXPORTED CSkinnedFrame {
 public:
  CSkinnedFrame(const CSkinnedFrame&) = delete;
  CSkinnedFrame& operator=(const CSkinnedFrame&) = delete;
  virtual ~CSkinnedFrame() = default;

  // In place of GetSystemMetrics, for SM_CYCAPTION, SM_CXFRAME and SM_CYFRAME; else 0.
  int GetWindowMetrics(int index) const;
  void ScreenToWindow(POINT* point) const;
  virtual void RefreshSkin();  // the theme has changed

 protected:
  explicit CSkinnedFrame(CWnd& window) : m_window(window) {}

  virtual void CalculateCaptionButtons();
  // These answer TRUE when a caption button took the mouse.
  virtual BOOL OnNcLButtonDownProcessSystemBtn(UINT hitTest, CPoint screen);
  virtual BOOL OnLButtonUpProcessSystemBtn(UINT keys, CPoint client);
  virtual BOOL OnMouseMoveProcessSystemBtn(UINT keys, CPoint client);
  // Lets the system paint what the theme doesn't, such as scroll bars.
  virtual void PaintAllNcAreaExceptionCaption();
  virtual void DrawCaption(CDC* target);
  virtual void DrawBorders(CDC* target);

  // The pieces of the theme's caption that this kind of frame uses.
  struct CaptionPieces {
    CRect ends;  // its halves stand at both ends
    CRect tile;  // repeated between them
  };
  virtual CaptionPieces GetCaptionPieces(const CEDlgFrame& theme, bool active) const = 0;
  // What the caption buttons do.
  virtual void ToggleMaximized() = 0;
  virtual void ToggleMinimized() = 0;
  // A maximised document has no frame of its own.
  virtual bool HasSkin() const;

  static const CEDlgFrame* GetTheme();  // null: none is loaded
  CRect GetCaptionRect() const;
  CRect GetCaptionTextRect() const;

  // A new text also paints the system's own caption, unless the window seems to have none.
  class HiddenCaption {
   public:
    explicit HiddenCaption(CWnd& window) : m_window(window) { window.ModifyStyle(WS_CAPTION, 0); }
    ~HiddenCaption() { m_window.ModifyStyle(0, WS_CAPTION); }
    HiddenCaption(const HiddenCaption&) = delete;
    HiddenCaption& operator=(const HiddenCaption&) = delete;

   private:
    CWnd& m_window;
  };

  // The handlers of the windows, where both do the same.
  void ShrinkToClient(RECT& proposed) const;  // before the system takes off its own frame
  void PaintNonClient();
  void RepaintNonClient();  // all of it, at once
  LRESULT HitTest(LRESULT systemAnswer, CPoint screen) const;
  BOOL SetCaptionActive(BOOL active);
  void EndButtonPress(UINT keys, CPoint client);
  void CancelButtonPress();  // something else has taken the mouse

  CRect m_rcClose{0, 0, 0, 0};
  CRect m_rcMaximize{0, 0, 0, 0};
  CRect m_rcMinimize{0, 0, 0, 0};
  CRect m_rcIcon{4, 4, 20, 20};
  CRect m_rcCaption{0, 0, 0, 0};
  CRect m_rcCaptionText{0, 0, 0, 0};
  BOOL m_bCloseArmed = FALSE;  // pressed first; pushed while the mouse is on it
  BOOL m_bMaximizeArmed = FALSE;
  BOOL m_bMinimizeArmed = FALSE;
  BOOL m_bClosePushed = FALSE;
  BOOL m_bMaximizePushed = FALSE;
  BOOL m_bMinimizePushed = FALSE;
  BOOL m_bTrackingButton = FALSE;
  BOOL m_bMouseCaptured = FALSE;
  BOOL m_bActive = TRUE;

 private:
  struct CaptionButton {
    CRect CSkinnedFrame::*place;
    BOOL CSkinnedFrame::*armed;
    BOOL CSkinnedFrame::*pushed;
  };
  static const std::array<CaptionButton, 3> captionButtons;
  const CaptionButton* FindArmedButton() const;  // null: none is pressed

  CWnd& m_window;
};
