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
  void SetCaption(LPCSTR text) {
    m_caption = text;
    m_hasCaption = TRUE;
  }
  virtual void PostSplashDraw(CDC*, CRect*) {}  // after the picture was painted

 protected:
  BOOL IsPath() const { return m_picture > 0xFFFF; }
  LPCSTR GetPath() const { return reinterpret_cast<LPCSTR>(m_picture); }
  // Whoever makes the window in another way calls these: the picture is taken over.
  void SetPicture(HBITMAP bitmap);
  virtual BOOL PostCreate();

  void OnPaint() override;
  void OnTimer(UINT_PTR id) override;
  void OnDestroy() override;
  void PostNcDestroy() override;
  DECLARE_MESSAGE_MAP()

  static constexpr UINT_PTR timerId = 1245;
  UINT_PTR m_picture;
  UINT m_timeOut;
  BOOL m_stayUp;  // until it is closed
  BOOL m_stayOnTop;
  BOOL m_hasCaption = FALSE;
  CString m_caption;
  CBitmap m_bitmap;
  CSize m_size;
  HWND m_hiddenOwner;  // made here, so that there is no button in the task bar

 private:
  bool m_ownsItself = false;
};
