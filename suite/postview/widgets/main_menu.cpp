/*
 * Finds a popup of the main window's menu by its text, on behalf of another window.
 */
#include "suite/postview/widgets/main_menu.h"

#include "suite/mfcplus/mfcplus.h"
#include "suite/skinframe/skinframe.h"

CMenu* findMainPopup(const CWnd& frame, UINT textID) {
  CWnd* const main = AfxGetMainWnd();
  if (!main || main == &frame) return nullptr;
  const auto* const shell = dynamic_cast<const CBaseMDIFrameWnd*>(main);
  CMenu* const menu = shell ? shell->GetMainMenu() : main->GetMenu();
  if (!menu) return nullptr;
  CEMenu finder;
  // Borrowed only: Detach below keeps the finder's destructor from destroying the menu.
  finder.Attach(*menu);
  CMenu* const popup = finder.FindSubMenu(CString(MAKEINTRESOURCE(textID)));
  finder.Detach();
  return popup;
}
