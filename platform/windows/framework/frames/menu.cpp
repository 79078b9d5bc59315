/*
 * Wraps menu handles as CMenu objects, either lent out for a handle by FromHandle or filled by
 * Attach and LoadMenu, and passes their work on to the system's menu functions.
 */
#include "platform/windows/framework/frames/menu.h"

#include "platform/classlib/module.h"
#include "platform/windows/framework/thread_state.h"
#include "platform/windows/framework/wnd.h"

IMPLEMENT_DYNCREATE(CMenu, CObject)

CMenu* CMenu::FromHandle(HMENU menu) {
  if (!menu) return nullptr;
  const auto make = [menu] {
    auto made = std::make_unique<CMenu>();
    made->Attach(menu);
    return made;
  };
  return platform::threadState().lent.lend<CMenu>(RUNTIME_CLASS(CMenu), menu.number(), make,
                                                  [](CMenu& old) { old.Detach(); });
}

BOOL CMenu::Attach(HMENU menu) {
  if (!menu) return FALSE;
  m_hMenu = menu;
  return TRUE;
}

BOOL CMenu::LoadMenu(LPCSTR name) {
  // A menu that can't be loaded gives a null handle, which Attach turns into FALSE.
  return Attach(::LoadMenu(AfxFindResourceHandle(name, RT_MENU), name));
}

int CMenu::GetMenuString(UINT item, CString& text, UINT flags) const {
  // Without a buffer the call only gives the length, which doesn't count the closing zero; hence
  // the + 1 below.
  const int length = GetMenuString(item, nullptr, 0, flags);
  GetMenuString(item, text.GetBuffer(length), length + 1, flags);
  text.ReleaseBuffer();
  return text.GetLength();
}

BOOL CMenu::TrackPopupMenu(UINT flags, int x, int y, CWnd* owner, LPCRECT ignored) {
  return ::TrackPopupMenu(m_hMenu, flags, x, y, 0, owner ? owner->m_hWnd : HWND(), ignored);
}

void CMenu::DrawItem(DRAWITEMSTRUCT*) {}
void CMenu::MeasureItem(MEASUREITEMSTRUCT*) {}
