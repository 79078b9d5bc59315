/*
 * Finds the main window of a running mail program by title and class, brings it to the front and
 * posts it the menu commands that fetch mail. EnumWindows hands each top-level window to
 * lookInside, which tries it and then its child windows with look. The result travels back in a
 * Search, whose address is the callbacks' parameter. A callback that returns FALSE ends the
 * enumeration.
 */
#include "suite/helperapp/client_window.h"

#include "platform/windows/windows.h"

namespace {

struct WindowTest {
  LPCSTR client;
  LPCSTR title;        // a part of it
  // Title and class must both match, each as a part and with the same letter case. A client may
  // have several rows, and the first that fits wins.
  LPCSTR windowClass;  // as well
};
constexpr WindowTest tests[] = {
    {"OutlookExpress", "Outlook Express", "ThorBrowserWndClass"},
    {"OutlookExpress", "Outlook Express", "Outlook Express Browser Class"},
    {"Eudora", "Eudora", "EudoraMainWindow"},
    {"WindowsMessaging", "Microsoft Exchange", "Microsoft Exchange 4.0 Viewer"},
    {"WindowsMessaging", "Windows Messaging", "Microsoft Exchange 4.0 Viewer"},
    {"NetscapeMessenger", "Netscape Mail", "Afx:400000:b:"},
    {"NetscapeMessenger", "Netscape Folder", "Afx:400000:b:"},
    {"NetscapeMessenger", "Netscape Message", "Afx:400000:b:"}};

// Menu commands that make a program send and receive, as its keys would give them.
struct ClientCommand {
  LPCSTR client;
  // The low word is the command's number and the high word is 1, as for an accelerator key:
  // 0x18004 is command 0x8004.
  WPARAM command;
};
constexpr ClientCommand commands[] = {{"OutlookExpress", 0x1009A},   {"OutlookExpress", 0x19D01},
                                      {"MicrosoftOutlook", 0x104BB}, {"Eudora", 0x18004},
                                      {"WindowsMessaging", 0x14E9A}, {"NetscapeMessenger", 0x184D6},
                                      {"NetscapeMessenger", 0x1853B}};

struct Search {
  const CString& client;
  // Receives the posted commands. For Outlook it is a child of main, for the others the same
  // window.
  HWND found;
  HWND main;  // the one to bring to the front
  BOOL isWindowsMessaging = FALSE;
};

CString titleOf(HWND window) {
  // Stays empty if the call fails; longer titles are cut to 255 characters.
  char text[256] = "";
  GetWindowText(window, text, sizeof text);
  return text;
}
CString classOf(HWND window) {
  char text[256] = "";
  GetClassName(window, text, sizeof text);
  return text;
}
bool hasClass(HWND window, LPCSTR part) { return classOf(window).Find(part) >= 0; }

// Its command window has neither a title nor a class of its own, only neighbours.
bool isOutlook(HWND window) {
  const HWND parent = GetParent(window);
  if (!titleOf(window).IsEmpty() || classOf(window) != "AfxWnd" || !parent ||
      titleOf(parent).Find("Microsoft Outlook") < 0 || !hasClass(parent, "rctrl_renwnd32"))
    return false;
  // Either neighbour may be null. Its class then reads as empty, which matches none of the names
  // below.
  const HWND before = GetWindow(window, GW_HWNDPREV), after = GetWindow(window, GW_HWNDNEXT);
  return (hasClass(before, "rctrl_renwnd32") && hasClass(after, "ToolbarWindow32")) ||
         (hasClass(before, "AfxWnd") && hasClass(after, "AfxWnd"));
}

BOOL CALLBACK look(HWND window, LPARAM parameter) {
  Search& search = *reinterpret_cast<Search*>(parameter);
  // Outlook has no rows in tests, since its window is known by its surroundings.
  if (search.client == "MicrosoftOutlook") {
    if (!isOutlook(window)) return TRUE;
    search.found = window;
    search.main = GetParent(window);
    return FALSE;
  }
  const CString title = titleOf(window);
  for (const WindowTest& test : tests) {
    if (search.client != test.client || title.Find(test.title) < 0 ||
        !hasClass(window, test.windowClass))
      continue;
    search.found = search.main = window;
    // Two rows of this client share a class, so the title alone tells them apart;
    // triggerClientWindow needs the difference after a start.
    search.isWindowsMessaging = CString(test.title) == "Windows Messaging";
    return FALSE;
  }
  return TRUE;
}

BOOL CALLBACK lookInside(HWND window, LPARAM parameter) {
  if (!look(window, parameter)) return FALSE;
  EnumChildWindows(window, look, parameter);
  // EnumChildWindows doesn't report here whether look stopped it, so the search itself is asked;
  // going on after a find could overwrite it.
  return !reinterpret_cast<Search*>(parameter)->found;
}

}  // namespace

bool triggerClientWindow(const CString& client, BOOL afterStart) {
  Search search{client, HWND(), HWND()};
  EnumWindows(lookInside, reinterpret_cast<LPARAM>(&search));
  if (!search.found) return false;
  ShowWindow(search.main, SW_SHOWDEFAULT);
  SetForegroundWindow(search.main);
  // One that was just started does it by itself.
  if (client == "WindowsMessaging" && afterStart && !search.isWindowsMessaging) return true;
  // Runs through the whole table, because a client can need more than one command: OutlookExpress
  // gets two. They are queued in order, without waiting for the program.
  for (const ClientCommand& each : commands)
    if (client == each.client) PostMessage(search.found, WM_COMMAND, each.command, 0);
  return true;
}
