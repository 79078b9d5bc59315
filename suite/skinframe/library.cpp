#include "suite/skinframe/library.h"

#include <cstdio>

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/installdata/installdata.h"
#include "suite/skinframe/dialogs/dialog.h"
#include "suite/skinframe/frames/gradient_caption.h"
#include "suite/skinframe/resource.h"
#include "suite/skinframe/theme/system_colors.h"
#include "suite/skinframe/theme/theme_data.h"

namespace {

AFX_EXTENSION_MODULE extensionModule;
CskinframeData* theme = nullptr;  // from the library's start to its end

// Colours that the theme doesn't tell stay as they are.
void useSystemColorsOf(HMODULE themeModule) {
  for (int index = 0; index <= COLOR_GRADIENTINACTIVECAPTION; ++index) {
    std::string text;
    UINT red = 0, green = 0, blue = 0;
    if (!platform::loadResourceString(themeModule, firstThemeColor + static_cast<UINT>(index),
                                      text) ||
        std::sscanf(text.c_str(), "#%2x%2x%2x", &red, &green, &blue) != 3)
      continue;
    const COLORREF color = RGB(red, green, blue);
    SetSysColors(1, &index, &color);
  }
}

// Else those that nobody tells would keep parts of the old look.
void refreshOpenDialogs() {
  const auto refresh = [](HWND window, LPARAM) -> BOOL {
    if (dynamic_cast<CEDialog*>(CWnd::FromHandlePermanent(window)))
      PostMessage(window, WM_REFRESHTHEME, 0, 0);
    return TRUE;
  };
  EnumThreadWindows(GetCurrentThreadId(), refresh, 0);
}

}  // namespace

extern "C" BOOL WINAPI DllMain(HINSTANCE module, DWORD reason, LPVOID) {
  if (reason == DLL_PROCESS_ATTACH) {
    if (!AfxInitExtensionModule(extensionModule, module)) return FALSE;
    theme = new CskinframeData;
    InitTraceTodialhubWindow();
  }
  if (reason == DLL_PROCESS_DETACH) {
    AfxTermExtensionModule(extensionModule);
    delete std::exchange(theme, nullptr);
    DestroyTraceTodialhubWindow();
  }
  return TRUE;
}

BOOL InitGuiDLL() {
  new CDynLinkLibrary(extensionModule);  // goes with the extension module
  return TRUE;
}

BOOL InitGuiData(const char* name, UINT source, BOOL showError) {
  if (theme->LoadTheme(name, source) == 0) {
    useSystemColorsOf(theme->GetThemeModule());
    if (source == themeSwitch) refreshOpenDialogs();
    return TRUE;
  }
  if (showError) {
    CString title, text;
    GetApplicationTitle(title, nullptr);
    text.Format(skinframe::libraryString(IDS_NO_THEME), CString(name));
    // The suite's own message boxes need a theme.
    ::MessageBox(nullptr, text, title, MB_OK | MB_ICONERROR);
    // So do all dialogs, also the one in which another theme can be chosen.
    if (!VerifyGraphics() && theme->LoadTheme("SK001.DLL", themeBesideProgram) == 0)
      useSystemColorsOf(theme->GetThemeModule());
  }
  return FALSE;
}

int GradientSubclassWnd(HWND window, HICON icon) {
  if (DisplayableColors() <= 256 || IsWin98() || WindowsNT()) return 0;
  GradientCaption::AddTo(window, icon);
  return 0;
}

BOOL VerifyGraphics() { return theme->GetDlgFrame() != nullptr; }

CPalette* GetPalette() { return theme ? theme->GetPalette() : nullptr; }

CskinframeData* skinframe::themeData() { return theme; }

CString skinframe::libraryString(UINT id) {
  std::string text;
  platform::loadResourceString(platform::thisModule(), id, text);
  return CString(std::move(text));
}
