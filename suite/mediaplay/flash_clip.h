// A Flash clip in a window that understands what the play bar says to windows of sounds and films.
// Places are frames.
#pragma once

#include "platform/windows/framework/framework.h"
#include "suite/skinframe/controls/shockwave_flash.h"

// In pixels, as the file's beginning tells; nothing for a file without a size that a screen can
// show.
std::optional<CSize> flashClipSize(const CString& path);

class CFlashClipDlg : public CDialog {
 public:
  CFlashClipDlg(const CString& path, CWnd* parent);

  // False without a Flash control.
  bool Create(CWnd* owner);
  BOOL OnInitDialog() override;

 protected:
  LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

 private:
  // Nothing for other messages.
  std::optional<LRESULT> Answer(UINT message, LPARAM lParam);
  LRESULT Seek(LONG frame);
  void Resize(int percent);

  CString m_strPath;
  LONG m_lStart = 0;
  LONG m_lEnd = 0;
  CSize m_size;
  CShockwaveFlash m_movie;
};
