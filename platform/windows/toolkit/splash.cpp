#include "platform/windows/toolkit/splash.h"

IMPLEMENT_DYNAMIC(SECSplashWnd, CWnd)

BEGIN_MESSAGE_MAP(SECSplashWnd, CWnd)
ON_WM_PAINT()
ON_WM_TIMER()
ON_WM_DESTROY()
END_MESSAGE_MAP()

SECSplashWnd::SECSplashWnd(UINT_PTR picture, UINT timeOut, BOOL stayUp, BOOL stayOnTop)
    : picture_(picture), m_timeOut(timeOut), stayUp_(stayUp), stayOnTop_(stayOnTop) {}

SECSplashWnd::~SECSplashWnd() {
  if (hiddenOwner_) ::DestroyWindow(hiddenOwner_);
}

void SECSplashWnd::SetPicture(HBITMAP bitmap) {
  m_bitmap.DeleteObject();
  m_bitmap.Attach(bitmap);
  BITMAP size{};
  ::GetObject(bitmap, sizeof size, &size);
  m_size = CSize(size.bmWidth, size.bmHeight);
}

BOOL SECSplashWnd::Create(CWnd* parent, DWORD style, DWORD exStyle) {
  const LPCSTR name = reinterpret_cast<LPCSTR>(picture_);
  const HBITMAP bitmap(
      IsPath() ? ::LoadImage(nullptr, GetPath(), IMAGE_BITMAP, 0, 0, LR_LOADFROMFILE)
               : ::LoadImage(AfxFindResourceHandle(name, RT_BITMAP), name, IMAGE_BITMAP, 0, 0, 0));
  if (!bitmap) return FALSE;
  SetPicture(bitmap);
  if (stayOnTop_) exStyle |= WS_EX_TOPMOST;
  HWND owner = parent ? parent->m_hWnd : HWND();
  if (!owner && AfxGetMainWnd()) owner = AfxGetMainWnd()->m_hWnd;
  if (hasCaption_) {
    exStyle |= WS_EX_APPWINDOW;
  } else if (!owner) {
    owner = hiddenOwner_ =
        ::CreateWindowEx(WS_EX_TOOLWINDOW, AfxRegisterWndClass(0), nullptr, WS_POPUP, 0, 0, 0, 0,
                         nullptr, nullptr, AfxGetInstanceHandle(), nullptr);
  }
  const int x = (GetSystemMetrics(SM_CXSCREEN) - m_size.cx) / 2;
  const int y = (GetSystemMetrics(SM_CYSCREEN) - m_size.cy) / 2;
  const LPCSTR kind = AfxRegisterWndClass(0, ::LoadCursor(nullptr, IDC_ARROW));
  if (!CWnd::CreateEx(exStyle, kind, caption_, style & ~WS_VISIBLE, x, y, m_size.cx, m_size.cy,
                      owner, nullptr))
    return FALSE;
  PostCreate();
  if (style & WS_VISIBLE) {
    ShowWindow(SW_SHOW);
    UpdateWindow();
  }
  return TRUE;
}

BOOL SECSplashWnd::PostCreate() {
  ownsItself_ = true;
  return stayUp_ || SetTimer(timerId, m_timeOut, nullptr) != 0;
}

// A window that couldn't be made leaves the object to its maker.
void SECSplashWnd::PostNcDestroy() {
  if (ownsItself_) delete this;
}

void SECSplashWnd::OnPaint() {
  CPaintDC context(this);
  CRect area;
  GetClientRect(area);
  CDC memory;
  memory.CreateCompatibleDC(&context);
  const HGDIOBJ before = memory.SelectObject(HGDIOBJ(HBITMAP(m_bitmap)));
  context.BitBlt(0, 0, m_size.cx, m_size.cy, &memory, 0, 0, SRCCOPY);
  memory.SelectObject(before);
  PostSplashDraw(&context, &area);
}

void SECSplashWnd::OnTimer(UINT_PTR id) {
  if (id == timerId)
    DestroyWindow();
  else
    CWnd::OnTimer(id);
}

void SECSplashWnd::OnDestroy() {
  KillTimer(timerId);
  CWnd::OnDestroy();
}
