// Whatever handles commands: windows, documents, threads, the application. Message maps say which
// member answers what; they are looked through from the object's own class to its bases.
#pragma once

#include <cstddef>

#include "platform/classlib/object.h"
#include "platform/kernel/types.h"
#include "platform/messages/messages.h"
#include "platform/windows/framework/command_ids.h"
#include "platform/windows/framework/dispatch.h"

class CCmdTarget;
class CMenu;
class CWnd;

namespace platform {

// What a map entry's function reads and answers.
struct MessageCall {
  UINT message = 0;
  WPARAM wParam = 0;
  LPARAM lParam = 0;
  LRESULT result = 0;
};

}  // namespace platform

struct AFX_MSGMAP_ENTRY {
  UINT nMessage;
  UINT nCode;
  UINT nID;
  UINT nLastID;
  const UINT* pRegistered;  // a registered message's number, read at each use
  BOOL (*pfn)(CCmdTarget* target, platform::MessageCall& call);  // null ends the list
};
struct AFX_MSGMAP {
  const AFX_MSGMAP* (*pfnGetBaseMap)();
  const AFX_MSGMAP_ENTRY* lpEntries;
};

// The codes of commands that are no notifications of a control.
inline constexpr int CN_COMMAND = 0;
inline constexpr int CN_UPDATE_COMMAND_UI = -1;

// Who would handle a command; asking changes nothing.
struct AFX_CMDHANDLERINFO {
  CCmdTarget* pTarget = nullptr;
  BOOL (*pmf)(CCmdTarget* target, platform::MessageCall& call) = nullptr;
};
// The extra of a WM_NOTIFY on its way through OnCmdMsg.
struct AFX_NOTIFY {
  LRESULT* pResult;
  NMHDR* pNMHDR;
};

// One item of a menu or bar whose look follows the program's state.
class CCmdUI {
 public:
  CCmdUI() = default;
  virtual ~CCmdUI() = default;

  virtual void Enable(BOOL on = TRUE);
  virtual void SetCheck(int check = 1);  // 0 off, 1 on, 2 undecided
  virtual void SetRadio(BOOL on = TRUE);
  virtual void SetText(LPCSTR text);
  // The next target is asked as well.
  void ContinueRouting() { m_bContinueRouting = TRUE; }

  // Asks `target`. What nobody handles is disabled if `disableIfNoHandler`.
  BOOL DoUpdate(CCmdTarget* target, BOOL disableIfNoHandler);

  UINT m_nID = 0;
  UINT m_nIndex = 0;
  CMenu* m_pMenu = nullptr;     // for a menu item
  CMenu* m_pSubMenu = nullptr;  // for a popup, with the number of its first item
  CWnd* m_pOther = nullptr;     // the window that holds the item, if no menu does
  BOOL m_bEnableChanged = FALSE;
  BOOL m_bContinueRouting = FALSE;
  UINT m_nIndexMax = 0;
  CMenu* m_pParentMenu = nullptr;
};

class CCmdTarget : public CObject {
  DECLARE_DYNAMIC(CCmdTarget)
 public:
  CCmdTarget() = default;
  ~CCmdTarget() override = default;
  CCmdTarget(const CCmdTarget&) = delete;
  CCmdTarget& operator=(const CCmdTarget&) = delete;

  // Offers a command, an update (CN_UPDATE_COMMAND_UI, extra: CCmdUI) or a control's notification
  // to the message maps. For WM_NOTIFY the code is MAKELONG(code, WM_NOTIFY), extra: AFX_NOTIFY.
  virtual BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handler);

  // Offers an event of a control to the event sink maps; `id` is the control's number.
  BOOL OnEvent(UINT id, DISPID event, const DISPPARAMS& arguments);

 protected:
  friend class CWnd;
  static const AFX_MSGMAP* GetThisMessageMap();
  virtual const AFX_MSGMAP* GetMessageMap() const;
  static const AFX_EVENTSINKMAP* GetThisEventSinkMap() { return nullptr; }
  virtual const AFX_EVENTSINKMAP* GetEventSinkMap() const { return nullptr; }
};

