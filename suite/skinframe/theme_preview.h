// A small window as it looks in another theme.
#pragma once

#include <memory>

#include "platform/windows/framework/framework.h"

class CskinframeData;

// Loads the theme that it shows for itself; the program's own one stays.
class EXPORTED CThemePreview : public CStatic {
 public:
  CThemePreview();
  ~CThemePreview() override;

  void Reload(CString& theme);  // once it was painted

 protected:
  void OnPaint() override;
  HBRUSH OnCtlColor(CDC* dc, CWnd* window, UINT type) override;
  LRESULT OnSetText(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()

 private:
  struct CaptionButton {
    CRect rect;
    int kind = 0;
  };

  BOOL m_bInit = FALSE;
  std::unique_ptr<CskinframeData> m_pData;
  CFont m_fontWatermark;
  CaptionButton m_buttons[3];  // close, maximise, minimise
};
