// Puts a dialog's frame together from the theme's pieces.
#pragma once

#include "suite/skinframe/dialogs/dialog_frame.h"

class FramePainter {
 public:
  FramePainter(CDC& target, const CEDlgFrame& frame) : m_target(target), m_frame(frame) {}

  void DrawCaption(int width, BOOL active);  // without its text
  // With other pieces of the caption picture, such as those of document windows.
  void DrawCaption(int width, const CRect& ends, const CRect& tile);
  void DrawGlyph(CEDlgFrame::Glyph glyph, CSize stateOffset, CPoint corner);
  // Only its sign, for a bar: that of idle windows, which are as light.
  void DrawSign(CEDlgFrame::Glyph glyph, CPoint corner);
  void DrawBorders(CSize window, int captionHeight, BOOL active);
  void DrawPageBorders(CSize page, bool withTop);  // the top is a row of tabs, else
  // Repeats the picture from the area's corner on.
  static void Tile(CDC& target, const CRect& area, CBitmap& picture);

 private:
  CDC& m_target;
  const CEDlgFrame& m_frame;
};