// The hourglass for a scope. Nested ones count.
class CWaitCursor {
 public:
  CWaitCursor();
  ~CWaitCursor();
  CWaitCursor(const CWaitCursor&) = delete;
  CWaitCursor& operator=(const CWaitCursor&) = delete;
  void Restore();
};

#define afx_msg

#define DECLARE_MESSAGE_MAP()                   \
 protected:                                     \
  static const AFX_MSGMAP* GetThisMessageMap(); \
  const AFX_MSGMAP* GetMessageMap() const override;

#define BEGIN_MESSAGE_MAP(theClass, baseClass)                                      \
  const AFX_MSGMAP* theClass::GetMessageMap() const { return GetThisMessageMap(); } \
  const AFX_MSGMAP* theClass::GetThisMessageMap() {                                 \
    using ThisClass [[maybe_unused]] = theClass;                                    \
    using BaseOfMap = baseClass;                                                    \
    static const AFX_MSGMAP_ENTRY entries[] = {
#define END_MESSAGE_MAP()                                                 \
  { 0, 0, 0, 0, nullptr, nullptr }                                        \
  }                                                                       \
  ;                                                                       \
  static const AFX_MSGMAP map = {&BaseOfMap::GetThisMessageMap, entries}; \
  return &map;                                                            \
  }

// The body of an entry: `self` is the object, `call` the message.
#define MESSAGE_HANDLER(...)                                                     \
  [](CCmdTarget* target, [[maybe_unused]] platform::MessageCall& call) -> BOOL { \
    auto* const self = static_cast<ThisClass*>(target);                          \
    __VA_ARGS__                                                                  \
  }
#define MESSAGE_ENTRY(message, code, first, last, ...) \
  {static_cast<UINT>(message),                         \
   static_cast<UINT>(code),                            \
   static_cast<UINT>(first),                           \
   static_cast<UINT>(last),                            \
   nullptr,                                            \
   MESSAGE_HANDLER(__VA_ARGS__)},

// Members are given as &CClass::OnMember. The forms with _EX return FALSE to let others handle it
// too.
#define ON_COMMAND(id, member) \
  MESSAGE_ENTRY(WM_COMMAND, CN_COMMAND, id, id, (self->*(member))(); return TRUE;)
#define ON_COMMAND_EX(id, member)               \
  MESSAGE_ENTRY(WM_COMMAND, CN_COMMAND, id, id, \
                return (self->*(member))(static_cast<UINT>(call.wParam));)
#define ON_COMMAND_RANGE(first, last, member)                      \
  MESSAGE_ENTRY(WM_COMMAND, CN_COMMAND, first, last,               \
                (self->*(member))(static_cast<UINT>(call.wParam)); \
                return TRUE;)
#define ON_COMMAND_EX_RANGE(first, last, member)     \
  MESSAGE_ENTRY(WM_COMMAND, CN_COMMAND, first, last, \
                return (self->*(member))(static_cast<UINT>(call.wParam));)
#define ON_UPDATE_COMMAND_UI(id, member) ON_UPDATE_COMMAND_UI_RANGE(id, id, member)
#define ON_UPDATE_COMMAND_UI_RANGE(first, last, member)                    \
  MESSAGE_ENTRY(WM_COMMAND, CN_UPDATE_COMMAND_UI, first, last,             \
                (self->*(member))(reinterpret_cast<CCmdUI*>(call.lParam)); \
                return TRUE;)

// For a control in a dialog that keeps its own state; see UpdateDialogControls.

#define ON_CONTROL(code, id, member) \
  MESSAGE_ENTRY(WM_COMMAND, static_cast<WORD>(code), id, id, (self->*(member))(); return TRUE;)
#define ON_CONTROL_RANGE(code, first, last, member)                \
  MESSAGE_ENTRY(WM_COMMAND, static_cast<WORD>(code), first, last,  \
                (self->*(member))(static_cast<UINT>(call.wParam)); \
                return TRUE;)
#define ON_CONTROL_REFLECT(code, member)                                          \
  MESSAGE_ENTRY(WM_COMMAND + WM_REFLECT_BASE, static_cast<WORD>(code), 0, 0xFFFF, \
                (self->*(member))();                                              \
                return TRUE;)
