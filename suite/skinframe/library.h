// The library's start: its resources and the theme. Called by every program before its first
// window.
#pragma once

#include "platform/windows/framework/framework.h"

// Adds the library's resources and run-time classes to those that the caller's are searched in.
// Always TRUE.
extern "C" EXPORTED BOOL InitGuiDLL();
// Loads a theme; an empty name stands for the one that the user chose. `source` is a ThemeSource.
// With `showError` a failure is also shown, and a program without any theme goes on with the usual
// one.
extern "C" EXPORTED BOOL InitGuiData(const char* theme, UINT source, BOOL showError);
// Gives an ordinary window a shaded caption, where the system has none of its own.
extern "C" EXPORTED int GradientSubclassWnd(HWND window, HICON icon);

// Where a theme is looked for.
enum ThemeSource : UINT {
  themeBesideProgram = 1,
  themeFromRegistry = 2,  // the name is "key\value" below HKEY_LOCAL_MACHINE
  themePath = 4,
  themeSwitch = 8,  // beside the current one, which stays when the new one can't be loaded
};

// Whether the theme has all that dialogs need.
EXPORTED BOOL VerifyGraphics();
// The theme's palette, which may be empty.
EXPORTED CPalette* GetPalette();

class CskinframeData;

namespace skinframe {

// Library-internal: the program's theme, and a string of this library, whatever else has that
// number.
CskinframeData* themeData();
CString libraryString(UINT id);

}  // namespace skinframe
