// A component of another firm, written from the shell's component.h alone. It notes every call in
// C:\calls.txt; a registry value named after a function makes that one refuse, throw or hang.
#include "tests/suite/browser/guest/guest.h"

#include <fstream>
#include <stdexcept>

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/browser/component.h"
#include "suite/mfcplus/mfcplus.h"
#include "suite/skinframe/skinframe.h"

namespace {

// Tests register the library under several file names, each a component of its own.
CString ownName() {
  char path[MAX_PATH] = "";
  // Asks for this library's own path. A null module would give the program's path, and every guest
  // would have the same name. C:\Quorvanta\first.dll becomes "first".
  GetModuleFileName(platform::thisModule(), path, sizeof path);
  CString name(path);
  PathCutPath(name);
  PathCutExtension(name);
  return name;
}

// FALSE: it was told to refuse.
BOOL play(const CString& function) {
  CStdioFile calls;
  // Notes are added to the file, as modeNoTruncate keeps what is there. Several guests write to it
  // while the test may be reading, hence no sharing is denied.
  if (calls.Open("C:\\calls.txt", CFile::modeCreate | CFile::modeNoTruncate | CFile::modeWrite |
                                      CFile::shareDenyNone)) {
    // An existing file opens at its beginning; without this step a note would overwrite earlier
    // ones.
    calls.SeekToEnd();
    calls.WriteString(ownName() + "." + function + "\n");
    calls.Close();
  }
  // The note keeps the argument but the registry value is named after the function alone:
  // "LoadNewProfile(Work)" looks up "LoadNewProfile".
  const CString part = basekit::readText(HKEY_LOCAL_MACHINE, "SOFTWARE\\Guests\\" + ownName(),
                                         function.SpanExcluding("("));
  // The call is noted by now, so a test also sees calls that throw or hang.
  if (part == "throws") throw std::runtime_error("a guest's fault");
  while (part == "hangs") Sleep(1000);
  return part != "refuses";
}

class GuestDocument : public CBaseDocument {
  DECLARE_DYNCREATE(GuestDocument)
};
IMPLEMENT_DYNCREATE(GuestDocument, CBaseDocument)

class GuestView : public CEditView {
  DECLARE_DYNCREATE(GuestView)
};
IMPLEMENT_DYNCREATE(GuestView, CEditView)

}  // namespace

extern "C" {

BOOL InitializeDocComponent(int) { return play("InitializeDocComponent"); }

BOOL LoadDocTemplate() {
  // The result is dropped: "refuses" has no effect here, while "throws" and "hangs" still do.
  play("LoadDocTemplate");
  auto* const kind =
      new CBaseMultiDocTemplate(IDR_GUEST, RUNTIME_CLASS(GuestDocument),
                                RUNTIME_CLASS(CBaseMDIChildWnd), RUNTIME_CLASS(GuestView));
  // The template's resources lie in this library. Without the handle they would be looked for in
  // the program.
  kind->SetInstanceHandle(platform::thisModule());
  kind->SetDocumentTemplateName("GUEST");
  // The application owns the template from here on and deletes it.
  AfxGetApp()->AddDocTemplate(kind);
  return TRUE;
}

BOOL ModifyStaticMenu(HMENU mainMenu) {
  CEMenu menu;
  menu.Attach(mainMenu);
  if (CMenu* const tools = menu.FindSubMenu(CString(MAKEINTRESOURCE(IDS_MENU_TOOLS))))
    tools->AppendMenu(MF_STRING, IDR_GUEST, "&Guest Book");
  // The menu belongs to the shell. Left attached, it would be destroyed along with the local
  // object.
  menu.Detach();
  return TRUE;
}

BOOL GetMainToolBarInfo(HBITMAP* largeHot, HBITMAP* largeNormal, HBITMAP* largeDisabled,
                        HBITMAP* smallHot, HBITMAP* smallNormal, HBITMAP* smallDisabled,
                        shell::ToolBarButton* buttons, int capacity, int* count, int* largeWidth,
                        int* largeHeight, int* smallWidth, int* smallHeight) {
  const int wanted =
      static_cast<int>(basekit::readNumber("SOFTWARE\\Guests\\" + ownName(), "Buttons", 2));
  // Declines before writing anything, so the caller's arrays stay untouched when there are no
  // buttons or too little room.
  if (wanted == 0 || capacity < wanted) return FALSE;
  const std::pair<HBITMAP*, int> strips[] = {
      {largeHot, IDB_GUEST_HOT},       {largeNormal, IDB_GUEST},
      {largeDisabled, IDB_GUEST_GRAY}, {smallHot, IDB_GUEST_SMALL},
      {smallNormal, IDB_GUEST_SMALL},  {smallDisabled, IDB_GUEST_SMALL}};
  for (const auto& [bitmap, id] : strips)
    *bitmap = LoadBitmap(platform::thisModule(), MAKEINTRESOURCE(id));
  // The pictures alternate between 0 and 1. The first button opens a guest document; button i
  // after it sends ID_GREET + i, so the second one sends ID_GREET + 1, the command that
  // ProcessCommandID accepts. The labels are literals and stay valid as long as the library is
  // loaded.
  for (int i = 0; i < wanted; ++i)
    buttons[i] = {i % 2, i == 0 ? UINT{IDR_GUEST} : UINT{ID_GREET} + static_cast<UINT>(i),
                  reinterpret_cast<UINT_PTR>(i == 0 ? "Guest Book" : "Greet"), 0, TRUE};
  *count = wanted;
  *largeWidth = 34;
  *largeHeight = 24;
  *smallWidth = 34;
  *smallHeight = 16;
  return TRUE;
}

// Other commands are turned down before play, so they leave no note.
BOOL ProcessCommandID(UINT command) { return command == ID_GREET + 1 && play("ProcessCommandID"); }
BOOL ProcessCommandLineArgument(char* argument) {
  play("ProcessCommandLineArgument(" + CString(argument) + ")");
  return CString(argument).Find("guest:") == 0;
}
// Here and in the next three functions FALSE is a veto. Without a registry value play returns
// TRUE, so a guest objects only when a test tells it to.
BOOL CanExitApplication() { return play("CanExitApplication"); }
BOOL CanDisconnectFromNetwork() { return play("CanDisconnectFromNetwork"); }
BOOL CanChangeProfile() { return play("CanChangeProfile"); }
BOOL StopCurrentNetActivity() { return play("StopCurrentNetActivity"); }
// With no result to return, a refusal means nothing in these notices, but a guest can still throw
// or hang in them.
void ConnectionEstablished() { play("ConnectionEstablished"); }
void ConnectionVerified() { play("ConnectionVerified"); }
void ConnectionTerminated() { play("ConnectionTerminated"); }
void LoadNewProfile(const char* profile) { play("LoadNewProfile(" + CString(profile) + ")"); }
void PrepareToExitApplication() { play("PrepareToExitApplication"); }
BOOL ShutdownDocComponent() { return play("ShutdownDocComponent"); }

}  // extern "C"
