// How the shell and its document components talk: all that a component needs to know of its host.
//
// A component is a library with functions of the names below, exported as plain C functions. Each
// of them is optional. The shell finds its components in the registry, one key each below
// `componentsKey`, named after the component's CLSID in braces, with the values
//   Component      text    the library's full path
//   Internal Name  text    a short name, for traces
//   Priority       number  components are called in ascending order
// It loads them when it starts and keeps them until it ends. All calls come on its main thread. A
// component may throw: the shell then goes on without its answer.
#pragma once

#include "platform/windows/framework/framework.h"
#include "suite/browser/commands.h"

class CTabbedControlBar;

namespace shell {

inline constexpr char componentsKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Browser\\Component";

// --- Buttons for the shell's tool bar

struct ToolBarButton {
  int image;      // its place in the component's strips, from 0
  UINT command;   // a template's number, or one that ProcessCommandID takes
  UINT_PTR text;  // a string's number, or the address of a text that stays
  UINT style;     // TBSTYLE_*; 0 is a plain button
  BOOL shown;     // at first; a component changes it with the message "OHShowBrambleToolbar"
};
inline constexpr int mostComponentButtons = 24;

// --- Commands

// Those that belong to components. A command that is the number of a document template opens it.
inline constexpr UINT firstComponentCommand = 502;
inline constexpr UINT lastComponentCommand = 1000;

// The shell's own, beside which a component may put its items
enum Command : UINT {
  commandChat = ID_SHELL_CHAT,
  commandConfigure = ID_SHELL_CONFIGURE,
  commandSignOn = ID_SHELL_SIGN_ON,
  commandSignOff = ID_SHELL_SIGN_OFF,
  commandSideBar = ID_SHELL_SIDE_BAR,
  commandSupport = ID_SHELL_SUPPORT,
  // For the active document
  commandRefresh = ID_SHELL_REFRESH,
  commandClientToolBar = ID_SHELL_CLIENT_TOOL_BAR,
};

// --- The component's functions, in the order in which the shell calls them first

// Before there is a window or a template; `start` is 1.
using InitializeDocComponent = BOOL(int start);
// Adds the component's CBaseMultiDocTemplate objects to the application, which owns them then.
using LoadDocTemplate = BOOL();
// Adds items to the main menu, whose popups have the names in skinframe/shared_strings.h.
using ModifyStaticMenu = BOOL(HMENU mainMenu);
// Up to `capacity` buttons, and six bitmaps that the shell deletes: strips of hot, normal and
// disabled buttons, large ones first. The sizes are those of one button. FALSE: no buttons.
using GetMainToolBarInfo = BOOL(HBITMAP* largeHot, HBITMAP* largeNormal, HBITMAP* largeDisabled,
                                HBITMAP* smallHot, HBITMAP* smallNormal, HBITMAP* smallDisabled,
                                ToolBarButton* buttons, int capacity, int* count, int* largeWidth,
                                int* largeHeight, int* smallWidth, int* smallHeight);
// Adds views to the side bar. `tab` is the one to be shown first; -1 as long as nobody has set it.
using AddNavigationView = BOOL(CTabbedControlBar* bar, int* tab, BOOL barIsShown);

// These end with the first component that answers TRUE.
using ProcessCommandID = BOOL(UINT command);
using UpdateCommandUIComponent = BOOL(CCmdUI* item, UINT command);
using HandleDDECommand = BOOL(char* command);
using ProcessCommandLineArgument = BOOL(char* argument);

// Questions: the first component that answers FALSE stops what the user wants.
using CanExitApplication = BOOL();
using CanDisconnectFromNetwork = BOOL();
using CanChangeProfile = BOOL();
using StopCurrentNetActivity = BOOL();  // the line is hung up next

// News
using ConnectionEstablished = void();
using ConnectionVerified = void();  // it outlived a pause of the computer
using ConnectionTerminated = void();
using LoadNewProfile = void(const char* profile);
using PaletteChanged = void(UINT message, HWND changer, HPALETTE palette);
using SystemSettingChange = BOOL(UINT setting, const char* section);  // FALSE: tell nobody else
// The user ends the shell by the answer to a question that came by itself. What he has begun is
// kept before anybody is asked.
using KeepUnfinishedWork = void();
using PrepareToExitApplication = void();  // the user has decided; windows are still there
using ExitWasTakenBack = void();          // then a window wanted to be kept
using ShutdownDocComponent = BOOL();      // all windows are gone

// Only of the mail component
using OpenMailbox = BOOL();
// Only of the browser component. `browser` may be null. Mode 0 asks first when resources are low.
using CreateNewBrowser = BOOL(IDispatch** browser, const char* url, int mode);
using IsQuorvantaDefaultBrowser = BOOL();

// Called by the component's settings when the user has changed them.
using NotifyCfgChange = LONG(const char* profile);

// --- Messages to the shell's main window (AfxGetMainWnd), registered by these names

namespace message {

// Connects, or signs on. wParam: a window that gets `connectStatus` when that is decided.
inline constexpr char connectRequest[] = "OHConnectRequest";
// To the window that asked. wParam: not 0 when the computer is connected.
inline constexpr char connectStatus[] = "OHConnectStatus";
// Shows or hides a button of the tool bar. wParam: its command; lParam: whether it is shown.
inline constexpr char showToolBarButton[] = "OHShowBrambleToolbar";
// Ends the shell without asking the user how. wParam: ExitParts. 0 when a component refused.
inline constexpr char exitShell[] = "OHExitBramble";
enum ExitParts : WPARAM { exitAsRemembered = 0, exitDisconnect = 1, exitClose = 2 };
// From other threads of the program. wParam: an IStream** that gets the new window's IWebBrowser2;
// lParam: the address to open.
inline constexpr char newBrowserWindow[] = "OH_CREATE_NEW_BROWSER_WINDOW_INTERTHREAD";

// A plain message: asks every component for its side views again.
inline constexpr UINT rebuildSideBar = 7567;

}  // namespace message

}  // namespace shell
