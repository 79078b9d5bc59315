// The window of a control that shows a page: paints its picture and passes mouse and keys on. It is
// a window as any other, so its program can cover it, move it, photograph it and look at its
// messages first.
#pragma once

#include "platform/html/control/page_client.h"
#include "platform/kernel/characters.h"
#include "platform/messages/messages.h"

namespace platform::html {

LPCSTR pageWindowClass();

// The control behind the window. On the window's thread.
class PageWindowOwner {
 public:
  virtual ~PageWindowOwner() = default;
  virtual PageClient& page() = 0;
  // True: the page doesn't get the key.
  virtual bool takesKey(const MSG& key) = 0;
  virtual bool takesCommand(UINT command) = 0;
  virtual bool isWritten() const { return false; }  // the whole page, by the person
  virtual void windowGone() = 0;
};

class PageWindow {
 public:
  explicit PageWindow(HWND window) : window_(window) {}
  static std::shared_ptr<PageWindow> of(HWND window);

  void setOwner(std::shared_ptr<PageWindowOwner> owner);
  void setPointer(int systemCursor);
  void setTip(const QString& tip);
  // From any thread: the picture is newer. Nobody draws for a window that isn't seen.
  static void painted(HWND window, PageClient& page, const QRect& area);
  // From any thread: what commands go by. A page says a moment after a key what is selected; until
  // then it may be anything, and the next key already copies it.
  static PageSelection presumed(HWND window, const PageSelection& told);

  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  void paint(HDC context, const RECT& area);
  void mouse(UINT message, WPARAM wParam, LPARAM lParam);
  void key(UINT message, WPARAM wParam, LPARAM lParam);
  void character(WPARAM character);
  void sendWaitingKey(const QString& text = {});

  const HWND window_;
  std::shared_ptr<PageWindowOwner> owner_;
  std::optional<PageKey> waitingKey_;  // until the letter that it types has come
  TypedBytes typed_;
  std::atomic<DWORD> lastKey_ = 0;  // its time
  int pointer_ = 32512;
  HWND tip_;
  std::string tipText_;
  bool isTracking_ = false;
  bool isKnown_ = false;  // has had the focus
};

}  // namespace platform::html
