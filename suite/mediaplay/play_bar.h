// The player behind every handle of the library: the window that shows the clip, and a small bar
// with buttons and the place in the clip.
#pragma once

#include <memory>

#include "platform/windows/framework/framework.h"
#include "suite/basekit/media.h"
#include "suite/mediaplay/clip_file.h"
#include "suite/skinframe/controls/slider.h"

class CFlashClipDlg;

// Told to the owner in WM_NOTIFY.
inline constexpr UINT noticeClipEnded = 21435;
inline constexpr UINT noticePlayerCancelled = 21436;

// Both windows are children of the owner's. Belongs to the caller of MediaOpen until MediaClose, or
// to the player's own window.
class CPlayBar : public CDialogBar {
 public:
  CPlayBar();
  ~CPlayBar() override;

  virtual BOOL Open(const _MEDIASTRUCT& request);
  // Another clip in the same place; without a path the same one again.
  bool Reopen(const CString& path);
  BOOL DestroyWindow() override;

  void TogglePlay();
  void Stop();
  // Where there is no bar that a person could press, a clip that has stopped won't go on.
  bool CanGoOn() const;
  HWND GetMediaWindow() const { return m_hwndMedia; }
  int GetLastScroll() const { return m_nLastScroll; }

  // Over the placeholder and the place of the video, wherever they are now.
  void Arrange();
  void CenterVideo();

 protected:
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  void OnTimer(UINT_PTR id) override;
  void OnHScroll(UINT code, UINT position, CScrollBar* scrollBar) override;
  LRESULT OnControlColor(WPARAM context, LPARAM control);
  DECLARE_MESSAGE_MAP()

 private:
  bool HasBar() const { return !(m_dwFlags & mediaNoBar); }
  LRESULT Ask(UINT message, LPARAM lParam = 0) const {
    return ::SendMessage(m_hwndMedia, message, 0, lParam);
  }
  UINT FreeId() const;
  void TakeTabPlace(HWND tabOrder);
  void PrepareButtons();
  void ShowRunning(bool runs);
  bool OpenMedia();
  void CloseMedia();
  void EndClip();

  CButton m_stop;
  CButton m_play;
  CESlider m_slider;
  DWORD m_dwFlags = 0;
  HWND m_hwndMedia;
  LONG m_lEnd = 0;
  UINT m_nPlaceholder = 0;
  CWnd* m_pOwner = nullptr;
  CString m_strPath;
  std::vector<HICON> m_icons;  // of the buttons
  int m_nLastScroll = 0;
  HWND m_hwndVideoFrame;
  std::unique_ptr<CFlashClipDlg> m_flash;
};
