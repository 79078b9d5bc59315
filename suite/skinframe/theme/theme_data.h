// The theme that all windows of a program are drawn with.
#pragma once

#include <array>
#include <memory>

#include "platform/windows/framework/framework.h"

class CECtrlImg;
class CEDlgFrame;

// A theme: a library of pictures or a folder with picture files, and what was made of them so far.
// The library owns the program's one; a preview makes a further one for another theme.
class EXPORTED CskinframeData : public CObject {
 public:
  CskinframeData();
  ~CskinframeData() override;
  CskinframeData(const CskinframeData&) = delete;
  CskinframeData& operator=(const CskinframeData&) = delete;

  // 0, or 1 on failure. `source` is a ThemeSource.
  int LoadTheme(const char* theme, UINT source);
  int SwitchThemeModule(const char* name);

  // A picture by its number (CECtrlImg::Image), null when the theme lacks it. Those of controls
  // stay the theme's; those of the dialog frame (20 to 24) are new each time and the caller's.
  CECtrlImg* GetImage(UINT index);
  CEDlgFrame* GetDlgFrame();  // null when the theme is incomplete
  HMODULE GetThemeModule() const { return m_hThemeModule; }
  const CString& GetThemePath() const { return m_strThemePath; }
  CPalette* GetPalette() { return &m_palette; }

  void BuildPalette();
  void FreeTheme();

 private:
  static constexpr UINT cachedImages = 29;

  CString FindTheme(const char* theme, const CString& name, UINT source) const;
  bool UseThemeModule(const CString& path);
  std::unique_ptr<CECtrlImg> LoadImage(UINT index);

  BOOL m_bFolderTheme = FALSE;
  HMODULE m_hThemeModule;
  CString m_strThemePath;
  std::unique_ptr<CEDlgFrame> m_pDlgFrame;
  std::array<std::unique_ptr<CECtrlImg>, cachedImages> m_images;
  CPalette m_palette;
};
