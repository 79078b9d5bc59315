// The picture that the shell and setup show while they start.
#pragma once

#include "platform/windows/toolkit/toolkit.h"

// The program's build is written on the picture. The window closes and deletes itself after its
// time; only a window that couldn't be made leaves the object to its maker.
class EXPORTED CSplashWnd : public SECSplashWnd {
  DECLARE_DYNAMIC(CSplashWnd)
 public:
  // `picture` is a bitmap's number or the address of a file's path, which must stay.
  CSplashWnd(UINT_PTR picture, UINT timeOut, BOOL stayUp, BOOL stayOnTop);

  void SetBuildNoString(const char* text) { m_strBuildNo = text; }
  BOOL Create(CWnd* parent = nullptr, DWORD style = WS_POPUP | WS_VISIBLE,
              DWORD exStyle = WS_EX_TOPMOST) override;
  void PostSplashDraw(CDC* context, CRect* rect) override;

 private:
  CString m_strBuildNo;
};