#define ON_CONTROL_REFLECT_EX(code, member)                                       \
  MESSAGE_ENTRY(WM_COMMAND + WM_REFLECT_BASE, static_cast<WORD>(code), 0, 0xFFFF, \
                return (self->*(member))();)

#define ON_NOTIFY(code, id, member)                                                     \
  MESSAGE_ENTRY(WM_NOTIFY, static_cast<WORD>(code), id, id,                             \
                (self->*(member))(reinterpret_cast<NMHDR*>(call.lParam), &call.result); \
                return TRUE;)
#define ON_NOTIFY_EX(code, id, member) ON_NOTIFY_EX_RANGE(code, id, id, member)
#define ON_NOTIFY_EX_RANGE(code, first, last, member)                    \
  MESSAGE_ENTRY(WM_NOTIFY, static_cast<WORD>(code), first, last,         \
                return (self->*(member))(static_cast<UINT>(call.wParam), \
                                         reinterpret_cast<NMHDR*>(call.lParam), &call.result);)
#define ON_NOTIFY_REFLECT(code, member)                                                 \
  MESSAGE_ENTRY(WM_NOTIFY + WM_REFLECT_BASE, static_cast<WORD>(code), 0, 0xFFFF,        \
                (self->*(member))(reinterpret_cast<NMHDR*>(call.lParam), &call.result); \
                return TRUE;)
#define ON_NOTIFY_REFLECT_EX(code, member)                                       \
  MESSAGE_ENTRY(WM_NOTIFY + WM_REFLECT_BASE, static_cast<WORD>(code), 0, 0xFFFF, \
                return (self->*(member))(reinterpret_cast<NMHDR*>(call.lParam), &call.result);)

#define ON_MESSAGE(message, member)                                                          \
  MESSAGE_ENTRY(message, 0, 0, 0, call.result = (self->*(member))(call.wParam, call.lParam); \
                return TRUE;)
// `variable` holds the number from RegisterWindowMessage.
#define ON_REGISTERED_MESSAGE(variable, member)                                                  \
  {                                                                                              \
    0xC000, 0, 0, 0, &(variable),                                                                \
        MESSAGE_HANDLER(call.result = (self->*(member))(call.wParam, call.lParam); return TRUE;) \
  }                                                                                              \
  ,
#define ON_THREAD_MESSAGE(message, member) \
  MESSAGE_ENTRY(message, 0, 0, 0, (self->*(member))(call.wParam, call.lParam); return TRUE;)
#define ON_REGISTERED_THREAD_MESSAGE(variable, member)                             \
  {                                                                                \
    0xC000, 0, 0, 0, &(variable),                                                  \
        MESSAGE_HANDLER((self->*(member))(call.wParam, call.lParam); return TRUE;) \
  }                                                                                \
  ,

// Notifications of the plain controls, all by way of ON_CONTROL.
#define ON_BN_CLICKED(id, member) ON_CONTROL(BN_CLICKED, id, member)
#define ON_EN_KILLFOCUS(id, member) ON_CONTROL(EN_KILLFOCUS, id, member)
#define ON_EN_CHANGE(id, member) ON_CONTROL(EN_CHANGE, id, member)
#define ON_EN_UPDATE(id, member) ON_CONTROL(EN_UPDATE, id, member)
#define ON_LBN_SELCHANGE(id, member) ON_CONTROL(LBN_SELCHANGE, id, member)
#define ON_LBN_DBLCLK(id, member) ON_CONTROL(LBN_DBLCLK, id, member)
#define ON_CBN_SELCHANGE(id, member) ON_CONTROL(CBN_SELCHANGE, id, member)
#define ON_CBN_EDITCHANGE(id, member) ON_CONTROL(CBN_EDITCHANGE, id, member)
#define ON_CBN_CLOSEUP(id, member) ON_CONTROL(CBN_CLOSEUP, id, member)
#define ON_CBN_SELENDOK(id, member) ON_CONTROL(CBN_SELENDOK, id, member)
