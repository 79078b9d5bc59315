// A small window as it looks in another theme.
#pragma once

#include <memory>

#include "platform/windows/framework/framework.h"

class CEDlgFrame;
class CskinframeData;

// Loads the theme that it shows for itself; the program's own one stays.
class EXPORTED CThemePreview : public CStatic {
 public:
  CThemePreview();
  ~CThemePreview() override;

  void Reload(CString& theme);  // only once it was painted

 protected:
  void OnPaint() override;
  HBRUSH OnCtlColor(CDC* dc, CWnd* window, UINT type) override;
  LRESULT OnSetText(WPARAM wParam, LPARAM lParam);
  DECLARE_MESSAGE_MAP()

 private:
  void Initialize();
  void DrawTitle(CDC& dc, const CEDlgFrame& frame, int width);
  void DrawWatermark(CDC& dc, const CRect& client);
  void DrawCaptionButtons(CDC& dc, const CEDlgFrame& frame, int width);

  BOOL m_bInit = FALSE;
  std::unique_ptr<CskinframeData> m_pData;
  CFont m_fontWatermark;
};
