// What the shell shows where no document's window is.
#pragma once

#include "suite/skinframe/frames/mdi_background.h"
#include "suite/skinframe/theme/skin_bitmap.h"

// A picture in the middle of its own ground colour, made smaller where there is less room.
// "MDIBkg.bmp" in the program's folder replaces the built-in one.
class CBrambleMDIBackgroundWnd : public CMDIBackgroundWnd {
 public:
  CBrambleMDIBackgroundWnd();

 protected:
  BOOL OnEraseBkgnd(CDC* context) override;
  void OnSize(UINT type, int width, int height) override;
  DECLARE_MESSAGE_MAP()

 private:
  CEBitmap m_picture;
};
