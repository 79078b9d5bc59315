// The window of MCIWndCreate.
#pragma once

#include "platform/media/clip.h"
#include "platform/media/mci.h"

namespace platform::media {

// One object per window, holding its clip and mode. The clip exists from a successful open() until
// WM_DESTROY.
class MciWindow {
 public:
  static LPCSTR windowClass();
  // The window of a device, null without one.
  static HWND ofDevice(MCIDEVICEID device);

  explicit MciWindow(HWND window) : window_(window) {}
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  bool open(const CREATESTRUCT& creation);
  LRESULT obey(UINT command, LPARAM lParam);
  LRESULT answer(UINT question, LPARAM lParam);
  void seek(LONG place);
  void run();
  void halt(LRESULT mode);
  void setMode(LRESULT mode);
  // Must run before the mode or place is used. It may tell the parent and so lose clip_.
  void catchUp();
  void zoom(int percent);
  void paint(HDC context) const;

  const HWND window_;
  std::unique_ptr<Clip> clip_;
  // Changed through setMode() only, so that the parent hears of each change.
  LRESULT mode_ = MCI_MODE_STOP;
  bool tellsMode_ = false;
};

}  // namespace platform::media
