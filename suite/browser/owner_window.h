// The window that stands for the program while its frame isn't there.
#pragma once

#include "platform/windows/framework/framework.h"

// Owns the main frame and lies outside the screen. Other programs see it minimised or maximised
// whenever the frame is. The program's main window until the frame is there.
class CInvisibleWnd : public CWnd {
 public:
  bool Create();
  void SetFrame(CFrameWnd* frame) { m_pFrame = frame; }  // null: it is gone

 protected:
  void OnSysCommand(UINT id, LPARAM lParam) override;
  LRESULT OnFrameSized(WPARAM type, LPARAM size);
  DECLARE_MESSAGE_MAP()

 private:
  void Mirror(UINT state);  // SIZE_*

  CFrameWnd* m_pFrame = nullptr;
};
