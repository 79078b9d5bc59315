// A picture without a frame that a program shows while it starts. It closes itself after its time,
// and deletes itself with its window.
#pragma once

#include "platform/windows/framework/framework.h"

class SECSplashWnd : public CWnd {
  DECLARE_DYNAMIC(SECSplashWnd)
 public:
  // `picture` is a bitmap's number, or the address of a file's path; the time is in milliseconds.
  SECSplashWnd(UINT_PTR picture, UINT timeOut, BOOL stayUp = FALSE, BOOL stayOnTop = FALSE);
  ~SECSplashWnd() override;

  using CWnd::Create;
  virtual BOOL Create(CWnd* parent = nullptr, DWORD style = WS_POPUP | WS_VISIBLE,
                      DWORD exStyle = WS_EX_TOPMOST);
  virtual void PostSplashDraw(CDC*, CRect*) {}  // after the picture was painted

 protected:
  BOOL IsPath() const { return picture_ > 0xFFFF; }
  LPCSTR GetPath() const { return reinterpret_cast<LPCSTR>(picture_); }
  // Whoever makes the window in another way calls these: the picture is taken over.
  void SetPicture(HBITMAP bitmap);
  virtual BOOL PostCreate();

  void OnPaint() override;
  void OnTimer(UINT_PTR id) override;
  void OnDestroy() override;
  void PostNcDestroy() override;
  DECLARE_MESSAGE_MAP()

  static constexpr UINT_PTR timerId = 1245;
  UINT_PTR picture_;
  UINT m_timeOut;
  BOOL stayUp_;  // until it is closed
  BOOL stayOnTop_;
  BOOL hasCaption_ = FALSE;
  CString caption_;
  CBitmap m_bitmap;
  CSize m_size;
  HWND hiddenOwner_;  // made here, so that there is no button in the task bar

 private:
  bool ownsItself_ = false;
};
