#pragma once

#include "suite/skinframe/skinframe.h"

// A button with a picture instead of a text; the text beside it looks like a link.
class CImageLinkButton : public CEButton {
 public:
  void InitImage(CWnd& page, int id, HICON image);
  void DrawItem(LPDRAWITEMSTRUCT item) override;

 protected:
  BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;
  DECLARE_MESSAGE_MAP()

 private:
  HICON m_image;
};
