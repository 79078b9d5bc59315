// A shaded caption for ordinary windows on systems that paint plain ones.
#pragma once

#include "platform/windows/framework/framework.h"

// Paints the caption of a window in place of the system, from black to the system's colour. A
// window with a help button in its caption tells its place by the properties HelpButtonLeft, …Top,
// …Right and …Bottom.
class GradientCaption {
 public:
  static void AddTo(HWND window, HICON icon);  // until the window ends

 private:
  explicit GradientCaption(HWND window);
  void Paint(bool active) const;
  void PaintText(CDC& dc, CRect area, bool active) const;
  void LetSystemPaintRest() const;

  static LRESULT CALLBACK Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

  const HWND m_window;
  CRect m_area;     // on the screen
  CRect m_caption;  // on the screen
};
