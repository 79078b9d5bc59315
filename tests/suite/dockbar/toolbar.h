// The toolbar in the test's own program.
#pragma once

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/dockbar/app.h"
#include "suite/dockbar/links/link_storage.h"
#include "suite/dockbar/resource.h"
#include "tests/platform/windows/test_window.h"

// Runs the toolbar application inside the test program and gives tests short ways to its registry
// values, files, windows and mouse. The fixture sets up MFC and two files to link to, but no
// window exists until a test calls start. What a test stores before that is there when the toolbar
// loads, and the methods that reach the bar or its buttons work only afterwards.
inline void storeValue(const char* key, const char* name, const char* text) {
  basekit::writeValue(HKEY_LOCAL_MACHINE, key, name, CString(text));
}
inline CString storedText(const char* key, const char* name) {
  return basekit::readText(HKEY_LOCAL_MACHINE, key, name);
}

// The names of a folder's links, those of folders in brackets.
inline std::string namesIn(const CABarLinkFolder& folder) {
  std::string names;
  for (int i = 0; i < folder.Count(); ++i) {
    const std::string name(folder.GetLink(i)->GetName().GetString());
    // Looks one level deep: a folder "News" followed by a link "Mine" gives "[News] Mine", without
    // what "News" holds.
    names += (i ? " " : "") + (folder.GetLink(i)->IsFolder() ? "[" + name + "]" : name);
  }
  return names;
}

// A file that Windows can open, as a program of the user's.
inline CString makeFile(const char* path) {
  // Makes only this one folder, so a path elsewhere needs its folder to exist already. A file that
  // is already there is overwritten.
  CreateDirectoryPath("C:\\Programs");
  CFile file(path, CFile::modeCreate | CFile::modeWrite);
  file.Write("x", 1);
  return path;
}

class Toolbar : public testing::Test {
 protected:
  Toolbar() {
    // Members are built before this body runs, so the application object already exists when MFC
    // starts.
    AfxWinInit(GetModuleHandle(nullptr), nullptr, const_cast<LPSTR>(""), SW_SHOWNORMAL);
    for (const char* name : {"C:\\Programs\\notes.txt", "C:\\Programs\\plan.txt"}) makeFile(name);
  }
  ~Toolbar() override { AfxWinTerm(); }

  void start() {
    ASSERT_TRUE(app_.InitInstance());
    platform::test::pump();
  }
  CABarWndRoot& bar() { return static_cast<CABarWndRoot&>(*app_.m_pMainWnd); }
  CRect place() {
    CRect area;
    bar().GetWindowRect(&area);
    return area;
  }
  HWND button(int position) { return ::GetDlgItem(bar(), IDC_FIRST_BUTTON + position); }
  // Holds the logo and lets it go there.
  void dragTo(POINT target) {
    const HWND logo = ::GetDlgItem(bar(), IDC_LOGO);
    dragFrom(logo, target);
  }
  void dragFrom(HWND window, POINT target) {
    using namespace platform::test;
    moveMouse(center(window));
    pump();
    pressMouse();
    // Stops halfway, so the window sees a drag and not just a jump: from (10, 10) to (110, 50) it
    // passes (60, 30).
    moveMouse({(center(window).x + target.x) / 2, (center(window).y + target.y) / 2});
    moveMouse(target);
    releaseMouse();
    pump();
  }

  CDockBarApp app_;
};
