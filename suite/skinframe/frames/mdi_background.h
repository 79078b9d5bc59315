// The area behind the documents' windows.
#pragma once

#include "platform/windows/toolkit/toolkit.h"

// Takes over the frame's MDI client and fills it with one colour. Derived classes paint more.
class EXPORTED CMDIBackgroundWnd : public SECWorkbookClient {
  DECLARE_DYNCREATE(CMDIBackgroundWnd)
 protected:
  BOOL OnEraseBkgnd(CDC* context) override;
  DECLARE_MESSAGE_MAP()
};
