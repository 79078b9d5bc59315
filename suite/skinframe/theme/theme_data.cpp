#include "suite/skinframe/theme/theme_data.h"

#include "suite/basekit/basekit.h"
#include "suite/skinframe/dialogs/dialog_frame.h"
#include "suite/skinframe/library.h"
#include "suite/skinframe/theme/control_image.h"
#include "suite/skinframe/theme/dib.h"
#include "suite/skinframe/theme/picture_dc.h"

namespace {

struct ThemeImage {
  UINT index;
  const char* file;  // in a folder theme
  UINT resource;     // in a theme library
};
constexpr ThemeImage themeImages[] = {
    {CECtrlImg::pushButton, "p_btn.bmp", 204},
    {CECtrlImg::checkBox, "c_btn.bmp", 213},
    {CECtrlImg::radioButton, "r_btn.bmp", 214},
    {CECtrlImg::tab, "t_btn.bmp", 203},
    {CECtrlImg::tabScrollLeft, "t_scrl_l.bmp", 206},
    {CECtrlImg::tabScrollRight, "t_scrl_r.bmp", 207},
    {CECtrlImg::listBox, "l_box.bmp", 208},
    {CECtrlImg::captionBar, "captionbar.bmp", 201},
    {CECtrlImg::dialogBorder, "d_border.bmp", 202},
    {CECtrlImg::pageBorder, "p_border.bmp", 205},
    {CECtrlImg::dialogWatermark, "d_wmark.bmp", 209},
    {CECtrlImg::pageWatermark, "p_wmark.bmp", 210},
    {CECtrlImg::horizontalSlider, "hslider.bmp", 211},
    {CECtrlImg::verticalSlider, "vslider.bmp", 212},
    {CECtrlImg::upArrow, "uparrow.bmp", 221},
    {CECtrlImg::downArrow, "dnarrow.bmp", 222},
};

// Pictures of the dialog frame are new for each request, all others stay here.
bool isCached(UINT index) {
  return index < CECtrlImg::captionBar || index > CECtrlImg::pageWatermark;
}

constexpr int noTheme = 1;  // for who asked to load it

bool isFolderTheme() {
  CRegistry registry;
  DWORD folder = 0;
  if (registry.Connect(CRegistry::keyLocalMachine) &&
      registry.OpenKey("SOFTWARE\\Quorvanta Network\\5.0", CRegistry::permissionRead))
    registry.GetValue("ThemeSource", folder);
  return folder != 0;
}

// `name` is "key\value". An empty value is replaced by the key's "MediaPath".
CString pathFromRegistry(CString key) {
  CString name, path;
  PathSeparateFileName(key, name);
  CRegistry registry;
  if (!registry.Connect(CRegistry::keyLocalMachine) ||
      !registry.OpenKey(key, CRegistry::permissionRead))
    return path;
  registry.GetValue(name, path);
  if (path.IsEmpty()) registry.GetValue("MediaPath", path);
  return path;
}

}  // namespace

CskinframeData::CskinframeData() = default;

CskinframeData::~CskinframeData() { FreeTheme(); }

int CskinframeData::LoadTheme(const char* theme, UINT source) {
  m_bFolderTheme = isFolderTheme();
  CString name = theme;
  if (name.IsEmpty()) name = GetCurrentTheme();
  if (source == themeSwitch) return SwitchThemeModule(theme);

  m_strThemePath = FindTheme(theme, name, source);
  if (m_strThemePath.IsEmpty()) return noTheme;
  if (m_bFolderTheme ? !PathExists(m_strThemePath) : !FileExists(m_strThemePath)) {
    m_strThemePath.Empty();
    return noTheme;
  }
  if (m_bFolderTheme) {
    FreeTheme();
    BuildPalette();
    return 0;
  }
  if (!UseThemeModule(m_strThemePath)) return noTheme;
  m_palette.DeleteObject();  // made again from the new pictures
  return 0;
}

// The old theme stays when the library can't be loaded.
bool CskinframeData::UseThemeModule(const CString& path) {
  const HMODULE module = AfxLoadLibrary(path);
  if (!module) return false;
  FreeTheme();
  m_hThemeModule = module;
  return true;
}

CString CskinframeData::FindTheme(const char* theme, const CString& name, UINT source) const {
  CString path;
  switch (source & 0xF) {
    case themeBesideProgram:
      GetModulePath(path);
      if (theme) QvaPathAppend(path, name);
      break;
    case themeFromRegistry:
      path = pathFromRegistry(theme);
      break;
    case themePath:
      path = theme;
      break;
  }
  return path;
}

int CskinframeData::SwitchThemeModule(const char* name) {
  CString path = m_strThemePath;
  PathCutFileName(path);
  QvaPathAppend(path, name);
  // Open windows would have nothing left to be drawn with.
  CskinframeData candidate;
  if (!candidate.UseThemeModule(path) || !candidate.GetDlgFrame()) return noTheme;
  return UseThemeModule(path) ? 0 : noTheme;
}

CECtrlImg* CskinframeData::GetImage(UINT index) {
  if (index >= m_images.size()) return nullptr;
  const std::lock_guard turn(themePictures());
  if (!isCached(index)) return LoadImage(index).release();
  if (!m_images[index]) m_images[index] = LoadImage(index);
  return m_images[index].get();
}

std::unique_ptr<CECtrlImg> CskinframeData::LoadImage(UINT index) {
  const auto entry = std::ranges::find(themeImages, index, &ThemeImage::index);
  if (entry == std::end(themeImages)) return nullptr;
  if (index == CECtrlImg::captionBar && !m_palette.GetSafeHandle()) BuildPalette();

  auto image = std::make_unique<CECtrlImg>();
  if (m_bFolderTheme) {
    if (m_strThemePath.IsEmpty()) return nullptr;
    CString path = m_strThemePath;
    if (FileExists(path)) PathCutFileName(path);
    QvaPathAppend(path, entry->file);
    if (FAILED(image->Load(path, index, 0))) return nullptr;
  } else if (!m_hThemeModule || FAILED(image->Load(m_hThemeModule, entry->resource, index, 0))) {
    return nullptr;
  }
  return image;
}

CEDlgFrame* CskinframeData::GetDlgFrame() {
  const std::lock_guard turn(themePictures());
  if (!m_pDlgFrame) {
    auto frame = std::make_unique<CEDlgFrame>();
    if (frame->Create(this)) m_pDlgFrame = std::move(frame);
  }
  return m_pDlgFrame.get();
}

void CskinframeData::BuildPalette() {
  m_palette.DeleteObject();
  CECtrlImg* const image = GetImage(CECtrlImg::pushButton);
  if (!image) return;
  CDib colors;
  colors.Attach(HANDLE(image->GetSafeHandle().number()));
  colors.CreatePalette(m_palette);
  colors.Detach();
}

void CskinframeData::FreeTheme() {
  for (auto& image : m_images) image.reset();
  m_pDlgFrame.reset();
  if (m_hThemeModule) AfxFreeLibrary(m_hThemeModule);
  m_hThemeModule = nullptr;
}
