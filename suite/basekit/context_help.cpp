#include "suite/basekit/context_help.h"

#include <algorithm>

#include "platform/shell/help.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/menus/menus.h"

namespace {

constexpr DWORD dialogTopics = 0x20000;
constexpr DWORD messageBoxTopics = 0x30000;
constexpr DWORD controlTopics = 0x40000;

bool hasHelpFile(const _STDHELPSTRUCT* help) { return help->pszHelpFile && *help->pszHelpFile; }

bool showTopic(const _STDHELPSTRUCT* help, DWORD topics) {
  if (!hasHelpFile(help)) return false;
  return help->dwContextId
             ? WinHelp(help->hwndOwner, help->pszHelpFile, HELP_CONTEXT, help->dwContextId + topics)
             : WinHelp(help->hwndOwner, help->pszHelpFile, HELP_CONTENTS, 0);
}

bool showPopup(const _STDHELPSTRUCT* help, DWORD topic, POINT place) {
  WinHelp(help->hwndOwner, help->pszHelpFile, HELP_SETPOPUP_POS,
          static_cast<DWORD>(MAKELONG(place.x, place.y)));
  return WinHelp(help->hwndOwner, help->pszHelpFile, HELP_CONTEXTPOPUP, topic);
}

POINT middleOf(HWND window) {
  RECT area{};
  GetWindowRect(window, &area);
  return {(area.left + area.right) / 2, (area.top + area.bottom) / 2};
}

struct ControlSearch {
  POINT point;
  HWND found;
  LONGLONG smallest = 0;
};

BOOL lookAtControl(HWND control, LPARAM parameter) {
  auto& search = *reinterpret_cast<ControlSearch*>(parameter);
  RECT area{};
  GetWindowRect(control, &area);
  if (!IsWindowVisible(control) || !PtInRect(&area, search.point)) return TRUE;
  const LONGLONG size = LONGLONG{area.right - area.left} * (area.bottom - area.top);
  if (!search.found || size < search.smallest) {
    search.found = control;
    search.smallest = size;
  }
  return TRUE;
}

// The edit field of a combo box and the head of a list belong to a control, and have no help.
HWND controlAround(HWND dialog, HWND window) {
  for (HWND outer = GetParent(window); outer && outer != dialog; outer = GetParent(window)) {
    if (GetWindowLong(outer, GWL_EXSTYLE) & static_cast<LONG>(WS_EX_CONTROLPARENT)) break;
    window = outer;
  }
  return window;
}

HWND controlAt(HWND dialog, POINT point) {
  ControlSearch search{point, {}};
  EnumChildWindows(dialog, lookAtControl, reinterpret_cast<LPARAM>(&search));
  return controlAround(dialog, search.found);
}

bool choosesWhatsThis(HWND owner, POINT point) {
  constexpr UINT whatsThis = 1;
  const HMENU menu = CreatePopupMenu();
  AppendMenu(menu, MF_STRING, whatsThis, "&What's This?");
  const BOOL chosen = TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY | TPM_RIGHTBUTTON, point.x,
                                     point.y, 0, owner, nullptr);
  DestroyMenu(menu);
  return chosen == static_cast<BOOL>(whatsThis);
}

}  // namespace

int StdHelpFromDialog(_STDHELPSTRUCT* help) { return showTopic(help, dialogTopics); }
int StdHelpFromMessageBox(_STDHELPSTRUCT* help) { return showTopic(help, messageBoxTopics); }

int StdHelpContextMenu(_STDHELPSTRUCT* help) {
  if (!hasHelpFile(help)) return 0;
  const bool fromKeyboard = help->ptPosition.x == -1 && help->ptPosition.y == -1;
  const HWND control = fromKeyboard ? controlAround(help->hwndOwner, GetFocus())
                                    : controlAt(help->hwndOwner, help->ptPosition);
  const int id = control ? GetDlgCtrlID(control) : 0;
  if (id == 0 || id == -1) return 0;
  const POINT place = fromKeyboard ? middleOf(control) : help->ptPosition;
  if (!choosesWhatsThis(help->hwndOwner, place)) return 0;
  // Pages give their own topic, which is none of a control's.
  const DWORD topic = help->dwContextId >= controlTopics ? help->dwContextId : GetCtrlHelpId(id);
  return showPopup(help, topic, middleOf(control)) || showTopic(help, dialogTopics);
}

int StdHelpWhatsThis(_STDHELPSTRUCT* help, HELPINFO* request) {
  const bool namesControl = request->iContextType == HELPINFO_WINDOW && request->hItemHandle &&
                            request->iCtrlId != 0 && request->iCtrlId != -1;
  if (!hasHelpFile(help) || !namesControl) return 0;
  const HWND control = controlAround(help->hwndOwner, HWND(request->hItemHandle));
  return showPopup(help, GetCtrlHelpId(GetDlgCtrlID(control)), middleOf(control));
}

DWORD GetCtrlHelpId(int controlId) { return static_cast<DWORD>(controlId) + controlTopics; }

int GetCtrlId(HWND dialog, POINT& point) {
  const HWND control = controlAt(dialog, point);
  return control ? GetDlgCtrlID(control) : 0;
}
