// The player's own window, for callers without a dialog that has room for a clip.
#pragma once

#include "suite/mediaplay/play_bar.h"

// DoModal gives IDOK when the clip has played to its end, IDCANCEL when the user closed the window
// or the clip can't be played.
class CMediaPlayerDlg : public CDialog {
 public:
  CMediaPlayerDlg(const CString& path, DWORD flags, CWnd* owner);
  BOOL OnInitDialog() override;

 protected:
  BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
  LRESULT OnModeChanged(WPARAM, LPARAM mode);
  void OnSize(UINT type, int width, int height);
  void OnDestroy();
  void OnPaint();
  HCURSOR OnQueryDragIcon() { return m_icon; }
  DECLARE_MESSAGE_MAP()

 private:
  void OpenPlayer();
  void FitToClip();

  HICON m_icon;
  CString m_strPath;
  DWORD m_dwFlags;
  std::unique_ptr<CPlayBar> m_bar;
};
